/*
 * Keeps the keys of a curve in order of their frames and finds the values between them by cubic
 * Hermite interpolation. Set fills in the keys, Repeat then copies them around the loop, and At
 * takes the two keys about a frame and asks Slope, which rests on Pace, how steep the curve is at
 * each.
 */
#include "disc/motion_curve.h"

#include <algorithm>
#include <cmath>

void MotionCurve::Set(const Key& key) {
    const auto place = std::ranges::lower_bound(keys, key.frame, {}, &Key::frame);
    if (place != keys.end() && place->frame == key.frame) {
        *place = key;
    } else {
        keys.insert(place, key);
    }
}

// Two rounds more at each end make the curve smooth where it closes.
void MotionCurve::Repeat(int length, float round) {
    std::vector<Key> once = keys;
    Value gain{};
    for (size_t part = 0; part < gain.size() && round > 0; part++) {
        // A wheel that turns from 0 to 350 with a round of 360 gains round(350 / 360) = 1 round,
        // so each repeat starts 360 further on.
        gain[part] = round * std::round((once.back().value[part] - once.front().value[part]) / round);
    }
    const auto later = [&](Key key, int rounds) {
        key.frame += rounds * length;
        for (size_t part = 0; part < gain.size(); part++) key.value[part] += static_cast<float>(rounds) * gain[part];
        return key;
    };
    const Key closing = later(once.front(), 1);
    // An end key that equals the start of the next round would otherwise be there twice.
    if (once.back().frame == closing.frame && once.back().value == closing.value) once.pop_back();
    keys.clear();
    for (int rounds = -2; rounds <= 2; rounds++) {
        for (const Key& key : once) keys.push_back(later(key, rounds));
    }
}

// From this key to the next.
float MotionCurve::Pace(size_t key, size_t part) const {
    const Key& a = keys[key];
    const Key& b = keys[key + 1];
    if (a.frame == b.frame) return 0;  // a loop that begins anew elsewhere
    return (b.value[part] - a.value[part]) / static_cast<float>(b.frame - a.frame);
}

float MotionCurve::Slope(size_t key, size_t part) const {
    const bool isLast = key + 1 == keys.size();
    if (!isLast && keys[key].isEven) return Pace(key, part);
    if (key > 0 && keys[key - 1].isEven) return Pace(key - 1, part);
    if (key == 0 || isLast) return 0;
    const float before = Pace(key - 1, part);
    const float after = Pace(key, part);
    // The harmonic mean stays near the smaller pace: 1 and 3 give 1.5.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

MotionCurve::Value MotionCurve::At(int frame) const {
    const auto next = std::ranges::upper_bound(keys, frame, {}, &Key::frame);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const auto b = static_cast<size_t>(next - keys.begin());
    const size_t a = b - 1;
    // Never 0: upper_bound finds a key after the frame, and the one before it is at the frame or
    // earlier, even where two keys share one.
    const auto length = static_cast<float>(keys[b].frame - keys[a].frame);
    const float t = static_cast<float>(frame - keys[a].frame) / length;
    const float u = 1 - t;
    Value value;
    for (size_t part = 0; part < value.size(); part++) {
        value[part] = u * u * (1 + 2 * t) * keys[a].value[part] + t * t * (3 - 2 * t) * keys[b].value[part] +
                      t * u * length * (u * Slope(a, part) - t * Slope(b, part));
    }
    return value;
}
