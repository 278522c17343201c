/*
 * Chooses who is out, loads their characters and deals out places. EdSelectVillager() merges the
 * requests of scripts with the table of the hour and copies the map's definitions to
 * EdVillagerInfo and to `control.chosen`. EdInitVilager() loads by the names found there, so one
 * slot number means the same person in EdVillager, EdVillagerInfo and `control.chosen`.
 * EdInitVilagerPosition() starts again from `control.chosen`, so places can be dealt anew without
 * another choice. Requests stay in `control` until EdInitVillagerControl() clears them.
 */
#include "town/people/villagers.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "core/archive.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "event/event_info.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/town_world.h"

constinit CNPCharacter EdVillager[kVillagerSlots];
constinit VILLAGER_INFO EdVillagerInfo[kVillagerSlots];

static constexpr int kNobody = -1;

namespace {

// What a script asked for.
struct Appearance {
    // kIn and kOff both keep a person from being out, but EdCheckVillagerIn() can find only the
    // former at home. kOut and kOn have the same effect here.
    enum State { kByHour = 0, kIn = 1, kOut = 2, kOff = 3, kOn = 4 } state = kByHour;
    // Below 0, so that a first request of priority 0 is heard.
    int priority = -1;
    int move = -1;  // 0 stands, 1 walks; -1: as the map says

    bool IsOut() const { return state == kOut || state == kOn; }
    bool IsAway() const { return state == kIn || state == kOff; }
};

struct VillagerControl {
    // By the map's number for a person, while the arrays below go by slot.
    Appearance appear[kMapVillagers];
    std::array<int, kVillagerSlots> scheduled{};  // up to the first nobody
    std::array<int, kVillagerSlots> selected{};
    VILLAGER_INFO chosen[kVillagerSlots];  // as they were before they got their places
};

}  // namespace

static constinit VillagerControl control;

// An empty name marks a free slot; the loops below go by this.
static bool IsNobody(const VILLAGER_INFO& info) { return info.name[0] == 0; }

// --- Who is out

void EdInitVillagerControl() { std::ranges::fill(control.appear, Appearance()); }

// Gathers the valid numbers among the first 15 and shuffles them anew for each period. The order
// matters, as only the first few of a row get out.
void EdCreateVillagerTable(EDIT_MAP_INFO& map) {
    std::array<int, 16> lots;
    lots.fill(kNobody);
    int count = 0;
    for (const int no : std::span(map.people_list).first(15)) {
        if (no >= 0) lots[static_cast<size_t>(count++)] = no;
    }
    // Keeps the map's own table, and `draw` from dividing by 0.
    if (count == 0) return;
    // Draws only among the filled entries, so the empty ones stay at the end. With 4 people a row
    // has -1 from its fifth entry on, where EdSelectVillager() stops reading.
    const auto draw = [&]() -> int& { return lots[static_cast<size_t>(GameRand() % count)]; };
    for (int period = 0; period < kDayPeriods; period++) {
        for (int i = 0; i < 100; i++) {
            int& one = draw();
            std::swap(one, draw());
        }
        std::copy_n(lots.begin(), kVillagerSlots, map.time_table[0][period]);
    }
}

void EdInitVillagerTable(float time, const EDIT_MAP_INFO& map) {
    std::copy_n(map.time_table[0][EdGetTime(time)], kVillagerSlots, control.scheduled.begin());
}

// Null if there is no such person or a stronger request stands. At equal priority the later one
// wins.
static Appearance* Request(int no, int priority) {
    return Within(no, kMapVillagers) && priority >= control.appear[no].priority ? &control.appear[no] : nullptr;
}
static void RequestState(int no, Appearance::State state, int priority) {
    Appearance* const appear = Request(no, priority);
    if (!appear) return;
    appear->state = state;
    appear->priority = priority;
}
void EdVillagerAppearIn(int no, int priority) { RequestState(no, Appearance::kIn, priority); }
void EdVillagerAppearOut(int no, int priority) { RequestState(no, Appearance::kOut, priority); }
void EdVillagerAppearOff(int no, int priority) { RequestState(no, Appearance::kOff, priority); }
void EdVillagerAppearOn(int no, int priority) { RequestState(no, Appearance::kOn, priority); }
// Leaves the priority as it was, so it doesn't hold off weaker requests. It has an effect only
// together with a requested state; see EdSelectVillager().
void EdVillagerAppearMove(int no, int move, int priority) {
    if (Appearance* const appear = Request(no, priority)) appear->move = move;
}

void EdSelectVillager(float time, const EDIT_MAP_INFO& map) {
    EdInitVillagerTable(time, map);
    auto& selected = control.selected;
    selected.fill(kNobody);
    int count = 0;
    const auto select = [&](int no) {
        // Passes over those who are chosen already and everyone after the sixth. `selected` is
        // therefore filled without gaps.
        if (count < kVillagersOut && !std::ranges::count(selected, no)) selected[static_cast<size_t>(count++)] = no;
    };
    // Requests go first: if scripts want four people out, the hour has two places left. Among
    // themselves they go by number, not by priority.
    for (int no = 0; no < kMapVillagers; no++) {
        if (control.appear[no].IsOut()) select(no);
    }
    for (const int no : control.scheduled) {
        if (no < 0) break;
        // Numbers past the map's people would have no entry in `control.appear`.
        if (no < kMapVillagers && !control.appear[no].IsAway()) select(no);
    }

    for (size_t i = 0; i < selected.size(); i++) {
        VILLAGER_INFO& info = EdVillagerInfo[i];
        if (selected[i] == kNobody) {
            info = {};
        } else {
            const Appearance& appear = control.appear[selected[i]];
            info = map.villager[selected[i]];
            // The map's own `move` holds for those who are out by the hour, even if a script has
            // asked for another.
            if (appear.state != Appearance::kByHour && appear.move >= 0) info.move = appear.move;
        }
        control.chosen[i] = info;
    }
}

// --- Homes

static bool HomeElementDone(const VILLAGER_INFO& info, const EDITPARTS_INFO& home) {
    return Within(info.home_elem, kPartsElements) && home.elem[info.home_elem].done;
}

// Someone who goes by the hour is at home unless chosen, so also when they were in the table but
// came after the sixth. People without a home count as in; the others need their home's element
// done.
int EdCheckVillagerIn(int no, const VILLAGER_INFO& definition) {
    if (!Within(no, kMapVillagers)) return 0;
    const Appearance::State state = control.appear[no].state;
    if (state != Appearance::kByHour && state != Appearance::kIn) return 0;
    if (state == Appearance::kByHour && std::ranges::count(control.selected, no)) return 0;
    if (definition.home < 0) return 1;
    const EDITPARTS_INFO* const home = EditPartsInfo.GetPartsInfo(definition.home);
    return home && HomeElementDone(definition, *home);
}

// Doesn't ask where the person is now, only whether the home stands on this ground and has its
// element done.
int EdCheckVillager(int no, const VILLAGER_INFO& definition, CEditGround* ground) {
    if (!Within(no, kMapVillagers) || !ground) return 0;
    if (definition.home < 0) return 1;
    const EDITPARTS_INFO* const home = EditPartsInfo.GetPartsInfo(definition.home);
    return ground->GetPartsObject(definition.home) && home && HomeElementDone(definition, *home);
}

// Whoever needs a home is there once it stands and has a place for them, and once it was celebrated.
static bool Appears(const VILLAGER_INFO& info, CEditGround& ground) {
    if (info.home < 0) return true;
    if (!ground.GetPartsObject(info.home)) return false;
    const EDITPARTS_INFO* const home = EditPartsInfo.GetPartsInfo(info.home);
    if (!home || home->enabled <= 0 || !HomeElementDone(info, *home)) return false;
    // A home that isn't complete counts as celebrated, so `hide_before_event` holds people back
    // only between its completion and the event.
    const bool celebrated = !EditPartsInfo.CheckComplete(info.home) || EditPartsInfo.GetCompEvent(info.home);
    return celebrated || !info.hide_before_event;
}

// Changes only `appears`; places and walks stay as they are. Characters with a negative index
// always appear.
void EdInitVillagerOnOff(CEditGround& ground) {
    for (int i = 0; i < kVillagerSlots; i++) {
        if (!EdVillagerInfo[i].placed) continue;
        CNPCharacter& villager = EdVillager[i];
        villager.appears = villager.infoIndex < 0 || Appears(EdVillagerInfo[i], ground);
    }
}

// --- Loading

// People of the other maps stand where their map has a place for them.
static bool IsSubMap() { return !IsTownMap(MapNo); }

void EdInitVilager() {
    for (int i = 0; i < kVillagerSlots; i++) {
        VILLAGER_INFO& info = EdVillagerInfo[i];
        CNPCharacter& villager = EdVillager[i];
        info.placed = 0;
        villager.Initialize();
        // Has to come between the two calls: Initialize() first, then EdLoadVillager(), which
        // reads the block. One block for each slot keeps their textures apart.
        villager.textureBlock = EdEventInfo.npc_tex_block + i;
        EdLoadVillager(info.name, villager, TownWorld.EdVillagerBuffer);
    }
}

// Reads the file into the shared `read_buffer` and unpacks it from there. An empty name, as free
// slots have, gives 0 before any file is touched.
int EdLoadVillager(const char* name, CNPCharacter& villager, CDataAlloc2& arena) {
    if (!name || !*name) return 0;
    char path[192];
    std::snprintf(path, sizeof path, "%schara/%s.chr", TownWorld.EditDataDir, name);
    int size = 0;
    if (!LoadFile2(path, read_buffer, &size)) return 0;
    return EdLoadVillager(read_buffer.first(static_cast<size_t>(size)), name, villager, arena);
}

int EdLoadVillager(Bytes pack, const char* name, CNPCharacter& villager, CDataAlloc2& arena) {
    // Checked before anything is loaded, so the character is unchanged if this fails.
    if (arena.Free() < kPersonUnits) {
        std::printf("Allocation error!! There is no room for %s\n", name);
        return 0;
    }
    // The four extra characters are for ".cfg"; the end of the string is counted in the size of
    // the name.
    char description[sizeof villager.name + 4] = "info.cfg";
    if (GetPackFile(pack, description).empty()) std::snprintf(description, sizeof description, "%s.cfg", name);
    // Kept over the loading and set again afterwards, so that the slot's block holds whatever the
    // loading does to it.
    const int block = villager.textureBlock;
    villager.LoadPackData2(pack, description, arena, block, &arena, 0);
    villager.textureBlock = block;
    std::snprintf(villager.name, sizeof villager.name, "%s", name);
    villager.active = 1;
    villager.fadeSpeed = 8;
    // On other maps they stand at the origin, neither walking nor turning to talk, until they get
    // a place.
    if (IsSubMap()) {
        villager.appears = 1;
        villager.walks = villager.turnsToTalk = 0;
        villager.alpha = 128;
        villager.SetPosition(0, 0, 0);
        villager.SetRotation(0, 0, 0);
        EdStandStill(villager);
    }
    return 1;
}

// --- Places

// Where the map has a place for this person. False: nowhere.
static bool StandAtPlace(VILLAGER_INFO& info, CEditGround& ground) {
    Vector place;
    if (!ground.GetPeoplePos(info.index, place)) return false;
    // The fourth component of a place is its heading. It goes to the rotation about y, and the
    // position gets the usual 1.
    info.pos = {place.x, place.y, place.z, 1};
    info.rot = {0, place.w, 0, 0};
    return true;
}

static void Place(CNPCharacter& villager, const VILLAGER_INFO& info) {
    // Otherwise an old walk would lead the villager away from the new place.
    villager.ClearSeq();
    villager.infoIndex = info.index;
    villager.SetPosition(info.pos);
    villager.SetRotation(info.rot);
}

static void PlaceOnSubMap(CEditGround& ground) {
    for (int i = 0; i < kVillagerSlots; i++) {
        VILLAGER_INFO& info = EdVillagerInfo[i];
        CNPCharacter& villager = EdVillager[i];
        if (IsNobody(info)) continue;
        // Without a place the person isn't shown; their definition's position is then set all the
        // same.
        info.placed = villager.appears = StandAtPlace(info, ground);
        villager.walks = villager.turnsToTalk = 0;
        Place(villager, info);
    }
}

// One of those without a place, by lot. Null: nobody is left.
static VILLAGER_INFO* DrawVillager(bool walker) {
    VILLAGER_INFO* left[kVillagerSlots];
    int count = 0;
    for (VILLAGER_INFO& info : EdVillagerInfo) {
        // A walker has to be someone whom the map or a script lets walk; to stand, anybody will
        // do.
        if (!info.placed && !IsNobody(info) && (info.move || !walker)) left[count++] = &info;
    }
    return count ? left[GameRand() % count] : nullptr;
}

// A free spot, near home if they have one.
static bool FindSpot(VILLAGER_INFO& info, CEditGround& ground, std::span<const Vector> avoid) {
    const CMapParts* const home = info.home < 0 ? nullptr : ground.GetPartsObject(info.home);
    if (home) {
        Vector near = home->GetPosition();
        // `w` is the radius of the search: 200, 300 and so on up to 600 around the home, then
        // without a centre.
        for (near.w = 200; near.w <= 600; near.w += 100) {
            if (ground.GetRandomPlanePos(info.pos, avoid, near)) return true;
        }
    }
    return ground.GetRandomPlanePos(info.pos, avoid, {});
}

static void PlaceWalkers(CEditGround& ground, int count, const Vector* keepAway) {
    static constexpr float kDistance = 200;
    for (; count > 0; count--) {
        VILLAGER_INFO* const walker = DrawVillager(true);
        if (!walker) return;
        // Room for the point to avoid and for every slot.
        Vector avoid[1 + kVillagerSlots];
        size_t avoided = 0;
        const auto add = [&](const Vector& at) { avoid[avoided++] = {at.x, at.y, at.z, kDistance}; };
        if (keepAway) add(*keepAway);
        for (const VILLAGER_INFO& other : EdVillagerInfo) {
            // Walkers start at least 200 apart; those who stand aren't considered.
            if (other.placed && other.move) add(other.pos);
        }
        walker->move = 1;
        // If there is no spot the person stays unplaced and this turn is used up. Unless a later
        // turn places them, they will stand.
        walker->placed = FindSpot(*walker, ground, std::span(avoid).first(avoided));
    }
}

void EdInitVilagerPosition(CEditGround& ground, const Vector* keepAway) {
    std::ranges::copy(control.chosen, EdVillagerInfo);
    if (IsSubMap()) return PlaceOnSubMap(ground);

    // The lots here don't change those that the game draws later.
    const int seed = GameRand();
    // Relies on EdSelectVillager() having filled the slots from the first on.
    int count = 0;
    while (count < kVillagerSlots && !IsNobody(EdVillagerInfo[count])) count++;
    // Rounded down: of five people, two stand and three walk.
    const int standing = count / 2;
    int placed = 0;
    const auto stand = [&](VILLAGER_INFO& info) {
        info.placed = 1;
        info.move = 0;
        placed++;
    };
    for (VILLAGER_INFO& info : EdVillagerInfo) info.placed = 0;
    // Those who stand by definition get the standing places first, then the lot fills the rest. It
    // always finds somebody, since `standing` is at most half of `count`.
    for (VILLAGER_INFO& info : EdVillagerInfo) {
        if (IsNobody(info) || info.move) continue;
        stand(info);
        if (placed >= standing) break;
    }
    while (placed < standing) stand(*DrawVillager(false));
    PlaceWalkers(ground, count - standing, keepAway);
    // Left over are those who stand by definition beyond the half, and walkers who found no spot.
    for (VILLAGER_INFO& info : EdVillagerInfo) {
        if (!info.placed && !IsNobody(info)) stand(info);
    }

    for (int i = 0; i < kVillagerSlots; i++) {
        VILLAGER_INFO& info = EdVillagerInfo[i];
        if (!info.placed) continue;
        CNPCharacter& villager = EdVillager[i];
        // Only now do the standing ones get a position. If the map has no place for them they lose
        // `placed`, and EdMoveVillager() skips them.
        if (!info.move) info.placed = StandAtPlace(info, ground);
        villager.appears = info.placed && Appears(info, ground);
        villager.walks = villager.turnsToTalk = info.move;
        Place(villager, info);
        EdStandStill(villager);
    }
    // However many lots were drawn above, the game goes on from the one number drawn before them.
    GameSrand(static_cast<uint32_t>(seed));
}
