// Notices on the dungeon's screen: water runs low, a weapon wears out, a remark now and then.
//
// One shows at a time, the newest. That a tool has learned all it can waits for what is urgent. The texts are those of
// the floor's message file (DngMesStb).

#pragma once

struct DungeonNotice {
    int mes = -1;  // -1: none
    int time = 0;  // frames
    int name[2] = {-1, -1};
    int value[2] = {};
};

class CDngMessageMan : public DungeonNotice {
public:
    enum Message {
        kZoneOfMember = 11,
        kZoneOfOblivion = 13,
        kZoneOfThirst = 14,
        kUsedInMenu = 44,
        kWardedOff = 46,
        kWeaponLearned = 150,  // all that it can before the next level
        kWeaponWorn = 151,
        kWeaponAlmostBroken = 152,
        kWeaponBroke = 160,
        kStartingWeaponBroke = 161,
        kWaterLow = 170,
        kWaterEmpty = 171,
        kWeaponMended = 188,
    };

    // Texts insert up to two system messages, {slot 0} and {slot 1}, and two numbers.
    void Show(int message, int frames, int name0 = -1, int name1 = -1, int value0 = 0, int value1 = 0);
    void LimmitZone();  // what is different on this floor
    void SetStatus_Dry(float maxWater, float before, float now);
    void SetTobelMes(int base);  // one of ten remarks in turn, unless something is shown
    void BeginRemarks(int which) { counter = which % kRemarks; }
    void Step();
    void Draw();

    int on = 1;  // 0: scenes hide them

private:
    static constexpr int kRemarks = 10;

    void Take(const DungeonNotice& notice);
    void GoOn();  // with what has had to wait

    DungeonNotice later;
    bool saysElse = false;  // than what is shown
    int counter = 0;
};
extern CDngMessageMan DngMessMan;
