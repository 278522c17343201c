// What lies on the floor because a monster dropped it, and what thieves give back. monster/monster_rewards.cpp says
// what they drop.

#pragma once

#include "platform/vu0.h"

class CRandomItem {
public:
    static constexpr int kItems = 32;

    void Clear();
    // Money or an item; the other is -1. When 32 lie there, nothing more does.
    void Set(const Vector& pos, int money, int item);
    int CheckItemNo(int item) const;  // the item, if it lies there; else 0
    void Step();
    // The hero picks up what is near. The money of this frame.
    int CheckPosition();
    int checkEvent();  // an item that was picked up, once; -1: none
    int
    checkErr();  // once, where the hero stands at something for which there is no room: 1 in the bag, 2 for fittings
    void Draw();
    void MapSymbolDraw();

private:
    enum State { kAppears, kLies, kCollected };
    enum Error { kNone, kBagFull, kAttachmentsFull, kReported };
    struct Drop {
        Vector pos{};
        int used = 0;
        int money = -1;
        State state = kAppears;
        float anim = 0;
        int event = -1;  // picked up, and waits to be given
        int error = kNone;
        int item = -1;
    };
    Drop drops[kItems];
};
extern CRandomItem RandomItem;

class CStealItem {
public:
    static constexpr int kItems = 8;

    void Set(const Vector& pos, int item);
    void Step();
    void Draw();
    int checkEvent();  // an item that reached the hero, once; -1: none

private:
    enum State { kFree = -1, kRises, kFlies, kArrived };
    struct Thing {
        Vector pos{};
        float baseY = 0;
        float speed = 0;
        State state = kFree;
        float phase = 0;
        int item = -1;
    };
    Thing things[kItems];
};
extern CStealItem StealItem;

// Gate keys that monsters dropped on this floor.
void ClearGateKeyStack();
int SetGateKeyStack(int item);  // 1: the key may be dropped; 0: it has been
