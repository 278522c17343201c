/*
 * Draws a cloud of small animated sprites along the bones of a model. InitBee has to run first: it
 * gives each bee a random phase and direction and sets beesUsed, without which DrawBee draws
 * nothing. DrawBee walks the frame tree, hands out bees from the one shared table in tree order
 * and moves each drawn bee's wings on, so the beat follows the rate of the draw calls.
 */
#include "monster/swarm.h"

#include <algorithm>
#include <cstdio>

#include "actors/billboard.h"
#include "battle/cell_sprite.h"
#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/vecmath.h"

namespace {

constexpr float kPictures = 6;  // of a wing's beat
constexpr int kBees = 800;

struct Bee {
    int direction = 0;
    float phase = 0;
};
constinit Bee BeeTbl[kBees];
constinit int beesUsed = 0;

}  // namespace

bool HasSwarm(int slot) { return UserStatus->floor + 1 == ThisDungeon().swarm && slot == 1; }

void InitBee(CFrame* frame, int count) {
    if (!frame) return;
    const int frames = frame->GetFrameNum();
    std::printf("bee num = %d\n", frames);
    // Counts the frames that stay bare too. With 15 a bone, 60 frames would ask for 900, so 800
    // are used and the last bones in tree order get none.
    beesUsed = std::min(frames * count, kBees);
    for (Bee& bee : std::span(BeeTbl).first(static_cast<size_t>(beesUsed))) {
        bee.phase = rnd() * kPictures;
        bee.direction = RandomBelow(2);
    }
    std::printf("INIT BEE END!!\n");
}

static void DrawOne(Bee& bee, const Vector& place, const CTexture* texture, uint8_t alpha) {
    static constexpr int kCell = 64;
    static constexpr float kSize = 7;
    static constexpr float kSpeed = 0.2f;
    const int column = static_cast<int>(bee.phase);
    // A phase of 3.4 with direction 1 shows the cell at x 192, y 64.
    DrawCell(place, texture, kSize, {column * kCell, bee.direction * kCell, kCell, kCell}, alpha);
    bee.phase += kSpeed;
    if (bee.phase > kPictures - 1) bee.phase = 0;
}

// Frames in the order of the model, those of a bone's brothers behind its children.
static void DrawOnBones(CFrame* frame, int count, int& index, int& bee, const CTexture* texture, uint8_t alpha) {
    static constexpr int kBare = 2;  // the root, and what carries the bones
    for (; frame; frame = frame->brother) {
        if (index++ >= kBare && frame->parent) {
            Vector end, start;
            frame->GetWorldPosition(end, {0, 0, 0, 1});
            frame->parent->GetWorldPosition(start, {0, 0, 0, 1});
            for (int i = 0; i < count && bee < beesUsed; i++) {
                // Runs from the frame's own joint towards its parent's and stops short of it: of
                // 15 bees the last sits 14/15 of the way.
                const float t = static_cast<float>(i) / static_cast<float>(count);
                Vector place;
                Lanes(place) = Lanes(start) * t + Lanes(end) * (1 - t);
                DrawOne(BeeTbl[bee++], place, texture, alpha);
            }
        }
        DrawOnBones(frame->child, count, index, bee, texture, alpha);
        if (index == 1) return;  // the root's brothers belong to others
    }
}

void DrawBee(CFrame* frame, int count, float alpha) {
    const CTexture* texture = ShowTexture("c15a03");
    if (!frame || !texture) return;
    const SpriteBlending dark(kAlphaSubtract);
    int index = 0;
    int bee = 0;
    DrawOnBones(frame, count, index, bee, texture, static_cast<uint8_t>(alpha));
}
