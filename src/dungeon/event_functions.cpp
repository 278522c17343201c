// What scripts do in a dungeon: its floor, its party, and what they ask of its loop.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "battle/battle_music.h"
#include "battle/bombs.h"
#include "battle/dungeon_services.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/event_script.h"
#include "dungeon/floor_loading.h"
#include "dungeon/map_definition.h"
#include "dungeon/map_events.h"
#include "dungeon/member_change.h"
#include "event/event_scene.h"
#include "graphics/vecmath.h"
#include "menu/menu_rules.h"
#include "monster/monster_unit.h"
#include "monster/swarm.h"
#include "party/dungeon_finds.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "script/event_functions.h"
#include "sound/voices.h"

// The result variable is the script's last argument, so one helper serves functions with and
// without inputs. GET_FLOOR_LEVEL has a count of 1 and writes argument 0; CHECK_EVENT_FLG has a
// flag before it, a count of 2, and writes argument 1. The 1 returned only says that the call
// worked, whatever the value is.
static int Answer(const CScriptArgs& args, int value) {
    args.Return(args.Count() - 1, value);
    return 1;
}

// --- the floor

// 1010 GET_FLOOR_LEVEL() -> int
int EventFunctions::_GET_FLOOR_LEVEL(const CScriptArgs& args) { return Answer(args, UserStatus->floor); }

// 1012 GET_OLD_FLOOR_LEVEL() -> int
int EventFunctions::_GET_OLD_FLOOR_LEVEL(const CScriptArgs& args) { return Answer(args, UserStatus->previousFloor); }

// 1064 GET_GATEKEY_NO() -> int
int EventFunctions::_GET_GATEKEY_NO(const CScriptArgs& args) { return Answer(args, NowDngMap->gateKeyNo); }

// 1095 GET_MAP_CODE() -> int
int EventFunctions::_GET_MAP_CODE(const CScriptArgs& args) { return Answer(args, Session.selectMapNo + 1); }

// 1074 GET_RAVIA_ELEMENT() -> int
int EventFunctions::_GET_RAVIA_ELEMENT(const CScriptArgs& args) { return Answer(args, BtRaviaDoorKey); }

// 1088 SET_RAVIA_ELEMENT(value)
int EventFunctions::_SET_RAVIA_ELEMENT(const CScriptArgs&) { return 1; }  // the floor draws it by itself

// 1011 SET_FLOOR_LEVEL(floor)
int EventFunctions::_SET_FLOOR_LEVEL(const CScriptArgs& args) {
    UserStatus->SetNowFloor(args.Int(0));
    return 1;
}

// Holds the name between SET_DUNGEON_MAP, which only notes it, and LOAD_DUNGEON_MAP2, which loads
// it.
static char BtLoadMapFileName[32];

// 1051 SET_DUNGEON_MAP(text file, kind)
int EventFunctions::_SET_DUNGEON_MAP(const CScriptArgs& args) {
    // The name is copied because the load comes in a later call. Anything beyond 31 characters is
    // cut off, and the copy still ends in a zero.
    std::snprintf(BtLoadMapFileName, sizeof BtLoadMapFileName, "%s", args.Text(0, ""));
    // This goes to the floor itself even while the party is on its other side, whereas
    // SET_RANDOM_MAP reads the kind from the side that is current.
    MainDungeonMap.randomFloor = args.Int(1);
    return 1;
}

// 1052 LOAD_DUNGEON_MAP2()
int EventFunctions::_LOAD_DUNGEON_MAP2(const CScriptArgs&) {
    // -1 is the value for no zone; SET_RES_LIMMIT_ZONE tests for the same one.
    UserStatus->zone = -1;
    // A failed load also answers 1, so the script can't tell. The event buffer and the floor
    // handles then stay as they were.
    if (!BtMapJumpLoad(BtLoadMapFileName)) return 1;
    ClearEventBuffer();
    // The handles are bare pointers to frames and people of the floor just replaced. A script has
    // to fetch its handles again after this call.
    ClearFloorHandles();
    return 1;
}

// People of scenes lie behind the monsters, and these behind the floor.
static void LoadMonstersAnew() {
    BtLoadMonstor(0);
    ClearEventBuffer();
}

// 1053 LOAD_MONSTOR()
int EventFunctions::_LOAD_MONSTOR(const CScriptArgs&) {
    LoadMonstersAnew();
    BtArrengeMonstor();
    return 1;
}

// 1054 SET_RANDOM_MAP()
int EventFunctions::_SET_RANDOM_MAP(const CScriptArgs&) {
    UserStatus->ClearEventFlag();  // they are the floor's
    // Only 1 means a random floor; any other kind is built as a fixed one. The floor's event flags
    // are cleared before either, so what the script wants to keep in them must be set after this
    // call.
    if (NowDngMap->randomFloor == 1) {
        BtCleatRandomMap();
    } else {
        BtCleatFreeMap();
    }
    return 1;
}

// 1055 SET_EVENT_SW(a, b)
int EventFunctions::_SET_EVENT_SW(const CScriptArgs& args) {
    NowEventMan->SearchDataSwitch(args.Int(0), args.Int(1));
    return 1;
}

// 1058 SET_ATRA(x, y, z, piece)
int EventFunctions::_SET_ATRA(const CScriptArgs& args) {
    const int piece = args.Int(3, -1);
    // A missing argument becomes -1 and fails here like any number outside 0 to 99, before a piece
    // is placed.
    if (!Within(piece, 100)) return 0;
    NowDngMap->SetAtraBoll(args.Xyz(0), piece);
    return 1;
}

// 1059 SET_IBOX(x, y, z, item)
// Its lock looks to whoever arrives.
int EventFunctions::_SET_IBOX(const CScriptArgs& args) {
    const Vector pos = args.Xyz(0);
    // The heading to the hero is rounded to the nearest quarter turn, so that the box stands
    // square to the grid. A heading of 1.9 is 1.21 quarter turns, which rounds to 1 and gives
    // about 1.57.
    const float toHero = std::round(LevelHeading(pos, CharaMain.GetPosition()) / (kPi / 2)) * (kPi / 2);
    // A negative slot means that no box was placed, and becomes 0 for the script.
    return NowDngMap->SetTreasureBox(pos, args.Int(3), MAP_ITEM_BOX::kSmall, 0, toHero) >= 0;
}

// 1073 SET_FLOOR_TITLE()
int EventFunctions::_SET_FLOOR_TITLE(const CScriptArgs&) {
    FloorTitleOn();
    return 1;
}

// 1076 SET_FLOOR_TITLE_OFF()
int EventFunctions::_SET_FLOOR_TITLE_OFF(const CScriptArgs&) {
    BtEventInfo.title_off = 1;
    return 1;
}

// 1072 ALL_DRAW_FLAG(on)
int EventFunctions::_ALL_DRAW_FLAG(const CScriptArgs& args) {
    // A call without its argument leaves the flag alone instead of setting it to 0.
    if (args.Count() == 1) Session.BtAllDrawFlag = args.Int(0);
    return 1;
}

// 1090 HOLD_ITEM_EVENT(item)
int EventFunctions::_HOLD_ITEM_EVENT(const CScriptArgs& args) {
    // Both event managers are told of the item, whereas SET_EVENT_SW goes to the current one
    // alone.
    DngEventMan.SearchItemEventHold(args.Int(0));
    UraEventMan.SearchItemEventHold(args.Int(0));
    return 1;
}

// 1100 GET_PIERO_ITEM(&int first, &int second)
int EventFunctions::_GET_PIERO_ITEM(const CScriptArgs& args) {
    // The script reads -1 for whichever of the two GetPieroItem leaves unset.
    int wanted = -1, given = -1;
    GetPieroItem(Session.selectMapNo, Session.BtUraDongeon, &wanted, &given);
    args.Return(0, wanted);
    args.Return(1, given);
    return 1;
}

// --- a box with a trap in it

static MAP_ITEM_BOX* TrappedBox() {
    // The box is looked up on the current side at each call and not kept, so a change of side or
    // of item_box takes effect at once. Null means that the number lies outside the floor's boxes;
    // callers have to test for it.
    return Within(BtEventInfo.item_box, CFloor::kBoxes) ? &NowDngMap->boxes[BtEventInfo.item_box] : nullptr;
}

// 1081 GET_ITEM_TRAPID() -> int
int EventFunctions::_GET_ITEM_TRAPID(const CScriptArgs& args) {
    const MAP_ITEM_BOX* box = TrappedBox();
    // 0 stands for no trap, and is also the answer when there is no such box.
    return Answer(args, box ? box->extra : 0);
}

// 1082 RESET_ITEM_TRAP()
int EventFunctions::_RESET_ITEM_TRAP(const CScriptArgs&) {
    // The trap is removed while item_box still names its box. The next line puts the index back to
    // its start value, so SET_IBOX_ANGLE and SET_IBOX_FINISH have to come before this function if
    // they mean the same box.
    if (MAP_ITEM_BOX* box = TrappedBox()) box->extra = 0;
    BtEventInfo.item_box = 0;
    return 1;
}

// 1098 SET_IBOX_ANGLE(angle)
int EventFunctions::_SET_IBOX_ANGLE(const CScriptArgs& args) {
    MAP_ITEM_BOX* box = TrappedBox();
    if (box) box->lidAngle = args.Float(0);
    return box != nullptr;
}

// 1099 SET_IBOX_FINISH()
int EventFunctions::_SET_IBOX_FINISH(const CScriptArgs&) {
    MAP_ITEM_BOX* box = TrappedBox();
    if (!box) return 0;
    // The lid goes to its final angle wherever SET_IBOX_ANGLE has left it. That function moves
    // only the lid: the box counts as closed until the flag is cleared here.
    box->lidAngle = -30;
    box->closed = 0;
    return 1;
}

// Above the hero's feet, where traps go off.
static Vector AtHero() {
    static constexpr float kHeight = 16;
    const Vector& hero = CharaMain.GetPosition();
    // The last component is 1 because this is a point, not a direction. With his feet at a height
    // of 5, the result lies at 21.
    return {hero.x, hero.y + kHeight, hero.z, 1};
}

// 1083 BOM_SET()
int EventFunctions::_BOM_SET(const CScriptArgs&) {
    static constexpr float kPush = 0.8f;
    static constexpr int kStun = 30;
    Vector pos = AtHero();
    // The blast sits 3 to one side of him along the world's z axis, and the push set below points
    // along +z, back towards him. Neither depends on the way he faces.
    pos.z -= 3;
    // The strength scales with the dungeon: where blasts is 2, the 20 becomes 40.
    const int volume = SetBombEffect(pos, kHitsHero, 20 * ThisDungeon().blasts, 0.8f);
    // A negative number means that there is no volume to index. The stun below is set even then.
    if (volume >= 0) CColData.volume[volume].direction = {0, 0, kPush, 0};
    BtActStatus.bombStun = kStun;
    return 1;
}

// 1084 SET_STATUS_ERR(bits)
int EventFunctions::_SET_STATUS_ERR(const CScriptArgs& args) {
    BtSetStatusErr(args.Int(0));
    // Besides the status bits he gets a weak hit of his own: a short-lived volume centred on him,
    // with a mask that names only the hero.
    CColData.Set({.pos = AtHero(), .damage = 2, .radius = 5, .time = 2, .mask = kHitsHero});
    return 1;
}

// --- monsters

// 1056 SET_MONSTOR_ID(monster, reload?, x?, y?, z?, slot?)
int EventFunctions::_SET_MONSTOR_ID(const CScriptArgs& args) {
    // Unlike LOAD_MONSTOR, this reload doesn't call BtArrengeMonstor(), so only the monster asked
    // for is set up here. The reload also clears the event buffer, and has to come before the
    // setup, which would otherwise be done on monsters about to be replaced.
    if (args.Int(1)) LoadMonstersAnew();
    return SetupViewMonstor(args.Int(0), args.Xyz(2), args.Int(5, -1));
}

// 1066 CLEAN_MONSTOR_SCRIPT_NO(script, argument?)
int EventFunctions::_CLEAN_MONSTOR_SCRIPT_NO(const CScriptArgs& args) {
    // Only noted here, for the dungeon's loop to act on; -1 in clean_script_no means that there is
    // nothing to end.
    BtEventInfo.clean_script_no = args.Int(0);
    BtEventInfo.clean_script_arg = args.Int(1);
    return 1;
}

// 1091 STOP_BATTLE_BGM()
int EventFunctions::_STOP_BATTLE_BGM(const CScriptArgs&) {
    BtBattleMusic_Stop();
    return 1;
}

// 1077 INIT_BEE(npc)
int EventFunctions::_INIT_BEE(const CScriptArgs& args) {
    const int actor = args.Int(0);
    // An actor out of range is ignored but still answers 1, and a swarm that is already carried
    // keeps its carrier.
    if (!Within(actor, kEventActors)) return 1;
    BtEventInfo.bee_npc = actor;
    // The actor's model is read at this moment, so the actor has to be loaded before this call,
    // and INIT_BEE called again if it is replaced.
    InitBee(NPCUnit[actor].model, kBeesOfSwarm);
    return 1;
}

// 1078 END_BEE()
int EventFunctions::_END_BEE(const CScriptArgs&) {
    BtEventInfo.bee_npc = -1;
    return 1;
}

// --- the party

// 1060 GET_NOW_USER_ID() -> int
int EventFunctions::_GET_NOW_USER_ID(const CScriptArgs& args) {
    std::printf("get id = %d\n", UserStatus->member);
    return Answer(args, UserStatus->member);
}

// 1023 CHECK_EVENT_FLG(flag) -> int
int EventFunctions::_CHECK_EVENT_FLG(const CScriptArgs& args) {
    return Answer(args, UserStatus->ChkEventFlag(args.Int(0)));
}

// 1024 SET_EVENT_FLG(flag, value)
int EventFunctions::_SET_EVENT_FLG(const CScriptArgs& args) {
    const int flag = args.Int(0, -1);
    // The write below goes straight into the array, so the number is checked first; a missing one
    // is -1 and fails.
    if (!Within(flag, CDngStatusData::kEventFlags)) return 0;
    // Only the low eight bits are kept: 256 is stored as 0, and 257 as 1.
    UserStatus->eventFlag[flag] = static_cast<uint8_t>(args.Int(1));
    return 1;
}

// 1057 CHK_ATRA_HAVE(piece) -> int
int EventFunctions::_CHK_ATRA_HAVE(const CScriptArgs& args) {
    const int have = GetAtraTipNowHave(args.Int(0), Session.selectMapNo);
    std::printf("%d,%d --> %d\n", args.Int(0), Session.selectMapNo, have);
    return Answer(args, have);
}

// 1067 SET_MAIN_CHR2(member, reload?)
int EventFunctions::_SET_MAIN_CHR2(const CScriptArgs& args) {
    const int member = args.Int(0, -1);
    if (!Within(member, kMembers)) return 0;
    selectChrUnit(member, args.Int(1));
    // Noted after the change of member, until RESET_MAIN_CHR sets it back to -1, which means that
    // no script has put anybody in front. A second call simply replaces the first.
    BtEventInfo.main_override = member;
    return 1;
}

// 1071 RESET_MAIN_CHR()
int EventFunctions::_RESET_MAIN_CHR(const CScriptArgs&) {
    if (BtEventInfo.main_override != -1) selectChrUnit(BtEventInfo.main_override, 0);
    BtEventInfo.main_override = -1;
    return 1;
}

// 1087 NO_RESET_CHARA_NO()
int EventFunctions::_NO_RESET_CHARA_NO(const CScriptArgs&) {
    BtEventInfo.no_reset_member = 1;
    return 1;
}

// 1092 NO_STATUS_RECOVER()
int EventFunctions::_NO_STATUS_RECOVER(const CScriptArgs&) {
    BtEventInfo.no_status_recover = 1;
    return 1;
}

// 1065 USER_WEAPON_DRAW(on)
int EventFunctions::_USER_WEAPON_DRAW(const CScriptArgs& args) {
    // BtSystemScriptAfter() sets this back to 1, so a script can hide the weapon for its own event
    // only.
    if (args.Count() == 1) BtActStatus.weaponDrawn = args.Int(0);
    return 1;
}

// 1069 SET_DEAD_FLAG()
int EventFunctions::_SET_DEAD_FLAG(const CScriptArgs&) {
    UserStatus->SetDead();
    return 1;
}

// Shared by the functions that set and restore a zone, so that both load the same sounds.
static constexpr int kZoneSounds = 27;

// 1068 SET_LIMMIT_ZONE(zone)
int EventFunctions::_SET_LIMMIT_ZONE(const CScriptArgs& args) {
    // A missing argument gives -1, no zone. The sounds are loaded even then.
    UserStatus->zone = args.Int(0, -1);
    SndSPSeLoad(kZoneSounds);
    return 1;
}

// 1080 SET_RES_LIMMIT_ZONE()
int EventFunctions::_SET_RES_LIMMIT_ZONE(const CScriptArgs&) {
    UserStatus->SetResLimmitZone();
    // What was restored may be no zone at all, and then the load is skipped.
    if (UserStatus->zone != -1) SndSPSeLoad(kZoneSounds);
    return 1;
}

// 1096 SET_ACTIVE_ITEM_ICON()
int EventFunctions::_SET_ACTIVE_ITEM_ICON(const CScriptArgs&) {
    LoadActiveItemIcon();
    return 1;
}

// 1097 GET_ITEM_UNIT_NO(item) -> int
int EventFunctions::_GET_ITEM_UNIT_NO(const CScriptArgs& args) {
    const int item = args.Int(0);
    // Numbers below the weapons belong to nobody and give -1. The weapon range excludes
    // kWeaponEnd, so that number and all above it go to the last member; only what lies between is
    // looked up.
    return Answer(args, item < kFirstWeapon  ? -1
                        : item >= kWeaponEnd ? kMembers - 1
                                             : UserStatus->CheckWeaponUser(item));
}

// 1101 CLEAR_MURKWELL()
int EventFunctions::_CLEAR_MURKWELL(const CScriptArgs&) {
    UserStatus->ClearMurkwell();
    return 1;
}

// 1093 SET_QUEST_DUNGEON(dungeon, amount)
int EventFunctions::_SET_QUEST_DUNGEON(const CScriptArgs& args) {
    SaveData->QuestDungeon(args.Int(0), args.Int(1));
    return 1;
}

// 1086 CHECK_VOSTEL() -> int
int EventFunctions::_CHECK_VOSTEL(const CScriptArgs& args) { return Answer(args, SaveData->allQuests); }

// 1089 CHECK_CHR_HELP() -> int
int EventFunctions::_CHECK_CHR_HELP(const CScriptArgs& args) { return Answer(args, BtEventInfo.chr_help); }

// 1020 GET_ACTION_MODE() -> int
int EventFunctions::_GET_ACTION_MODE(const CScriptArgs& args) { return Answer(args, BtEventInfo.action_mode); }

// --- what the loop does for the script

// 1040 GET_EVENT_POS(&float x, &float y, &float z)
int EventFunctions::_GET_EVENT_POS(const CScriptArgs& args) {
    // One call fills three variables, arguments 0 to 2, from the vector's x, y and z.
    args.Return(0, BtEventInfo.event_pos);
    return 1;
}

// 1041 GET_EVENT_ROT(&float x, &float y, &float z)
int EventFunctions::_GET_EVENT_ROT(const CScriptArgs& args) {
    args.Return(0, BtEventInfo.event_rot);
    return 1;
}

// There is a single place for requests: a second one made before the loop has looked replaces the
// first. Functions that hand over more, such as a result variable or a script number, store it in
// BtEventInfo before they ask.
static int Ask(EventRequest request) {
    BtEventInfo.request = request;
    return 1;
}

// 1021 ITEM_USE_WINDOW(&int chosen, items...)
int EventFunctions::_ITEM_USE_WINDOW(const CScriptArgs& args) {
    RS_STACKDATA* const result = args.Variable(0);
    // Without a variable for the answer nothing is changed, so an earlier list and its result
    // pointer stay valid.
    if (!result) return 0;
    BtEventInfo.item_result = result;
    int count = 0;
    // Argument 0 is the variable, so the items start at 1. Called with the variable, 5 and 9, the
    // list becomes 5, 9, -1. Items after the fifteenth are dropped.
    for (int i = 1; i < args.Count() && count < BT_EVENT_INFO::kItems; i++)
        BtEventInfo.item_list[count++] = args.Int(i);
    // The array has one entry more than kItems, so the end mark fits even behind a full list.
    BtEventInfo.item_list[count] = -1;
    // Without items the list is just its end mark, and this flag is 0, which tells the loop that
    // the script named none.
    BtEventInfo.item_list_given = count > 0;
    return Ask(kRequestItemWindow);
}

// 1022 OPEN_ENTRANCE_WINDOW(&int answer)
int EventFunctions::_OPEN_ENTRANCE_WINDOW(const CScriptArgs& args) {
    BtEventInfo.entrance_result = args.Variable(0);
    return BtEventInfo.entrance_result ? Ask(kRequestEntranceWindow) : 0;
}

// 1070 OPEN_ESCAPE_WINDOW(&int answer)
int EventFunctions::_OPEN_ESCAPE_WINDOW(const CScriptArgs& args) {
    BtEventInfo.escape_result = args.Variable(0);
    if (!BtEventInfo.escape_result) return 0;
    // The music stops only once it is certain that the window will be asked for; a call that fails
    // leaves it playing.
    BtBattleMusic_Stop();
    return Ask(kRequestEscapeWindow);
}

// 1036 SET_URA_DUNGEON()
int EventFunctions::_SET_URA_DUNGEON(const CScriptArgs&) { return Ask(kRequestOtherSide); }

// 1050 GO_DUNGEON()
int EventFunctions::_GO_DUNGEON(const CScriptArgs&) { return Ask(kRequestDungeon); }

// 1061 RUN_SCRIPT_NO(event, argument?, fadeIn?)
int EventFunctions::_RUN_SCRIPT_NO(const CScriptArgs& args) {
    BtEventInfo.script_no = args.Int(0);
    BtEventInfo.script_arg = args.Int(1);
    // With fewer arguments the stored value stands. BtSystemScriptInit() sets it to 1 at each
    // start, so a 0 given here lets just the next event begin without a fade.
    if (args.Count() == 3) BtEventInfo.fade_in = args.Int(2);
    return Ask(kRequestEvent);
}

// --- parts of the floor, and people in them

namespace {
// What a script's handle number stands for: a frame or a person, not both, since each function
// that fills one replaces the whole struct. Both are null before the first use and after a failed
// search. The pointers own nothing, and are good only as long as the floor they point into.
struct FloorHandle {
    CFrame* frame = nullptr;
    CNPCharacter* person = nullptr;
};
}  // namespace
static constinit FloorHandle BtObjHdl[kObjHandles];

// Runs when a floor is replaced and at the start of each event, so no handle carries over from one
// event to the next.
void ClearFloorHandles() {
    for (FloorHandle& handle : BtObjHdl) handle = {};
}

// Callers pass -1 for a missing argument, which ends here with the message and null like any
// number out of range. They then return 0 without touching a handle.
static FloorHandle* GetObjHDL(int number) {
    if (Within(number, kObjHandles)) return &BtObjHdl[number];
    std::printf("** obj hdl err **\n");
    return nullptr;
}

// 1030 GET_OBJHDL(handle, part, text frame)
int EventFunctions::_GET_OBJHDL(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    const int part = args.Int(1);
    const char* name = args.Text(2, "");
    CFrame* frame = nullptr;
    // -1 searches the whole floor, while a valid index searches that part alone. Any other number
    // leaves the frame null and fails like an unknown name.
    if (part == -1) {
        frame = NowDngMap->GetFrameSearch(name);
    } else if (Within(part, CFloor::kParts)) {
        frame = NowDngMap->parts[part].GetSearchFrame(name);
    }
    // A failed search still empties the handle below, so later calls with it move nothing instead
    // of the frame it held before.
    if (!frame) std::printf("******** %sFrame NotFount %s *******\n", part == -1 ? "All " : "", name);
    *handle = {.frame = frame};
    return frame != nullptr;
}

// A slot counts as somebody only once it has a model, so an empty slot and a number out of range
// both give null.
static FLOOR_NPC* Person(int number) {
    if (!Within(number, CDungeonMap::kNpcs)) return nullptr;
    FLOOR_NPC& person = NowDngMap->npcs[number];
    return person.chara.model ? &person : nullptr;
}

// 1062 GET_NPC_OBJHDL(handle, npc)
int EventFunctions::_GET_NPC_OBJHDL(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    // A number out of range leaves the handle as it was, whereas an empty slot within the range
    // goes on and empties it.
    if (!Within(args.Int(1, -1), CDungeonMap::kNpcs)) {
        std::printf("over err\n");
        return 0;
    }
    FLOOR_NPC* person = Person(args.Int(1));
    *handle = {.person = person ? &person->chara : nullptr};
    return person != nullptr;
}

// 332 HOBJ_BT_HOBJ(handle, dungeonHandles...)
// Into a handle of events, which can do more. A person goes there alone.
int EventFunctions::_HOBJ_BT_HOBJ(const CScriptArgs& args) {
    OBJ_HANDLE* target = GetObjHandle(args.Int(0, -1));
    if (!target) return 0;
    *target = {};
    // The first argument is the target, so 4 arguments bring 3 frames, stored at 0 to 2. The cap
    // leaves at least one entry behind them as empty as the clearing above made it.
    const int count = std::min(args.Count() - 1, OBJ_HANDLE::kFrames - 1);
    for (int i = 0; i < count; i++) {
        const FloorHandle* handle = GetObjHDL(args.Int(i + 1, -1));
        // The frames taken so far stay in the target when a later number is bad.
        if (!handle) return 0;
        // A person is accepted only as the sole source, with a count of exactly 2: the target and
        // this handle. Together with others the call fails.
        if (handle->person) return args.Count() == 2 ? SetObjHandle(args.Int(0), handle->person, "") : 0;
        target->frame[i] = handle->frame;
    }
    return 1;
}

// 1031 SET_OBJHDL_POS(handle, x, y, z)
int EventFunctions::_SET_OBJHDL_POS(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    const Vector pos = args.Xyz(1);
    // An empty handle passes both tests, moves nothing and still answers 1.
    if (handle->frame) handle->frame->SetPosition(pos);
    if (handle->person) handle->person->SetPosition(pos.x, pos.y, pos.z);
    return 1;
}

// 1032 SET_OBJHDL_ROT(handle, x, y, z)
int EventFunctions::_SET_OBJHDL_ROT(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    const float x = AngleLimit(args.Float(1)), y = AngleLimit(args.Float(2)), z = AngleLimit(args.Float(3));
    if (handle->frame) {
        handle->frame->SetRotType(2);
        handle->frame->SetRotation(x, y, z);
    }
    if (handle->person) handle->person->SetRotation(x, y, z);
    return 1;
}

// 1033 SET_OBJHDL_DRAW_FLAG(handle, on)
int EventFunctions::_SET_OBJHDL_DRAW_FLAG(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    CFrame* frame = handle->person ? handle->person->model : handle->frame;
    // For a person this switches the root frame of the model. The frame is null for an empty
    // handle, which is then left alone while the call still answers 1.
    if (frame) frame->attr.drawState = args.Int(1) ? kFrameOn : kFrameNoChildren;
    return 1;
}

// 1034 GET_OBJHDL_POS(handle, &float x, &float y, &float z)
int EventFunctions::_GET_OBJHDL_POS(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    Vector pos{};
    // This asks for the position in the world, while SET_OBJHDL_POS sets the frame's own. For a
    // frame that hangs beneath another, the two needn't agree.
    if (handle->frame) handle->frame->GetWorldPosition(pos, {0, 0, 0, 1});
    if (handle->person) pos = handle->person->GetPosition();
    // Argument 0 is the handle, so x, y and z go into arguments 1 to 3. An empty handle gives
    // three zeros.
    args.Return(1, pos);
    return 1;
}

// 1035 GET_OBJHDL_ROT(handle, &float x, &float y, &float z)
int EventFunctions::_GET_OBJHDL_ROT(const CScriptArgs& args) {
    FloorHandle* handle = GetObjHDL(args.Int(0, -1));
    if (!handle) return 0;
    Vector angles{};
    if (handle->frame) {
        Matrix world;
        handle->frame->GetLWMatrix(world);
        // Only the heading is recovered for a frame; x and z stay 0. The third row is the frame's
        // z axis in the world: (0, 0, 1) gives 0, and (1, 0, 0) gives a quarter turn, about 1.57.
        // Scale cancels out, as it lengthens both components alike. A person answers with all
        // three stored angles instead.
        angles.y = std::atan2(world[2].x, world[2].z);
    }
    if (handle->person) angles = handle->person->GetRotation();
    args.Return(1, angles);
    return 1;
}

// 1063 SET_MOTION_OBJHDL(npc, motion, speed?, flags?)
int EventFunctions::_SET_MOTION_OBJHDL(const CScriptArgs& args) {
    const int number = args.Int(0, -1);
    if (!Person(number)) return 0;
    if (args.Count() > 2) {
        // The speed loses its fraction towards zero, so 1.75 plays as 1. Without a speed the call
        // below leaves it to NPCSetMotion()'s own default of -1, which can't be had by passing 0.
        NowDngMap->NPCSetMotion(number, args.Int(1), std::trunc(args.Float(2)), args.Int(3));
    } else {
        NowDngMap->NPCSetMotion(number, args.Int(1));
    }
    return 1;
}

// 1094 SET_NPC_ON_OFF(npc, on)
int EventFunctions::_SET_NPC_ON_OFF(const CScriptArgs& args) {
    FLOOR_NPC* person = Person(args.Int(0, -1));
    // Only the switch changes: the person keeps place, motion and handle, and can be switched on
    // again.
    if (person) person->enabled = args.Int(1);
    return person != nullptr;
}

// 1079 DAWNLORD_COMPLETE() -> int
int EventFunctions::_DAWNLORD_COMPLETE(const CScriptArgs& args) { return Answer(args, DawnLordCheckComplete()); }
