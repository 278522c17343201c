/*
 * Keeps the state of a dungeon floor: its parts and the grid of cells they lie on, the cells and
 * rooms already seen, and the people who stand on certain parts. One part can serve many cells, so
 * a person on it may have to appear in several places. For that, ClearNPC_Cash empties the list of
 * places, ReservNPC_Draw adds one for each place of the part, and DrawNPCDraw then draws them all.
 */
#include "dungeon/dungeon_map.h"

#include <algorithm>
#include <cstdio>

#include "battle/dungeon_services.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/mds_file.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"

constinit CDungeonMap MainDungeonMap;
constinit CDungeonMap UraDungeonMap;
constinit CDungeonMap* NowDngMap = &MainDungeonMap;

// Both pointers have to name the same floor, so a change of map goes through here.
void SetNowDungeonMap(CDungeonMap& map) {
    NowDngMap = &map;
    NowFloor = &map;
}

// Models are only forgotten here, not freed. viewRange goes back to 4, which is why initSubmap
// saves it around the call.
void CDungeonMap::initalize() {
    static constexpr float kViewRange = 4;
    for (CFrame*& frame : bgModel) frame = nullptr;
    for (CFrame*& frame : dummyModel) frame = nullptr;
    for (CFrame*& frame : boxModel) frame = nullptr;
    atraModel = nullptr;
    colModel = nullptr;
    bgCount = 0;
    dummyModelCount = 0;
    dummyCount = 0;
    for (CDungeonParts& part : parts) part.initalize();
    for (MAPPARTS& cell : cells) cell = {};
    for (int& seen : cellSeen) seen = 0;
    for (int& seen : roomSeen) seen = 0;
    layout = {};
    lockDoor = {};
    opened = {};
    for (FLOOR_NPC& npc : npcs) {
        npc.chara.Initialize();
        npc.inUse = 0;
        npc.enabled = 0;
        npc.drawCount = 0;
    }
    ClearContents();
    viewRange = kViewRange;
}

void CDungeonMap::initSubmap(CDataAlloc2& arena) {
    static constexpr int kWaterPoints = 32;
    const float range = viewRange;
    initalize();
    viewRange = range;
    water.SetSize(kWaterPoints, kWaterPoints, &arena);
}

// Parts have to be filled without gaps, because the first unused one ends the loop. A part whose
// first offset lies outside the grid is skipped; of two on one cell the later wins.
void CDungeonMap::FillCells() {
    sealed.reset();
    for (MAPPARTS& cell : cells) cell = {};
    for (int i = 0; i < kParts && parts[i].IsUsed(); i++) {
        MAPPARTS* cell = CellAt(parts[i].offset[0]);
        if (cell) *cell = {.part = i, .rot = static_cast<int>(parts[i].subRot[0])};
    }
}

CFrame* CDungeonMap::GetFrameSearch(const char* name) {
    for (const CDungeonParts& part : parts) {
        CFrame* found = part.GetSearchFrame(name);
        if (found) return found;
    }
    return nullptr;
}

// In mode 1 the cells decide, and one part may lie on several of them. Its position and turn
// therefore have to be set right before each DrawCalc, and it keeps those of its last cell. In
// other modes each used part is handled once.
void CDungeonMap::DrawMapCalc(int mode) {
    if (mode != 1) {
        for (CDungeonParts& part : parts) {
            if (!part.IsUsed()) break;
            part.DrawCalc(0, 0, 0, mode);
        }
        return;
    }
    for (int i = 0; i < kFloorCells; i++) {
        if (!Within(cells[i].part, kParts)) continue;
        const int x = i % kFloorSide;
        const int z = i / kFloorSide;
        CDungeonParts& part = parts[cells[i].part];
        part.rotY = static_cast<int16_t>(cells[i].rot);
        part.pos = CellCentre(x, z);
        part.DrawCalc(x, z, cells[i].rot, 1);
    }
}

// Entering a room uncovers all of it: one at x 3 with width 4 covers cells 3 to 6. The cell itself
// is marked too, which uncovers ways outside rooms step by step.
void CDungeonMap::checkMask(float x, float z) {
    const int cellX = FloorCell(x);
    const int cellZ = FloorCell(z);
    for (int i = 0; i < layout.roomCount; i++) {
        const MAP_ROOM& room = layout.rooms[i];
        if (roomSeen[i] || !Within(cellX - room.x, room.w) || !Within(cellZ - room.y, room.h)) continue;
        roomSeen[i] = 1;
        for (int row = 0; row < room.h; row++) {
            std::fill_n(&cellSeen[room.x + kFloorSide * (room.y + row)], room.w, 1);
        }
    }
    if (CellAt(cellX, cellZ)) cellSeen[cellX + kFloorSide * cellZ] = 1;
}

// On a random floor the stairs down count as seen from the start.
void CDungeonMap::FlushCheckMask() {
    for (int& seen : roomSeen) seen = 0;
    for (int i = 0; i < kFloorCells; i++) cellSeen[i] = randomFloor == 1 && cells[i].part == kDownStair;
}

// The texture steps are static and belong to the slot number, so both maps share them. A slot in
// use is left alone. If the pack yields no model, inUse stays 0 and the slot can be filled later.
void CDungeonMap::SetNPC(int slot, Bytes pack, int part, const Vector& offset, const Vector& rotation, int enabled,
                         int motion, CDataAlloc2& arena) {
    static constexpr int kTextureSteps = 32;
    static constinit CTexAnimeData BtNPCTexAnimeData[kNpcs][kTextureSteps];
    if (!Within(slot, kNpcs) || npcs[slot].inUse) return;

    FLOOR_NPC& npc = npcs[slot];
    for (CTexAnimeData& step : BtNPCTexAnimeData[slot]) step.Initialize();
    npc.chara.Initialize();
    npc.chara.InitializeTexAnime(BtNPCTexAnimeData[slot]);
    npc.chara.LoadPackData2(pack, "info.cfg", arena, DungeonBlock::kPeople + slot, &arena, 0);
    if (!npc.chara.model) {
        std::printf("******* NPCEntryErr\n");
        return;
    }
    CFrameAttr foggy;
    foggy.fog = 1;
    npc.chara.model->SetAttr(foggy, 1, kAttrFog);
    SetFrameAttr(npc.chara.model, 1);
    npc.chara.active = npc.chara.shown = npc.chara.animate = 1;
    npc.chara.alpha = 128;
    npc.offset = offset;
    npc.rotation = rotation;
    npc.part = part;
    npc.inUse = 1;
    npc.enabled = enabled;
    npc.motion = motion;
    NPCSetMotion(slot, motion);
}

void CDungeonMap::NPCSetMotion(int slot, int motion, float speed, int flags) {
    if (!Within(slot, kNpcs)) return;
    npcs[slot].chara.motionNo = motion;
    npcs[slot].chara.motionFlags = flags;
    npcs[slot].chara.motionSpeed = speed;
}

void CDungeonMap::StepNPC() {
    for (FLOOR_NPC& npc : npcs) {
        // This is the motion given to SetNPC; -1 there means the person is not stepped.
        if (npc.inUse && npc.enabled && npc.chara.model && npc.motion != -1) npc.chara.Step();
    }
}

void CDungeonMap::ClearNPC_Cash() {
    for (FLOOR_NPC& npc : npcs) npc.drawCount = 0;
}

// Places beyond kDraws are dropped.
void CDungeonMap::ReservNPC_Draw(int part, float x, float y, float z, int rot) {
    for (FLOOR_NPC& npc : npcs) {
        if (!npc.inUse || !npc.enabled || npc.part != part || npc.drawCount == FLOOR_NPC::kDraws) continue;
        npc.drawPos[npc.drawCount] = {x, y, z, 1};
        npc.drawRot[npc.drawCount++] = rot;
    }
}

void CDungeonMap::DrawNPCDraw() {
    for (int i = 0; i < kNpcs; i++) {
        FLOOR_NPC& npc = npcs[i];
        if (!npc.chara.model || npc.drawCount == 0) continue;
        // Sent once per person, ahead of all that person's draws, since other blocks may have
        // overwritten the pictures.
        TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kPeople + i);
        npc.chara.TextureAnime(DungeonBlock::kPeople + i);
        for (int draw = 0; draw < npc.drawCount; draw++) {
            const Vector& pos = npc.drawPos[draw];
            npc.chara.SetPosition(pos.x + npc.offset.x, pos.y + npc.offset.y, pos.z + npc.offset.z);
            // The person's own turn is added to that of the part, and the sum is brought back into
            // the range of angles.
            npc.chara.SetRotation(0, AngleLimit(TurnAngle(npc.drawRot[draw]) + npc.rotation.y), 0);
            npc.chara.Draw();
        }
    }
}
