/*
 * Runs the wheel of faces as a small state machine: BattleMenuCharaKey counts frames and moves
 * from state to state, and DrawCharaSelect derives positions and brightness from the same state
 * and frame. In the dungeon a turn already starts to read the files of whoever comes to the front,
 * so a choice only has to wait for the rest. The change then takes two stages, first models and
 * then voice, before the menu closes. InitMenuChara must come first, as it resets the wheel and
 * hands it the buffer for the files.
 */
#include "screens/members/member_screen.h"
#include "screens/members/face_wheel.h"
#include "screens/members/member_models.h"

#include <algorithm>
#include <cstdlib>

#include "actors/dungeon_hero.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/names.h"
#include "party/possessions.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_screen.h"

namespace {

constexpr int kTurnFrames = FaceWheel::kTurnFrames;

struct MemberWheel : FaceWheel {
    enum State { kChoosing, kEntering, kLeaving, kTurning, kLoadsModels, kLoadsRest };

    State state = kEntering;
    Bytes buffer;
};
constinit MemberWheel wheel;

// Members join in the order of their numbers: with a party of 3, members 0 to 2 are there.
bool HasJoined(int member) { return member < InGameMenu.status->partySize; }

void SayWhoIsInFront() {
    constexpr int kFirstMember = 30, kNobodyYet = 39;
    ShowMenuMes(CommonMenuMes2, HasJoined(wheel.front) ? kFirstMember + wheel.front : kNobodyYet);
}

void GoTo(MemberWheel::State state) {
    wheel.state = state;
    wheel.frame = 0;
}

}  // namespace

void InitMenuChara(Bytes buffer) {
    // A fresh wheel starts in kEntering at frame 0, with a place for each possible member, whether
    // he has joined or not.
    wheel = MemberWheel();
    wheel.buffer = buffer;
    wheel.radius = 118;
    // A negative member number would give the wheel no valid front, so it counts as 0.
    wheel.front = std::max<int>(InGameMenu.status->member, 0);
    SayWhoIsInFront();
    CommonMenuMes1.MakeMesWin(-1);
    CommonMenuMes3.Preset(4);
    CommonMenuMes3.lines = 1;
}

bool StoveIsOpen(int member) {
    constexpr int kStoker = 5, kFires = 10;
    return member == kStoker && BtActStatus.actionState == kFires;
}

// True from the choice until the menu closes. In that time the status already names the new
// member, though his models may not be built yet.
int MemberIsChanging() { return wheel.state == MemberWheel::kLoadsModels || wheel.state == MemberWheel::kLoadsRest; }

// --- keys

static void Turn(int direction) {
    CommonMenuMes1.MakeMesWin(-1);
    // This changes wheel.front at once, so everything below is about the member who is coming to
    // the front, not the one who leaves it.
    wheel.Turn(direction);
    wheel.state = MemberWheel::kTurning;
    ComMenuSePlay(kSoundCursor);
    // So that a change comes quickly.
    if (InGameMenu.host != kMenuInDungeon || !HasJoined(wheel.front)) return;
    // Files of the member passed before may still be on their way into the same buffer, so that
    // reading is broken off first.
    BreakReadBG();
    CharaChangeInitToGL(wheel.buffer, wheel.front);
}

static void ChooseMember() {
    constexpr int kNotNow = 417;
    CDngStatusData& status = *InGameMenu.status;
    const int member = wheel.front;
    if (InGameMenu.host != kMenuInDungeon) return ComMenuSePlay(kSoundCancel);
    if (StoveIsOpen(status.member)) {
        ShowMenuMes(CommonMenuMes1, kNotNow);
        return ComMenuSePlay(kSoundCancel);
    }
    // Whoever hasn't joined, has no life left or is down can't take over.
    if (!HasJoined(member) || status.life[member] <= 0 || (status.statusError[member] & kErrorDown)) {
        return ComMenuSePlay(kSoundCancel);
    }
    // He leads already: the key does nothing, not even a sound.
    if (member == status.member) return;
    // No reading is started here, as Turn did that when this member came to the front. From here
    // on only the key function's loading states carry the change on.
    status.member = static_cast<int8_t>(member);
    ComMenuSePlay(kSoundDecide);
    GoTo(MemberWheel::kLoadsModels);
}

// For development, on the second controller: members join, leave, and can take more.
static void DevelopmentKeys() {
    if (!DebugMode) return;
    CDngStatusData& status = *InGameMenu.status;
    int16_t& mostLife = status.maxLife[wheel.front];
    if (GamePad.On2(kPadR1 | kPadR2) && mostLife < 127) mostLife++;
    if (GamePad.Down2(kPadCross) && status.partySize < kMembers) {
        // The old party size is the number of the one who joins: a party of 2 gets member 2 and
        // then counts 3.
        const int member = status.partySize++;
        status.GetItem(GetDefaultWeaponNo(member) + 1, 0);
        status.equipped[member] = 0;
        EquipDefaultWeapon(member);
        NameDefaultSet(member);
    }
    if (GamePad.Down2(kPadCircle) && status.partySize > 1) status.partySize--;
}

int BattleMenuCharaKey() {
    // Counted before the states are looked at, so a state begun by GoTo sees frame 1 on its first
    // call.
    wheel.frame++;
    switch (wheel.state) {
        case MemberWheel::kEntering:
            // ToFromSelect stands first in the test so that it is called on every frame of the
            // entrance, also while the 20 frames aren't over. Keys are taken only when both are
            // done.
            if (!ToFromSelect(0) || wheel.frame < kTurnFrames) break;
            GoTo(MemberWheel::kChoosing);
            ScreenHasEntered();
            break;
        case MemberWheel::kChoosing:
            if (GamePad.On(kPadUp | kPadRight)) {
                Turn(1);
            } else if (GamePad.On(kPadDown | kPadLeft)) {
                Turn(-1);
            } else if (GamePad.Down(kPadCircle)) {
                ComMenuSePlay(kSoundCancel);
                GoTo(MemberWheel::kLeaving);
                ScreenLeaves();
            } else if (GamePad.Down(kPadCross)) {
                ChooseMember();
            } else {
                DevelopmentKeys();
            }
            break;
        case MemberWheel::kTurning:
            // At frame 20 the faces have reached their places. The wheel rests from frame 21, and
            // only then does the text name the new front.
            if (wheel.frame <= kTurnFrames) break;
            SayWhoIsInFront();
            GoTo(MemberWheel::kChoosing);
            break;
        case MemberWheel::kLeaving:
            if (ToFromSelect(1) && wheel.frame >= kTurnFrames) BackToIcons();
            break;
        case MemberWheel::kLoadsModels:
            // Both must be over: the reading, and the 20 frames in which the faces fly apart.
            // Files that came early still wait for the picture.
            if (ReadBGSync() || wheel.frame <= kTurnFrames) break;
            // The models are built before the voice is asked for, because both use the wheel's
            // buffer.
            BtMenuLoadChara();
            StartReadBG();
            CharaChangeInitToGL2();
            // Set without GoTo, so that the frame count runs on: the faces keep flying outwards
            // instead of jumping back, and the next state has only the voice to wait for.
            wheel.state = MemberWheel::kLoadsRest;
            break;
        case MemberWheel::kLoadsRest:
            if (ReadBGSync() || wheel.frame <= kTurnFrames) break;
            BtMenuLoad2();
            LockOffTargte();
            ExitBattleMenu();
            return 1;
    }
    return 0;
}

// --- drawing

static void DrawBox(int x, int y, int width, int height, int r, int g, int b, int alpha) {
    const auto byte = [](int value) { return static_cast<uint8_t>(value); };
    // Positions are scaled by 16 across but by 8 down, so a bar 4 high becomes 32. A width of 0
    // draws nothing, which leaves an empty bar with just its background.
    if (width > 0) MGFillBox({x * 16, y * 8, width * 16, height * 8}, byte(r), byte(g), byte(b), byte(alpha));
}

// Life, weapon and water as three thin lines.
static void DrawSmallBars(int x, int y, int member, int alpha) {
    constexpr int kLength = 52;
    const CDngStatusData& status = *InGameMenu.status;
    const int slot = status.equipped[member];
    const WEAPON_HAVE* weapon = Within(slot, CDngStatusData::kWeaponSlots) ? &status.weapon[member][slot] : nullptr;
    // Gives the filled part of a bar in whole units from 0 to 52. The largest value counts as at
    // least 1, which avoids a division by zero, and a value above it can't run past the end.
    const auto length = [](float now, float most) {
        return static_cast<int>(kLength * std::clamp(now / std::max(most, 1.0f), 0.0f, 1.0f));
    };
    int line = 0;
    const auto bar = [&](int filled, int r, int g, int b) {
        // Each bar stands 3 further right and 8 further down than the one before, so the order of
        // the calls is the order on the screen.
        const int atX = x + 3 * line, atY = y + 8 * line;
        DrawBox(atX - 3, atY - 1, kLength + 6, 6, 0x14, 0x14, 0x14, alpha);
        DrawBox(atX, atY, kLength, 4, 0x4f, 0x4f, 0x4f, alpha);
        DrawBox(atX, atY, filled, 4, r, g, b, alpha);
        line++;
    };
    const int life = length(status.life[member], status.maxLife[member]);
    // What is compared is the length of the bar, not life itself. Of 100, life 31 gives length 16
    // and the first colour; life 30 gives 15 and the second.
    life > 15 ? bar(life, 0x4d, 0xe7, 0xa5) : bar(life, 0xd6, 0x76, 0xea);
    // Without a weapon the bar is drawn empty rather than left out, so that water stays on the
    // third line.
    bar(weapon ? length(weapon->durability, weapon->maxDurability) : 0, 0xff, 0xb1, 0x49);
    bar(length(status.water[member], status.maxWater[member]), 0xc8, 0xef, 0xf2);
}

void DngComStatus(int x, int y, int member, int alpha) {
    const CDngStatusData& status = *InGameMenu.status;
    const int slot = status.equipped[member];
    const auto bar = [&](int atY, int length, int now, int most, int gradation) {
        // The length follows the maximum, so a stronger member has a longer bar, but it never gets
        // shorter than 8.
        DrawStatusBar(x, atY, std::max(length, 8), static_cast<float>(now), static_cast<float>(most), gradation, alpha);
        DrawStatusNumberNowAndMax(now, most, x + 186, atY + 3, 4, alpha);
    };
    const int life = status.life[member], most = std::max<int>(status.maxLife[member], 1);
    // A maximum of 200 gives the length 148, and 100 gives 74.
    bar(y, 148 * most / 200, life, most, LifeColour(static_cast<float>(life), static_cast<float>(most)));
    if (!Within(slot, CDngStatusData::kWeaponSlots)) return;
    const WEAPON_HAVE& weapon = status.weapon[member][slot];
    // A maximum below 1 is taken as 32, which gives a bar 47 long; 99 gives the full 148.
    const int durability = weapon.maxDurability < 1 ? 32 : weapon.maxDurability;
    bar(y + 16, 148 * durability / 99, GetDispVolumeForFloat(weapon.durability), durability, kBarWeapon);
}

// The plate of who is in front, left of the face.
static void DrawPlate(int x, int y, int member, int alpha) {
    constexpr int kMemberName = 194;
    constexpr RECT kDigit{0, 176, 12, 12};
    const CDngStatusData& status = *InGameMenu.status;
    MenuHelpWinDraw2(x, y, 212, 70, alpha, 0, 0, StayTex);
    const int slot = status.equipped[member];
    if (Within(slot, CDngStatusData::kWeaponSlots)) {
        const WEAPON_HAVE& weapon = status.weapon[member][slot];
        DrawIconParts(weapon.number, x + 134, y + 10, 0, MenuDispRc.h, alpha, 0);
        WEAPON_HAVE effective;
        // The number shown comes from the values worked out into a copy, not from those stored
        // with the weapon in the status.
        WeaponAllValueSet(&weapon, &effective, 0);
        DrawMenuNumber(effective.value[0], x + 194, y + 24, StayTex, kDigit, 3, alpha);
    }
    DrawMenuNumber(status.memberValue[member], x + 224, y + 24, StayTex, {0, 200, 12, 12}, 3, alpha);
    DngComStatus(x + 18, y + 52, member, alpha);
    CharaStatusMsgDraw(x + 12, y - 20, member, 0, alpha);
    ShowMenuMes(CommonMenuMes3, kMemberName + member);
    CommonMenuMes3.alpha = alpha;
    DrawMenuClsMes(&CommonMenuMes3, x + 22, y + 22);
}

void DrawCharaSelect() {
    constexpr int kCentreX = 394, kCentreY = 120;
    auto movement = FaceWheel::kRests;
    int alpha = 128, ring = 128;
    switch (wheel.state) {
        case MemberWheel::kEntering:
            movement = FaceWheel::kComesIn;
            // Full after 13 frames, while the faces need 20 to reach their places. The sums here
            // and below run past both ends, so they are clamped after the switch.
            alpha = ring = 10 * wheel.frame;
            break;
        case MemberWheel::kTurning: movement = FaceWheel::kTurns; break;
        case MemberWheel::kLeaving: alpha = ring = 128 - 12 * wheel.frame; break;
        case MemberWheel::kLoadsModels:
        case MemberWheel::kLoadsRest:
            movement = FaceWheel::kFliesApart;
            // The faces are gone at frame 43, the ring already at 13. Loading may take longer than
            // that, and then neither is seen any more.
            alpha = 128 - 3 * wheel.frame;
            ring = 128 - 10 * wheel.frame;
            break;
        default: break;
    }
    alpha = std::clamp(alpha, 0, 128);
    ring = std::clamp(ring, 0, 128);

    setbilinear(1);
    MGSetGsALPHA(&kAlphaAdd);
    DrawMenu2DSprite(TexManager.GetTexture("dgring", -1), {298, 50, 280, 280}, {0, 0, 128, 128}, ring * 140 / 128);
    MGSetGsALPHA(nullptr);
    setbilinear(0);

    // Whoever leaves the front takes his plate along until it has faded; then that of the next one comes.
    constexpr int kHalfTurn = kTurnFrames / 2;
    const bool turns = wheel.state == MemberWheel::kTurning;
    // Turn has already changed the order, so the former front is now at place 1 after a turn by 1,
    // and at the last place after a turn by -1. From the middle of the turn on, the plate belongs
    // to place 0.
    const int withPlate = turns && wheel.frame < kHalfTurn ? (wheel.direction + kMembers) % kMembers : 0;
    // Falls from 128 at frame 0 to nothing at frame 10, and is back at 128 at frame 20. So the
    // plate changes its owner just when it can't be seen.
    const int plateAlpha = turns ? 128 * std::abs(wheel.frame - kHalfTurn) / kHalfTurn : alpha;
    // From behind to the front, so that the plate lies on top.
    for (int place = kMembers - 1; place >= 0; place--) {
        const int member = wheel.MemberAt(place);
        const FaceWheel::Offset offset = wheel.PlaceOf(place, movement);
        const int x = kCentreX + offset.x, y = kCentreY + offset.y;
        if (HasJoined(member) && place == withPlate) {
            DrawPlate(x - 226, y + 20, member, plateAlpha);
            MenuTextureReload(InGameMenu.block.menu);
        }
        // Members who haven't joined get a face too, told apart by the flag, but neither plate nor
        // bars.
        DrawMemberFace(member, x, y, HasJoined(member), alpha);
        if (HasJoined(member)) DrawSmallBars(x + 23, y + 82, member, alpha);
    }
    if (MemberIsChanging()) AllFadeForMenu(64);
    if (CommonMenuMes1.openMessage >= 0) {
        CommonMenuMes1.frameOn = true;
        DrawMenuClsMes(&CommonMenuMes1, 68, 342);
    }
    // Frame and hand stay at the first place, 118 left of the centre, while the faces move beneath
    // them.
    if (wheel.state == MemberWheel::kChoosing || wheel.state == MemberWheel::kTurning) {
        const int x = kCentreX - static_cast<int>(wheel.radius);
        DrawMenuWaku(static_cast<float>(x - 4), kCentreY - 2, 87, 86, 1, StayTex, 128);
        DrawMenuObjectVibe(x - 30, kCentreY - 16, 1, kHandPoints);
    }
}
