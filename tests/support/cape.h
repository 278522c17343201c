// A cape for the gardener of the demo disc, as tests and benchmarks put it on.

#pragma once

#include "actors/cloth.h"
#include "disc/model_writer.h"
#include "graphics/mds_file.h"
#include "graphics/visual.h"

// 12 rows across the back, 10 columns from the neck to the calves. It hangs on the torso's origin, 10 above the ground.
inline constexpr int kCapeRows = 12;
// Both numbers must agree with SIZE in kCapeText.
inline constexpr int kCapeColumns = 10;

inline ByteVector MakeCapeModel() {
    constexpr float kTop = 4.7f, kLength = 9.5f;
    ModelMesh mesh;
    mesh.normals = {{0, 0, -1, 0}};
    mesh.materials = {{.texture = "sky", .color = {1, 1, 1, 1}}};
    ModelGroup group{.isStrip = false, .material = 0, .corners = {}};
    for (int i = 0; i < kCapeRows; i++) {
        // From -1 at one edge to 1 at the other.
        const float across = static_cast<float>(i) / (kCapeRows - 1) * 2 - 1;
        for (int j = 0; j < kCapeColumns; j++) {
            const float down = static_cast<float>(j) / (kCapeColumns - 1);
            // The width grows from 2.1 to 4.1 on each side of the middle, and the cloth leans back
            // from -2.1 to -3.5.
            const float width = 2.1f + 2 * down, back = -2.1f - 1.4f * down;
            // The height runs from 4.7 to -4.8 about the torso, so the hem is 5.2 above the
            // ground. The square of across brings both edges 1.3 forward, around the body.
            mesh.positions.push_back({across * width, kTop - kLength * down, back + 1.3f * across * across, 1});
            mesh.texCoords.push_back({across + 1, 2 * down, 1, 0});
            // The first row and column have no neighbours before them to form a square with.
            if (i == 0 || j == 0) continue;
            const int here = i * kCapeColumns + j;
            // Two triangles for each square. For i = 1, j = 1 they are 11, 10, 1 and 10, 0, 1.
            for (const int corner :
                 {here, here - 1, here - kCapeColumns, here - 1, here - kCapeColumns - 1, here - kCapeColumns}) {
                group.corners.push_back({corner, 0, corner, 0});
            }
        }
    }
    mesh.groups = {group};
    return MakeModel({{"cape", -1, kUnitMatrix, mesh}});
}

inline constexpr char kCapeText[] = R"(
SIZE 12, 10
FRAME "cape"
K 0.04 0.04 0.04
FOLLOW 0.6 0.4 0.6
BOUND "torso"  0 0 1   0 4 0     0 2 0       2.9 2.9 3.6  0.6
BOUND "torso"  0 0 1   0 0.5 0   0 -1.5 0    3.7 3.7 3.4  0.6
BOUND "leg_l"  0 0 1   0 1 0     0 -5 0      1.8 1.8 3.8  0.6
BOUND "leg_r"  0 0 1   0 1 0     0 -5 0      1.8 1.8 3.8  0.6
BOUND "shin_l" 0 0 1   0 1 0     0 -5 0      1.4 1.4 3.4  0.6
BOUND "shin_r" 0 0 1   0 1 0     0 -5 0      1.4 1.4 3.4  0.6
)";

inline CCloth* PutOnCape(CFrameVu1* figure, const char* text = kCapeText) {
    // The model is a temporary that is gone after this line, so the visual needs its own copy of
    // the data.
    CFrameVu1* cape = LoadMDSFile(MakeCapeModel(), VisualData, kVisualOwnCopy);
    // The cape must hang on the figure before InitCloth(), which is given only the figure and the
    // name "cape" in the text.
    cape->SetParent(figure->SearchFrame("torso"));
    return InitCloth(figure, text, VisualData);
}
