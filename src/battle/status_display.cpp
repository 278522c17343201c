/*
 * Draws the dungeon's status display from sprite cells and keeps the pulse that warns of low
 * values. BtStatusAlarmAnime() steps the shared `alarm`, and the drawing reads it: through
 * PulseWhenLow() for frames, symbols and numbers, through BtGetStatusPal() for the fill of a bar.
 * DrawItems() runs a second pulse of its own there. topStatusInfo() derives one base line from the
 * height it is given, and the pieces place themselves from it, except the weapon panel, which
 * stays put and fades.
 */
#include "battle/status_display.h"

#include <algorithm>
#include <cmath>

#include "battle/cell_sprite.h"
#include "battle/dungeon_services.h"
#include "battle/hero_status.h"
#include "battle/weapon_wear.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/dungeon_finds.h"
#include "party/item_tables.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"

// --- colours

static struct {
    int rate = 128;  // the pulsing alpha
    float phase = 0;
    float shine = 0;  // of what works at hand
} alarm;

void BtStatusAlarmInit() { alarm = {}; }

void BtStatusAlarmAnime() {
    // Thirty steps run through half a sine, so the alpha sinks from 192 to 64 in the middle and
    // comes back.
    alarm.phase += kPi / 30;
    if (alarm.phase >= kPi) alarm.phase -= kPi;
    alarm.rate = 192 - ToInt(std::sin(alarm.phase) * 128);
}

static constexpr float kLow = 0.2f;
static constexpr float kCritical = 0.15f;

// Three states: above a fifth the bar's own colour, down to 15 percent a steady warning colour,
// below that a pulsing red. Of a maximum of 100, 50 is normal, 18 warns and 10 pulses. A maximum
// of 0 counts as critical.
spRGBA BtGetStatusPal(int bar, float max, float now) {
    if (now > kLow * max) return bar == kLifeBar ? spRGBA{64, 193, 130, 128} : spRGBA{255, 128, 0, 128};
    if (now <= kCritical * max) return {255, 0, 0, static_cast<uint8_t>(alarm.rate)};
    return {255, 0, 198, 128};
}

// Has to keep the same limits as BtGetStatusPal(), or the two colours of one bar would show
// different states. The alpha here stays at 128, so only the first colour pulses.
spRGBA BtGetStatusPal2(int bar, float max, float now) {
    if (now > kLow * max) return bar == kLifeBar ? spRGBA{0, 129, 255, 128} : spRGBA{255, 32, 0, 128};
    return now <= kCritical * max ? spRGBA{63, 0, 0, 128} : spRGBA{63, 0, 49, 128};
}

// --- pieces

namespace {

struct Sheet {
    const CTexture* texture;
    // Keeps the cell's own size; the other Draw() stretches the cell into `place`.
    void Draw(int x, int y, const RECT& cell, uint8_t alpha = 128) const {
        set2DSprite(GetVif1Packet(), texture, {x, y, cell.w, cell.h}, cell, alpha);
    }
    void Draw(const RECT& place, const RECT& cell, uint8_t alpha = 128) const {
        set2DSprite(GetVif1Packet(), texture, place, cell, alpha);
    }
};

// From the sheets that lie beside the display's own pictures.
void DrawIcon(int item, const RECT& place, uint8_t alpha) {
    static constexpr int kCell = 32, kColumns = 8;
    const ComItemInfo* info = GetCommonItemInfo(item);
    if (!info) return;
    const Sheet sheet = {ShowTexture(info->kind == ComItemInfo::kItem ? "itemicon" : "wepicon", DungeonBlock::kIcons)};
    // Icon 10 is column 2, row 1, so it starts at 64, 32. The cell is cut as large as the place,
    // so a place of 31 by 31 shows the picture unscaled, without its last row and column.
    sheet.Draw(place, {info->icon % kColumns * kCell, info->icon / kColumns * kCell, place.w, place.h}, alpha);
}

// Begins at a fifth, above the limit for the red fill, so between 20 and 15 percent the frame
// pulses while the fill stays steady.
uint8_t PulseWhenLow(float max, float now) { return static_cast<uint8_t>(now <= kLow * max ? alarm.rate : 128); }

// A frame of so many pieces with what is left in it, and the numbers behind.
void DrawBar(const Sheet& pack, int y, int bar, float max, float now, float scale, int pieces, uint8_t alpha) {
    static constexpr int kPiece = 4;
    static constexpr RECT kLeft = {104, 112, kPiece, 16}, kMiddle = {108, 112, kPiece, 16},
                          kRight = {112, 112, kPiece, 16};
    // The pieces stand 4 apart from x 48 on: with 19 of them the right end lies at 120, and the
    // loop fills 52 to 116.
    const int end = 48 + kPiece * (pieces - 1);
    pack.Draw(48, y, kLeft, alpha);
    for (int x = 52; x < end; x += kPiece) pack.Draw(x, y, kMiddle, alpha);
    pack.Draw(end, y, kRight, alpha);
    // The fill is 2 shorter than the scaled value, so a very low value leaves no length and
    // nothing is drawn.
    const int length = ToInt(scale * now) - 2;
    if (length > 0) {
        const spRGBA first = BtGetStatusPal(bar, max, now), second = BtGetStatusPal2(bar, max, now);
        set2DSpriteC4(GetVif1Packet(), {52, y + 5, length, 6}, &first, &second, &first, &second);
    }
}

void DrawNumbers(int x, int y, int now, int max, uint8_t alpha) {
    static constexpr int kStep = 10;
    static constexpr RECT kSlash = {120, 176, 12, 12};
    const Sheet digits = {ShowTexture("stayframe")};
    // ValuePrint() tells how many digits it drew, so the slash can follow them: at x + 20 after
    // two, at x + 30 after three.
    x += kStep * ValuePrint(x, y, now, 0, alpha);
    digits.Draw(x, y, kSlash, alpha);
    ValuePrint(x + kStep, y, max, 0, alpha);
}

void DrawLife(const Sheet& pack, int y) {
    static constexpr float kScale = 0.74f;
    const int member = UserStatus->member;
    const auto max = static_cast<float>(UserStatus->maxLife[member]);
    const auto now = static_cast<float>(UserStatus->life[member]);
    const uint8_t alpha = PulseWhenLow(max, now);
    // A maximum of 100 makes a length of 74 and so 19 pieces. Two is the least, one for each end.
    const int pieces = std::max(2, std::max(2, ToInt(kScale * max)) / 4 + 1);
    DrawBar(pack, y, kLifeBar, max, now, kScale, pieces, alpha);
    pack.Draw(32, y, {64, 160, 16, 16}, alpha);
    // Starts 4 beyond the frame's right edge, so the numbers move outwards as the maximum grows.
    DrawNumbers(4 * (pieces - 1) + 56, y + 7, ToInt(now), ToInt(max), alpha);
}

// The line below the bar: what the weapon has learned. It fills a line of the field.
void DrawExperience(const WEAPON_HAVE& weapon, int y, int length, uint8_t alpha) {
    // Goes to an even line, as 53 becomes 52, so the strip of 2 covers one whole line of a field.
    y -= y % 2;
    const auto line = [&](int width, const spRGBA& colour) {
        if (width > 0) set2DSpriteC4(GetVif1Packet(), {52, y, width, 2}, &colour, &colour, &colour, &colour);
    };
    line(length - 1, {64, 64, 64, alpha});
    const int needed = GetWeaponMaxExp(&weapon);
    if (weapon.experience > 0 && needed > 0) {
        // Multiplied before it is divided, as the integer share alone would be 0 until the weapon
        // was full: 50 of 200 on a length of 148 gives 37, drawn 36 wide. min() keeps surplus
        // experience inside the dark track.
        line(std::min(weapon.experience * length / needed, length) - 1, {0, 162, 255, alpha});
    }
}

void DrawWeapon(const Sheet& pack, int y, const WEAPON_HAVE& weapon, uint8_t alpha) {
    static constexpr float kScale = 148 / 99.0f;
    const auto max = static_cast<float>(weapon.maxDurability);
    const int length = ToInt(kScale * max);
    // One piece more than the life bar has at the same length: 40 gives 12 here and 11 there.
    const int pieces = std::max(2, std::max(2, length) / 4 + 2);
    DrawBar(pack, y + 17, kWeaponBar, max, weapon.durability, kScale, pieces, alpha);
    pack.Draw(32, y + 16, {64, 176, 16, 16}, alpha);
    DrawExperience(weapon, y + 31, length, alpha);
    DrawNumbers(4 * (pieces - 1) + 56, y + 24, GetDispVolumeForFloat(weapon.durability), weapon.maxDurability, alpha);
}

// One vessel stands for ten. A maximum of 25 draws two whole frames and an end piece; 15 left
// draws one full picture and one partly filled.
void DrawWater(const Sheet& pack, int y, uint8_t alpha) {
    static constexpr int kStep = 18;
    const int member = UserStatus->member;
    const int max = ToInt(UserStatus->maxWater[member]);
    const int now = ToInt(UserStatus->water[member]);
    pack.Draw(32, y + 34, {100, 132, 18, 20}, alpha);
    for (int i = 0; i < max / 10; i++) pack.Draw(50 + kStep * i, y + 34, {100, 152, 18, 20}, alpha);
    if (max % 10) pack.Draw({50 + kStep * (max / 10), y + 34, 18, 20}, {100, 172, 24, 20}, alpha);
    for (int i = 0; i < now / 10; i++) pack.Draw(51 + kStep * i, y + 34, {0, 72, 16, 20}, 80);
    if (const int rest = now % 10) {
        // Cell 0 is the full picture, so a larger rest takes a lower cell: a rest of 5 gives 3 - 2
        // = 1, at x 16 of the sheet.
        const int cell = 3 - ToInt(static_cast<float>(rest) / 2.5f);
        pack.Draw(51 + kStep * (now / 10), y + 34, {16 * cell, 72, 16, 20}, 80);
    }
}

void DrawItems(const Sheet& pack, const Sheet& digits, int y) {
    static constexpr int kStep = 40;
    static constexpr int kDigit = 12;
    // Stepped here and not in BtStatusAlarmAnime(), so it moves on only in frames that draw the
    // items. It stays between -pi and 0, where the sine is not positive: the alpha goes from 191
    // down to 127 and back in 16 draws.
    alarm.shine += kPi / 16;
    if (alarm.shine >= 0) alarm.shine -= kPi;
    for (int i = 0; i < ITEM_PACK::kActive; i++) {
        const int item = UserStatus->pack.active[i];
        const bool works = Session.BtBySpeedFlag && HasRole(item, ThingRole::quickens);
        const int alpha = works ? 191 + ToInt(std::sin(alarm.shine) * 64) : 128;
        pack.Draw(294 + kStep * i, y + 2, {36, 92, 36, 36}, static_cast<uint8_t>(alpha));
        if (item >= kFirstItem) DrawIcon(item, {296 + kStep * i, y + 4, 31, 31}, 128);
    }
    // The counts get a pass of their own after the icons, so showing their sheet once is enough.
    ShowTexture("stayframe");
    for (int i = 0; i < ITEM_PACK::kActive; i++) {
        const int count = UserStatus->pack.activeCount[i];
        if (UserStatus->pack.active[i] < kFirstItem || count <= 1) continue;
        // The tens cell is count / 10 as it stands, so counts must stay below 100. In the first
        // slot, 12 puts the 1 at 303 and the 2 at 315.
        if (count >= 10) digits.Draw(303 + kStep * i, y + 23, {count / 10 * kDigit, 212, kDigit, kDigit});
        digits.Draw(315 + kStep * i, y + 23, {count % 10 * kDigit, 212, kDigit, kDigit});
    }
}

void DrawFloorPlate(const Sheet& pack, int y) {
    pack.Draw(508, y, {154, 1, 102, 41});
    // Lies over the right 38 of the plate just drawn, so it has to come after it.
    if (Session.BtUraDongeon) pack.Draw(572, y, {218, 43, 38, 41});
    if (Session.BtEquipMasuisyou) pack.Draw(510, y + 5, {0, 160, 32, 32});
    if (Session.BtEquipMap) pack.Draw(542, y + 5, {32, 160, 32, 32});
}

void DrawFloorNumber(const Sheet& digits, int y, int floor) {
    const int number = floor + 1;
    if (ThisDungeon().IsLast(floor)) return digits.Draw({572, y + 18, 38, 17}, {120, 158, 38, 18});
    // Two digits start further right so that the pair is centred like a single one: floor 11 reads
    // 12, with the 1 at 577 and the 2 at 590, while a lone digit stands at 584.
    const int x = number < 10 ? 575 : 581;
    const auto digit = [&](int at, int value) { digits.Draw({at, y + 18, 14, 17}, {value % 10 * 12, 158, 12, 18}); };
    if (number >= 10) digit(x - 4, number / 10);
    digit(x + 9, number);
}

void DrawCursor(const Sheet& corners, int y, int cursor) {
    static constexpr int kCorner = 16;
    // `cursor` counts from 1: 1 gives 292, two left of the first slot's frame at 294.
    const int x = 252 + 40 * cursor;
    corners.Draw(x, y, {74, 72, kCorner, kCorner});
    corners.Draw(x + 23, y, {90, 72, kCorner, kCorner});
    corners.Draw(x, y + 22, {74, 88, kCorner, kCorner});
    corners.Draw(x + 23, y + 22, {90, 88, kCorner, kCorner});
}

// What is missing for a full blow is dark.
void DrawAttackGauge(uint8_t alpha) {
    static constexpr RECT kInside = {72, 396, 36, 7};
    static constexpr float kFull = 100;
    // The dark rectangle is laid over the panel, which must be drawn before it. A gauge of 50
    // leaves 18 of 36 dark, from x 90 on; the clamp keeps it within the panel for values outside 0
    // to 100.
    const float share = std::clamp(BtActStatus.attackGauge / kFull, 0.0f, 1.0f);
    const int filled = ToInt(share * static_cast<float>(kInside.w));
    const spRGBA dark = {38, 32, 48, alpha};
    if (filled == kInside.w) return;
    set2DSpriteC4(GetVif1Packet(), {kInside.x + filled, kInside.y, kInside.w - filled, kInside.h}, &dark, &dark, &dark,
                  &dark);
}

void DrawWeaponPanel(const Sheet& pack, int number, uint8_t alpha) {
    pack.Draw(24, 396, {120, 55, 42, 29}, alpha);
    pack.Draw(69, 392, {162, 55, 43, 16}, alpha);
    DrawAttackGauge(alpha);
    DrawIcon(number, {29, 388, 32, 32}, alpha);
}

}  // namespace

int ValuePrint(int x, int y, int value, int row, uint8_t alpha) {
    static constexpr int kDigit = 12;
    const Sheet digits = {ShowTexture("stayframe")};
    value = std::clamp(value, 0, 999);
    const auto digit = [&](int number) {
        digits.Draw(x, y, {number % 10 * kDigit, 176 + kDigit * row, kDigit, kDigit}, alpha);
        x += kDigit;
    };
    if (value >= 100) digit(value / 100);
    // The tens are drawn even when they are 0, so 7 appears as 07 and the count returned is at
    // least 2.
    digit(value / 10);
    digit(value);
    return value >= 100 ? 3 : 2;
}

void topStatusInfo(int height, int cursor, int floor) {
    if (!Within(UserStatus->member, kMembers)) return;
    const int y = height - 10 + BtActStatus.displayOffset;
    const Sheet digits = {ShowTexture("stayframe")};
    Sheet pack = {ShowTexture("itempack")};
    DrawLife(pack, y);
    // DrawLife() has shown stayframe for its numbers, so itempack is shown again; the same goes
    // for the call after DrawWeapon().
    pack = {ShowTexture("itempack")};
    const WEAPON_HAVE* weapon = EquippedWeapon();
    // Bare hands leave the alpha at 128. The water's frame takes the same alpha as the weapon's.
    const uint8_t alpha =
        weapon ? PulseWhenLow(static_cast<float>(weapon->maxDurability), weapon->durability) : uint8_t{128};
    if (weapon) DrawWeapon(pack, y, *weapon, alpha);
    pack = {ShowTexture("itempack")};
    DrawWater(pack, y, alpha);
    DrawFloorPlate(pack, y);
    // The panel fades instead of moving: 128 at a height of 32, 96 at 0. The height must not go
    // below -96, where the cast would wrap round to a bright value.
    if (weapon) DrawWeaponPanel(pack, weapon->number, static_cast<uint8_t>(height + 96));
    DrawFloorNumber(digits, y, floor);
    if (BtActStatus.inScene) return;  // what he holds up is seen where things at hand are shown
    DrawItems(pack, digits, y);
    if (cursor > 0) DrawCursor(digits, y, cursor);
}

void BtStatusErrDraw(int y) {
    static constexpr struct {
        int error, column, row;
    } kIcons[] = {
        {kErrorGlue, 0, 2}, {kErrorCurse, 1, 2}, {kErrorPoison, 1, 1}, {kErrorStrong, 0, 1}, {kErrorStone, 1, 0}};
    for (const auto& [error, column, row] : kIcons) {
        if (!StatusErrCheck(error)) continue;
        const Sheet pack = {ShowTexture("itempack")};
        // All of them share one place, so with several at once a later row of the table is drawn
        // over an earlier one.
        pack.Draw({430, y - 10, 62, 35}, {132 + 62 * column, 84 + 36 * row, 62, 36});
    }
}
