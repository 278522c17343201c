/*
 * Links events to the town: TownHost passes their wishes on to the town's menus, hero and people,
 * and LoadTownScripts() reads the scripts they run. Program, texts and system script share one
 * buffer, which each loading clears, so what an earlier loading returned must no longer be used.
 */
#include "town/script/script_functions.h"

#include "core/archive.h"
#include "event/event_mode.h"
#include "event/event_scene.h"
#include "graphics/texture.h"
#include "screens/scene_menus.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/map/map_loading.h"
#include "town/people/villagers.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

class TownHost final : public CEventHost {
public:
    int InitMenu(EVENT_MENU menu) override { return EdInitMenu(menu); }
    int InitModeFinish() override { return EdInitModeFinish(TexManager.GetTexture("frame_image", -1)); }
    int MenuMode() override {
        EdDrawOffAll();
        return EdMenuMode();
    }
    void ExitMenu() override {
        EdDrawOnAll();
        EdExitMenu();
    }
    int GetUseItem() override { return SceneMenuItem(); }
    void SetShopNo(int shop) override { EdSetShopNo(shop); }
    void Pause(int on) override { TownMode.EdPauseFlag = on; }

    void LoadPlayer() override {
        CMainChara& hero = TownWorld.MainChara;
        // Copies, taken before the loading and put back after it, so that the hero stays where he
        // was.
        const Vector at = hero.GetPosition(), turn = hero.GetRotation();
        EdLoadMainChara(nullptr);
        hero.SetPosition(at);
        hero.SetRotation(turn);
    }

    // Indoors only the room's own script knows who is there.
    int LoadPeople() override {
        if (TownMode.EdInteriorFlag || !EdEventInfo.ground || !TownWorld.EditMapInfo) return 0;
        ClearVillagerBuffer();
        EdSelectVillager(EdEventInfo.now_time, *TownWorld.EditMapInfo);
        EdInitVilager();
        EdInitVilagerPosition(*EdEventInfo.ground);
        return 1;
    }
};
constinit TownHost townHost;

}  // namespace

CEventHost* TownEventHost() { return &townHost; }

static ConstBytes LoadToScripts(const char* path) {
    CDataAlloc2& arena = TownWorld.EdScriptBuffer;
    int size = 0;
    // Read into the free rest first and claimed only once the size is known; a missing file takes
    // no room. The unit more covers a remainder: with units of 16, 100 bytes take 7.
    if (!LoadFile2(path, arena.Rest(), &size, kFileOptional)) return {};
    return {arena.Alloc(size / kUnitSize + 1), static_cast<size_t>(size)};
}

TOWN_SCRIPTS LoadTownScripts(const char* program, const char* messages) {
    CDataAlloc2& arena = TownWorld.EdScriptBuffer;
    arena.Clear();
    TOWN_SCRIPTS scripts;
    scripts.place = LoadToScripts(program);
    // A place without a script gets no texts either.
    EdSetEventScript(scripts.place, scripts.place.empty() ? ConstBytes() : LoadToScripts(messages), arena);
    arena.Align64();
    scripts.system = LoadToScripts("gedit/system/event.stb");
    return scripts;
}
