/*
 * Answers the calls about part files through NotBuilt(), giving it the name of the call and, where
 * there is a result, an empty value or null. No argument is read, so parts, arenas and effect
 * lists stay as they were, and callers have to expect a null info header.
 */
#include "town/part_files.h"

#include "core/not_built.h"

PartsImages GetPartsImages(ConstBytes) { return NotBuilt("GetPartsImages", PartsImages{}); }
const EPARTS_INFO_HEADER* LoadPartsInfo(ConstBytes, CDataAlloc2&) {
    return NotBuilt<const EPARTS_INFO_HEADER*>("LoadPartsInfo", nullptr);
}
const EPARTS_INFO_HEADER* EdInitToEPInfo(const INIT_PARTSINFO&, CDataAlloc2&) {
    return NotBuilt<const EPARTS_INFO_HEADER*>("EdInitToEPInfo", nullptr);
}
void LoadMapObject(CMapParts*, const PartsImages&, CDataAlloc2&) { NotBuilt("LoadMapObject"); }
void CopyCMapParts(CMapParts*, CMapParts*, CDataAlloc2&) { NotBuilt("CopyCMapParts"); }
PartsFrames GetPartsFrames(CMapParts*) { return NotBuilt("GetPartsFrames", PartsFrames{}); }
void MakeBoundBox(CMapParts*) { NotBuilt("MakeBoundBox"); }
void InitMapFlag(const EPARTS_FUNC_DATA&) { NotBuilt("InitMapFlag"); }
const EPARTS_INFO_HEADER* LoadPTS(CMapParts*, ConstBytes, const MAP_PARTS_INFO&, EDIT_MAP_INFO&,
                                  std::span<EDIT_EFFECT_INFO>, CMapParts*) {
    return NotBuilt<const EPARTS_INFO_HEADER*>("LoadPTS", nullptr);
}
