// Drawing a floor, and what is heard of it.

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/dungeon_services.h"
#include "dungeon/debug_page.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/floor_view.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "sound/effects.h"

// Loops that places make.
static constexpr int kFireSound = 53;
static constexpr int kPumpSound = 61;
static constexpr int kBlindSound = 65;

// Sets three loops going. DrawMap, DrawFire and DrawWater afterwards only change their volume and
// pan, so this has to come before them for anything to be heard.
void StartFloorSounds() {
    for (const int sound : {kFireSound, kPumpSound, kBlindSound}) {
        SndSeStop(sound, 0);
        SndSePlay(sound, 0, 0);
    }
}

static void PlaceSound(int sound, const Vector& pos, float nearRadius, float farRadius) {
    float volume = 0;
    float pan = 0;
    SndGetVolPan(&volume, &pan, pos, nearRadius, farRadius);
    SndSetSeVolf(sound, volume, 0);
    SndSetSePanf(sound, pan, 0);
}

static float LevelDistance(const Vector& a, const Vector& b) { return std::hypot(a.x - b.x, a.z - b.z); }

void CDungeonMap::DrawBGModel(const CCamera& camera) {
    for (CFrame* frame : bgModel) {
        if (!frame) continue;
        // The background moves with the eye, so it never comes nearer and needs no test of range.
        frame->SetPosition(camera.pos);
        MGDraw(frame);
    }
}

void CDungeonMap::DrawDummyModel(const CCamera& camera) {
    for (int i = 0; i < dummyCount; i++) {
        // One model serves all roofs of a kind, so it is moved to each place right before it is
        // drawn. Roofs are drawn up to one cell beyond viewRange.
        CFrame* frame = dummyModel[dummyKind[i]];
        if (!frame || DistVector(dummyPos[i], camera.pos) >= (viewRange + 1) * kCellSize) continue;
        frame->SetPosition(dummyPos[i]);
        MGDraw(frame);
    }
}

namespace {

// In the mist of one dungeon the parts themselves fade.
class FadingAmbient {
public:
    // Alpha is 128 up to a distance of 480 and then falls by 1 per unit: 544 gives 64, and from
    // 608 on it is 0. The destructor brings the old ambient back, so the part must be drawn while
    // this object lives.
    explicit FadingAmbient(float distance) {
        static constexpr float kClear = 480;
        if (!ThisDungeon().mist) return;
        MGGetAmbient(ambient);
        isFading = true;
        const float alpha = distance <= kClear ? 128 : std::max(0.0f, 128 - (distance - kClear));
        MGSetAmbient({ambient.x, ambient.y, ambient.z, alpha});
    }
    ~FadingAmbient() {
        if (isFading) MGSetAmbient(ambient);
    }

private:
    Vector ambient{};
    bool isFading = false;
};

}  // namespace

// Whether a cell is drawn. House fronts are too large to judge them by their middle. In fights the eye stands back, and
// cells before what it looks at are in the picture, too.
static bool IsInView(int part, const Vector& centre, float distance, const CCamera& camera) {
    static constexpr float kNearest = 64;  // before the eye: the middle of a cell that reaches into the picture
    if (distance < kCellSize) return true;
    if (ThisDungeon().houseFronts && part >= kStart && part <= kEdge) return true;
    const float dx = camera.ref.x - camera.pos.x, dz = camera.ref.z - camera.pos.z;
    const float length = std::hypot(dx, dz);
    // The dot product divided by length is how far the cell's middle lies ahead of the eye. It
    // must exceed 64, or the level distance to the looked-at point if that is less: 64 with the
    // point 200 away, 30 with it 30 away. Looking straight down, length is 0 and only the tests
    // above let a cell through.
    return dx * (centre.x - camera.pos.x) + dz * (centre.z - camera.pos.z) > length * std::min(length, kNearest);
}

// A part is shared by all cells that show it, so its place and turn are written anew for each
// draw. cell.part must be in range, and cell.dist must come from DrawMap, since the fading depends
// on it.
void CDungeonMap::DrawCell(int index) {
    const MAPPARTS& cell = cells[index];
    CDungeonParts& part = parts[cell.part];
    part.rotY = static_cast<int16_t>(cell.rot);
    part.pos = CellCentre(index % kFloorSide, index / kFloorSide);
    const FadingAmbient ambient(cell.dist);
    part.Draw();
}

// Sets dist and drawn for every cell, which DrawFire, DrawRaster and DrawMapAgain read, so it has
// to run before them. A cell without a valid part gets its dist but stays undrawn.
void CDungeonMap::DrawMap(const CCamera& camera) {
    static constexpr float kSilent = 10000;
    ClearNPC_Cash();
    float nearestBlind = kSilent;
    Vector blind{};
    for (int i = 0; i < kFloorCells; i++) {
        MAPPARTS& cell = cells[i];
        const int x = i % kFloorSide;
        const int z = i / kFloorSide;
        const Vector centre = CellCentre(x, z);
        cell.dist = LevelDistance(centre, camera.pos);
        cell.drawn = 0;
        if (!Within(cell.part, kParts)) continue;
        // Looked for before the view test, so that a blind behind the viewer can still be heard.
        if (cell.part == kBlind && ThisDungeon().hummingBlinds && cell.dist < nearestBlind) {
            nearestBlind = cell.dist;
            blind = centre;
        }
        if (cell.dist >= viewRange * kCellSize || !IsInView(cell.part, centre, cell.dist, camera)) continue;

        cell.drawn = 1;
        ReservNPC_Draw(cell.part, centre.x, 0, centre.z, cell.rot);
        DrawCell(i);
        if (DebugStatus.itemPutZone) DrawOverlayAreas(cell, x, z);
    }
    if (nearestBlind < kSilent) {
        PlaceSound(kBlindSound, blind, 10, 500);
    } else {
        // The loop itself goes on, so without this it would keep its last volume.
        SndSetSeVolf(kBlindSound, 0, 0);
    }
}

// Development: where things may lie on a cell.
void CDungeonMap::DrawOverlayAreas(const MAPPARTS& cell, int x, int z) {
    static constexpr float kHeight = 2;
    for (const FREE_AREA& record : freeAreas) {
        if (record.part != cell.part) continue;
        for (int i = 0; i < record.count; i++) {
            // Both turns add up and wrap at 4: an area recorded with 3 turns, on a cell turned by
            // 2, gets 1.
            const CBoxVu0 box = AreaInWorld(record.areas[i], (record.turns + cell.rot) % 4, x, z);
            ScreenPoint corner[4];
            int inView = 0;
            for (int c = 0; c < 4; c++) {
                const Vector point = {c & 1 ? box.max.x : box.min.x, kHeight, c & 2 ? box.max.z : box.min.z, 1};
                inView += MGRotTransPers(corner[c], point, 0);
            }
            if (inView == 4) setColSprite(GetVif1Packet(), corner[0], corner[1], corner[2], corner[3], 128, 0, 0, 64);
        }
    }
}

void CDungeonMap::DrawMapFreeStyle() {
    ClearNPC_Cash();
    for (int i = 0; i < kParts && parts[i].IsUsed(); i++) {
        parts[i].pos = {0, 0, 0, 1};
        parts[i].rotY = 0;
        parts[i].Draw();
        ReservNPC_Draw(i, 0, 0, 0, 0);
    }
}

static constexpr int kOpens = 24;  // frames

void CDungeonMap::OpenWay(MAPPARTS& cell, int part) {
    // The index comes from the cell's address, so the cell must be an element of cells and not a
    // copy. The old part is noted before it is replaced, because DrawOpenedWay still shows it.
    // There is room for one way: opening another cuts the first one's animation short.
    opened = {static_cast<int>(&cell - cells), cell.part, kOpens};
    cell.part = part;
}

// It shrinks toward its pivot: blinds roll up, bricks sink into the ground.
void CDungeonMap::DrawOpenedWay() {
    if (opened.frames == 0) return;
    // Counted before drawing, so the height goes from 23/24 down to 0 and is one half at the
    // twelfth call. It runs down even if the part has no frame to shrink.
    opened.frames--;
    CDungeonParts& part = parts[opened.part];
    CFrame* const shut = part.subFrame[0] ? part.subFrame[0]->SearchFrame("shut") : nullptr;
    if (!shut) return;
    const int x = opened.cell % kFloorSide, z = opened.cell / kFloorSide, turns = cells[opened.cell].rot;
    if (randomFloor == 1) {
        part.rotY = static_cast<int16_t>(turns);
        part.pos = CellCentre(x, z);
    }
    part.DrawCalc(x, z, turns, randomFloor);
    // Made visible for this one draw. State and scale are put back afterwards, since the frame
    // belongs to the part, which other cells may show as well.
    const int state = std::exchange(shut->attr.drawState, kFrameOn);
    shut->SetPosition(0, 0, 0);
    shut->SetScale(1, static_cast<float>(opened.frames) / kOpens, 1);
    MGDraw(shut);
    shut->SetScale(1, 1, 1);
    shut->attr.drawState = state;
}

// Repeats the cells that the last DrawMap marked, without testing range or view again. On other
// than random floors it draws the used parts where they stand.
void CDungeonMap::DrawMapAgain() {
    if (randomFloor == 1) {
        for (int i = 0; i < kFloorCells; i++) {
            if (cells[i].drawn) DrawCell(i);
        }
    } else {
        for (int i = 0; i < kParts && parts[i].IsUsed(); i++) parts[i].Draw();
    }
}

// A part's lamps and fires where they stand; the function gets place and kind.
template <typename Function>
void CDungeonMap::ForLights(const CDungeonParts& part, int turns, const Vector& origin, Function function) const {
    const float angle = static_cast<float>(4 - turns) * kPi / 2;
    // With 0 turns the angle is a full circle, whose sine in floats isn't exactly 0; the fixed
    // values avoid that error. With 1 turn it is 270 degrees, so s is -1 and c is 0, and a light
    // at x 1 lands 10 units along z, as places are scaled by 10.
    const float s = turns == 0 ? 0 : std::sin(angle);
    const float c = turns == 0 ? 1 : std::cos(angle);
    for (int i = 0; i < part.lightNum; i++) {
        const Vector& p = part.lights[i].pos;
        function(
            Vector{10 * (p.x * c + p.z * s) + origin.x, 10 * p.y + origin.y, 10 * (p.z * c - p.x * s) + origin.z, 1},
            part.lights[i].kind);
    }
}

namespace {

// The crackle of the fire that is nearest to the viewer.
class FireSound {
public:
    explicit FireSound(const Vector& listener) : listener(listener) {}
    void Add(const Vector& fire) {
        const float distance = DistVector(fire, listener);
        // Of all fires only the nearest is kept, so Play belongs after the last Add.
        if (distance > nearest) return;
        nearest = distance;
        place = fire;
    }
    void Play() const {
        static constexpr float kHeard = 300;
        // One loop stands for all fires. Beyond 300 it is silenced outright, although PlaceSound
        // is given 500 as its far radius.
        if (nearest <= kHeard) {
            PlaceSound(kFireSound, place, 10, 500);
        } else {
            SndSetSeVol(kFireSound, 0, 0);
        }
    }

private:
    Vector listener;
    Vector place{};
    float nearest = 160000;
};

}  // namespace

static constexpr float kGlowToward = 15;

void CDungeonMap::DrawFire(const Vector&, const CCamera& camera) {
    static constexpr int kAround = 5;
    fire.SetTexture(nullptr, nullptr);
    fire.FireCreate();
    FireSound sound(camera.pos);
    const int cameraX = ToInt(camera.pos.x / kCellSize);
    const int cameraZ = ToInt(camera.pos.z / kCellSize);
    // The upper bound is excluded: a camera in cell 7 gives 2 to 11. Both ends are cut off at the
    // grid's edges.
    for (int z = std::max(cameraZ - kAround, 0); z < std::min(cameraZ + kAround, kFloorSide); z++) {
        for (int x = std::max(cameraX - kAround, 0); x < std::min(cameraX + kAround, kFloorSide); x++) {
            const MAPPARTS& cell = *CellAt(x, z);
            // Fires reach three cells beyond the range of the parts, and drawn isn't asked for, so
            // a fire outside the view is heard too.
            if (!Within(cell.part, kParts) || cell.dist > (viewRange + 3) * kCellSize) continue;
            ForLights(parts[cell.part], cell.rot, CellCentre(x, z), [&](const Vector& pos, int kind) {
                sound.Add(pos);
                fire.position = pos;
                fire.DrawFire(camera, 1, kind, kGlowToward);
            });
        }
    }
    sound.Play();
}

void CDungeonMap::DrawFireFreeStyle(const Vector&, const CCamera& camera) {
    fire.SetTexture(nullptr, nullptr);
    fire.FireCreate();
    FireSound sound(camera.pos);
    for (const CDungeonParts& part : parts) {
        if (!part.IsUsed()) break;
        // Turn and place come from the part's first entries here, not from a cell of the grid.
        ForLights(part, static_cast<int>(part.subRot[0]), part.offset[0], [&](const Vector& pos, int kind) {
            sound.Add(pos);
            fire.position = pos;
            fire.DrawFire(camera, 1, kind, kGlowToward);
        });
    }
    sound.Play();
}

void CDungeonMap::DrawRaster(const Vector& hero) {
    static constexpr int kAround = 4;
    static constexpr float kNear = 240;
    const int heroX = ToInt(hero.x / kCellSize);
    const int heroZ = ToInt(hero.z / kCellSize);
    for (int z = std::max(heroZ - kAround, 0); z < std::min(heroZ + kAround, kFloorSide); z++) {
        for (int x = std::max(heroX - kAround, 0); x < std::min(heroX + kAround, kFloorSide); x++) {
            const MAPPARTS& cell = *CellAt(x, z);
            // The window lies around the hero, but dist was measured from the camera, so a cell
            // has to be near both.
            if (!Within(cell.part, kParts) || cell.dist > kNear || !cell.drawn) continue;
            ForLights(parts[cell.part], cell.rot, CellCentre(x, z), [&](const Vector& pos, int) {
                fire.position = pos;
                fire.DrawRaster();
            });
        }
    }
}

// Water shows what lies behind it.
static void CopyPictureForWater() {
    const CTexture* picture = TexManager.GetTexture("water_buff", DungeonBlock::kWater);
    if (!picture) return;
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kWater);
    // Takes the picture as it is at this moment, so whatever should show through the water must be
    // drawn before DrawWater is called.
    sceGsTex0 screen;
    MGGetFBuffTex(&screen);
    MGMoveImage(&screen, {0, 0, kFieldWidth, kFieldHeight}, &picture->tex0, 0, 0, 0);
}

void CDungeonMap::DrawWater(const Vector& hero, int mute) {
    static constexpr int kSide = 16;
    static constexpr int kWaveEvery = 31;
    static constexpr float kSeen = 320;
    static constexpr float kHeard = 300;
    // Counts even when no water is near. It is 0 once in 31 calls, and only then can the surface
    // be stirred anew.
    waterFrame = (waterFrame + 1) % kWaveEvery;

    // There is one water object, so a single surface is drawn: the nearest to the hero, if it is
    // less than 320 away.
    float nearest = kSeen;
    const CDungeonParts* found = nullptr;
    Vector place{};
    for (int z = 0; z < kSide; z++) {
        for (int x = 0; x < kSide; x++) {
            const int part = CellAt(x, z)->part;
            if (!Within(part, kParts) || !parts[part].water) continue;
            Vector surface = CellCentre(x, z);
            surface.y = parts[part].waterCorner[0].y;
            const float distance = DistVector(hero, surface);
            if (distance >= nearest) continue;
            nearest = distance;
            found = &parts[part];
            place = surface;
        }
    }
    // From 300 up to 320 the water is seen but not heard.
    if (!found || nearest >= kHeard) SndSetSeVol(kPumpSound, 0, 0);
    if (!found) return;

    const Vector* corner = found->waterCorner;
    water.SetVertex(corner[0], corner[1], corner[2], corner[3]);
    water.frame.SetPosition(place);
    water.SetColor(found->waterColor.r, found->waterColor.g, found->waterColor.b, 128);
    if (waterFrame == 0) {
        water.SetParam(0.12f, 0.018f, 0, 11);
        water.Shake(16, 4, 2.15f);
    }
    water.Hamon();
    CopyPictureForWater();
    water.DrawVu1(&mgRenderInfo, GetVif1Packet());
    if (found->waterModel && boxModel[kWaterModel]) {
        boxModel[kWaterModel]->SetPosition(place.x, 0, place.z);
        MGDraw(boxModel[kWaterModel]);
    }
    if (nearest < kHeard) {
        PlaceSound(kPumpSound, place, 50, 300);
        if (mute) SndSetSeVol(kPumpSound, 0, 0);
    }
}

void CDungeonMap::DrawItemBox(const Vector& hero) {
    // Without all four models no box is drawn at all, so the loop below needn't test them.
    for (const BoxModel model : {kLargeLid, kLargeBody, kSmallLid, kSmallBody}) {
        if (!boxModel[model]) return;
    }
    for (const MAP_ITEM_BOX& box : boxes) {
        if (!box.active || DistVector(box.pos, hero) > viewRange * kCellSize) continue;
        const bool small = box.boxType == MAP_ITEM_BOX::kSmall;
        CFrame* body = boxModel[small ? kSmallBody : kLargeBody];
        CFrame* lid = boxModel[small ? kSmallLid : kLargeLid];
        const Vector hinge = box.Before(small ? -3 : -5);
        body->SetPosition(box.pos);
        body->SetRotation(0, box.heading, 0);
        // The lid turns about its own origin, so it is put at the hinge and not at the box's
        // middle. lidAngle is in degrees and converted, 90 to pi / 2; heading is passed on as it
        // is.
        lid->SetPosition(hinge.x, hinge.y + (small ? 3.0f : 8.0f), hinge.z);
        lid->SetRotation(box.lidAngle * kPi / 180, box.heading, 0);
        MGDraw(body);
        MGDraw(lid);
    }
}

void CDungeonMap::DrawAtraBoll(const Vector& hero) {
    if (!atraModel) return;
    for (MAP_ATRA_BALL& ball : std::span(atraBalls).first(static_cast<size_t>(atraCount))) {
        if (!ball.active || DistVector(ball.pos, hero) > viewRange * kCellSize) continue;
        atraModel->SetPosition(ball.pos.x, ball.pos.y + std::sin(ball.bobPhase), ball.pos.z);
        MGDraw(atraModel);
        // Moves on only when the ball is drawn, so one out of range stands still. At 0.1 a frame,
        // a full swing of 1 unit up and down takes about 63 frames.
        ball.bobPhase = ball.bobPhase > 360 ? 0 : ball.bobPhase + 0.1f;
    }
}

void CDungeonMap::DrawTrapCircle(const Vector& hero, CCharacter& ring) {
    bool isLoaded = false;
    for (const MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state == MAP_TRAP_CIRCLE::kOff || DistVector(trap.pos, hero) > viewRange * kCellSize) continue;
        // Done at the first ring in range and only once, so the texture's animation is called once
        // however many rings are drawn.
        if (!isLoaded) {
            TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kRing);
            ring.TextureAnime(DungeonBlock::kRing);
            isLoaded = true;
        }
        const float swing = std::sin(trap.timer);
        ring.SetPosition(trap.pos);
        // swing lies between -1 and 1, so the width changes between 0.5 and 1.5 and the height
        // between 0 and 2.
        ring.SetScale(1 + swing / 2, 1 + swing, 1 + swing / 2);
        ring.Draw();
    }
}
