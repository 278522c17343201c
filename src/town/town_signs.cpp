// What lies over the picture of a town: signs over people, the clock, the day, and what the building cursor points at.

#include <algorithm>
#include <cmath>

#include "actors/npc.h"
#include "core/language.h"
#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "party/town_rows.h"
#include "screens/name_tags.h"
#include "screens/towns/town_pieces_board.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"

// Draws the piece at its own size, without scaling; 128 is full strength.
static void DrawSign(const CTexture* texture, int x, int y, const RECT& from, uint8_t alpha = 128) {
    set2DSprite(GetVif1Packet(), texture, {x, y, from.w, from.h}, from, alpha);
}

// --- Over people

static void DrawMarker(CFrameVu1* marker, const Vector& over, float height) {
    if (!marker) return;
    marker->SetPosition(over.x, over.y + height, over.z);
    marker->SetRotation(0, 0, 0);
    MGDraw(marker);
}

// Each map has a hundred texts: map 21 and index 5 give 2100 - 2000 + 5 = 105. An index of 100
// would run into the next map's. If the point can't be projected, the name flag stays as
// DrawVillagerSigns cleared it.
static void NameVillager(const CNPCharacter& villager, const Vector& over) {
    static constexpr int kAbove = 70;
    ScreenPoint seen;
    if (!MGRotTransPers2D(seen, over, 0)) return;
    MonsterNameMake(MapNo * 100 - 2000 + villager.infoIndex);
    MonsterNamePosSet(seen.x, seen.y - kAbove);
    SetMonsterNameDrawFlag(1);
}

static void DrawVillagerSigns() {
    static constinit float bob = 2.5f;
    const int hides = GetTownRow(MapNo).hides;
    // Sinks by 0.1 a frame from 2.5 and jumps back up once below 0, about every 26 frames. One
    // value serves all villagers, so their markers move together.
    bob = bob < 0 ? 2.5f : bob - 0.1f;
    // Cleared ahead of the early return, or the name from the last frame would stay when the signs
    // are switched off.
    SetMonsterNameDrawFlag(0);
    if (!TownMode.draw_npc_cursor) return;
    for (const CNPCharacter& villager : EdVillager) {
        if (!villager.active || !villager.appears) continue;
        const Vector& at = villager.GetPosition();
        const Vector over{at.x, at.y + villager.bodyHeight + 2, at.z, 1};
        // Two separate signs: a marker for those who are not drawn, and a cursor with a name for
        // the one who can be spoken to and is in sight.
        if (!villager.CheckDraw()) {
            // Whoever has gone out of sight can be found again.
            const bool hidden = hides >= 0 && villager.infoIndex == hides;
            if (!TownMode.EdInteriorFlag && !villager.talkTarget && !hidden)
                DrawMarker(TownWorld.CharaCursor1, over, bob);
        } else if (villager.talkTarget && !EdCheckViewMode()) {
            DrawMarker(TownWorld.CharaCursor0, over, 0);
            NameVillager(villager, over);
        }
    }
}

static void DrawHeroSign() {
    static constinit float angle = 0;
    if (!TownMode.exclamation_mark) return;
    // A tenth of a radian a frame makes one swing in about 63 frames, half a unit up and down.
    angle = AngleLimit(angle + 0.1f);
    const CMainChara& hero = TownWorld.MainChara;
    DrawMarker(TownWorld.CharaCursor2, hero.GetPosition(), hero.bodyHeight + 3 + 0.5f * std::sin(angle));
    // Used up by drawing: whoever wants the sign to stay must set the flag again for each frame.
    TownMode.exclamation_mark = 0;
}

void EdDrawSysCursor(std::span<const ED_EVENT_POINT> points) {
    if (EdDebugParamDrawOff) return;
    DrawVillagerSigns();
    DrawHeroSign();
    EdEventPointDraw(points, TownMode.NowTime);
    EdDrawOpenItemBox();
}

// --- The clock

static void EdDrawClock() {
    static constexpr RECT kDial{0, 0, 88, 80}, kHand{88, 0, 22, 40}, kNorth{88, 48, 22, 20};
    static constexpr int kX = 520, kY = 14;
    if (!TownMode.draw_clock || TownWorld.EditMapInfo->time_stop) return;
    const CTexture* const clock = TexManager.GetTexture("dayclock", TownBlock::kSigns);
    setbilinear(0);
    DrawSign(clock, kX, kY, kDial);
    // The dial has its sun at the top and its moon at the bottom. The clock counts from 10 o'clock, noon is at 1.
    const float angle = 2 * kPi * (TownMode.NowTime - 1) / kDaySlots;
    // At NowTime 1 the angle is 0 and the hand points up; half of kDaySlots later it points down.
    // It turns about its lower end, (12, 40) in its piece, which lies on the middle of the 88 by
    // 80 dial.
    set2DSpriteRot(GetVif1Packet(), clock, {kX + 44, kY + 40, kHand.w, kHand.h}, kHand, 12, 40, angle, 128, 128, 128,
                   128);
    if (!TownMode.edit_mode_draw) return;
    // People's wishes name points of the compass: while building, an N on the rim shows where north is.
    const float north = TownWorld.EditCamera.GetAngleH();
    // Angle 0 puts the N at the top, at (553, 10); a quarter turn puts it at the right, at (589,
    // 44). The offsets 33 and 30 are the dial's middle less half the piece.
    DrawSign(clock, kX + 33 + ToInt(36 * std::sin(north)), kY + 30 - ToInt(34 * std::cos(north)), kNorth);
}

// --- "Day 3, evening"

static constinit float draw_day_cnt = 0;  // from 5 down; a fiftieth a frame

void EdStartDrawDay() { draw_day_cnt = 5; }
void EdInitDrawDay() { draw_day_cnt = 0; }

namespace {

// The pieces of the caption stand side by side.
struct DayCaption {
    static constexpr int kRow = 212;

    // x moves on even when nothing is drawn, which lets the same calls measure the caption first
    // and draw it afterwards.
    void Add(const RECT& piece, int dy = 0) {
        if (draws) DrawSign(texture, x, kRow + dy, piece, alpha);
        x += piece.w;
    }
    void AddNumber(int number) {
        char digits[12];
        std::snprintf(digits, sizeof digits, "%d", number);
        for (const char* digit = digits; *digit; digit++) {
            // The digits stand five to a row: 7 is in column 2 of row 1, so its piece starts at
            // (48, 32).
            const int value = *digit - '0';
            Add({value % 5 * 24, value / 5 * 32, 24, 32}, -2);
        }
    }

    const CTexture* texture;
    uint8_t alpha;
    bool draws;  // false: only measures
    int x;
};

}  // namespace

// Called twice for one caption, to measure and to draw. Both calls need the same day and period,
// or the caption would be off centre.
static void PutTogether(DayCaption& caption, int day, int period) {
    static constexpr RECT kPeriods[kDayPeriods] = {
        {120, 2, 80, 32}, {120, 34, 104, 32}, {120, 66, 56, 32}, {200, 66, 56, 32}};
    static constexpr RECT kComma{100, 64, 16, 24};
    if (LanguageCode == kJapanese) {
        caption.Add({48, 88, 48, 24});
        caption.AddNumber(day);
        caption.Add({0, 88, 48, 24});
        caption.Add(kComma);
        caption.Add({24 * period, 64, 24, 24});
        return;
    }
    if (LanguageCode == kAmericanEnglish) {
        caption.Add({120, 98, 101, 32});
        caption.Add({221, 98, 34, 32});
    }
    caption.AddNumber(day);
    // Languages other than these two show the bare number, without words or period.
    if (LanguageCode != kAmericanEnglish) return;
    caption.Add(kComma);
    caption.Add(kPeriods[period]);
}

// A left end, full middle pieces, then what remains as a cut right end. A width of 70 gives 16,
// three times 16, and 6; a width of 64 comes out even and has no right end.
static void DrawLineBelow(const DayCaption& caption, int width) {
    static constexpr int kRow = 236, kPiece = 16;
    int x = 316 - width / 2;
    DrawSign(caption.texture, x, kRow, {0, 112, kPiece, kPiece}, caption.alpha);
    for (x += kPiece, width -= kPiece; width >= kPiece; x += kPiece, width -= kPiece) {
        DrawSign(caption.texture, x, kRow, {16, 112, kPiece, kPiece}, caption.alpha);
    }
    if (width > 0) DrawSign(caption.texture, x, kRow, {32, 112, width, kPiece}, caption.alpha);
}

static void DrawDay() {
    if (draw_day_cnt <= 0) return;
    draw_day_cnt = std::max(draw_day_cnt - 0.02f, 0.0f);
    // Rises over the first 50 frames, holds, and falls over the last 50 of 250. After 10 frames
    // the counter is at 4.8, which shows a fifth of full strength.
    const float shown = std::min({5 - draw_day_cnt, draw_day_cnt, 1.0f});
    // The record counts days from 0, the caption from 1.
    const int day = SaveData->GetDay() + 1;
    // The pieces begin with the last period of EdGetTime: its 3 becomes 0, and its 0 becomes 1.
    const int period = (EdGetTime(TownMode.NowTime) + 1) % kDayPeriods;

    DayCaption caption{.texture = TexManager.GetTexture("whatsday", TownBlock::kSigns),
                       .alpha = static_cast<uint8_t>(128 * shown),
                       .draws = false,
                       .x = 0};
    setbilinear(0);
    PutTogether(caption, day, period);
    const int width = caption.x;
    caption.draws = true;
    // Centres on 320 by the width just measured: a caption 200 wide starts at 220.
    caption.x = 320 - width / 2;
    PutTogether(caption, day, period);
    DrawLineBelow(caption, width);
}

// --- All signs

void DrawSysGra() {
    if (EdDebugParamDrawOff) return;
    // The signs' textures must be loaded again before the first sign is drawn from them.
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSigns);
    EdDrawSysCursor(TownWorld.EditMapInfo->event);
    if (!FishingDrawCheck()) EdDrawClock();
    // It waits for a menu, whose picture of the town would keep it.
    if (TownMode.GameMode != kTownMenuOpens && TownMode.GameMode != kTownBuildingMenuOpens) DrawDay();
    // A pause by the player also gets its text; one set through EdPauseFlag gets the picture
    // alone.
    const bool isPlayersPause = TownMode.GameMode == kTownPause || TownMode.GameMode == kTownBuildingPause;
    if (isPlayersPause) EdPausedMes();
    if (isPlayersPause || TownMode.EdPauseFlag) DrawPause(TownBlock::kSigns);
}

// --- While building

static void DrawCursorMark() {
    Vector& shown = Building.shown;
    // Goes a quarter of the remaining way each frame, so the mark glides after the cursor: 16
    // units behind become 12, then 9.
    Lanes(shown) += (Lanes(Building.cursor) - Lanes(shown)) * 0.25f;
    shown.w = 1;
    ScreenPoint seen;
    if (!MGRotTransPers2D(seen, shown, 0)) return;
    // The middle of the lower edge lies near the point, since the 32 by 32 piece is moved up by
    // its full height.
    DrawSign(TexManager.GetTexture("syst08", TownBlock::kSigns), seen.x - 10, seen.y - 32, {0, 0, 32, 32});
}

static void DrawPartsName() {
    static constexpr int kX = 320, kY = 224, kPlateHeight = 48;
    const int length = Building.PartsNameNum;
    ClsMes& window = TownWorld.EditNameMes;
    if (!Building.NowFocusParts || Building.DrawPartsNameCount > 0 || length <= 0) return;
    const bool isShort = length < 7;
    setbilinear(0);
    DrawSign(TexManager.GetTexture("pnplate", TownBlock::kSigns), kX, kY,
             {0, isShort ? kPlateHeight : 0, 220, kPlateHeight}, 96);

    const bool wide = LanguageCode == kJapanese;
    const int letter = wide ? 20 : 10;
    // The number of letters that fit on the short or the long plate; Japanese letters are twice as
    // wide, so fewer fit.
    const int room = wide ? (isShort ? 6 : 9) : (isShort ? 12 : 18);
    // Half of the unused room goes before the name: 4 narrow letters on the short plate leave 8
    // free, so the text starts at 320 + 10 + 40 = 370. A name longer than the room starts further
    // left.
    window.linePosition[0] = {kX + letter + ((letter * (room - length)) >> 1), 238};
    window.Step();
    window.DrawMesWin();
}

// How many of the chosen kind are left, within the help for placing them.
void DrawStock() {
    if (EdDebugParamDrawOff || TownMode.GameMode != kTownBuilding || Building.refusalFrames > 0) return;
    if (EditMenuStatus.cursor != EDIT_MENU_STATUS::kPlace && EditMenuStatus.cursor != EDIT_MENU_STATUS::kCarry) return;
    const EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(Building.NowSelectParts);
    // Kinds without a count have no stock to show, and the division below needs a count above 0.
    if (!info || info->count <= 0) return;
    const auto box = [](int x, int y2, int width, int height) {
        // The box is in sixteenths of a pixel. y2 counts half pixels, so 383 means 191.5, while x,
        // width and height count whole ones.
        return CRect<int>{x * 16, y2 * 8, width * 16, height * 16};
    };
    // Percent left, which is also the bar's length in pixels: 3 of 10 placed leave 70. The clamp
    // keeps the bar in its frame if more are placed than counted.
    const int left = std::clamp(100 * (info->count - info->placed) / info->count, 0, 100);
    MGFillBox(box(458, 383, 104, 7), 20, 20, 20, 128);
    MGFillBox(box(460, 385, 100, 5), 100, 100, 100, 128);
    MGFillBox(box(460, 385, left, 5), 180, 100, 40, 128);
    DrawAtraBuildNum(*info, 460, 380, 128);  // so high that the digits stand within the bar
}

void ParamDraw() {
    if (EdDebugParamDrawOff) return;
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kSigns);
    DrawCursorMark();
    DrawPartsName();
}
