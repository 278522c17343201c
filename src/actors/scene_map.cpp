/*
 * Fills and draws the slots of a small scene, and turns a heading by one step. A slot's `tag` is
 * its record in lodTable, and its `number` tells whether it is taken.
 */
#include "actors/scene_map.h"

#include <cmath>

#include "core/numbers.h"
#include "graphics/vecmath.h"

CMapObject* CMap::SetObject(int slot, CFrameVu1* model, int lod, int number) {
    CMapObject* object = GetObject(slot);
    if (!object) return nullptr;
    object->tag = lod;
    object->number = number;
    object->SetFrame(model, 0);
    return object;
}

CMapObject* CMap::SetObject(CFrameVu1* model, int lod, int number) {
    for (int slot = 0; slot < kObjects; slot++) {
        // A negative number marks a free slot, so a model set with one can be replaced by the next
        // search.
        if (objects[slot].number < 0) return SetObject(slot, model, lod, number);
    }
    return nullptr;
}

CMapObject* CMap::GetObject(int slot) { return Within(slot, kObjects) ? &objects[slot] : nullptr; }

void CMap::Draw() {
    for (CMapObject& object : objects) {
        if (!Within(object.tag, kLodRecords)) continue;
        const LOD_DATA& lod = lodTable[object.tag];
        // A first distance not above 0, as in a fresh record, leads to the plain Draw().
        if (lodOn && lod.distance[0] > 0) {
            object.DrawLOD(lod.distance, lod.minLevel, lod.maxLevel);
        } else {
            object.Draw();
        }
    }
}

float unitRotation(const CFrameVu1& frame, float target) {
    static constexpr float kStep = kPi / 12;
    Vector angles;
    frame.GetRotation(angles);
    return AngleLimit(AngleInterpolate(angles.y, target, kStep, kBySteps));
}
