// Part files: the models of a part of a town, and the points at which something belongs to it. Doors, people, fires,
// things that move or are there only at some hours.
//
// The part files of a map lie together in its scene (core/parts_table.h). Bytes are described in formats.h. What is
// damaged or missing is left out.

#pragma once

#include "core/dataset.h"
#include "town/map/map_info.h"
#include "town/map/map_parts.h"

// The models in a part file; empty: there is none. By PartsModel.
struct PartsImages {
    ConstBytes model[kPartsModels];
};
PartsImages GetPartsImages(ConstBytes partFile);

// Copies what the file says about the part into the arena. Null: damaged.
const EPARTS_INFO_HEADER* LoadPartsInfo(ConstBytes partFile, CDataAlloc2& arena);
// The same from the map description, for a part without a file.
const EPARTS_INFO_HEADER* EdInitToEPInfo(const INIT_PARTSINFO& source, CDataAlloc2& arena);

// Builds the part's models; the same part of another object can be copied instead, and then shares the meshes.
void LoadMapObject(CMapParts* parts, const PartsImages& images, CDataAlloc2& arena);
void CopyCMapParts(CMapParts* parts, CMapParts* source, CDataAlloc2& arena);

// All models of a part, the collision models placed where it stands: what its animations move together.
struct PartsFrames {
    CFrame* frame[kPartsModels];
};
PartsFrames GetPartsFrames(CMapParts* parts);
// Around all that can be seen of the part or run into.
void MakeBoundBox(CMapParts* parts);

// Flags of the map have a first value, which they get on the first visit.
void InitMapFlag(const EPARTS_FUNC_DATA& point);

// An effect of the part, in a free place of the table. Points for something else aren't entered.
void EnterPartsEffect(CMapParts* parts, const EPARTS_FUNC_DATA& point, std::span<EDIT_EFFECT_INFO> effects);

// Loads a part of the map: models, animations, effects, timers and event points, which go into the tables of the map
// description. `source`: a part that came from the same file. Null: there is no such part, or it is damaged.
const EPARTS_INFO_HEADER* LoadPTS(CMapParts* parts, ConstBytes partFile, const MAP_PARTS_INFO& info, EDIT_MAP_INFO& map,
                                  std::span<EDIT_EFFECT_INFO> effects, CMapParts* source);
