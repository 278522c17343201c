// The description of a town's map: everything that the loaders bring in, and the settings of the place.
//
// One file a map, "mapinfo.cfg": commands as demo/README.md lists them. "mapinfo.cfb" holds the same commands already
// cut into numbers and is read in its place when there is one. A line that doesn't make sense, or finds its table full,
// is left out and named on the console.

#pragma once

#include <cstdint>

#include "actors/object_anime.h"
#include "actors/part_effects.h"
#include "event/villager_info.h"
#include "town/map/event_points.h"
#include "town/map/map_records.h"

inline constexpr int kDaySlots = 12;  // of two hours, from 10 o'clock

// A model with animations of its own: a layer of the sky, the sun.
struct MAP_FRAME_INFO {
    char path[64] = {};
    int16_t anime[8] = {};
};

struct MAP_TEXTURE_INFO {
    char path[64] = {};  // empty: the end of the list
    int block = -1;
    int param = 0;
};

struct MAP_FOG_INFO {
    float nearDepth = 0;
    float farDepth = 0;
    uint8_t r = 0, g = 0, b = 0;
    float valueAtFar = 0;  // as MGSetFogParm takes them
    float valueAtNear = 0;
};

struct MAP_AREA_INFO {
    char path[64] = {};  // of the grid's model; empty: no such area
    int width = 0;       // cells
    int height = 0;
    float unit = 0;      // edge of a cell
    float unit_alt = 0;  // height of a step
    Vector pos{};        // of the first cell's corner
};

struct MAP_MOTION_PARTS_INFO {
    char name[64] = {};
    Vector pos{};
    Vector rot{};
};

struct MAP_WATER_INFO {
    static constexpr int kShakes = 4;

    char name[32] = {};  // of a frame in the water model of the part that carries it
    int grid_x = 0;      // 0: the end of the list
    int grid_z = 0;
    int part_kind = -1;
    Vector a{};  // opposite corners, as seen from the water's place
    Vector b{};
    Vector pos{};
    int color[3] = {};
    float wave[4] = {};          // CWater::SetParam
    int follow[3] = {};          // by axis: the water goes with the camera
    Vector shake[kShakes] = {};  // column, row (negative: anywhere), random power, least power
};

struct DEPTH_OF_FIELD_INFO {
    float time_on = 0;
    float time_off = 0;
    float range[2] = {};
    int level = 0;
    int value_a = 0;
    int value_b = 0;
};

struct MAP_SHADOW_INFO {
    float dist_near = 320;
    float dist_far = 740;
    int level = 2;  // bands of distance with shadows
    int strength_near = 52;
    int strength_far = 32;
};

struct EDIT_MAP_INFO {
    static constexpr int kTextures = 64;
    static constexpr int kObjects = 64;
    static constexpr int kAreas = 4;
    static constexpr int kWaters = 8;
    static constexpr int kVillagers = 16;
    static constexpr int kAnimations = 128;
    static constexpr int kEffects = 64;
    static constexpr int kTimers = 128;
    static constexpr int kEvents = 256;

    char scene[64] = "scene.scn";
    int time_stop = 0;  // 1: no clock here
    int se_ambient_off = 0;
    int bgm_no = -1;
    int sound_set = -1;
    int reverb_type[2] = {2, 4};
    int reverb_depth[2] = {5, 30};
    Vector wind{0.3f, 0.0f, 0.1f, 0.4f};  // direction and strength
    Vector ambient[kDaySlots] = {};
    Matrix light_dir[kDaySlots] = {};  // a light a column
    Matrix light_col[kDaySlots] = {};  // a light a row
    Vector bg_col[kDaySlots] = {};
    Vector bg_col2[kDaySlots] = {};  // of the sky
    MAP_FOG_INFO fog[kDaySlots];
    Vector chara_ambient[4] = {};
    MAP_TEXTURE_INFO texture[kTextures];
    int sky_follow[3] = {1, 0, 1};
    MAP_FRAME_INFO sky[5];  // the last: the background
    MAP_FRAME_INFO sun[5];
    MAP_PARTS_INFO map_obj[kObjects];  // ends at the first without models
    MAP_AREA_INFO edit_area[kAreas];
    MAP_PARTS_INFO parts[kPartKinds];
    INIT_PARTSINFO parts_info[kPartKinds];
    MAP_PARTS_INFO road[kRoadPieces];
    MAP_PARTS_INFO river[kRiverPieces];
    MAP_MOTION_PARTS_INFO motion_parts[4];
    MAP_WATER_INFO water_surface[kWaters];
    struct Rect {
        Vector max, min;
    };
    Rect edit_rect[8] = {};  // where the building cursor goes; ends at the first without width or depth
    DEPTH_OF_FIELD_INFO dof;
    MAP_SHADOW_INFO shadow;
    VILLAGER_INFO villager[kVillagers];
    int time_table[7][12][16] = {};
    int people_list[16] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    int objanime_num = 1;  // of the tables below, entry 0 included
    int objtimer_num = 1;
    int event_num = 1;
    OBJ_ANIME_SEQ obj_anime[kAnimations];
    EDIT_EFFECT_INFO obj_effect[kEffects];    // of fixed parts
    EDIT_EFFECT_INFO parts_effect[kEffects];  // of the catalogue's
    EDIT_OBJECT_TIMER obj_timer[kTimers];
    ED_EVENT_POINT event[kEvents];
};

// Reads "….cfb", or "….cfg" when there is no such file; stops when there is neither. `town` decides who lives there.
int LoadEditMapData(EDIT_MAP_INFO* info, const char* path, int town);
