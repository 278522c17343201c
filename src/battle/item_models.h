// Items in the hero's hand, and in the air.
//
// Up to six models are loaded, each in an arena and a texture block of its own; up to sixteen things are shown, several
// of one model. What has no model is shown by its icon. A thing waits until it is taken in hand or thrown. Where it
// comes down it becomes what it is for: a shot, a blast, a hit.

#pragma once

#include "actors/dungeon_hero.h"
#include "party/party_status.h"
#include "screens/items/active_items.h"

class CMainItemModel final : public ItemModelCache {
public:
    static constexpr int kModels = 6;
    static constexpr int kThings = 16;

    void Initialize();
    // A waiting thing with a new model. -1: no model, or no thing, is free.
    int SetCashModel(int item, Bytes model, Bytes picture) override;
    void DeleteModel(int thing) override;
    // Another thing with the same model, in the hand or in the air. -1: none is free, or there is no such thing.
    int SetHandModel(int thing);
    int SetThrowModel(int thing, const Vector& pos, const Vector& velocity);
    void AllReleasItem();  // nothing is in the hand any more
    void Step();
    void Draw();

private:
    enum State { kFree, kWaits, kInHand, kFlies };
    struct Model {
        CFrame* frame = nullptr;
        int item = -1;
        int users = 0;
    };
    struct Thing {
        State state = kFree;
        int model = 0;
        Vector pos{};
        Vector velocity{};
        int time = 0;
    };

    int Share(int thing, const Thing& as);

    Model models[kModels];
    Thing things[kThings];
};
extern CMainItemModel mainItemModel;

// An item's icon in the world, facing the camera.
void DrawItemIcon(int item, const Vector& pos, float size);

// What the selected item at hand is for.
int CheckStatusType(const CActiveItemPack& active);
// 1: the item in active slot 0 to 2 would do something now.
int checkItemUsed(int slot);
void usedActiveItem(CUserStatus* status, int item);
