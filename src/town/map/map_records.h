// Records of a town's map, as its description and its part files fill them.
//
// They are plain and refer to each other by number. Entry 0 of the tables of animations and event points is never used,
// so that 0 means none in a list of links. Times are those of the town's clock, 0 up to 12.

#pragma once

#include <cstdint>
#include <span>

#include "actors/part_formats.h"
#include "party/parts_catalogue.h"
#include "platform/vu0.h"

class CFrame;
class CMapObject;

inline constexpr int kRoadPieces = 6;
inline constexpr int kRiverPieces = 16;

// What a part is to the ground below it, and how roads and rivers join.
enum GroundType {
    kGroundPlain = 0,
    kGroundRoad = 1,
    kGroundRiver = 2,
    kGroundBridge = 3,
    kGroundLake = 4,
    kGroundOnRiver = 5,  // stands in a river
};

// What the pieces of rivers and roads are, beside the corner, the three-way piece, the cross, the pond and the end.
enum PieceNumber {
    kRiverStraight = 1,
    kRiverBridge = 6,
    kRiverWater = 7,  // a square of water, for all that carries any
};

// In which pass a part is drawn.
enum PartsGroup { kPartsGround = 1, kPartsBuilding = 2, kPartsWater = 21 };

// What a part does to a cell of its footprint. Codes below kCellOccupied raise the ground by so many steps.
enum CellCode {
    kCellUntouched = 0,
    kCellOccupied = 0x80,
    kCellDug = 0x81,  // occupied, and the ground is open there
};

// The models of a part, by what they are for.
enum PartsModel {
    kModelLevel0 = 0,  // of four levels of detail
    kModelShadow = 4,
    kModelCollision = 5,
    kModelShade = 6,
    kModelWater = 7,
    kModelCameraCollision = 8,
    kPartsModels = 9,
};

// An entry of the map description that stands for a part: a fixed one, or one of the catalogue.
struct MAP_PARTS_INFO {
    char model[kPartsModels][64] = {};  // the first is also its name in the scene
    int value = 0;
    int ground_type = kGroundPlain;
    int kind = 0;  // PartsGroup
    Vector pos{};
    Vector rot{};           // radians
    float lift = 0;         // raises flat parts off the ground, more the farther away they are
    int16_t anime[8] = {};  // links to animations and event points; 0 or less: none
    int16_t event[8] = {};
};

// The footprint of a catalogue part that has no file of its own.
struct INIT_PARTSINFO {
    static constexpr int kCells = 32;

    int width = 0;
    int height = 0;
    int16_t cells[kCells] = {};  // CellCode, row by row
    int value = 0;
    int elem_value[kPartsElements] = {};
    char elem_name[kPartsElements][32] = {};
};

// What a part's file says about it. Codes and points lie in the arena into which it was read.
struct EPARTS_INFO_HEADER {
    int width = 0;  // in cells, as the part stands unturned
    int height = 0;
    int value = 0;
    Vector pos{};
    Vector rot{};
    std::span<const uint8_t> cells;  // CellCode, row by row
    int elem_value[kPartsElements] = {};
    const char* elem_name[kPartsElements] = {};
    std::span<const EPARTS_FUNC_DATA> func;
};

// A frame that is there only at some hours.
struct EDIT_OBJECT_TIMER {
    char name[16] = {};           // of the frame; empty: nothing
    CMapObject* parts = nullptr;  // whose frame it is
    CFrame* frame = nullptr;      // else: the model it is looked for in
    float time_on = 0;
    float time_off = 0;
};
