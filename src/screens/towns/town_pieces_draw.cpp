/*
 * Draws the board once per frame: a column of plates on the left, the list of things and people on
 * the right, and the hand over both. DrawMenuAtoraSelect leads, turning the phase and its frame
 * count into alphas and covers while it eases the column towards the plate under the cursor. The
 * rest reads the shared TownPieces, and moves its scroll, the grid of the list and the hand's
 * place on the way. The order of drawing matters: textures have to be found and reloaded before
 * the sprites that take from them, and the covers go over the plates that they hide.
 */
#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/mglib.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "menu/menu_rules.h"
#include "party/names.h"
#include "party/town_menu.h"
#include "party/town_pieces.h"
#include "party/town_rows.h"
#include "screens/stories.h"
#include "screens/towns/town_pieces_local.h"

static constexpr int kPlateX = 56, kPlatePitch = TOWN_PIECES::kPlatePitch;
static constexpr int kListColumns = PERSONAL_BOARD::kColumns, kHoles = kPartsElements;

namespace {

// Looked up each frame: the host enters and leaves textures as it likes.
struct Pictures {
    const CTexture *pieces, *holes, *filledHoles, *things, *people, *signs;  // "sozai", "holegray" and so on
};
constinit Pictures pictures{};

constinit int pulse = 0;       // of the signs that want something said
constinit int stampPulse = 0;  // of the stamps on whole pieces

}  // namespace

// The initializer fills Pictures by position, so its order must follow the order of the fields.
// The signs are looked up with -1 instead of the town's block.
static void FindPictures() {
    const int block = TownPieces.blocks[1];
    const auto find = [block](const char* name) { return TexManager.GetTexture(name, block); };
    pictures = {find("sozai"), find("holegray"), find("holegold"),
                find("obtip"), find("obperson"), TexManager.GetTexture("complete", -1)};
}

// The cast cuts towards zero, so 8 times a cosine of 0.99 gives 7.
static int Cosine(float size, float angle) { return static_cast<int>(size * std::cos(angle)); }

// --- Things and people

static RECT CellOf(int chip) {
    // The sheets have seven cells of 36 pixels in a row: picture 9 lies in column 2 of row 1, at
    // 72, 36. A chip without data falls back to picture 0.
    const EDITATRA_DATA* data = GetEditAtraChipData(TownPieces.town, chip);
    const int picture = data ? data->picture : 0;
    return {picture % 7 * 36, picture / 7 * 36, 36, 36};
}

// Numbers from kFirstPerson up are people, lower ones are things. Both sheets are cut by the same
// CellOf.
static const CTexture* SheetOf(int chip) { return chip < kFirstPerson ? pictures.things : pictures.people; }

void DrawAtoraParts(int x, int y, int chip, int top, int bottom, int alpha) {
    // A cell that lies wholly outside the rows is dropped. With `top` at 129, one at y 93 ends
    // just above it and is skipped, while one at 94 still shows its last row. A negative chip
    // stands for an empty place.
    if (x < 340 || x > 600 || y < 80 || y > 300 || y < top - 35 || y >= bottom || chip < 0) return;
    RECT cell = CellOf(chip);
    int height = cell.h;
    // Target and source are cut together, so a piece at the edge loses rows instead of being
    // squeezed. The height goes through a variable of its own and back into the cell, for both
    // sprites below.
    MenuTextureClip(y, cell.y, height, top, bottom);
    cell.h = height;
    DrawMenu2DSprite(SheetOf(chip), {x + 2, y + 1, 36, height}, cell, 0, 0, 0, alpha * 80 / 128);
    DrawMenu2DSprite(SheetOf(chip), {x, y, 36, height}, cell, alpha);
}

// --- One plate

enum HoleStatus {
    kHoleUnused = -1,
    kHoleOpen = 0,
    kFollowsBeside = 1,  // an arrow leads to it from its left
    kFollowsBelow = 2,   // or from above
    kLocked = 10,        // added: what it waits for isn't there
    kHidden = 20,        // added: nor is what that waits for
    kNotSpokenOf = 50,
};

// An element's `arg` names the hole that has to be filled before it. Hole 4 waiting for hole 1
// gets kFollowsBelow, 2, once hole 1 is done. Until then it gets 12, and 22 if hole 1 itself waits
// for one that isn't done. The units keep the direction of the arrow, the tens say how far off it
// is.
static int AtoraTipStatusSearch(const EDITPARTS_INFO& info, int hole) {
    const EDITPARTS_INFO::Element& element = info.elem[hole];
    if (element.id < 0) return kHoleUnused;
    if (!Within(element.arg, kHoles) || element.done) return kHoleOpen;
    const EDITPARTS_INFO::Element& before = info.elem[element.arg];
    int status = element.arg < 3 && hole >= 3 ? kFollowsBelow : kFollowsBeside;
    if (before.done) return status;
    status += kLocked;
    if (Within(before.arg, kHoles) && !info.elem[before.arg].done) status += kHidden - kLocked;
    return status;
}

static void AtoraTipRelationDraw(int x, int y, int status, int alpha) {
    // Counts calls and not frames: each hole that gets past the early return moves it on, so the
    // arrows change faster the more holes are drawn.
    static int frame = 0;
    if (status >= kHidden && status < kNotSpokenOf) return;
    if (status > 0 && status < kHidden) {
        const bool beside = status % 10 == kFollowsBeside;
        const int u = beside ? 184 : 172;
        const int atX = beside ? x - 10 : x + 12, atY = beside ? y + 8 : y - 12;
        if (frame % 460 < 201) {
            DrawMenu2DSprite(pictures.pieces, {atX, atY, 12, 14}, {u, 390, 12, 14}, alpha);
        } else {
            DrawMenu2DSprite(pictures.pieces, {atX, atY + 3, 12, 10}, {u, 404, 12, 10}, alpha);
        }
    }
    // This takes in kNotSpokenOf too, which gets the covering picture but no arrow.
    if (status >= kLocked) DrawMenu2DSprite(pictures.pieces, {x, y, 36, 35}, {220, 346, 36, 37}, alpha);
    frame = (frame + 1) % 1000000;
}

static void DrawHole(const EDITPARTS_INFO& info, const EDITPARTS_ELEMENT& builtIn, int index, int x, int y, bool whole,
                     int alpha) {
    int status = AtoraTipStatusSearch(info, index);
    // Overrides whatever the search found, so an element that may not be shown yet gives away
    // neither its shape nor what it waits for.
    if (!AtraTipCanDisplay(&builtIn)) status = kNotSpokenOf;
    AtoraTipRelationDraw(x, y, status, alpha);

    const bool hasBefore = Within(info.elem[index].arg, kHoles);
    // The shape shows for a hole that waits for nothing, or whose forerunner is done. A status
    // from 10 up with a forerunner leaves it out.
    if (status != kNotSpokenOf && (!hasBefore || status < 3)) {
        const CTexture* sheet = whole ? pictures.filledHoles : pictures.holes;
        // Things show their own outline, people share one cell, so the hole doesn't tell who
        // belongs there.
        RECT shape = builtIn.id < kFirstPerson ? CellOf(builtIn.id) : RECT{144, 180, 36, 36};
        shape.h = 37;
        const spRGBA tint = whole ? spRGBA{140, 128, 80, 0} : spRGBA{128, 128, 128, 0};
        DrawMenu2DSprite(sheet, {x, y, 36, 36}, shape, tint.r, tint.g, tint.b, alpha);
    }
    if (!info.elem[index].done) return;
    const int chip = builtIn.id;
    DrawMenu2DSprite(SheetOf(chip), {x, y, 36, 35}, CellOf(chip), 128, whole ? 68 : 128, whole ? 0 : 128, alpha);
    const bool wantsToTalk = builtIn.value >= 0 && !AlreadyPeopleTalk(TownPieces.town, chip);
    // The period depends on the chip, so that several signs don't blink in step: chip 10 shows for
    // 70 frames out of 85, chip 30 for 70 out of 105.
    if (wantsToTalk && pulse % (chip + 75) < 70) {
        DrawMenu2DSprite(pictures.signs, {x - 9, y - 7, 32, 21}, {226, 0, 32, 22}, alpha);
    }
}

// The number of leading used elements, `n`, changes the periods a little, so stamps on different
// plates drift apart. With stampPulse at 0 all cosines are 1: the stamp then lies at x + 120, y +
// 12 and measures 134 x 91.
static void DrawStamp(int x, int y, const EDITPARTS_DATA& data, int alpha) {
    int n = 0;
    while (n < kHoles && data.element[n].id >= 0) n++;
    const float w = kPi * static_cast<float>(stampPulse);
    const float slow = std::cos(w / static_cast<float>(160 + n / 2));
    const int atX = x + 106 + static_cast<int>(6 * slow) + Cosine(8, w / static_cast<float>(180 + n));
    const int atY = y + 6 + static_cast<int>(2 * slow) + Cosine(4, w / static_cast<float>(140 + n));
    const RECT place{atX, atY, static_cast<int>(128 + 6 * slow), static_cast<int>(88 + 3 * slow)};
    DrawMenu2DSprite(pictures.signs, place, {0, 40, 128, 88}, alpha);
}

// The number in front of the slash is what is left, not what is placed: with 9 of 12 set down it
// reads 3/12.
void DrawAtraBuildNum(const EDITPARTS_INFO& info, int x, int y, int alpha) {
    constexpr RECT kDigit{0, 212, 12, 12};
    const int left = info.count - info.placed;
    // The right edge leaves 12 pixels per digit: 3/12 needs one digit and two, so it ends at x +
    // 44.
    const int right = x + 8 + (left >= 10 ? 24 : 12) + (info.count >= 10 ? 24 : 12);
    // Numbers are set from the right, so the total comes first. The x that comes back from it
    // places the slash, and the slash places the number left.
    const int slash = DrawMenuNumber(info.count, right, y + 5, StayTex, kDigit, 1, alpha) - 10;
    DrawMenu2DSprite(StayTex, {slash, y + 5, 12, 12}, {120, 212, 12, 12}, alpha);
    DrawMenuNumber(left, slash + 3, y + 5, StayTex, kDigit, 1, alpha);
}

static void DrawPlate(int x, int y, const EDITPARTS_INFO& info, int alpha) {
    const EDITPARTS_DATA* data = GetEditAtraPartsData(TownPieces.town, info.kind);
    // The limits let a plate slide out at the top and bottom before it is dropped.
    if (y < -100 || y >= 461 || !data) return;
    const bool story = GetTownRow(TownPieces.town).tellsStories;
    const bool whole = AtoraAllTipGet(info.kind) != 0;
    const CTexture* sheet = pictures.pieces;
    DrawMenu2DSprite(sheet, {x, y, 256, 120}, {0, whole ? 120 : 0, 256, 121}, alpha);
    if (info.count > 0 && !story) {
        // The bar shrinks as copies are set down and stands on its lower edge: with 1 of 4 placed
        // it is 83 - 20 = 63 high, from y + 44 to y + 107. The test for count above 0 also guards
        // the division.
        const int bar = 83 - 83 * info.placed / info.count;
        DrawMenu2DSprite(sheet, {x + 12, y + 107 - bar, 12, bar}, {244, 323 - bar, 12, bar}, alpha);
        DrawAtraBuildNum(info, x, y, alpha);
    }
    const EDITATRA_DATA* entry = GetEditAtraData(TownPieces.town, info.kind);
    const int picture = entry ? entry->picture : info.kind;
    // Pictures run down the sheet in columns of six: picture 8 is in column 1, row 2, at 344, 168.
    const RECT source{260 + 84 * (picture / 6), 84 * (picture % 6), 84, 84};
    // In a town that tells stories the picture stays away until the piece is whole.
    if (!story || whole) DrawMenu2DSprite(sheet, {x + (story ? 20 : 32), y + (story ? 12 : 8), 84, 84}, source, alpha);

    // A first element without an id means that the piece has no holes. The right part is covered
    // instead, and the return also passes by the step of stampPulse below.
    if (data->element[0].id < 0) {
        DrawMenu2DSprite(sheet, {x + 136, y - 1, 120, 93}, {0, 240, 120, 92}, alpha);
        DrawMenu2DSprite(sheet, {x + 136, y + 7, 100, 28}, {0, 356, 100, 28}, alpha);
        return;
    }
    // While the completion event is due, the stamp takes the place of the holes.
    if (AtoraCompOrEvent(&info)) {
        DrawStamp(x, y, *data, alpha);
    } else {
        for (int i = 0; i < kHoles; i++) {
            if (data->element[i].id < 0) continue;
            // Two rows of three: hole index 4 lands at x + 164, y + 53. FindHandPlace has the same
            // grid in its own numbers, so a change here needs one there.
            DrawHole(info, data->element[i], i, x + 120 + 44 * (i % 3), i < 3 ? y + 8 : y + 53, whole, alpha);
        }
    }
    // Moves once for each plate that gets this far, so the stamps swing faster with more plates in
    // sight.
    stampPulse = (stampPulse + 1) % 320000;
}

// An empty place is a frame of 256 x 120, the size of a plate. Corners of 18 pixels keep their
// shape, and strips 4 pixels thick are stretched to 220 and 84 between them. `isBelow` adds the
// label in the middle.
static void DrawAtoraNothing(int x, int y, bool isBelow, int alpha) {
    const CTexture* sheet = pictures.pieces;
    DrawMenu2DSprite(sheet, {x, y, 18, 18}, {184, 346, 18, 18}, alpha);
    DrawMenu2DSprite(sheet, {x + 238, y, 18, 18}, {202, 346, 18, 18}, alpha);
    DrawMenu2DSprite(sheet, {x, y + 102, 18, 18}, {184, 364, 18, 18}, alpha);
    DrawMenu2DSprite(sheet, {x + 238, y + 102, 18, 18}, {202, 364, 18, 18}, alpha);
    DrawMenu2DSprite(sheet, {x + 18, y, 220, 18}, {200, 346, 4, 18}, alpha);
    DrawMenu2DSprite(sheet, {x + 18, y + 102, 220, 18}, {200, 364, 4, 18}, alpha);
    DrawMenu2DSprite(sheet, {x, y + 18, 18, 84}, {184, 360, 18, 4}, alpha);
    DrawMenu2DSprite(sheet, {x + 238, y + 18, 18, 84}, {202, 360, 18, 4}, alpha);
    if (isBelow) DrawMenu2DSprite(sheet, {x + 64, y + 44, 132, 30}, {124, 418, 132, 30}, alpha);
}

// --- The column of plates

// Above and below, the picture behind the menu covers the plates again.
static void AtoraBoardFadeEffect() {
    // The targets join without a gap: rows 0 to 60 are covered fully, 61 to 119 fade from 128 to
    // 0, 277 to 365 fade back in, and 366 to 447 are covered again. The plates are clear from 120
    // to 276.
    static constexpr struct {
        int from, fromHeight, to, height, top, bottom;
    } kBands[] = {{0, 1, 0, 1, 128, 128},     {0, 61, 1, 60, 128, 128},   {60, 60, 61, 59, 128, 0},
                  {276, 90, 277, 89, 0, 128}, {366, 1, 366, 1, 128, 128}, {366, 82, 367, 81, 128, 128}};
    for (const auto& band : kBands) {
        FrameImageCover({0, band.to, 320, band.height}, {0, band.from, 320, band.fromHeight}, band.top, band.bottom);
    }
}

static void AtoraNameDraw(int alpha) {
    constexpr int kNames = 210, kLines = 3;
    const TOWN_PIECES& board = TownPieces;
    ClsMes& window = AtoraNameMes;
    const int noName = IsTakenAway(board.town, *board.parts) ? kTakenAwayName : kNoPieceName;
    bool changed = window.openMessage < 0;
    for (int i = 0; i < kLines; i++) {
        // The three lines follow the plates above, under and below the cursor. At rest the middle
        // name is at y 238 and the upper one at 108.
        const int plate = board.plate - 1 + i;
        const int y = board.scroll + 92 + kPlatePitch * plate;
        // The lower name would rest at 368, out of range, so that line takes `noName`. So does a
        // line above the first plate or at an empty one.
        const EDITPARTS_INFO* info = y >= 96 && y < 342 && plate >= 0 ? SearchAtoraInfo(plate) : nullptr;
        const int name = info ? GetAtraMsgNo(board.town, info->kind) : noName;
        // Only a changed name has the text made anew. The positions are written regardless, so the
        // names ride along with the scroll.
        changed |= window.systemSlot[i] != name;
        window.systemSlot[i] = name;
        // Centred on x 186. The maximum keeps a negative width from pushing the line to the right.
        window.linePosition[i] = {186 - std::max(window.GetMesWidth_system(name), 0) / 2, y};
    }
    if (changed) {
        window.openMessage = -1;
        window.MakeMesWin(kNames);
    }
    window.alpha = alpha;
    if (board.phase == TOWN_PIECES::kToStory) window.alpha = std::max(128 - 2 * board.frame, 0);
    if (board.phase == TOWN_PIECES::kFromStory) window.alpha = std::min(2 * board.frame, 128);
    window.Step();
    window.DrawMesWin();
    // The names were drawn after the covers that DrawPlates laid, so they have to be covered
    // again.
    if (!board.tellsStory) AtoraBoardFadeEffect();
}

// What Cross does with the piece that the hand points at: sets it down, or below tells its story. It hangs on the
// plate's lower edge and leaves all else in sight.
static void DrawHint(bool story, int alpha) {
    constexpr int kX = 144;
    // Bobs two pixels around 262 in a cycle of 89 frames.
    const int y = static_cast<int>(262 + 2 * std::sin(kPi * static_cast<float>(CursorVibeCnt % 89 - 45) / 45));
    const RECT source{story ? 80 : 0, 0, 80, 32};
    DrawMenu2DSprite(pictures.signs, {kX + 3, y + 1, 80, 32}, source, 6, 6, 6, alpha * 80 / 128);
    DrawMenu2DSprite(pictures.signs, {kX, y, 80, 32}, source, alpha);
}

static void DrawFlash() {
    const int alpha = std::max(static_cast<int>(128 - 3.0f * static_cast<float>(TownPieces.frame)), 0);
    // The flash is added to what is on the screen. The mode has to be put back after the sprite,
    // or everything drawn later would be added too.
    MGSetGsALPHA(&kAlphaAdd);
    DrawMenu2DSprite(pictures.pieces, {52, 139, 268, 130}, {140, 448, 116, 64}, alpha);
    MGSetGsALPHA(nullptr);
}

static void DrawPlates(int alpha, bool settled) {
    const TOWN_PIECES& board = TownPieces;
    const EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    pulse = (pulse + 1) % 10000001;
    int y = board.scroll, plate = 0;
    // `plate` and `y` run on into the next loop, so the empty places follow directly after the
    // last piece.
    for (int kind = -1; (kind = board.parts->GetNextParts(kind)) >= 0; plate++, y += kPlatePitch) {
        DrawPlate(kPlateX, y, *board.parts->GetPartsInfo(kind), alpha);
    }
    const bool isBelow = !IsTakenAway(board.town, *board.parts);
    for (const int most = AtraBoardMaxNum(board.town); plate < most; plate++, y += kPlatePitch) {
        if (y > -120 && y < 448) DrawAtoraNothing(kPlateX, y, isBelow, alpha);
    }
    const bool building = board.host == TOWN_PIECES::kBuilding && board.town == NowEditMap;
    // Only the town that is being built can take a piece, and only while copies are left.
    const bool canPlace = building && board.screen == TOWN_PIECES::kPlates && info && info->placed != info->count;
    const bool canTell = GetTownRow(board.town).tellsStories && board.host != TOWN_PIECES::kTown;
    const bool story = canTell && info && AtoraAllTipGet(info->kind);
    const bool isPointedAt = board.hole == 0 && !board.Holds();
    // Waits until the column has come to rest, since the hint has a fixed place on the screen.
    // Where both would fit, `story` picks the picture.
    if (settled && isPointedAt && (canPlace || story)) DrawHint(story, alpha);
    if (board.phase == TOWN_PIECES::kFlashes) DrawFlash();
    AtoraBoardFadeEffect();
}

// --- The list of things and people, and the hand

static constexpr int kListX = 360, kListTop = 129, kListBottom = 289;

static void DrawListBoard() {
    constexpr int kFrameX = 340, kFrameY = 120;
    PERSONAL_BOARD& list = TownPieces.list;
    const int capacity = PersonalRetMax(list.page);
    // Rows are 40 pixels apart, so with `top` at 2 the grid glides to 47. The window from 129 to
    // 289 holds four of them.
    Glide(list.gridY, static_cast<float>(127 - 40 * list.top));
    DrawPerBoardDraw(kRowPairs, capacity, kListX, static_cast<int>(list.gridY), kListTop, kListBottom, 128);
    PersonalBoardTagDraw(list.page, kFrameX, kFrameY, 0, 128);
    PersonalBoardDrawWaku(kFrameX, kFrameY, 128);
    PersonalBoardScrlBarDraw(capacity, kFrameX, kFrameY, list.scrollY, list.top, 128);
    PersonalBoardMaxDraw(capacity, kFrameX, kFrameY, 128);
    if (GetAtoraMaxVillage() > PERSONAL_BOARD::kFirstTown) DrawPageArrows(326, 524);
}

static void DrawListed(int alpha) {
    const PERSONAL_BOARD& list = TownPieces.list;
    CommonIconDraw(list.page, PersonalRetMax(list.page), kListX, static_cast<int>(list.gridY) + 1, kListTop,
                   kListBottom, alpha);
}

namespace {

struct HandPlace {
    float x, y;            // of the hand
    float frameX, frameY;  // of the corners around what it points at
    int size;              // 0: none
    bool holdsSomething;   // there is something to take
};

HandPlace FindHandPlace() {
    const TOWN_PIECES& board = TownPieces;
    if (board.screen == TOWN_PIECES::kList) {
        const int slot = board.list.cursor;
        const auto x = static_cast<float>(334 + 40 * (slot % kListColumns));
        // The cursor's row is counted from the first visible one and held to the four in sight, so
        // the hand stays within the window.
        const auto y = static_cast<float>(138 + 40 * std::clamp(slot / kListColumns - board.list.top, 0, 3));
        return {x, y, x, y, 36, board.list.pieces[slot] >= 0};
    }
    const EDITPARTS_INFO* info = SearchAtoraInfo(board.plate);
    // Size 0 makes DrawHand leave out the corners.
    if (!info) return {76, 176, 0, 0, 0, false};
    if (board.hole == 0) return {56, 176, 64, 161, 80, false};  // beside the count
    // `hole` counts from 1 here, the elements from 0: hole 5 is column 1 of the lower row, at x
    // 190, y 210, and reads elem[4].
    const auto x = static_cast<float>(146 + 44 * ((board.hole + 2) % 3));
    const float y = board.hole <= 3 ? 167 : 210;
    return {x, y, x + 3, y - 5, 36, info->elem[board.hole - 1].done != 0};
}

}  // namespace

static void DrawHand() {
    TOWN_PIECES& board = TownPieces;
    const HandPlace place = FindHandPlace();
    float x = place.x, y = place.y;
    // Holding something comes before what lies under the hand.
    const int picture = board.Holds() ? kHandHolds : place.holdsSomething ? kHandOverThing : kHandPoints;
    if (picture != kHandPoints) {
        x += board.Holds() || board.screen == TOWN_PIECES::kList ? 25 : 27;
        y += 12;
    }
    if (board.phase != TOWN_PIECES::kRuns) {  // nobody sees it; afterwards it begins where it points
        board.handX = x;
        board.handY = y;
        return;
    }
    Glide(board.handX, x);
    Glide(board.handY, y);

    const float dx = 7 * std::cos(static_cast<float>(CursorVibeCnt) * kPi / 39);
    const float dy = 5 * std::sin(static_cast<float>(CursorVibeCnt) * kPi / 27);
    if (board.Holds()) {
        // Other pictures may have taken the memory since the plates were drawn, so the town's are
        // loaded again for the held piece. It is drawn before the hand, which then lies over it.
        MenuTextureReload(board.blocks[1]);
        const int atX = static_cast<int>(2 + board.handX + dx), atY = static_cast<int>(board.handY + dy - 14);
        const RECT cell = CellOf(board.list.hand.number);
        const CTexture* sheet = SheetOf(board.list.hand.number);
        DrawMenu2DSprite(sheet, {atX + 5, atY + 3, 36, 36}, cell, 10, 10, 10, 80);
        DrawMenu2DSprite(StayTex, {atX + 4, atY + 17, 32, 32}, {128, 40, 32, 32}, 10, 10, 10, 80);
        DrawMenu2DSprite(sheet, {atX, atY, 36, 36}, cell, 128);
    }
    const bool onStory = GetTownRow(board.town).tellsStories && board.screen == TOWN_PIECES::kPlates && board.hole == 0;
    if (place.size > 0 && !onStory) {
        DrawMenuWaku(place.frameX + 21, place.frameY - 14, place.size, place.size, 0, StayTex, 128);
    }
    DrawMenuObjectVibe(static_cast<int>(board.handX), static_cast<int>(board.handY), 1, picture);
}

// --- A frame

static void DrawWarning() {
    constexpr int kOnFoot = 200, kOnlyBelow = 201, kX = 184, kY = 150;
    const int warning = GetTownRow(TownPieces.town).tellsStories ? kOnlyBelow : kOnFoot;
    CommonMenuMes3.frameOn = true;
    CommonMenuMes3.alpha = 128;
    // Made once per warning. DrawMenuAtoraSelect sets openMessage to -1 in the other phases, so
    // the next warning makes its text again.
    if (CommonMenuMes3.openMessage != warning) {
        // The text stands in the menu's own file.
        CommonMenuMes3.SetBuff(TownPieces.helpMessages);
        CommonMenuMes3.MakeMesWin(warning);
    }
    AllFadeForMenu(80);  // or the board shines through the text
    DrawMenuClsMes(&CommonMenuMes3, kX, kY);
}

void DrawMenuAtoraSelect() {
    TOWN_PIECES& board = TownPieces;
    // The story fills the screen by itself, so nothing of the board is looked up, moved or drawn.
    if (board.phase == TOWN_PIECES::kStory) return DawnLordEventDraw();
    const int frame = board.frame;
    int alpha = 128;
    // The fades take 16 frames for appearing and closing, and 26 after a change of town.
    if (board.phase == TOWN_PIECES::kAppears) alpha = std::min(8 * frame, 128);
    if (board.phase == TOWN_PIECES::kOtherTown) alpha = std::min(5 * frame, 128);
    if (board.phase == TOWN_PIECES::kCloses) alpha = std::max(128 - 8 * frame, 0);

    FindPictures();
    const int target = board.RestingScroll();
    // About a quarter of the way per frame: from 146 to 16, `way` is -65, and the step of -32.5 -
    // 1 gives 112. The odd pixel helps over short distances, where a quarter would be cut to
    // nothing.
    const float way = static_cast<float>(target - board.scroll) / 2;
    board.scroll =
        static_cast<int>(static_cast<float>(board.scroll) + way / 2 + static_cast<float>(static_cast<int>(way) % 2));
    // The pictures of the host, those of the town, and letters take turns in graphics memory. Each turn is dear.
    MenuTextureReload(board.blocks[0]);
    DrawListBoard();
    if (board.loaded) {
        MenuTextureReload(board.blocks[1]);
        // From 145 towards 146 the step is cut to 0, so the column can rest a pixel off. Hence the
        // tolerance of 4 instead of an exact match.
        DrawPlates(alpha, std::abs(board.scroll - target) <= 4);
        DrawListed(alpha);
        AtoraNameDraw(alpha);
    }
    DrawHand();

    // Appearing clears the right half in 19 frames. Closing starts half covered and is done after
    // 13.
    int cover = 0;  // of the right half, by the picture behind
    if (board.phase == TOWN_PIECES::kAppears) cover = std::max(128 - 7 * frame, 0);
    if (board.phase == TOWN_PIECES::kCloses) cover = std::min(64 + 5 * frame, 128);
    constexpr RECT kRightHalf{320, 0, 320, 448};
    if (cover > 0) FrameImageCover(kRightHalf, kRightHalf, cover, cover);
    if (board.phase == TOWN_PIECES::kToStory) AllFadeForMenu(std::min(2 * frame, 128));
    if (board.phase == TOWN_PIECES::kFromStory) AllFadeForMenu(std::max(128 - 2 * frame, 0));
    if (board.phase == TOWN_PIECES::kWarns) {
        DrawWarning();
    } else {
        CommonMenuMes3.openMessage = -1;
    }
}
