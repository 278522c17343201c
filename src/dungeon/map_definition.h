// Map definitions: what a floor is made of, as a text.
//
//     FOG 120, 640, 26, 18, 22, 0, 255
//     DEF_PATS                              // part 0
//     PT_BASE "way_i.mds", 0, 0, 0, 0, 0    // a model: first tile on the map, place, quarter turns
//     PT_COLS "way_i_a.mds", 0              // what one walks on
//     DEF_ENDS
//
// Reading has two steps. ReadMapDefinition() turns the text into lines; the two loaders apply them: first the pictures,
// then everything else, in the order of the text. Lengths are in tenths. A line that is wrong, or names what isn't
// there, is left out with a message.

#pragma once

#include <span>
#include <string_view>

#include "actors/object_anime.h"
#include "core/dataset.h"
#include "platform/vu0.h"

class CDungeonMap;

enum class MapKeyword {
    kGroundImage,
    kFireImage,
    kGround,
    kFog,
    kAmbient,
    kLight,
    kBackground,
    kRunSpeed,
    kDebugFlag,
    kPath,
    kViewLevel,
    kPartBegin,
    kPartEnd,
    kModel,
    kCollision,
    kCameraCollision,
    kFire,
    kLamp,
    kGlow,
    kWater,
    kWaterfall,
    kBackgroundModel,
    kDummyModel,
    kFieldModel,
    kFieldCollision,
    kPartShown,
    kMarker,
    kShown,
    kBackAmbient,
    kBackLight,
    kBackFog,
    kBackBackground,
    kMiniMapImage,
    kNpc,
    kRotation,
    kScale,
    kHealZone,
    kHitMarker,
    kOneOf,
};

struct MapLine {
    MapKeyword keyword{};
    char text[32] = {};
    float value[10] = {};
};

struct MapDefinition {
    static constexpr int kLines = 639;
    MapLine line[kLines];
    int count = 0;

    std::span<const MapLine> Lines() const { return std::span(line).first(static_cast<size_t>(count)); }
};

void ReadMapDefinition(std::string_view text, MapDefinition& out);

// How a floor is lit. Rows as in RenderInfo.
struct FLOOR_LIGHT {
    Matrix directions{};
    Matrix colours{};
    Vector ambient{};
    Vector fog{};        // near and far distance, value at each
    Vector fogColour{};  // 0 to 255
    Vector background{0, 0, 0, 128};

    void Apply() const;
};
// Of the floor and of its other side.
extern FLOOR_LIGHT MainLight;
extern FLOOR_LIGHT UraLight;

extern int BtRaviaDoorKey;  // the element that doors with bells ask for, 0 to 4
extern float run_speed;     // of the hero on this floor
extern int debugModeFlag;

// Parts of models that move by themselves.
inline constexpr int kFrameAnimations = 48;
extern OBJ_ANIME_SEQ FrameObjAnim[kFrameAnimations];
void StepFloorAnimations();

// Draws the element for this floor's bells.
void DrawDoorElement();
void LoadFloorImages(const MapDefinition& definition, Bytes pack, CDataAlloc2& arena);
void LoadFloorModels(const MapDefinition& definition, Bytes pack, CDataAlloc2& arena, CDungeonMap& map);
