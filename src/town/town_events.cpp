// What a town does with events: those behind a fade, and what comes after each.

#include "actors/npc.h"
#include "event/event_info.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/melting_items.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_debug.h"
#include "town/town_local.h"

// --- Behind a fade

int FadeOutToEvent(int number, int level) {
    // A negative number names no event but stands for leaving the town, so it isn't looked up.
    if (!EdDebugEventEnable || (number >= 0 && !HasEvent(number))) return 0;
    // What waits gives way only to something of a higher level: a waiting 2 refuses 1 and 2, and
    // lets 3 take its place.
    if (TownMode.goto_cmp_event && TownMode.goto_cmp_event_level >= level) return 0;
    TownMode.goto_cmp_event = 1;
    TownMode.goto_cmp_event_no = number;
    TownMode.goto_cmp_event_level = level;
    EdFadeOut(60, 0, 0, 0);
    return 1;
}

void StepFadeEvent() {
    // Nothing happens until the screen is black, so the change itself is never seen.
    if (!TownMode.goto_cmp_event || !EdFadeOutCheck()) return;
    if (TownMode.goto_cmp_event_no < 0 && TownMode.GameMode == kTownWalking) {
        EdExitLoop();
    } else {
        RunEvent(TownMode.goto_cmp_event_no);
        if (TownMode.end_counter == 0) EdFadeIn(60, 0, 0, 0);  // who leaves stays in the dark
    }
    TownMode.goto_cmp_event = 0;
}

// --- After an event

static void ResetCamera() {
    CCameraFollow& camera = TownWorld.MainCamera;
    const CAMERA_RESET& reset = EventAfter.camera_reset;
    // Above 0 the camera goes to an angle counted from the hero's heading, below 0 it goes on from
    // where the event's camera stood, and at 0 it is left alone.
    if (reset.way > 0) {
        const CMainChara& hero = TownWorld.MainChara;
        const Vector& at = hero.GetPosition();
        camera.FollowOn();
        camera.SetAngleSoon(AngleLimit(hero.GetRotation().y + reset.angle));
        camera.SetFollow(at.x, at.y + hero.bodyHeight - 3, at.z);
        EdInitCameraParam(&camera);
        camera.Step(-1);
    } else if (reset.way < 0) {
        LookFrom(camera, TownWorld.EventCamera);
        // This step brings pos and ref up to date before they are read.
        camera.Step(1);
        // Both refer to the camera's own fields, so no step may come between here and the last
        // use. Height, point and heading are taken from them so that following begins with the
        // same view: an eye at 30 and a point at 14 give a height of 16.
        const Vector& eye = camera.pos;
        const Vector& seen = camera.ref;
        camera.FollowOn();
        camera.SetHeight(eye.y - seen.y);
        camera.SetFollow(seen.x, seen.y, seen.z);
        camera.SetAngleSoon(LevelHeading(seen, eye));
        camera.Step(-1);
        camera.Step(1);
    }
}

// Turns an event's result into the town's next state. Where the current mode is returned, the town
// stays in it for now, even if the way out has already been started.
static TownState EndEvent(int result) {
    switch (result) {
        case kEventStay: return TownMode.GameMode;
        case kEventInterior: {
            const EVENT_AFTER& after = EventAfter;
            // If there is no such house, the event ends like an ordinary one, with the hero
            // walking in town.
            if (GotoInterior(after.interior_name, after.interior_no, 0, nullptr, after.interior_arg)) return kTownDoor;
            EdFadeInit();  // he stays, and sees where
            break;
        }
        case kEventDungeon: GotoDungeon(); return TownMode.GameMode;
        case kEventMapJump:
        case kEventLeave: EdExitLoop(); return TownMode.GameMode;
        case kEventTalk: return kTownTalk;
        case kEventFishing: ResetCamera(); return kTownFishing;
        default: break;
    }
    TownWorld.pEditGround->RequestCheck();  // some wishes wait for a feast
    // He has been moved, so the view that the event asked for no longer fits; the camera is set by
    // his heading instead.
    if (StandOnOpenGround()) EventAfter.camera_reset = {1, kPi};
    ResetCamera();
    // May be refused, if something of the same or a higher level already waits behind a fade.
    if (EventAfter.fade_event >= 0) FadeOutToEvent(EventAfter.fade_event, kFadeForPart);
    return kTownWalking;
}

void SetTownEvents() { SetEventPlace(TownWorld.EditDataDir, TownWorld.EditMapName); }

TownState StartTownEvents() {
    const std::optional<int> result = StartEvents(*TownWorld.NowCamera);
    if (!result) return TownMode.GameMode;
    // An event can be over in the very step that starts it; its end is then dealt with at once,
    // and kTownEvent is never entered.
    if (*result != kEventRuns) return EndEvent(*result);
    ItemVolumeStep.CheckItemVolume();
    return kTownEvent;
}

TownState EventMode() {
    const int result = StepEvent();
    return result == kEventRuns ? kTownEvent : EndEvent(result);
}

TownState TalkMode() {
    CMainChara& hero = TownWorld.MainChara;
    // Done in each frame of the talk, so that the hero can't walk off meanwhile.
    EdStandStill(hero);
    StepStanding(hero);
    // Only the partner stays to be seen.
    for (CNPCharacter& villager : EdVillager) {
        villager.fadeSpeedOnce = 128;
        villager.shown = 0;
    }
    if (RunTalk(&TownWorld.TalkCamera, 0)) {
        EdStepVillagers();
        return kTownTalk;
    }
    // An event that it asks for begins with what one sees now.
    if (!IsEventWaiting()) TownWorld.NowCamera = &TownWorld.MainCamera;
    return kTownWalking;
}
