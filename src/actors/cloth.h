// Cloth: capes, scarfs, skirts.
//
// A cloth is a grid of points. Its first column hangs from a frame of a model; the others follow, fall, blow in the
// wind, keep their distances, stay outside the ellipsoids around the wearer's body and above the floor. A cloth is
// stepped once a frame, in world space, whether it is drawn or not. It is drawn where the last step left it.
//
// Winds belong to places; their owner steps them. All randomness comes from the game's generator.

#pragma once

#include <string_view>

#include "core/dataset.h"
#include "graphics/frame.h"
#include "graphics/visual.h"

class CWind {
public:
    void SetDir(const Vector& towards);
    void SetVelocity(float newSpeed) { speed = newSpeed; }
    void GetWind(Vector& out) const;
    // At its momentary strength.
    void GetWindNoise(Vector& out) const;
    void Step();

    float strength = 0.5f;  // 0 to 1, drifting
    Vector direction{};
    float speed = 0;
};

// An ellipsoid that keeps cloth out.
class CBound {
public:
    // Around the middle between two points of a frame, with its z axis along them and its y axis toward `up`. Without a
    // frame it stands in the world.
    void SetDir(CFrame* newFrame, const Vector& a, const Vector& b, const Vector& newUp);
    void SetRadius(const Vector& newRadius);
    // Follows its frame.
    void UpDate();
    // Whether a point lies inside, and where it is pushed to.
    bool InCheck(const Vector& point, Vector& out) const;

    CBound* next = nullptr;
    CFrame* frame = nullptr;
    float contact = 0.5f;  // what is left of a point's speed after touching

private:
    Vector pointA{0, 0, 0, 1};
    Vector pointB{0, 0, 0, 1};
    Vector up{};
    Vector radius{1, 1, 1, 0};
    Vector invRadius{1, 1, 1, 0};
    // As of the last UpDate.
    Vector center{0, 0, 0, 1};
    float size = 1;  // of the frame
    Vector axis[3] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
};

class CCloth : public CVisualVu1 {
public:
    static constexpr int kMaxSide = 16;

    // Takes the grid from a mesh whose vertices lie row by row; of missing ones the grid gets fewer rows. False: too
    // few for a cloth.
    bool Initialize(const MeshView& mesh, CDataAlloc2& arena);
    // A negative mode puts the cloth down as it was made; any other is a step.
    void Step(int mode);
    void Clear();
    void Draw();
    void DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri, VU1_PROGRAM program) override;
    // Where the last step left a point.
    const Vector& GetPoint(int row, int column) const { return pos[row][column]; }

    int rows = kMaxSide;
    int columns = kMaxSide;
    int stopped = 0;  // 1: stiff
    CFrame* frame = nullptr;
    CBound* firstBound = nullptr;
    int floorOn = 1;
    float floorY = 0;
    const CWind* wind = nullptr;
    float windEffect = 1;
    float normalScale = 1;  // negative: lit from the other side
    Vector gravity{0, -0.1f, 0, 0};
    Vector follow{0.9f, 0.4f, 0.9f, 0};  // how much of the frame's movement the points take over
    Vector k{0.1f, 0.1f, 0.1f, 0};       // how strongly they are pulled back into their shape
    int polyDiv[kMaxSide] = {};          // 1: this row's squares are divided along the other diagonal

private:
    // By row and column; column 0 hangs from the frame.
    using Grid = Vector[kMaxSide][kMaxSide];

    void MeasureShape();
    void MoveStiffly(const Matrix& place);
    void MoveFreely(const Matrix& place, const Vector& movement);
    void KeepDistances(float size);
    void StayOutside();
    void Accelerate(bool isStiff);
    void TurnNormals();
    void WriteStream();

    Grid bind{};       // the cloth's shape, in the frame's space
    Grid bindWorld{};  // and in the world
    Grid pos{};
    Grid oldPos{};
    Grid vel{};
    Grid normal{};
    Grid texCoord{};
    float rowDistance[kMaxSide][kMaxSide] = {};     // from a point to the row before
    float columnDistance[kMaxSide][kMaxSide] = {};  // and to the next column
    float contact[kMaxSide][kMaxSide] = {};         // of the bounds that it touches; 0: none
    Vector anchor{0, 0, 0, 1};                      // the middle of the first row: its movement is the cloth's
    Matrix framePlace = kUnitMatrix;                // as of the last step
    int isPlaced = 0;
    char texture[Mdt::kMaterialTextureSize + 1] = {};
};

// Reads a cloth section of a character pack. Null: no model, or its frame has no mesh for a cloth.
CCloth* InitCloth(CFrameVu1* model, std::string_view text, CDataAlloc2& arena);
// The same piece for a copy of the model.
CCloth* CopyCloth(const CCloth& source, CFrameVu1* model, CDataAlloc2& arena);
