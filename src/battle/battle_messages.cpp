#include "battle/battle_messages.h"

#include <utility>

#include "battle/dungeon_services.h"
#include "party/party_status.h"
#include "script/system_notices.h"

constinit CDngMessageMan DngMessMan;

static constexpr int kMemberNames = 50;
static constexpr int kNoticeTime = 240;
static constexpr int kForLong = 655350;

void CDngMessageMan::Show(int message, int frames, int name0, int name1, int value0, int value1) {
    // The same notice can be about another thing.
    saysElse |= name[0] != name0 || name[1] != name1 || value[0] != value0 || value[1] != value1;
    mes = message;
    time = frames;
    name[0] = name0;
    name[1] = name1;
    value[0] = value0;
    value[1] = value1;
}

void CDngMessageMan::LimmitZone() {
    const int zone = UserStatus->zone;
    if (zone >= 0 && zone < kMembers) {
        Show(kZoneOfMember, kNoticeTime, kMemberNames + zone);
    } else if (zone == kOblivion || zone == kThirst) {
        Show(zone == kOblivion ? kZoneOfOblivion : kZoneOfThirst, kNoticeTime);
    }
}

void CDngMessageMan::SetStatus_Dry(float maxWater, float before, float now) {
    const float low = 0.1f * maxWater;
    if ((mes == kWaterLow && now > low) || (mes == kWaterEmpty && now > 0)) {
        mes = -1;
        time = 0;
    }
    if (mes == -1 && before + 0.5f >= low && now - 0.5f < low) Show(kWaterLow, kNoticeTime);
    if (now <= 0 && (mes == -1 || mes == kWaterEmpty)) Show(kWaterEmpty, kForLong);
}

void CDngMessageMan::SetTobelMes(int base) {
    if (time > 0) return;
    Show(base + counter, kNoticeTime);
    counter = (counter + 1) % kRemarks;
}

// A notice stays for as long as it can be read: while a scene hides it, it waits.
void CDngMessageMan::Step() {
    if (!on || Session.BtEventMode) return;
    if (time > 0 && --time == 0) mes = -1;
}

void CDngMessageMan::Draw() {
    if (!on || mes < 0) {
        if (DngMesStb.openMessage >= 0) DngMesStb.Reset();
        return;
    }
    if (std::exchange(saysElse, false) || DngMesStb.openMessage != mes) {
        MesSetup setup{.text = {40, 352}, .columns = 50, .lines = 2};
        setup.SetStyle(kMesAlone);
        setup.text = {40, 352};
        setup.pageCursorOn = setup.showZero = false;
        setup.signOn = true;  // numbers are levels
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
