// Boxes, town pieces, chalk rings, doors, stairs.

#include "encounters.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>
#include <utility>

#include "battle/battle_frame.h"
#include "battle/battle_messages.h"
#include "battle/battle_models.h"
#include "battle/battle_music.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/monster_record.h"
#include "battle/weapon_wear.h"
#include "core/gamepad.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/event_script.h"
#include "dungeon/map_events.h"
#include "dungeon/member_change.h"
#include "dungeon/pickup_scenes.h"
#include "dungeon_module.h"
#include "event/event_info.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"
#include "script/system_notices.h"
#include "sound/effects.h"

static constexpr int kNoticeFrames = 150;
static constexpr float kNobodyAbout = 130;  // who has time to read
enum { kDoorSound = 154 };

// In each dungeon's messages: what is missing here. They name a thing.
enum Hint {
    kNoHint = 0,
    kGateHint = 40,
    kDoorHint = 41,
    kMirrorHint = 42,
    kGuardHint = 43,
    kBoxHint = 45,
    // Rings of chalk.
    kWeakerHint = 51,
    kHarderHint,
    kSofterHint,
    kWornHint,
    kAllStrongHint,
    kAllWellHint,
    kBackHint,
    kOnlyChalkHint,
    // At what only one member opens, from the first one on.
    kSealHints = 60,
    // At doors with bells, by the element that opens them: its light alone doesn't tell everybody.
    kBellHints = 90
};

// It stays for as long as one asks, and some time to read it.
static void ShowHint(int hint, int name) {
    static constexpr int kFrames = 320, kToRead = 100;
    if (DngMessMan.mes != hint) DngMessMan.Show(hint, kFrames, name);
    DngMessMan.time = std::max(DngMessMan.time, kToRead);
}
static void ShowThingHint(Hint hint, int item) {
    static constexpr int kItemNames = 100;
    ShowHint(hint, item + kItemNames);
}

// What looked like a box jumps out of it, and looks where the lock did.
static void WakeMimic(MAP_EVENT& event) {
    MAP_ITEM_BOX& box = NowDngMap->boxes[event.index];
    MainMonstorUnit.slotModel[box.itemNo][0].SetRotation(0, box.heading, 0);
    ReleaseMimic(box.itemNo);
    box.active = 0;
    event.kind = MAP_EVENT::kFree;
}

// Only the one with the gardener's book can tell what it was.
void DungeonMode::TakePiece(MAP_EVENT& event) {
    if (UserStatus->member != kPell) {
        if (!SystemMesCheck() && NearestMonster() > kNobodyAbout) NotGetAtraMes(UserStatus->member, kNoticeFrames);
        return;
    }
    BtAtraGetShort_Init(event);
}

// What waits in a trapped box comes first; then it can be opened.
void DungeonMode::OpenBox(MAP_EVENT& event) {
    const MAP_ITEM_BOX& box = NowDngMap->boxes[event.index];
    if (box.extra == 0 || !EdHasEvent(kTrappedBox)) return BtGetTreasurebox_Init(event);
    BtEventInfo.item_box = event.index;
    StartEventAt(kTrappedBox, box.pos, box.heading);
}

// Whoever tries it from behind or from the side, with nobody about, is told.
static void TellWhereBoxesOpen(const Vector& hero) {
    static constexpr float kBeside = 24;
    const auto isTried = [&](const MAP_ITEM_BOX& box) {
        const bool isBeforeLock = std::abs(AngleLimit(LevelHeading(box.pos, hero) - box.heading)) < kPi / 4;
        return box.active && box.closed && DistVector(box.pos, hero) < kBeside && !isBeforeLock;
    };
    if (GamePad.Down(kPadCross) && NearestMonster() > kNobodyAbout && std::ranges::any_of(NowDngMap->boxes, isTried))
        ShowThingHint(kBoxHint, 0);
}

void DungeonMode::MeetThing(const Vector& hero) {
    const int number = NowDngMap->GetActiveIvent(hero);
    Session.iventInfo = number < 0 ? -1 : NowDngMap->events[number].kind;
    if (number < 0) return TellWhereBoxesOpen(hero);
    MAP_EVENT& event = NowDngMap->events[number];
    if (event.kind == MAP_EVENT::kBox && GamePad.Down(kPadCross)) OpenBox(event);
    if (event.kind == MAP_EVENT::kMimic && GamePad.Down(kPadCross)) WakeMimic(event);
    if (event.kind == MAP_EVENT::kPiece) TakePiece(event);
}

// The key of the gate and attachments are worth a scene.
static void PickUp() {
    const int item = TakeFind();
    if (item < 0) return;
    if (IsAttachmentNumber(item)) return BtGetAttach_Init(item);
    UserStatus->GetItem(item, 0);
    if (item == NowDngMap->gateKeyNo) return BtGetGateKey_Init(item);
    ItemGetMes(item, -1, kNoticeFrames, 0);
}

static bool StandsAtLockedDoor(const Vector& hero) {
    static constexpr float kReach = 62;
    const MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
    return door.active && DistVector(CellCentre(door.doorX, door.doorY), hero) <= kReach;
}

bool StandsAtDoor(const Vector& hero) {
    if (StandsAtLockedDoor(hero)) return true;
    const CDungeonEventData* marker = NowEventMan->SearchDataSlotPos2(hero);
    return marker && marker->event->switchNo >= kEventMirror && marker->event->switchNo < kScriptEvents;
}

// It has one key, which stays in it.
static void TryDoor(const Vector& hero) {
    MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
    if (!StandsAtLockedDoor(hero) || !GamePad.Down(kPadCross)) return;
    const int key = ThisDungeon().roomKey;
    if (UserStatus->SearchItemIndexNo(key) < 0) return ShowThingHint(kDoorHint, key);
    UserStatus->LostItem(key);
    MAPPARTS& cell = *NowDngMap->CellAt(door.doorX, door.doorY);
    NowDngMap->OpenWay(cell, cell.part + kRoomDoor - kLockedDoor);
    door.active = 0;
    SndSePlay(kDoorSound, -1, 0);
}

// What a ring has done: most of it nobody would see.
static void TellWhatRingDid(int kind, bool didIt) {
    static constexpr int kFrames = 240;
    enum { kMendsSound = 24, kHarmsSound = 107, kStrongSound = 111 };
    static constexpr struct {
        int message, sound;
    } kRings[] = {{CDngMessageMan::kWeaponLearned, kMendsSound},
                  {kWeakerHint, kHarmsSound},
                  {kHarderHint, kMendsSound},
                  {kSofterHint, kHarmsSound},
                  {CDngMessageMan::kWeaponMended, kMendsSound},
                  {kWornHint, kHarmsSound},
                  {kAllStrongHint, kStrongSound},
                  {kNoHint, -1},  // poison speaks for itself
                  {kAllWellHint, kMendsSound},
                  {kBackHint, kMendsSound}};
    const auto& [message, sound] = kRings[kind];
    if (message == kNoHint) return;
    const WEAPON_HAVE* tool = EquippedWeapon();
    DngMessMan.Show(didIt ? message : kOnlyChalkHint, kFrames, tool ? GetCommonItemDataSystemMsg(tool->number) : -1);
    if (didIt) SndSePlay(sound, -1, 0);
}

void DungeonMode::SpringRing(int kind) {
    enum { kAllWell = 8, kBackToStart = 9 };
    const WEAPON_HAVE* const tool = EquippedWeapon();
    const WEAPON_HAVE before = tool ? *tool : WEAPON_HAVE{};
    if (kind == kAllWell) {
        for (int who = 0; who < UserStatus->partySize; who++) {
            HealMember(who, UserStatus->maxLife[who], 10);
            UserStatus->AddDrink(who, ToInt(UserStatus->maxWater[who]), 10);
        }
    } else if (kind == kBackToStart) {
        PlaceHero(kEventArrival);
    } else {
        ChalkRing(kind);
    }
    const bool isForTools = kind < kRingWeaponKinds;
    TellWhatRingDid(kind, !isForTools || (tool && std::memcmp(tool, &before, sizeof before) != 0));
}

// The stair that leads on waits for what its door lacks, while a monster still has it. Whoever guards it needs no key.
static Hint WhatBarsTheStair() {
    const int key = NowDngMap->gateKeyNo;
    if (IsGateGuarded()) return kGuardHint;
    if (UserStatus->SearchItemIndexNo(key) < 0) return IsGateKeyMissing() ? kGateHint : kNoHint;
    UserStatus->LostGateKey();
    return kNoHint;
}

// With the thing that the mirror would like to see it turns round. From the other side the way is open.
void DungeonMode::TurnMirror() {
    const int thing = ThisDungeon().mirror;
    if (!Session.BtUraDongeon && UserStatus->LostItem(thing) < 0) return ShowThingHint(kMirrorHint, thing);
    SndSePlay(kDoorSound, -1, 0);
    Leave(kLeavesSide);
}

// The open part that belongs to one that bars the way.
static int OpenPart(int part) {
    static constexpr int kBricks = 60;
    static constexpr int kBells = 64;
    if (part >= kBells && part < kGap) return part + kRoomDoor - kBells;
    if (part >= kBricks && part < kBells) return part + kRoomDoor - kBricks;
    return part == kBlind || part == kGap || part == kFrozenDoor ? kWay : part;
}

// Floors that are always the same have no other part for it: what shuts it goes.
static void TakeAwayWhatShuts(const CDungeonParts& part) {
    CFrame* const seen = part.subFrame[0] ? part.subFrame[0]->SearchFrame("shut") : nullptr;
    CFrame* const felt = part.colFrame ? part.colFrame->SearchFrame("shut") : nullptr;
    if (seen) seen->attr.drawState = kFrameNoChildren;
    if (felt) felt->collisionState = kFrameSkipped;
}

// What barred the way gives it free. The marker stands on the part.
static void OpenSeal(const CDungeonEventData& seal) {
    MAPPARTS* cell = NowDngMap->CellAt(seal.pos);
    if (!cell || !Within(cell->part, CFloor::kParts)) return;
    if (NowDngMap->randomFloor != 1) TakeAwayWhatShuts(NowDngMap->parts[cell->part]);
    NowDngMap->OpenWay(*cell, NowDngMap->randomFloor == 1 ? OpenPart(cell->part) : cell->part);
    NowEventMan->StopAt(seal.pos);
    SndSePlay(kDoorSound, -1, 0);
}

static bool CanCrossGaps() { return UserStatus->member == kMorvik; }

// Whoever stands before what bars the way is told who could open it, and how.
static void TellWhoOpens(const Vector& hero) {
    static constexpr float kBefore = 45;
    static constexpr int kMemberNames = 50;
    for (const CDungeonEventData& data : NowEventMan->placed) {
        if (!data.CheckSwitch() || std::hypot(data.pos.x - hero.x, data.pos.z - hero.z) > kBefore) continue;
        const int seal = data.event->switchNo;
        const int who = seal == kEventGap ? kMorvik : data.event->hitOwner;
        if ((seal != kEventSeal && seal != kEventGap) || !Within(who, kMembers)) continue;
        const int hint = who == kOsane ? kBellHints + data.event->hitKind : kSealHints + who;
        return ShowHint(hint, kMemberNames + who);
    }
}

// The way through costs a thing, so no blow leads back: not while he stands where he has come out, and none at somebody
// near.
bool DungeonMode::MirrorAnswers() const {
    static constexpr float kWithinReach = 45;
    return !comesFromMirror && NearestMonster() > kWithinReach;
}

// Whether a press of the button does something. Markers tell it a little before they answer.
bool DungeonMode::HasUseHere() const {
    if (Session.iventInfo == MAP_EVENT::kBox || Session.iventInfo == MAP_EVENT::kMimic) return true;
    const Vector& hero = CharaMain.GetPosition();
    if (StandsAtLockedDoor(hero)) return true;
    const CDungeonEventData* marker = NowEventMan->SearchDataSlotPos2(hero);
    if (!marker) return false;
    const int event = marker->event->switchNo;
    return (event == kEventMirror && MirrorAnswers()) || (event == kEventGap && CanCrossGaps());
}

void DungeonMode::MeetEvent(const Vector& hero) {
    const CDungeonEventData* data = NowEventMan->SearchDataSlotPos(hero);
    comesFromMirror = comesFromMirror && data && data->event->switchNo == kEventMirror;
    if (!data) return;
    switch (data->event->switchNo) {
        case kEventHome:
            BtBattleMusic_Stop();
            AskWhetherHome();
            break;
        case kEventOnward:
            if (const Hint bar = WhatBarsTheStair()) return ShowThingHint(bar, NowDngMap->gateKeyNo);
            LeaveFloor(UserStatus->floor + 1);
            break;
        case kEventMirror:
            if (GamePad.Down(kPadCross) && MirrorAnswers()) TurnMirror();
            break;
        case kEventSeal: OpenSeal(*data); break;
        case kEventGap:
            if (CanCrossGaps() && GamePad.Down(kPadCross)) OpenSeal(*data);
            break;
        default:
            if (data->event->switchNo < kScriptEvents) break;
            NowEventMan->StopAt(data->pos);  // until the script wants it again
            StartEventAt(data->event->switchNo, data->pos, data->yaw);
            break;
    }
}

static std::span<int16_t> PartyLife() {
    return std::span(UserStatus->life).first(static_cast<size_t>(UserStatus->partySize));
}

// Whoever can stand takes over.
void DungeonMode::LetNextFollow() {
    const int fallen = UserStatus->member;
    const auto next = std::ranges::find_if(PartyLife(), [](int life) { return life > 0; });
    selectChrUnit(static_cast<int>(next - PartyLife().begin()), 0);
    DeadMes(fallen, kNoticeFrames);
}

// Another one goes on, unless the floor is for one alone. Who, is only asked where there is a choice and dew powder to
// pay for it. When nobody can, the party is carried home.
void DungeonMode::FollowFallen() {
    const int fallen = UserStatus->member;
    UserStatus->life[fallen] = 0;
    const auto others = std::ranges::count_if(PartyLife(), [](int life) { return life > 0; });
    if (others > 0 && !Within(UserStatus->zone, kMembers)) {
        if (others == 1 || GetNowItemNum(ThingFor(ThingRole::calls_next), &UserStatus->pack) == 0)
            return LetNextFollow();
        HeroFalls();
        opens = kMemberChoice;
        powderChooses = true;
        fieldsDrawn = 0;
        return;
    }
    UserStatus->statusError[fallen] = 0;
    UserStatus->statusHold = 1;
    HeroFalls();
    AllDeadMes(-1);
    phase = kFallen;
}

// The last one lies there until the player has read it. Then the party is carried home, for half of its money.
void DungeonMode::LieThere() {
    static constexpr int kLeastFrames = 60, kAnyButton = 0xffff;
    HeroControlStep();
    if (++fallenFrames < kLeastFrames || !GamePad.Down(kAnyButton)) return;
    const int before = UserStatus->money;
    UserStatus->SetDead();
    Journey.lost = before - UserStatus->money;
    GoHome();
}

// What follows when a monster has fallen: its own script asks for an event, or whoever placed it has named one.
void DungeonMode::MeetEnd() {
    if (const int event = std::exchange(MainMonstorUnit.eventRequest, 0); event > 0) {
        ClearSystemMes();  // that somebody can't go on doesn't belong into the scene
        const CCharacter& fallen = MainMonstorUnit.slotModel[MainMonstorUnit.eventSlot][0];
        return StartEventAt(event, fallen.GetPosition(), fallen.GetRotation().y);
    }
    if (const int event = MainMonstorUnit.CheckEventFlag2(); event > 0) StartEvent(event);
}

void DungeonMode::LookAround() {
    if (!UserStatus->CheckLife()) return FollowFallen();  // who has fallen finds nothing
    const Vector& hero = CharaMain.GetPosition();
    NowDngMap->checkMask(hero.x, hero.z);
    // One at a time: what begins a scene or leads away lets the others wait. Fallen monsters have their say first.
    const auto goesOn = [this] { return phase == kPlays && !BtActStatus.inScene && !Session.BtEventMode; };
    MeetThing(hero);
    if (goesOn()) PickUp();
    if (goesOn()) MeetEnd();
    if (goesOn()) TryDoor(hero);
    if (const MAP_TRAP_CIRCLE* ring = goesOn() ? NowDngMap->DistTrapCircle(hero) : nullptr) SpringRing(ring->trapKind);
    if (goesOn()) MeetEvent(hero);
    if (goesOn() && NearestMonster() > kNobodyAbout) TellWhoOpens(hero);
}
