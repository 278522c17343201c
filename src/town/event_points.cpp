/*
 * Answers every question about event points without looking at the arguments: each function hands
 * its name to NotBuilt, those with a result along with a 0. Output spans, pointers and references
 * aren't written here, so a caller finds in them what it had put there.
 */
#include "town/event_points.h"

#include "core/not_built.h"

int EdInitEventPoint(CMapParts*, std::span<const int16_t>, std::span<const EPARTS_FUNC_DATA>,
                     std::span<ED_EVENT_POINT>) {
    return NotBuilt("EdInitEventPoint", 0);
}
int CheckEventPoint(const ED_EVENT_POINT*, float) { return NotBuilt("CheckEventPoint", 0); }
int EdGetEvent(std::span<const ED_EVENT_POINT>, ED_EVENT_PARAM*, const Vector&, const Vector&, float) {
    return NotBuilt("EdGetEvent", 0);
}
int EdSearchEvent(ED_EVENT_PARAM*, const char*, int, float) { return NotBuilt("EdSearchEvent", 0); }
void EdEventPointDraw(std::span<const ED_EVENT_POINT>, float) { NotBuilt("EdEventPointDraw"); }
int EdEventPointCpPoly(const Vector&, std::span<const ED_EVENT_POINT>, std::span<CCPoly>, float) {
    return NotBuilt("EdEventPointCpPoly", 0);
}
int GetPosRot(CMapObject*, Vector&, Vector&) { return NotBuilt("GetPosRot", 0); }
