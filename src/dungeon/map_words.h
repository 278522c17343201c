// The words of map definitions: for the game, which reads them, and for the disc builder, which checks them.

#pragma once

#include <string_view>

struct MapWord {
    std::string_view name;
    bool text;    // a string comes first
    int numbers;  // behind it, with commas between all
};
// In the order of MapKeyword, which is also that of comparing: GRD_IMG comes before GRD.
inline constexpr MapWord kMapWords[] = {
    {"GRD_IMG", true, 1},       {"FIRE_IMG", true, 0},      {"GRD", true, 6},         {"FOG", false, 7},
    {"AMBIENT", false, 3},      {"LIGHT_C", false, 7},      {"BG_COL", false, 3},     {"RUN_SPEED", false, 1},
    {"DebugFlag", false, 1},    {"SET_PATH", true, 0},      {"VIEWLEVEL", false, 1},  {"DEF_PATS", false, 0},
    {"DEF_ENDS", false, 0},     {"PT_BASE", true, 5},       {"PT_COLS", true, 1},     {"PT_CAM", true, 1},
    {"PT_FIRE", false, 3},      {"PT_LIGHT", false, 3},     {"PT_GLIGHT", true, 0},   {"PT_WATER", false, 9},
    {"PT_TAKI00", false, 1},    {"BG_MODEL", true, 0},      {"DUMMY_MODEL", true, 0}, {"SARVOKS_PARTS", true, 0},
    {"SARVOKS_COLS", true, 0},  {"PT_DRAW_FLAG", true, 1},  {"PT_MARKER", true, 6},   {"DRAW_FLAG", true, 1},
    {"URA_AMBIENT", false, 3},  {"URA_LIGHT_C", false, 7},  {"URA_FOG", false, 7},    {"URA_BG_COL", false, 3},
    {"MINIMAP_IMG", true, 0},   {"PT_NPC", true, 9},        {"PT_ROT", true, 6},      {"PT_SCALE", true, 9},
    {"PT_HEAL_ZONE", false, 5}, {"PT_HIT_MARKER", true, 6}, {"PT_ONE_OF", true, 0},
};
