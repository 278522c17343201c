// Characters: people and creatures.
//
// A character is a model posed by motions, with a shadow, cloth, animated textures, two lamps of its own, and sounds at
// frames of its motions. It comes from a character pack, whose "info.cfg" says how the files in it belong together.
//
// Owners say what it does by motionNo, motionFlags and motionSpeed. Each frame they call Step, ShadowStep and
// ClothStep, then Draw and, within a shadow pass, DrawShadow. A character without a model, or without the motion asked
// for, does what it can.
//
// Its data lies in the arenas it was loaded into. A copy shares model, cloth and motion data with the original until
// CopyModels() gives it models of its own; from then on both move independently.

#pragma once

#include <span>
#include <string_view>

#include "actors/cloth.h"
#include "actors/motion.h"
#include "actors/object.h"
#include "actors/poly_query.h"
#include "actors/texture_anime.h"

enum MotionFlags {
    kMotionFreeze = 1,
    kMotionHold = 2,     // stays on the clip's last frame
    kMotionRestart = 4,  // from the first frame, at once; cleared by Step
};
enum MotionStatus { kMotionNone = 0, kMotionStarted = 1, kMotionPlaying = 2, kMotionEnds = 3 };

// A motion set as it plays on one model.
struct MotionParam {
    tagMOTION_TYPE type;
    MOTION_STATE state;
    std::span<MOTION_INFO> clips;  // empty until the set is complete
};

// A lamp that only its character feels.
struct CFakePointLight {
    Vector position{};
    Vector color{128, 128, 128, 128};
    float nearRange = 10;
    float farRange = 70;
    int on = 0;
};

class CCharacter : public CObject {
public:
    static constexpr int kMotionSets = 8;
    static constexpr int kClips = 256;  // of a set
    static constexpr int kCloths = 4;

    constexpr CCharacter() {
        motionSets[0].firstMotion = 0;
        motionSets[0].endMotion = kClips;
    }
    // As new, but for the images and the animated textures.
    virtual void Initialize();

    // The pack's files go where the arenas say. A file without MODEL adds to what the character has.
    void LoadPackData(Bytes pack, const char* info, CDataAlloc2& models, CDataAlloc2& motions);
    // With textures, into a texture block; `keepBlock` leaves there what it holds. Flags of visual.h for the meshes.
    void LoadPackData2(Bytes pack, const char* info, CDataAlloc2& arena, int block, CDataAlloc2* images, int flags);
    void LoadPackData3(Bytes pack, const char* info, CDataAlloc2& arena, int block, CDataAlloc2* images, int keepBlock,
                       int flags);
    // What was added to what came with the model: motion sets, and images from 1 on.
    bool IsExtended() const;
    bool HasMotionsIn(const CDataAlloc2& arena) const;
    void DeleteExtendMotion();
    void DeleteExtendTexture(int block);

    void CopyModels(CDataAlloc2& arena);
    bool HasImages() const { return !images[0].empty(); }

    using CObject::SetPosition;
    using CObject::SetRotation;
    using CObject::SetScale;
    void SetPosition(float x, float y, float z) override;
    void SetRotation(float x, float y, float z) override;
    void SetScale(float x, float y, float z) override;
    // Differs from the position while the model hangs on a frame (CFrame::SetReference).
    void GetWorldPosition(Vector& out) const;

    void Step() override;
    virtual void ShadowStep();
    void ClothStep(int mode);  // negative: puts the cloth down as it was made
    virtual void Draw();
    virtual void DrawShadow();

    // Two triangles in front of the character, facing `from`, for whoever comes near to run into. 0: too far, or
    // inside.
    virtual int PickUpPoly(const Vector& from, std::span<CCPoly> out) const;

    // Motions by their number. Null: no set has it.
    MotionParam* GetMotionParam(int no);
    MOTION_INFO* GetMotionInfo(int no);
    // The time of the current motion, in frames of its timeline.
    float GetNowTime();
    void SetMotionCamera(CCamera* camera);

    void ClothFloor(int on);

    void InitializeTexAnime(std::span<CTexAnimeData> pool) { texAnime.Initialize(pool); }
    void ClearTexAnime() { texAnime.DisableAll(); }
    void TextureAnime(int block) { texAnime.TexAnime(block); }
    void TexAnimeOn(int group) { texAnime.Enable(group); }
    void TexAnimeOff(int group) { texAnime.Disable(group); }

    // 0: both lamps are taken.
    int SetPointLight(const Vector& pos, float nearRange, float farRange, const Vector& color);
    void ClearPointLight();

    // Sounds at frames of a set's timeline: one foot and the other, and events. Beyond 6 feet and 32 events they are
    // dropped.
    void SetFootSound(float frame0, float frame1, int set);
    void SetFootSoundID(int id) { footSoundId = id; }
    void FootSoundEnable(int on) { footSoundOn = on; }
    enum EventKind { kEventFootstep = 0, kEventSound = 1 };
    void SetEvent(float frame, int kind, int value, int set);
    void ClearEvent(int set);  // negative: of all sets
    void EventEnable(int on) { eventOn = on; }

    float FaceHeight() const { return 0.85f * bodyHeight; }  // above the feet

    float bodyRadius = 7;
    float bodyHeight = 17;  // also how far above and below others run into it
    float bodySpare = 60;   // scripts keep a number here

    CFrameVu1* model = nullptr;
    CFrameVu1* shadowModel = nullptr;
    CTextureAnime texAnime;

    float motionSpeed = -1;  // above 0: in place of the clip's own
    int motionFlags = 0;
    int motionNo = 0;  // negative: none
    MotionStatus motionStatus = kMotionNone;
    int footWait = 0;  // steps until the next footstep can be heard

    CCloth* cloths[kCloths] = {};
    const CWind* wind = nullptr;

    int dimmed = 0;      // 1: brightness sinks to minBrightness
    int tintIndex = -1;  // 0 and 1: tint goes toward that one of `tints`; else it fades
    Vector tints[2] = {};
    Vector tint{};
    Vector ambientAdd{};
    float alpha = -1;  // 0 to 128; negative: that of the scene
    float brightness = 1;
    float minBrightness = 0.7f;

private:
    friend class CharacterPack;

    // Motions are numbered through all sets.
    struct MotionSet {
        int firstMotion = -1;
        int endMotion = -1;      // the number after its last
        bool isLasting = false;  // came with the model
        MotionParam motion;
        tagMOTION_TYPE shadowMotion;
    };
    struct FootMark {
        int frame = -1;  // -1: free
        int foot = 0;
        int set = 0;
    };
    struct MotionEvent {
        int frame = -1;  // -1: free
        int kind = 0;
        int value = 0;  // the foot, or the sound
        int set = 0;
    };

    MotionSet* FindSet(int no);
    void ClearFootSound(int set);
    void StepMotion();
    void StepLight();
    void StepSounds(int set, float from, float to);
    void AddPointLight(Matrix& directions, Matrix& colors) const;

    MotionSet motionSets[kMotionSets];
    int playedSet = 0;  // by the last step
    ModelFrames modelFrames;
    ModelFrames shadowFrames;
    std::string_view infoText;  // of its model's pack
    ConstBytes images[4];       // 0 is the base image
    CFakePointLight pointLights[2];
    FootMark footMarks[6];
    MotionEvent events[32];
    int footSoundId = 0;  // negative: silent
    int footSoundOn = 1;
    int eventOn = 1;
};

// The hero.
class CMainChara : public CCharacter {
public:
    constexpr CMainChara() = default;
    void Initialize() override;

    MoveCheckInfo ground{};  // as of the last MoveCheck
};
