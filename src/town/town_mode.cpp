#include "town/town_mode.h"

#include <algorithm>

#include "core/development.h"
#include "core/not_built.h"
#include "party/day_time.h"

constinit TOWN_MODE TownMode;

void EditInit() {
    ModeNotice = "Towns can't be played yet";
    NotBuilt("EditInit");
}
int EditLoop() { return NotBuilt("EditLoop", 1); }
void EditSave() { NotBuilt("EditSave"); }
void EditLoad() { NotBuilt("EditLoad"); }
void EditExit() { NotBuilt("EditExit"); }

int EdExitLoop() { return TownMode.exit_loop = 1; }
void EdDrawOffAll() { TownMode.EdDrawOffFlag = 1; }
void EdDrawOnAll() { TownMode.EdDrawOffFlag = 0; }
void EdSetSoundOffCount(int frames) { TownMode.sound_off_cnt = std::clamp(frames, 0, 10); }
void EdSetCharaCursor(int on) { TownMode.draw_npc_cursor = on; }
int GotoDungeon() { return TownMode.goto_dungeon = 1; }

float EdGetClock() { return InvertTime(TownMode.NowTime); }
void EdSetClock(float hour) {
    if (hour >= 0 && hour <= 24) TownMode.NowTime = ConvertTime(hour);
}

int RunEvent(int, const CCamera*) { return NotBuilt("RunEvent", 0); }
void RunSystemEvent(int, const CCamera*) { NotBuilt("RunSystemEvent"); }
int FadeOutToEvent(int, int) { return NotBuilt("FadeOutToEvent", 0); }
void EdInitMesParam() { NotBuilt("EdInitMesParam"); }
void EdStartDrawDay() { NotBuilt("EdStartDrawDay"); }
void EdInitDrawDay() { NotBuilt("EdInitDrawDay"); }
void EditPartsObjectOnOff() { NotBuilt("EditPartsObjectOnOff"); }
void EdDeleteE05RoboParts() { NotBuilt("EdDeleteE05RoboParts"); }
