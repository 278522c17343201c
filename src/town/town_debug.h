// Development aids of towns and houses: switches, texts over the picture, cameras and characters moved by hand, and a
// menu of all that. They are there while DebugMode is set.

#pragma once

#include "platform/vu0.h"

class CCamera;
class CCharacter;
class CFrame;
class CMainChara;

extern int EdDebugCameraFlag;    // 1: the camera's height is free
extern int EdDebugMoveFlag;      // 1: the hero goes through walls
extern int EdDebugParamDrawOff;  // 1: neither clock nor signs nor prompts are drawn
extern int EdDebugCharaDrawOff;  // 1: nobody is
extern int EdDebugEventEnable;   // 0: no event starts

// --- Texts. They last for a frame.

void EdDDebug(int on);
int EdDIsOn();
void EdDPrint(const char* text);
void EdDPrintVector(const char* label, const Vector& v);
void EdDPrintChara(const CMainChara& chara);
void EdDPrintCamera(const CCamera& camera);
void EdDDrawFont();
// Writes the frame's text to the development host.
void EdOutPutFile();

// --- By hand, while an event stands still: the sticks move, L1 and R1 turn, Square takes the other point along

void EdDMoveCamera(Vector& pos, Vector& ref);
void EdDMoveCameraRef(Vector& pos, Vector& ref);
void EdDMoveChara(CCharacter* chara, CCamera& camera);

// --- The menu

extern int EdDebugRunEventNo;  // the event chosen in this frame; -1: none
void EdDebugMenu();

// A frame of the development keys of the second controller: L3 shows the texts, R3 opens the menu, which holds the
// first one until it is left. True: the menu has this frame.
bool EdDebugKeys(bool mayOpen);
int EdDebugMenuIsOpen();
