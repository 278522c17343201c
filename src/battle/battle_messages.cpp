/*
 * Keeps one notice at a time for the dungeon's screen and at most one more in wait. Show() decides
 * between the new notice, the current one and the waiting one; Step() counts the time down and has
 * GoOn() bring up what waited, or nothing. Draw() opens the text afresh when the notice or its
 * names and numbers have changed.
 */
#include "battle/battle_messages.h"

#include <algorithm>
#include <utility>

#include "battle/dungeon_services.h"
#include "party/party_status.h"
#include "script/system_notices.h"

constinit CDngMessageMan DngMessMan;

static constexpr int kMemberNames = 50;
static constexpr int kNoticeTime = 240;
static constexpr int kForLong = 655350;

static bool IsUrgent(int message) {
    switch (message) {
        case CDngMessageMan::kWeaponWorn:
        case CDngMessageMan::kWeaponAlmostBroken:
        case CDngMessageMan::kWeaponBroke:
        case CDngMessageMan::kStartingWeaponBroke:
        case CDngMessageMan::kWaterLow: return true;
        default: return false;
    }
}

void CDngMessageMan::Show(int message, int frames, int name0, int name1, int value0, int value1) {
    static constexpr int kToRead = 100;
    const DungeonNotice notice{message, frames, {name0, name1}, {value0, value1}};
    if (message == kWeaponLearned && IsUrgent(mes)) {
        later = notice;
        return;
    }
    // A learned notice that is pushed aside keeps the frames it had left and waits if more than
    // 100 remain: with 150 it comes back, with 100 it is dropped. This stands before the next line
    // so that a broken weapon clears it too.
    if (mes == kWeaponLearned && message != mes && time > kToRead) later = *this;
    if (message == kWeaponBroke || message == kStartingWeaponBroke) later = {};  // it was about that tool
    Take(notice);
}

// Showing the same notice with the same names and numbers only renews its time; the text doesn't
// start over.
void CDngMessageMan::Take(const DungeonNotice& notice) {
    // The same notice can be about another thing.
    saysElse |= !std::ranges::equal(name, notice.name) || !std::ranges::equal(value, notice.value);
    static_cast<DungeonNotice&>(*this) = notice;
}

void CDngMessageMan::GoOn() { Take(std::exchange(later, {})); }

void CDngMessageMan::LimmitZone() {
    const int zone = UserStatus->zone;
    if (zone >= 0 && zone < kMembers) {
        // Zones count from 0 as members do, so zone 2 inserts system message 52.
        Show(kZoneOfMember, kNoticeTime, kMemberNames + zone);
    } else if (zone == kOblivion || zone == kThirst) {
        Show(zone == kOblivion ? kZoneOfOblivion : kZoneOfThirst, kNoticeTime);
    }
}

void CDngMessageMan::SetStatus_Dry(float maxWater, float before, float now) {
    const float low = 0.1f * maxWater;
    if ((mes == kWaterLow && now > low) || (mes == kWaterEmpty && now > 0)) GoOn();
    // Half a unit of slack on both sides of the tenth: of 100, a fall from 10.2 to 9.9 counts, one
    // from 9 to 8.9 doesn't. Other notices aren't interrupted, apart from a learned one.
    if ((mes == -1 || mes == kWeaponLearned) && before + 0.5f >= low && now - 0.5f < low) Show(kWaterLow, kNoticeTime);
    // If the low notice still shows at zero, this one waits until that has run out. Each further
    // call at zero renews the time.
    if (now <= 0 && (mes == -1 || mes == kWaterEmpty)) Show(kWaterEmpty, kForLong);
}

void CDngMessageMan::SetTobelMes(int base) {
    if (time > 0) return;
    Show(base + counter, kNoticeTime);
    // Moves on only when a remark was shown, so none is skipped; after 9 comes 0.
    counter = (counter + 1) % kRemarks;
}

// A notice stays for as long as it can be read: while a scene hides it, it waits.
void CDngMessageMan::Step() {
    if (!on || Session.BtEventMode) return;
    if (time > 0 && --time == 0) GoOn();
}

void CDngMessageMan::Draw() {
    if (!on || mes < 0) {
        if (DngMesStb.openMessage >= 0) DngMesStb.Reset();
        return;
    }
    // The exchange stands first so that the flag is cleared even when the message number alone
    // would open the text.
    if (std::exchange(saysElse, false) || DngMesStb.openMessage != mes) {
        MesSetup setup{.text = {40, 352}, .columns = 50, .lines = 2};
        setup.SetStyle(kMesAlone);
        setup.text = {40, 352};
        setup.pageCursorOn = setup.showZero = false;
        setup.signOn = true;                                               // numbers are levels
        if (IsUrgent(mes)) setup.revealSpeed = setup.baseRevealSpeed = 0;  // not letter by letter
        setup.systemSlot[0] = name[0];
        setup.systemSlot[1] = name[1];
        setup.valueSlot[0] = value[0];
        setup.valueSlot[1] = value[1];
        DngMesStb.SetBuff_system(SystemMes);
        DngMesStb.OpenAfresh(mes, setup);
    }
    DngMesStb.Step();
    DngMesStb.DrawMesWin();
}
