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
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/map/map_loading.h"
#include "town/map/sky.h"
#include "town/town_setup.h"
#include "town/town_world.h"

// Loads a town's map, textures and ground straight into the global TownWorld, without running the
// town mode, and draws its map passes. Look() should come before Draw(), which uses the camera for
// clipping, sky and effects. Each pass first brings back the texture block it needs, so moving a
// pass means moving its reload too. The state is global, so a second object replaces the first
// one's town.
class TownGround {
public:
    explicit TownGround(int town = 0) {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        DevInit();
        MGInit();
        InitCDFile();
        SaveData->Initialize();
        // MakeTown() takes no argument, so the number has to be set before it.
        MapNo = town;
        MakeTown();
        LoadTexture();
        LoadGroundData();
    }

    CEditGround& Ground() const { return *TownWorld.pEditGround; }

    void Look(const Vector& eye, const Vector& at) {
        camera.SetPos(eye);
        camera.SetRef(at);
        Matrix view;
        camera.GetCameraMatrix(view);
        MGSetViewMatrix(view, eye);
    }

    // The passes of a town's frame that draw the map, with the shadows of what stands nearer than that.
    void Draw(float time, bool fromAbove = false, float nearer = 100000) {
        // From above, near and far parts both use 3; otherwise the ground uses 0 near and 2 far.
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
        // Shadows get a limited copy of the light directions. The originals are put back after the
        // shadow pass, so the effects are drawn in the full light.
        limited = directions;
        EdLimitShadowLight(limited, 3);
        MGSetPLight(limited, colours);
        TexManager.ReloadTexture(packet, 22);
        MGBeginDrawShadow(TexManager.GetTexture("shadow_buff", -1)->tex0);
        ground.DrawShadow(0, nearer);
        MGEndDrawShadow(44);
        MGSetPLight(directions, colours);
        TexManager.ReloadTexture(packet, 24);
        // Drawing also moves the effects on by a step, so two calls with the same time need not
        // give the same picture.
        EditEffectStep();
        EditEffectStep2();
        ground.DrawEffect(camera, time, nullptr);
    }

    CCamera camera{1};
};
