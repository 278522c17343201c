/*
 * Draws the weapon page of the in-game menu from the shared WepMenu state, one frame for a call.
 * WeaponMenuDraw turns the phase into one alpha, hands it down to the parts, and draws from back
 * to front: faces, the row of weapons, boards or commands, questions, and last the hand. Drawing
 * also moves things on: the faces, the row, its models and the hand glide towards their places
 * here, and the hop of the weapon in hand advances here. The places in UnderCursor repeat the
 * layout of the drawing functions, so the two have to be changed together.
 */
#include <algorithm>
#include <cmath>
#include <span>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/item_tables.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/items/active_items.h"
#include "screens/weapons/weapon_models.h"
#include "screens/weapons/weapon_scenes.h"
#include "screens/weapons/weapon_screen.h"
#include "screens/weapons/weapon_screen_local.h"
#include "screens/weapons/weapon_window.h"

static constexpr int kCell = PERSONAL_BOARD::kCell;
static constexpr int kPitch = WEP_MENU::kRowPitch;
static constexpr RECT kDigit{144, 220, 12, 12};  // in "perbrd"
static constexpr RECT kSmallLow{144, 232, 12, 12};

// On this page 128 is full strength. The clamp keeps a value that is out of range from wrapping
// round in the cast to eight bits.
static uint8_t Byte(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 128)); }
static void DrawPlate(const RECT& place, int alpha) { MyMenuHelpWinDraw(place, alpha, 0, 0, StayTex); }

// --- the six

static void DrawFaces(int alpha) {
    constexpr int kStep = 110, kX = 270, kY = 14;
    WEP_MENU& menu = WepMenu;
    // faceX is an offset that dies away to 0, where the chosen member stands at 270. With member 2
    // chosen, member 0 then stands at 110 * (0 - 2) + 270 = 50.
    Glide(menu.faceX, 0);
    MenuTextureReload(MenuCharaFace);
    MenuTextureReload(BtStatus);
    for (int member = 0; member < kMembers; member++) {
        // While something is being fitted the chosen member stands alone, without neighbours.
        if (menu.Fits() && member != menu.member) continue;
        const int x = kStep * (member - menu.member) + kX + static_cast<int>(menu.faceX);
        if (x < -kStep || x > MenuDispRc.w) continue;
        DrawMemberFace(member, x, kY, member < InGameMenu.status->partySize, alpha);
    }
    FadeTexX(220, 50, 370, 50, "frame_image", 0);
    if (menu.page != WEP_MENU::kList) return;
    constexpr int kPeriod = 50, kShown = 30;  // frames
    // Blinks: 30 frames shown, 20 hidden.
    if (CursorVibeCnt % kPeriod < kShown) DrawBtlMenuLRCursor(258, 72, 114, alpha);
    if (InGameMenu.status->partySize > 1) DrawBtlMenuLRCursor(230, 18, 150, alpha);
}

// --- models

namespace {

// What DrawModel needs to know. MenuPolygonDraw takes a function without arguments, so the data
// goes by way of a static.
struct ShownWeapon {
    CCharacter* model = nullptr;
    float x = 0;
    bool selected = false, swings = false;
};

}  // namespace

// Overwritten for each slot, so DrawModel has to run for one slot before the next is set up.
static ShownWeapon shownWeapon;

static void DrawModel() {
    // By member: what is small is shown larger.
    static constexpr struct {
        float x, y, size;
    } kPlace[kMembers] = {{0.6f, -2.2f, 0.68f}, {0, 0, 1},         {-0.4f, -2, 0.72f},
                          {0, -0.8f, 2.6f},     {0, -0.6f, 0.44f}, {0, 0, 0.74f}};
    constexpr float kLean = 0.628f, kHeight = 2.6f;
    constexpr int kTurnFrames = 219;
    CFrame* model = shownWeapon.model->model;
    const auto& place = kPlace[WepMenu.member];
    // The count runs from -109 to 109, so the angle goes from just above -pi to just below pi, and
    // the restart joins on almost without a jump. Weapons that aren't selected stand still at 0.
    const float turn =
        shownWeapon.selected ? static_cast<float>(CursorVibeCnt % kTurnFrames - kTurnFrames / 2) * kPi / 110 : 0;
    // DrawRow takes swing from 0 to pi, so the weapon in hand rises by up to 1 and comes back to
    // its height, where it stays.
    const float hop = shownWeapon.swings ? std::sin(WepMenu.swing) : 0;
    model->SetScale({place.size, place.size, place.size, 1});
    model->SetRotation(-kPi / 2, turn, kLean);
    model->SetPosition({shownWeapon.x + place.x, kHeight + place.y + hop, 0, 1});
    MGDraw(model);
}

// --- values

static void DrawFourValues(int x, int y, const WEAPON_HAVE& weapon, int alpha) {
    constexpr int kSign = 20, kStep = 46;
    WEAPON_HAVE effective;
    // The values shown are worked out into a copy; the weapon itself isn't changed by being drawn.
    WeaponAllValueSet(&weapon, &effective, 0);
    for (int i = 0; i < kWeaponValues; i++) {
        DrawMenu2DSprite(WepStatus, {x + kStep * i, y, kSign, kSign}, {140 + kSign * i, 116, kSign, kSign}, alpha);
        DrawMenuNumber(effective.value[i], x + kStep * i + kStep - 4, y + 5, PerBoardTex, kDigit, 4, alpha);
    }
}

static void DrawWear(int x, int y, const WEAPON_HAVE& weapon, int alpha) {
    // Both limits are at least 1, so that neither bar gets an empty range, even for a weapon
    // without data for them.
    const int most = std::max<int>(weapon.maxDurability, 1), mostExperience = std::max(GetWeaponMaxExp(&weapon), 1);
    const int experience = std::clamp<int>(weapon.experience, 0, mostExperience);
    DrawStatusBar(x, y, most, weapon.durability, static_cast<float>(most), kBarWeapon, alpha);
    DrawStatusNumberNowAndMax(GetDispVolumeForFloat(weapon.durability), most, x + 180, y + 3, 4, alpha);
    DrawStatusBar(x, y + 17, 99, static_cast<float>(experience), static_cast<float>(mostExperience), 12, alpha);
    // Numbers are set from their right end, and DrawMenuNumber returns where the left end came to
    // lie. So the line is built backwards: the limit, the stroke, then the present experience.
    const int left = DrawMenuNumber(mostExperience, x + 180, y + 20, PerBoardTex, kDigit, 4, alpha);
    DrawMenu2DSprite(StayTex, {left - 9, y + 20, 12, 12}, {120, 176, 12, 12}, alpha);
    DrawMenuNumber(experience, left - 9, y + 20, PerBoardTex, kDigit, 4, alpha);
}

// One line of a value tab, with that of the weapon it could become; below 0: none. `counts`: it has to be as good. Else
// that one's is faint: it comes by itself.
static void DrawValue(const RECT& label, int x, int y, int width, int value, int most, int needed, int alpha,
                      bool counts = true) {
    constexpr RECT kMax{142, 98, 34, 16};
    // Without a target needed is -1, which a value of 0 or more passes, so the number keeps its
    // normal digits.
    const bool compares = needed >= 0, enough = value >= needed || !counts;
    const bool full = value >= most && most > 0;
    const bool wide = width > 150;  // else two stand beside each other
    DrawMenu2DSprite(WepStatus, {x, y, label.w, label.h}, label, alpha);
    // Two columns beside each other leave no room for both a bar and a second number, so the bar
    // gives way when there is something to compare.
    if (wide || !compares) {
        const int bar = wide ? 56 : 20, barX = x + label.w + (wide ? 2 : -8);
        const spRGBA groove{20, 18, 34, Byte(alpha)};
        DrawMenuColorGradation({barX, y + 4, bar, 8}, groove, groove, groove, groove);
        // Whole numbers: 30 of 99 on a bar of 56 gives 1680 / 99 = 16. The min keeps a value above
        // its limit inside the groove, the max prevents a division by 0, and a length of 0 or less
        // draws nothing.
        const int length = bar * std::min(value, most) / std::max(most, 1);
        const auto& colours = GetGradationColorInfo2(full ? 20 : 18);
        if (length > 0) {
            DrawMenuColorGradation({barX, y + 5, length, 6}, colours[0], colours[1], colours[2], colours[3]);
        }
    }
    // Filled from the right: the needed value, the arrow, then the weapon's own value. Each step
    // moves `right` to where the next one ends.
    int right = x + width;
    if (compares) {
        // At full alpha a value that doesn't count is shown at 128 * 3 / 8 = 48.
        const int clear = counts ? alpha : alpha * 3 / 8;
        right = DrawMenuNumber(needed, right, y + 2, PerBoardTex, kDigit, 4, clear) - 4;
        DrawMenu2DSprite(BtStatus, {right - 8, y + 2, 8, 12}, {106, 104, 10, 24}, clear);
        right -= 10;
    } else if (full && wide) {
        DrawMenu2DSprite(WepStatus, {right - 62, y, kMax.w, kMax.h}, kMax, alpha);
    }
    DrawMenuNumber(value, right, y + 2, PerBoardTex, enough ? kDigit : kSmallLow, 4, alpha);
}

// The three tabs of a weapon's values. `target`: the weapon that it could become, or -1.
static void DrawWeaponTagBoard(int x, int y, const WEAPON_HAVE& weapon, int tab, int target, int alpha) {
    constexpr int kWidth = 206, kRow = 16, kHeader = 24;
    const WEAPON_LIST* data = GetWeaponData(weapon.number);
    // Stays null for -1, and also when there is no data for the target; the board then shows the
    // weapon without comparing.
    const WEAPON_LIST* aim = target >= 0 ? GetWeaponData(target) : nullptr;
    if (!data) return;
    WEAPON_HAVE effective;
    WeaponAllValueSet(&weapon, &effective, aim != nullptr);
    // Durability and experience stand above the four values; the other tabs are five rows high,
    // the families in two columns.
    const int rows = tab == WEP_MENU::kWorth ? 6 : 5;
    MenuTextureReload(WepStatus);
    const auto header = [=](int which, int left, int bright) {
        DrawMenu2DSprite(WepStatus, {left, y, 170, kHeader}, {0, 192 + kHeader * which, 170, kHeader}, bright, bright,
                         bright, alpha);
    };
    // Like cards in a box: the other two look out behind this one.
    header((tab + 2) % WEP_MENU::kTabs, x, 64);
    // The order matters: the dim ones come first, so that the bright header of the open tab covers
    // their inner edges. With tab 0 open, tab 2 looks out on the left and tab 1 on the right.
    header((tab + 1) % WEP_MENU::kTabs, x + 34, 64);
    header(tab, x + 17, 128);
    // The element page is fixed to one tab, so there is nothing to switch to left or right.
    if (WepMenu.page != WEP_MENU::kElementPage) DrawBtlMenuLRCursor(x - 14, y + 2, 220, alpha);
    DrawPlate({x - 6, y + kHeader - 3, kWidth + 12, rows * kRow + 16}, alpha);
    MenuTextureReload(PerBoardTex);
    const int top = y + kHeader + 5;
    // Turns every value into -1 when there is no aim, which DrawValue takes as nothing to compare.
    // The argument is worked out before the call, so callers still have to test `aim` themselves
    // before reading from it.
    const auto needed = [aim](int value) { return aim ? value : -1; };
    switch (tab) {
        case WEP_MENU::kWorth: {
            const int mostExperience = GetWeaponMaxExp(&weapon);
            const int values[] = {GetDispVolumeForFloat(weapon.durability),
                                  weapon.experience,
                                  effective.value[kPower],
                                  effective.value[kToughness],
                                  effective.value[kSpeed],
                                  effective.value[kMagic]};
            // Against a target the full caps apply; else they are scaled by the weapon's present
            // rate. A cap of 80 at a rate of 0.5 makes the bar full at 40.
            const float rate = aim ? 1 : GetNowWeaponRate(&weapon);
            const auto cap = [rate](int value) { return ToInt(static_cast<float>(value) * rate); };
            const int most[] = {weapon.maxDurability, mostExperience, cap(data->powerCap), 99, 99, cap(data->magicCap)};
            for (int i = 0; i < rows; i++) {
                // Rows 0 and 1, durability and experience, have no counterpart in the target; row
                // 2 is value 0.
                const int aimed = i < 2 ? -1 : needed(aim ? aim->value[i - 2] : 0);
                // Only power and magic are held against the target here. Toughness and speed are
                // shown faint and never in the digits for too low.
                const bool counts = i - 2 == kPower || i - 2 == kMagic;
                DrawValue({140, kRow * i, 74, kRow}, x + 2, top + kRow * i, kWidth - 6, values[i], most[i], aimed,
                          alpha, counts);
            }
            return;
        }
        case WEP_MENU::kElementTab:
            for (int i = 0; i < kElements; i++) {
                if (i == weapon.mainElement) {
                    // The glow lies under the row of the main element, so it is drawn before the
                    // text; at full alpha it has 60.
                    const spRGBA glow{255, 190, 70, Byte(alpha * 60 / 128)};
                    DrawMenuColorGradation({x, top + kRow * i, kWidth, kRow}, glow, glow, glow, glow);
                }
                DrawValue({216, kRow * i, 64, kRow}, x + 2, top + kRow * i, kWidth - 6, effective.element[i], 99,
                          needed(aim ? aim->element[i] : 0), alpha);
            }
            return;
        default:
            for (int i = 0; i < kFamilies; i++) {
                // Five to a column: family 7 stands in column 1, row 2, which is 104 to the right
                // and 32 down. A width of 98 counts as narrow in DrawValue.
                DrawValue({284, kRow * i, 64, kRow}, x + 2 + i / 5 * 104, top + kRow * (i % 5), 98,
                          effective.monster[i], 99, needed(aim ? aim->monster[i] : 0), alpha);
            }
    }
}

// --- a weapon

// One for every keepsake that it has taken in; a large one for ten.
static void WeaponStarDraw(int x, int y, const WEAPON_HAVE& weapon, int alpha) {
    constexpr int kMost = 49, kSmall = 20, kLarge = 24;
    // 23 points make two large stars and three small ones. The limit of 49 keeps both rows short:
    // four large and nine small at most.
    const int stars = std::clamp(weapon.starPoints, 0, kMost);
    for (int i = 0; i < stars / 10; i++)
        DrawMenu2DSprite(WepStatus, {x + 76 + kLarge * i, y, kLarge, kLarge}, {264, 374, kLarge, kLarge}, alpha);
    for (int i = 0; i < stars % 10; i++)
        DrawMenu2DSprite(WepStatus, {x - 6 + kSmall * i, y + 22, kSmall, kSmall}, {266, 354, kSmall, kSmall}, alpha);
}

// Where nothing else stands to its right, what it does besides is a list (weapon_window.h); elsewhere only signs.
static bool OptionsHaveNames() {
    // DrawAboutWeapon draws the signs when this is false, WeaponMenuDraw the list when it is true,
    // so the two never show the same thing twice.
    const WEP_MENU& menu = WepMenu;
    return !menu.Fits() && menu.page != WEP_MENU::kList && menu.page != WEP_MENU::kElementPage &&
           menu.page != WEP_MENU::kTargetValues;
}

// What it does besides, in rows of five.
static void WeaponOptionStatusDraw(const WEAPON_HAVE& weapon, int x, int y, int alpha) {
    constexpr int kSign = 20, kInRow = 5;
    const int options = GetWeaponOptions(weapon);
    int shown = 0;
    // Bit 0 isn't shown: options count from 1.
    for (int option = 1; option < kWeaponOptions; option++) {
        if (!(options & 1 << option)) continue;
        // Placed by how many were shown before, not by the option's number, so no gaps appear; the
        // sixth sign starts the second row.
        DrawOptionSign(option, x + kSign * (shown % kInRow), y + kSign * (shown / kInRow), alpha);
        shown++;
    }
}

namespace {

// One weapon of the row for the length of a frame: its slot, the left edge on screen and its own
// alpha. The weapon is looked up in the status through the current member, so the member mustn't
// change between collecting the row and drawing it.
struct ShownSlot {
    int slot, x, alpha;

    const WEAPON_HAVE& Weapon() const { return InGameMenu.status->weapon[WepMenu.member][slot]; }
    bool IsEmpty() const { return !IsWeaponNumber(Weapon().number); }
    bool IsInHand() const { return InGameMenu.status->equipped[WepMenu.member] == slot; }
};

}  // namespace

static void DrawBehindWeapon(const ShownSlot& shown) {
    const auto [slot, x, alpha] = shown;
    const int member = WepMenu.member;
    if (shown.IsEmpty()) {
        // During a scene the selected slot may already be empty; the sign for an empty slot then
        // waits until the scene is over.
        const bool justBroke = slot == WepMenu.slot && WepMenu.phase == WEP_MENU::kScene;
        if (!justBroke) DrawMenuNothing(x - 4, 130, 180, 150, "wepstatus", alpha);
        return;
    }
    DrawPlate({x - 12, 106, 200, 30}, alpha);
    // The faces lie three to a row in the picture: member 4 is at column 1, row 1, so at 106, 106.
    // Drawn with all colours at 0, the face becomes a faint dark shape behind the weapon in hand,
    // with 128 * 9 / 40 = 28 as its alpha.
    const RECT face{member % 3 * 106, member / 3 * 106, 106, 106};
    if (shown.IsInHand()) DrawMenu2DSprite(MenuCharaFace, {x + 36, 144, 100, 100}, face, 0, 0, 0, alpha * 9 / 40);
}

static void DrawWeaponModel(const ShownSlot& shown) {
    const WEAPON_HAVE& weapon = shown.Weapon();
    shownWeapon = {.model = GetMenuWeaponModel(weapon.number),
                   .x = WepMenu.markerX + static_cast<float>(WEP_MENU::kModelPitch * shown.slot),
                   .selected = shown.slot == WepMenu.slot,
                   .swings = shown.IsInHand()};
    // Without a model there is nothing to dress or draw; the plates and signs of the slot don't
    // depend on it.
    if (!shownWeapon.model) return;
    MenuWeaponSpSet(shownWeapon.model->model, &weapon);
    MenuPolygonDraw(shown.alpha, DrawModel);
}

static void DrawAboutWeapon(const ShownSlot& shown) {
    const auto [slot, x, alpha] = shown;
    const WEAPON_HAVE& weapon = shown.Weapon();
    const bool fits = WepMenu.Fits();
    if (shown.IsEmpty()) return;
    if (shown.IsInHand()) DrawMenu2DSprite(WepStatus, {x + 14, 140, 64, 23}, {212, 321, 64, 23}, alpha);
    WeaponStarDraw(x, fits ? 158 : 190, weapon, alpha);
    if (!OptionsHaveNames()) WeaponOptionStatusDraw(weapon, x + 82, 142, alpha);
    if (fits) {
        // 42 for each hole and 10 for the border, centred on x + 88: three holes are 136 wide and
        // start at x + 20. UnderCursor uses the same sum to find a hole.
        const int width = GetWeaponHoleNum(weapon.number) * 42 + 10;
        DrawWepHole(x + 88 - width / 2, 196, &weapon, alpha);
        DrawWepAttach(x + 88 - width / 2 + 15, 202, &weapon, alpha);
        return;
    }
    DrawElementSign(weapon.mainElement, x - 6, 142, alpha);
    DrawPlate({x - 12, 234, 200, 74}, alpha);
    DrawFourValues(x - 4, 241, weapon, alpha);
    DrawWear(x - 6, 265, weapon, alpha);
}

// The names above the selected weapon and its neighbours.
static void DrawNames(int alpha) {
    constexpr int kNames = 150, kShown = 3, kLetter = 11;
    const WEP_MENU& menu = WepMenu;
    ClsMes& window = AtoraNameMes;
    // The text is made anew only when a name or level differs from what the window holds.
    // Positions change while the row glides, so they are set every frame but don't count as a
    // change.
    bool changed = window.openMessage != kNames;
    for (int i = 0; i < kShown; i++) {
        // 0, 1 and 2 are the left neighbour, the selected weapon and the right neighbour. At
        // either end of the row a neighbour falls outside the slots and gets no name.
        const int slot = menu.slot + i - 1;
        // Compares phases by order: whatever follows kScene also hides the neighbours. DrawRow
        // tests the same, so that names and weapons vanish together.
        const bool alone = menu.page != WEP_MENU::kList || menu.phase >= WEP_MENU::kScene;
        const bool shows = Within(slot, WEP_MENU::kSlots) && (!alone || i == 1);
        const WEAPON_HAVE* weapon = shows ? &InGameMenu.status->weapon[menu.member][slot] : nullptr;
        int name = weapon && IsWeaponNumber(weapon->number) ? GetWeaponMsgNo(weapon) : -1;
        const int level = name < 0 ? 0 : weapon->level;
        // The level belongs to the width, or a name with a level would stand off centre. Level 0
        // isn't shown and takes no room.
        const int width =
            name < 0 ? 0 : window.GetMesWidth_system(name) + (level ? kLetter * (1 + GetNumberKeta(level)) : 0);
        const int x = static_cast<int>(menu.rowX) + kPitch * slot + 88 - width / 2;
        // A name that would begin left of the screen is dropped whole, and so counts as a change
        // when it comes back.
        if (x < 0) name = -1;
        changed |= window.systemSlot[i] != name || window.valueSlot[i] != level;
        window.systemSlot[i] = name;
        window.valueSlot[i] = level;
        window.linePosition[i] = {std::max(x, 0), 112};
    }
    if (changed) {
        window.openMessage = -1;
        window.MakeMesWin(kNames);
    }
    // The name fades together with its weapon during a level-up.
    window.alpha = alpha * MenuWepLevelUp.WeaponAlpha() / 128;
    DrawMenuClsMes(&window, 0, 112);
}

static void DrawRow(int alpha) {
    WEP_MENU& menu = WepMenu;
    // It makes room for what stands beside it.
    constexpr int kMiddle = WEP_MENU::kRowMiddle, kModelPitch = WEP_MENU::kModelPitch;
    const bool besideValues = menu.page == WEP_MENU::kElementPage || menu.page == WEP_MENU::kTargetValues;
    // Where the left edge of the selected weapon comes to rest.
    const int home = menu.Fits() ? 80 : besideValues ? 180 : kMiddle;
    Glide(menu.rowX, static_cast<float>(home - kPitch * menu.slot));
    // Models have units of their own: a row moved by 100 on screen moves them by 7.5. Both glides
    // need the same home, or the models would leave their plates.
    Glide(menu.markerX, 0.075f * static_cast<float>(home - kMiddle) - static_cast<float>(kModelPitch * menu.slot));
    // A hop takes nine frames from 0 to pi and then rests there; setting swing back to 0 starts it
    // again.
    menu.swing = std::min(menu.swing + kPi / 9, kPi);
    // Stands after the glides, so the row goes on moving while the models are not ready yet.
    if (menu.models != WEP_MENU::kReady) return;

    ShownSlot shown[WEP_MENU::kSlots];
    int count = 0;
    const bool alone = menu.page != WEP_MENU::kList || menu.phase >= WEP_MENU::kScene;
    for (int slot = 0; slot < WEP_MENU::kSlots; slot++) {
        const int x = static_cast<int>(menu.rowX) + kPitch * slot;
        // Skips what lies wholly off the screen, and the neighbours when the selected weapon
        // stands alone.
        if (x < -186 || x > 631 || (alone && slot != menu.slot)) continue;
        shown[count++] = {slot, x, slot == menu.slot ? alpha * MenuWepLevelUp.WeaponAlpha() / 128 : alpha};
    }
    // Models have pictures of their own; exchanging them is dear.
    const std::span row(shown, static_cast<size_t>(count));
    MenuTextureReload(WepStatus);
    // Three passes over the row instead of one for each weapon: the textures change only between
    // passes, and plates end up behind the models, signs in front.
    std::ranges::for_each(row, DrawBehindWeapon);
    MenuTextureReload(InGameMenu.block.extra);
    std::ranges::for_each(row, DrawWeaponModel);
    MenuTextureReload(WepStatus);
    std::ranges::for_each(row, DrawAboutWeapon);
    DrawNames(alpha);
    if (menu.page == WEP_MENU::kList) FadeTexX(0, 150, 490, 150, "frame_image", 0);
}

// --- commands and questions

static void DrawCommands(int x, int y, int alpha) {
    constexpr int kHeight = 26, kWidth = 130;
    const WEP_MENU& menu = WepMenu;
    const WEAPON_HAVE& weapon = menu.Weapon();
    const int commands = NowWeaponStatusValue(weapon);
    int rows = 0;
    // One bit for each command the weapon allows; the plate is as high as the rows that are set.
    for (int i = 0; i < WEP_MENU::kCommandCount; i++) rows += (commands >> i) & 1;
    DrawPlate({x - 14, y - 12, kWidth + 28, rows * kHeight + 24}, alpha);
    MenuTextureReload(WepStatus);
    // Swells and sinks about every 38 frames. The result is never below `middle`: 120 with a
    // height of 50 goes up to 170, brighter than the normal 128.
    const auto pulse = [](int middle, float height) {
        return middle + std::abs(static_cast<int>(height * std::sin(static_cast<float>(CursorVibeCnt) / 12)));
    };
    const bool hasWax = GetNowItemNum(ThingFor(ThingRole::mends), &InGameMenu.status->pack) > 0;
    const auto most = static_cast<float>(weapon.maxDurability);
    for (int i = 0; i < WEP_MENU::kCommandCount; i++) {
        if (!(commands & 1 << i)) continue;
        int bright = 128;
        if (i == WEP_MENU::kMend) {
            // Urgent at a tenth of the durability or less, so at 5 of 50; for the member's default
            // weapon at any wear. Being dim comes first: without wax, or with nothing to mend, it
            // doesn't pulse.
            const bool urgent = weapon.durability <= 0.1f * most || weapon.number == GetDefaultWeaponNo(menu.member);
            bright = !hasWax || weapon.durability >= most ? 64 : urgent ? pulse(120, 50) : 128;
        }
        if (i == WEP_MENU::kBecome && CanBecomeNow(weapon)) bright = pulse(128, 40);
        DrawMenu2DSprite(WepStatus, {x, y, kWidth, kHeight}, {0, kHeight * i, kWidth, kHeight}, bright, bright, bright,
                         alpha);
        // Moves down only after a command that is shown, so the rows close up.
        y += kHeight;
    }
    if (menu.phase == WEP_MENU::kCanLetGo) {
        MenuTextureReload(BtStatus);
        DrawMenu2DSprite(BtStatus, {446, 150, 96, 32}, {0, 128, 96, 32}, alpha);
    }
}

// How much wax and how many marks there are.
static void DrawMendingThings(int alpha) {
    constexpr int kX = 56, kY = 330, kLabels = 423;
    const int things[] = {ThingFor(ThingRole::mends), ThingFor(ThingRole::raises_level)};
    DrawPlate({kX, kY, 236, 82}, alpha);
    MenuTextureReload(ItemIcon);
    // Icon, number and name of a thing share the step of 34; the three have to stay equal for the
    // rows to line up.
    for (int i = 0; i < 2; i++) DrawIconParts(things[i], kX + 12, kY + 6 + 34 * i, 0, MenuDispRc.h, alpha, 0);
    MenuTextureReload(PerBoardTex);
    for (int i = 0; i < 2; i++) {
        const int count = GetNowItemNum(things[i], &InGameMenu.status->pack);
        DrawMenuNumber(count, kX + 222, kY + 17 + 34 * i, PerBoardTex, kDigit, 1, alpha);
    }
    for (int i = 0; i < 2; i++) {
        CommonMenuMes3.linePosition[i] = {kX + 50, kY + 13 + 34 * i};
        CommonMenuMes3.systemSlot[i] = GetCommonItemDataSystemMsg(things[i]);
    }
    CommonMenuMes3.alpha = alpha;
    ShowMenuMes(CommonMenuMes3, kLabels);
    DrawMenuClsMes(&CommonMenuMes3, 0, kY);
}

static bool Asks() {
    const WEP_MENU& menu = WepMenu;
    return menu.page == WEP_MENU::kAsksLevel || menu.page == WEP_MENU::kAsksKeepsake ||
           menu.page == WEP_MENU::kAsksBecome || menu.phase == WEP_MENU::kAsksLetGo;
}

// Beside the commands when it is about one of them; else in their place.
static bool StandsBesideCommands() {
    // Counts on the order of the phases: from kRefuses on, something is being said about a
    // command.
    return WepMenu.page == WEP_MENU::kCommands && WepMenu.phase >= WEP_MENU::kRefuses;
}
static RECT QuestionPlace() { return {StandsBesideCommands() ? 430 : 34, 140, 190, 160}; }

static bool Refuses() { return WepMenu.phase == WEP_MENU::kRefuses || WepMenu.phase == WEP_MENU::kCannotLetGo; }

static void DrawQuestion() {
    // A refusal is short, and leaves the values in sight that it speaks of.
    RECT place = QuestionPlace();
    // A refusal goes before a question: it is lower, and `asks` below drops the yes and no even on
    // a page that asks.
    if (Refuses()) place.h = 84;
    if (Refuses() && WepMenu.page == WEP_MENU::kElementPage) place = {406, 236, place.w, place.h};
    const spRGBA dark{24, 22, 40, 110};
    DrawMenuColorGradation({place.x + 4, place.y + 4, place.w - 8, place.h - 8}, dark, dark, dark, dark);
    DrawPlate(place, 128);
    const bool asks = Asks() && !Refuses();
    if (asks) {
        MenuTextureReload(BtStatus);
        DrawDngYesNoDialog(place.x + 46, place.y + 88, 128);
    }
    CommonMenuMes1.frameOn = false;
    CommonMenuMes1.alpha = 128;
    const bool lists = WepMenu.page == WEP_MENU::kTargets && !Refuses();  // the hand stands before a name
    DrawMenuClsMes(&CommonMenuMes1, place.x + (lists ? 30 : 12), place.y + (asks ? 22 : 16));
}

// --- the hand

static RECT UnderCursor() {
    // The place that the hand points at, in screen coordinates. A question or an offer to let go
    // takes the hand whatever page is open, so both are tested before the page.
    const WEP_MENU& menu = WepMenu;
    const int x = static_cast<int>(menu.rowX) + kPitch * menu.slot;
    const RECT question = QuestionPlace();
    if (Asks()) return {question.x + 44, question.y + 90 + 28 * menu.index, 96, 26};
    if (menu.phase == WEP_MENU::kCanLetGo) return {446, 152, 96, 26};
    switch (menu.page) {
        case WEP_MENU::kCommands: {
            const int commands = NowWeaponStatusValue(menu.Weapon());
            int row = 0;
            // Counts the commands shown above the chosen one: with bits 0, 1 and 3 set and index 3
            // the row is 2, so y is 112 + 52 = 164.
            for (int i = 0; i < menu.index; i++) row += (commands >> i) & 1;
            return {66, 112 + 26 * row, 130, 26};
        }
        // 129 is the board's 100 with its header of 24 and a margin of 5; the 273 under kValues
        // comes from 244 in the same way.
        case WEP_MENU::kElementPage: return {394, 129 + 16 * menu.element, 200, 16};
        case WEP_MENU::kTargets: return {question.x + 26, question.y + 16 + 20 * menu.index, 154, 20};
        case WEP_MENU::kHoles: {
            const int width = GetWeaponHoleNum(menu.Weapon().number) * 42 + 10;
            return {x + 88 - width / 2 + 10 + 42 * menu.index, 197, 42, 42};
        }
        case WEP_MENU::kBoard:
            if (menu.board.zone == PERSONAL_BOARD::kBin) return {562, 268, 48, 48};
            // The cursor counts over the whole board, while `top` is the first row in sight;
            // taking it off gives the row on screen.
            return {360 + kCell * (menu.board.cursor % PERSONAL_BOARD::kColumns),
                    130 + kCell * (menu.board.cursor / PERSONAL_BOARD::kColumns - menu.board.top), kCell, kCell};
        case WEP_MENU::kValues: {
            // Rows from 5 on stand in the second column, 104 to the right, as DrawWeaponTagBoard
            // places them.
            const bool second = menu.tab == WEP_MENU::kAgainst && menu.tabRow >= 5;
            const int line = menu.tab == WEP_MENU::kAgainst ? menu.tabRow % 5 : menu.tabRow;
            const int width = menu.tab == WEP_MENU::kAgainst ? 98 : 200;
            return {68 + (second ? 104 : 0), 273 + 16 * line, width, 16};
        }
        default: return {x - 12, 106, 200, menu.Fits() ? 90 : 202};
    }
}

static void DrawHand() {
    WEP_MENU& menu = WepMenu;
    const RECT place = UnderCursor();
    // Names and values, 16 or 20 high, get a glow; what is higher gets a frame.
    if (place.h <= 20) {  // a line of text
        const spRGBA glow{255, 200, 90, 30};
        DrawMenuColorGradation(place, glow, glow, glow, glow);
    } else {
        DrawMenuWaku(static_cast<float>(place.x - 8), static_cast<float>(place.y - 8), place.w, place.h,
                     place.h > 80 ? 1 : 0, StayTex, 128);
    }
    Glide(menu.handX, static_cast<float>(place.x - 26));
    // Aims at the middle of the place, but at most 60 below its top: 26 high gives 13 - 8 = 5,
    // while 202 high would give 93 and is held at 60.
    Glide(menu.handY, static_cast<float>(place.y + std::min(place.h / 2 - 8, 60)));
    const int x = static_cast<int>(menu.handX), y = static_cast<int>(menu.handY);
    const IHAVEITEM& hand = menu.board.hand;
    // Nothing is held, so the hand only points. Else the attachment is drawn first and the holding
    // hand over it.
    if (hand.number < kFirstAttachment) return DrawMenuObjectVibe(x, y, 1, kHandPoints);
    MenuTextureReload(WepIcon);
    DrawMenuVibeItem(hand.number, GetAttachIconNumber(hand.attach), x + 14, y, 10, -10);
    DrawMenuObjectVibe(x + 14, y, 0, kHandHolds);
}

// --- all of it

void WeaponMenuDraw() {
    const WEP_MENU& menu = WepMenu;
    // Fades by 9 a frame: coming in, frame 14 has 126 and frame 15 is held at 128; going out,
    // frame 15 reaches 0. Once at 0 nothing is drawn, and the glides stand still too.
    const int alpha = menu.phase == WEP_MENU::kEnters   ? std::min(9 * menu.counter, 128)
                      : menu.phase == WEP_MENU::kLeaves ? std::max(128 - 9 * menu.counter, 0)
                                                        : 128;
    if (alpha == 0) return;
    DrawFaces(alpha);
    DrawRow(alpha);
    if (!menu.Fits()) DrawMendingThings(alpha);
    const bool question = Asks() || menu.page == WEP_MENU::kTargets || Refuses();
    switch (menu.page) {
        case WEP_MENU::kCommands: DrawCommands(66, 112, alpha); break;
        case WEP_MENU::kElementPage:
            DrawWeaponTagBoard(394, 100, menu.Weapon(), WEP_MENU::kElementTab, -1, alpha);
            break;
        case WEP_MENU::kTargetValues:
            // Dims what has been drawn so far, so it must come before the board, which is to stay
            // bright.
            AllFadeForMenu(64);
            DrawWeaponTagBoard(394, 120, menu.Weapon(), menu.tab, menu.target, alpha);
            break;
        default: break;
    }
    if (menu.Fits()) {
        DrawWeaponTagBoard(68, 244, menu.Weapon(), menu.tab, -1, alpha);
        DrawPersonalBoard(340, 120, PERSONAL_BOARD::kAttachments, alpha);
        CommonTrushDraw(562, 268, alpha);
    }
    const bool ready = menu.models == WEP_MENU::kReady;
    const bool scene = menu.phase == WEP_MENU::kScene;
    // Goes on even while the list isn't drawn, but not before the models are ready.
    if (ready) MenuMes.Step(&menu.Weapon());
    if (ready && OptionsHaveNames() && !scene && !StandsBesideCommands()) MenuMes.Draw1(446, 300, alpha);
    if (question) DrawQuestion();
    // The hand appears only in phases where something can be chosen; during a scene, a refusal or
    // a fade it is left out and doesn't glide.
    const bool chooses = menu.phase == WEP_MENU::kRuns || menu.phase == WEP_MENU::kSwings ||
                         menu.phase == WEP_MENU::kCanLetGo || menu.phase == WEP_MENU::kAsksLetGo;
    if (chooses && menu.page != WEP_MENU::kTargetValues) DrawHand();
}
