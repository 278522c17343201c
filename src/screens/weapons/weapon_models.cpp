/*
 * Reads character models out of packs into memory that the caller lends, once for a member's
 * weapons and once for the member on the item screen. Both halves go the same way: a start
 * function queues the read, a build function runs when the read has ended, and a last one tells
 * what memory is left. The packs lie at the front of the buffer and the models are built behind
 * them, so models last only as long as the buffer is left alone.
 */
#include "screens/weapons/weapon_models.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "core/dataset.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"

constinit CCharacter MenuCharaFrame;

namespace {

constexpr int kModels = 12;  // the two that a member starts with, and ten others

// Entry i of weapon is the number whose model stands in entry i of model; only entries below
// models count.
struct WeaponModels {
    CMenuPack files;
    CDataAlloc2 arena;
    CCharacter model[kModels];
    int weapon[kModels] = {};
    int models = 0;
};
constinit WeaponModels weapons;

// The pack of one of the weapons that have been read. A weapon without a model looks like the one everybody begins
// with.
Bytes WeaponPack(int weapon) {
    const Bytes pack = weapons.files.FileOf(0, (GetWeaponModelName(weapon) + ".chr").c_str());
    if (!pack.empty()) return pack;
    std::printf("%d pack data is NULL\n", weapon);
    return {};
}

bool BuildModel(int weapon, int block) {
    const Bytes pack = WeaponPack(weapon);
    // With all twelve places taken a further weapon is left out and has no model.
    if (pack.empty() || weapons.models == kModels) return false;
    CCharacter& model = weapons.model[weapons.models];
    model.Initialize();
    // Its pictures first: models take the newest of a name, and the hero's own weapon may have the same.
    const std::string name = GetWeaponModelName(weapon);
    // The pictures go by the first four letters, the description by the whole name: "abcdef" would
    // need abcd.img and abcdef.cfg.
    const LOADTEXTURE_INFO2 pictures[] = {{GetPackFile(pack, (name.substr(0, 4) + ".img").c_str()), block}};
    TexManager.LoadTextureBlockEX(block, pictures);
    model.LoadPackData(pack, (name + ".cfg").c_str(), weapons.arena, weapons.arena);
    // The count rises only for a model that came out, so a failed one leaves its place to the
    // next.
    if (!model.model) return false;
    weapons.weapon[weapons.models++] = weapon;
    return true;
}

}  // namespace

// --- weapons

void StartReadWepMDS(Bytes buffer, int member) {
    if (ReadBGSync()) BreakReadBG();
    // The read overwrites the memory under the old models, so from here on none may be found.
    weapons.models = 0;
    weapons.files.Start(buffer);
    weapons.files.AddPath((std::string("commenu/c") + kMemberRows[member].number + "wtes.chr").c_str());
}

void EnterWeaponModel(int member, int block) {
    weapons.files.Arrived();
    WeaponModelBuildFunc(member, block);
}

void WeaponModelBuildFunc(int member, int block) {
    EnterMenuTextures(block, {});
    weapons.models = 0;
    // The arena starts over behind the files. They stay whole, which lets this run again without
    // reading.
    weapons.arena.SetStorage(weapons.files.Rest());
    const int first = GetDefaultWeaponNo(member);
    BuildModel(first, block);
    BuildModel(first + 1, block);
    for (int slot = 0; slot < CDngStatusData::kWeaponSlots; slot++) {
        const int weapon = InGameMenu.status->weapon[member][slot].number;
        // Equal weapons share one model: slots with 5, 5 and 9 add two at most.
        if (IsWeaponNumber(weapon) && !GetMenuWeaponModel(weapon)) BuildModel(weapon, block);
    }
    FindMenuTextures();
}

CCharacter* GetMenuWeaponModel(int weapon) {
    for (int i = 0; i < weapons.models; i++) {
        if (weapons.weapon[i] == weapon) return &weapons.model[i];
    }
    return nullptr;
}

Bytes WepMenuEffectBuffer() { return MenuCalcBufAlignment(weapons.arena.Rest()); }

// --- the item screen's member

namespace {

struct ShownMember {
    CMenuPack file;
    CDataAlloc2 arena;
    Vector ambient{};  // of the menu
};
constinit ShownMember shown;

}  // namespace

int StartLoadCharaMDS(Bytes buffer, int member) {
    // The old model may lie in the buffer that is about to be filled, so it is dropped first.
    MenuCharaFrame.Initialize();
    shown.file.Start(buffer);
    char path[64];
    // Members count from 0 and files from 1: member 0 reads c01model.pak.
    std::snprintf(path, sizeof path, "commenu/dungeon/c%02dmodel.pak", member + 1);
    return shown.file.AddPath(path) < 0;
}

void MenuCharaMDSBuild2(int member, int block) {
    // From the knees up on the plate.
    constexpr float kX = -4.9f, kY = -9.2f, kSize = 0.55f;
    shown.file.Arrived();
    const Bytes pack = shown.file.Whole(0);
    char picture[32], info[32];
    std::snprintf(picture, sizeof picture, "c%02ddmenu.img", member + 1);
    std::snprintf(info, sizeof info, "c%02ddmenu.cfg", member + 1);
    EnterMenuTextures(block, {shown.file.FileOf(0, picture)});
    MenuCharaFrame.Initialize();
    if (pack.empty()) return;
    shown.arena.SetStorage(shown.file.Rest());
    MenuCharaFrame.LoadPackData(pack, info, shown.arena, shown.arena);
    if (!MenuCharaFrame.model) return;
    MenuCharaFrame.FootSoundEnable(0);
    MenuCharaFrame.SetPosition(kX, kY, 0);
    MenuCharaFrame.SetScale(kSize, kSize, kSize);
    // Chosen before the first Step(), so that the first pose already fits the member's state.
    SetNowCharaMotionNo(member);
    MenuCharaFrame.Step();
    MenuCharaFrame.ClothStep(-1);
    MenuCharaFrame.ClothStep(0);
}

Bytes MenuCharaFreeBuffer() { return MenuCalcBufAlignment(shown.arena.Rest()); }

// Without a status nobody suffers, and SetItemMenuColor() leaves the colour as it is.
static uint32_t Ailments(int member) { return InGameMenu.status ? InGameMenu.status->statusError[member] : 0; }

void SetNowCharaMotionNo(int member) {
    enum { kStands, kSuffers };
    constexpr float kHalfSpeed = 0.25f;
    const CDngStatusData& status = *InGameMenu.status;
    const uint32_t ailments = Ailments(member);
    // Of 50 life, 14 is weak and 16 is not.
    const bool weak = static_cast<float>(status.life[member]) < 0.3f * static_cast<float>(status.maxLife[member]);
    const int motion = (ailments & (kErrorPoison | kErrorDown)) || weak ? kSuffers : kStands;
    // Restarts only on a change; otherwise each call would throw the motion back to its beginning.
    if (motion != MenuCharaFrame.motionNo) {
        MenuCharaFrame.motionNo = motion;
        MenuCharaFrame.motionFlags |= kMotionRestart;
    }
    // Cleared first, so that a member who has been healed moves again.
    MenuCharaFrame.motionFlags &= ~kMotionFreeze;
    if (ailments & (kErrorStone | kErrorDown)) MenuCharaFrame.motionFlags |= kMotionFreeze;
    MenuCharaFrame.motionSpeed = ailments & kErrorGlue ? kHalfSpeed : -1;
}

void SetItemMenuColor(int member) {
    static constexpr struct {
        uint32_t ailment;
        Vector colour;
    } kColours[] = {{kErrorStone, {83, 104, 95, 128}},
                    {kErrorGlue, {36, 148, 195, 128}},
                    {kErrorPoison, {156, 122, 182, 128}},
                    {kErrorCurse, {171, 40, 125, 128}},
                    {kErrorStrong, {230, 168, 92, 128}}};
    // Kept for SetItemMenuOldAmbient(). A second call before that one would keep the tinted colour
    // instead.
    MGGetAmbient(shown.ambient);
    for (const auto& [ailment, colour] : kColours) {
        // The last match in the table wins: with stone and curse together the curse's colour
        // stays.
        if (Ailments(member) & ailment) MGSetAmbient(colour);
    }
}

void SetItemMenuOldAmbient() { MGSetAmbient(shown.ambient); }
