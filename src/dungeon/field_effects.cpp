/*
 * Works out each frame whether the hero is in water or in a healing zone, and runs what follows
 * from it: drink and life, a splash, rings on the surface. HealingWater asks both tests;
 * CheckHealingWater also records his place and starts the splash, so it is more than a question.
 * StepWaterLing ages rings and splash from that record, and DrawWaterLing shows them.
 * CheckWaterInfo is the state they share, and WaterSplash_Init empties it. SetBattleStyle stands
 * apart: it mixes the floor's music with the battle tune by the distance to the nearest monster.
 */
#include "dungeon/field_effects.h"

#include <algorithm>

#include "battle/battle_music.h"
#include "battle/dungeon_services.h"
#include "battle/heal_effect.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/floor_view.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "sound/ambient.h"
#include "sound/effects.h"
#include "sound/music.h"

static constinit CCharacter Water_Splash;

namespace {

struct WaterRing {
    static constexpr int kLife = 45;
    Vector centre{};
    float radius = 0;
    int life = 0;  // frames; 0: free
};

// CheckHealingWater alone writes lastDry and entry. entry follows the hero in each frame that he
// is in water, so new rings spread from where he is now.
struct WaterInfo {
    Vector lastDry{};
    Vector entry{};  // on the surface
    int inWater = 0;
    WaterRing rings[6];
    int ringWait = 0;
    int splashes = 0;  // 1: Water_Splash plays
    int sipWait = 0;   // frames until the next sip
    int lights = 0;    // 1: he begins to heal, and will shine
};

}  // namespace

static constinit WaterInfo CheckWaterInfo;

void LoadWaterSplash(Bytes pack) {
    Water_Splash.Initialize();
    Water_Splash.LoadPackData2(pack, "info.cfg", CommonModelBuffer, DungeonBlock::kSplash, &CommonModelBuffer, 0);
}

void WaterSplash_Init() { CheckWaterInfo = {}; }

// The surface that the hero is over or in; null: none is near. `centre` is its cell's, at its height.
static const CDungeonParts* FindWater(const Vector& hero, Vector& centre) {
    static constexpr int kSide = 16;
    const CDungeonParts* found = nullptr;
    float nearest = kCellSize;
    for (int z = 0; z < kSide; z++) {
        for (int x = 0; x < kSide; x++) {
            const int part = NowDngMap->CellAt(x, z)->part;
            if (!Within(part, CFloor::kParts) || !NowDngMap->parts[part].water) continue;
            Vector surface = CellCentre(x, z);
            surface.y = NowDngMap->parts[part].waterCorner[0].y;
            const float distance = DistVector(hero, surface);
            // The search starts at kCellSize, so only a surface less than one cell away is found;
            // of two equally near, the first in scan order stays.
            if (distance >= nearest) continue;
            nearest = distance;
            found = &NowDngMap->parts[part];
            centre = surface;
        }
    }
    return found;
}

static bool IsInWater(const Vector& hero, float& height) {
    Vector centre{};
    const CDungeonParts* part = FindWater(hero, centre);
    if (!part) return false;
    height = centre.y;
    const float x = hero.x - centre.x;
    const float z = hero.z - centre.z;
    // The corners are relative to the cell's centre. The upper bounds are excluded, and a hero
    // exactly at the surface's height still counts as dry.
    return x >= part->waterCorner[0].x && x < part->waterCorner[3].x && z >= part->waterCorner[0].z &&
           z < part->waterCorner[3].z && hero.y < centre.y;
}

int CheckHealingWater() {
    static constexpr int kSplashSound = 547;
    static constexpr float kSplashHeight = 0.5f;
    WaterInfo& info = CheckWaterInfo;
    const Vector& hero = CharaMain.GetPosition();
    float height = 0;
    if (!IsInWater(hero, height)) {
        // Kept from the last dry frame, so that the first frame in water knows from how high he
        // came.
        info.lastDry = hero;
        info.inWater = 0;
        return 0;
    }
    info.entry = {hero.x, height, hero.z, 1};
    // Only the first frame in water can splash, and only after a drop of more than 0.5: last dry
    // at 3 over a surface at 2 gives 1 and splashes, wading in from 2.4 gives 0.4 and doesn't.
    if (!info.splashes && !info.inWater && info.lastDry.y - height > kSplashHeight) {
        Water_Splash.SetPosition(info.entry);
        Water_Splash.motionNo = 0;
        Water_Splash.motionFlags = kMotionHold | kMotionRestart;
        Water_Splash.motionSpeed = -1;
        info.splashes = 1;
        SndSePlay(kSplashSound, -1, 0);
    }
    info.inWater = 1;
    return 1;
}

int CheckHealZone() {
    const Vector& hero = CharaMain.GetPosition();
    const MAPPARTS* cell = NowDngMap->CellAt(hero);
    if (!cell || !Within(cell->part, CFloor::kParts) || !NowDngMap->parts[cell->part].healOn) return 0;
    const CDungeonParts& part = NowDngMap->parts[cell->part];
    const Vector centre = CellCentre(FloorCell(hero.x), FloorCell(hero.z));
    const float x = hero.x - centre.x - part.healPos.x;
    const float z = hero.z - centre.z - part.healPos.z;
    // healRadius and healValue serve as the full extents in x and z, so each is halved: a
    // healRadius of 40 reaches 20 to either side of healPos.
    const float sizeX = part.healRadius / 2;
    const float sizeZ = part.healValue / 2;
    if (x < -sizeX || x > sizeX || z < -sizeZ || z >= sizeZ || hero.y >= part.healPos.y) return 0;
    return 1;
}

void HealingWater() {
    static constexpr int kSip = 255;
    static constexpr int kSipEvery = 10;
    static constexpr int kHealSound = 440;
    const int inZone = CheckHealZone();
    const int inWater = CheckHealingWater();  // also in a zone: he leaves rings behind
    if (!inZone && !inWater) return;
    const int member = UserStatus->member;
    if (!Within(member, kMembers)) return;
    WaterInfo& info = CheckWaterInfo;
    // After a sip ten calls only count down, so a sip falls on every eleventh call spent in water
    // or a zone. Elsewhere the count stands still.
    if (info.sipWait > 0) {
        info.sipWait--;
    } else {
        UserStatus->AddDrink(member, kSip, kSip);
        UserStatus->AddNowLife(member, kSip, kSip);
        info.sipWait = kSipEvery;
    }
    if (!HealEffect.on) {
        // Full life starts no new effect, but the sips above go on.
        if (UserStatus->life[member] >= UserStatus->maxLife[member]) return;
        HealEffect.Set(CharaMain.GetPosition());
        SndSePlay(kHealSound, -1, 0);
        // Taken up by a later call that finds the effect on, and cleared there, so the light is
        // started once for each effect.
        info.lights = 1;
    } else if (info.lights) {
        setUnitAmbientAnime(60, 1, 0, 122, 208);
        info.lights = 0;
    }
}

void StepWaterLing() {
    static constexpr int kRingEvery = 20;
    WaterInfo& info = CheckWaterInfo;
    if (info.inWater && ++info.ringWait >= kRingEvery) {
        info.ringWait = 0;
        auto* ring = std::ranges::find(info.rings, 0, &WaterRing::life);
        // With a ring every 20 frames and a life of 45, at most three live at once; were no slot
        // free, the ring would be dropped. The loop below steps a new ring at once: from radius 2
        // it grows by 0.2 in 45 steps, to 11.
        if (ring != std::end(info.rings)) *ring = {info.entry, 2, WaterRing::kLife};
    }
    for (WaterRing& ring : info.rings) {
        if (ring.life == 0) continue;
        ring.radius += 0.2f;
        ring.life--;
    }
    if (!info.splashes) return;
    Water_Splash.Step();
    // Without a model no motion could end, and the flag would keep later splashes from starting.
    if (!Water_Splash.model || Water_Splash.motionStatus == kMotionEnds) info.splashes = 0;
}

static void DrawSplash() {
    if (!CheckWaterInfo.splashes) return;
    TexManager.ReloadTexture(GetVif1Packet(), DungeonBlock::kSplash);
    Water_Splash.Draw();
}

void DrawWaterLing() {
    DrawSplash();
    static constexpr RECT kRing = {0, 64, 64, 64};
    const CTexture* texture = TexManager.GetTexture("d00e01", -1);
    const bool any = std::ranges::any_of(CheckWaterInfo.rings, [](const WaterRing& ring) { return ring.life > 0; });
    if (!texture || !any) return;
    TexManager.ReloadTexture(GetVif1Packet(), texture->block);
    MGSetGsALPHA(&kAlphaAdd);
    MGSetGsZBUF(&kDepthKept);
    for (const WaterRing& ring : CheckWaterInfo.rings) {
        if (ring.life == 0) continue;
        ScreenPoint corner[4];
        int inView = 0;
        for (int i = 0; i < 4; i++) {
            const Vector point = {ring.centre.x + (i & 1 ? ring.radius : -ring.radius), ring.centre.y,
                                  ring.centre.z + (i & 2 ? ring.radius : -ring.radius), 1};
            inView += MGRotTransPers(corner[i], point, 0);
        }
        // Fades with the life that is left: 44 gives 125, 1 gives 2.
        const auto alpha = static_cast<uint8_t>(128 * ring.life / WaterRing::kLife);
        if (inView == 4) {
            set3DSprite(GetVif1Packet(), texture, kRing, corner[0], corner[1], corner[2], corner[3], alpha);
        }
    }
    MGSetGsALPHA(nullptr);
    MGSetGsZBUF(nullptr);
}

float SetBattleStyle(int dungeon, int keepBgm) {
    const DungeonRow& row = GetDungeonRow(dungeon);
    const float nearest = NearestMonster(true);  // its tune comes near sleepers, too
    // The mix stays as it was here, but the caller still gets the distance.
    if (!Within(dungeon, kDungeons) || row.noBattleMusic || row.IsLast(UserStatus->floor)) return nearest;
    float music = 1;
    float battle = 0;
    BtBattleMusic_Excg(nearest, &music, &battle);
    if (battle > 0) SndAmbientPlay(0);
    if (!keepBgm) SndSetBgmVolf(music);
    SndAmbientSetVolf(battle);
    return nearest;
}
