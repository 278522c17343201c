// What goes on in a town whatever the player does: its hours with light, wind and sound, and all that moves by itself.

#include <cmath>

#include "actors/npc.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/event_picture.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/melting_items.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "sound/music.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/map/sky.h"
#include "town/town_local.h"
#include "town/town_services.h"
#include "town/town_sounds.h"

// A day in the clock's own unit. Hours from 0 to 24 are turned into it by ConvertTime() and back
// by InvertTime().
static constexpr float kDay = kDaySlots;

// --- The clock

float EdGetClock() { return InvertTime(TownMode.NowTime); }

// Hours outside 0 to 24 are ignored. Only the town's clock is set; StepClock() carries it into the
// record and, seeing that the two differ, starts no new period for it.
void EdSetClock(float hour) {
    if (hour >= 0 && hour <= 24) TownMode.NowTime = ConvertTime(hour);
}

// Where the hours are told, only a flag is set, and StepClock() stands still until it is cleared.
// Elsewhere the day is shown at once.
static void StartPeriod() {
    if (GetTownRow(MapNo).tellsHours) {
        TownMode.change_time_event = 1;
    } else {
        EdStartDrawDay();
    }
}

// The time is kept twice, in the record and in TownMode. recordTime is the record's value as last
// seen here, so a difference means that somebody else has set it. Returns 1 then, even on maps
// with stopped time, where NowTime stays as it is.
int FollowRecordTime() {
    const float time = SaveData->GetNowTime();
    if (time == TownMode.recordTime) return 0;
    TownMode.recordTime = time;
    if (!TownWorld.EditMapInfo->time_stop) TownMode.NowTime = time;
    return 1;
}

void SaveClock() {
    // A time set from elsewhere is taken over first, or the older NowTime would overwrite it.
    FollowRecordTime();
    // On such maps NowTime is held at 0, which must not reach the record.
    if (TownWorld.EditMapInfo->time_stop) return;
    TownMode.recordTime = TownMode.NowTime;
    SaveData->SetNowTime(TownMode.NowTime);
}

void LoadClock() {
    static constexpr int kHundredths = kDaySlots * 100;  // a damaged record may say anything
    TownMode.recordTime = SaveData->GetNowTime();
    // Brings the time into one day in whole hundredths. The added day is for negative values: -0.5
    // gives -50, and that becomes kHundredths - 50, half a slot before the day's end. recordTime
    // keeps the raw value, so that FollowRecordTime() sees no change.
    const int time = ToInt(TownMode.recordTime * 100);
    TownMode.NowTime = static_cast<float>((time % kHundredths + kHundredths) % kHundredths) * 0.01f;
}

static void StepClock() {
    static constexpr float kStep = 0.0011133334f;  // a day in three minutes

    const int byScript = FollowRecordTime();
    const float saved = SaveData->GetNowTime();
    // The period before the step, to be compared with the one after it.
    const int period = EdGetTime(TownMode.NowTime);
    bool byClock = !byScript && TownMode.NowTime == saved;  // a script that sets the time tells the rest itself
    // The steps below are added to the record, so it must first hold the town's time.
    SaveData->SetNowTime(TownMode.NowTime);

    // With the setting off, the clock runs at half speed and a day lasts six minutes.
    float step = Config(kTownTimeSpeed) ? kStep : kStep / 2;
    if (TownMode.change_time_event) step = 0;
    if (TownMode.GameMode == kTownWalking && TownMode.clockRuns) SaveData->AddNowTime(step);

    // For development: the second controller holds the clock and turns it.
    if (GamePad.Down2(kPadCross)) TownMode.clockRuns = !TownMode.clockRuns;
    if (GamePad.On2(kPadRight)) SaveData->AddNowTime(0.021f);
    if (GamePad.On2(kPadLeft)) SaveData->AddNowTime(-0.02f);
    if (GamePad.Down2(kPadUp)) {
        // On to the beginning of the next slot: 3.4 gives 4, and 4 gives 5. From the last slot it
        // goes to 0.
        const float next = std::floor(SaveData->GetNowTime()) + 1;
        SaveData->SetNowTime(next >= kDay ? 0 : next);
        byClock = false;
    }

    if (TownWorld.EditMapInfo->time_stop) {
        // Takes back all the changes above: the record gets its former time again, and the map
        // keeps 0.
        TownMode.NowTime = 0;
        SaveData->SetNowTime(saved);
        return;
    }
    // All three copies agree at the end, so the next frame does not take this step for a change
    // from elsewhere.
    TownMode.NowTime = TownMode.recordTime = SaveData->GetNowTime();
    // Only a period reached by the running clock is announced, not one that was set or skipped to.
    if (byClock && TownMode.clockRuns && EdGetTime(TownMode.NowTime) != period) StartPeriod();
}

// --- Light, wind, sound

static void SetLights() {
    EdSetLightParam(TownMode.NowTime, TownMode.edit_mode_lighting, *TownWorld.EditMapInfo, TownWorld.SkyBackFrame);
    EdEventLight();
}

static void StepWind() {
    const Vector wind = EdEventWind(TownWorld.EditMapInfo->wind);
    const float angle = TownWorld.MainCamera.GetAngleH();
    const float x = GamePad.GetLXf2(), y = GamePad.GetLYf2();
    // The second controller's stick, turned by the camera's angle, is added to the wind; at rest
    // it adds nothing. The speed travels in w and is set apart from the direction.
    TownWorld.EdWind.SetDir({wind.x + x * std::cos(angle) + y * std::sin(angle), wind.y,
                             wind.z + y * std::cos(angle) - x * std::sin(angle), 0});
    TownWorld.EdWind.SetVelocity(wind.w);
    TownWorld.EdWind.Step();
    TownWorld.MainChara.wind = &TownWorld.EdWind;
}

void PlayAmbient(float time) {
    if (!TownWorld.EditMapInfo->se_ambient_off) EdAmbientPlay(time);
}

static void SetSound() {
    if (TownMode.sound_off_cnt > 0) return;
    if (TownWorld.EditMapInfo->time_stop) {
        SndBgmPlay(0);
    } else {
        EdSetBgmVol(TownMode.NowTime);
    }
    PlayAmbient(TownMode.NowTime);
}

// --- Things

static void FrameOnOff(CFrame* frame, const char* name, int state) {
    // A null frame or an unknown name is passed over, so callers may try names that a part does
    // not have.
    if (CFrame* const found = frame ? frame->SearchFrame(name) : nullptr) {
        found->attr.drawState = static_cast<int16_t>(state);
    }
}

// Every kind of part has its turn: its windows are dark by day and lit at night.
static void SwitchWindows() {
    // One kind a frame, so a change of light reaches all of them within kObjParts frames.
    static constinit int kind = 0;
    const bool night = EdGetTime(TownMode.NowTime) == kPeriodNight;
    for (CFrameVu1* const frame : TownWorld.ObjParts[kind].frames) {
        // Of win1 and win2 one is shown at a time: win1 by day, win2 by night.
        FrameOnOff(frame, "win1", night ? kFrameNoChildren : kFrameOn);
        FrameOnOff(frame, "win2", night ? kFrameOn : kFrameNoChildren);
    }
    kind = (kind + 1) % TOWN_WORLD::kObjParts;
}

static void SwitchTimedObjects() {
    static constexpr int kEachFrame = 2;
    static constinit int next = 0;
    const EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    for (int i = 0; i < kEachFrame; i++, next++) {
        // Tested before each use, since the next map may have fewer timers than the last one. With
        // five timers the frames take 0 and 1, 2 and 3, 4 and 0.
        if (next >= map.objtimer_num) next = 0;
        const EDIT_OBJECT_TIMER& timer = map.obj_timer[next];
        if (!timer.name[0]) continue;
        const int state = EdCheckTime(TownMode.NowTime, timer.time_on, timer.time_off) ? kFrameOn : kFrameNoChildren;
        if (timer.parts) {
            timer.parts->FrameObjectOnOff(timer.name, state);
        } else {
            FrameOnOff(timer.frame, timer.name, state);
        }
    }
}

// A frame of the town in every mode. The light still uses the time of the frame before, as the
// clock steps later; sound, windows and timed objects use the new one.
void MainEditMode() {
    SetLights();
    TownWorld.pEditGround->StepWater();
    StepWind();
    for (int i = 0; i < TOWN_WORLD::kMotionParts; i++) TownWorld.MotionParts[i].Step();
    EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    for (int i = 0; i < map.objanime_num; i++) {
        // A set map flag holds the animation still.
        if (!EdGetMapFlag(map.obj_anime[i].flag)) ObjAnimePlay(&map.obj_anime[i]);
    }
    StepClock();
    if (TownMode.GameMode == kTownWalking) {
        ItemVolumeStep.LoopStep(60);
        SetSound();
    }
    SwitchWindows();
    SwitchTimedObjects();
}

void EditPartsObjectOnOff() {
    // GetNextParts() starts from -1 and ends with a negative number, so only kinds it names are
    // used as an index.
    for (int kind = EditPartsInfo.GetNextParts(-1); kind >= 0; kind = EditPartsInfo.GetNextParts(kind)) {
        EdPartsObjectOnOff(TownWorld.ObjParts[kind], *EditPartsInfo.GetPartsInfo(kind), 0);
    }
    // Once for all kinds, after the last of them has been switched.
    TownWorld.pEditGround->RequestCheck();
}
