// A floor of a dungeon as a whole: how it is laid out, what lies there, how it looks.
//
// The party is on one of two: the floor itself, or its other side behind the mirror. Random floors follow from their
// code. A floor is loaded first (floor_loading.h), then built, then filled:
//     buildRandomMap(rooms, 1); buildEventData(...); DrawMapCalc(1); map events; FlushCheckMask();
//
// Each frame: StepNPC() and StepTrapCircle(); then the Draw... functions in their order below.

#pragma once

#include "actors/fire.h"
#include "actors/npc.h"
#include "actors/water.h"
#include "battle/floor.h"
#include "dungeon/floor_generator.h"
#include "graphics/texture_blocks.h"

class CCamera;

struct MAP_LOCK_DOOR {
    int active = 0;
    int doorX = 0, doorY = 0;
    float keyX = 0, keyY = 0;  // of the box with its key, in cells
};

// Somebody who belongs to a part, and stands wherever the floor shows it.
struct FLOOR_NPC {
    static constexpr int kDraws = 16;

    CNPCharacter chara;
    Vector offset{};
    Vector rotation{};
    int part = 0;
    int inUse = 0;
    int enabled = 0;
    int motion = -1;    // -1: stands still
    int drawCount = 0;  // of this frame
    Vector drawPos[kDraws] = {};
    int drawRot[kDraws] = {};
};

class CDungeonMap : public CFloor {
public:
    static constexpr int kNpcs = 4;
    static constexpr int kBackgrounds = 6;
    static constexpr int kDummies = 8;

    void initalize();
    // The same before another floor's models are loaded; the view keeps its range.
    void initSubmap(CDataAlloc2& arena);

    // Up to 16 rooms. random 0: a floor's other side, which has neither stairs nor doors for single members.
    void buildRandomMap(int rooms, int random);
    void DrawGateKey();
    // Boxes, chalk rings and, with `pieces`, town pieces. Does nothing on fixed floors.
    void buildEventData(int floor, int random, int pieces);
    // Puts the part that only this member opens somewhere; how many places there were.
    int SetCharaDoor(int member);

    // On a fixed floor: parts that stand on the grid are found by their cell, for water, healing and the map.
    void FillCells();

    CFrame* GetFrameSearch(const char* name);
    void DrawMapCalc(int mode);

    // What the party has seen of it.
    void checkMask(float x, float z);
    void FlushCheckMask();
    void DrawMiniMap(const Vector& hero, float angle);

    void SetNPC(int slot, Bytes pack, int part, const Vector& offset, const Vector& rotation, int enabled, int motion,
                CDataAlloc2& arena);
    void NPCSetMotion(int slot, int motion, float speed = -1, int flags = 0);
    void StepNPC();

    // What shut a way there no longer bars it, and is soon gone from sight. The cell becomes that part.
    void OpenWay(MAPPARTS& cell, int part);

    void DrawBGModel(const CCamera& camera);
    void DrawDummyModel(const CCamera& camera);
    void DrawMap(const CCamera& camera);
    void DrawMapFreeStyle();
    void DrawOpenedWay();
    void DrawMapAgain();  // what DrawMap() or DrawMapFreeStyle() has drawn in this frame
    void DrawItemBox(const Vector& hero);
    void DrawAtraBoll(const Vector& hero);
    void DrawNPCDraw();
    void DrawWater(const Vector& hero, int mute);
    void DrawRaster(const Vector& hero);
    void DrawFire(const Vector& hero, const CCamera& camera);
    void DrawFireFreeStyle(const Vector& hero, const CCamera& camera);
    void DrawTrapCircle(const Vector& hero, CCharacter& ring);

    float viewRange = 4;  // cells
    int mapCode = 0;
    int gateKeyNo = 0;   // what its stair asks for, and monsters can carry
    FloorLayout layout;  // of a random floor
    MAP_LOCK_DOOR lockDoor;

    int roomSeen[FloorLayout::kRooms] = {};
    int cellSeen[kFloorCells] = {};

    CFrame* bgModel[kBackgrounds] = {};
    int bgCount = 0;
    CFrame* dummyModel[3] = {};  // by size
    int dummyModelCount = 0;
    Vector dummyPos[kDummies] = {};
    int dummyKind[kDummies] = {};
    int dummyCount = 0;

    CFireOmni fire;
    CWater water;
    FLOOR_NPC npcs[kNpcs];

private:
    void ClearNPC_Cash();
    void ReservNPC_Draw(int part, float x, float y, float z, int rot);
    void DrawCell(int index);
    void DrawOverlayAreas(const MAPPARTS& cell, int x, int z);
    template <typename Function>
    void ForLights(const CDungeonParts& part, int turns, const Vector& origin, Function function) const;

    int waterFrame = 0;
    struct {
        int cell = 0, part = 0;  // where it was shut, and by what
        int frames = 0;          // until that has gone
    } opened;
};

// The floor itself, and its other side.
extern CDungeonMap MainDungeonMap;
extern CDungeonMap UraDungeonMap;
extern CDungeonMap* NowDngMap;  // one of them
void SetNowDungeonMap(CDungeonMap& map);
