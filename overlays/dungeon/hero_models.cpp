#include <cstdio>

#include "core/archive.h"
#include "core/not_built.h"
#include "dungeon_module.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

static constexpr int kHeroBlock = 17;
static constexpr int kTextureSteps = 32;
static constinit CTexAnimeData heroTextureSteps[kTextureSteps];

void DungeonMode::LoadHero(int member) {
    static constexpr const char* kPacks[kMembers] = {"c01d", "c04b", "c06b", "c05a", "c10b", "c18a"};
    char path[64];
    std::snprintf(path, sizeof path, "dun/mainchara/%s.chr", kPacks[member]);
    int size = 0;
    if (LoadFile2(path, read_buffer, &size) || LoadFile2("dun/mainchara/c01d.chr", read_buffer, &size)) {
        ::LoadChara2(member, 0, read_buffer.first(static_cast<size_t>(size)), {}, {}, {});
    }
}

void DungeonMode::LoadChara2(int member, int, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped) {
    const Vector place = CharaMain.GetPosition();
    const Vector heading = CharaMain.GetRotation();
    VisualData.Clear();
    MotionData.Clear();
    CharaMain.Initialize();
    for (CTexAnimeData& step : heroTextureSteps) step.Initialize();
    CharaMain.InitializeTexAnime(heroTextureSteps);
    CharaMain.LoadPackData2(pack, "info.cfg", VisualData, kHeroBlock, &MotionData, 0);
    CharaMain.SetPosition(place);
    CharaMain.SetRotation(heading);
    CharaMain.ClothStep(-1);
    LoadWeapon2(weapon0, weapon1, equipped, member, 0);
}

void DungeonMode::LoadWeapon2(Bytes, Bytes, Bytes, int, int) { NotBuilt("LoadWeapon2"); }

void DungeonMode::EquipWeaponFrame(CCharacter* weapon, int, int) {
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("weapon") : nullptr;
    if (hand && weapon && weapon->model) weapon->model->SetReference(hand);
    NowWeapon = weapon;
}

void DungeonMode::SetWeaponColor() { NotBuilt("SetWeaponColor"); }

BT_SHOT_EFFECT* DungeonMode::Get_Main_EffectPtr(int, int) {
    static BT_SHOT_EFFECT none;
    return NotBuilt("Get_Main_EffectPtr", &none);
}

void DungeonMode::MainChara_Effect(BT_SHOT_EFFECT*, Bytes, int) { NotBuilt("MainChara_Effect"); }

void DungeonMode::DelActiveItem(int) { NotBuilt("DelActiveItem"); }

void DungeonMode::SetTempTexture(int block, Bytes image) {
    const LOADTEXTURE_INFO2 list[] = {{image, block}};
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpTextureList();
    TexManager.CleanUpBuffer();
    TexManager.LoadTextureBlock(block, list);
}

void DungeonMode::SwordDmgCheck1(float, int) { NotBuilt("SwordDmgCheck1"); }
void DungeonMode::setUnitAmbientAnime(float, float, float, float, float) { NotBuilt("setUnitAmbientAnime"); }
void DungeonMode::LockOffTargte() { BtActStatus.lockTarget = -1; }
void DungeonMode::ResetMovePower() { CharaMain.velocity = BtActStatus.moveVector = {}; }
void DungeonMode::autoCamTrial() { walk.StepCamera(false); }
