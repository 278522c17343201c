// The ground of a town and all that stands on it.
//
// The player's parts lie in 128 slots; each is a copy of its kind's template. Beside them there are the fixed objects
// of the map, up to four areas that can be built on, and water. Points are those of the world. SetMapParts() and
// DeleteMapParts() are the only ways to change the town: they keep the catalogue's counts, the heights of the ground
// and the shapes of roads and rivers in step. Both refuse with -1 and then change nothing.

#pragma once

#include <span>

#include "actors/water.h"
#include "town/ground/edit_area.h"
#include "town/map/map_parts.h"

class CCamera;
class CCameraFollow;
class CEffectGroup;
class CSaveData;
struct SV_PLACED_PARTS;

// A water surface, by itself or carried by a part.
struct CGroundWater {
    char name[32] = {};  // of a frame in the part's water model that switches it
    int active = 0;
    int follow[3] = {};  // by axis: goes with the camera
    int part_kind = -1;  // of the part that carries it
    Vector offset{};
    Vector shake[4] = {};  // column, row (negative: anywhere), random power, least power
    bool inView = false;
    CWater water;
};

// The frame around the cells that a part would take, of tiles half a cell wide.
struct CPartsCursor {
    void Draw(const Vector& centre, int w, int h) const;

    int pass = 0;  // the group behind which it is drawn; 0: never
    float unitSize = 1;
    CFrameVu1* corner = nullptr;
    CFrameVu1* edge = nullptr;
    CFrameVu1* inner = nullptr;
};

class CEditGround {
public:
    static constexpr int kAreas = 4;
    static constexpr int kParts = 128;
    static constexpr int kObjects = 64;
    static constexpr int kWaters = 4;
    static constexpr int kPeoplePoints = 128;

    constexpr CEditGround() = default;
    // For a new map: nothing is there, not even areas.
    void Initialize();
    // Takes away all that was built.
    void Clear();

    // --- Building

    // Whether a part of this kind can be placed around the point's cell.
    PlaceCheck CheckPlace(int kind, const Vector& point, int rot);
    // Places it and returns its slot. On uneven ground, too, where some parts stand in towns that have been kept.
    int SetMapParts(int kind, const Vector& point, int rot);
    // Whether the part that covers the point can be taken away as far as others are concerned.
    PlaceCheck CheckRemoval(const Vector& point) const;
    // Removes the part that covers the point. What it was and how it stood goes to `kind` and `rot`.
    int DeleteMapParts(int* kind, int* rot, const Vector& point);
    // Gives the piece of river or road on the cell (dx, dz) away from the point the shape that fits its neighbours.
    int SetRiverParts(const Vector& point, int dx, int dz);
    int SetRoadParts(const Vector& point, int dx, int dz);
    void RemakeGrid();

    // A new building drops into its place; until it has landed, no other can be placed.
    void SetBuildEffect(int slot);
    void EffectTask();
    int CheckEffect() const { return effect.frames > 0; }

    // The part at the point that could be picked up is drawn in another light. Its slot.
    int SetFocusParts(const Vector& point);

    // --- Questions

    int GetAreaCode(const Vector& point) const;  // -1: no area
    float GetAlt(const Vector& point) const;     // of the ground; 0 outside
    int GetAlt_i(const Vector& point) const;     // in steps
    int GetPartsID(const Vector& point) const;   // slot of the part that covers the point
    CMapParts* GetParts(const Vector& point);
    CMapParts* GetPartsObject(int kind);  // the first placed part that counts as this kind

    // Parts and fixed objects near a box; these by their own box, if there is one. How many.
    int GetNearParts(std::span<CMapParts*> out, const CBoxVu0& box, const CBoxVu0* objectBox = nullptr);
    void MakePartsBox();
    // Around all that was built in the point's area.
    void GetPartsBox(CBoxVu0& box, const Vector& point) const;

    // The middle of a random free cell that lies not farther from the centre than its w (0: anywhere), and not nearer
    // to the others than theirs. 0: there is none.
    int GetRandomPlanePos(Vector& out, std::span<const Vector> avoid, const Vector& centre) const;
    // Where a villager stands, if the part with the place does. w: their heading.
    const EPARTS_FUNC_DATA* GetPeoplePos(int id, Vector& out);
    void AddPeoplePoint(const EPARTS_FUNC_DATA& point, CMapParts& owner);

    // Triangles to walk on and run into; how many were written.
    int PickUpPoly(std::span<CCPoly> out, const Vector& point);
    int PickUpPoly(std::span<CCPoly> out, const CBoxVu0& box, int typedOnly);  // 1: of placed parts no buildings
    int PickUpEditAreaPoly(std::span<CCPoly> out, const Vector& point) const;
    // Those that keep the camera out.
    enum CameraPolyFlags { kCameraObjects = 1, kCameraParts = 2 };
    int PickUpCameraPoly(std::span<CCPoly> out, const CBoxVu0& box, int flags);

    // --- Wishes: where the people want their houses. The results lie in the catalogue

    void RequestCheck();

    // --- Drawing

    // Which areas are seen in this frame, before anything is drawn. Areas farther away than the limit aren't; below 0:
    // without a limit.
    void EditAreaClip(const CCamera* camera, float limit);
    void DrawBaseGround();
    // What belongs to a group (PartsGroup), with levels of detail between the given ones. What lies around the areas
    // can be darker than what stands on them.
    void Draw(float time, int group, int partA, int partB, int objectA, int objectB, float lightAround = 1);
    // The frame around the cells that a part would take, and the part above them. `cursor` is moved to its cell;
    // `shown` glides after it.
    void DrawPartsCursor(int kind, Vector& cursor, Vector& shown, int rot, Vector& rotation, int pass);
    void StepWater();
    void DrawWater(int group);
    // Puts the water surfaces in their places. False: none is in view.
    bool PlaceWaterSurface(const CCamera& camera);
    void DrawWaterSurface();
    void DrawRipple(int group);
    // Of what stands between two depths.
    void DrawShadow(float nearDepth, float farDepth);
    void DrawEffect(const CCamera& camera, float time, CEffectGroup* group);

    // --- Storage

    // Writes the layout to the development host.
    void Save();
    // Builds the town anew from a layout file (formats.h). None: "gdata0.edt" from the disc.
    void Load(ConstBytes layout);
    void Save(int town, CSaveData* saveData);
    void Load(int town, CSaveData* saveData);

    // --- Handed over by whoever loads a map

    int mapNo = 0;
    CEditArea* area[kAreas] = {};  // ends at the first null
    CEditPartsInfo* catalogue = nullptr;
    std::span<CMapParts> kinds;        // a template for each kind
    std::span<CMapParts> riverPieces;  // by shape; then the bridge and a square of water
    std::span<CMapParts> roadPieces;
    CMapParts mapObject[kObjects];  // the map's fixed objects
    CGroundWater water[kWaters];
    CPartsCursor cursor;

    CMapParts parts[kParts];  // what the player built; number below 0: a free slot
    int areaShown[kAreas] = {1, 1, 1, 1};
    int focusSlot = -1;
    int waterHidden = 0;    // 1: no water is drawn of what the player built
    Vector clipCentre{};    // parts around it are drawn, as far as
    float clipRadius = -1;  // this; below 0: all are

private:
    struct BuildEffect {
        int frames = -1;
        int slot = -1;
        float target = 0;
        float step = 0;
    };
    struct PeoplePoint {
        const EPARTS_FUNC_DATA* point = nullptr;
        CMapParts* owner = nullptr;
    };

    void LayFixedRiver();
    void Build(std::span<SV_PLACED_PARTS> layout);  // puts it into another order
    // The straight piece of river whose place a bridge would take, or what stands in a river. -1: there is none.
    int FindRiverFor(const CMapParts& part, const Vector& point) const;
    int FindFreeSlot() const;
    void RemoveRoads(const CEditArea& ground, const CMapParts& part, const Vector& point);
    void ShapeNeighbours(const Vector& point, int (CEditGround::*shape)(const Vector&, int, int));
    bool IsAreaShown(const CMapParts& part) const;
    bool IsClipped(const CMapParts& part) const;
    template <typename Function>
    void ForShownParts(Function&& function);

    BuildEffect effect;
    PeoplePoint people[kPeoplePoints];
    int peopleCount = 0;
};
// 1: the river there is part of the landscape. Parts on it stay, and only a bridge may be built.
int CheckDelete(const CEditArea* area, const CMapParts* part, const Vector& point);
