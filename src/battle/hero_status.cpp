/*
 * Puts ailments on the current member, lets them run out and turns them into damage and light.
 * BtSetStatusErr goes through the rules and first gives a charm the chance to take the ailment.
 * BtStatusErrStep and StepHeroLight each count frames and so belong in the loop once a frame.
 * StatusColor holds the last colour found even after the ailment has gone, so it counts only after
 * BtStatusErrColorSet has returned 1.
 */
#include "battle/hero_status.h"

#include <algorithm>
#include <cmath>

#include "actors/dungeon_hero.h"
#include "battle/battle_messages.h"
#include "battle/damage_numbers.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/item_use.h"
#include "party/party_status.h"
#include "party/thing_rows.h"
#include "sound/effects.h"

constinit Vector StatusColor{};

static constexpr int kHarmSound = 107;

int StatusErrCheck(int mask) {
    // The range is tested first, since the member's number is the index on the next line.
    return Within(UserStatus->member, kMembers) &&
           (UserStatus->statusError[UserStatus->member] & static_cast<uint32_t>(mask)) != 0;
}

// A charm against it takes it instead, a few times: one at hand, or one in the bag.
static bool IsWardedOff(uint32_t error) {
    static constexpr int kTime = 200;
    ITEM_PACK& pack = UserStatus->pack;
    const auto wards = [error](int item) {
        return HasRole(item, ThingRole::wards_off) && (ErrorsCuredBy(*GetItemData(item)) & error);
    };
    const auto* atHand = std::ranges::find_if(pack.active, wards);
    const auto* inBag = std::ranges::find_if(pack.number, wards);
    int charm = -1;
    if (atHand != std::end(pack.active)) {
        // The number is noted before the item can be deleted, because the message still needs it.
        charm = *atHand;
        const auto slot = static_cast<int>(atHand - pack.active);
        // DelActiveItem counts places from 1, so place 0 is passed as 1.
        if (--UserStatus->activeValue[slot] <= 0) DelActiveItem(slot + 1);
    } else if (inBag != std::end(pack.number)) {
        charm = *inBag;
        if (--pack.value[inBag - pack.number] <= 0) UserStatus->LostItem(charm);
    }
    if (charm < 0) return false;
    DngMessMan.Show(CDngMessageMan::kWardedOff, kTime, GetCommonItemDataSystemMsg(charm));
    return true;
}

void BtSetStatusErr(int bit) {
    const int member = UserStatus->member;
    if (!Within(member, kMembers)) return;
    // A reference, not a copy: later rules in the loop see what Suffer has changed.
    const uint32_t& now = UserStatus->statusError[member];
    for (const AilmentRule& rule : kAilmentRules) {
        if (static_cast<int>(rule.error) != bit || (now & rule.unless)) continue;
        // A charm is spent only on an ailment that is new. One he already has is simply renewed.
        if (!(now & rule.error) && IsWardedOff(rule.error)) return;
        UserStatus->Suffer(member, rule);
        if (rule.error != kErrorStrong) SndSePlay(kHarmSound, -1, 0);
    }
}

void BtStatusErrStep() {
    static constexpr int kPoisonPeriod = 180;
    static constexpr float kPoisonShare = 0.04f;
    if (UserStatus->statusHold) return;  // a scene runs, however long somebody reads
    for (int who = 0; who < kMembers; who++) {
        // Only the frame in which the time drops from 1 to 0 gets past this. A time that is 0
        // already ends nothing.
        if (UserStatus->statusErrorTime[who] <= 0 || --UserStatus->statusErrorTime[who] > 0) continue;
        UserStatus->statusError[who] &= ~(kErrorStone | kErrorStrong);
    }
    // The wait runs on without poison, too, so the first loss may come at any point within 180
    // frames of being poisoned.
    if (++BtActStatus.poisonWait < kPoisonPeriod) return;
    BtActStatus.poisonWait = 0;
    if (!StatusErrCheck(kErrorPoison)) return;
    const int member = UserStatus->member;
    // A maximum of 250 loses 10 each time.
    const int damage = ToInt(static_cast<float>(UserStatus->maxLife[member]) * kPoisonShare);
    UserStatus->AddNowLife(member, -damage, 10);
    HitValueEntry({0, MemberHeight(member), 0, 0}, damage, CHitValue::kSuffered, CharaMain.model);
}

void HealMember(int member, int amount, float rate) {
    // This must be worked out before the life changes. At 90 of 100, healing by 30 shows 10.
    const int gain = std::min(amount, UserStatus->maxLife[member] - UserStatus->life[member]);
    UserStatus->AddNowLife(member, amount, rate);
    if (gain <= 0 || member != UserStatus->member) return;
    HitValueEntry({0, MemberHeight(member), 0, 0}, gain, CHitValue::kHealed, CharaMain.model);
}

int BtStatusErrColorSet() {
    static constexpr struct {
        int error;
        Vector color;
    } kColors[] = {{kErrorStone, {127.5f, 127.5f, 127.5f, 0}},
                   {kErrorGlue, {50, 75, 127.5f, 0}},
                   {kErrorPoison, {47, 0.5f, 63.75f, 0}},
                   {kErrorStrong, {127.5f, 80, 15, 0}}};
    int any = 0;
    // There is no early exit, so the last match in the table wins: who is both stone and poisoned
    // gets the poison's colour.
    for (const auto& [error, color] : kColors) {
        if (!StatusErrCheck(error)) continue;
        StatusColor = color;
        any = 1;
    }
    return any;
}

// --- light

void PulseHeroLight(float frames, float strength, float r, float g, float b) {
    // At least 1, because StepHeroLight divides by it.
    BtActStatus.pulse = {frames, std::max(frames, 1.0f), strength, {r, g, b, 0}};
}

void StepHeroLight() {
    auto& pulse = BtActStatus.pulse;
    Vector light{};
    if (BtStatusErrColorSet()) Lanes(light) = Lanes(StatusColor) * 0.5f;
    if (pulse.left > 0) {
        // Counting down first makes the pulse end at exactly no light. Of 30 frames, it is
        // brightest with 15 left.
        pulse.left--;
        const float swell = pulse.strength * std::sin(kPi * pulse.left / pulse.frames);
        Lanes(light) = Lanes(light) + Lanes(pulse.color) * swell;
    }
    // Written even when it is zero, or the last light would stay on him.
    CharaMain.ambientAdd = light;
}
