/*
 * Moves and draws what monsters drop and thieves give back, and remembers which gate keys have
 * dropped. Both classes work on fixed slots: Set fills a free one, or does nothing if there is
 * none, and Step moves it through its states. Picked up items are not handed over at once but wait
 * in their slot until checkEvent fetches them, one per call. Money is instead summed up and
 * returned by CheckPosition.
 */
#include "battle/floor_items.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "actors/dungeon_hero.h"
#include "battle/cell_sprite.h"
#include "battle/damage_numbers.h"
#include "battle/item_models.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"
#include "party/thing_rows.h"
#include "sound/effects.h"

constinit CRandomItem RandomItem;
constinit CStealItem StealItem;

// --- what monsters drop

void CRandomItem::Clear() { *this = CRandomItem(); }

void CRandomItem::Set(const Vector& pos, int money, int item) {
    // A picked up item is no longer used, but its number waits in event; taking the slot before
    // checkEvent has read it would lose the item.
    Drop* const free = std::ranges::find_if(drops, [](const Drop& drop) { return !drop.used && drop.event < 0; });
    if (free == std::end(drops)) return;
    *free = {.pos = {pos.x, pos.y + 1.75f, pos.z, 1}, .used = 1, .money = money, .item = item};
}

int CRandomItem::CheckItemNo(int item) const {
    return std::ranges::any_of(drops, [item](const Drop& drop) { return drop.used && drop.item == item; }) ? item : 0;
}

// While anim runs to pi, in about 30 steps, Draw lifts the drop by 8 * sin(anim), so it hops and
// lands. Back at 0 it lies still. A collected one rises again and vanishes at 0.8 pi, still some
// 4.7 units up.
void CRandomItem::Step() {
    static constexpr float kTurn = kPi / 30;
    static constexpr float kGone = 0.8f * kPi;
    static constexpr int kMoneyLands = 221, kItemLands = 222;
    for (Drop& drop : drops) {
        if (!drop.used || drop.state == kLies) continue;
        drop.anim += kTurn;
        if (drop.state == kAppears && drop.anim > kPi) {
            drop.anim = 0;
            drop.state = kLies;
            SndSePlay(drop.money > 0 ? kMoneyLands : kItemLands, -1, 0);
        } else if (drop.state == kCollected && drop.anim > kGone) {
            drop.used = 0;
        }
    }
}

int CRandomItem::CheckPosition() {
    static constexpr float kReach = 5;
    static constexpr float kAway = 8.5f;
    static constexpr int kMoneySound = 223;
    int money = 0;
    for (Drop& drop : drops) {
        if (!drop.used || drop.state != kLies) continue;
        const float distance = DistVector(drop.pos, CharaMain.GetPosition());
        // After a refusal the item is not tried again until the hero is 8.5 away. As this is more
        // than the reach of 5, small steps at the edge do not bring the message back.
        if (drop.error != kNone && distance >= kAway) drop.error = kNone;
        if (drop.error != kNone || distance > kReach) continue;
        if (drop.money < 0 && drop.item >= 0) {
            drop.error = UserStatus->CheckItemGet(drop.item);
            if (drop.error != kNone) continue;
            drop.event = drop.item;
            drop.used = 0;
            continue;
        }
        drop.state = kCollected;
        if (drop.money <= 0) continue;
        SndSePlay(kMoneySound, -1, 0);
        money += drop.money;
        // Shows the sum so far: drops of 30 and 20 taken in one frame show 30 and 50.
        HitValueEntry({drop.pos.x, drop.pos.y + 5, drop.pos.z, 1}, money, CHitValue::kGained, nullptr);
    }
    return money;
}

int CRandomItem::checkEvent() {
    for (Drop& drop : drops) {
        if (drop.event >= 0) return std::exchange(drop.event, -1);
    }
    return -1;
}

int CRandomItem::checkErr() {
    for (Drop& drop : drops) {
        if (!drop.used || (drop.error != kBagFull && drop.error != kAttachmentsFull)) continue;
        // kReported is still an error to CheckPosition, so the item stays locked without being
        // reported twice.
        return std::exchange(drop.error, kReported);
    }
    return 0;
}

// The cell of what lies there.
static RECT CellOf(int money, int item) {
    constexpr int kCell = 64, kColumns = 2, kMoney = 1;
    // Looks run row by row through two columns: look 3 is at 64, 64, and money, look 1, at 64, 0.
    const int look = money >= 0 ? kMoney : GetThingRow(item).look;
    return {look % kColumns * kCell, look / kColumns * kCell, kCell, kCell};
}

void CRandomItem::Draw() {
    static constexpr float kVisible = 200;
    static constexpr float kSize = 3.5f;
    const CTexture* texture = nullptr;
    for (const Drop& drop : drops) {
        if (!drop.used || DistVector(drop.pos, CharaMain.GetPosition()) > kVisible) continue;
        if (!texture) texture = ShowTexture("drops");
        const Vector place = {drop.pos.x, drop.pos.y + 8 * std::sin(drop.anim), drop.pos.z, 1};
        DrawCell(place, texture, kSize, CellOf(drop.money, drop.item), 128);
    }
}

void CRandomItem::MapSymbolDraw() {
    const CTexture* marks = ShowTexture("itempack");
    for (const Drop& drop : drops) {
        if (!drop.used || drop.money >= 0) continue;
        // A tenth of the world's scale: a cell of 160 units is 16 pixels wide, and x = 240 lands
        // at 388 + 16 = 404.
        const int x = 388 + ToInt(0.1f * (drop.pos.x - 80));
        const int y = 72 + ToInt(0.1f * (drop.pos.z - 80));
        set2DSprite(GetVif1Packet(), marks, {x, y, 8, 8}, RECT{80, 104, 8, 8});
    }
}

// --- what thieves give back

void CStealItem::Set(const Vector& pos, int item) {
    Thing* const free = std::ranges::find(things, static_cast<int>(kFree), &Thing::state);
    if (free == std::end(things)) return;
    *free = {.pos = pos, .baseY = pos.y, .speed = 0.5f, .state = kRises, .phase = 0, .item = item};
}

// A thing rises for about 45 steps, until phase reaches pi / 2, and only then can it arrive. It
// drifts towards the hero from the start, but while it rises its height is set anew from baseY in
// each step, so the pull upwards or downwards does not add up.
void CStealItem::Step() {
    static constexpr float kReach = 5;
    const Vector& hero = CharaMain.GetPosition();
    const Vector target = {hero.x, hero.y + 15, hero.z, 1};
    for (Thing& thing : things) {
        if (thing.state != kRises && thing.state != kFlies) continue;
        if (thing.state == kFlies && DistVector(thing.pos, target) <= kReach) {
            thing.state = kArrived;
            continue;
        }
        if (thing.state == kRises) {
            thing.speed += 0.05f;
            thing.pos.y = thing.baseY + 12 * std::sin(thing.phase);
            thing.phase += kPi / 90;
            if (thing.phase >= kPi / 2) thing.state = kFlies;
        } else {
            thing.speed += 0.02f;
        }
        Vector way;
        sceVu0Normalize(way, {target.x - thing.pos.x, target.y - thing.pos.y, target.z - thing.pos.z, 0});
        Lanes(thing.pos) = Lanes(thing.pos) + Lanes(way) * thing.speed;
    }
}

void CStealItem::Draw() {
    static constexpr float kSize = 5;
    for (const Thing& thing : things) {
        // An arrived thing is still drawn until checkEvent frees its slot.
        if (thing.state != kFree) DrawItemIcon(thing.item, thing.pos, kSize);
    }
}

int CStealItem::checkEvent() {
    for (Thing& thing : things) {
        if (thing.state != kArrived) continue;
        thing.state = kFree;
        return thing.item;
    }
    return -1;
}

// --- gate keys

static int gateKeyStack[32];
static int gateKeys = 0;

void ClearGateKeyStack() { gateKeys = 0; }

int SetGateKeyStack(int item) {
    // Entries beyond gateKeys are left over from before the last clearing and must not be
    // searched. The same key gives 1 the first time and 0 after that; -1 and a full list of 32
    // also give 0.
    const auto dropped = std::span(gateKeyStack).first(static_cast<size_t>(gateKeys));
    if (item == -1 || gateKeys == static_cast<int>(std::size(gateKeyStack)) ||
        std::ranges::find(dropped, item) != dropped.end()) {
        return 0;
    }
    gateKeyStack[gateKeys++] = item;
    return 1;
}
