/*
 * Runs the screens that ask where to go: the world map with its cursor, and plain yes or no
 * questions for leaving a floor or house and for going down. InitMenuMove chooses the kind and
 * starts the reading, then MenuMoveKey steps the state once per frame and DrawMenuMove shows it.
 * Both work on the one `world`, and the answer is left in MenuMapJumpMode. The map can't be used
 * until its pack has arrived, the model is built and its motion has ended, for only then are the
 * markers' places on the screen measured. Drawing moves that motion on, so opening needs both
 * calls.
 */
#include "screens/towns/world_map.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <utility>

#include "actors/character.h"
#include "core/gamepad.h"
#include "core/map_numbers.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/frame.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/dungeon_rows.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/place_rows.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "party/town_menu.h"
#include "screens/in_game_menu.h"
#include "screens/items/personal_board.h"
#include "screens/weapons/weapon_models.h"

namespace {

constexpr int kSoundUnfolds = 155;
constexpr int kFadeFrames = 21;  // at least
// What the map shows by its stage, IsLoadMapNo(): each has the country up to there, and beyond it empty paper.
constexpr const char* kMapOfStage[] = {"tavoraki", "queen", "quessa", "moon", "nocthra", "lastdng"};

struct WorldMap {
    // The map goes kOpens, kRuns, kZoomsIn, kAsks, and back through kZoomsOut. The questions stay
    // in kRuns until answered, and kLeavesHouse belongs to them alone.
    enum Step { kRuns, kOpens, kCloses, kZoomsIn, kAsks, kZoomsOut, kLeavesHouse };

    MoveKind kind = kMoveWorldMap;
    int block = 0;
    Step step = kOpens;
    int frame = 0;
    int place = 0;   // the destination under the cursor
    int stage = 0;   // how much of the world the map shows
    int answer = 1;  // 0: yes
    bool placesKnown = false;
    bool refuses = false;  // says that one can't go there
    struct {
        bool visible = false;
        int x = 0, y = 0;  // on the screen
    } spot[kWorldMarks];
    float handX = 0, handY = 0;
    CMenuPack pack;
    CDataAlloc2 arena;
    bool built = false;
    Vector position{0, 0, 0, 1};
    // Added to `position` in each frame of a zoom. AskMap turns its sign for the way back.
    Vector slide{};

    bool IsMap() const { return kind == kMoveWorldMap || kind == kMoveAsked; }
};
constinit WorldMap world;

// MenuMoveKey counts before it steps, so a new step first sees `frame` at 1.
void GoTo(WorldMap::Step step) {
    world.step = step;
    world.frame = 0;
}

// Null while no model is loaded, or if the model lacks the frame. Callers have to check.
CFrame* Marker(int place) {
    return MenuCharaFrame.model ? MenuCharaFrame.model->SearchFrame(GetWorldMark(place).frame) : nullptr;
}

// The character goes before the memory that its model lies in.
void DropModel() {
    // `built` keeps this from touching a MenuCharaFrame that this screen hasn't filled, so
    // DropModel can be called again without harm.
    if (world.built) MenuCharaFrame.Initialize();
    world.built = false;
    world.arena.Clear();
}

// Opening may end at frame 21, where this gives 126, and kRuns then takes it to 128. Closing
// reaches 0 at frame 16.
int Alpha() {
    const int alpha = world.step == WorldMap::kOpens    ? 6 * world.frame
                      : world.step == WorldMap::kCloses ? 128 - 8 * world.frame
                                                        : 128;
    return std::clamp(alpha, 0, 128);
}

}  // namespace

// --- places

int MapNoTransFunc(int map) {
    // A dungeon's number is looked up as it is, a place goes by the mark in its row. If nothing
    // matches the result is 0, which is also the first destination.
    const int leadsTo = map >= kMapDungeon ? map : GetPlaceRow(map).mark;
    for (int i = 0; i < kWorldMarks; i++) {
        if (GetWorldMark(i).map == leadsTo) return i;
    }
    return 0;
}

// The furthest stage that a visited place or a known dungeon opens, or -1 if there is none. The
// result picks a name from kMapOfStage, so InitMenuMove lifts -1 to 0, and `known` in the place
// rows must stay within that table.
int IsLoadMapNo() {
    constexpr int kLastOfRoad = 5;
    int stage = -1;
    for (int map = 0; map < kMaps; map++) {
        if (SaveData->VisitMap(map, 0)) stage = std::max<int>(stage, GetPlaceRow(map).known);
    }
    for (int dungeon = 1; dungeon <= kLastOfRoad; dungeon++) {
        // Dungeon 3 opens stage 2, the map "quessa".
        if (SaveData->QuestDungeon(dungeon, 0)) stage = std::max(stage, dungeon - 1);
    }
    return stage;
}

int GetVisitInfo(int destination, int kind) {
    if (!Within(destination, kWorldMarks)) return 0;
    const int map = GetWorldMark(destination).map;
    if (map >= kMapDungeon) return SaveData->QuestDungeon(map - kMapDungeon, 0);
    // Counts as visited on the map alone. For other kinds the save data decide.
    if (GetPlaceRow(map).knownFromTheFirst && (kind == kMoveWorldMap || kind == kMoveAsked)) return 1;
    return SaveData->VisitMap(map, 0);
}

// --- opening

// Places that only who has finished the game finds.
static void FindLastPlaces() {
    if (!Config(kGameClear)) return;
    for (int map = 0; map < kMaps; map++) {
        const auto& after = GetPlaceRow(map).foundAfter;
        // An empty list has to be skipped, because all_of is true for it and the place would be
        // found at once.
        if (after.count == 0 || SaveData->VisitMap(map, 0)) continue;
        if (std::ranges::all_of(after, [](int seen) { return SaveData->VisitMap(seen, 0) != 0; })) {
            // Takes effect within this loop: a later place that waits for this one can be found in
            // the same pass.
            SaveData->VisitMap(map, 1);
        }
    }
}

void InitMenuMove(MoveKind kind, int block, Bytes buffer) {
    DropModel();
    world.kind = kind;
    world.block = block;
    world.answer = 1;
    world.handX = 328;
    // The map's cursor glides from here to its first place. For the questions, handY is the height
    // of the yes or no hand instead.
    world.handY = world.IsMap() ? 164 : 0;
    world.placesKnown = world.refuses = false;
    GoTo(WorldMap::kOpens);
    // Starts as 0 for leaving a floor or a house, and as -1 otherwise. A yes writes 1 for the
    // floor and kMapDungeon for going down, and the map writes the chosen number. Leaving a house
    // keeps the 0.
    MenuMapJumpMode = kind == kMoveLeavesFloor || kind == kMoveLeavesHouse ? 0 : -1;
    for (ClsMes* window : {&CommonMenuMes2, &CommonMenuMes3}) window->openMessage = -1;  // its texts have gone
    if (!world.IsMap()) {
        CommonMenuMes3.Preset(1);
        return;
    }
    FindLastPlaces();
    world.place = MapNoTransFunc(MapNo);
    world.position = {0, 0, 0, 1};
    world.stage = std::max(IsLoadMapNo(), 0);
    char path[32];
    std::snprintf(path, sizeof path, "map/%s.pac", kMapOfStage[world.stage]);
    // This only starts the reading. IsReady looks each frame whether the pack has arrived, and
    // builds the map then.
    world.pack.Open(path, buffer);
    // This kind has no menu around it, so it sets up textures, pad and cursor itself. MenuMoveKey
    // undoes that at the end.
    if (kind == kMoveAsked) {
        FindMenuTextures();
        MenuPadOn();
        CursorVibeCnt = 0;
    }
}

static void BuildMap() {
    char picture[24], model[24];
    // Stages count from 0, the files from 1: stage 2 takes "w_map_13.img" and "w_map13.cfg".
    std::snprintf(picture, sizeof picture, "w_map_1%d.img", world.stage + 1);
    std::snprintf(model, sizeof model, "w_map1%d.cfg", world.stage + 1);
    EnterMenuTextures(world.block,
                      {world.pack.File("w_map_02.img"), world.pack.File(picture), world.pack.File("menumove.img")});
    if (world.kind == kMoveAsked) InitMenuMesSet(kMesWorldMap, world.pack.File("allmenu.mes"));
    CommonMenuMes3.Preset(4);
    // The arena needs its storage before LoadPackData puts the model there, and Marker finds
    // nothing until that is done. So the order of these steps is fixed.
    world.arena.SetStorage(world.pack.Rest());
    MenuCharaFrame.Initialize();
    MenuCharaFrame.LoadPackData(world.pack.Whole(0), model, world.arena, world.arena);
    MenuCharaFrame.motionNo = 0;
    MenuCharaFrame.motionFlags = kMotionHold;
    MenuCharaFrame.motionSpeed = -1;
    for (int i = 0; i < kWorldMarks; i++) {
        world.spot[i].visible = GetVisitInfo(i, world.kind) != 0;
        CFrame* marker = Marker(i);
        // The marker of an unknown place is switched off in the model as well, in step with
        // `visible`, which the cursor and the signs go by.
        if (marker) marker->attr.drawState = world.spot[i].visible ? kFrameOn : kFrameNoChildren;
    }
    world.built = true;
    ComMenuSePlay(kSoundUnfolds);
}

// The camera is set first, because the markers are projected through it. The result holds for the
// map at rest, with `position` at zero.
static void FindPlaces() {
    MenuCamera.SetPos(0, 0, 60);
    MenuCamera.SetRef(0, 0, -45);
    MenuWorldTrans(&MenuCamera);
    for (int i = 0; i < kWorldMarks; i++) {
        CFrame* marker = Marker(i);
        if (!marker) {
            std::printf("%d is NULL nothing\n", i);
            // Without a marker there is no place on the screen, so the cursor must not be able to
            // get there.
            world.spot[i].visible = false;
            continue;
        }
        int screen[2];
        Get3DPosTo2DPos(marker, screen);
        world.spot[i].x = screen[0] - 4;
        world.spot[i].y = screen[1] - 42;
    }
    world.placesKnown = true;
}

// The map lies still, and its places are where they belong.
static bool IsReady() {
    if (!world.IsMap()) return true;
    if (!world.built) {
        // Returns false even in the frame that builds the map, so the model is drawn before its
        // places are measured.
        if (world.pack.Arrived()) BuildMap();
        return false;
    }
    // While the unfolding still runs the markers move, and places taken then would be wrong. A
    // missing model doesn't hold up the opening.
    if (!world.placesKnown && (!MenuCharaFrame.model || MenuCharaFrame.motionStatus != kMotionPlaying)) FindPlaces();
    return world.placesKnown;
}

// --- the cursor on the map

// The nearest place in that direction. Of equally near ones the one that lies straighter.
static int GetNearWorldPos(int up, int down, int left, int right) {
    const float dirX = static_cast<float>(right - left), dirY = static_cast<float>(down - up);
    const auto& from = world.spot[world.place];
    int nearest = -1, distance = 600000;
    float alignment = 0;
    for (int i = 0; i < kWorldMarks; i++) {
        if (i == world.place || !world.spot[i].visible) continue;
        const int dx = world.spot[i].x - from.x, dy = world.spot[i].y - from.y;
        // Leaves the half of the screen that was pressed, or the quarter for two keys. Opposite
        // keys together rule out everything and give -1. What passes differs in x or y, so the
        // root below isn't 0, as long as the caller has a key pressed.
        if ((up && dy >= 0) || (down && dy <= 0) || (left && dx >= 0) || (right && dx <= 0)) continue;
        const int square = dx * dx + dy * dy;
        const float straight =
            (static_cast<float>(dx) * dirX + static_cast<float>(dy) * dirY) / std::sqrt(static_cast<float>(square));
        // With right pressed, places at 30, 40 and at 50, 0 from here both have a square of 2500.
        // Their alignment is 0.6 and 1, so the second wins.
        if (square > distance || (square == distance && straight <= alignment)) continue;
        nearest = i;
        distance = square;
        alignment = straight;
    }
    return nearest;
}

static void Close() {
    world.refuses = false;
    GoTo(WorldMap::kCloses);
    ScreenLeaves();
    ComMenuSePlay(kSoundCancel);
}

// Whether its files are on this disc.
static bool CanGoTo(int map) { return IsTownOnDisc(map >= kMapDungeon ? GetDungeonRow(map - kMapDungeon).home : map); }

static void RunMap() {
    const int up = GamePad.Down(kPadUp), down = GamePad.Down(kPadDown);
    const int left = GamePad.Down(kPadLeft), right = GamePad.Down(kPadRight);
    if (up || down || left || right) {
        const int next = GetNearWorldPos(up, down, left, right);
        if (next >= 0) {
            world.place = next;
            world.refuses = false;
            ComMenuSePlay(kSoundCursor);
        }
    } else if (GamePad.Down(kPadCross)) {
        // On the ordinary map one can't choose the place where one is. With kMoveAsked that is a
        // valid answer.
        if (world.kind == kMoveWorldMap && GetWorldMark(world.place).map == MapNo) {
            ComMenuSePlay(kSoundCancel);
            return;
        }
        if (!CanGoTo(GetWorldMark(world.place).map)) {
            world.refuses = true;
            ComMenuSePlay(kSoundCancel);
            return;
        }
        // Stays zero if the marker is missing, and the zoom then goes straight in.
        Vector at{};
        if (CFrame* marker = Marker(world.place)) marker->GetWorldPosition(at, {0, 0, 0, 1});
        // Moves the marker towards the middle while the map comes nearer. There are 16 steps: a
        // marker at x 30 moves by -2 each time, -32 in all, and z grows by 38.4.
        world.slide = {-at.x / 15, -at.y / 15, 2.4f, 0};
        ComMenuSePlay(kSoundDecide);
        GoTo(WorldMap::kZoomsIn);
    } else if (GamePad.Down(kPadCircle)) {
        if (world.kind == kMoveAsked) {
            ComMenuSePlay(kSoundCancel);  // somewhere one must go
        } else {
            Close();
        }
    }
}

// True: closed with an answer.
static bool AskMap() {
    const int map = GetWorldMark(world.place).map;
    if (GamePad.Down(kPadCross)) {
        if (map == MapNo && world.kind != kMoveAsked) {
            ComMenuSePlay(kSoundCancel);
            return false;
        }
        MenuMapJumpMode = map;
        ComMenuSePlay(kSoundDecide);
        return true;
    }
    if (GamePad.Down(kPadCircle)) {
        world.slide = {-world.slide.x, -world.slide.y, -world.slide.z, 0};
        GoTo(WorldMap::kZoomsOut);
    }
    return false;
}

// --- yes or no

static bool LeaveFloor() {
    CDngStatusData& status = *InGameMenu.status;
    switch (GetEscapeDngFlag()) {
        // Half is taken, rounded down, so an odd coin stays with the player: 101 becomes 51. The
        // flag is the same one that picks the text in Say.
        case 0: status.money = static_cast<uint16_t>(status.money - status.money / 2); break;
        case 1: DeleteItemAfterUseItem(ThingFor(ThingRole::leads_home), &status.pack); break;
        default: break;
    }
    MenuMapJumpMode = 1;
    return true;
}

// True: closed with an answer.
static bool RunQuestion() {
    if (GamePad.Down(kPadUp | kPadDown)) {
        world.answer = !world.answer;
        ComMenuSePlay(kSoundCursor);
    }
    // The answer starts at 1, no, so Cross pressed at once only closes the screen.
    if (GamePad.Down(kPadCross) && world.answer == 0) {
        ComMenuSePlay(kSoundDecide);
        switch (world.kind) {
            case kMoveLeavesFloor: return LeaveFloor();
            case kMoveTownOnly: MenuMapJumpMode = kMapDungeon; return true;
            // Not yet an answer: the counter starts at 0 and StepWorldMap waits for it before it
            // reports true.
            default:
                SetInteriorOutFlag(1);
                InGameMenu.counter = 0;
                GoTo(WorldMap::kLeavesHouse);
        }
    } else if (GamePad.Down(kPadCross | kPadCircle)) {
        Close();
    }
    return false;
}

int MapUnderCursor() { return GetWorldMark(world.place).map; }

// --- a frame

static void Slide() {
    world.position.x += world.slide.x;
    world.position.y += world.slide.y;
    world.position.z += world.slide.z;
}

static void LeaveScreen() {
    // The questions entered no textures of their own, so there are none to delete.
    if (world.IsMap()) MenuTextureDelete({world.block});
    DropModel();
    BackToIcons();
}

// True: it has closed.
static bool StepWorldMap() {
    constexpr int kZoomFrames = 16;
    switch (world.step) {
        case WorldMap::kOpens: {
            // Called on a line of its own, so the icons keep moving aside while the pack is still
            // on its way.
            const int aside = world.kind == kMoveAsked || ToFromSelect(0);
            // IsReady has to stand first, because it also builds the map and must be asked in each
            // frame. The icons and the shortest fade are waited for as well.
            if (!IsReady() || !aside || world.frame < kFadeFrames) return false;
            GoTo(WorldMap::kRuns);
            if (world.kind != kMoveAsked) ScreenHasEntered();
            return false;
        }
        case WorldMap::kRuns:
            if (!world.IsMap()) return RunQuestion();
            RunMap();
            return false;
        case WorldMap::kZoomsIn:
            Slide();
            if (world.frame >= kZoomFrames) GoTo(WorldMap::kAsks);
            return false;
        case WorldMap::kAsks: return AskMap();
        case WorldMap::kZoomsOut:
            Slide();
            if (world.frame < kZoomFrames) return false;
            // Set back exactly, for the sums of the steps may leave a small remainder, and the
            // measured places are right only for the map at rest.
            world.position = {0, 0, 0, 1};
            GoTo(WorldMap::kRuns);
            return false;
        case WorldMap::kCloses:
            // ToFromSelect(1) stands first so that the icons move back in each frame, whatever the
            // count. Closing this way goes back to the icons and returns false, as there is no
            // answer.
            if (ToFromSelect(1) && world.frame >= kFadeFrames) LeaveScreen();
            return false;
        default:  // the screen goes black first
            if (InGameMenu.counter <= 44) return false;
            ExitBattleMenu();
            return true;
    }
}

static void Say() {
    const int name = GetWorldMark(world.place).name;
    if (world.IsMap()) {
        if (!world.placesKnown) return;
        constexpr int kPlace = 312, kNoRoadYet = 315;
        ShowMenuMes(CommonMenuMes3, kPlace, {name});
        if (world.step == WorldMap::kAsks) ShowMenuMes(CommonMenuMes2, GetWorldMark(world.place).question, {name});
        // Shares the window with the question above. They don't meet, since the cursor must leave
        // the refused place before another can be chosen, and that clears `refuses`.
        if (world.refuses) ShowMenuMes(CommonMenuMes2, kNoRoadYet);
        return;
    }
    static constexpr int kLeaveFloor[] = {305, 304, 303};  // for money, by string, with no monster left
    constexpr int kGoDown = 310, kGoOutside = 311;
    ShowMenuMes(CommonMenuMes3, world.kind == kMoveLeavesFloor ? kLeaveFloor[GetEscapeDngFlag()]
                                : world.kind == kMoveTownOnly  ? kGoDown
                                                               : kGoOutside);
}

int MenuMoveKey() {
    world.frame++;
    if (world.kind == kMoveAsked) ReadBG();
    const bool closed = StepWorldMap();
    // After LeaveScreen the icons may have the windows again, so no text is written over theirs.
    if (!closed && InGameMenu.state != kMenuIcons) Say();
    if (closed && world.kind == kMoveAsked) {
        MenuPadOff();
        MenuTextureDelete({world.block});
    }
    if (closed) DropModel();
    return closed;
}

// --- drawing

static void DrawMapModel() {
    MenuCharaFrame.SetScale(2.2f, 2.2f, 2.2f);
    MenuCharaFrame.SetPosition(world.position.x, world.position.y, world.position.z);
    // This moves the unfolding on, which FindPlaces waits for.
    MenuCharaFrame.Step();
    MenuCharaFrame.Draw();
}

// A text in a window that fits it.
static void DrawLabel(ClsMes& window, int middle, int y, int alpha) {
    const int x = middle - window.textWidth / 2;
    // The window shows as many lines as the text needs for this one drawing, and gets its own
    // number back below.
    const int lines = std::exchange(window.lines, window.neededLines);
    MenuHelpWinDraw2(x - 24, y - 16, static_cast<float>(window.textWidth + 1),
                     static_cast<float>(window.textHeight - 12), alpha, 0, 0, StayTex);
    window.alpha = alpha;
    DrawMenuClsMes(&window, x, y);
    window.lines = lines;
}

static void DrawPlaces(const CTexture* signs) {
    const int here = MapNoTransFunc(MapNo);
    for (int i = 0; i < kWorldMarks; i++) {
        if (!world.spot[i].visible) continue;
        DrawMenu2DSprite(signs, {world.spot[i].x - 6, world.spot[i].y + 34, 20, 20}, {i == here ? 20 : 0, 104, 20, 20},
                         128);
    }
}

static void DrawMapCursor(const CTexture* signs) {
    const auto& spot = world.spot[world.place];
    Glide(world.handX, static_cast<float>(spot.x));
    Glide(world.handY, static_cast<float>(spot.y));
    const int x = static_cast<int>(world.handX), y = static_cast<int>(world.handY);
    DrawObjectVibe(x - 10, y + 4, signs, {0, 64, 32, 32}, 0, 80);
    DrawObjectVibe(x - 12, y + 2, signs, {0, 64, 32, 32}, 128, 128);
    static constexpr int kAbove = 34, kBelow = 78, kHeading = 48;
    // Normally the name stands above the place. At y 80 that would be 46, within the heading, so
    // it goes below to 158.
    const int labelY = spot.y - kAbove < kHeading ? spot.y + kBelow : spot.y - kAbove;
    static constexpr int kLeft = 52, kRight = 588;  // names begin and end on the map
    const int half = CommonMenuMes3.textWidth / 2;
    // A name 100 wide at spot x 40 is centred on 102 instead of 44. The text may be 537 wide at
    // most, or the lower limit would pass the upper one, which std::clamp doesn't allow.
    DrawLabel(CommonMenuMes3, std::clamp(spot.x + 4, kLeft + half, kRight - half), labelY, 128);
}

static void DrawMap(int alpha) {
    if (!world.built) return;
    MenuTextureReload(world.block);
    MenuPolygonDraw(alpha, DrawMapModel);
    const CTexture* signs = TexManager.GetTexture("menumove", world.block);
    // Signs and cursor use the measured places, which don't fit while the map opens or zooms.
    if (world.step == WorldMap::kRuns) {
        DrawPlaces(signs);
        DrawMapCursor(signs);
    }
    if (world.step == WorldMap::kAsks || world.refuses) DrawLabel(CommonMenuMes2, 320, 330, 128);
}

// Shows both ways to pay at once, the money and the number of strings held. The text of the
// question says which of them applies.
static void DrawWhatItCosts(int x, int y, int alpha) {
    constexpr int kThing = 424, kNames = 100;
    const CDngStatusData& status = *InGameMenu.status;
    const int string = ThingFor(ThingRole::leads_home);
    MenuHelpWinDraw(x, y, 12, 1, alpha);
    CommonMoneyBoardDraw(x + 16, y - 30, status.money, alpha);
    DrawIconParts(string, x + 24, y + 16, 0, MenuDispRc.h, alpha, 0);
    DrawMenu2DSprite(BtStatus, {x + 62, y + 36, 16, 16}, {96, 88, 16, 16}, alpha);
    const int held = GetNowItemNum(string, &status.pack);
    DrawMenuNumber(held, x + 98, y + 38, StayTex, {0, 176, 12, 12}, 1, alpha);
    ShowMenuMes(CommonMenuMes1, kThing, {string + kNames});
    CommonMenuMes1.alpha = alpha;
    CommonMenuMes1.lines = 1;
    DrawMenuClsMes(&CommonMenuMes1, x + 62, y + 12);
}

static void DrawQuestion(int alpha) {
    if (world.kind == kMoveLeavesFloor) DrawWhatItCosts(50, 320, alpha);
    const int y = 146;
    DrawLabel(CommonMenuMes3, 328, y, alpha);
    MenuTextureReload(InGameMenu.block.menu);
    DrawDngYesNoDialog(280, 216, alpha);
    // The hand appears only while keys are read, not during the fades.
    if (world.step == WorldMap::kRuns) DrawYesNoHand(280, 216, world.answer, world.handY);
}

void DrawMenuMove() {
    // Without the menu behind it, this kind has to move the cursor's swing, set the camera and
    // draw the background itself, before the map goes on top.
    if (world.kind == kMoveAsked) {
        StepCursorVibe();
        MenuWorldTrans(&MenuCamera);
        FrameImageDraw(64, 128);
    }
    if (world.IsMap()) {
        DrawMap(Alpha());
    } else {
        DrawQuestion(Alpha());
    }
}
