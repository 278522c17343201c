/*
 * Loads and plays models with their own motions, finds places on models, and works out weapon file
 * names and what a find brings. A CMotionModel needs LoadPack() first; then its user writes the
 * wanted clip into request, and Step() hands it to the motion code. The free functions keep no
 * state here: town pieces go to the save data and the party's status.
 */
#include "battle/battle_models.h"

#include <cstdio>

#include "core/numbers.h"
#include "core/pack.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/save_data.h"
#include "party/town_tables.h"
#include "platform/stop.h"

// --- models with motions

void CMotionModel::LoadPack(Bytes pack, const char* name, CDataAlloc2& models, CDataAlloc2& motions,
                            std::span<const MOTION_INFO> newClips, bool animate) {
    char path[64];
    // Each call overwrites path, so the stop message below must come before the next search to
    // name the .mds.
    const auto find = [&](const char* extension) {
        std::snprintf(path, sizeof path, "%s.%s", name, extension);
        return ConstBytes(GetPackFile(pack, path));
    };
    *this = {};
    const ConstBytes mds = find("mds");
    if (mds.empty()) Stop("Model NotFound!! %s\n", path);
    frame = LoadMDSFile(mds, models, animate ? 6 : 0);
    std::printf("pack = %s.mds\n", name);
    frames = MakeModelFrames(frame, GetMDSFrameNum(mds), models);
    const MOTION_FILE_INFO files = {find("bbp"), find("mot"), find("wgt")};
    CreateAnimeDataEX(motion, frames, motions, files);
    if (animate) AnimeDataInit(frames, motion, models);
    clips = newClips;
    // A clip need not begin at frame 0, so the time starts where the first one does.
    if (!clips.empty()) state.time = static_cast<float>(clips[0].first);
}

void CMotionModel::Step() {
    // A request outside the clips, or a model without clips, leaves the pose as it is.
    if (!frame || !Within(request, static_cast<int>(clips.size()))) return;
    state.clip = request;
    // Only a change of clip goes to its first frame; done at each step, this would hold a running
    // clip at its start.
    if (request != state.previousClip) state.nextFrame = clips[static_cast<size_t>(request)].first;
    SetMotionEX(frames, motion, clips, state);
}

void CMotionModel::Draw() {
    if (frame) MGDraw(frame);
}

// --- places on models

void setCameraPassData(CFrame* model, CCamera& camera, const char* position, const char* lookAt) {
    CFrame* eye = model ? model->SearchFrame(position) : nullptr;
    CFrame* target = model ? model->SearchFrame(lookAt) : nullptr;
    // Both frames are looked up before the camera is touched, so it never gets a new target with
    // an old position.
    if (!eye || !target) return;
    Matrix place;
    target->GetLWMatrix(place);
    camera.SetRef(place[3]);
    eye->GetLWMatrix(place);
    camera.SetPos(place[3]);
}

// Leaves out untouched if the model or frame is missing, so callers should fill it beforehand.
void getFramePos(CFrame* model, const char* name, Vector& out) {
    CFrame* frame = model ? model->SearchFrame(name) : nullptr;
    if (frame) frame->GetWorldPosition(out, {0, 0, 0, 0});
}

// --- names of files

WeaponFiles BtGetWeaponNamePath2(int member, int index) {
    // Member and index fall back to 0 separately: member 2 with index 100 gives that member's
    // weapon 0. Names longer than 11 characters would be cut, as 16 bytes also hold the extension
    // and the final zero.
    const std::string name = WeaponModelName(Within(member, kMembers) ? member : 0, Within(index, 100) ? index : 0);
    WeaponFiles files;
    std::snprintf(files.pack, sizeof files.pack, "%s.chr", name.c_str());
    std::snprintf(files.info, sizeof files.info, "%s.cfg", name.c_str());
    return files;
}

WeaponFiles BtGetWeaponNamePath3(int weapon) {
    const WEAPON_LIST* data = GetWeaponData(weapon);
    if (!data) return BtGetWeaponNamePath2(0, 0);
    // Weapon numbers run through all members; the files count from the owner's default weapon.
    const int index = weapon - GetDefaultWeaponNo(data->owner);
    std::printf("offset %d\n", index);
    return BtGetWeaponNamePath2(data->owner, index);
}

// --- finds

int createAttachVolume(int item) {
    if (!GetAddAttachItem(item)) return 0;
    // Two draws are added so that small sums, and with them high levels, are rarer: 7 + 8 = 15
    // gives level 3, 20 + 10 = 30 level 2, 20 + 11 = 31 level 1.
    const int sum = ToInt(50 * rnd()) + ToInt(50 * rnd());
    return sum < 16 ? 3 : sum < 31 ? 2 : 1;
}

void getAtraToSaveData(int piece, int index, int dungeon, int floor) {
    std::printf("GET ATRA [%d] !!\n", piece);
    if (piece < 0) return;
    if (piece >= kFirstChip) {
        SaveData->AtraChipGet(dungeon, piece - kFirstChip);
    } else {
        SaveData->AtraPartsGet(dungeon, piece);
    }
    // Takes the index on the floor, not the piece, and runs for chips and parts alike.
    UserStatus->GetAtraData(dungeon, floor, index);
}
