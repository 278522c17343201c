// The garden of the demo disc, as tests and benchmarks draw it: all that models can do in one picture.

#pragma once

#include <cmath>

#include "build_paths.h"
#include "core/archive.h"
#include "graphics/camera.h"
#include "graphics/framebuffer.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/visual.h"
#include "platform/disc.h"
#include "platform/stop.h"

// Sets up graphics, textures, models, fog and lights once in the constructor, then draws the scene
// in separate pieces that the caller puts in order. Look() places the camera and carries the sky
// along, so it belongs before the drawing of a picture. There is one model of each sort: the draw
// methods move it to a place, hand it to MGDraw or MGDrawShadow, and only then move it again. No
// position therefore lasts from one call to the next.
class Garden {
public:
    Garden() {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        DevInit();
        MGInit();
        InitCDFile();
        BufferAllClear();
        TexManager.Initialize();
        const LOADTEXTURE_INFO textures[] = {{"#shadow_buff#640#224#4"}, {"garden/garden.img"}};
        TexManager.LoadTextureBlock(0, textures, read_buffer);

        sky = Load("garden/sky.mds");
        ground = Load("garden/ground.mds");
        gardener = Load("garden/gardener.mds");
        tree = Load("garden/tree.mds");
        lantern = Load("garden/lantern.mds");
        gardenerShadow = Load("garden/gardener_s.mds", kVisualShadow);
        treeShadow = Load("garden/tree_s.mds", kVisualShadow | kVisualOwnCopy);
        CFrameAttr withFog;
        withFog.fog = 1;
        // The sky and the two shadow models are left out, so they keep the attributes they were
        // loaded with.
        for (CFrame* model : {ground, gardener, tree, lantern}) {
            model->SetAttr(withFog, 1, kAttrFog);
            SetFrameAttr(model, 1);
        }

        MGSetRenderInfo(560, 4, 8000);
        const Vector sun{0.6f, 0.71f, 0.37f, 0};
        // From here to the end of the constructor this hides the member of the same name; Look()
        // below still moves the model.
        const Vector sky{-0.7f, 0.25f, 0.3f, 0};
        Matrix directions{}, colours{};
        // The matrix is turned on its side: row i holds component i of all lights, so row 0 is
        // {0.6, -0.7, 0, 0}. The colours below have one row for each light instead. The third
        // light stays black.
        for (int i = 0; i < 3; i++) directions[i] = {sun[i], sky[i], 0, 0};
        colours[0] = {112, 100, 74, 0};
        colours[1] = {16, 20, 30, 0};
        MGSetPLight(directions, colours);
        MGSetAmbient({50, 54, 66, 128});
        MGSetFogParm(120, 1600, 196, 212, 224, 60, 255);
        Look({70, 42, 118, 1}, {-8, 12, -20, 1});
    }

    void Look(const Vector& eye, const Vector& at) {
        camera.SetPos(eye);
        camera.SetRef(at);
        Matrix view;
        camera.GetCameraMatrix(view);
        MGSetViewMatrix(view, eye);
        // The sky stays centred on the eye, so no walk can bring its edge nearer.
        sky->SetPosition(eye);
    }

    // Walking on the spot: `time` counts steps.
    void Pose(CFrame* figure, float time) const {
        // A full swing takes two steps: 1 at time 0.5, 0 at 1, -1 at 1.5. At 0.5 the left leg is
        // at 0.5 and the right at -0.5.
        const float swing = std::sin(time * 3.14159f);
        const auto turn = [&](const char* part, float x, float z = 0) {
            // The joint is used at once, so a figure needs a part for each of the eight names
            // below, the shadow model as well.
            CFrame* joint = figure->SearchFrame(part);
            joint->SetRotType(2);
            joint->SetRotation(x, 0, z);
        };
        turn("leg_l", swing * 0.5f);
        turn("leg_r", -swing * 0.5f);
        // The shins stay between 0 and 0.6, so the knees bend one way only.
        turn("shin_l", 0.3f - swing * 0.3f);
        turn("shin_r", 0.3f + swing * 0.3f);
        turn("arm_l", -swing * 0.5f, 0.1f);
        turn("arm_r", swing * 0.5f, -0.1f);
        turn("forearm_l", -0.5f);
        turn("forearm_r", -0.5f);
    }

    // Comes first in a picture: it brings back texture block 0, which DrawPlants() and
    // DrawFigure() don't do themselves.
    void DrawGround() const {
        // Zero repeats the textures in both directions, whatever was drawn before.
        GsRegisterWriter(GetVif1Packet()).Add(kGsCLAMP_1, 0);
        TexManager.ReloadTexture(GetVif1Packet(), 0);
        MGDraw(sky);
        MGDraw(ground);
    }

    void DrawPlants() const {
        for (const Vector& place : kTrees) {
            tree->SetPosition(place);
            MGDraw(tree);
        }
        for (const Vector& place : {Vector{-52, 0.5f, -52, 1}, Vector{52, 0.5f, -52, 1}}) {
            lantern->SetPosition(place);
            MGDraw(lantern);
        }
    }

    void DrawFigure(const Vector& place, float angle, float time) const {
        Put(gardener, place, angle, time);
        MGDraw(gardener);
    }

    // Shadows stand between these two.
    void BeginShadows() const { MGBeginDrawShadow(TexManager.GetTexture("shadow_buff", 0)->tex0); }
    void EndShadows() const { MGEndDrawShadow(44); }

    // Figures cast theirs the fast way, placed things the exact way.
    void DrawFigureShadow(const Vector& place, float angle, float time) const {
        // The shadow is a model of its own with its own joints, so it must get the same place,
        // angle and time as the figure.
        Put(gardenerShadow, place, angle, time);
        MGDrawShadow(gardenerShadow, Below(place, 12.8f), {0, 1, 0, 0});
    }
    void DrawPlantShadows() const {
        for (const Vector& place : kTrees) {
            treeShadow->SetPosition(place);
            MGDrawShadow(treeShadow, Below(place, 8), {0, 1, 0, 0});
        }
    }

    // The disc must be open and its index read. Each call overwrites the read buffer, and only the
    // part that the file filled is passed on.
    static CFrameVu1* Load(const char* path, int flags = 0) {
        int size = 0;
        LoadFile(path, read_buffer, &size);
        return LoadMDSFile(read_buffer.first(static_cast<size_t>(size)), VisualData, flags);
    }

    CFrameVu1 *sky, *ground, *gardener, *tree, *lantern, *gardenerShadow, *treeShadow;
    CCamera camera{1};

private:
    // Trees and their shadows both go through this list, which keeps them together.
    static constexpr Vector kTrees[] = {{-66, 0, 60, 1},    {-135, 0, 20, 1},  {150, 0, -30, 1},
                                        {-60, 12, -130, 1}, {90, 12, -122, 1}, {-190, 0, -100, 1}};

    static Vector Below(const Vector& place, float distance) { return {place.x, place.y - distance, place.z, 1}; }
    void Put(CFrame* figure, const Vector& place, float angle, float time) const {
        figure->SetPosition(place);
        figure->SetRotation(0, angle, 0);
        Pose(figure, time);
    }
};
