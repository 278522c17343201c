/*
 * Finds whom the player can talk to, and runs the talk with that villager frame by frame.
 * EdTalkModeInit() records the villager in `talk`, a script then fills TalkTopics, and
 * EdTalkMode() is called each frame until it returns something other than kTalkGoesOn. A frame is
 * handled either as the list or as a message; choosing from the list turns it into a message or
 * ends the talk with a result for the caller. Window, camera and pad are changed while the talk
 * runs, and End() gives them back.
 */
#include "event/talk.h"

#include <algorithm>

#include "actors/npc.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "event/event_local.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "script/message_window.h"

namespace {

struct TALK {
    CNPCharacter* villager = nullptr;
    int infoNumber = -1;
    bool showsMessage = false;  // else the list
    bool isOpen = false;        // what is shown has been opened
    int message = 0;
    int select = 0;
    int view = 0;
};
constinit TALK talk;

constexpr int kWhatDoYouMiss = 3;  // the entry after which the villager's things can be put back

}  // namespace

constinit TALK_TOPICS TalkTopics;

void ForgetTalk() {
    talk = {};
    TalkTopics = {};
}

// The nearest one that looks his way, or talks to anybody.
int EdSearchNearNPC(const CCharacter& player, std::span<CNPCharacter> actors) {
    int best = -1;
    float bestDistance = 0;
    for (CNPCharacter& actor : actors) {
        if (actor.infoIndex < 0 || !actor.appears || !actor.active) continue;
        // Cleared before distance and direction are tested, so it is reset for actors that turn
        // out to be too far away as well.
        actor.talkTarget = 0;
        const Vector& from = actor.GetPosition();
        const Vector& to = player.GetPosition();
        // Height is tested apart because the distance below is measured on the level: somebody on
        // the floor above would otherwise count as near.
        if (std::abs(to.y - from.y) > player.bodyHeight) continue;
        const Vector way{to.x - from.x, 0, to.z - from.z, 0};
        const float distance = DistVector(way);
        // With a bodyRadius of 10 the villager can be spoken to from up to 17 units away.
        if (distance > 1.2f * actor.bodyRadius + 5) continue;

        const float facing = actor.GetRotation().y;
        const VILLAGER_INFO* info = GetVillagerInfo(actor.infoIndex);
        const bool isReady = actor.turnsToTalk || (info && info->talk_dir) ||
                             AngleCmp(DirectionHeading(way, facing), facing, kPi / 2) == 0;
        if (!isReady || (best >= 0 && distance >= bestDistance)) continue;
        // The result is the place in `actors`, not the infoIndex.
        best = static_cast<int>(&actor - actors.data());
        bestDistance = distance;
    }
    return best;
}

int EdTalkModeInit(CNPCharacter* villager, int infoNumber) {
    if (!villager || villager->infoIndex < 0) return 0;
    // A whole new TALK is assigned, so selection, message and open flag of the previous talk don't
    // carry over.
    talk = {.villager = villager, .infoNumber = infoNumber < 0 ? villager->infoIndex : infoNumber};
    if (villager->turnsToTalk) talk.view = GameRand() % kTalkViews;
    // If the script sets no kind after this, EdTalkMode() goes straight to the first message.
    TalkTopics.kind = -1;
    return 1;
}

// Still answers after End(), until ForgetTalk() or the next talk.
CNPCharacter* EdNowTalkChara() { return talk.villager; }
int EdNowTalkCharaInfoID() { return talk.infoNumber; }

void PlaceTalkCamera(CCameraFollow& camera, const CCharacter& player, const CCharacter& villager, int view) {
    static constexpr Vector kOffsets[kTalkViews] = {
        {-18.8f, 7.1f, -21.3f, 0}, {21.0f, 6.5f, -5.7f, 0}, {22.6f, 6.9f, 16.5f, 0}};
    const Vector& a = player.GetPosition();
    const Vector& b = villager.GetPosition();
    const Vector middle{(a.x + b.x) / 2, (a.y + b.y) / 2 + 15, (a.z + b.z) / 2, 1};
    Matrix turn;
    // The offset is turned by the heading from player to villager, so a view shows the pair from
    // the same side wherever they stand. With heading 0 and the middle at (0, 15, 10), view 0 puts
    // the eye at (-18.8, 22.1, -11.3).
    sceVu0RotMatrixY(turn, kUnitMatrix, DirectionHeading({b.x - a.x, 0, b.z - a.z, 0}, 0));
    Vector eye;
    sceVu0ApplyMatrix(eye, turn, kOffsets[view]);
    Lanes(eye) += Lanes(middle);
    // Following has to stay off while the talk sets the camera itself; End() turns it on again.
    camera.FollowOff();
    camera.SetRef(middle);
    camera.SetPos(eye);
}

// They look at each other. Whoever sits at home may stay as he is.
static void Face(CCharacter& player, bool indoors) {
    constexpr float kStep = 0.1f;
    const Vector villagerPos = talk.villager->GetPosition();
    turn_chara(player, villagerPos, kStep);
    const VILLAGER_INFO* info = GetVillagerInfo(talk.infoNumber);
    if (indoors && info && info->talk_rot) return;
    turn_chara(*talk.villager, player.GetPosition(), kStep);
}

static void End(ClsMes& window, CCameraFollow* camera) {
    window.Reset();
    if (camera) camera->FollowOn();
    ResetMotion(*talk.villager);
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
}

// What the chosen entry does. Most show their message.
static TALK_RESULT Choose(int* event) {
    const int entry = TalkTopics.mes[talk.select];
    const int kind = TalkTopics.kind;
    // Entry 0 of kTalkShops isn't a shop and falls through to the message below. Of the others, 1
    // to 4 open a shop, 2 in its second form, and later ones end the talk.
    if (kind == kTalkShops && talk.select > 0) {
        EdEventInfo.host->SetShopNo(entry);
        if (talk.select > 4) return kTalkOver;
        return talk.select == 2 ? kTalkOpensShopOther : kTalkOpensShop;
    }
    if (talk.select == 0 && kind >= kTalkShop && kind <= kTalkEvent) {
        if (kind == kTalkEvent) {
            if (event) *event = entry;
            return kTalkStartsEvent;
        }
        EdEventInfo.host->SetShopNo(entry);
        return kind == kTalkShop ? kTalkOpensShop : kTalkOpensShopOther;
    }
    if (kind == kTalkMessages && talk.select == kWhatDoYouMiss) {
        if (SV_VILLAGER* villager = SaveData->GetGrdNPCData(MapNo, talk.infoNumber)) villager->flags |= 2;
    }
    talk.showsMessage = true;
    // EdTalkMode() sees this in the same frame and opens the window anew with the message.
    talk.isOpen = false;
    talk.message = entry;
    return kTalkGoesOn;
}

static TALK_RESULT ChoiceFrame(ClsMes& window, CCameraFollow* camera, int* event) {
    const auto end = std::ranges::find_if(TalkTopics.mes, [](int message) { return message < 0; });
    // Without a negative entry all 16 count. With 4 entries, up from 0 leads to (0 + 4 - 1) % 4 =
    // 3; the test for 0 keeps the remainder from dividing by zero.
    const int count = static_cast<int>(end - TalkTopics.mes);
    if (count > 0 && GamePad.Down(kPadUp)) talk.select = (talk.select + count - 1) % count;
    if (count > 0 && GamePad.Down(kPadDown)) talk.select = (talk.select + 1) % count;
    if (GamePad.Down(kPadCircle)) {
        End(window, camera);
        return kTalkOver;
    }
    // A press counts only once the list is open, as before that the window's state isn't about the
    // list. While the text is still appearing, the press only changes the reveal speed, and
    // another one is needed to choose.
    if (GamePad.Down(kPadCross) && talk.isOpen) {
        if (window.State() != kMesShown) {
            window.revealSpeed = 0;
        } else if (count > 0) {
            const TALK_RESULT result = Choose(event);
            if (result != kTalkGoesOn) End(window, camera);
            return result;
        }
    }
    window.selectedLine = talk.select;
    ResetMotion(*talk.villager);
    return kTalkGoesOn;
}

static TALK_RESULT MessageFrame(ClsMes& window, CCameraFollow* camera) {
    constexpr int kTalking = 3;  // the motion
    if (talk.isOpen && GamePad.Down(kPadCross | kPadCircle)) {
        switch (window.State()) {
            case kMesClosed:  // there is nothing to say
            case kMesShown: End(window, camera); return kTalkOver;
            case kMesPageEnd: window.GoNextPage(); break;
            default: window.revealSpeed = 0; break;
        }
    }
    window.selectedLine = -1;
    ResetMotion(*talk.villager);
    // Has to follow ResetMotion(), so that this number is the one that stands.
    talk.villager->motionNo = kTalking;
    return kTalkGoesOn;
}

static void Place(ClsMes& window, const CCharacter& player, int byEyes) {
    const bool isFrame = byEyes && !talk.showsMessage;
    constexpr int kBottom = 8;
    window.tailOn = !isFrame;
    window.anchor = isFrame ? kBottom : 0;
    // The figures change places: a message belongs to the villager, the list to the player.
    if (talk.showsMessage) {
        window.AutoSet(talk.villager, &player);
    } else {
        window.AutoSet(&player, talk.villager);
    }
}

int EdTalkMode(CCharacter* player, CCameraFollow* camera, int byEyes, int* event) {
    ClsMes* window = EdEventInfo.mes[0];
    if (!player || !window || !talk.villager) return kTalkOver;
    constexpr int kStickThreshold = 120;
    GamePad.MenuModeOn(kStickThreshold);
    ReadBG();
    window->Step();
    talk.villager->shown = 1;
    Face(*player, camera == nullptr);
    if (camera) {
        PlaceTalkCamera(*camera, *player, *talk.villager, talk.view);
        Matrix view;
        camera->GetCameraMatrix(view);
        MGSetViewMatrix(view, camera->pos);
    }

    // Decided here and not in EdTalkModeInit(), because the script sets the topics between the
    // two.
    if (TalkTopics.kind < 0 && !talk.showsMessage) {
        talk.showsMessage = true;
        talk.message = TalkTopics.mes[0];
    }
    const TALK_RESULT result = talk.showsMessage ? MessageFrame(*window, camera) : ChoiceFrame(*window, camera, event);
    // End() has already run for these results.
    if (result != kTalkGoesOn) return result;

    if (!talk.isOpen) {
        window->MakeMesWin(talk.showsMessage ? talk.message : TalkTopics.select_mes);
        if (!talk.showsMessage) window->revealSpeed = 0;
        talk.isOpen = true;
    }
    Place(*window, *player, byEyes);
    return kTalkGoesOn;
}
