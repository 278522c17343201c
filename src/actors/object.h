// Things that stand in the world as a whole.
//
// A CObject is a place, angles and a size, with room for the values of a moving body: nothing here applies those, their
// owners do. Place, angles and size are set through their functions, because a character moves its models with them.
//
// A CObjectFrame draws one of up to four models, by its distance. A CMapObject adds the models that a part of a map has
// beside: to stand on, to cast a shadow, to dim what lies beneath.
//
// Objects are plain: copies work, and they live in arenas and arrays of their owners. Models belong to whoever loaded
// them; a model that several objects show is placed anew for each of them.

#pragma once

#include <span>

#include "graphics/frame.h"
#include "platform/vu0.h"

class CObject {
public:
    constexpr explicit CObject(float mass = 1) : mass(mass) {}
    void Initialize(float newMass) { *this = CObject(newMass); }

    virtual void Step() {}
    virtual void SetPosition(float x, float y, float z) { position = {x, y, z, 1}; }
    virtual void SetRotation(float x, float y, float z) { rotation = {x, y, z, 0}; }
    virtual void SetScale(float x, float y, float z) { scale = {x, y, z, 0}; }
    void SetPosition(const Vector& v) { SetPosition(v.x, v.y, v.z); }
    void SetRotation(const Vector& v) { SetRotation(v.x, v.y, v.z); }
    void SetScale(const Vector& v) { SetScale(v.x, v.y, v.z); }
    const Vector& GetPosition() const { return position; }
    const Vector& GetRotation() const { return rotation; }
    const Vector& GetScale() const { return scale; }

    float GetDistance(const CObject& other) const;
    // From here to there, not normalised.
    void GetDir(const CObject& other, Vector& out) const;

    float mass;
    Vector velocity{};
    Vector acceleration{};
    Vector gravity{};

protected:
    Vector position{0, 0, 0, 1};
    Vector rotation{};  // radians about x, y and z
    Vector scale{1, 1, 1, 0};
};

class CObjectFrame : public CObject {
public:
    static constexpr int kLevels = 4;  // of detail; 0 is for near objects

    constexpr CObjectFrame() = default;
    void Initialize(CFrameVu1* frame = nullptr);

    void SetFrame(CFrameVu1* frame, int level);
    // Draws the named part of each model, or leaves it out.
    virtual void FrameObjectOnOff(const char* name, int on);

    // The first model.
    virtual void Draw();
    // The model for the object's distance: level i from limits[i] on, or the next lower one that there is. Returns the
    // level drawn, or -1.
    virtual int DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel);

    // Puts a model where the object stands.
    void Place(CFrame* frame) const;

    CFrameVu1* frames[kLevels] = {};
    int shown = 1;  // 0: not there at all

private:
    int LevelByDistance(std::span<const float, kLevels> limits) const;
};

class CMapObject : public CObjectFrame {
public:
    constexpr CMapObject() = default;
    void Initialize();

    // Also in the models that aren't drawn: what is off can't be stood on either.
    void FrameObjectOnOff(const char* name, int on) override;
    void Draw() override;
    int DrawLOD(std::span<const float, kLevels> limits, int minLevel, int maxLevel) override;
    void DrawShadow();
    void DrawShade();

    // Placed where the object stands. Null: hidden, or there is none.
    CFrameVu1* GetCollisionFrame();

    CFrameVu1* collisionFrame = nullptr;
    CFrameVu1* cameraCollisionFrame = nullptr;
    CFrameVu1* shadowFrame = nullptr;
    CFrameVu1* shadeFrame = nullptr;
    float shadowOffset = -8;  // of the plane that the shadow falls on, from the object's height
    int tag = -1;             // the owner's
    int number = -1;          // the owner's; negative: not drawn
};
