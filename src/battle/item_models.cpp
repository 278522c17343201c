/*
 * Keeps two tables, models and things, for items that lie ready, are held or fly. A thing names
 * its model by row number, and the model counts its users, so one load can serve several things.
 * SetCashModel loads a model and makes the first thing. SetHandModel and SetThrowModel add more
 * through Share, Step moves those in the air until GoOff makes them take effect, and DeleteModel
 * gives the rows back. The functions at the end work on the party's active items and don't touch
 * these tables.
 */
#include "battle/item_models.h"

#include <algorithm>
#include <cstdio>

#include "actors/dungeon_hero.h"
#include "battle/bombs.h"
#include "battle/cell_sprite.h"
#include "battle/dungeon_services.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "battle/shot_effect.h"
#include "battle/throw_vectors.h"
#include "core/numbers.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/item_use.h"
#include "party/party_status.h"
#include "party/thing_rows.h"
#include "sound/effects.h"

constinit CMainItemModel mainItemModel;

// A model's row number also picks its arena in BtItemCashArea, so the two counts have to agree.
static_assert(CMainItemModel::kModels == kItemCaches);

void CMainItemModel::Initialize() {
    // Clears the tables alone. Arenas and texture blocks keep their contents until LoadItem fills
    // the same number again.
    for (Model& model : models) model = {};
    for (Thing& thing : things) thing = {};
}

// The model and its picture, into an arena and a block of their own.
static CFrame* LoadItem(int number, ConstBytes file, ConstBytes picture) {
    // Without a file the row gets no frame, and Draw shows the item's icon instead. The arena and
    // the texture block are left as they were.
    if (file.empty()) return nullptr;
    CDataAlloc2& arena = BtItemCashArea[number];
    arena.Clear();
    // Alloc counts in units of kUnitSize. The division rounds down and the 1 covers the rest, so a
    // picture of exactly two units gets three.
    std::byte* const copy = arena.Alloc(static_cast<int>(picture.size()) / kUnitSize + 1);
    std::ranges::copy(picture, copy);
    const int block = DungeonBlock::kThingsAtHand + number;
    // The block may still hold the picture of the row's former model, so it goes before the new
    // one is loaded under the same number.
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    const LOADTEXTURE_INFO2 list[] = {{ConstBytes(copy, picture.size()), block}};
    TexManager.LoadTextureBlockEX(block, list);
    return LoadMDSFile(file, arena);
}

int CMainItemModel::SetCashModel(int item, Bytes file, Bytes picture) {
    const auto model = std::ranges::find(models, 0, &Model::users);
    const auto thing = std::ranges::find(things, static_cast<int>(kFree), &Thing::state);
    // Both rows are found before anything is loaded, so a full table leaves everything as it was.
    if (model == std::end(models) || thing == std::end(things)) return -1;
    const int number = static_cast<int>(model - models);
    *model = {.frame = LoadItem(number, file, picture), .item = item, .users = 1};
    *thing = {.state = kWaits, .model = number};
    // The number of the thing, not of the model. It is what DeleteModel, SetHandModel and
    // SetThrowModel expect.
    return static_cast<int>(thing - things);
}

// Removes one thing and counts its model down; the model's row is freed with its last user.
// Numbers out of range and free things are ignored, so deleting twice in a row does no harm.
void CMainItemModel::DeleteModel(int number) {
    if (!Within(number, kThings) || things[number].state == kFree) return;
    Model& model = models[things[number].model];
    if (--model.users == 0) {
        model = {};
        std::printf("remove !!\n");
    }
    things[number] = {};
}

// Copies the given state into a free row, then takes the model from the existing thing, which
// stays as it is. With thing 0 waiting, users is 1; a thrown copy makes it 2, and when that copy
// lands it is 1 again and the model stays loaded.
int CMainItemModel::Share(int number, const Thing& as) {
    const auto free = std::ranges::find(things, static_cast<int>(kFree), &Thing::state);
    if (!Within(number, kThings) || things[number].state == kFree || free == std::end(things)) return -1;
    *free = as;
    free->model = things[number].model;
    models[free->model].users++;
    return static_cast<int>(free - things);
}

int CMainItemModel::SetHandModel(int number) {
    const int thing = Share(number, {.state = kInHand});
    if (thing >= 0) std::printf("code = %d, lock = %d\n", thing, models[things[thing].model].users);
    return thing;
}

int CMainItemModel::SetThrowModel(int number, const Vector& pos, const Vector& velocity) {
    return Share(number, {.state = kFlies, .pos = pos, .velocity = velocity});
}

void CMainItemModel::AllReleasItem() {
    for (int i = 0; i < kThings; i++) {
        // Waiting and flying things stay, and so do the models they use.
        if (things[i].state == kInHand) DeleteModel(i);
    }
}

static void Burst(CSHOT_EFFECT& effect, const Vector& at, int lifeTime, int wait, int race) {
    // The setters below work on the shot that Set has just started, so without one there is
    // nothing to adjust.
    if (effect.Set(at, {0, 1, 0, 1}, -1, -1, 0, nullptr, -1) < 0) return;
    effect.SetDmg(30 * ThisDungeon().blasts);
    // 0 leaves the life time that the shot started with, as a race of -1 leaves its target open.
    if (lifeTime > 0) effect.SetLifeTime(lifeTime);
    if (race >= 0) effect.SetEnemyAttr(race);
    effect.SetWait(wait);
}

// What a thrown thing does where it comes down.
static void GoOff(int item, const Vector& at) {
    static constexpr int kFirstJarSound = 101, kBurstSound = 108;
    const ThingRow& thing = GetThingRow(item);
    // strength has two meanings. For bursts and shines it is an element, which picks the sound and
    // one of the five MasekiEffect entries and so must be 0 to 4; for hits it is the damage.
    const int element = thing.strength;
    switch (thing.landing) {
        case Landing::bursts:
        case Landing::shines:
            // Element 3 plays sound 104, and 108 on top of it.
            SndSePlay(kFirstJarSound + element, -1, 0);
            SndSePlay(kBurstSound, -1, 0);
            if (thing.landing == Landing::bursts) {
                Burst(MasekiEffect[element], at, 10, 5, -1);
            } else {
                Burst(MasekiEffect[element], at, 0, 2, kCloth);
            }
            break;
        case Landing::hits: {
            const ITEM_LIST* const data = GetItemData(item);
            // Of the item's effects just these four ailments go along with the hit.
            const uint32_t harm = data->effects & (kCausesStone | kCausesPoison | kCausesCurse | kCausesGlue);
            CColData.Set({.pos = at,
                          .damage = thing.strength,
                          .radius = 8,
                          .time = 5,
                          .mask = kHitsMonsters,
                          .attr = static_cast<int>(harm)});
            break;
        }
        case Landing::explodes: SetBombEffect(at, kHitsHero | kHitsMonsters, 30 * ThisDungeon().blasts, 1); break;
    }
}

void CMainItemModel::Step() {
    static constexpr int kFrames = 45;
    for (int i = 0; i < kThings; i++) {
        Thing& thing = things[i];
        if (thing.state != kFlies) continue;
        // The count goes straight to its end: 45 becomes 46 below, and the thing goes off in this
        // same step. Otherwise it goes off on its 45th step, wherever it is then.
        if (ItemThrowStep(thing.pos, thing.velocity) == kHitMonster) thing.time = kFrames;
        if (++thing.time < kFrames) continue;
        // Must come before DeleteModel, which may reset the model row that the item number is read
        // from.
        GoOff(models[thing.model].item, thing.pos);
        DeleteModel(i);
    }
}

void CMainItemModel::Draw() {
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("item") : nullptr;
    for (const Thing& thing : things) {
        if (thing.state != kInHand && thing.state != kFlies) continue;
        CFrame* frame = models[thing.model].frame;
        if (!frame) {
            Vector place = thing.pos;
            if (thing.state == kInHand && hand) hand->GetWorldPosition(place, {0, 0, 0, 1});
            DrawItemIcon(models[thing.model].item, place, 5);
            continue;
        }
        TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kThingsAtHand + thing.model);
        // Things with the same model share one frame, so reference, position and rotation are set
        // anew for each. Without this a thrown copy would still hang on the hand.
        frame->DeleteReference();
        if (thing.state == kInHand) {
            if (!hand) continue;
            frame->SetPosition(0, 0, 0);
            frame->SetReference(hand);
        } else {
            frame->SetPosition(thing.pos);
        }
        // Ten frames into the flight it has turned by 2 radians beyond upright.
        const float tumbles = thing.state == kFlies ? 0.2f * static_cast<float>(thing.time) : 0;
        frame->SetRotation(kPi / 2 + tumbles, 0, 0);  // upright in a hand
        MGDraw(frame);
    }
}

void DrawItemIcon(int item, const Vector& pos, float size) {
    static constexpr int kCell = 32, kColumns = 8;
    const ComItemInfo* info = GetCommonItemInfo(item);
    if (!info) return;
    const CTexture* sheet =
        ShowTexture(info->kind == ComItemInfo::kItem ? "itemicon" : "wepicon", DungeonBlock::kIcons);
    // Eight icons to a row of the sheet: icon 19 is in column 3, row 2, so its cell starts at 96,
    // 64.
    DrawCell(pos, sheet, size, {info->icon % kColumns * kCell, info->icon / kColumns * kCell, kCell, kCell}, 128);
}

// --- what items at hand are for

int CheckStatusType(const CActiveItemPack& active) {
    // selected counts from 1. With 0, or a number past the active slots, there is no item and the
    // answer is 0.
    const ITEM_LIST* data =
        Within(active.selected - 1, ITEM_PACK::kActive) ? GetItemData(active.item[active.selected - 1]) : nullptr;
    return data ? static_cast<int>(data->purpose) : 0;
}

int checkItemUsed(int slot) {
    const CUserStatus& party = *UserStatus;
    const int member = party.member;
    if (!Within(slot, ITEM_PACK::kActive) || !Within(member, kMembers)) return 0;
    if (party.pack.active[slot] == -1) return 0;
    const ITEM_LIST* data = GetItemData(party.pack.active[slot]);
    // What is neither food nor drink is not judged here and counts as usable.
    if (!data || (data->purpose != kToEat && data->purpose != kToDrink)) return 1;
    const uint32_t cures = ErrorsCuredBy(*data);
    if ((data->effects & kStrengthens) || (cures && StatusErrCheck(static_cast<int>(cures)))) return 1;
    // Life is looked at before water, so an item that restores life is judged by life alone.
    if (data->effects & kRestoresLife) return party.life[member] < party.maxLife[member];
    // The margin keeps a nearly full member from drinking: with 10 at most, 9.9 counts as full.
    if (data->effects & kRestoresWater) return party.maxWater[member] > party.water[member] + 0.2f;
    // Reached by what restores nothing. An item that cures has no ailment to cure at this point,
    // so it would be wasted.
    return !cures;
}

void usedActiveItem(CUserStatus* status, int item) {
    static constexpr int kStrengthSound = 111;
    const int member = status->member;
    const ITEM_LIST* data = GetItemData(item);
    if (!data || !Within(member, kMembers)) return;
    // kEaten and kUsed are separate bits, and an item with both goes through both parts.
    if (data->uses & kEaten) {
        if (data->effects & kRestoresLife) HealMember(member, data->ValueOf(kRestoresLife), 100);
        if (data->effects & kRestoresWater) status->AddDrink(member, data->ValueOf(kRestoresWater), 5);
    }
    if (!(data->uses & kUsed)) return;
    if (data->effects & kStrengthens) {
        BtSetStatusErr(kErrorStrong);
        SndSePlay(kStrengthSound, -1, 0);
    }
    if (data->effects & kCuresAll) status->statusError[member] = 0;
}
