// The party: where it is, its six members, and what they carry and have found.
//
// One record inside the save record, stored byte for byte. UserStatus points at it while a dungeon or a menu works on
// it. Members, dungeons and floors that don't exist are ignored and read as 0 or -1.

#pragma once

#include <cstddef>
#include <cstdint>

#include "party/held_item.h"

inline constexpr int kDungeons = 7;  // the last one has no town and no town pieces

inline constexpr int kMiniMapHidden = 3;

// What can be wrong with a member, or right.
enum StatusError : uint32_t {
    kErrorDown = 0x2,
    kErrorStone = 0x4,   // can't move, for a while
    kErrorStrong = 0x8,  // blows count double, for a while
    kErrorPoison = 0x10,
    kErrorCurse = 0x20,
    kErrorGlue = 0x40,  // moves slowly
};

// Which of them keeps off which, and ends which.
struct AilmentRule {
    StatusError error;
    uint32_t unless;  // one of these is there
    uint32_t ends;
    int16_t time;  // frames; 0: for good
};
inline constexpr AilmentRule kAilmentRules[] = {
    {kErrorStone, 0, kErrorStrong | kErrorPoison | kErrorGlue, 300}, {kErrorStrong, kErrorStone, 0, 1800},
    {kErrorPoison, kErrorStone | kErrorStrong, kErrorGlue, 0},       {kErrorCurse, 0, 0, 0},
    {kErrorGlue, kErrorStone | kErrorStrong | kErrorPoison, 0, 0},
};

// What is true of a whole floor. 0 to 5: that member walks it alone.
enum Zone { kNoZone = -1, kOblivion = 10, kThirst = 11 };

class CDngStatusData {
public:
    static constexpr int kPieceDungeons = 6;
    static constexpr int kPieceFloors = 40;
    static constexpr int kPieceSlots = 8;
    static constexpr int kKillFloors = 100;
    static constexpr int kZoneFloors = 25;
    // What is received when the ordinary slots are full lies behind them.
    static constexpr int kOrdinaryWeapons = 10, kWeaponSlots = 11;
    static constexpr int kOrdinaryAttachments = 40, kAttachments = 43;
    static constexpr int kEventFlags = 50;

    enum PieceSlot { kNoPiece = -1, kPieceToChoose = -2, kPieceTaken = -3 };  // else an index into the piece table
    struct Piece {
        int32_t number;  // -1: none
        int32_t floor;   // from 1; -1: any floor before the middle, -2: any from the middle on
        int32_t left;    // still to be placed
    };

    int8_t dungeon;  // -1: none, like the floors
    uint8_t reserved0;
    int8_t floor;
    int8_t previousFloor;
    int8_t member;              // whom the player controls
    int8_t partySize;           // members 0 to partySize - 1 have joined
    int16_t maxLife[kMembers];  // things raise it to MemberRow::mostLife
    int16_t life[kMembers];     // 0: down
    uint8_t reserved1[602];
    int32_t pieceSlot[kPieceDungeons][kPieceFloors][kPieceSlots];
    Piece piece[kPieceDungeons][100];
    int16_t kills[kDungeons][kKillFloors];
    int8_t limitZone[kDungeons][kZoneFloors];  // by floor: like `zone`
    int8_t deepestFloor[kDungeons];            // -1: never entered
    uint32_t statusError[kMembers];            // StatusError
    int16_t statusErrorTime[kMembers];         // frames left
    float maxWater[kMembers];
    float water[kMembers];
    int32_t bagFull;   // set: something was received beyond the ordinary slots
    int32_t worldMap;  // item 238 has been received
    int32_t specialSkill[kMembers];
    int32_t miniMapMode;        // 0 to 2: looks, or kMiniMapHidden
    int8_t equipped[kMembers];  // weapon slot; -1: none
    uint16_t money;
    int32_t memberValue[kMembers];  // the number beside the shield, up to 99: it softens blows
    ITEM_PACK pack;
    int16_t reserved2;
    WEAPON_HAVE weapon[kMembers][kWeaponSlots];
    ATTACH_LIST attach[kAttachments];

    // Changes of life and water that run over several frames: where they end, and the step of a frame (0: none runs).
    int16_t lifeTarget[kMembers];
    int16_t lifeStep[kMembers];
    int32_t reserved3[2][kMembers];
    uint8_t eventFlag[kEventFlags];
    int16_t waterTarget[kMembers];
    int16_t waterStep[kMembers];
    float thirst[kMembers];  // time without water, up to 1
    int32_t waterHold;       // water doesn't drain
    int32_t statusHold;      // Step does nothing
    int32_t zone;            // of this floor: a member, or a Zone
    int32_t activeValue[3];  // of the active items, like the bag's values
    uint8_t reserved4[380];

    // A new game, in a record of zeros.
    void Initialize();

    void SetNowFloor(int newFloor);

    // The one way by which the party receives anything. The slot, or -1.
    int GetItem(int number, int level);
    // 0: can be taken; 1: the bag is full; 2: no room for attachments.
    int CheckItemGet(int number) const;
    int LostItem(int number);
    void LostGateKey();
    int SearchItemIndexNo(int number) const;
    int CheckActItemSlot(int number) const;
    // The member that the weapon is made for.
    int CheckWeaponUser(int number) const;
    // How many weapons that member has.
    int CheckWeaponRot(int number) const;
    WEAPON_HAVE* EquippedWeapon(int who);  // null: none
    // 0 when the member fights with the starting weapon.
    int CheckDefaultWeapon(int who) const;

    void SetDead();

    void ClearMurkwell();
    void AddKills();
    int ChkKills(int where, int onFloor) const;
    void InitResLimmitZone();
    void SetResLimmitZone();
    // Who walks this floor alone: some let only one member through until they have been crossed. -1: all may.
    int WhoWalksAlone() const;

    // Town pieces of a floor: how many were taken, and how many there are.
    int GetAtraNum(int where, int onFloor) const;
    int GetMaxAtraNum(int where, int onFloor) const;
    int SetGetAtra(int where, int onFloor, int value);
    void SetCopyAtraList(int where, int onFloor, int32_t (&list)[kPieceSlots]) const;
    // Marks a piece as taken.
    void GetAtraData(int where, int onFloor, int index);

    // A dungeon starts.
    void Init();
    void ClearEventFlag();
    int ChkEventFlag(int flag) const;

    // Rate 0 changes at once; else by `rate` hundredths of the way a frame.
    void AddNowLife(int who, int amount, float rate);
    // Does it to the member, whatever else there is: AilmentRule::unless is the caller's.
    void Suffer(int who, const AilmentRule& rule);
    // So many more slots, as far as a bag can grow. Returns how many it has.
    int GrowBag(int more);
    void SetNextLife(int who, int value, float rate);
    void AddDrink(int who, int amount, float rate);
    // 1 while the current member is alive, and will be when a running change has ended.
    int CheckLife() const;
    // Once a frame in the dungeon: thirst, then the running changes.
    void Step(int holdWater);
};
// The same record under its other name.
using CUserStatus = CDngStatusData;

static_assert(sizeof(CDngStatusData) == 35996);
static_assert(offsetof(CDngStatusData, pieceSlot) == 0x0278);
static_assert(offsetof(CDngStatusData, piece) == 0x2078);
static_assert(offsetof(CDngStatusData, limitZone) == 0x4210);
static_assert(offsetof(CDngStatusData, statusError) == 0x42C8);
static_assert(offsetof(CDngStatusData, miniMapMode) == 0x433C);
static_assert(offsetof(CDngStatusData, pack) == 0x4360);
static_assert(offsetof(CDngStatusData, weapon) == 0x450C);
static_assert(offsetof(CDngStatusData, attach) == 0x84FC);
static_assert(offsetof(CDngStatusData, eventFlag) == 0x8AA4);
static_assert(offsetof(CDngStatusData, thirst) == 0x8AF0);
static_assert(offsetof(CDngStatusData, activeValue) == 0x8B14);

// Of the running game. UserStatus is the same while a dungeon is open.
CDngStatusData& Party();
extern CUserStatus* UserStatus;
// The current member's equipped weapon as it fights: attachments and all.
extern WEAPON_HAVE NowWeaponHave;
