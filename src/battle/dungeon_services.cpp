/*
 * Holds the state that battle, monsters and floors share in the dungeon, and sets it up for a new
 * one. ResetDungeonSession() restores switches, message window, actors, cameras and hero but
 * leaves the arenas alone; SetDungeonDataBuffer() lays out the memory.
 */
#include "battle/dungeon_services.h"

#include <memory>

#include "core/renew.h"
#include "graphics/memory_layout.h"
#include "party/town_menu.h"
#include "sound/formats.h"

constinit DungeonSession Session;

// Shared by the definitions and the reset, so both give the same cameras.
static constexpr float kDistance = 78;
static constexpr float kHeight = 20;
static constexpr float kGlide = 6;
constinit CCameraFollow MainCamera{kDistance, kHeight, 0, kGlide};
constinit CCameraFollow SubCamera{kDistance, kHeight, 0, kGlide};
constinit CCamera* NowCamera = &MainCamera;

constinit ClsMes DngMesStb;
constinit CNPCharacter NPCUnit[kEventActors];

constinit CDataAlloc2 MapModelBuffer;
constinit CDataAlloc2 MonstorModelBuffer;
constinit CDataAlloc2 CommonModelBuffer;
constinit CDataAlloc2 BtSystemScriptFileBuffer;
constinit CDataAlloc2 BtTobelMesBuffer;
constinit CDataAlloc2 BtCashBuffer;
constinit CDataAlloc2 BtWeaponBuffer;
constinit CDataAlloc2 BtJarBuffer;
constinit CDataAlloc2 BtItemCashArea[kItemCaches];

void ResetDungeonSession() {
    Renew(Session, DngMesStb, NPCUnit);
    // Rebuilt in place, so pointers to the cameras stay good.
    std::construct_at(&MainCamera, kDistance, kHeight, 0.0f, kGlide);
    std::construct_at(&SubCamera, kDistance, kHeight, 0.0f, kGlide);
    // Play may have left this on the event camera.
    NowCamera = &MainCamera;
    ResetDungeonHero();
}

void SetDungeonDataBuffer() {
    // Comes before the arenas are handed out again; nothing loaded in the old ones may still be in
    // use.
    EmptyDataBuffer();
    SetDataBuffer(&MapModelBuffer, 688000);
    // Left without storage here, because its start depends on how much the floor takes up.
    MonstorModelBuffer.SetStorage({});
    EdMenuBuffer.SetStorage({});  // of the town that was here
    SetDataBuffer(&VisualData, 130000);
    SetDataBuffer(&MotionData, 24000);
    SetDataBuffer(&TextureData, 180000);
    SetDataBuffer(&WaterData, 4000);
    SetDataBuffer(&CommonModelBuffer, 10000);
    SetDataBuffer(&BtSystemScriptFileBuffer, 20000);
    SetDataBuffer(&BtTobelMesBuffer, 8000);
    SetDataBuffer(&BtWeaponBuffer, 20000);  // two weapons and eight shots: those of the quake fill 9,300
    SetDataBuffer(&BtJarBuffer, 30000);     // two shots for each jar: 23,000
    // Each cache has 3000 of its own, so filling one leaves the other five alone.
    for (CDataAlloc2& cache : BtItemCashArea) SetDataBuffer(&cache, 3000);
    SetDataBuffer(&ActiveData0, 25000);
    SetDataBuffer(&ActiveData1, 25000);
    SetDataBuffer(&WorkBuffer, 4096);
    SetPacketReadBuffer(50000, SoundPack::kDungeonUnits);
}
