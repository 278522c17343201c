// The panel beside a weapon that lists what it does besides striking.

#pragma once

#include "party/held_item.h"
#include "platform/reader.h"

class MenuClsMes {
public:
    void SetBuffInfo(ConstBytes messages);  // once the menu's messages are there
    void InitData();                        // hidden
    void Step(const WEAPON_HAVE* weapon);
    void Draw1(int x, int y, int bottom);

    int mode = 0;  // 0: hidden
    int alpha = 128;
};
extern MenuClsMes MenuMes;
