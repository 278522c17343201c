// System notices: short messages in a frame at the bottom of the screen.
//
// One shows at a time; a new one takes its place. Modes that can show them call SystemMesStep() and SystemMesDraw()
// once a frame. A notice lasts for a number of frames, or with `waitKey` until the player presses Cross; a negative
// number of frames: until it is cleared.

#pragma once

#include "script/message_window.h"

// Names of items, places and the like, which all message windows insert by number.
extern ConstBytes SystemMes;
// In the current language, or the common ones if it has none; then sets up the notices.
void LoadSystemMessage();

extern ClsMes SystemMessage;
extern int SystemMesNo;        // the message; 0 or less: no notice
extern int SystemMesCount;     // frames left
extern int SystemMesPosition;  // the window's anchor
extern int SystemMesInputKey;  // 1: waits for the button

// Loads the notices of the current language and sets up the window; LoadSystemMessage() does it, too.
void InitSystemMes();

// `names` (numbers of system messages) and `values` are inserted: null, or four each, of which negative ones are none.
void SetSystemMes(int message, int frames, int position, int waitKey, const int* names = nullptr,
                  const int* values = nullptr);
void ClearSystemMes();
int SystemMesCheck();  // 1 while a notice runs down
void SystemMesStep();
void SystemMesDraw();

// --- The game's notices

void ItemGetMes(int item, int count, int frames, int waitKey);  // a negative count isn't shown
void AtraGetMes(int group, int piece, int frames);              // a piece of a town
void TecGetMes(int technique, int frames);
void MaxUpMes(int value, int frames);
void DeadMes(int member, int frames);
void AllDeadMes(int frames);
void NotGetAtraMes(int member, int frames);
void DontGetItemMes(int kind);  // 2: no room for attachments, else for items
// What one can press while a scene stands still: asked for in each frame. A notice that is there already stays.
void PausedMes();
