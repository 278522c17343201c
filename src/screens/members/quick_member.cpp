/*
 * Lets the player change the member without the in-game menu, on a smaller wheel that holds only
 * the party. StartQuickChange sets up the wheel and opens the pack with pictures and texts;
 * CharaChangeLoop then has to be called each frame until it returns something other than 0. It
 * takes keys only once the pack has arrived. When an item is needed, a question comes before the
 * wheel, and the item is spent only with an actual change.
 */
#include "screens/members/quick_member.h"

#include <algorithm>
#include <cstdio>

#include "actors/dungeon_hero.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_numbers.h"
#include "party/melting_items.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "screens/members/face_wheel.h"
#include "screens/members/member_models.h"
#include "screens/members/member_screen.h"

namespace {

struct MemberRing : FaceWheel {
    // The order counts: the drawing compares states, taking those up to kTurning as the open wheel
    // and those from kLoadsModels on as loading.
    enum State { kChoosing, kTurning, kAsksForItem, kRefuses, kLoadsModels, kLoadsRest };
    // The texts of the refusals follow in this order: kOneAlone shows message 4, kStoveIsOpen
    // message 5.
    enum Refusal { kNone, kOneAlone, kStoveIsOpen };

    State state = kChoosing;
    int answer = 0;
    float handY = 0;  // beside the answers
    Refusal refusal = kNone;
    bool needsItem = false;  // dew powder
    int block = 0;
    int centre[2] = {};
    CMenuPack pack;
    bool ready = false;
};
constinit MemberRing ring;

void GoTo(MemberRing::State state) {
    ring.state = state;
    ring.frame = 0;
}

MemberRing::Refusal FindRefusal() {
    // A zone that is also a valid member number means that no change is possible here. This is
    // tested before the stove, so it wins when both hold.
    if (Within(UserStatus->zone, kMembers)) return MemberRing::kOneAlone;
    if (!StoveIsOpen(UserStatus->member)) return MemberRing::kNone;
    std::printf(" not change area \n");
    return MemberRing::kStoveIsOpen;
}

}  // namespace

void StartQuickChange(Bytes buffer, int block, const int (&centre)[2], int itemMode) {
    ring = MemberRing();
    ring.block = block;
    std::ranges::copy(centre, ring.centre);
    EnterMenuTextures(block, {});
    ring.pack.Open("quickchr.pac", buffer);
    if (!UserStatus) return;
    ring.radius = 60;
    ring.front = std::max<int>(UserStatus->member, 0);
    // At least 1, because the wheel divides by the number of places. As only the party has places,
    // no choice has to ask whether a member has joined.
    ring.places = std::max<int>(UserStatus->partySize, 1);
    ring.needsItem = itemMode != 0;
    ring.refusal = FindRefusal();
    ItemVolumeStep.CheckItemVolume();
    if (ring.needsItem) ring.state = MemberRing::kAsksForItem;
    // When a change would be refused anyway, the cursor starts on the second answer, the one that
    // closes.
    ring.answer = ring.refusal != MemberRing::kNone;
    MenuPadOn();
    CursorVibeCnt = 0;
}

// --- keys

static int Choose() {
    if (GamePad.Down(kPadCross)) {
        const int member = ring.front;
        // The wheel can be turned even when a change isn't possible; the refusal comes only with
        // the choice.
        if (ring.refusal) {
            ComMenuSePlay(kSoundCancel);
            GoTo(MemberRing::kRefuses);
        } else if (UserStatus->life[member] <= 0 || (UserStatus->statusError[member] & kErrorDown)) {
            ComMenuSePlay(kSoundCancel);
        } else if (member == UserStatus->member) {
            ComMenuSePlay(kSoundDecide);
        } else {
            ComMenuSePlay(kSoundDecide);
            // Here reading starts only with the choice, not with each turn, so whatever else is
            // still being read is dropped first.
            if (ReadBGSync()) BreakReadBG();
            CharaChangeInitToGL(ring.pack.Rest(), member);
            UserStatus->member = static_cast<int8_t>(member);
            // Only now is the item used up: looking at the wheel and leaving it again costs
            // nothing.
            if (ring.needsItem) UserStatus->LostItem(ThingFor(ThingRole::calls_next));
            ring.needsItem = false;
            GoTo(MemberRing::kLoadsModels);
        }
        return 0;
    }
    if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        // The wheel may be left only if the present member lives and no item is due. Otherwise the
        // player comes to the question, whose second answer is the way out.
        if (UserStatus->life[UserStatus->member] > 0 && !ring.needsItem) return 1;
        ring.answer = 0;
        GoTo(MemberRing::kAsksForItem);
        return 0;
    }
    const int turn = GamePad.Down(kPadUp | kPadRight) ? 1 : GamePad.Down(kPadDown | kPadLeft) ? -1 : 0;
    if (turn == 0 || ring.places < 2) return 0;
    ring.Turn(turn);
    // ring.Turn has already set the frame to 0, so the state alone is enough.
    ring.state = MemberRing::kTurning;
    ComMenuSePlay(kSoundCursor);
    return 0;
}

static int AskForItem() {
    if (GamePad.Down(kPadUp | kPadDown)) {
        ring.answer = !ring.answer;
        ComMenuSePlay(kSoundCursor);
    }
    if (DebugMode && GamePad.Down2(kPadCross)) UserStatus->GetItem(ThingFor(ThingRole::calls_next), 0);
    if (GamePad.Down(kPadCross)) {
        // Closes everything without a change; the caller can tell this 2 from the 1 of a wheel
        // that was closed.
        if (ring.answer == 1) {
            ComMenuSePlay(kSoundDecide);
            return 2;
        }
        // A refusal comes before the count of the item. Both the refusal and a missing item end
        // with the cancel sound below, but without the item the question just stays.
        if (ring.refusal) {
            GoTo(MemberRing::kRefuses);
        } else if (GetNowItemNum(ThingFor(ThingRole::calls_next), &UserStatus->pack) > 0) {
            ComMenuSePlay(kSoundDecide);
            GoTo(MemberRing::kChoosing);
            return 0;
        }
        ComMenuSePlay(kSoundCancel);
    } else if (GamePad.Down(kPadCircle)) {
        // The question can't be left with this key; it only makes a sound.
        ComMenuSePlay(kSoundCancel);
    }
    return 0;
}

static int Keys() {
    constexpr int kFewestFrames = 17;
    ring.frame++;
    switch (ring.state) {
        case MemberRing::kChoosing: return Choose();
        case MemberRing::kTurning:
            if (ring.frame > ring.kTurnFrames) GoTo(MemberRing::kChoosing);
            return 0;
        case MemberRing::kAsksForItem: return AskForItem();
        case MemberRing::kRefuses:
            if (GamePad.Down(kPadCross | kPadCircle)) {
                ComMenuSePlay(kSoundCancel);
                // Back to where the refusal came from: the question while the item is still due,
                // otherwise the wheel.
                GoTo(ring.needsItem ? MemberRing::kAsksForItem : MemberRing::kChoosing);
            }
            return 0;
        case MemberRing::kLoadsModels:
            // Even if the files are there at once, the faces get 17 frames to fly apart.
            if (ReadBGSync() || ring.frame < kFewestFrames) return 0;
            BtMenuLoadChara();
            StartReadBG();
            CharaChangeInitToGL2();
            // The frame count isn't reset, so the flight goes on without a jump and the 17 frames
            // aren't waited for again.
            ring.state = MemberRing::kLoadsRest;
            return 0;
        default:
            // Only kLoadsRest comes here: the voice has to be read before the change can end.
            if (ReadBGSync() || ring.frame < kFewestFrames) return 0;
            BtMenuLoad2();
            LockOffTargte();
            InitReadBG();
            return 1;
    }
}

// --- drawing

static void DrawFaces() {
    constexpr int kFace = 106, kSize = 56;
    const bool loads = ring.state >= MemberRing::kLoadsModels;
    const auto movement = loads                                ? FaceWheel::kFliesApart
                          : ring.state == MemberRing::kTurning ? FaceWheel::kTurns
                                                               : FaceWheel::kRests;
    // While loading, the faces fade by 4 a frame and are gone at frame 32.
    const int alpha = loads ? std::max(128 - 4 * ring.frame, 0) : 128;
    for (int place = ring.places - 1; place >= 0; place--) {
        const int member = ring.MemberAt(place);
        const FaceWheel::Offset offset = ring.PlaceOf(place, movement);
        const int x = ring.centre[0] + offset.x - kSize / 2;
        const int y = ring.centre[1] + offset.y - kSize / 2;
        // A member without life is drawn darker, not more transparent, and keeps his place on the
        // wheel.
        const int level = UserStatus->life[member] > 0 ? 128 : 56;
        // The faces lie three to a row in the texture: member 4 is in column 1 of row 1, at 106,
        // 106.
        DrawMenu2DSprite(MenuCharaFace, {x, y, kSize, kSize}, {member % 3 * kFace, member / 3 * kFace, kFace, kFace},
                         level, level, level, alpha);
    }
    if (ring.state > MemberRing::kTurning) return;
    // The first place is 60 left of the centre, and half a face more gives its left edge, 88 from
    // the centre.
    const int x = ring.centre[0] - static_cast<int>(ring.radius) - kSize / 2, y = ring.centre[1] - kSize / 2;
    DrawMenuWaku(static_cast<float>(x - 4), static_cast<float>(y - 4), kSize - 8, kSize - 8, 0, StayTex, 128);
    DrawMenuObjectVibe(x - 30, y + 20, 1, kHandPoints);
}

static void DrawTexts() {
    constexpr int kAsks = 1, kAsksInVain = 2, kButtons = 3, kFirstRefusal = 4;
    if (ring.state == MemberRing::kAsksForItem || ring.state == MemberRing::kRefuses) {
        const bool asks = ring.state == MemberRing::kAsksForItem;
        // A refusal known from the start already changes the question; its reason is shown only
        // after the player has tried.
        ShowMenuMes(CommonMenuMes3, !asks ? kFirstRefusal + ring.refusal - 1 : ring.refusal ? kAsksInVain : kAsks);
        AllFadeForMenu(40);
        MenuHelpWinDraw2(146, 150, 300, asks ? 114 : 6, 128, 0, 0, StayTex);
        CommonMenuMes3.lines = asks ? 2 : 1;
        DrawMenuClsMes(&CommonMenuMes3, 172, 164);
        if (!asks) return;
        MenuTextureReload(ring.block);
        DrawDngYesNoDialog(276, 236, 128);
        DrawYesNoHand(276, 236, ring.answer, ring.handY);
    } else if (ring.state <= MemberRing::kTurning) {
        ShowMenuMes(CommonMenuMes1, kButtons);
        GetMenuCommonPutXY(&CommonMenuMes1, 320);
        DrawMenuClsMes(&CommonMenuMes1, CommonMenuMes1.text.x, 396);
    }
}

int CharaChangeLoop() {
    ReadBG();
    // Done once, in the first frame in which the whole pack is there. Until then only the
    // background is drawn, and no key counts.
    if (!ring.ready && ring.pack.Arrived()) {
        EnterMenuTextures(ring.block, {ring.pack.File("quickchr.img")});
        InitMenuMesSet(kMesMainMenu, ring.pack.File("qchr.mes"));
        CommonMenuMes3.Preset(1);
        ring.ready = true;
    }
    const int result = ring.ready ? Keys() : 0;
    setbilinear(0);
    FrameImageDraw(96, 128);
    if (ring.ready) {
        MenuTextureReload(ring.block);
        DrawFaces();
        DrawTexts();
        StepCursorVibe();
    }
    setbilinear(1);
    ItemVolumeStep.LoopStep(60);
    // Looked at only after drawing, so the frame in which the wheel closes is still complete. What
    // was set up for the wheel is undone just once, on the way out.
    if (!result) return 0;
    ItemVolumeStep.CheckItemVolume();
    MenuPadOff();
    EnterMenuTextures(ring.block, {});
    return result;
}
