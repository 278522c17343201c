/*
 * Trades fishing points for the things in a fixed table of offers. InitFishingExchange copies the
 * saved points into the counter, and FishingExchangeLoop then handles the keys and draws, once a
 * frame, until the list has closed. Choose leads to a question or a notice, and from there Ask or
 * the next key leads back to the list. Trade gives the thing to the party at once, while the
 * points are changed only in the counter and saved at the close.
 */
#include "screens/shops/fishing_counter.h"

#include <algorithm>

#include "core/development.h"
#include "core/gamepad.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/rare_fish.h"
#include "party/save_data.h"
#include "party/weapon_values.h"
#include "screens/shops/fish_list_local.h"

using enum Item::Number;

namespace {

struct FishOffer {
    int16_t item;
    int16_t cost;
};
// Small things, fittings, a tool for each member; the knife for who has caught a rare fish comes last.
constexpr FishOffer kOffers[] = {
    {SorrelTea, 5},     {BottledLight, 5}, {WashSoap, 5},        {QuinceBalm, 15},     {Woodworm, 50},
    {Moth, 50},         {DryDay, 50},      {ChiselTip, 50},      {Slug, 50},           {Awl, 50},
    {CutString, 50},    {Rust, 50},        {HingeOil, 50},       {HairlineCrack, 50},  {FirstHour, 100},
    {SecondHour, 100},  {ThirdHour, 100},  {FourthHour, 100},    {FifthHour, 100},     {SixthHour, 100},
    {SeventhHour, 100}, {EighthHour, 100}, {NinthHour, 100},     {TenthHour, 100},     {EleventhHour, 100},
    {TwelfthHour, 100}, {RyeSickle, 1100}, {BradBellows, 1400},  {PavingBeetle, 1800}, {MarketBell, 1300},
    {LockHook, 1400},   {BreadOven, 1500}, {ScalingKnife, 2500},
};
// Indices into kOffers: 0 to 25 are there for everybody, 26 to 31 appear one by one with the size
// of the party, and 32 is the knife. An offer added in front of them moves both numbers.
constexpr int kFirstMemberOffer = 26, kKnifeOffer = 32;
constexpr int kMostPoints = 9999;

enum Message {
    kAsk = 202,
    kFullBag,
    kNoWeaponRoom,
    kNoAttachmentRoom,
    kFewPoints = 217,
    // The number of digits is added to it: 850 points have three, which gives message 208. 205
    // itself is kNoAttachmentRoom.
    kPointsOfDigits = 205,
    // Added to an item's own message number to get its help text.
    kHelp = 500
};
constexpr int kSoundTraded = 154;

struct FishCounter : FISH_LIST {
    int points = 0;
    int notice = 0;
    bool refuses = true;  // the answer under the cursor

    bool HasKnife() const { return AlreadyGetVostelWeapon() == kWeaponWaits; }
    const FishOffer& Offer(int line) const { return kOffers[HasKnife() && line == last ? kKnifeOffer : line]; }
};
constinit FishCounter counter;

}  // namespace

void InitFishingExchange(std::span<const int> blocks) {
    // Open resets only the FISH_LIST part, so points, notice and refuses are cleared here.
    counter = FishCounter();
    counter.Open("fishmenu.pac", blocks[0]);
    counter.points = std::clamp(SaveData->fishingPoint, 0, kMostPoints);
}

static void CountLines() {
    const int party = std::max<int>(SaveData->GetDngStatus()->partySize, 1);
    // A party of one without the knife gives 26, a party of six with it 32. A party above six
    // would run into the knife's index and past the table.
    counter.last = kFirstMemberOffer - 1 + party + counter.HasKnife();
    // The list can get shorter when the knife goes, so cursor and top are pulled back. With last
    // going from 28 to 27, top may be 23 at most.
    counter.cursor = std::min(counter.cursor, counter.last);
    counter.top = std::min(counter.top, counter.last - FISH_LIST::kLines + 1);
}

// The message that says why there is no room; 0: there is.
static int NoRoomFor(int item) {
    const CDngStatusData& party = *SaveData->GetDngStatus();
    if (party.CheckWeaponRot(item) >= CDngStatusData::kOrdinaryWeapons) return kNoWeaponRoom;
    // CheckItemGet's result is the index, so it must stay within 0 to 2.
    static constexpr int kReasons[] = {0, kFullBag, kNoAttachmentRoom};
    return kReasons[party.CheckItemGet(item)];
}

static void Choose() {
    counter.MoveCursor();
    if (DebugMode && GamePad.On2(kPadCross)) counter.points = std::min(counter.points + 1, kMostPoints);
    if (DebugMode && GamePad.On2(kPadCircle)) counter.points = std::max(counter.points - 1, 0);
    const FishOffer& offer = counter.Offer(counter.cursor);
    ShowMenuMes(CommonMenuMes2, GetCommonItemDataMsg(offer.item) + kHelp, {}, 0, GetWeaponPower(offer.item));
    if (GamePad.Down(kPadCross)) {
        // Points are looked at before room: with 40 points, an offer of 50 gives kFewPoints even
        // when the bag is full.
        counter.notice = counter.points < offer.cost ? kFewPoints : NoRoomFor(offer.item);
        // Each question starts on the refusing answer, so a second press of Cross without moving
        // buys nothing.
        counter.refuses = true;
        counter.state = counter.notice ? FISH_LIST::kTells : FISH_LIST::kAsks;
        // The hand begins beside the lower answer, which is at 290, and doesn't travel there from
        // the list.
        if (!counter.notice) counter.handY = 294;
        ComMenuSePlay(counter.notice ? kSoundCancel : kSoundDecide);
    } else if (GamePad.Down(kPadCircle)) {
        counter.state = FISH_LIST::kCloses;
        counter.frame = 0;
        ComMenuSePlay(kSoundCancel);
    }
}

static void Trade(const FishOffer& offer) {
    ComMenuSePlay(kSoundTraded);
    SaveData->GetDngStatus()->GetItem(offer.item, 0);
    counter.points = std::max(counter.points - offer.cost, 0);
    if (offer.item != ScalingKnife) return;
    SetAlreadyGetVostelWeapon(1);
    ClearFishVostelTirevunNum();
    // ShowLines still runs in this frame. If last kept its old value once the knife is gone, the
    // last line would show the offer at that plain index.
    CountLines();
}

static int LineOfHand() { return FISH_LIST::kBoardY + 20 + FISH_LIST::kPitch * (counter.cursor - counter.top); }

static void Ask() {
    // Read before the keys: after the knife is traded the cursor may be on another offer, but the
    // message below still names this one.
    const FishOffer offer = counter.Offer(counter.cursor);
    // There are only two answers, so up and down do the same.
    if (GamePad.Down(kPadUp | kPadDown)) {
        counter.refuses = !counter.refuses;
        ComMenuSePlay(kSoundCursor);
    }
    if (GamePad.Down(kPadCross)) {
        if (counter.refuses || counter.points < offer.cost) {
            ComMenuSePlay(kSoundCancel);
        } else {
            Trade(offer);
        }
        // Worked out after Trade, which may have moved cursor and top.
        counter.handY = LineOfHand();
        counter.state = FISH_LIST::kChooses;
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        counter.state = FISH_LIST::kChooses;
    }
    ShowMenuMes(CommonMenuMes1, kAsk, {GetCommonItemDataSystemMsg(offer.item)}, offer.cost);
}

static void ShowLines() {
    int names[FISH_LIST::kLines];
    for (int i = 0; i < FISH_LIST::kLines; i++) {
        names[i] = GetCommonItemDataSystemMsg(counter.Offer(counter.top + i).item);
    }
    counter.ShowNames(names);
}

// 1: it has closed.
static int FishingExchangeKey() {
    // Before CountLines, so that a change to HasKnife counts in this same frame.
    if (DebugMode && GamePad.Down2(kPadTriangle)) CatchRareFish();
    // Needed in every frame before anything else reads the list. Open leaves last at 0, and
    // DrawBoard divides by it; from here on it is at least 26.
    CountLines();
    switch (counter.state) {
        case FISH_LIST::kOpens:
            counter.Load("fishing.img", "fishbrd");
            counter.frame++;
            if (counter.HasOpened()) counter.state = FISH_LIST::kChooses;
            break;
        case FISH_LIST::kCloses: counter.frame++; return counter.HasClosed();
        case FISH_LIST::kChooses: Choose(); break;
        case FISH_LIST::kAsks: Ask(); break;
        case FISH_LIST::kTells:
            ShowMenuMes(CommonMenuMes1, counter.notice);
            if (!GamePad.Down(kPadCross | kPadCircle)) break;
            ComMenuSePlay(kSoundCancel);
            counter.state = FISH_LIST::kChooses;
            break;
        default: break;
    }
    if (counter.loaded) ShowLines();
    return 0;
}

// --- Drawing

static void DrawBoard(int alpha) {
    const int x = FISH_LIST::kBoardX, y = FISH_LIST::kBoardY;
    DrawMenu2DSprite(counter.board, {x, y, 352, 208}, {0, 0, 352, 208}, alpha);
    // The thumb's place and height both follow from last. With last 26 and top 22 it begins 106
    // further down, and 630 / 26 - 8 is 16, which DrawThumb's two ends bring to 24.
    const int thumb = y + 40 + 126 * counter.top / counter.last;
    counter.DrawThumb(x + 324, thumb, 240, 630 / counter.last - 8, alpha);
    for (int i = 0; i < FISH_LIST::kLines; i++) {
        const FishOffer& offer = counter.Offer(counter.top + i);
        const int lineY = y + 20 + FISH_LIST::kPitch * i;
        DrawIconParts(offer.item, x + 22, lineY, y, y + 206, alpha, 0);
        DrawMenu2DSprite(counter.board, {x + 282, lineY + 8, 32, 20}, {480, 236, 32, 20}, alpha);
        DrawMenuNumber(offer.cost, x + 284, lineY + 6, counter.board, {320, 234, 16, 22}, 0, alpha);
        // Read by AtoraNameMes when it is drawn, so DrawBoard has to run before it.
        AtoraNameMes.linePosition[i] = {x + 58, lineY + 4};
    }
}

static void DrawQuestion() {
    // Darkens the finished list; the answers and the message are drawn afterwards and stand out
    // from it.
    AllFadeForMenu(64);
    MenuTextureReload(counter.block);
    if (counter.state == FISH_LIST::kAsks) {
        DrawMenu2DSprite(counter.board, {272, 258, 96, 31}, {416, 0, 96, 32}, 128);
        DrawMenu2DSprite(counter.board, {272, 290, 96, 31}, {416, 32, 96, 32}, 128);
    }
    CommonMenuMes1.anchor = 5;
    CommonMenuMes1.frameOn = true;
    DrawMenuClsMes(&CommonMenuMes1, 220, 140);
}

static void FishingExchangeDraw() {
    setbilinear(0);
    counter.DrawBehind();
    StepCursorVibe();
    // Until the files are there only the darkened background shows. The filter is switched on
    // again on this way out too.
    if (!counter.loaded) return setbilinear(1);
    const int alpha = counter.Alpha();
    counter.DrawTitle(240, alpha);
    DrawBoard(alpha);

    DrawMenuHelp(alpha);
    AtoraNameMes.alpha = CommonMenuMes3.alpha = alpha;
    AtoraNameMes.Step();
    AtoraNameMes.DrawMesWin();
    CommonMenuMes3.showZero = true;
    ShowMenuMes(CommonMenuMes3, kPointsOfDigits + GetNumberKeta(counter.points), {}, counter.points);
    CommonMenuMes3.frameOn = true;
    DrawMenuClsMes(&CommonMenuMes3, 70, 320);

    const bool asks = counter.state == FISH_LIST::kAsks;
    if (asks || counter.state == FISH_LIST::kTells) DrawQuestion();
    if (counter.state != FISH_LIST::kTells) {
        // The agreeing answer is at 258 and the refusing one at 290, as refuses counts as 0 or 1.
        // A notice has no answers and so no hand.
        counter.DrawHand(asks ? 242 : FISH_LIST::kBoardX - 6, asks ? 258 + 32 * counter.refuses : LineOfHand());
    }
    setbilinear(1);
}

int FishingExchangeLoop() {
    const int closed = FishingExchangeKey();
    FishingExchangeDraw();
    if (!closed) return 0;
    // CommonMenuMes1 is shared, and DrawQuestion has set its anchor to 5.
    CommonMenuMes1.anchor = -1;
    // Trade lowers only counter.points, so this is where the spending reaches the save data.
    SaveData->SetFishingPoint(counter.points);
    counter.Close();
    return 1;
}
