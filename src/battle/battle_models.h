// Small services around models, places and finds of the dungeon.

#pragma once

#include "actors/motion.h"
#include "graphics/camera.h"
#include "party/held_item.h"

// A model with motions of its own, out of a floor's pack: NAME.mds, and NAME.bbp, .mot and .wgt where it moves.
class CMotionModel {
public:
    // `clips` stay the caller's. A missing model stops the game.
    void LoadPack(Bytes pack, const char* name, CDataAlloc2& models, CDataAlloc2& motions,
                  std::span<const MOTION_INFO> clips, bool animate);
    void Step();
    void Draw();

    CFrameVu1* frame = nullptr;
    int request = 0;  // the clip to play
    MOTION_STATE state;

private:
    ModelFrames frames;
    tagMOTION_TYPE motion;
    std::span<const MOTION_INFO> clips;
};

// The camera stands at one frame of a model and looks at another one. Without them it stays.
void setCameraPassData(CFrame* model, CCamera& camera, const char* position, const char* lookAt);
void getFramePos(CFrame* model, const char* name, Vector& out);

// The files of a member's weapon: a pack, and the text in it that tells how it belongs together.
struct WeaponFiles {
    char pack[16];
    char info[16];
};
WeaponFiles BtGetWeaponNamePath2(int member, int index);
WeaponFiles BtGetWeaponNamePath3(int weapon);

// The level of an attachment that is found, 1 to 3; 0 for what has none.
int createAttachVolume(int item);
// A piece of a town is the party's.
void getAtraToSaveData(int piece, int index, int dungeon, int floor);
