// Message windows.

#pragma once

#include "core/reader.h"

class ClsMes {
public:
    // The messages that others insert by number: names of things and places. They stay where they are.
    void SetBuff_system(ConstBytes messages);
};
extern ClsMes CommonMenuMes2;  // help texts of the menus

// Sets up the window for notices, on the messages in SystemMes.
void InitSystemMes();
