#include "party/journey.h"

#include "party/save_data.h"

constinit int MapNo = kMapNone;
constinit int NextMapNo = kMapNone;
constinit int OldMapNo = kMapNone;
constinit int StartEventNo = -1;
constinit int GameClearFlag = 0;
constinit int main_select_menu_no = 0;
constinit int main_select_padrup = 0;

static bool countsPlayTime = true;

void MapJump(int map, int event) {
    NextMapNo = map;
    StartEventNo = event;
}

void PlayTimeCountFlag(int on) { countsPlayTime = on != 0; }

void CountPlayTime() {
    if (countsPlayTime) SaveData->AddPlayTime(1);
}
