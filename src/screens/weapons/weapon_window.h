// The panel beside a weapon that lists what it does besides striking.

#pragma once

#include "script/message_window.h"

struct WEAPON_HAVE;

class MenuClsMes {
public:
    void SetBuffInfo(ConstBytes messages);  // once the menu's messages are there
    void InitData() { options = 0; }        // nothing to show
    void Step(const WEAPON_HAVE* weapon);
    void Draw1(int x, int bottom, int alpha);

private:
    static constexpr int kRows = 10;

    ClsMes window;
    int options = 0;
    int rows = 0;
};
extern MenuClsMes MenuMes;
