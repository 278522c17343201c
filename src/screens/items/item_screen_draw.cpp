/*
 * Draws a frame of the item screen from ItemScreen and the party's status: the slots at hand, the
 * board, the member with life, weapon and water, what has to go, and the hand. ItemMenuModeDraw
 * calls the parts from back to front, and the order matters, since a later part covers an earlier
 * one and texts displace pictures. Parts load the sheet they need before drawing from it, as the
 * previous part may have loaded another. Drawing also moves things on: the hand glides, the model
 * steps, and static counters for bobbing, pulsing and blinking advance with the calls, so their
 * speed depends on one call per frame.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

#include "actors/character.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/possessions.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/items/active_items.h"
#include "screens/items/item_get.h"
#include "screens/items/item_screen.h"
#include "screens/items/item_screen_local.h"
#include "screens/weapons/weapon_models.h"
#include "screens/weapons/weapon_screen.h"

static constexpr RECT kSmallDigit{144, 220, 12, 12};  // in "perbrd"

// --- at hand

static void DrawAtHand(int x, int y) {
    const ITEM_PACK& pack = InGameMenu.status->pack;
    if (!CharaStatus) return;
    MenuTextureReload(CharaStatus->block);
    DrawMenu2DSprite(CharaStatus, {x + 14, y + 1, 224, 80}, {0, 0, 224, 80}, 128);
    // Runs a drawing step over the filled slots only, 64 apart: with x = 58, slot 2 lands at 58 +
    // 34 + 128 = 220. Two passes are made, first all frames and then all icons, so that each sheet
    // is loaded just once.
    const auto forEachSlot = [&](auto draw) {
        for (int i = 0; i < static_cast<int>(std::size(pack.active)); i++) {
            if (pack.active[i] >= kFirstItem) draw(i, x + 34 + 64 * i, y + 31);
        }
    };
    forEachSlot([&](int, int atX, int atY) {
        DrawMenu2DSprite(CharaStatus, {atX, atY, 44, 44}, {296, 0, 44, 44}, 128);
    });
    MenuTextureReload(ItemIcon);
    forEachSlot([&](int i, int atX, int atY) {
        DrawIconParts(pack.active[i], atX + 6, atY + 6, 0, MenuDispRc.h, 128, 0);
        // A single piece shows no number; counting starts at 2.
        if (pack.activeCount[i] >= 2) {
            DrawMenuNumber(pack.activeCount[i], atX + 38, atY + 30, PerBoardTex, kSmallDigit, 1, 128);
        }
    });
}

// --- the member

static void DrawMemberModel() {
    // Handed to MenuPolygonDraw as a callback, so it takes no arguments and finds the member in
    // ItemScreen. The motion is chosen before the frame steps, and the step comes before the
    // drawing.
    SetNowCharaMotionNo(ItemScreen.member);
    SetItemMenuColor(ItemScreen.member);
    MenuCharaFrame.Step();
    if (ItemScreen.member == kPell) MenuCharaFrame.ClothStep(0);
    MenuCharaFrame.Draw();
    SetItemMenuOldAmbient();
}

// What he has in hand, or while he has nothing, the tool that is being carried about.
static const WEAPON_HAVE* ShownWeapon(int member) {
    const WEAPON_HAVE* weapon = EquippedWeapon(member);
    if (!weapon) weapon = &ItemScreen.board.hand.weapon;
    // The hand may carry something that is no weapon, or nothing; the number decides, and callers
    // have to expect null. The pointer leads into the party's data or the hand itself, not to a
    // copy.
    return IsWeaponNumber(weapon->number) ? weapon : nullptr;
}

static void DrawLifeAndWeapon(int x, int y, int member, int alpha) {
    const CDngStatusData& status = *InGameMenu.status;
    // A maximum of zero is raised to 1 before it goes to the bar and the number.
    const int life = status.life[member], maxLife = std::max<int>(status.maxLife[member], 1);
    // The bar grows with the maximum, 153 long at 200: a maximum of 100 gives 76. The numbers
    // stand to the right of its end and so move along with it.
    const int lifeLength = 153 * maxLife / 200;
    const auto now = static_cast<float>(life), most = static_cast<float>(maxLife);
    DrawStatusBar(x + 28, y + 65, lifeLength, now, most, LifeColour(now, most), alpha);
    DrawStatusNumberNowAndMax(life, maxLife, x + 60 + lifeLength, y + 68, 4, alpha);

    const WEAPON_HAVE* weapon = ShownWeapon(member);
    if (!weapon) return;
    // The same width stands for 99 here, so a maximum of 50 gives 77. The bar takes the durability
    // with its fraction, the number next to it goes through GetDispVolumeForFloat.
    const int maxDurability = std::max<int>(weapon->maxDurability, 1), weaponLength = 153 * maxDurability / 99;
    DrawStatusBar(x + 28, y + 81, weaponLength, weapon->durability, static_cast<float>(maxDurability), kBarWeapon,
                  alpha);
    DrawStatusNumberNowAndMax(GetDispVolumeForFloat(weapon->durability), maxDurability, x + 60 + weaponLength, y + 84,
                              4, alpha);
}

static void DrawWater(int x, int y, int member, int alpha) {
    static constexpr int kDrop[] = {344, 328, 312, 296};  // from nearly empty to full
    // One drop stands for ten. A maximum of 50 gives five places: four middle pieces and the wider
    // end piece, which is drawn even if the maximum is below ten.
    const int most = static_cast<int>(InGameMenu.status->maxWater[member]) / 10;
    const int water = static_cast<int>(InGameMenu.status->water[member]);
    for (int i = 0; i < most - 1; i++)
        DrawMenu2DSprite(CharaStatus, {x + 30 + 18 * i, y + 97, 18, 20}, {340, 16, 18, 20}, alpha);
    DrawMenu2DSprite(CharaStatus, {x + 30 + 18 * std::max(most - 1, 0), y + 97, 24, 20}, {358, 16, 24, 20}, alpha);
    int i = 0;
    for (; i < water / 10; i++)
        DrawMenu2DSprite(CharaStatus, {x + 32 + 18 * i, y + 96, 16, 20}, {296, 44, 16, 20}, alpha);
    // The partly filled drop follows the full ones, as i still stands at the next place. A rest of
    // 1 or 2 picks the first picture, 3 or 4 the second, 5 to 7 the third, 8 or 9 the last, which
    // is the full drop. Water of 37 shows three full drops and the one at 312.
    const int rest = water % 10;
    if (rest)
        DrawMenu2DSprite(CharaStatus, {x + 32 + 18 * i, y + 96, 16, 20}, {kDrop[rest * 2 / 5], 44, 16, 20}, alpha);
}

static void DrawMemberTabs(int x, int y, int member, int alpha) {
    const int size = InGameMenu.status->partySize;
    const int wider = GetMenuLangFlag() != kJapanese ? 20 : 0;
    // Tabs are 28 wide but only 12 apart, so they overlap. Both sides are drawn from the outside
    // in, and the shown member's tab comes last to lie on top of its neighbours.
    for (int i = 0; i < member; i++) {
        DrawMenu2DSprite(CharaStatus, {x + 16 + 12 * i, y - 18, 28, 20}, {166, 216, 28, 20}, alpha);
    }
    for (int i = size - 1; i > member; i--) {
        DrawMenu2DSprite(CharaStatus, {x + 121 + 12 * i + wider, y - 18, 28, 20}, {138, 216, 28, 20}, alpha);
    }
    const int left = x + 16 + 12 * member;
    const int middle = 74 + wider;
    DrawMenu2DSprite(CharaStatus, {left, y - 21, 32, 28}, {0, 216, 32, 28}, alpha);
    // Only the middle piece is stretched, from 74 to 94 outside Japanese; the two ends keep their
    // shape. DrawMemberName relies on the same widths.
    DrawMenu2DSprite(CharaStatus, {left + 32, y - 21, middle, 28}, {32, 216, 74, 28}, alpha);
    DrawMenu2DSprite(CharaStatus, {left + 32 + middle, y - 21, 32, 28}, {106, 216, 32, 28}, alpha);
}

static void DrawMember(int x, int y, int member, int alpha) {
    const ITEM_SCREEN& screen = ItemScreen;
    const CDngStatusData& status = *InGameMenu.status;
    if (!CharaStatus) return;
    MenuTextureReload(CharaStatus->block);
    DrawMemberTabs(x, y, member, alpha);
    DrawMenu2DSprite(CharaStatus, {x, y + 1, 252, 134}, {0, 80, 252, 134}, alpha);
    DrawMenuNumber(status.memberValue[member], x + 100, y + 36, CharaStatus, {256, 96, 12, 14}, 1, alpha);
    // Until the model has reached kModelShown its window stays empty, while the rest of the board
    // is drawn as usual.
    if (screen.model == ITEM_SCREEN::kModelShown && member < status.partySize) {
        MenuTextureReload(InGameMenu.block.screen);
        MGSetWindowRect({x + 130, 93, 118, 63});
        MenuPolygonDraw(alpha, DrawMemberModel);
        // Called without a rectangle it ends the limit set for the model; otherwise the pictures
        // that follow would be held to that small window.
        MGSetWindowRect();
        const spRGBA clear{128, 128, 128, 0}, opaque{128, 128, 128, static_cast<uint8_t>(alpha)};
        MenuTextureReload(CharaStatus->block);
        // The same patch of the board that already lies here (126, 110 within the picture) is
        // drawn once more, clear at the top and opaque at the bottom, so that the model fades into
        // the board's lower edge.
        DrawMenu2DSprite(CharaStatus, {x + 126, y + 111, 126, 24}, {126, 190, 126, 24}, clear, clear, opaque, opaque);
    }
    DrawLifeAndWeapon(x, y, member, alpha);
    DrawWater(x, y, member, alpha);

    if (const WEAPON_HAVE* weapon = ShownWeapon(member)) {
        ReloadIconsOf(weapon->number);
        DrawIconParts(weapon->number, x + 22, y + 16, 0, MenuDispRc.h, alpha, 0);
        // WeaponAllValueSet works the values out into a local copy; the number shown comes from
        // there, and the weapon itself is only read.
        WEAPON_HAVE effective;
        WeaponAllValueSet(weapon, &effective, 0);
        DrawMenuNumber(effective.value[0], x + 54, y + 36, CharaStatus, {256, 96, 12, 14}, 1, alpha);
    }
    MenuTextureReload(BtStatus);
    CharaStatusMsgDraw(x + 110, y + 20, member, 0, alpha);
}

static void DrawMemberName(int x, int y, int member) {
    constexpr int kMemberName = 194;
    ShowMenuMes(CommonMenuMes3, kMemberName + member);
    // Half the width of the front tab: 32 + 74 + 32 = 138, or 158 with the wider middle. For
    // member 1 at x = 58 that gives 58 + 16 + 12 + 69 = 155. Change it together with
    // DrawMemberTabs.
    GetMenuCommonPutXY(&CommonMenuMes3, x + 16 + 12 * member + (138 + (GetMenuLangFlag() != kJapanese ? 20 : 0)) / 2);
    DrawMenuClsMes(&CommonMenuMes3, CommonMenuMes3.text.x, y - 16);
}

// BtStatus has to be loaded by the caller, as this draws from it without sending it. Only one sign
// is shown per member, however many ailments there are.
void CharaStatusMsgDraw(int x, int y, int member, int shared, int alpha) {
    static constexpr struct {
        uint32_t bit;
        int picture;
    } kAilments[] = {{kErrorGlue, 5},   {kErrorCurse, 2}, {kErrorPoison, 4},
                     {kErrorStrong, 1}, {kErrorStone, 3}, {kErrorDown, 0}};
    static float phase = -kPi;
    const CDngStatusData& status = *InGameMenu.status;
    int picture = -1;
    for (const auto& ailment : kAilments) {
        // There is no break, so the last match in the table wins: poison together with stone shows
        // picture 3. No life left beats them all.
        if (status.statusError[member] & ailment.bit) picture = ailment.picture;
    }
    if (status.life[member] <= 0) picture = 0;
    if (picture >= 0) {
        const int bobbed = y + static_cast<int>(4 * std::sin(phase));
        // The pictures lie in columns of three: number 4 is in the second column, second row, at
        // 188, 56.
        DrawMenu2DSprite(BtStatus, {x, bobbed, 68, 35}, {120 + 68 * (picture / 3), 20 + 36 * (picture % 3), 68, 36},
                         alpha);
    }
    // One phase serves all calls and advances even if no sign is drawn. A full swing takes 100
    // steps of pi / 50. With `shared`, a party of 4 makes four calls a frame, each a quarter of a
    // step, so the speed stays the same.
    phase += kPi / (shared ? 50.0f * static_cast<float>(std::max<int>(status.partySize, 1)) : 50.0f);
    if (phase > kPi) phase = -kPi;
}

// --- what has to go

static void DrawBeyond() {
    static int pulse = 0;
    const ITEM_SCREEN& screen = ItemScreen;
    int list[kThrowEntries], values[kThrowEntries];
    // CheckItemThrow stands first so that it runs every time: it fills both lists, which are read
    // below.
    if (!CheckItemThrow(list, values) && !screen.mustThrowAway) return;
    pulse = (pulse + 1) % 60;
    // The sine runs from -pi towards 0 and so is not positive: the grey sinks from about 112 to 64
    // at pulse 30 and rises again.
    const int grey = static_cast<int>(112 + 48 * std::sin(kPi * static_cast<float>(pulse - 60) / 60));
    // The list holds the entries of all pages one after another; this is where the shown page
    // begins.
    const int first = kThrowEntriesOf[screen.board.page].first;
    for (int i = 0; i < BeyondPlaces(screen.board.page); i++) {
        if (!screen.mustThrowAway || list[first + i] < kFirstAttachment) continue;
        const int y = 126 + 46 * i;
        MenuTextureReload(CharaStatus);
        DrawMenu2DSprite(CharaStatus, {312, y, 42, 42}, {194, 214, 42, 42}, grey, grey, grey, 128);
        ReloadIconsOf(list[first + i]);
        DrawIconParts(list[first + i], 316, y + 6, 0, MenuDispRc.h, 128, values[first + i]);
    }
}

// --- the hand

namespace {
struct Spot {
    int x, y;
};
}  // namespace

// Gives the spot the hand glides to, before the offset of its pose. On the board the scrolled rows
// are taken off: row 5 with top at 3 lies two cells below 124.
static Spot CursorSpot() {
    const ITEM_SCREEN& screen = ItemScreen;
    const PERSONAL_BOARD& board = screen.board;
    switch (screen.place) {
        case ITEM_SCREEN::kAtHand: return {62 + 64 * screen.index, 104};
        case ITEM_SCREEN::kMember: return {178, 226};
        case ITEM_SCREEN::kWeapon: return {45, 191};
        case ITEM_SCREEN::kThirdButton: return {89, 191};
        case ITEM_SCREEN::kBeyond: return {282, 126 + 44 * screen.index};
        default:
            if (board.zone == PERSONAL_BOARD::kBin) return {534, 272};
            return {328 + PERSONAL_BOARD::kCell * (board.cursor % PERSONAL_BOARD::kColumns),
                    124 + PERSONAL_BOARD::kCell * (board.cursor / PERSONAL_BOARD::kColumns - board.top)};
    }
}

// Where the thing in the hand could go.
static void DrawGuideArrows(int item) {
    constexpr int kPeriod = 60;
    static int frame = 0;
    frame = (frame + 1) % kPeriod;
    const ITEM_LIST* data = GetItemData(item);
    // The arrows show during the first 30 of every 60 calls. A thing without item data gets none.
    if (!data || frame >= kPeriod / 2) return;
    const auto arrow = [](int x, int y) {
        for (int k = 0; k < 2; k++) DrawMenu2DSprite(BtStatus, {x, y - 20 * k, 40, 20}, {216 - 40 * k, 0, 40, 20}, 128);
    };
    MenuTextureReload(BtStatus);
    if (IsForMembers(item)) arrow(260, 172);
    if (data->activeKind != kNotAtHand) arrow(268, 70);
    if (IsForWeapons(item)) arrow(100, 170);
}

static void DrawHand() {
    ITEM_SCREEN& screen = ItemScreen;
    static constexpr struct {
        int hand, dx, dy;
    } kPoses[] = {{kHandPoints, 0, 0}, {kHandOverThing, 24, 24}, {kHandHolds, 28, 13}};
    const IHAVEITEM& held = screen.board.hand;
    const bool holds = held.number >= kFirstAttachment;
    // Holding comes before pointing: with something in the hand the pose is the same whether or
    // not a thing lies under the cursor.
    const auto& pose = kPoses[holds ? 2 : ItemUnderCursor() >= kFirstAttachment ? 1 : 0];
    const Spot spot = CursorSpot();
    // The position is kept in ItemScreen between frames, so the hand travels to a new spot instead
    // of jumping. The frame drawn below uses the spot itself and is there at once.
    Glide(screen.handX, static_cast<float>(spot.x + pose.dx));
    Glide(screen.handY, static_cast<float>(spot.y + pose.dy));
    const int x = static_cast<int>(screen.handX), y = static_cast<int>(screen.handY);

    if (screen.phase == ITEM_SCREEN::kRunning) {
        if (screen.place == ITEM_SCREEN::kMember) {
            DrawMenuWaku(static_cast<float>(spot.x + 14), static_cast<float>(spot.y - 38), 104, 104, 0, StayTex, 128);
        } else {
            DrawMenuWaku(static_cast<float>(spot.x + 23), static_cast<float>(spot.y - 2), 42, 34, 0, StayTex, 128);
        }
    }
    if (holds && screen.phase != ITEM_SCREEN::kQuestion) {
        DrawGuideArrows(held.number);
        ReloadIconsOf(held.number);
        DrawMenuVibeItem(held.number, GetAttachIconNumber(held.attach), x, y, 2, -12);
    }
    // The hand shows only while the screen runs; a carried thing also stays visible in other
    // phases, except during the question.
    if (screen.phase == ITEM_SCREEN::kRunning) DrawMenuObjectVibe(x, y, !holds, pose.hand);
}

// Needs screen.target, which is set together with kQuestion; it is followed here without a check.
static void DrawQuestion() {
    const ITEM_SCREEN& screen = ItemScreen;
    const int holes = GetWeaponHoleNum(screen.target->number);
    AskForLevel(188, *screen.target);
    AllFadeForMenu(80);  // or the board shines through the text
    MenuHelpWinDraw2(196, 70, 248, 190, 128, 0, 0, StayTex);
    DrawMenuClsMes(&CommonMenuMes1, 226, 146);
    MenuTextureReload(WepStatus);
    // Each further hole moves the start of the row 18 to the left: three holes begin at 316 - 64 =
    // 252. The attachments use the same shift, so both rows have to change together.
    DrawWepHole(316 - (18 * holes + 10), 90, screen.target, 128);
    DrawWepAttach(330 - (18 * holes + 10), 96, screen.target, 128);
    MenuTextureReload(BtStatus);
    DrawDngYesNoDialog(276, 230, 128);
    float handY = 0;
    DrawYesNoHand(276, 230, screen.answer, handY);
}

// --- all of it

void ItemMenuModeDraw() {
    ITEM_SCREEN& screen = ItemScreen;
    const bool fades = screen.phase == ITEM_SCREEN::kEntering || screen.phase == ITEM_SCREEN::kLeaving;
    DrawAtHand(58, 74);
    DrawPersonalBoard(340, 120, screen.board.page, 128);
    CommonTrushDraw(562, 268, 128);
    CommonMoneyBoardDraw(355, 288, InGameMenu.status->money, 128);
    DrawBeyond();
    // The flying icons come after slots and board, so they pass over both.
    MenuTextureReload(ItemIcon);
    IconAutoGet.IconAutoMoveDraw();
    DrawMember(58, 180, screen.member, 128);

    MenuTextureReload(BtStatus);
    // Relies on the order of Place: everything before kBoard is on the left side. The sign for
    // switching then stands at the member, and only if there is another one to switch to.
    const bool left = screen.place < ITEM_SCREEN::kBoard;
    if (!left) {
        DrawBtlMenuLRCursor(324, 42, 240, 128);
    } else if (InGameMenu.status->partySize >= 2) {
        DrawBtlMenuLRCursor(50, 156, 232, 128);
    }
    MenuHelpWinDraw(54, 340, GetMenuLangFlag() == kJapanese ? 11.4f : 12.7f, 1.2f, 128);
    // Texts come last: their letters take the place of the pictures, which would have to be sent again.
    DrawMemberName(58, 180, screen.member);
    DrawMenuClsMes(&AtoraNameMes, 74, 344);
    if (screen.phase == ITEM_SCREEN::kItemList) DebugItemGetDraw();
    DrawHand();
    if (fades) {
        // The world's picture covers what comes and goes.
        const int alpha = screen.phase == ITEM_SCREEN::kEntering ? 128 - 8 * screen.frame : 64 + 5 * screen.frame;
        // Entering goes from 128 down to 0 in 16 frames; leaving starts at 64 and reaches 128 at
        // frame 13. The clamp holds the value there if the phase lasts longer.
        FrameImageDraw(64, std::clamp(alpha, 0, 128));
        return;
    }
    if (screen.phase == ITEM_SCREEN::kQuestion) DrawQuestion();
}
