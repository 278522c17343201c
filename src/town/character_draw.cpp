// The hero and the villagers in the picture; and what lies over it: depth of field and lightning.

#include <algorithm>
#include <array>

#include "actors/lens_effects.h"
#include "actors/npc.h"
#include "core/numbers.h"
#include "event/event_info.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "party/day_time.h"
#include "party/place_rows.h"
#include "sound/effects.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/map/sky.h"
#include "town/town_debug.h"
#include "town/town_sounds.h"

// --- Characters

static constexpr int kShadowStrength = 52;

static void DrawVillager(CNPCharacter& villager) {
    TexManager.ReloadTexture(GetVif1Packet(), villager.textureBlock);
    villager.TextureAnime(villager.textureBlock);
    villager.Draw();
}

static void DrawShadows(CCharacter& hero, int heroMode, std::span<CNPCharacter> villagers, std::span<const int> modes) {
    const CTexture* const work = TexManager.GetTexture("shadow_buff", -1);
    if (!work) return;
    Matrix directions, colours;
    MGGetPLight(directions, colours);
    Matrix steep = directions;
    EdLimitShadowLight(steep, 3);
    MGSetPLight(steep, colours);
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kShadows);
    MGBeginDrawShadow(work->tex0);
    if (heroMode & kDrawShadow) hero.DrawShadow();
    for (size_t i = 0; i < modes.size(); i++) {
        if (villagers[i].model && villagers[i].appears && (modes[i] & kDrawShadow)) villagers[i].DrawShadow();
    }
    MGEndDrawShadow(kShadowStrength);
    MGSetPLight(directions, colours);
}

void EdDrawCharacter(CCharacter& hero, int heroMode, std::span<CNPCharacter> villagers, std::span<const int> modes,
                     int shadows, const ED_EVENT_INFO* event) {
    std::array<int, kSwitchedActors> room{};
    const size_t count = std::min({villagers.size(), modes.size(), room.size()});
    const std::span<int> mode = std::span(room).first(count);
    std::copy_n(modes.begin(), count, mode.begin());
    const auto isSeen = [&](size_t i) {
        return villagers[i].CheckDraw() && villagers[i].appears && (mode[i] & kDrawModel);
    };

    if (EdDebugCharaDrawOff) heroMode = kDrawNothing;
    if (event) {
        const EVENT_SWITCHES& main = event->main_switches;
        heroMode = (main.draw ? kDrawModel : 0) | (main.shadow ? kDrawShadow : 0);
        shadows = main.shadow;
        for (size_t i = 0; i < count; i++) {
            const EVENT_SWITCHES& actor = event->npc_switches[i];
            if (!actor.draw) mode[i] = kDrawNothing;
            if (actor.shadow) {
                shadows = 1;
            } else {
                mode[i] &= ~kDrawShadow;
            }
            if (!actor.draw_before || !isSeen(i)) continue;
            DrawVillager(villagers[i]);
            mode[i] = kDrawNothing;
        }
    }
    if (shadows) DrawShadows(hero, heroMode, villagers, mode);
    if (heroMode & kDrawModel) {
        TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kHero);
        hero.TextureAnime(TownBlock::kHero);
        hero.Draw();
    }
    for (size_t i = 0; i < count; i++) {
        if (isSeen(i)) DrawVillager(villagers[i]);
    }
}

// --- Depth of field

static constinit DEPTH_OF_FIELD_INFO dof;

void EdSetDOF(const DEPTH_OF_FIELD_INFO& info) {
    dof = info;
    EdSetDOFLevel(info.level);
}

void EdSetDOFLevel(int level) {
    dof.level = level;
    if (level == 0) dof = {ConvertTime(0), ConvertTime(24), {400, 1000}, 2, 64, 0};
}

void EdDrawDOF(int limit) {
    if (dof.level >= 0) DepthOfField(dof.range, std::min(dof.level, limit), dof.value_a, dof.value_b);
}

// --- Thunder

namespace {

struct Thunder {
    int boltFrames = 0;
    int wait = 60;  // frames until the next one
    bool started = false;
    Matrix colours{};  // of the lights, as the flash dies away
};

}  // namespace

static constinit Thunder thunder;

void EdInitThunderEffect() { thunder = Thunder(); }

static void Flash() {
    enum { kThunderSound = 67, kThunderSounds = 6, kStormSound = 74 };
    thunder.boltFrames = 4;
    thunder.wait = 10 + GameRand() % 200;
    for (int light = 0; light < 2; light++) thunder.colours[light] = {255, 255, 255, thunder.colours[light].w};
    SndSePlay(kThunderSound + GameRand() % kThunderSounds, -1, 0);
    if (!thunder.started) SndSePlay(kStormSound, -1, 0);
    thunder.started = true;
}

void EdThunderEffect(int map, CEditGround& ground) {
    static constexpr float kFade = 6;
    if (!GetPlaceRow(map).storms) return;
    CFrame* const sky = ground.mapObject[1].frames[0];
    CFrame* const bolt = sky ? sky->SearchFrame("inazuma") : nullptr;
    if (!bolt) return;

    Matrix directions, colours;
    MGGetPLight(directions, colours);
    if (!thunder.started) thunder.colours = colours;
    if (thunder.boltFrames >= 1) {
        bolt->attr.drawState = kFrameOn;
    } else {
        thunder.boltFrames = 0;
        if (thunder.wait == 0) Flash();
        bolt->attr.drawState = kFrameNoChildren;
    }
    thunder.boltFrames--;
    thunder.wait--;
    for (int light = 0; light < 4; light++) {
        Vector& flash = thunder.colours[light];
        const Vector& day = colours[light];
        flash = {std::max(flash.x - kFade, day.x), std::max(flash.y - kFade, day.y), std::max(flash.z - kFade, day.z),
                 day.w};
    }
    MGSetPLight(directions, thunder.colours);
}

// --- Effects of parts

void EnterPartsEffect(CMapParts& part, const EPARTS_FUNC_DATA& point, std::span<EDIT_EFFECT_INFO> effects) {
    if (effects.empty()) return;
    const auto table = effects.first(effects.size() - 1);
    const auto free = std::ranges::find_if(table, [](const auto& e) { return e.kind <= EDIT_EFFECT_INFO::kNone; });
    if (free == table.end() || !InitEditEffect(part.frames[0], point, &*free)) return;
    const auto slot = std::ranges::find(part.effect, nullptr);
    if (slot != std::end(part.effect)) *slot = &*free;
}
