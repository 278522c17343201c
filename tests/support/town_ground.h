// A town of the demo disc without its mode: the map, the ground and what is built on it.

#pragma once

#include "actors/part_effects.h"
#include "build_paths.h"
#include "core/archive.h"
#include "core/development.h"
#include "graphics/framebuffer.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/disc.h"
#include "platform/stop.h"
#include "town/edit_ground.h"
#include "town/map_info.h"
#include "town/map_loading.h"
#include "town/sky.h"
#include "town/town_world.h"

class TownGround {
public:
    explicit TownGround(int town = 0) {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        DevInit();
        MGInit();
        InitCDFile();
        SaveData->Initialize();
        MapNo = town;
        InitializeDataBuffer();
        SetDataBuffer(&VisualData, 100);
        SetDataBuffer(&TownWorld.EtcDataBuffer, 40000);
        SetDataBuffer(&TownWorld.EPartsInfoBuff, 8000);
        SetDataBuffer(&TextureData, 10);
        SetDataBuffer(&MotionData, 7900);
        SetDataBuffer(&TownWorld.DataBuffer, 550000);
        SetDataBuffer(&TownWorld.EdNPCBuffer, 200000);
        SetPacketReadBuffer(50000, 140000);
        CDataAlloc2& arena = TownWorld.EtcDataBuffer;
        TownWorld.EditArea = arena.Make<CEditArea>(TOWN_WORLD::kAreas);
        TownWorld.pEditGround = arena.Make<CEditGround>();
        TownWorld.ObjParts = arena.Make<CMapParts>(TOWN_WORLD::kObjParts);
        TownWorld.MotionParts = arena.Make<CCharacter>(TOWN_WORLD::kMotionParts);
        TownWorld.RiverParts = arena.Make<CMapParts>(TOWN_WORLD::kRiverParts);
        TownWorld.RoadParts = arena.Make<CMapParts>(TOWN_WORLD::kRoadParts);
        TownWorld.EditMapInfo = arena.Make<EDIT_MAP_INFO>();
        std::snprintf(TownWorld.EditMapName, sizeof TownWorld.EditMapName, "e%02d", town + 1);
        std::snprintf(TownWorld.EditDataDir, sizeof TownWorld.EditDataDir, "gedit/%s/", TownWorld.EditMapName);
        LoadEditMapData(TownWorld.EditMapInfo, (std::string(TownWorld.EditDataDir) + "mapinfo.cfb").c_str(), town);
        LoadTexture();
        LoadGroundData();
    }

    CEditGround& Ground() const { return *TownWorld.pEditGround; }

    // As the development menu starts a town: all is there, and stands as its layout says.
    void BuildAll() const {
        for (EDITPARTS_INFO& kind : EditPartsInfo.parts) {
            kind.enabled = 1;
            for (EDITPARTS_INFO::Element& element : kind.elem) element.done = 1;
        }
        int size = 0;
        const std::string path = std::string(TownWorld.EditDataDir) + "gdata0.edt";
        if (LoadFile2(path.c_str(), read_buffer, &size)) Ground().Load(read_buffer.first(static_cast<size_t>(size)));
        Ground().MakePartsBox();
    }

    void Look(const Vector& eye, const Vector& at) {
        camera.SetPos(eye);
        camera.SetRef(at);
        Matrix view;
        camera.GetCameraMatrix(view);
        MGSetViewMatrix(view, eye);
    }

    // The passes of a town's frame that draw the map.
    void Draw(float time, bool fromAbove = false) {
        const int part = fromAbove ? 3 : 0;
        const int farPart = fromAbove ? 3 : 2;
        CEditGround& ground = Ground();
        sceVif1Packet* const packet = GetVif1Packet();
        MGSetRenderInfo(800, 5, 131070);
        EdSetLightParam(time, 0, *TownWorld.EditMapInfo, TownWorld.SkyBackFrame);
        ground.EditAreaClip(&camera, -1);
        EdDrawSky(time, TownWorld.SkyFrame, TownWorld.SunFrame, TownWorld.SkyBackFrame, camera, *TownWorld.EditMapInfo);
        TexManager.ReloadTexture(packet, 1);
        ground.DrawBaseGround();
        ground.Draw(time, kPartsGround, part, farPart, part, farPart);
        TexManager.ReloadTexture(packet, 2);
        ground.Draw(time, kPartsBuilding, part, farPart, 0, 3);
        TexManager.ReloadTexture(packet, 21);
        ground.DrawWater(kPartsWater);
        ground.DrawRipple(kPartsWater);
        Matrix directions, colours, limited;
        MGGetPLight(directions, colours);
        limited = directions;
        EdLimitShadowLight(limited, 3);
        MGSetPLight(limited, colours);
        TexManager.ReloadTexture(packet, 22);
        MGBeginDrawShadow(TexManager.GetTexture("shadow_buff", -1)->tex0);
        ground.DrawShadow(1, 0, 100000);
        MGEndDrawShadow(44);
        MGSetPLight(directions, colours);
        TexManager.ReloadTexture(packet, 24);
        EditEffectStep();
        EditEffectStep2();
        ground.DrawEffect(camera, time, nullptr);
    }

    CCamera camera{1};
};
