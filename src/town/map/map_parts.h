// One part of a town: a template of the catalogue, a piece of road or river, a fixed object of the map, or what the
// player placed.
//
// Placed parts are copies of their templates and share the models, so a frame that is switched off in a template is off
// in all of them. Of CMapObject's fields, `number` is the part's index among its templates (negative: a free slot) and
// `tag` the group in which it is drawn (PartsGroup).

#pragma once

#include "actors/object.h"
#include "actors/part_effects.h"
#include "graphics/collision_types.h"
#include "party/parts_catalogue.h"
#include "town/map/map_records.h"

// Any number of quarter turns as one from -1 to 2.
constexpr int QuarterTurns(int turns) { return ((turns + 1) & 3) - 1; }

class CMapParts : public CMapObject {
public:
    static constexpr int kEffects = 24;

    constexpr CMapParts() = default;
    void Initialize();

    void SetRotY(int quarterTurns);
    int GetRotY() const { return rot_y; }

    // The footprint in cells, as the part is turned. Without one: a single cell that nothing is done to.
    bool HasFootprint() const { return Footprint() != nullptr; }
    int GetWidth() const;
    int GetHeight() const;
    int GetInfoData(int x, int z) const;  // CellCode
    int ChangeAltData() const;            // 1: raises the ground
    int ChangeDigData() const;            // 1: opens it

    // What takes the place of a straight piece of river.
    bool StandsInRiver() const { return ground_type == kGroundBridge || ground_type == kGroundOnRiver; }

    // Whether the part and a box touch, seen from above. The second is exact for parts that stand askew.
    int CheckBox(const CBoxVu0& box) const;
    int CheckBox2(const CBoxVu0& box) const;

    using CObject::SetRotation;
    void FrameObjectOnOff(const char* name, int state) override;
    int DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel) override;
    // With the lamps that the part carries.
    void DrawParts(float time, std::span<const float, kLevels> limits, int minLevel, int maxLevel);
    void DrawEffect(const CCamera& camera, float time, CEffectGroup* group);

    int catalogue_kind = -1;  // the kind it counts as
    int area_no = -1;
    int rot_y = 0;                 // quarter turns, -1 to 2
    CFrameVu1* lod_low = nullptr;  // the coarsest model
    CFrameVu1* water_frame = nullptr;
    const EDITPARTS_INFO* info = nullptr;
    std::span<const EPARTS_FUNC_DATA> func;
    int value = 0;
    int ground_type = kGroundPlain;
    float lift = 0;
    float unit_size = -1;  // of the area's cells
    CBoxVu0 box{};         // of the part as it stands unturned at the origin
    CBoxVu0 walls{};       // the same of what one runs into
    enum LeftOut { kStands, kForThisShot, kForThisEvent } leftOut = kStands;  // of a scene (scene_view.h)
    EDIT_EFFECT_INFO* effect[kEffects] = {};                                  // null: none

private:
    const EPARTS_INFO_HEADER* Footprint() const { return info ? info->header_info : nullptr; }
};
