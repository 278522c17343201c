/*
 * Judges from the depth buffer of the last picture how much of a body shows, and from a row of
 * turns whether a view swings to and fro. SeenShare sets the view, spreads points over the balls
 * and has IsSeen compare them with the buffer, so the camera must stand as it did when that
 * picture was drawn. Swings keeps its sums between calls: one object for one view.
 */
#include "runs/eyewitness.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "platform/gs_memory.h"

// Nothing in the picture is nearer there.
static bool IsSeen(const Vector& point, const Vector& front) {
    ScreenPoint place, nearest;
    const bool isInPicture = MGRotTransPers2D(place, point, 0) && Within(place.x, 640) && Within(place.y, 448);
    MGRotTransPers2D(nearest, front, 0);
    uint32_t depth = 0;
    if (isInPicture) GsReadPixels({mgZBufferAdr, 10, kPSMZ24}, place.x, place.y / 2, {&depth, 1});
    // Greater depths are nearer: with 900 in the buffer and the front at 1000, nothing hides it. A
    // point outside the picture counts as hidden.
    return isInPicture && static_cast<int>(depth) <= nearest.z;
}

float SeenShare(const std::vector<Ball>& body, CCamera& camera) {
    constexpr float kSkin = 2, kAround = 0.6f;
    const Vector& eye = camera.pos;
    Matrix view;
    camera.GetCameraMatrix(view);
    MGSetViewMatrix(view, eye);
    int points = 0, seen = 0;
    for (const auto& [middle, radius] : body) {
        Vector toEye;
        Lanes(toEye) = Lanes(eye) - Lanes(middle);
        const float distance = std::max(DistVector(eye, middle), 1.0f);
        const float level = std::max(std::hypot(toEye.x, toEye.z), 1.0f);
        // Level and square to the line of sight: for an eye at (3, 0, 4) from the middle it is
        // (0.8, 0, -0.6).
        const Vector aside = {toEye.z / level, 0, -toEye.x / level, 0};
        for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            const float reach = kAround * radius;
            Vector point = middle, front;
            point.x += static_cast<float>(x) * reach * aside.x;
            point.y += static_cast<float>(y) * reach;
            point.z += static_cast<float>(x) * reach * aside.z;
            // Moved toward the eye, out past the ball's own surface, or the body would hide
            // itself.
            Lanes(front) = Lanes(point) + Lanes(toEye) * ((radius + kSkin) / distance);
            points++;
            seen += IsSeen(point, front);
        }
    }
    return points ? static_cast<float>(seen) / static_cast<float>(points) : 1;
}

float SeenShare(const std::vector<Ball>& body) { return SeenShare(body, *NowCamera); }

std::vector<Ball> BodyOfHero() { return BodyAt(CharaMain.GetPosition()); }

std::vector<Ball> BodyAt(const Vector& feet) {
    std::vector<Ball> body;
    for (const float height : {4.0f, 10.0f, 16.0f}) body.push_back({{feet.x, feet.y + height, feet.z, 1}, 3});
    return body;
}

bool Swings::SwingsBack(float step) {
    constexpr float kSwing = 12 * kPi / 180;
    constexpr int kSoon = 90;
    looks++;
    if (step * way < 0) {
        if (std::abs(way) > kSwing) swung = way, since = looks;
        way = 0;
    }
    const bool wasSwinging = std::abs(way) > kSwing;
    way += step;
    // True only at the look that crosses 12 degrees: turns of 5, 5, 5, -5, -5, -5 degrees report
    // at the last one.
    return !wasSwinging && std::abs(way) > kSwing && way * swung < 0 && looks - since < kSoon;
}
