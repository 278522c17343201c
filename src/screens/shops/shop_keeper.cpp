// Who stands in the shop: a person of the town, who greets, explains why something won't do, and says goodbye.

#include <algorithm>
#include <cstdio>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "party/item_tables.h"
#include "party/prices.h"
#include "screens/shops/shop_local.h"
#include "screens/weapons/weapon_models.h"

namespace {

// Below the shelf, from the shoulders up.
constexpr Vector kPlace{-8.1f, -14.1f, 1, 1};
constexpr float kScale = 0.5f;
constexpr int kDrawDelay = 4;  // frames until the model has settled

enum KeeperMotion { kStandsStill = 0, kSpeaks = 3 };

// A keeper goes from kAbsent to kComes when the reading starts, and to kStands once the model is
// there. If that fails they go back to kAbsent, and the drawing and talking functions return at
// once.
struct ShopKeeper {
    enum Stage { kAbsent, kComes, kStands };

    Stage stage = kAbsent;
    int block = 0;
    bool talks = false;
    int message = -1;  // that the balloon shows
    int idle = 0;      // frames without any input
    int drawDelay = 0;
    CMenuPack pack;
};
constinit ShopKeeper keeper;
// Holds the model's data. It stays outside ShopKeeper, so resetting the keeper doesn't touch it;
// CloseKeeper() clears it by itself.
constinit CDataAlloc2 keeperModels;

const char* FileOfKeeper() { return ShopMenu.sells ? KeeperOfShop(ShopMenu.number) : KeeperOfStorage(ShopMenu.number); }

}  // namespace

// Only starts the reading. StepKeeper() picks up the result while the shop browses, so the shop
// can be used in the meantime.
void OpenKeeper(Bytes buffer, int block) {
    keeper = ShopKeeper();
    keeper.block = block;
    keeper.stage = ShopKeeper::kComes;
    char path[64];
    std::snprintf(path, sizeof path, "commenu/shopchara/%sa.pac", FileOfKeeper());
    keeper.pack.Start(buffer);
    keeper.pack.AddPath(path);
}

// A shop without a keeper is open all the same, and nobody says anything.
void StepKeeper() {
    if (keeper.stage != ShopKeeper::kComes || !keeper.pack.Arrived()) return;
    const Bytes pack = keeper.pack.Whole(0);
    // Set before the checks, so that each early return below leaves the shop without a keeper, and
    // the reading isn't tried again.
    keeper.stage = ShopKeeper::kAbsent;
    if (pack.empty()) {
        std::printf("load is failed\n");
        return;
    }

    char pictures[32];
    const char* name = FileOfKeeper();
    // The letter after the name depends on its first one: a name such as c05 gives c05c01.img, a
    // name such as p05 gives p05a01.img.
    std::snprintf(pictures, sizeof pictures, "%s%s01.img", name, name[0] == 'c' ? "c" : "a");
    EnterMenuTextures(keeper.block, {keeper.pack.File(pictures)});
    keeperModels.SetStorage(keeper.pack.Rest());
    MenuCharaFrame.Initialize();
    MenuCharaFrame.LoadPackData(pack, "info.cfg", keeperModels, keeperModels);
    if (MenuCharaFrame.model == nullptr) {
        std::printf("Frame is NULL\n");
        return;
    }

    MenuCharaFrame.SetPosition(kPlace.x, kPlace.y, kPlace.z);
    MenuCharaFrame.SetScale(kScale, kScale, kScale);
    MenuCharaFrame.FootSoundEnable(0);
    // Already the motion for the greeting, so DrawKeeperTalk() finds nothing to change and doesn't
    // restart it.
    MenuCharaFrame.motionNo = kSpeaks;
    keeper.stage = ShopKeeper::kStands;
    // Moves the shop out of browsing; RunShop() looks at the state again right after this call.
    SetShopState(kShopGreets);
}

void KeeperTalks(bool talks) {
    keeper.talks = talks;
    keeper.idle = 0;
    // Forgets the last message, so the balloon is built afresh even if the same words come again.
    if (talks) keeper.message = -1;
}

void CloseKeeper() {
    // The model is let go before the memory it was loaded into is cleared.
    if (keeper.stage == ShopKeeper::kStands) MenuCharaFrame.Initialize();
    keeperModels.Clear();
    keeper = ShopKeeper();
}

// --- drawing

static void TurnToPlayer() {
    static constexpr float kTurn = 0.1f;
    Vector eye;
    MenuCamera.GetPos(eye);
    const Vector& position = MenuCharaFrame.GetPosition();
    const Vector& rotation = MenuCharaFrame.GetRotation();
    // Only the turn about the upright axis changes; x and z are handed back as they were.
    const float heading = LevelHeading(position, eye);
    MenuCharaFrame.SetRotation(rotation.x, AngleInterpolate(rotation.y, heading, kTurn, 0), rotation.z);
}

static void DrawKeeperModel() {
    // The camera is set before TurnToPlayer(), which reads its position to know where to look.
    MenuCamera.SetPos(0, 0, 30);
    MenuCamera.SetRef(0, 0, -30);
    MenuWorldTrans(&MenuCamera);
    TurnToPlayer();
    MenuCharaFrame.Step();
    // The model is stepped without being drawn for the first 4 frames and appears in the fifth.
    // DrawKeeperTalk() holds back the balloon by the same count.
    if (keeper.drawDelay < kDrawDelay) {
        keeper.drawDelay++;
    } else {
        MenuCharaFrame.Draw();
    }
}

void DrawKeeper() {
    if (keeper.stage != ShopKeeper::kStands) return;
    MenuTextureReload(keeper.block);
    MenuPolygonDraw(128, DrawKeeperModel);
}

// --- talking

// A hundred numbers for each shop, by what there is to say.
static int MessageNow() {
    // Storages count from 2000 and item shops from 4000. In item shop 3, kShopNoMoney gives 4000 +
    // 300 + 52 = 4352, and if that text doesn't exist, 4052 from shop 0. Over the bin of storage 2
    // it is 2000 + 200 + 40 = 2240.
    static constexpr int kFirst = 2000, kItemShops = 2000, kOfShop = 100;
    static constexpr struct {
        int state, offset;
    } kOffsets[] = {
        {kShopGreets, 0},          {kShopCantBuyThat, 54}, {kShopInHand, 53},       {kShopTradeIsOpen, 65},
        {kShopCantStoreThat, 50},  {kShopStorageFull, 58}, {kShopNotTheirRows, 57}, {kShopBagTooSmall, 55},
        {kShopNoRoom, 55},         {kShopTraded, 75},      {kShopNoMoney, 52},      {kShopTooMuchMoney, 56},
        {kShopNothingToTrade, 51}, {kShopAsksIfDone, 90},  {kShopSaysGoodbye, 91},
    };
    const SHOP_MENU& shop = ShopMenu;
    // Stays 0 for a state that isn't in the table, which gives the same text as the greeting.
    int offset = 0;
    if (shop.state == kShopBrowses) {
        const bool inBin = shop.side == SHOP_MENU::kBoard && shop.board.zone == PERSONAL_BOARD::kBin;
        offset = inBin ? 40 : shop.side == SHOP_MENU::kShelf ? 20 : shop.side == SHOP_MENU::kBoard ? 30 : 60;
    } else if (shop.state == kShopAsksTrade) {
        // 70, 71 or 72, by the direction of the trade.
        offset = WhatIsTraded();
    } else {
        const auto* found = std::ranges::find(kOffsets, shop.state, [](const auto& row) { return row.state; });
        if (found != std::end(kOffsets)) offset = found->offset;
    }
    const int message = kFirst + (shop.sells ? kItemShops : 0) + kOfShop * shop.number + offset;
    // Keepers who haven't found words of their own speak like the first of their kind.
    return CommonMenuMes3.GetTextLineDataTop(message) ? message : message - kOfShop * shop.number;
}

// The sign to go on stands still while only a key ends what is said.
static bool WaitsForKey() {
    // The ranges rely on the order of ShopState, so a state added to it may fall into one of them.
    const int state = ShopMenu.state;
    return state == kShopGreets || (state >= kShopTradeIsOpen && state <= kShopNoRoom) ||
           (state >= kShopTraded && state != kShopAsksIfDone);
}

static void PlaceBalloon() {
    const Vector& position = MenuCharaFrame.GetPosition();
    // The face's height is in the model's own measure and has to be scaled like the model.
    const float head = MenuCharaFrame.FaceHeight() * MenuCharaFrame.GetScale().y;
    ScreenPoint point;
    // Without a point on the screen the balloon keeps its last place.
    if (!MGRotTransPers2D(point, {position.x + 2, position.y + head, position.z, 1}, 0)) return;
    CommonMenuMes3.anchor = 8;
    CommonMenuMes3.AutoSet(MesPoint{point.x, point.y}, MesPoint{point.x, point.y});
}

void DrawKeeperTalk() {
    static constexpr int kPatience = 320;  // frames, then they say again what to do
    if (keeper.stage != ShopKeeper::kStands) return;
    const bool browses = ShopMenu.state == kShopBrowses;
    // Any key while browsing silences the keeper and starts the wait again.
    if (keeper.talks && browses && GamePad.AllOn()) KeeperTalks(false);
    if (!keeper.talks) {
        // Counted only while the keeper is silent. After 320 frames without input they give the
        // hint for the side where the cursor is.
        keeper.idle = GamePad.AllOn() ? 0 : keeper.idle + 1;
        if (browses && keeper.idle >= kPatience) KeeperTalks(true);
    }
    const int motion = keeper.talks ? kSpeaks : kStandsStill;
    // Restarted on a change only; doing so each frame would hold the motion at its start.
    if (motion != MenuCharaFrame.motionNo) {
        MenuCharaFrame.motionNo = motion;
        MenuCharaFrame.motionFlags |= kMotionRestart;
    }
    if (!keeper.talks || keeper.drawDelay < kDrawDelay) return;

    const int message = MessageNow();
    // The window is built only when the words change, for instance when the cursor goes from shelf
    // to board while the keeper talks.
    if (message != keeper.message) {
        static constexpr int kMemberNames = 50;
        keeper.message = message;
        // The name has to be in its slot before MakeMesWin() builds the text.
        CommonMenuMes3.systemSlot[0] = kMemberNames + WhoIsWeaponEquip(ShopMenu.board.hand.number);
        CommonMenuMes3.openMessage = -1;
        CommonMenuMes3.MakeMesWin(message);
    }
    // Placed in every frame, as the head moves with the motion.
    PlaceBalloon();
    CommonMenuMes3.cursorAlways = CommonMenuMes3.pageCursorOn = WaitsForKey();
    CommonMenuMes3.Step();
    CommonMenuMes3.DrawMesWin();
    setbilinear(0);
}
