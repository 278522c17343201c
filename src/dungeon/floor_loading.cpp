/*
 * Loads a floor by name: its messages, its definition, and the pack with its images, models and
 * box models. BtMapJumpLoad runs the steps and remembers the floor and the message file, so that
 * coming to the same floor again skips the files. Map data fills MapModelBuffer from the front,
 * and what is left at the end becomes the storage for monsters. Files pass through the shared
 * read_buffer, so each one must be used up before the next is read.
 */
#include "dungeon/floor_loading.h"

#include <cstdio>
#include <cstring>
#include <string>
#include <string_view>

#include "battle/dungeon_services.h"
#include "core/archive.h"
#include "core/language.h"
#include "core/pack.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_definition.h"
#include "dungeon/map_events.h"
#include "dungeon/pickup_scenes.h"
#include "graphics/mds_file.h"
#include "graphics/now_loading.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_frame.h"
#include "platform/address.h"
#include "platform/stop.h"

// The floor that is loaded; empty: none.
static char BtCfgCash[64];
// The path of the message file in BtTobelMesBuffer. It is kept apart from the floor's name, since
// several floors can share one file.
static char loadedMessages[64];

// After this, the next BtMapJumpLoad reads everything again, even for the same floor.
void BtMapJumpCashClear() {
    BtCfgCash[0] = 0;
    loadedMessages[0] = 0;
}

// A dungeon has one file of messages, or one for each of its looks. One that has none says what the first one does.
static std::string FindFloorMessages() {
    const auto name = [](const std::string& place) {
        return "dun/message/ww_mes/tobel0" + place + '_' + std::to_string(LanguageCode) + ".mes";
    };
    const std::string dungeon = std::to_string(Session.selectMapNo + 1);
    int look = 0;
    ThisDungeon().LookOf(UserStatus->floor, &look);
    // From the special to the general: for map number 1 and look 0 it tries tobel02_1, then
    // tobel02, each with the language after it, and falls back on tobel01.
    for (const std::string& place : {dungeon + '_' + std::to_string(look + 1), dungeon}) {
        if (SearchFile(name(place).c_str())) return name(place);
    }
    return name("1");
}

static void LoadFloorMessages() {
    const std::string path = FindFloorMessages();
    if (path == loadedMessages) return;
    BtTobelMesBuffer.Clear();
    int size = 0;
    // The size is known only after reading, so the file goes into the free rest first and Alloc64
    // then claims that space, rounded up to whole units. Nothing may allocate from this buffer in
    // between.
    LoadFile2(path.c_str(), BtTobelMesBuffer.Rest(), &size);
    wait_now_loading_vsync();
    const std::byte* file = BtTobelMesBuffer.Alloc64((size + kUnitSize - 1) / kUnitSize);
    DngMesStb.SetBuff({file, static_cast<size_t>(size)});
    std::snprintf(loadedMessages, sizeof loadedMessages, "%s", path.c_str());
}

static ConstBytes FindBoxFile(Bytes pack, const char* name) {
    const Bytes file = GetPackFile(pack, name);
    if (file.empty()) std::printf("ERR = %s\n", name);
    return file;
}

static void LoadBoxModels(Bytes pack, CDungeonMap& map) {
    static constexpr struct {
        CFloor::BoxModel model;
        const char* name;
        bool isShape;
    } kModels[] = {{CFloor::kLargeBody, "ibox_0.mds", false},     {CFloor::kLargeLid, "ibox_t.mds", false},
                   {CFloor::kLargeCollision, "ibox_a.mds", true}, {CFloor::kSmallBody, "iboxs_0.mds", false},
                   {CFloor::kSmallLid, "iboxs_t.mds", false},     {CFloor::kSmallCollision, "iboxs_a.mds", true}};
    const ConstBytes ball = FindBoxFile(pack, "atra.mds");
    map.atraModel = ball.empty() ? nullptr : LoadMDSFile(ball, MapModelBuffer);
    if (map.atraModel) SetFrameAttr(map.atraModel, 1);
    CFrameAttr foggy;
    foggy.fog = 1;
    for (const auto& [model, name, isShape] : kModels) {
        const ConstBytes file = FindBoxFile(pack, name);
        // A missing box file is reported and passed over; the other models still load.
        if (file.empty()) continue;
        CFrame*& frame = map.boxModel[model];
        frame = isShape ? LoadCollisionFile(file, MapModelBuffer) : LoadMDSFile(file, MapModelBuffer);
        // Collision shapes are left out, as fog only matters for what is drawn.
        if (frame && !isShape) frame->SetAttr(foggy, 1, kAttrFog);
    }
}

// Floors of their own share the pack of their dungeon: d01rest has that of d01.
static void FindPack(std::string_view name, char (&path)[96]) {
    // Drops one letter at a time from the end and takes the first pack that exists, so a pack of
    // the floor's own goes before that of its dungeon.
    for (size_t length = name.size(); length > 0; length--) {
        std::snprintf(path, sizeof path, "dun/mpd_pack/%.*s.mpd", static_cast<int>(length), name.data());
        if (SearchFile(path)) return;
    }
}

// Returns 1 if the floor was loaded and 0 if it was there already. The steps before the comparison
// run in both cases: messages, monsters, the side and the current map are set afresh on each
// arrival.
int BtMapJumpLoad(const char* name) {
    LoadFloorMessages();
    TexManager.DeleteTextureBlock(DungeonBlock::kMonsters);
    Session.BtUraDongeon = 0;  // one comes to a floor on its own side
    ClearMonsters();
    SetNowDungeonMap(MainDungeonMap);
    NowEventMan = &DngEventMan;
    if (BtCfgCash[0] && std::string_view(BtCfgCash) == name) return 0;
    std::snprintf(BtCfgCash, sizeof BtCfgCash, "%s", name);

    // The monsters' storage is the tail of MapModelBuffer, so it is given up before that buffer is
    // cleared and filled anew.
    MonstorModelBuffer.SetStorage({});
    MapModelBuffer.Clear();
    SarvokMapField.Initialize();
    MainDungeonMap.initSubmap(MapModelBuffer);
    DngEventMan.Clear();

    char path[96];
    int size = 0;
    std::snprintf(path, sizeof path, "dun/%s.cfg", name);
    LoadFile(path, read_buffer, &size);
    static MapDefinition definition;
    DrawDoorElement();
    // The definition has to be read here, before the pack overwrites its text in read_buffer.
    ReadMapDefinition({reinterpret_cast<const char*>(read_buffer.data()), static_cast<size_t>(size)}, definition);

    FindPack(name, path);
    LoadFile(path, read_buffer, &size);
    wait_now_loading_vsync();
    // A view into read_buffer, not a copy: no other file may be read into it until itemOpenBig has
    // loaded.
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    LoadFloorImages(definition, pack, MapModelBuffer);
    LoadFloorModels(definition, pack, MapModelBuffer, MainDungeonMap);
    LoadBoxModels(pack, MainDungeonMap);
    static constexpr MOTION_INFO kOpening[] = {{0, 80, 1}};
    itemOpenSmall.LoadPack(pack, "d01i02m", MapModelBuffer, MapModelBuffer, kOpening, true);
    itemOpenBig.LoadPack(pack, "d01i01m", MapModelBuffer, MapModelBuffer, kOpening, true);

    // From here on the rest belongs to the monsters. A later allocation from MapModelBuffer would
    // overlap their models, so everything for the map must be loaded above.
    MapModelBuffer.Align64();
    const Bytes rest = MapModelBuffer.Rest();
    MonstorModelBuffer.SetStorage(rest);
    const uint32_t address = BusAddress(rest.data());
    std::printf("TotalMem = %d\n", MapModelBuffer.Capacity());
    std::printf("MapVisualData   [%x]  %d/%d\n", address, MapModelBuffer.Used(), MapModelBuffer.Capacity());
    std::printf("MonstorData     [%x]  %d/%d\n", address, MonstorModelBuffer.Used(), MonstorModelBuffer.Capacity());
    return 1;
}
