// The place: which fish live there, the bait, and what the player's control asks and says.

#include <algorithm>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "fishing/fish.h"
#include "fishing/fishing.h"
#include "fishing/line.h"
#include "graphics/frame.h"
#include "graphics/mds_file.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/save_data.h"
#include "sound/voices.h"

namespace {

constexpr int kMostFish = 6;
constexpr int kMostWalls = 1228;
constexpr int kSounds = 47;
constexpr int kBaitUnits = 8192;  // for its model and picture

// The pointers lead into memory from the arenas that callers pass in, so nothing is freed here.
// landed and fighting point into the fish array and are null while no fish has that part.
struct FishingPlace {
    CFish* fish = nullptr;
    int count = 0;  // how many of them take part
    int textureBlock = -1;
    CFish* landed = nullptr;
    CFish* fighting = nullptr;
    int bait = -1;  // in the table
    CCPoly* walls = nullptr;

    // Spans the six slots whatever count says, and is empty before FishingLoadFish has made them,
    // so loops over it need no null check.
    std::span<CFish> All() const { return {fish, fish ? static_cast<size_t>(kMostFish) : 0}; }
    CFish* Get(int i) const { return fish && Within(i, kMostFish) ? &fish[i] : nullptr; }
};
constinit FishingPlace place;
constinit CDataAlloc2 baitMemory;

}  // namespace

bool FishCatchThemselves() { return DebugMode && GamePad.On2(kPadL1); }

// --- Making the place

void FishingInit() {
    place = FishingPlace();
    FishingWater = FISHING_WATER();
    FishingTackle = FISHING_TACKLE();
    baitMemory.SetStorage({});
}

// Has to come after FishingInit, which would drop what is loaded here. If the pack can't be read,
// place.walls stays null and FishingSetCPoly does nothing.
void FishingLoad(CDataAlloc2& arena, int textureBlock) {
    int size = 0;
    if (!LoadFile2("chara/fishing.pak", read_buffer, &size)) return;
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    FishingTackle.block = textureBlock;  // the hero's: he has brought the pictures along
    FishingTackle.hook = LoadMDSFile(GetPackFile(pack, "hari.mds"), arena);
    FishingTackle.float_ = LoadMDSFile(GetPackFile(pack, "uki.mds"), arena);
    if (FishingTackle.float_) {
        CFrameAttr attr;
        attr.constColor = 1;
        FishingTackle.float_->SetAttr(attr, 1, kAttrConstColor);
    }
    place.walls = arena.Make<CCPoly>(kMostWalls);
    baitMemory.SetStorage({arena.Alloc64(kBaitUnits), size_t{kBaitUnits} * kUnitSize});
    SndSPSeLoad(kSounds);
}

// One of the rare kinds, or none.
static int DrawRareFish(int r) {
    // One chance for each period of the day, tested on the caller's r, which DrawFish uses again
    // for the usual kinds. With r = 140 the period of 20 gives a rare fish (140 % 20 is 0), while
    // that of 50 leaves 40 and gives none.
    static constexpr int kOnceIn[kDayPeriods] = {50, 20, 35, 25};
    if (r % kOnceIn[EdGetTime(SaveData->GetNowTime())] != 0) return -1;
    return GameRand() % 5 == 0 ? kOldForgetful : kBellTrout;
}

static int DrawFish(int number) {
    const int r = GameRand(), percent = r % 100;
    switch (number) {
        case 0: {
            static constexpr int kPond[] = {kMillDace, kFlourCarp, kWickLoach, kThimbleRuffe};
            // The factor is just under 4, so that even a rnd() of 1 stays at 3.99999 and, with the
            // fraction cut off, at the last index, 3.
            return kPond[ToInt(3.99999f * rnd())];
        }
        case 1: {
            const int p = ToInt(100 * rnd());
            return p < 35 ? kMillDace : p < 70 ? kSlatePerch : p < 80 ? kRootBarbel : kSpoonBream;
        }
        case 2: {
            static constexpr int kUsual[] = {kFlourCarp, kSlatePerch, kWickLoach};
            const int rare = DrawRareFish(r);
            return rare >= 0 ? rare : kUsual[r % 3];
        }
        case 3:
            return percent < 20   ? kLanternEel
                   : percent < 40 ? kFerryPike
                   : percent < 60 ? kRopeGoby
                   : percent < 80 ? kButtonFlounder
                                  : kAnchorCod;
        case 4: {
            const int rare = DrawRareFish(r);
            return rare >= 0 ? rare : percent < 40 ? kSootTench : percent < 70 ? kAshGrayling : kEmberChar;
        }
        default: return -1;
    }
}

// For development: one of each kind that lives there.
static int FishForDevelopment(int number, int i) {
    // Five columns, since FishingLoadFish fills five slots in this mode. The first two places have
    // four kinds and repeat kMillDace in the last column.
    static constexpr int kKinds[][5] = {{kMillDace, kFlourCarp, kWickLoach, kThimbleRuffe, kMillDace},
                                        {kMillDace, kSlatePerch, kRootBarbel, kSpoonBream, kMillDace},
                                        {kFlourCarp, kSlatePerch, kWickLoach, kBellTrout, kOldForgetful},
                                        {kLanternEel, kFerryPike, kRopeGoby, kButtonFlounder, kAnchorCod},
                                        {kSootTench, kAshGrayling, kEmberChar, kBellTrout, kOldForgetful}};
    return Within(number, std::size(kKinds)) ? kKinds[number][i % 5] : -1;
}

void FishingLoadFish(int number, CDataAlloc2& arena, int textureBlock) {
    constexpr int kDarkWater = 3;
    // Where it isn't clear, FishingDrawFish leaves out the swimming fish, and line.cpp whatever it
    // would draw in the pass below the water.
    FishingWater.clear = number != kDarkWater;
    place.fish = arena.Make<CFish>(kMostFish);
    for (CFish& fish : place.All()) fish.Initialize();
    place.textureBlock = textureBlock;
    place.count = (number == 0 || number == 4) && !FishCatchThemselves() ? 4 : 5;
    int size = 0;
    if (!LoadFile2("chara/f00s.chr", read_buffer, &size)) return;
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    for (int i = 0; i < place.count; i++) {
        place.fish[i].LoadFish(FishCatchThemselves() ? FishForDevelopment(number, i) : DrawFish(number), pack,
                               textureBlock, arena, i > 0);
    }
}

void FishingInitFish(const CBoxVu0& box) {
    constexpr float kDepth = 12;
    // They start at one point, 12 below the surface; the box's own height plays no part. The water
    // level is read now, so a later FishingSetWaterLevel doesn't move them.
    const Vector middle{(box.max.x + box.min.x) / 2, FishingWater.level - kDepth, (box.max.z + box.min.z) / 2, 1};
    for (CFish& fish : place.All()) fish.SetPosition(middle);
}

void FishingSetRect(const CBoxVu0& box) { FishingWater.area = box; }

void FishingSetWaterLevel(float water, float ground) {
    FishingWater.level = water;
    FishingWater.ground = ground;
}

void FishingSetCPoly(std::span<const CCPoly> walls) {
    if (!place.walls) return;
    const size_t count = std::min(walls.size(), static_cast<size_t>(kMostWalls));
    // A copy, so the caller's array may go away; FishingWater.walls points at this one. Polygons
    // past kMostWalls are dropped.
    std::copy_n(walls.begin(), count, place.walls);
    FishingWater.walls = {place.walls, count};
}

// Back into the bag.
static void TakeOffBait() {
    // Has to come before FishingDeleteEsa, which sets place.bait to -1: afterwards
    // FishingGetEsaItemNo couldn't name the item.
    if (place.bait >= 0) SaveData->GetDngStatus()->GetItem(FishingGetEsaItemNo(), -1);
    FishingDeleteEsa();
}

void FishingExit() {
    TakeOffBait();
    for (CFish& fish : place.All()) fish.Initialize();
    FishingInit();
}

float FishingGetWaterLevel() { return FishingWater.level; }

int FishingPickUpPoly(std::span<CCPoly> out) {
    // Two triangles for each of four faces of the box; the faces with corners 0, 1, 4, 5 and 2, 3,
    // 6, 7 get none. A shorter span receives just the first triangles.
    static constexpr int kTriangles[][3] = {{0, 1, 2}, {1, 3, 2}, {1, 5, 3}, {5, 7, 3},
                                            {5, 4, 7}, {4, 6, 7}, {4, 0, 6}, {0, 2, 6}};
    size_t count = 0;
    for (const auto& corners : kTriangles) {
        if (count == out.size()) break;
        CCPoly& wall = out[count++] = CCPoly{};
        for (int i = 0; i < 3; i++) wall.vertex[i] = BoxCorner(FishingWater.area, corners[i]);
        PlaneNormal(wall.normal, wall.vertex[0], wall.vertex[1], wall.vertex[2]);
    }
    return static_cast<int>(count);
}

// --- Bait

int FishingGetEsaItemNo() { return place.bait < 0 ? -1 : GetBait(place.bait).item; }

void FishingDeleteEsa() {
    FishingTackle.bait = nullptr;
    place.bait = -1;
}

CDataAlloc2& FishingEsaBuffer() {
    // The model lies in this memory, so its pointer goes before the memory is cleared. place.bait
    // stays: FishingLoadEsa needs it to put the old item back into the bag.
    FishingTackle.bait = nullptr;
    baitMemory.Clear();
    return baitMemory;
}

void FishingLoadEsa(int item, CFrameVu1* model, int textureBlock) {
    // The old bait goes back even if the new item isn't in the table; then no bait is left.
    TakeOffBait();
    const int bait = FindBait(item);
    if (bait < 0) return;
    place.bait = bait;
    FishingTackle.bait = model;
    FishingTackle.baitBlock = textureBlock;
}

// --- Fish

FishStatus FishingFishStatus(int* fish) {
    FishStatus status = kFishElsewhere;
    for (int i = 0; i < static_cast<int>(place.All().size()); i++) {
        // Written for each fish looked at, so it names the right one only when one bites or
        // fights. If fish 1 nibbles and fish 3 bites, the result is kFishBites with 3; if fish 1
        // nibbles and no other does anything, kFishNibbles comes with 5, the last index.
        if (fish) *fish = i;
        const CFish::State state = place.fish[i].state;
        if (state == CFish::kHooked) return kFishBites;
        if (state == CFish::kFights) return kFishFights;
        if (state == CFish::kNibbles) status = kFishNibbles;
    }
    return status;
}

void FishingInitFishStatus() {
    for (CFish& fish : place.All()) fish.CalmDown();
}

int FishingFishKind(int fish) {
    const CFish* found = place.Get(fish);
    return found ? found->kind : -1;
}

int FishingFishCount() {
    return static_cast<int>(std::ranges::count_if(place.All(), [](const CFish& fish) { return fish.kind >= 0; }));
}

void FishingBattleFish(int fish) {
    CFish* found = place.Get(fish);
    place.fighting = found && found->state == CFish::kHooked ? found : nullptr;
    if (place.fighting) place.fighting->SetBattleMode();
}

const Vector* FishingGetBattleFish() {
    // Shared by all calls: the next one overwrites what an earlier pointer shows.
    static Vector where;
    if (!place.fighting) return nullptr;
    where = place.fighting->swimModel.GetPosition();
    return &where;
}

void FishingBattleToAngleFish(Bytes pack, CDataAlloc2& arena) {
    place.landed = place.fighting;
    place.fighting = nullptr;
    if (!place.landed) return;
    // With an empty pack it keeps the look of the swimming ones. The textures of its own model go
    // one block further, the block that FishingDrawFish then reloads.
    if (!pack.empty()) place.landed->LoadLandedModel(pack, place.textureBlock + 1, arena);
    place.landed->SetAngleMode();
}

void FishingAngleFish(int fish) {
    CFish* found = place.Get(fish);
    place.landed = found && found->state == CFish::kHooked ? found : nullptr;
    if (place.landed) place.landed->SetAngleMode();
}

int FishingGetAngleFishSize(int* size, int* points) {
    if (!place.landed) return -1;
    *size = ToInt(10 * place.landed->size);
    *points = place.landed->GetFP();
    return place.landed->kind;
}

void FishingDeleteAngleFish() {
    // place.landed itself stays set, so FishingStepFish leaves the others standing until a call
    // such as FishingAngleFish(-1) clears it.
    if (place.landed) place.landed->kind = -1;
}

void FishingStepFish() {
    Vector food;
    GetHookPos(food);
    food.y -= 3;
    if (place.landed) return place.landed->Step(FishingWater.walls);
    const bool hasBait = place.bait >= 0 && FishingTackle.bait;
    // GetBait is asked only with a valid index, hence the test for a bait first. Between
    // FishingEsaBuffer and FishingLoadEsa the model is null, and the fish are told of no bait.
    const float radius = !hasBait ? 0 : FishCatchThemselves() ? 1e8f : GetBait(place.bait).radius;
    for (CFish& fish : place.All()) {
        fish.SetFoodPos(hasBait ? place.bait : -1, food, radius);
        fish.Step(FishingWater.walls);
    }
}

void FishingDrawFish() {
    if (!place.fish) return;
    if (CFish* fish = place.landed) {
        TexManager.ReloadTexture(GetVif1Packet(), place.textureBlock + (fish->HasOwnModel() ? 1 : 0));
        // The hook's frame carries the fish for this draw only. The swimming model is turned as
        // well, since a fish without its own model is shown with it.
        fish->SetReference(FishingTackle.hook);
        for (CCharacter* figure : {&fish->swimModel, &fish->landedModel}) {
            figure->SetPosition(0, 0, 0);
            figure->SetRotation(-1.57f, 1.57f, 0);
        }
        fish->Draw();
        fish->DeleteReference();
        return;
    }
    TexManager.ReloadTexture(GetVif1Packet(), place.textureBlock);
    if (!FishingWater.clear) return;
    for (CFish& fish : place.All()) fish.Draw();
}
