/*
 * Loads kinds of monsters from disk and makes single monsters out of them. SetupBaseModel fills a
 * kind's slot with models, script, data and shots, and counts the kind only when all that it must
 * have is there. SetupViewMonstor then clones such a kind into a free monster slot, so the kind
 * has to be loaded first. All files pass through one read buffer, and what is to last must be in
 * the arena before the next read.
 */
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/shot_effect.h"
#include "core/archive.h"
#include "graphics/mds_file.h"
#include "graphics/now_loading.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_table.h"
#include "monster/monster_unit.h"
#include "monster/swarm.h"
#include "script/monster_functions.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

static constexpr int kTexAnimes = 320;
// One table for the models of all kinds. It is cleared only while kindCount is 0, because later
// kinds add to what earlier ones use.
static constinit CTexAnimeData MonsterTexAnim[kTexAnimes];

// --- kinds

// Into the read buffer. Empty: no such file, which is reported.
static Bytes ReadMonsterFile(const char* name, const char* extension) {
    char path[64];
    std::snprintf(path, sizeof path, "dun/monstor/%s.%s", name, extension);
    int size = 0;
    if (!LoadFile2(path, read_buffer, &size)) return {};
    wait_now_loading_vsync();
    // These bytes last until the next read, so the caller parses or copies them first.
    return read_buffer.first(static_cast<size_t>(size));
}

static void SetModelAttributes(CFrame* model) {
    CFrameAttr foggy;
    foggy.fog = 1;
    model->SetAttr(foggy, 1, kAttrFog);
    SetFrameAttr(model, 1);
}

static bool LoadModel(CCharacter& model, const char* name, CDataAlloc2& arena) {
    // Emptied before the read, so that a missing file doesn't leave the slot's former model
    // behind.
    model = CCharacter();
    const Bytes pack = ReadMonsterFile(name, "chr");
    if (pack.empty()) return false;
    model.InitializeTexAnime(MonsterTexAnim);
    model.LoadPackData3(pack, "info.cfg", arena, DungeonBlock::kMonsters, &arena, 1, 0);
    if (!model.model) return false;
    SetModelAttributes(model.model);
    return true;
}

// A member of the shot pack; -1: none.
static int16_t LoadShot(int row, int type, int block, CDataAlloc2& arena) {
    static constexpr int kInstances = 2, kOfGreatOnes = 6;
    if (!Within(row, kMonsterShots)) return -1;
    const int count = type == MONSTOR_DATA::kBoss ? kOfGreatOnes : kInstances;
    const int member = ShotEffect.Entry(&MonsterShots[row], read_buffer, block, arena, count);
    // A shot that fails doesn't fail the kind: the negative number is kept, and Launch later turns
    // it down.
    if (member < 0) std::printf("******* ShotEntry Error !!***********\n");
    return static_cast<int16_t>(member);
}

// Returns 1 when the kind is complete. On 0 kindCount is unchanged, though the slot may already
// hold new models.
int SetupBaseModel(int kindSlot, int row, int shotBlock, CDataAlloc2& arena) {
    if (!Within(kindSlot, kMonsterKinds) || !Within(row, static_cast<int>(MonstorTable.size()))) return 0;
    // A floor's first kind begins afresh with what all of them share.
    if (unit.kindCount == 0) std::ranges::fill(MonsterTexAnim, CTexAnimeData());
    const MONSTOR_DATA& data = MonstorTable[static_cast<size_t>(row)];
    if (!LoadModel(unit.kindModel[kindSlot][0], data.model, arena)) return 0;
    for (int sub = 0; sub < kMonsterModels - 1; sub++) {
        CCharacter& model = unit.kindModel[kindSlot][sub + 1];
        // Only the main model is a must. A sub model without a name or file is left empty.
        if (!data.subModel[sub][0] || !LoadModel(model, data.subModel[sub], arena)) model = CCharacter();
    }

    const Bytes script = ReadMonsterFile(data.script, "stb");
    if (script.empty()) return 0;
    // Four units for each 64 bytes begun, and a whole block more on an exact multiple: 100 bytes
    // ask for 8, 128 for 12.
    std::byte* const program = arena.Alloc64(static_cast<int>((script.size() / 64 + 1) * 4));
    // Copied now, because LoadShot hands the same read buffer on.
    std::ranges::copy(script, program);
    unit.kindScript[kindSlot] = ConstBytes(program, script.size());

    unit.kindData[kindSlot] = data;
    // The table gives a row of MonsterShots; the kind keeps the member of the shot pack instead.
    // The row is read from the table's own entry, which stays as it was.
    unit.kindData[kindSlot].shot = LoadShot(data.shot, data.type, shotBlock, arena);
    unit.kindData[kindSlot].shot2 = LoadShot(data.shot2, data.type, shotBlock, arena);
    unit.kindCount++;
    return 1;
}

// --- monsters

static void CloneModel(CCharacter& clone, const CCharacter& kind) {
    clone = kind;
    // Position and parent are set for each monster, so a clone needs models of its own. An empty
    // kind model gives an empty clone.
    if (clone.model) clone.CopyModels(MonstorModelBuffer);
}

static MONSTOR_STATUS MakeStatus(const MONSTOR_DATA& data, int kind, int eventNo) {
    MONSTOR_STATUS status;
    // Everybody starts asleep; WakeOrSleep wakes those near enough. Fields not set here keep their
    // defaults.
    status.state = MONSTOR_STATUS::kAsleep;
    status.kind = kind;
    status.maxLife = status.life = data.life;
    status.race = data.race;
    std::ranges::copy(data.elem, status.elem);
    status.defence = data.defence;
    status.hardness = data.hardness;
    status.gold = data.gold;
    status.goldRate = data.goldRate;
    status.type = data.type;
    status.nameNo = data.nameNo;
    status.bodyRadius = status.colWidth = data.radius;
    status.shotNo = data.shot;
    status.shot2No = data.shot2;
    status.absExp = data.absExp;
    status.stealItem = data.stealItem;
    status.keyOk = data.keyOk;
    status.dmgRate = data.dmgRate;
    status.ailmentRate = data.ailmentRate;
    status.dropItem = data.dropItem;
    status.eventNo = static_cast<int16_t>(eventNo);
    status.knockRate = data.knockRate;
    return status;
}

// It waits in a box, which names its slot.
static void HideInBox(MONSTOR_STATUS& status, const Vector& pos, int slot) {
    // Set for the whole race, before the types are told apart: only the two mimics get a box
    // event, but all of them wait hidden.
    status.appear = MONSTOR_STATUS::kHidden;
    if (status.type != MONSTOR_DATA::kSmallMimic && status.type != MONSTOR_DATA::kLargeMimic) return;
    const bool isSmall = status.type == MONSTOR_DATA::kSmallMimic;
    NowFloor->SetMimicEvent(pos.x, pos.y, pos.z, slot, isSmall ? MAP_ITEM_BOX::kSmall : MAP_ITEM_BOX::kLarge);
}

// Returns 0 without touching any slot when none is free or the kind has no script. Otherwise
// unit.current is left at the new monster, which PlaceMonster relies on.
int SetupViewMonstor(int kind, const Vector& pos, int eventNo) {
    const auto* free = std::ranges::find(unit.slot, MONSTOR_STATUS::kFree, &MONSTOR_STATUS::state);
    unit.current = free == std::end(unit.slot) ? -1 : static_cast<int>(free - unit.slot);
    if (unit.current < 0 || !Within(kind, kMonsterKinds) || unit.kindScript[kind].empty()) return 0;
    const int slot = unit.current;
    unit.CleanSlot(slot);

    unit.script[slot].load(unit.kindScript[kind], *unit.scriptArena[slot]);
    unit.script[slot].ext_func(MonsterExtFuncs());

    CCharacter(&models)[kMonsterModels] = unit.slotModel[slot];
    for (int i = 0; i < kMonsterModels; i++) CloneModel(models[i], unit.kindModel[kind][i]);
    models[0].SetPosition(pos.x, pos.y, pos.z);
    models[0].SetRotation(0, 0, 0);
    if (HasSwarm(slot)) InitBee(models[0].model, kBeesOfSwarm);

    MONSTOR_STATUS& status = unit.slot[slot];
    status = MakeStatus(unit.kindData[kind], kind, eventNo);
    status.lockonPos = models[0].GetPosition();
    for (auto& rates : unit.bodyCol[slot].charaRate) std::ranges::copy(unit.kindData[kind].charaRate, rates);
    // Sub models hang on the main one, so only that one is placed. The count ends at the first
    // empty model, so they have to be filled without gaps.
    for (int i = 1; i < kMonsterModels && models[i].model; i++) {
        models[i].model->SetParent(models[0].model);
        status.subModelCount++;
    }
    // Has to follow MakeStatus, which would overwrite the hidden state.
    if (status.race == kBoxes) HideInBox(status, pos, slot);

    // Runs last, when models and status are ready for the script to use.
    if (unit.script[slot].check_program(kEntryAppear)) unit.script[slot].run(kEntryAppear);
    // Not busy, so the first step starts a new entry instead of resuming this one.
    unit.scriptBusy[slot] = 0;
    unit.liveCount++;
    return 1;
}
