// What the villagers do in a frame.

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>

#include "actors/poly_query.h"
#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "party/parts_catalogue.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/people/villagers.h"
#include "town/town_world.h"

void EdStandStill(CCharacter& chara) {
    chara.motionNo = 0;
    chara.motionFlags = 0;
    chara.motionSpeed = -1;
}

// Those who are drawn: the two nearest to the hero, in front of the camera and not far away. The others fade out, and
// so does whoever is nearer to the eye than to him: a head would fill the picture.
static void ShowNearest() {
    // Callers first set `shown` for whoever may be seen at all; what is left afterwards is the
    // choice among those.
    static constexpr size_t kSeen = 2;
    static constexpr float kFar = 150;
    static constexpr float kAtTheEye = 20, kTall = 30;
    static constexpr int kAtOnce = 24;  // fades within six frames
    const CCamera& camera = *TownWorld.NowCamera;
    Vector direction{};
    camera.GetDir(direction);

    struct Near {
        CNPCharacter* villager;
        float distance;
    };
    std::array<Near, kVillagerSlots> near;
    size_t count = 0;
    for (CNPCharacter& villager : EdVillager) {
        if (!villager.shown) continue;
        // Cleared for everybody here; only the nearest get it back at the end.
        villager.shown = 0;
        const Vector& at = villager.GetPosition();
        const Vector way{at.x - camera.pos.x, at.y - camera.pos.y, at.z - camera.pos.z, 0};
        const float distance = villager.GetDistance(TownWorld.MainChara);
        // Measured on the ground, and only for those whose position is less than 30 below the eye:
        // a camera high above doesn't hide them. Whoever is within 20 of the hero stays, even if
        // the camera is as close.
        if (distance > kAtTheEye && std::hypot(way.x, way.z) < kAtTheEye && way.y > -kTall) {
            villager.fadeSpeedOnce = kAtOnce;
            continue;
        }
        // A positive product means less than 90 degrees from the view direction, so this takes in
        // more than the picture shows.
        if (sceVu0InnerProduct(way, direction) > 0 && distance < kFar) near[count++] = {&villager, distance};
    }
    // Those who are equally far stay in their order.
    std::ranges::sort(std::span(near).first(count), {},
                      [](const Near& each) { return std::pair(each.distance, each.villager); });
    for (size_t i = 0; i < std::min(count, kSeen); i++) near[i].villager->shown = 1;
}

void EdStepVillagers() {
    for (CNPCharacter& villager : EdVillager) {
        villager.Step();
        villager.ShadowStep();
        villager.ClothStep(0);
    }
}

void EdMoveVillagerSubMap() {
    for (int i = 0; i < kVillagerSlots; i++) {
        CNPCharacter& villager = EdVillager[i];
        if (villager.infoIndex < 0) continue;
        // Taken from the info in every frame: a villager moved by other means returns here, so a
        // lasting move has to change EdVillagerInfo.
        villager.SetPosition(EdVillagerInfo[i].pos);
        villager.SetRotation(EdVillagerInfo[i].rot);
        villager.shown = villager.model != nullptr;
    }
    ShowNearest();
    // After ShowNearest(), which would hide them: those with a negative index don't depend on
    // distance or on the camera.
    for (CNPCharacter& villager : EdVillager) {
        if (villager.infoIndex < 0) villager.shown = 1;
    }
    EdStepVillagers();
}

// --- Walking about

// On the roads if there are any, else over free ground; never toward another who walks there, nor up or down the wall
// of a raised yard.
static int WeightOfWay(const Vector& from, const Vector& step, int weight, std::span<const Vector> others) {
    CEditGround& ground = *TownWorld.pEditGround;
    // `others` holds directions, not positions. A positive product means that the step leads
    // toward that walker; one exactly to the side doesn't block it.
    for (const Vector& other : others) {
        if (ToInt(sceVu0InnerProduct(other, step)) > 0) return 0;
    }
    // Two steps of 100: nobody strays farther than that from what is built.
    static constexpr float kMargin = 200;
    const Vector to{from.x + step.x, from.y + step.y, from.z + step.z, 1};
    CBoxVu0 built;
    ground.GetPartsBox(built, to);
    if (to.x > built.max.x + kMargin || to.x < built.min.x - kMargin || to.z > built.max.z + kMargin ||
        to.z < built.min.z - kMargin) {
        return 0;
    }
    // The heights have to be exactly equal, so the slightest step in the ground stops a villager.
    if (ground.GetAlt(to) != ground.GetAlt(from)) return 0;
    const CMapParts* const there = ground.GetParts(to);
    // Free ground counts a fifth of a road: 40 becomes 8, 20 becomes 4 and 5 becomes 1. A road is
    // thus preferred, but a town without any still has ways to go.
    if (!there) return ground.GetAreaCode(to) >= 0 ? std::max(weight / 5, 1) : 0;
    if (there->ground_type == kGroundRoad) return weight;
    if (there->ground_type != kGroundBridge) return 0;
    const CMapParts* const here = ground.GetParts(from);
    // A bridge is entered only from another kind of part, not from bare ground or from a bridge.
    return here && here->ground_type != kGroundBridge ? weight : 0;
}

// Gives the index into kSteps of the way that a villager faces: 0 for +z, 1 for +x, 2 for -z, 3
// for -x. Expects radians between -pi and pi; 1.57 gives 1, -1.57 gives 3, and whatever fits no
// other quadrant gives 2.
static int QuadrantOf(float heading) {
    static constexpr float kEighth = 0.785398f, kThreeEighths = 2.356194f;
    if (heading >= -kEighth && heading < kEighth) return 0;
    if (heading >= kEighth && heading < kThreeEighths) return 1;
    return heading >= -kThreeEighths && heading < -kEighth ? 3 : 2;
}

// Rather on than aside, seldom back, and now and then nowhere.
static void SetNextPos(CNPCharacter& villager, float speed) {
    // In the order of QuadrantOf(), while kWeights is relative to the villager: on, aside, back,
    // aside.
    static constexpr Vector kSteps[4] = {{0, 0, 100, 0}, {100, 0, 0, 0}, {0, 0, -100, 0}, {-100, 0, 0, 0}};
    static constexpr int kWeights[4] = {40, 20, 5, 20};
    static constexpr int kWaitWeight = 15, kWaitFrames = 60;
    static constexpr float kCrowd = 210;
    // A new way is chosen only when the last walk or wait is over.
    if (villager.CheckSeq()) return;

    std::array<Vector, kVillagerSlots> others;
    size_t count = 0;
    for (const CNPCharacter& other : EdVillager) {
        // Only walkers count; those who stand don't block a way. The villager is left out too, so
        // `others` gets nine entries at most.
        if (&other == &villager || !other.active || !other.appears || !other.walks) continue;
        if (villager.GetDistance(other) < kCrowd) villager.GetDir(other, others[count++]);
    }

    const Vector& from = villager.GetPosition();
    const int quadrant = QuadrantOf(villager.GetRotation().y);
    // Turns a relative direction into a step on the map: for one who faces +x (quadrant 1),
    // direction 1 is kSteps[2], toward -z.
    const auto stepOf = [&](int direction) -> const Vector& { return kSteps[(direction + quadrant) % 4]; };
    int weights[4];
    for (int i = 0; i < 4; i++) {
        weights[i] = WeightOfWay(from, stepOf(i), kWeights[i], std::span(others).first(count));
    }
    // The weight of waiting is always in it, so the total can't be 0, even with every way closed.
    const int total = std::accumulate(weights, weights + 4, kWaitWeight);
    const int lot = GameRand() % 100;
    int sum = 0;
    for (int i = 0; i < 4; i++) {
        // Shares in percent. If only on (40) and back (5) are open, the total is 60 and the shares
        // are 66 and 8: lots 0 to 65 go on, 66 to 73 go back, and 74 to 99 wait. What the division
        // cuts off goes to waiting. A closed way adds nothing to the sum, so no lot falls on it.
        sum += weights[i] * 100 / total;
        if (lot >= sum) continue;
        const Vector& step = stepOf(i);
        villager.SetSeq({from.x + step.x, from.y, from.z + step.z, 1}, speed);
        return;
    }
    villager.SetWait(kWaitFrames);
}

// On the ground, and on what was built there.
static void FollowGround(CNPCharacter& villager, float heightBefore) {
    static constexpr float kAbove = 30;
    CEditGround& ground = *TownWorld.pEditGround;
    Vector at = villager.GetPosition();
    // The bare ground, which also remains the height if no floor is found below.
    at.y = ground.GetAlt(at);
    villager.FootSoundEnable(0);
    // Only those who are drawn need the exact floor and are heard; the others make do with the
    // height of the ground.
    if (villager.CheckDraw()) {
        villager.FootSoundEnable(1);
        CNearPolys polys;
        polys.Add([&](std::span<CCPoly> room) { return ground.PickUpEditAreaPoly(room, at); });
        CMapParts* const part = ground.GetParts(at);
        CFrame* const frame = part ? part->GetCollisionFrame() : nullptr;
        if (frame) {
            const CBoxVu0 box{{at.x + 20, 1000, at.z + 20, 1}, {at.x - 20, -1000, at.z - 20, 1}};
            polys.Add([&](std::span<CCPoly> room) { return frame->PickUpNearPoly(room, box); });
        }
        CCPoly floor;
        Vector foot;
        // From the height before the step, as `at.y` has just been set to the bare ground and
        // would lie too low under a high bridge.
        const Vector probe{at.x, heightBefore + kAbove, at.z, 1};
        if (GetFootPoly(floor, foot, polys.All(), probe, 1000, 0)) {
            at.y = foot.y;
            villager.SetFootSoundID(floor.footSound);
        }
    }
    villager.SetPosition(at);
}

static bool IsAtHome(const VILLAGER_INFO& info) {
    const EDITPARTS_INFO* const home = EditPartsInfo.GetPartsInfo(info.home);
    return home && home->enabled && Within(info.home_elem, kPartsElements) && home->elem[info.home_elem].done;
}

// Decides who may be seen and where they go, then steps them all, and last puts the walkers back
// on the ground. The heights have to be taken before the step, since FollowGround() looks for the
// floor from there.
void EdMoveVillager() {
    static constexpr float kInTheWay = 20;
    for (int i = 0; i < kVillagerSlots; i++) {
        const VILLAGER_INFO& info = EdVillagerInfo[i];
        CNPCharacter& villager = EdVillager[i];
        villager.shown = 0;
        if (!info.placed) continue;
        // Those who stand need their home's element done in every frame; for walkers `appears` is
        // enough, which EdInitVillagerOnOff() keeps up to date. Whoever has no home passes.
        if (info.home >= 0 && (!villager.appears || (!info.move && !IsAtHome(info)))) continue;
        villager.shown = 1;
        if (!info.move) {
            villager.SetPosition(info.pos);
            villager.SetRotation(info.rot);
            continue;
        }
        // Walkers stop while the hero is within 20 of them. Their walk is only held, not dropped,
        // so they go on with it afterwards.
        villager.seqOn = villager.GetDistance(TownWorld.MainChara) >= kInTheWay;
        if (!villager.seqOn) EdStandStill(villager);
        SetNextPos(villager, info.speed);
    }
    ShowNearest();

    std::array<float, kVillagerSlots> heights;
    std::ranges::transform(EdVillager, heights.begin(), [](const CNPCharacter& v) { return v.GetPosition().y; });
    EdStepVillagers();
    for (size_t i = 0; i < heights.size(); i++) {
        if (EdVillager[i].walks) FollowGround(EdVillager[i], heights[i]);
    }
}
