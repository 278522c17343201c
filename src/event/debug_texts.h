// Development aids of all places: texts over the picture, and cameras and characters moved by hand. They are there
// while DebugMode is set.

#pragma once

#include "platform/vu0.h"

class CCamera;
class CCharacter;
class CMainChara;

extern int EdDebugParamDrawOff;  // 1: neither clock nor signs nor prompts are drawn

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
