/*
 * Shows numbers that bounce and fade, from a fixed set of slots. HitValueEntry() takes a free slot
 * and splits the value into digits; Step() moves each digit along its own sine and frees the slot
 * once the number has faded; Draw() works out the place anew each time, so a number with a frame
 * to follow moves along with it. That frame has to outlive the number.
 */
#include "battle/damage_numbers.h"

#include <algorithm>
#include <cmath>

#include "battle/cell_sprite.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "party/save_data.h"

constinit CHitValue HitValue[kHitValues];

static constexpr RECT kNoDamageSign = {0, 128, 72, 24};  // in "itempack"
static constexpr int kDigitWidth = 12;
static constexpr int kDigitHeight = 18;
static constexpr int kDigitRow[] = {158, 140, 124, 140};  // in "stayframe", by kind
static constexpr int kJump = 48;

void HitValueEntry(const Vector& pos, int value, CHitValue::Kind kind, CFrame* follow) {
    CHitValue* free = std::ranges::find(HitValue, 0, &CHitValue::on);
    if (free != std::end(HitValue)) free->EntryValue(pos, value, kind, follow);
}

void CHitValue::EntryValue(const Vector& newPos, int value, Kind newKind, CFrame* newFollow) {
    *this = CHitValue();
    on = 1;
    kind = newKind;
    pos = {newPos.x, newPos.y, newPos.z, 1};
    follow = newFollow;
    alphaStep = 3;
    std::ranges::fill(phase, -kPi);
    std::ranges::fill(digit, -1);
    if (kind == kNoDamage) return;
    int left = std::clamp(value, 0, 99999);
    int place = 0;
    // Runs at least once, so 0 still shows a digit. 305 is stored as 5, 0, 3, and the rest stays
    // -1, which ends the number for Step() and Draw().
    do {
        digit[place++] = left % 10;
        left /= 10;
    } while (left > 0);
}

void CHitValue::Step() {
    static constexpr float kTurnsBack = -1.2f;
    if (!on) return;
    for (int i = 0; i < kDigits; i++) {
        if (phase[i] >= kPi || (kind == kNoDamage ? i > 0 : digit[i] < 0)) continue;
        // Higher digits move more slowly: the units need about 40 steps from -pi to pi, the fifth
        // digit about 80.
        phase[i] += kPi / static_cast<float>(20 + 5 * i);
        if (phase[i] < kPi) continue;
        phase[i] = kPi;
        // The units' landing turns the fade around, from +3 to -3.6 a step. A landed digit is
        // skipped from then on, so this happens once; the number is gone after about 72 steps.
        if (i == 0) alphaStep *= kTurnsBack;
    }
    alpha = std::min(alpha + alphaStep, 128.0f);
    if (alpha <= 0) on = 0;
}

static bool IsHidden(int kind) {
    const int32_t* config = SaveData->GetConfigData();
    switch (kind) {
        case CHitValue::kSuffered: return config[kMemberDamageHidden] == 1;
        case CHitValue::kHealed: return config[kHealingHidden] == 1;
        case CHitValue::kGained: return false;
        // Takes in damage dealt and the sign for no damage. Hidden numbers still age and hold
        // their slot.
        default: return config[kMonsterDamageHidden] == 1;
    }
}

void CHitValue::Draw() {
    if (!on || IsHidden(kind)) return;
    Vector place = pos;
    if (follow) {
        follow->GetWorldPosition(place, {0, 0, 0, 1});
        Lanes(place) = Lanes(place) + Lanes(pos);
    }
    // The sum above also adds the w of both vectors, so it is set back to 1 for the projection.
    place.w = 1;
    ScreenPoint screen;
    if (!MGRotTransPers2D(screen, place, 0)) return;

    // The sine runs from -pi to pi, so a digit starts at 48, dips to 0, leaps to 96 and settles at
    // 48.
    const auto height = [this](int i) { return ToInt(kJump * std::sin(phase[i])) + kJump; };
    const auto opacity = static_cast<uint8_t>(ToInt(alpha));
    // Has to return before the digits are drawn: this kind is -1 and would read in front of
    // kDigitRow.
    if (kind == kNoDamage) {
        const CTexture* signs = ShowTexture("itempack");
        set2DSprite(GetVif1Packet(), signs, {screen.x, screen.y - height(0), kNoDamageSign.w, kNoDamageSign.h},
                    kNoDamageSign, opacity);
        return;
    }
    const CTexture* digits = ShowTexture("stayframe");
    // Units stand at the projected point and higher digits go left by 12 each: for 305 the 3 is 24
    // to the left.
    for (int i = 0; i < kDigits && digit[i] >= 0; i++) {
        set2DSprite(GetVif1Packet(), digits,
                    {screen.x - i * kDigitWidth, screen.y - height(i), kDigitWidth, kDigitHeight},
                    {digit[i] * kDigitWidth, kDigitRow[kind], kDigitWidth, kDigitHeight}, opacity);
    }
}
