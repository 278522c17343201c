// How those who walk a town or a house touch it: the triangles around them, and what the floor does to them.

#pragma once

#include <cstdio>
#include <span>

#include "core/dataset.h"
#include "graphics/collision_types.h"

class CCharacter;

// Triangles for a query, gathered from several sources into the scratch arena, which is emptied for them. What finds no
// room is left out.
class CNearPolys {
public:
    static constexpr int kRoom = 400;
    static constexpr int kMany = 200;  // more are a sign of a part with too fine a mesh

    CNearPolys() {
        static constexpr int kUnits = kRoom * static_cast<int>(sizeof(CCPoly)) / kUnitSize;
        WorkBuffer.Clear();
        room = {reinterpret_cast<CCPoly*>(WorkBuffer.Alloc(kUnits)), kRoom};
    }

    // gather(std::span<CCPoly>) writes into the room that is left and returns how many it wrote.
    template <typename Gather>
    void Add(Gather&& gather) {
        count += static_cast<size_t>(gather(room.subspan(count)));
    }
    std::span<const CCPoly> All() const { return room.first(count); }
    bool Empty() const { return count == 0; }

    void ReportIfMany() const {
        if (count > kMany) std::printf("cpoly over!!!! %zu\n", count);
    }

private:
    std::span<CCPoly> room;
    size_t count = 0;
};

// What a floor is to those who stand on it (CCPoly::groundKind).
enum FloorKind {
    kFloorDims = 2,     // in the shadow of something
    kFloorTint0 = 3,    // in the light of the map's first colour for characters
    kFloorTint1 = 4,    // and of its second
    kFloorNarrow = 10,  // the camera stays high. So it does behind low walls of that kind
};

// The floor at somebody's feet, and their place on it. Whoever was put into the ground comes up onto it, rather than
// fall to what lies below. False: there is none.
bool FindFloor(CCPoly& floor, Vector& foot, std::span<const CCPoly> polys, const Vector& at);
// Null: no floor.
void SetFloorLight(CCharacter& chara, const CCPoly* floor);
// During events: the hero and those who are seen stand on the floor at their feet, as far as the event wants it;
// without one they stay where they are. The place gathers the triangles around each.
void PutEverybodyOnFloor(void (*gather)(const Vector& at, CNearPolys& polys));
