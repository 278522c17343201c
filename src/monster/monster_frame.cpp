/*
 * Ties the monsters to the course of the game: setting up, filling a floor, running a frame and
 * answering who is left. InitMonsters has to come first, since it gives the slots their script
 * memory; LoadMonsters then loads the kinds a floor can have, and ArrangeMonsters draws from them
 * by their shares and fills the slots. StepMonsters and the drawing calls heed the session's flags
 * before they pass on. It all works on the one unit that the damage and drawing code share.
 */
#include "monster/monster_frame.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/cell_sprite.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/floor_items.h"
#include "battle/shot_effect.h"
#include "core/archive.h"
#include "core/numbers.h"
#include "core/renew.h"
#include "graphics/collision.h"
#include "graphics/framebuffer.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "monster/monster_table.h"
#include "monster/monster_unit.h"
#include "platform/address.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

// --- what all monsters share

// Each slot's script has its stacks, in static memory as scripts need it.
static constexpr int kScriptUnits = 448;
alignas(64) static std::byte scriptMemory[kMonsters][kScriptUnits * kUnitSize];
static constinit CDataAlloc2 scriptArenas[kMonsters];

// What monsters are to each other's ways: a post of radius 5.
static CFrame* MakeProbe() {
    static constexpr int kSides = 6;
    static constexpr float kRadius = 5, kHeight = 15;
    // Static because the probe goes on pointing to the mesh, and the mesh to its entries, after
    // the return.
    static CCollisionMDT::Entry entries[2 * kSides];
    static CCollisionMDT mesh;
    static CFrame probe;
    const auto corner = [](int side, float y) {
        const float angle = 2 * kPi * static_cast<float>(side) / kSides;
        return Vector{kRadius * std::sin(angle), y, kRadius * std::cos(angle), 1};
    };
    // Two triangles to a side, with no top or bottom. The last side ends at corner 6, which is
    // corner 0 again, so the ring closes.
    for (int i = 0; i < kSides; i++) {
        const Vector a = corner(i, 0), b = corner(i + 1, 0), c = corner(i, kHeight), d = corner(i + 1, kHeight);
        entries[2 * i].poly = {{a, b, c}, {}, 0, 0, 0, 0, {}};
        entries[2 * i + 1].poly = {{c, b, d}, {}, 0, 0, 0, 0, {}};
    }
    for (auto& [poly, box] : entries) {
        PlaneNormal(poly.normal, poly.vertex[0], poly.vertex[1], poly.vertex[2]);
        CreateBBox(box, poly.vertex);
    }
    mesh.polys = entries;
    mesh.box = {{kRadius, kHeight, kRadius, 1}, {-kRadius, 0, -kRadius, 1}};
    probe.Initialize();
    probe.box = mesh.box;
    probe.SetCollision(&mesh);
    return &probe;
}

static void LoadCursor() {
    static constinit CCharacter cursor;
    int size = 0;
    cursor.Initialize();
    // Cleared first, so a file that can't be loaded leaves no mark to draw.
    cursorFrame = nullptr;
    if (!LoadFile2("dun/etc/doze.chr", read_buffer, &size)) return;
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    // Not the monsters' own buffer: LoadMonsters empties that one for each floor, and the cursor
    // has to outlast it.
    cursor.LoadPackData2(pack, "info.cfg", CommonModelBuffer, DungeonBlock::kCursor, &CommonModelBuffer, 0);
    cursorFrame = cursor.model;
}

// --- a floor's monsters

static constinit FloorMonsters::Share shareOfKind[kMonsterKinds];
// How many draws ArrangeMonsters makes; fewer monsters may come of them.
static constinit int monstersPlaced = 0;

void InitMonsters() {
    // Renews the whole unit, so the script arenas and the probe have to be set after it.
    Renew(unit);
    for (int i = 0; i < kMonsters; i++) {
        scriptArenas[i].SetStorage(scriptMemory[i]);
        unit.scriptArena[i] = &scriptArenas[i];
    }
    unit.probeFrame = MakeProbe();
    LoadCursor();
    ClearMonsters();
}

// Lets go of models, scripts and textures. LoadMonsters needs this done before it empties
// MonstorModelBuffer, or the old models would point into memory that is being filled again.
void ClearMonsters() {
    unit.CleanViewMonstor(Session.BtUraDongeon);
    unit.kindCount = 0;
    unit.paused = 0;
    ShotEffect.Initialize();  // their models lie beside the monsters'
    for (ConstBytes& script : unit.kindScript) script = {};
    for (auto& models : unit.slotModel) std::ranges::fill(models, CCharacter());
    for (auto& models : unit.kindModel) std::ranges::fill(models, CCharacter());
    TexManager.DeleteTextureBlock(DungeonBlock::kMonsters);
    TexManager.DeleteTextureBlock(DungeonBlock::kMonsterShots);
}

// A kind whose files are missing is left out.
void LoadMonsters() {
    ClearMonsters();
    MonstorModelBuffer.Clear();
    const FloorMonsters floor = GetFloorMonsters(Session.selectMapNo, UserStatus->floor, Session.BtUraDongeon);
    monstersPlaced = 2 * floor.count;
    for (const FloorMonsters::Share& share : floor.share) {
        // Read anew for each share: one that fails leaves its number to the next, so shareOfKind
        // runs without gaps beside the unit's kinds.
        const int kind = unit.kindCount;
        if (share.row >= 0 && SetupBaseModel(kind, share.row, DungeonBlock::kMonsterShots, MonstorModelBuffer))
            shareOfKind[kind] = share;
    }
    std::printf("MonstorModelBuffer %d/%d\n", MonstorModelBuffer.Used(), MonstorModelBuffer.Capacity());
}

// Weighs only the kinds that were loaded, so their shares needn't add up to 100. With 50 and 30
// the draw is below 80: a 60 leaves 10 after the first kind and falls to kind 1.
static int DrawKind() {
    int all = 0;
    for (int kind = 0; kind < unit.kindCount; kind++) all += shareOfKind[kind].percent;
    int draw = RandomBelow(all);
    for (int kind = 0; kind < unit.kindCount; kind++) {
        draw -= shareOfKind[kind].percent;
        if (draw < 0) return kind;
    }
    return 0;
}

// Its helpers and further forms stand where it does, in the slots behind it: their scripts know what to do there.
static void ArrangeGreatOne() {
    // Has to come first: the slots have just been emptied, and the next line reads the great one's
    // place from slot 0.
    ArrangementPos(shareOfKind[0].number, 0);
    const Vector place = unit.slotModel[0][0].GetPosition();
    for (int kind = 1; kind < unit.kindCount; kind++) {
        for (int i = 0; i < shareOfKind[kind].number; i++) SetupViewMonstor(kind, place, -1);
    }
}

void ArrangeMonsters() {
    unit.CleanViewMonstor(Session.BtUraDongeon);
    NowFloor->RsetMimicEvent();
    if (unit.kindCount == 0) return;
    // A number on the first kind marks the floor of a great one. Nothing is drawn by lot there,
    // and SetKey isn't called.
    if (shareOfKind[0].number > 0) return ArrangeGreatOne();
    int count[kMonsterKinds] = {};
    static constexpr int kTries = 100;
    for (int i = 0; i < monstersPlaced; i++) {
        int kind = DrawKind();
        // Takes kind by reference, so it tests each new draw.
        const auto isThere = [&] { return count[kind] > 0 && !unit.kindData[kind].MayRepeat(); };
        // After 100 vain draws the monster is left out. Without the limit, a floor whose only kind
        // may not repeat would loop for ever.
        for (int tries = 0; isThere() && tries < kTries; tries++) kind = DrawKind();
        if (!isThere()) count[kind]++;
    }
    for (int kind = 0; kind < unit.kindCount; kind++) ArrangementPos(count[kind], kind);
    SetKey();
}

// --- a frame

static constexpr float kNobody = 10000;

void StepMonsters() {
    const bool isHeld = Session.CMonUnitHold || Session.BtEventMode;
    StepMonstorUnit(isHeld ? 1 : 0);
}

void DrawMonsters() {
    static constexpr uint8_t kShadow = 44;
    // Skips more than the picture: DrawMonstor also steps the models and places their spheres.
    if (Session.CMonUnitHyde) return;
    // With nobody awake within kNobody, or without the buffer's texture, the shadow pass isn't
    // opened at all.
    if (const CTexture* buffer = NearestMonster() < kNobody ? ShowTexture("shadow_buff") : nullptr) {
        MGBeginDrawShadow(buffer->tex0);
        DrawShadowMonstor();
        MGEndDrawShadow(kShadow);
    }
    DrawMonstor();
    DrawMonstorCursor();
}

void DrawFaintMonsters() {
    if (!Session.CMonUnitHyde) DrawFaintMonstor();
}

void DrawMonsterMarks(bool all) { DrawMapSymbol(all); }

// A second call does nothing, because the slot is no longer hidden; slot numbers out of range are
// ignored.
void ReleaseMimic(int slot) {
    if (!Within(slot, kMonsters) || unit.slot[slot].appear != MONSTOR_STATUS::kHidden) return;
    unit.slot[slot].appear = MONSTOR_STATUS::kReleased;
    unit.slot[slot].state = MONSTOR_STATUS::kAwake;
}

// --- questions

float NearestMonster(bool alsoAsleep) {
    // Also the upper limit of the answer: a monster farther away than this counts as nobody.
    float nearest = kNobody;
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = unit.slot[i];
        if (!monster.IsThere() || (monster.state != MONSTOR_STATUS::kAwake && !alsoAsleep)) continue;
        nearest = std::min(nearest, DistVector(CharaMain.GetPosition(), unit.slotModel[i][0].GetPosition()));
    }
    return nearest;
}

// A great one counts in whatever state, asleep or fallen, until its slot is kFree.
bool IsGateGuarded() {
    return std::ranges::any_of(unit.slot, [](const MONSTOR_STATUS& monster) {
        return monster.state != MONSTOR_STATUS::kFree && monster.type == MONSTOR_DATA::kBoss;
    });
}

// True while at least one of the gate's keys is still to be had on the floor, lying there or
// carried by a monster. What the hero owns isn't asked.
bool IsGateKeyMissing() {
    for (const int16_t key : ThisDungeon().gateKeys) {
        if (RandomItem.CheckItemNo(key)) return true;
        for (const MONSTOR_STATUS& monster : unit.slot) {
            if (monster.state != MONSTOR_STATUS::kFree && monster.keyItem == key) return true;
        }
    }
    return false;
}
