// A rectangle of a town that can be built on: a grid of cells.
//
// A cell knows which placed part covers it, as what kind of ground, and how high it has been raised. Cells are asked
// for by their place in the grid (x, z) or by a point of the world. What lies outside answers -1, heights 0.

#pragma once

#include <span>

#include "graphics/collision_types.h"
#include "graphics/mglib.h"
#include "town/map/map_records.h"

class CFrameVu1;
class CMapParts;

struct GridCell {
    int x, z;
    bool operator==(const GridCell&) const = default;
};

// What keeps a part from a place, or in it.
enum PlaceObstacle {
    kNoObstacle,
    kBeyondEdge,
    kOtherPart,     // in the way
    kHighGround,    // water lies low
    kWatersMeet,    // rivers and lakes keep apart
    kNoRiverThere,  // it takes the place of a straight piece of river
    kAllPlaced,     // of this kind
    kNoMoreParts,   // fit into the town
    kUnevenGround,  // it would hang in the air, or stand in a yard's wall
    kHoldsOther,    // one that stands half on it would
};
struct PlaceCheck {
    PlaceObstacle obstacle = kNoObstacle;
    int slot = -1;  // of the other part
};

class CEditArea {
public:
    static constexpr int kMaxSide = 16;
    static constexpr int kMaxAlt = 127;  // steps

    constexpr CEditArea() = default;
    void Initialize() { *this = CEditArea(); }
    void Clear();
    void SetMapInfo(int newMapNo, int newAreaId);
    void SetSize(int newWidth, int newHeight, float newUnitSize, float newUnitAlt);
    void SetOffset(const Vector& corner) { offset = corner; }
    void SetGridFrame(CFrameVu1* frame) { gridFrame = frame; }

    int GetMapNo() const { return mapNo; }
    int GetAreaID() const { return areaId; }
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    float GetUnitSize() const { return unitSize; }
    float GetUnitAlt() const { return unitAlt; }
    const Vector& GetOffset() const { return offset; }
    CFrameVu1* GetGridFrame() const { return gridFrame; }

    // Between the world and the grid. A cell stands for its corner.
    GridCell GetCell(const Vector& point) const;
    Vector GetPos(int x, int alt, int z) const;
    // The point's cell corner, at a whole step of height.
    Vector GetGrid(const Vector& point) const;
    int CheckArea(const Vector& point) const;
    // Whether a footprint around the point's cell lies inside.
    int CheckAreaRect(const Vector& point, int w, int h) const;

    void SetAlt(int x, int z, int steps);
    void AddAlt(int x, int z, int steps);

    int GetPartsNo(int x, int z) const;
    int GetPartsID(int x, int z) const;     // slot of the placed part
    int GetPartsExtra(int x, int z) const;  // GroundType
    int GetAlt_i(int x, int z) const;       // in steps
    float GetAlt(int x, int z) const;       // in the world
    int GetAlt_i(const Vector& point) const;
    float GetAlt(const Vector& point) const;
    int SearchPartsID(const Vector& point) const;
    int SearchPartsExtra(const Vector& point) const;

    // Whether a part of this kind may stand there, turned so. Leaves it turned.
    PlaceCheck CheckParts(CMapParts* part, const Vector& point, int rot) const;
    // Whether the ground that it would cover there is of one height.
    bool IsLevel(const CMapParts& part, const Vector& point) const;
    // The slot of a part that stands half on the ground which this one raises there. -1: none does.
    int FindHalfOn(const CMapParts& part, const Vector& point) const;
    // Stamps the footprint of parts[slot] on the ground, or wipes it off.
    void SetMapParts(int slot, std::span<CMapParts> parts, const Vector& point);
    int DeleteMapParts(int slot, std::span<CMapParts> parts, const Vector& point);

    // Which piece of river or road fits the cell's neighbours: shape * 16 + quarter turns, shape from 1 on. -1: none.
    // They set nothing.
    int SetRiverParts(int x, int z) const;
    int SetRoadParts(int x, int z) const;
    // 1: water runs from one cell to the other. Clear the marks before each search.
    void ChainWorkClear();
    int CheckRiverChain(int x, int z, int toX, int toZ);

    // The slots of the parts in a rectangle of cells, each once. How many.
    int GetPartsRect(const RECT& rect, std::span<int> out) const;

    // Around all that has been built here.
    void MakePartsBox();
    const CBoxVu0& GetPartsBox() const { return partsBox; }

    // The ground as triangles to walk on: two a cell, where it isn't open.
    int PickUpPoly(std::span<CCPoly> out, const RECT& cells) const;
    int PickUpPoly(std::span<CCPoly> out, const Vector& point) const;
    int PickUpPoly(std::span<CCPoly> out, const CBoxVu0& box) const;

    // The grid's model, with holes where the ground is open. MarkGrid(): it is made anew when it is next drawn.
    void RemakeGrid();
    void MarkGrid() { gridDirty = 1; }
    void DrawGrid();

private:
    struct Cell {
        int partsNo = -1;
        int alt = 0;
        int partsId = -1;
        int code = -1;
        int extra = -1;
    };

    bool Inside(int x, int z) const { return x >= 0 && x < width && z >= 0 && z < height; }
    template <typename Function>
    void ForFootprint(const CMapParts& part, const Vector& point, Function&& function) const;

    int areaId = 0;
    int mapNo = 0;
    int width = kMaxSide;
    int height = kMaxSide;
    Vector offset{};
    float unitSize = 1;
    float unitAlt = 1;
    Cell cells[kMaxSide][kMaxSide];  // by x, then z
    bool chainWork[kMaxSide][kMaxSide] = {};
    CFrameVu1* gridFrame = nullptr;
    CBoxVu0 partsBox{};
    int gridDirty = 1;
    int gridRebuild = 4;  // frames for which the model is still made anew
};
