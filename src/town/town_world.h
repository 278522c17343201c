// The town as it stands in memory: everything that is there between entering a town and leaving it.
//
// The town mode makes the memory and the empty objects (town_setup.cpp), the loaders fill them, and all of the town
// works on them. An interior has a small world of its own (interior.h) and shares the hero, the villagers' characters,
// the windows and the scripts' memory with the town. Everything goes when the next mode plans its memory.

#pragma once

#include "actors/character.h"
#include "actors/particles.h"
#include "actors/texture_anime.h"
#include "core/dataset.h"
#include "graphics/camera.h"
#include "script/message_window.h"

class CEditArea;
class CEditGround;
class CMapParts;
struct EDIT_MAP_INFO;

struct TOWN_WORLD {
    static constexpr int kObjParts = 24;  // kinds of parts
    static constexpr int kRoadParts = 6;
    static constexpr int kRiverParts = 16;
    static constexpr int kAreas = 4;
    static constexpr int kMotionParts = 4;
    static constexpr int kSystemEffects = 8;

    // --- Where it is

    char EditMapName[16] = {};  // "e01"
    char EditDataDir[64] = {};  // "gedit/e01/"

    // --- The map, made by EditInit and filled by its loaders

    EDIT_MAP_INFO* EditMapInfo = nullptr;
    CEditGround* pEditGround = nullptr;
    CEditArea* EditArea = nullptr;      // kAreas
    CMapParts* ObjParts = nullptr;      // a template for each kind
    CMapParts* RoadParts = nullptr;     // and for each shape of road
    CMapParts* RiverParts = nullptr;    // and river
    CCharacter* MotionParts = nullptr;  // parts that move like characters
    CFrameVu1* SkyFrame[4] = {};        // by quarter of the day
    CFrame* SunFrame[4] = {};           // 2 is the moon
    CFrameVu1* SkyBackFrame = nullptr;
    CTextureAnime TexAnime;
    CTexAnimeData TexAnimeData[64];

    // --- Signs, the same in every town

    CFrameVu1* CharaCursor0 = nullptr;  // over the villager that can be talked to
    CFrameVu1* CharaCursor1 = nullptr;  // over those who are there, but out of sight
    CFrameVu1* CharaCursor2 = nullptr;  // over the hero
    CFrameVu1* TreasureCursor = nullptr;
    CFrameVu1* TreasureCursorOpen = nullptr;
    C3DSprite SystemEffect[kSystemEffects];

    // --- The hero (the villagers: villagers.h)

    CMainChara MainChara;
    CTexAnimeData CharaTexAnimeData[128];

    // --- What moves the air

    CEffectGroup EdEffectGroup;
    CWind EdWind;
    CRunEffect RunEffect;

    // --- Cameras

    CCameraFollow MainCamera{60, 20, 0, 4};  // walking
    CCameraFollow EditCamera{60, 20, 0, 4};  // building
    CCameraFollow TalkCamera{60, 20, 0, 4};
    CCameraFollow EventCamera{60, 20, 0, 4};
    CCameraFollow ViewCamera{60, 20, 0, 4};  // out of the hero's eyes
    CCameraFollow* NowCamera = &MainCamera;  // the one that the frame is seen through

    // --- Windows

    ClsMes EditMes1;       // talks
    ClsMes EditEventMes1;  // events
    ClsMes EditNameMes;    // names of parts
    ClsMes EditSystemMes;  // notices and help

    // --- Memory. Each phase has its own: emptying one takes nothing from the others.

    CDataAlloc2 DataBuffer;        // models and pictures of the map
    CDataAlloc2 EtcDataBuffer;     // areas, ground, parts, signs
    CDataAlloc2 EPartsInfoBuff;    // footprints
    CDataAlloc2 CharaBuffer;       // the hero
    CDataAlloc2 EdMesBuffer;       // texts
    CDataAlloc2 EdScriptBuffer;    // scripts with their texts and stacks
    CDataAlloc2 EdVillagerBuffer;  // the villagers; before they come, files on their way while a map loads
    CDataAlloc2 EdNPCBuffer;       // the interior; whatever an event loads
};
extern TOWN_WORLD TownWorld;

// The file from the current pack, or else from the disc, by way of the read buffer. Empty: there is none.
Bytes EdLoadFile(const char* path);
