// Records of town parts, as they lie on the disc.
//
// All numbers are little-endian.

#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/vu0.h"

// What a function point of a part is for.
enum EPARTS_FUNC_KIND {
    kFuncPeople = 1,  // where a villager stands
    kFuncDoor = 2,    // a door; kinds 10, 11 and 16 with the same id say more about it
    kFuncFire = 3,    // flame and glow
    kFuncSmoke = 4,
    kFuncGlow = 5,
    kFuncObjAnime = 6,
    kFuncCamera = 7,      // of an interior
    kFuncTimer = 9,       // a frame that is there only at these hours
    kFuncDoorRight = 10,  // how it opens
    kFuncDoorLeft = 11,
    kFuncFlame = 12,
    kFuncGlow2 = 13,
    kFuncLight = 14,
    kFuncCandle = 15,
    kFuncDoorCamera = 16,
    kFuncItemBox = 17,
    kFuncEventArea = 18,
    kFuncLadderFoot = 19,  // both ends of a ladder have one id
    kFuncLadderHead = 20,
    kFuncSound = 21,
};

struct EPARTS_FUNC_DATA {
    uint8_t reserved0[16];
    int32_t kind;
    int32_t reserved1;
    float time_on;   // clock hours
    float time_off;  // equal: always on
    int32_t id;
    int32_t flag;       // a map flag that switches the point off; 0 or less: none
    uint8_t flag_init;  // 0: the flag is set in a new game
    uint8_t reserved2[7];
    char frame[16];  // of the part's model
    Vector pos;      // object animations: kind, pattern and period
    Vector rot;      // their start
    Vector size;     // their step, or with a period their first value
    Vector value;    // their end
    Matrix matrix;
};
static_assert(sizeof(EPARTS_FUNC_DATA) == 192);
static_assert(offsetof(EPARTS_FUNC_DATA, frame) == 0x30);
static_assert(offsetof(EPARTS_FUNC_DATA, value) == 0x70);
