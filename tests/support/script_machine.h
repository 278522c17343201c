// A script machine with a program written on the spot.
//
// Scripts report with SHOW(numbers...) and SHOW_TEXT(text), which add them to `shown`: "3 2.5,abc,". SAME and
// SAME_FLOAT give back their argument, DOUBLE(&variable) changes one, REFUSE does nothing.

#pragma once

#include <string>

#include "script/run_script.h"

struct ScriptMachine {
    // Compiles the source behind the declaration of SHOW, and binds it.
    explicit ScriptMachine(const std::string& source);

    CRunScript machine;
    std::span<std::byte> program;
};

extern std::string shown;
