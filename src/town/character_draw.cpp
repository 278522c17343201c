/*
 * Draws the hero and the villagers of a frame in a fixed order: villagers that an event wants
 * drawn before the rest, then the shadows, the hero, and the remaining villagers. EdDrawCharacter
 * works on its own copy of the villagers' modes, lets the event's cast change it, and clears the
 * mode of whoever has been drawn.
 */
#include "town/character_draw.h"

#include <algorithm>
#include <array>

#include "actors/npc.h"
#include "event/event_info.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "town/map/sky.h"
#include "town/town_debug.h"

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
    // Only the copy is limited; the directions as they were go back at the end, so that the models
    // drawn after the shadows keep their normal light.
    EdLimitShadowLight(steep, 3);
    MGSetPLight(steep, colours);
    TexManager.ReloadTexture(GetVif1Packet(), TownBlock::kShadows);
    MGBeginDrawShadow(work->tex0);
    if (heroMode & kDrawShadow) hero.DrawShadow();
    // Relies on villagers being at least as long as modes, which holds because the caller cuts
    // modes to the shorter of the two.
    for (size_t i = 0; i < modes.size(); i++) {
        if (villagers[i].model && villagers[i].appears && (modes[i] & kDrawShadow)) villagers[i].DrawShadow();
    }
    MGEndDrawShadow(kShadowStrength);
    MGSetPLight(directions, colours);
}

void EdDrawCharacter(CCharacter& hero, int heroMode, std::span<CNPCharacter> villagers, std::span<const int> modes,
                     int shadows, const EVENT_CAST* cast) {
    std::array<int, kSwitchedActors> room{};
    // The shortest of the three bounds every loop below, so villagers beyond kSwitchedActors
    // aren't drawn.
    const size_t count = std::min({villagers.size(), modes.size(), room.size()});
    const std::span<int> mode = std::span(room).first(count);
    std::copy_n(modes.begin(), count, mode.begin());
    const auto isSeen = [&](size_t i) {
        return villagers[i].CheckDraw() && villagers[i].appears && (mode[i] & kDrawModel);
    };

    if (EdDebugCharaDrawOff) heroMode = kDrawNothing;
    if (cast) {
        const EVENT_SWITCHES& main = cast->main_switches;
        heroMode = (main.draw ? kDrawModel : 0) | (main.shadow ? kDrawShadow : 0);
        shadows = main.shadow;
        for (size_t i = 0; i < count; i++) {
            const EVENT_SWITCHES& actor = cast->npc_switches[i];
            if (!actor.draw) mode[i] = kDrawNothing;
            if (actor.shadow) {
                // One actor with a shadow is enough to start the shadow pass, even when the hero
                // has none.
                shadows = 1;
            } else {
                mode[i] &= ~kDrawShadow;
            }
            if (!actor.draw_before || !isSeen(i)) continue;
            DrawVillager(villagers[i]);
            // Without this the villager would be drawn again in the last loop. It also takes away
            // the shadow bit, so one drawn early casts no shadow.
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
