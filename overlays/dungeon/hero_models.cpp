#include "battle/battle_models.h"
#include "battle/damage_numbers.h"
#include "battle/hero_control.h"
#include "battle/hero_shots.h"
#include "battle/hero_status.h"
#include "battle/shot_effect.h"
#include "battle/weapon_trail.h"
#include "battle/weapon_wear.h"
#include "core/numbers.h"
#include "dungeon/member_change.h"
#include "dungeon_module.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/weapon_values.h"
#include "screens/items/active_items.h"

static constexpr int kTextureSteps = 32;
static constinit CTexAnimeData heroTextureSteps[kTextureSteps];

void DungeonMode::LoadChara2(int member, int, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped) {
    StopHero();
    const Vector place = CharaMain.GetPosition();
    const Vector heading = CharaMain.GetRotation();
    for (CHitValue& value : HitValue) value.on = 0;  // some follow him
    VisualData.Clear();
    MotionData.Clear();
    CharaMain.Initialize();
    for (CTexAnimeData& step : heroTextureSteps) step.Initialize();
    CharaMain.InitializeTexAnime(heroTextureSteps);
    CharaMain.LoadPackData2(pack, "info.cfg", VisualData, DungeonBlock::kHero, &MotionData, 0);
    CharaMain.SetPosition(place);
    CharaMain.SetRotation(heading);
    CharaMain.ClothStep(-1);
    LoadWeapon2(weapon0, weapon1, equipped, member, 0);
}

DungeonMode::Weapon DungeonMode::WeaponHeld() {
    const WEAPON_HAVE* held = EquippedWeapon();
    if (!held) return {GetDefaultWeaponNo(UserStatus->member), kNoElement};
    return {held->number, held->mainElement};
}

// What he fights with follows the record, whoever has changed it: a menu, a ring of chalk, a blow too many.
void DungeonMode::StepWeapon() {
    // The files arrive where those of scenes lie.
    const bool isScene = BtActStatus.inScene || Session.BtEventMode;
    if (!isScene && weaponShown != WeaponHeld()) ReloadWeapons();
    StepWeaponValues();
    MenuWeaponSpSet(MainWeapon.model, EquippedWeapon());
}

// The first weapon that a member has never goes; the other one is what is in hand beside it.
void DungeonMode::LoadWeapon2(Bytes weapon0, Bytes weapon1, Bytes equipped, int member, int) {
    const int start = GetDefaultWeaponNo(member);
    weaponShown = WeaponHeld();
    const int number = weaponShown.number;
    CharaMainEffect.Initialize();  // its shots lie beside the weapons
    BtWeaponBuffer.Clear();
    const auto load = [](CCharacter& weapon, Bytes pack, int item, int block) {
        weapon.Initialize();
        if (pack.empty()) return;
        weapon.LoadPackData2(pack, BtGetWeaponNamePath3(item).info, BtWeaponBuffer, block, &BtWeaponBuffer, 0);
    };
    load(DefaultWeapon, weapon0, start, DungeonBlock::kFirstWeapon);
    const bool looksLikeFirst = number != start && equipped.empty();  // not all have a model
    load(MainWeapon, looksLikeFirst ? weapon1 : equipped, looksLikeFirst ? start + 1 : number, DungeonBlock::kWeapon);
    weaponBlock = number == start ? DungeonBlock::kFirstWeapon : DungeonBlock::kWeapon;
    EquipWeaponFrame(number == start ? &DefaultWeapon : &MainWeapon, member, 0);
}

void DungeonMode::EquipWeaponFrame(CCharacter* weapon, int, int) {
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("weapon") : nullptr;
    if (hand && weapon && weapon->model) weapon->model->SetReference(hand);
    NowWeapon = weapon;
    // Menus change weapons, too: the trail never follows one that is gone.
    CWeaponFx.InitSet(weapon ? weapon->model : nullptr, "dcol0", "dcol1");
}

// The trail has the colour of the weapon's element.
void DungeonMode::SetWeaponColor() {
    static constexpr spRGBA kColors[] = {{150, 50, 16, 0}, {32, 80, 140, 0},   {130, 116, 32, 0},
                                         {44, 120, 76, 0}, {140, 130, 100, 0}, {70, 92, 130, 0}};
    const int element = weaponShown.element;
    CWeaponFx.color = kColors[Within(element, kElements) ? element : kNoElement];
}

BT_SHOT_EFFECT* DungeonMode::Get_Main_EffectPtr(int member, int element) { return GetHeroShot(member, element); }

void DungeonMode::MainChara_Effect(BT_SHOT_EFFECT* effect, Bytes file, int) {
    CharaMainEffect.Initialize();
    TexManager.DeleteTextureBlock(DungeonBlock::kHeroShot);  // those of whoever fought before
    if (!file.empty())
        CharaMainEffect.Entry2(effect, file, DungeonBlock::kHeroShot, BtWeaponBuffer, CSHOT_EFFECT::kShots);
}

void DungeonMode::DelActiveItem(int slot) {
    const int i = slot - 1;
    if (!Within(i, ITEM_PACK::kActive)) return;
    ITEM_PACK& pack = UserStatus->pack;
    if (--pack.activeCount[i] > 0) return;
    pack.activeCount[i] = 0;
    pack.active[i] = Item::Nothing;
    if (ItemModels && activeItem.model[i] != -1) ItemModels->DeleteModel(activeItem.model[i]);
    activeItem.model[i] = activeItem.item[i] = -1;
}

void DungeonMode::SetTempTexture(int block, Bytes image) {
    const LOADTEXTURE_INFO2 list[] = {{image, block}};
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    TexManager.LoadTextureBlock(block, list);
}

// A wave wears the hook twice, when it goes and when it hits: iron takes that better.
void DungeonMode::SwordDmgCheck1(float amount, int hardness) {
    BattleSubWeaponDmg(UserStatus->member == kMorvik ? amount / 2 : amount, hardness);
}
void DungeonMode::setUnitAmbientAnime(float length, float strength, float r, float g, float b) {
    PulseHeroLight(length, strength, r, g, b);
}
void DungeonMode::LockOffTargte() { BtActStatus.lockTarget = -1; }
void DungeonMode::ResetMovePower() { CharaMain.velocity = BtActStatus.moveVector = {}; }
void DungeonMode::autoCamTrial() { camera.Step(false); }
