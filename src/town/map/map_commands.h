// The commands of a map description, in the order of their numbers in a .cfb file: keyword and arguments
// (command_text.h).
//
// The game reads by this list, and the disc builder checks with it what people have written.

#pragma once

// Pairs each command's keyword with a letter for each argument: s is text, i an integer, f a
// float. The user passes a macro C that is expanded for each entry; map_info.cpp makes a table row
// from it that names the function Command plus the keyword, so a new map command needs such a
// handler to build. A command's number is its place, SCN being 0 and LIGHT_NO 1, so an entry put
// in the middle shifts those behind it and existing .cfb files are misread. Handlers take
// arguments by position, so signature and handler must change together. Interiors count
// separately: AMBIENT is 2 here, 0 there.
#define MAP_COMMANDS(C)                        \
    C(SCN, "s")                                \
    C(LIGHT_NO, "i")                           \
    C(AMBIENT, "fff")                          \
    C(LIGHT_C, "ffffffi")                      \
    C(FOG, "ffiiiff")                          \
    C(BG_COL, "fff")                           \
    C(BG_COL2, "fff")                          \
    C(DOF, "ffiffii")                          \
    C(CD, "s")                                 \
    C(GRD_IMG, "si")                           \
    C(BLD_IMG, "si")                           \
    C(SKY_IMG, "isi")                          \
    C(SUN_IMG, "si")                           \
    C(WATER_IMG, "si")                         \
    C(FIRE_IMG, "si")                          \
    C(FLER_IMG, "si")                          \
    C(IMG, "isi")                              \
    C(SKY, "isi")                              \
    C(SUN, "isi")                              \
    C(GROUND, "ssssssssffffff")                \
    C(BUILD, "ssssssssffffff")                 \
    C(WATER, "ssssssssffffff")                 \
    C(WATER_SURFACE, "siifffffffffffffiiiiii") \
    C(WATER_SHAKE, "iiff")                     \
    C(EDITAREA, "isiifffff")                   \
    C(BLD_PARTS, "isif")                       \
    C(GRD_PARTS, "isif")                       \
    C(PARTS_INFO, "iisiisisisisisis")          \
    C(ROAD_PARTS, "isif")                      \
    C(ROAD, "isif")                            \
    C(RIVER_PARTS, "isif")                     \
    C(RIVER, "isifs")                          \
    C(BRIDGE_PARTS, "isif")                    \
    C(LAKE_PARTS, "isifs")                     \
    C(ON_RIVER_PARTS, "isifs")                 \
    C(OBJ_ANIME, "iisfffffffff")               \
    C(FIRE, "sffffff")                         \
    C(FLAME, "sffffff")                        \
    C(BRIGHT, "sffffff")                       \
    C(OBJECT_TIMER, "sff")                     \
    C(ENTRANCE, "sfffffffff")                  \
    C(MAPJUMP, "is")                           \
    C(PEOPLE, "siiiifffff")                    \
    C(TIME_TABLE_NO, "i")                      \
    C(TIME_TABLE, "iiiiiii")                   \
    C(TIME_STOP, "")                           \
    C(SKY_FOLLOW, "iii")                       \
    C(SHADOW_LEVEL, "iffii")                   \
    C(EDITAREA_RECT, "ffffff")                 \
    C(BGM_NO, "i")                             \
    C(SOUND_SET, "i")                          \
    C(REVERBE, "sisi")                         \
    C(MOTION_PARTS, "sffffff")                 \
    C(PEOPLE2, "siif")                         \
    C(SE_AMBIENT_OFF, "")                      \
    C(WIND, "ffff")                            \
    C(TALK_EVENT, "ii")                        \
    C(CHARA_AMBIENT, "ifff")                   \
    C(TALK_ROT, "i")                           \
    C(TALK_DIR, "i")                           \
    C(PEOPLE_LIST, "iiiiiiiiiiiiiii")

// The commands of an interior's description.
#define INTERIOR_COMMANDS(C)                   \
    C(AMBIENT, "fff")                          \
    C(LIGHT_C, "ffffffi")                      \
    C(FOG, "ffiiiff")                          \
    C(BG_COL, "fff")                           \
    C(PROJECTION, "f")                         \
    C(PEOPLE, "iffff")                         \
    C(CD, "s")                                 \
    C(OBJ_ANIME, "iisfffffffff")               \
    C(FIRE, "sffff")                           \
    C(FLAME, "sffff")                          \
    C(BRIGHT, "sffff")                         \
    C(DEBUG, "")                               \
    C(MOTION_PARTS, "sfffffffff")              \
    C(WATER_SURFACE, "siifffffffffffffiiiiii") \
    C(WATER_SHAKE, "iiff")
