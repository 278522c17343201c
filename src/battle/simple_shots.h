// Shots without a model: nails, sparks and a line of fire, drawn as sprites that face the camera.

#pragma once

#include "platform/vu0.h"

// Ruda's nails.
class CSHOT {
public:
    static constexpr int kNails = 12;

    void Clear() { *this = CSHOT(); }
    int Set(const Vector& from, const Vector& velocity, int damage, int frames, float size);  // -1: all are in the air
    void step();
    void draw();

private:
    struct Nail {
        Vector pos{}, vel{};
        int life = 0;  // frames left; 0: none
        int damage = 0;
        float size = 0;
    };
    Nail nails[kNails];
};
extern CSHOT ShotData;

// Varnholt's sparks, and where they go out on a wall.
class CSHOT_MACHINGUN {
public:
    static constexpr int kSparks = 16;

    void Clear() { *this = CSHOT_MACHINGUN(); }
    int Set(const Vector& from, const Vector& velocity, int damage, int tag);
    void Step();
    void Draw();

private:
    struct Spark {
        Vector pos{}, vel{};
        int damage = 0;
        int tag = 0;
        int age = 0;  // 0: none
    };
    Spark sparks[kSparks];
};
extern CSHOT_MACHINGUN VarnholtShot;

class CHIT_MACHINGUN_EFFECT {
public:
    static constexpr int kSparks = 16;

    void Clear() { *this = CHIT_MACHINGUN_EFFECT(); }
    void Set(const Vector& at);
    void Step();
    void Draw();

private:
    struct Spark {
        Vector pos{};
        int left = 0;  // frames; 0: none
    };
    Spark sparks[kSparks];
};
extern CHIT_MACHINGUN_EFFECT VarnholtShotEffect;

// Varnholt's fire: a line of flames that swings after him.
class CSHOT_FIREBAR {
public:
    static constexpr int kFlames = 24;

    bool Burns() const;
    // Lights the line; Set() aims it anew, and the far flames follow more slowly.
    void Init(const Vector& from, const Vector& direction, int damage, int kind);
    void Set(const Vector& from, const Vector& direction, int damage, int kind);
    void Step();
    void Draw();

private:
    struct Flame {
        Vector pos{}, vel{};
        float size = 0;
        float alpha = 0;
        int damage = 0;
        int kind = 0;
        int burns = 0;
    };
    Flame flames[kFlames];
    int counter = 0;
};
extern CSHOT_FIREBAR VarnholtFire;
