// Development: a page over the dungeon with switches and tests. The dungeon's loop opens it with R3.

#pragma once

class CDebugFont;

struct DEBUG_STATUS {
    int menuOn = 0;
    int lock = 0;  // not 0: cursor and values stay
    int miniMapView = 0;
    int viewInfo = 0;
    int collision = 1;
    int itemPutZone = 0;
    int bgm = -1;
    int parameter = 0;
    int eventTest = 100;
    int reloadEnemyId = 0;
    int reloadEnemyNum = 16;
    int lightMode = 0;  // 1: that of the floor's other side
    int setStatus = 0;
    int sePlay = 400;
    int chrKey = 1;
    int invincible = 0;
};
extern DEBUG_STATUS DebugStatus;

// What the page asks its owner for.
enum DebugRequest {
    kDebugStays = 0,
    kDebugClosed = 1,
    kDebugEventHere = 40,
    kDebugPieces = 80,
    kDebugEvent = 90,
    kDebugMonsters = 100,
    kDebugStatus = 120,
    kDebugFloorChanged = 140,
};

void DebugInfomationInit();
int DebugInfomationIF();
void DebugInfomationDraw(CDebugFont& text);
