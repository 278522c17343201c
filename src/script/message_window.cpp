/*
 * Keeps a message window running from opening to closing. MakeMesWin either lays out a new message
 * through Open or turns the page of the one that is there. Step moves `scale` between 0 and 1,
 * while MyTextureMake brings out the entries of `glyph` in order until revealedCount reaches
 * entryTotal. The state itself is stored nowhere: State works it out from these fields. Text and
 * frame stay a fixed margin apart, so whichever is placed first gives the other: Open goes from
 * text to frame, AutoSet from frame to text.
 */
#include "script/message_window.h"

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "script/formats.h"

constinit ClsMes CommonMenuMes2;

// --- styles

void MesSetup::Preset(int style) {
    // A style without a case, such as 3, changes nothing, and each case sets only the fields it
    // names. The others keep what the user or an earlier style gave them.
    switch (style) {
        case 0:
            animated = true;
            defaultColour = colour = kMesDark;
            outlineStyle = kOutlineWhite;
            pageCursorOn = true;
            verticalCentring = true;
            break;
        case 1:
        case 4:
            animated = false;
            // Both speeds have to be 0. MyTextureMake returns to the base speed after each page,
            // so with revealSpeed alone the second page would come letter by letter.
            revealSpeed = baseRevealSpeed = 0;
            defaultColour = colour = style == 1 ? kMesWhite : kMesGold;
            outlineStyle = style == 1 ? kOutlineBlack : kOutlineAround;
            pageCursorOn = false;
            if (style == 1) verticalCentring = true;
            break;
        case 2:
            outlineStyle = kOutlineNone;
            pageCursorOn = false;
            verticalCentring = true;
            autoPage = true;
            break;
    }
}

void MesSetup::SetStyle(MES_STYLE style) {
    // The style is the index, so the rows must keep the order of MES_STYLE.
    static constexpr struct {
        int charWidth;
        bool animated, frameOn;
        MesColour colour;
        bool pageCursorOn;
        MesOutline outline;
    } kStyles[] = {
        {11, true, false, kMesDark, true, kOutlineNone},      // kMesBalloon
        {11, false, false, kMesWhite, true, kOutlineDeep},    // kMesAlone
        {11, false, true, kMesWhite, false, kOutlineBlack},   // kMesFramed
        {13, false, false, kMesWhite, true, kOutlineAround},  // kMesAloneWide
        {13, false, false, kMesDark, true, kOutlineBlack},    // kMesAloneDark
    };
    const auto& s = kStyles[style];
    charWidth = s.charWidth;
    linePitch = 20;
    animated = s.animated;
    frameOn = s.frameOn;
    defaultColour = colour = s.colour;
    pageCursorOn = s.pageCursorOn;
    outlineStyle = s.outline;
}

void MesSetup::SetMesFukidashi(int variant) {
    switch (variant) {
        case 1: animated = pageCursorOn = false; break;  // the rest stays as it is
        case 2: SetStyle(kMesAlone); break;
        case 3: SetStyle(kMesFramed); break;
        case 4: SetStyle(kMesAloneWide); break;
        case 5: SetStyle(kMesAloneDark); break;
        default: SetStyle(kMesBalloon);
    }
}

// --- opening

void ClsMes::OpenAfresh(int number, const MesSetup& setup) {
    // Only the two base parts are replaced, which is why the message files survive. The fresh
    // progress has openMessage at -1, so a message number from 0 up takes the way through Open.
    static_cast<MesSetup&>(*this) = setup;
    static_cast<MesProgress&>(*this) = {};
    MakeMesWin(number);
}

void ClsMes::Reset() {
    // The frame belongs to the progress that is wiped next, but a reset window has to keep its
    // place.
    const RECT place = frame;
    static_cast<MesProgress&>(*this) = {};
    frame = place;
    revealSpeed = baseRevealSpeed;
    autoPageLimit = 0;
    colour = defaultColour;
    alpha = 128;
    // Source of the defaults, so that they are written down only in MesSetup.
    const MesSetup fresh;
    std::ranges::copy(fresh.linePosition, linePosition);
    selectedLine = fresh.selectedLine;
    std::ranges::copy(fresh.systemSlot, systemSlot);
    std::ranges::copy(fresh.valueSlot, valueSlot);
    value = fresh.value;
    signOn = fresh.signOn;
    plainSlots = fresh.plainSlots;
    showZero = fresh.showZero;
    narrowDigits = fresh.narrowDigits;
}

int ClsMes::MakeMesWin(int number) {
    // `closes` lets the same number open afresh after Close(); without it the call would count as
    // a wish for the next page.
    if (number != openMessage || closes) {
        Open(number);
    } else if (!autoPage) {
        // A balloon that is still growing, or already shrinking, jumps to its full size here. With
        // autoPage the repeated call does nothing.
        scale = 1;
        opening = true;
        GoNextPage();
    }
    return 0;
}

void ClsMes::Open(int number) {
    openMessage = number;
    closes = false;
    balloonShape = 0;
    revealedCount = pageFirst = nextPageFirst = 0;
    revealPosition = 0;
    pauseCounter = frameTimer = 0;
    pageWait = false;
    // Only a balloon starts from nothing. For other windows Step() sets the scale to 1.
    if (animated) {
        scale = 0;
        opening = true;
    }

    int needed[4];
    NeedMesWinWH(number, needed);
    neededColumns = needed[0];
    // The layout counts line breaks, and there is one line more than breaks. The height gets its
    // extra linePitch for the same reason.
    neededLines = needed[1] + 1;
    textWidth = needed[2];
    textHeight = needed[3] + linePitch;
    // Room for five letters at each side and one and a half lines above and below. With charWidth
    // 11 and linePitch 20, a text of 20 columns and 3 lines gets a frame of 330 x 120, which
    // begins 55 to the left of the text and 30 above it.
    frame.w = (std::max(neededColumns, kFewestColumns) + 10) * charWidth;
    frame.h = (neededLines + 3) * linePitch;
    frame.x = text.x - 5 * charWidth;
    frame.y = text.y - linePitch * 3 / 2;

    // A message that isn't found leaves entryTotal as it was. The outline comes last because
    // balloonShape, set to 0 above, can only have been changed by this layout.
    if (MakeMesWinTbl(number)) entryTotal = glyphCount;
    MakeOutline();
}

static void MakeRandTbl(std::span<float> table, float low, float high) {
    for (float& entry : table) entry = low + (high - low) * rnd();
}

// No two balloons look the same.
void ClsMes::MakeOutline() {
    switch (balloonShape) {
        case MessageFile::kBumps: return MakeRandTbl(outlineStep, 0, 4);
        case MessageFile::kSpikes: return MakeRandTbl(outlineStep, 2, 6);
        // The tables keep the numbers of the last outline.
        case MessageFile::kThought: return;
        default: MakeRandTbl(outlineStep, 6.8f, 15.2f); MakeRandTbl(outlineRadius, 0.42f, 0.58f);
    }
}

void ClsMes::Close() {
    revealSpeed = baseRevealSpeed;
    opening = false;
    closes = true;
    // Step() holds such a window at scale 1, so it would never shrink to closed; without a message
    // State() reports it closed at once. A balloon keeps its message while it shrinks.
    if (!animated) openMessage = -1;
}

// --- each frame

void ClsMes::Step() {
    if (!animated) {
        scale = 1;
        return;
    }
    // With an openStep of 0.01 a balloon takes about 100 frames to open or close.
    scale = std::clamp(opening ? scale + openStep : scale - openStep, 0.0f, 1.0f);
    if (tailOn) AimTail();
}

// Finds the tail's three corners from its base and target. The side vector is the direction turned
// by a right angle, half the tail's width long. From base (300, 200) to target (300, 100), with
// half width 8 and length 64, the corners are (308, 200) and (292, 200) and the tip is (300, 136).
void ClsMes::AimTail() {
    const auto dx = static_cast<float>(tailTarget.x - tailBase.x);
    const auto dy = static_cast<float>(tailTarget.y - tailBase.y);
    const float distance = std::hypot(dx, dy);
    // Sideways, seen from the base.
    const float sideX = SafeDivide(dy, distance) * static_cast<float>(tailHalfWidth);
    const float sideY = SafeDivide(-dx, distance) * static_cast<float>(tailHalfWidth);
    const auto from = [&](float x, float y) -> MesPoint {
        return {ToInt(static_cast<float>(tailBase.x) + x), ToInt(static_cast<float>(tailBase.y) + y)};
    };
    tailCorner[0] = from(-sideX, -sideY);
    tailCorner[1] = from(sideX, sideY);
    // The tip lies tailLength from the base however far the target is: at distance 32 a length of
    // 64 stretches the way by 2 and goes beyond it.
    const float stretch = SafeDivide(static_cast<float>(tailLength), distance);
    tailTip = from(dx * stretch, dy * stretch);
}

// The order of the tests decides: a balloon that shrinks at the end of a page is closing, not
// waiting. After OpenAfresh a window without a balloon counts as closed until its first Step().
MES_STATE ClsMes::State() const {
    if (openMessage < 0 || scale <= 0) return kMesClosed;
    if (scale < 1) return opening ? kMesOpening : kMesClosing;
    if (pageWait) return kMesPageEnd;
    return revealedCount < entryTotal ? kMesWriting : kMesShown;
}

void ClsMes::GoNextPage() {
    if (!pageWait) return;
    pageWait = false;
    frameTimer = 0;
    pageFirst = nextPageFirst;
}

// The limit holds for one page only. At 0 the page turns as soon as its end is reached.
void ClsMes::TurnPageByItself() {
    if (!autoPage || frameTimer < autoPageLimit) return;
    GoNextPage();
    autoPageLimit = 0;
}

// The text goes on by one frame. `revealPosition` runs ahead of the letters; each appears when it is a whole one ahead.
void ClsMes::MyTextureMake() {
    if (pageWait) return TurnPageByItself();
    if (pauseCounter > 0) {
        pauseCounter--;
    } else {
        revealPosition += revealSpeed;
    }
    revealPosition = std::min(revealPosition, static_cast<float>(entryTotal));

    Revealed revealed = kRevealedOne;
    while (revealedCount < entryTotal && revealed == kRevealedOne) {
        // At speed 0.5 a letter comes every second frame; at 2.5 the first frame brings two and
        // carries half a letter over. A letter's pause ends the loop, as nothing is due until it
        // has run down.
        const bool isDue = pauseCounter == 0 && revealPosition - static_cast<float>(revealedCount) >= 1;
        if (revealSpeed != 0 && !isDue) return;
        revealed = MyTextureMake_sub();
    }
    // The rest of a page at once is a wish for this page only.
    if (revealSpeed == 0) {
        // The position stood behind while the page came at once. It has to catch up with the
        // count, or the next page would begin with a long wait.
        revealSpeed = baseRevealSpeed;
        revealPosition = static_cast<float>(revealedCount);
    }
}

ClsMes::Revealed ClsMes::MyTextureMake_sub() {
    using namespace MessageFile;
    const int entry = revealedCount++;
    const MES_GLYPH& next = glyph[entry];
    // Inserted codes count as 0, so that their own values aren't taken for a break or an end.
    const int code = next.inserted ? 0 : next.code;
    switch (code) {
        case kSpace:
        // The count has just grown by one; moving the position along keeps the distance between
        // them, and the next letter can still come in this frame.
        case kLineBreak: revealPosition += 1; return kRevealedOne;  // takes no time
        case kEnd: revealPosition += 1; return kRevealedAll;
        case kPageBreak:
            pageWait = true;
            // The next page begins at the break itself, not at the letter after it.
            nextPageFirst = entry;
            TurnPageByItself();
            return kRevealedPage;
        default: pauseCounter = next.pause; return kRevealedOne;
    }
}

// --- places

void ClsMes::PlaceText() {
    text.x = frame.x + 5 * charWidth;
    text.y = frame.y + linePitch * 3 / 2;
}

static bool CheckPosInOutForRect(const RECT& r, const MesPoint& p) {
    return p.x >= r.x && p.x <= r.x + r.w && p.y >= r.y && p.y <= r.y + r.h;
}

static float GetDisPosToRect(const RECT& r, const MesPoint& p) {
    return std::hypot(static_cast<float>(r.x + r.w / 2 - p.x), static_cast<float>(r.y + r.h / 2 - p.y));
}

// Boxes that only touch don't overlap.
static bool Overlap(const RECT& a, const RECT& b) {
    return a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
}

void ClsMes::AutoSet(const MesPoint& speaker, const MesPoint& listener, std::span<const RECT> faces) {
    if (anchor < 0 || anchor > 9) return;
    constexpr int kLeastWidth = 202;
    constexpr int kLeastHeight = 138;
    const int w = std::max(frame.w, kLeastWidth);
    const int h = std::max(frame.h, kLeastHeight);
    // Cells at the edge reach up to it.
    const auto cell = [&](int column, int row) -> RECT {
        // With the least width of 202 the columns begin at 0, 219 and 422 and are 218, 202 and 218
        // wide, so the outer ones reach the edges of the screen.
        return {column ? column * (kSafeArea.w - w) / 2 + kSafeArea.x : 0,
                row ? row * (kSafeArea.h - h) / 2 + kSafeArea.y : 0, column == 1 ? w : w + kSafeArea.x,
                row == 1 ? h : h + kSafeArea.y};
    };

    // Anchor 5 gives cell 4, the middle. For anchor 0 this is the top left cell, which stays if no
    // candidate is taken.
    int best = std::max(anchor - 1, 0);
    float bestDistance = 0;
    std::ptrdiff_t leastCovered = std::ssize(faces);
    for (int i = 0; anchor == 0 && i < 9; i++) {
        const RECT candidate = cell(i % 3, i / 3);
        if (CheckPosInOutForRect(candidate, speaker) || CheckPosInOutForRect(candidate, listener)) continue;
        const float distance = std::min(GetDisPosToRect(candidate, speaker), GetDisPosToRect(candidate, listener));
        const auto covered = std::ranges::count_if(faces, [&](const RECT& face) { return Overlap(candidate, face); });
        // Fewer covered faces win first; among equals, the greater distance to the nearer of the
        // two points.
        if (covered > leastCovered || (covered == leastCovered && distance <= bestDistance)) continue;
        leastCovered = covered;
        bestDistance = distance;
        best = i;
    }

    const RECT place = cell(best % 3, best / 3);
    // A smaller frame stands in the middle of its cell. Cells at the left and top begin at 0, so
    // the safe margin is added here.
    frame.x = place.x + (w - frame.w) / 2 + (best % 3 == 0 ? kSafeArea.x : 0);
    frame.y = place.y + (h - frame.h) / 2 + (best / 3 == 0 ? kSafeArea.y : 0);
    PlaceText();
    scaleCentre = {frame.x + frame.w / 2, frame.y + frame.h / 2};
    PointAt(speaker);
}

void ClsMes::PointAt(const MesPoint& speaker) {
    if (!tailOn) return;
    tailTarget = speaker;
    // The base stays in the middle half of the frame: with x 100 and width 200, between 150 and
    // 250.
    tailBase.x = std::clamp(speaker.x, frame.x + frame.w / 4, frame.x + frame.w * 3 / 4);
    tailBase.y = std::clamp(speaker.y, frame.y + frame.h / 4, frame.y + frame.h * 3 / 4);
}

void ClsMes::AutoSet(const CCharacter* speaker, const CCharacter* listener) {
    if (speaker && listener) AutoSet(GetScrPosFromChar(*speaker), GetScrPosFromChar(*listener));
}

MesPoint GetScrPosFromChar(const CCharacter& character) {
    Vector head;  // also of somebody who is carried
    character.GetWorldPosition(head);
    // Raised in the world, before the point is projected.
    head.y += character.FaceHeight();
    ScreenPoint point;
    MGRotTransPers2D(point, head, 0);
    return {point.x, point.y};
}
