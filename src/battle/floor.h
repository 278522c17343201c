// The floor underfoot: what fighters, monsters and thrown things ask about it.
//
// A floor is a grid of 20 x 20 cells, each 160 units wide. On a random floor a cell names one of the floor's parts, and
// parts are shared by all cells that look alike; on a fixed one the parts stand where they were built. Boxes, town
// pieces and chalk rings lie on it.
//
// Questions about places cost one look at each thing that lies there. Gathering collision triangles moves the parts'
// models to the cells around the place: cheap, but not free.

#pragma once

#include <bitset>
#include <cmath>
#include <cstdint>
#include <span>

#include "battle/floor_fields.h"
#include "graphics/frame.h"

inline constexpr int kFloorSide = 20;
inline constexpr int kFloorCells = kFloorSide * kFloorSide;
inline constexpr float kCellSize = 160;

// The column or row of a world coordinate.
constexpr int FloorCell(float coordinate) { return static_cast<int>((coordinate + kCellSize / 2) / kCellSize); }
// The heading of a model after so many quarter turns, in radians. Sums that go beyond 3 go on from 1.
constexpr int LimitTurns(int turns) { return turns > 3 ? turns - 3 : turns; }
float TurnAngle(int turns);
constexpr Vector CellCentre(int x, int y) {
    return {kCellSize * static_cast<float>(x), 0, kCellSize * static_cast<float>(y), 1};
}

struct MAPPARTS {
    int part = -1;    // index of `parts`; -1: nothing is there
    int rot = 0;      // quarter turns
    float dist = -1;  // from the viewer, as of the last frame
    int drawn = 0;    // in the last frame
};

// Parts of random floors that the rules know.
enum FloorPart {
    kWay = 0,
    kWayBend = 1,
    kWayCross = 2,
    kWayJunction = 3,
    kWayEnd = 4,
    kRoomWall = 5,  // 5 to 8: on the north, east, south and west side
    kRoomDoor = 9,  // to 12, likewise
    kRoomCorner = 13,
    kRoomFloor = 17,
    kScreenEnd = 18,
    kScreenDoor = 22,
    kScreen = 26,
    kDownStair = 30,  // which the party comes down
    kUpStair = 31,    // which leads on
    kNiche = 32,
    kLockedDoor = 36,  // to 39
    kStart = 40,       // the mirror to the floor's other side, where the party starts there
    kEdge = 44,
    kShelf = 45,
    kPump = 46,
    // What only one member opens.
    kHeroDoors = 55,  // a door and 46, 51 or 55
    kBlind = 59,
    kGap = 68,
    kFrozenDoor = 69,
};
constexpr bool IsSealed(int part) { return part >= kBlind && part <= kFrozenDoor; }

struct MAP_EVENT {
    enum Kind { kFree = -1, kBox = 2, kPiece = 3, kMimic = 8 };

    Kind kind = kFree;
    int state = 0;
    int cellX = 0, cellZ = 0;  // of a box: its place, cut off to whole units
    Vector pos{};              // where the hero has to stand,
    float radius = 0;          // as near as this
    int index = 0;             // of the box or ball
    int flag = 0;
};

struct MAP_ITEM_BOX {
    enum Type { kLarge = 0, kSmall = 1 };

    int active = 0;
    Vector pos{};
    int itemNo = 0;
    int closed = 0;
    Type boxType = kLarge;
    float heading = 0;   // where its lock looks
    float lidAngle = 0;  // degrees
    int extra = 0;       // trap, 0: none

    // A place on the side of its lock, so far from its middle.
    Vector Before(float distance) const {
        return {pos.x + distance * std::sin(heading), pos.y, pos.z + distance * std::cos(heading), 1};
    }
};

struct MAP_ATRA_BALL {
    Vector pos{};
    int atraNo = 0;  // index in the dungeon's list of pieces
    int active = 0;
    float bobPhase = 0;
};

struct MAP_TRAP_CIRCLE {
    enum State { kOff, kArmed, kSprung };

    Vector pos{};
    State state = kOff;
    int trapKind = 0;  // 0 to 9
    float timer = 0;
};

// Where things may lie on a part: up to four rectangles, in tenths from the cell's centre.
struct FREE_AREA {
    struct Rect {
        int8_t x0, z0, x1, z1;
    };
    int8_t part;
    int8_t count;
    int8_t turns;  // beside those of the cell
    Rect areas[4];
};

// Such a rectangle on a cell, turned with it.
CBoxVu0 AreaInWorld(const FREE_AREA::Rect& area, int turns, int x, int y);

// One kind of part with its models.
class CDungeonParts {
public:
    static constexpr int kModels = 6;
    static constexpr int kLights = 6;
    struct Light {
        enum Kind { kLamp = 2, kFire = 3 };
        Vector pos{};  // in tenths
        Kind kind = kLamp;
    };

    void initalize() { *this = CDungeonParts(); }
    // In its models, then in what is stood on, then in what the camera runs into. Null: nowhere.
    CFrame* GetSearchFrame(const char* name) const;
    void SetHealZone(const Vector& centre, float sizeX, float sizeZ);
    // Places the models without drawing them. mode 1: on a cell; else where the part was built.
    void DrawCalc(int x, int y, int rot, int mode);
    void Draw();

    bool IsUsed() const { return subFrame[0] != nullptr; }

    int16_t partId = 0;  // its first tile on the map
    CFrame* camFrame = nullptr;
    CFrame* colFrame = nullptr;
    int16_t colRot = 0;
    int16_t lightNum = 0;
    Light lights[kLights];
    int water = 0;  // 1: it has a surface
    Vector waterCorner[4] = {};
    spRGBA waterColor{};
    int waterModel = 0;
    Vector pos{};
    int16_t rotY = 0;
    Vector offset[kModels] = {};
    float subRot[kModels] = {};
    Vector healPos{};
    float healRadius = 0;  // size in x
    float healValue = 0;   // size in z
    int healOn = 0;
    CFrame* subFrame[kModels] = {};
    int oneOf = 0;  // so many of them, the last ones, take turns from cell to cell

private:
    void PlaceModels();
};

class CFloor {
public:
    static constexpr int kParts = 72;
    static constexpr int kEvents = 48;
    static constexpr int kBoxes = 24;
    static constexpr int kBalls = 8;
    static constexpr int kTraps = 3;
    enum BoxModel { kLargeLid, kLargeBody, kLargeCollision, kSmallLid, kSmallBody, kSmallCollision, kWaterModel };

    MAPPARTS* CellAt(int x, int y);
    MAPPARTS* CellAt(const Vector& pos) { return CellAt(FloorCell(pos.x), FloorCell(pos.z)); }

    // Both return nothing placed (-1, or no event) when all places are taken. A box opens from the side of its lock,
    // which looks to the given quarter, or away from a wall there.
    int SetTreasureBox(const Vector& pos, int itemNo, MAP_ITEM_BOX::Type boxType, int extra = 0, float heading = 0);
    void SetAtraBoll(const Vector& pos, int atraNo);
    // A box that is a monster.
    void SetMimicEvent(float x, float y, float z, int itemNo, MAP_ITEM_BOX::Type boxType);
    void RsetMimicEvent();

    // What the hero stands at; -1: nothing.
    int GetActiveIvent(const Vector& pos) const;

    // 1: nothing lies nearer.
    int CheckTreasureBox(const Vector& pos, float dist) const;
    int CheckAtra(const Vector& pos, float dist) const;
    // Null: none lies nearer.
    MAP_TRAP_CIRCLE* CheckTrapCircle(const Vector& pos, float dist);
    // All three at once.
    bool IsSpotFree(const Vector& pos, float dist);

    void initTrapCircle();
    void SetupTrapCircle(const Vector& pos);
    // The ring that has just been stepped on; null: none.
    MAP_TRAP_CIRCLE* DistTrapCircle(const Vector& hero);
    void StepTrapCircle();

    // Boxes, balls, rings and all that can be touched.
    void ClearContents();

    // A random point on the free areas of some cells. 0: there are none, and `out` stays as it is.
    int SearchiDoPutArea(int x, int y, int w, int h, Vector& out) const;

    // Where most room lies before a place, in quarter turns from that heading: in a corridor, along it.
    float FreeHeading(const Vector& place, float first);

    // The collision triangles around a point, up to `radius` aside and `radius * heightScale` above and below.
    int setCollisionData(std::span<CCPoly> polys, const Vector& pos, float radius, float heightScale);

    MAPPARTS cells[kFloorCells];
    CDungeonParts parts[kParts];  // the list ends at the first unused one
    int randomFloor = 0;
    std::bitset<kFloorCells> sealed;       // one gets there only past what one member opens
    std::span<const FREE_AREA> freeAreas;  // of this dungeon

    MAP_EVENT events[kEvents];
    MAP_ITEM_BOX boxes[kBoxes];
    int boxCount = 0;  // placements so far
    MAP_ATRA_BALL atraBalls[kBalls];
    int atraCount = 0;
    MAP_TRAP_CIRCLE traps[kTraps];

    CFrame* boxModel[7] = {};
    CFrame* atraModel = nullptr;
    CFrame* colModel = nullptr;  // of a ball

private:
    MAP_EVENT& TakeEvent();
    int CreateCollision(std::span<CCPoly> polys, const CBoxVu0& box, int count) const;
};
// The floor that the party is on. Never null while a dungeon runs.
extern CFloor* NowFloor;
