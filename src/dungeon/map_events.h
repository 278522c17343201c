// Markers: places on a floor's parts where something happens.
//
// The floor's description declares them for a kind of part: near the marker, or when an attack of a given hero strikes
// it. When the floor has been built, each placed part has its own, with place and heading.

#pragma once

#include "battle/floor.h"
#include "graphics/frame.h"

class CDungeonMap;

// Events that every dungeon has. Other numbers are the dungeon's script's.
enum FloorEvent {
    kEventArrival = 1,  // where the party comes down; nothing happens there
    kEventHome = 2,
    kEventOnward = 3,
    kEventMirror = 4,  // to the floor's other side, and back
    kEventSeal = 5,    // struck by the right member
    kEventGap = 6,     // in front of a missing bridge
    kScriptEvents = 10,
};

struct CDungeonEvent {
    enum HitKind { kAnyAttack = -1 };

    int used = 0;
    char markerName[32] = {};
    CFrame* rootFrame = nullptr;  // the part's shape; moved to each placement in turn
    CFrame* markerFrame = nullptr;
    float radius = 0;
    int partsId = -1;
    int switchNo = -1;  // the event's number, by which scripts switch it
    int value1 = 0;
    int holdInit = 0;
    int hitOwner = -1;  // -1: being near is enough
    int hitKind = kAnyAttack;
    int onInit = 0;
};

struct CDungeonEventData {
    CDungeonEvent* event = nullptr;  // null: free
    Vector pos{};
    float yaw = 0;
    int hold = 0;
    int on = 0;
    int inUse = 0;
    int link = -1;

    void Set(CDungeonEvent* newEvent);
    int CheckSwitch() const { return event && inUse && on; }
    void Start() { on = 1; }
    void Stop() { on = 0; }
};

class CDungeonEventMan {
public:
    static constexpr int kEvents = 64;
    static constexpr int kPlaced = 96;

    void Clear() { *this = CDungeonEventMan(); }
    void ClearPlaced();

    // Null: all are used.
    CDungeonEvent* SearchSlot();
    CDungeonEvent* SearchPartsID(int i, int part);
    CDungeonEventData* SearchDataSlot();
    int GetDataNum() const;  // free places

    void SearchDataSwitch(int switchNo, int on);
    void SearchItemEventHold(int switchNo);
    // All that stand at one place.
    void StopAt(const Vector& pos);

    // What is there, or has just been struck. Null: nothing.
    CDungeonEventData* CheckCollisionDataHit(int i);
    CDungeonEventData* SearchDataSlotPos(const Vector& pos);
    // The first with that number, wherever it is.
    const CDungeonEventData* FindSwitch(int switchNo) const;
    // The first marker from a little farther, on the same level, whatever it answers to: for hints.
    CDungeonEventData* SearchDataSlotPos2(const Vector& pos);

    // All markers of the floor. More than there is room for are left out, with a message.
    void SetupEvent(CDungeonMap& map, int random);

    CDungeonEvent events[kEvents];
    CDungeonEventData placed[kPlaced];

private:
    bool Place(CDungeonEvent& event, int turns, const Vector* pos);
};

// Of the floor and of its other side.
extern CDungeonEventMan DngEventMan;
extern CDungeonEventMan UraEventMan;
extern CDungeonEventMan* NowEventMan;
