/*
 * Brings a town's pictures, models and hero into memory and fills the ground with them.
 * LoadTexture has to run before LoadGroundData, because it starts the texture manager afresh; it
 * also lends the free end of DataBuffer to that manager and claims only what was used, and the
 * models then go behind it. Both borrow EdVillagerBuffer for packs that are needed only while
 * loading, and empty it when done. Within LoadGroundData the kinds are loaded before the pieces of
 * road and river, which look for their kind among them.
 */
#include "town/map/map_loading.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string_view>

#include "core/archive.h"
#include "core/language.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "core/parts_table.h"
#include "graphics/mds_file.h"
#include "graphics/now_loading.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_files.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/town_rows.h"
#include "platform/clock.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/map/part_files.h"
#include "town/town_world.h"

// An empty result stands for a file that could not be read. Otherwise it is the part of `room`
// that the file fills, and it lives only as long as that memory does.
static Bytes LoadWhole(const char* path, Bytes room) {
    int size = 0;
    return LoadFile2(path, room, &size) ? room.first(static_cast<size_t>(size)) : Bytes();
}

// The result lies in the shared read_buffer and is good only until something else is read into it.
// LoadSystemTextures therefore uses up the message pack before it asks for the system pack.
static Bytes LoadNeeded(const char* path) {
    int size = 0;
    LoadFile(path, read_buffer, &size);
    return read_buffer.first(static_cast<size_t>(size));
}

// A file of the map's folder.
static Bytes LoadMapFile(const char* name, CDataAlloc2& arena) {
    char path[128];
    std::snprintf(path, sizeof path, "%s%s", TownWorld.EditDataDir, name);
    arena.Align64();
    // The file is read into all the free room first and claimed afterwards, because its size is
    // known only then.
    const Bytes file = LoadWhole(path, arena.Rest());
    // Whole units plus one, so that a started unit is covered: a file of three and a half units
    // takes four, and one of exactly three also takes four. A missing file claims nothing.
    if (!file.empty()) arena.Alloc(static_cast<int>(file.size() / kUnitSize) + 1);
    return file;
}

// --- Textures

static void LoadSigns(Bytes pack) {
    CDataAlloc2& arena = TownWorld.EtcDataBuffer;
    // A model that can't be loaded gives null, which is stored as it is, so these pointers have to
    // be tested before use, as CharaCursor1 is below.
    const auto load = [&](const char* name, const CFrameAttr& attr, int mask) {
        CFrameVu1* const model = LoadMDSFile(GetPackFile(pack, name), arena);
        if (model) model->SetAttr(attr, 1, mask);
        return model;
    };
    CFrameAttr signs;  // the same in any light
    signs.constColor = 1;
    CFrameAttr boxes;
    boxes.fog = 1;
    TownWorld.CharaCursor0 = load("cursor01.mds", signs, kAttrConstColor);
    TownWorld.CharaCursor1 = load("cursor02.mds", signs, kAttrConstColor);
    TownWorld.CharaCursor2 = load("bic.mds", signs, kAttrConstColor);
    if (TownWorld.CharaCursor1) TownWorld.CharaCursor1->SetScale(2.5f, 2.5f, 2.5f);
    TownWorld.TreasureCursor = load("ibox_0.mds", boxes, kAttrFog);
    TownWorld.TreasureCursorOpen = load("ibox_1.mds", boxes, kAttrFog);

    C3DSprite& marker = TownWorld.SystemEffect[0];
    marker.Initialize();
    // Looked up by name, so the texture must have been entered already: LoadSystemTextures calls
    // LoadSigns only after loading its pictures.
    marker.texture = TexManager.GetTexture("s_ef01", -1);
    marker.rectangle = {0, 0, 32, 32};
    marker.additive = marker.noDepthWrite = 1;
}

static void LoadSystemTextures() {
    const Bytes messages = LoadNeeded("meswin/mes_tex.pak");
    wait_now_loading_vsync();
    const LOADTEXTURE_INFO2 messageTextures[] = {{"#mes_frame_buff#640#448#4", kMessageBlock},
                                                 {"#fukidashibase#640#224#4", kMessageBlock},
                                                 {"#fontbase#512#256#1", kMessageBlock},
                                                 {GetPackFile(messages, "gaiji.img"), kMessageBlock},
                                                 {GetPackFile(messages, "fuki256.img"), kMessageBlock},
                                                 {GetPackFile(messages, "syst04.img"), kMessageBlock}};
    TexManager.LoadTextureBlock(-1, messageTextures);

    char path[64] = "gedit/system/esys.pak";
    // Language 0 keeps the plain name; 2, for example, reads esys_2.pak.
    if (LanguageCode > 0) std::snprintf(path, sizeof path, "gedit/system/esys_%d.pak", LanguageCode);
    const Bytes system = LoadNeeded(path);
    wait_now_loading_vsync();
    TexManager.EnterIMGFile(GetPackFile(system, "e01t02.img"), kFixedTexture, 0, false);
    TexManager.EnterIMGFile(GetPackFile(system, "cursor.img"), kFixedTexture, 0, false);
    const LOADTEXTURE_INFO2 targets[] = {{"#water_buff#640#224#4", TownBlock::kWater},
                                         {"#shadow_buff#640#224#4", TownBlock::kShadows},
                                         {"#blender#640#224#4", TownBlock::kEffects},
                                         {"#font_buff#640#224#4", TownBlock::kFont},
                                         {"#frame_image#640#448#4", TownBlock::kFrame}};
    TexManager.LoadTextureBlock(-1, targets);
    const std::pair<const char*, int> pictures[] = {{"ankfont.img", TownBlock::kFont},
                                                    {"system.img", TownBlock::kSigns},
                                                    {"pause.img", TownBlock::kSigns},
                                                    {"s_eff.img", TownBlock::kSigns},
                                                    {"whatsday.img", TownBlock::kSigns}};
    for (const auto& [name, block] : pictures) {
        const LOADTEXTURE_INFO2 picture[] = {{GetPackFile(system, name), block}};
        TexManager.LoadTextureBlock(-1, picture);
    }
    // The signs come out of the same pack, so this has to be done before read_buffer is handed to
    // LoadStayFrame.
    LoadSigns(system);

    LoadStayFrame(read_buffer);
    wait_now_loading_vsync();
}

// From the map's pack of pictures, or else from the disc.
static void LoadMapTextures() {
    // The buffer is only borrowed. The Clear at the end empties it whole, so nothing worth keeping
    // may lie in it when this starts.
    CDataAlloc2& room = TownWorld.EdVillagerBuffer;
    const std::span<const MAP_TEXTURE_INFO> textures = TownWorld.EditMapInfo->texture;
    const Bytes pack = LoadMapFile("img.pak", room);
    wait_now_loading_vsync();
    TownWorld.TexAnime.Initialize({});
    for (const MAP_TEXTURE_INFO& texture : textures) {
        if (!texture.path[0]) break;
        // Without a pack each picture is a file of its own, read through read_buffer.
        if (pack.empty()) {
            const LOADTEXTURE_INFO file[] = {{texture.path, texture.block, texture.param}};
            TexManager.LoadTextureBlock(-1, file, read_buffer);
            continue;
        }
        const Bytes archive = GetPackFile(pack, texture.path);
        if (archive.empty()) std::printf("not found %s\n", texture.path);
        const LOADTEXTURE_INFO2 picture[] = {{archive, texture.block, texture.param}};
        TexManager.LoadTextureBlock(-1, picture);
    }
    // The animation of textures is described inside the pack, so without one TexAnime keeps the
    // empty list that it got above. The script must be read before room.Clear() gives up the pack.
    if (!pack.empty()) {
        for (CTexAnimeData& step : TownWorld.TexAnimeData) step.Initialize();
        TownWorld.TexAnime.Initialize(TownWorld.TexAnimeData);
        TownWorld.TexAnime.LoadCFGFile(AsText(GetPackFile(pack, "texanime.cfg")));
    }
    room.Clear();
}

int LoadTexture() {
    // 320000 units: the most that is lent to the textures, even if more is free.
    constexpr size_t kMaxTextures = size_t{0x4E200} * kUnitSize;
    CDataAlloc2& arena = TownWorld.DataBuffer;
    arena.Align64();
    // From here to the Alloc below, the free end of the arena is on loan to the texture manager
    // without being claimed. Anything that took memory from DataBuffer in between would get the
    // same bytes, so LoadSigns puts its models into EtcDataBuffer.
    const Bytes rest = arena.Rest();
    TexManager.Initialize(kVramTop);
    TexManager.SetBuffer(rest.first(std::min(rest.size(), kMaxTextures)));
    LoadSystemTextures();
    LoadMapTextures();
    // Only what the textures take is claimed, with 16 units to spare; the remainder is free again
    // for the models.
    arena.Alloc(TexManager.TrimBuffer() + 16);
    arena.Align64();
    return 0;
}

// --- The map

static CFrameVu1* LoadModel(const char* path, int flags = 0) {
    // An empty path isn't looked up but counts like a missing file: both give null, so a caller
    // has to test the model before it touches it.
    const Bytes file = *path ? EdLoadFile(path) : Bytes();
    PollVBlank();
    return file.empty() ? nullptr : LoadMDSFile(file, TownWorld.DataBuffer, flags);
}

static void LoadSky(EDIT_MAP_INFO& map) {
    CFrameAttr noDepth;
    noDepth.zWrite = 0;
    // Sky layers and suns go in pairs of the same index. The fifth sky entry, the background, is
    // loaded after the loop.
    for (int i = 0; i < 4; i++) {
        CFrameVu1* const sky = LoadModel(map.sky[i].path);
        TownWorld.SkyFrame[i] = sky;
        if (sky) sky->SetAttr(noDepth, 1, kAttrZWrite);
        for (const int16_t link : map.sky[i].anime) {
            // A link is an index into obj_anime. 0 is what an unset link holds, so it means no
            // animation.
            if (sky && link > 0) InitObjAnime(sky, &map.obj_anime[link]);
        }
        static constexpr const char* kSuns[] = {"sun1", "sun2", "sun3", "moon"};
        CFrameVu1* const sun = LoadModel(map.sun[i].path);
        // Cleared before the test, so that a sun without a model doesn't keep the pointer of an
        // earlier load.
        TownWorld.SunFrame[i] = nullptr;
        if (!sun) continue;
        sun->SetAttr(noDepth, 1, kAttrZWrite);
        sun->SetTransMatrix(kUnitMatrix);
        sun->SetRotation(0.5f, 0, 0);
        // What is kept is the frame that bears the sun's own name, "moon" for index 3, and not the
        // model that LoadModel returned.
        TownWorld.SunFrame[i] = sun->SearchFrame(kSuns[i]);
    }
    CFrameVu1* const back = LoadModel(map.sky[4].path, kVisualOwnCopy);
    TownWorld.SkyBackFrame = back;
    // The same attributes serve again with a second field filled in, so the mask has to name both.
    noDepth.constColor = 1;
    if (back) back->SetAttr(noDepth, 1, kAttrZWrite | kAttrConstColor);
}

static void LoadAreas(const EDIT_MAP_INFO& map, CEditGround& ground) {
    CFrameAttr withFog;
    withFog.fog = 1;
    for (int i = 0; i < CEditGround::kAreas; i++) {
        const MAP_AREA_INFO& info = map.edit_area[i];
        // A gap doesn't end the list: areas keep their index, so area 2 can exist without area 1.
        if (!info.path[0]) continue;
        CEditArea& area = TownWorld.EditArea[i];
        area.Initialize();
        area.SetMapInfo(MapNo, i);
        area.SetSize(info.width, info.height, info.unit, info.unit_alt);
        area.Clear();
        // The area is moved by a hundredth for each cell towards lower x and z: one that is 50
        // cells wide starts 0.5 before info.pos.x.
        area.SetOffset({info.pos.x - 0.01f * static_cast<float>(info.width), info.pos.y,
                        info.pos.z - 0.01f * static_cast<float>(info.height), 1});
        CFrameVu1* const grid = LoadModel(info.path, kVisualOwnCopy);
        if (grid) grid->SetAttr(withFog, 1, kAttrFog);
        area.SetGridFrame(grid);
        ground.area[i] = &area;
    }
}

static void LoadCursor(CPartsCursor& cursor) {
    cursor = {};
    // Maps numbered above kStoryTowns keep the cursor as it was just reset, without models.
    if (MapNo > kStoryTowns) return;
    cursor.pass = kPartsBuilding;
    cursor.corner = LoadModel("gedit/e01/mds/e01a03_0.mds");
    cursor.edge = LoadModel("gedit/e01/mds/e01a04_0.mds");
    cursor.inner = LoadModel("gedit/e01/mds/e01a05_0.mds");
}

static void LoadMotionParts(const EDIT_MAP_INFO& map) {
    for (int i = 0; i < TOWN_WORLD::kMotionParts; i++) {
        const MAP_MOTION_PARTS_INFO& info = map.motion_parts[i];
        CCharacter& parts = TownWorld.MotionParts[i];
        // Done before the file is looked for, so that a slot without a part ends up empty instead
        // of keeping an earlier one.
        parts.Initialize();
        const Bytes file = info.name[0] ? EdLoadFile(info.name) : Bytes();
        if (file.empty()) continue;
        parts.InitializeTexAnime(TownWorld.TexAnimeData);
        // Each part has a texture block of its own, kMotionParts plus its index, so the blocks
        // that follow kMotionParts have to be left to them.
        parts.LoadPackData2(file, "info.cfg", TownWorld.DataBuffer, TownBlock::kMotionParts + i, &TownWorld.DataBuffer,
                            0);
        parts.SetPosition(info.pos);
        parts.SetRotation(info.rot);
    }
}

// Parts that came from the same file share their meshes.
class LoadedParts {
public:
    CMapParts* Find(const char* name) const {
        for (int i = 0; i < count; i++) {
            if (!std::strcmp(entries[i].name, name)) return entries[i].parts;
        }
        return nullptr;
    }
    void Add(const char* name, CMapParts* parts) {
        // Once 64 files are remembered, further ones are left out, and parts that come from those
        // load their own meshes instead of sharing.
        if (count < kEntries) entries[count++] = {name, parts};
    }

private:
    static constexpr int kEntries = 64;
    struct Entry {
        // Not copied: it points into the map description, which has to outlive this table.
        const char* name;
        CMapParts* parts;
    };
    Entry entries[kEntries];
    int count = 0;
};

static const EPARTS_INFO_HEADER* LoadFromScene(ConstBytes scene, CMapParts* parts, const MAP_PARTS_INFO& info,
                                               EDIT_MAP_INFO& map, std::span<EDIT_EFFECT_INFO> effects,
                                               LoadedParts& loaded) {
    const ConstBytes file = SearchPTS(scene, info.model[0]);
    if (file.empty()) return nullptr;
    // The first part from a file finds no source and is remembered after loading. Later ones get
    // it as `source` and aren't added again, so the remembered part has to stay where it is while
    // others are made from it.
    CMapParts* const source = loaded.Find(info.model[0]);
    const EPARTS_INFO_HEADER* const header = LoadPTS(parts, file, info, map, effects, source);
    if (!source && header) loaded.Add(info.model[0], parts);
    PollVBlank();
    return header;
}

// A template, from which all of that kind are built. Its doors, its people and all that happens there go where the kind
// is built.
static const EPARTS_INFO_HEADER* LoadTemplate(CMapParts& parts, int number, int kind, const MAP_PARTS_INFO& info,
                                              ConstBytes scene, LoadedParts& loaded) {
    EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    parts.Initialize();
    parts.catalogue_kind = kind;
    const EPARTS_INFO_HEADER* const header = LoadFromScene(scene, &parts, info, map, map.parts_effect, loaded);
    // Set whether or not the scene had the model. A number below 0 marks a template as unused, and
    // KindOfGround and the drawing pass over such ones.
    parts.number = number;
    parts.tag = info.kind;
    parts.ground_type = info.ground_type;
    parts.lift = info.lift;
    parts.value = info.value;
    parts.info = EditPartsInfo.GetPartsInfo(kind);
    // Ends with the last frame that is there: if only the first two are set, lod_low is the
    // second.
    for (CFrameVu1* const frame : parts.frames) {
        if (frame) parts.lod_low = frame;
    }
    return header;
}

// What a piece of road or river counts as: the first kind of its sort, or else one that nobody builds.
static int KindOfGround(int groundType) {
    // The lowest kind that matches wins, and kPartKinds comes back when there is none. The search
    // reads the finished templates, so LoadKinds has to be through. The limit is tested first to
    // keep the index inside the table.
    int kind = 0;
    while (kind < kPartKinds &&
           (TownWorld.ObjParts[kind].number < 0 || TownWorld.ObjParts[kind].ground_type != groundType)) {
        kind++;
    }
    return kind;
}

static void LoadKinds(ConstBytes scene, LoadedParts& loaded) {
    const EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    for (int kind = 0; kind < kPartKinds; kind++) {
        TownWorld.ObjParts[kind].Initialize();
        // Every kind gets an empty entry first, so that one which the map leaves out has no size.
        EditPartsInfo.Initialize(kind, nullptr, 0, 0);
        if (map.parts[kind].kind == 0) continue;  // the map doesn't speak of it
        const EPARTS_INFO_HEADER* header =
            LoadTemplate(TownWorld.ObjParts[kind], kind, kind, map.parts[kind], scene, loaded);
        // When the scene gives no footprint, one is made from the map description, provided that a
        // width is set there. With neither, the kind is entered as 0 by 0.
        if (!header && map.parts_info[kind].width > 0)
            header = EdInitToEPInfo(map.parts_info[kind], TownWorld.EPartsInfoBuff);
        EditPartsInfo.Initialize(kind, header, header ? header->width : 0, header ? header->height : 0);
    }
}

// The shapes of roads or rivers. They follow one another: a gap ends them.
static void LoadPieces(CMapParts* pieces, std::span<const MAP_PARTS_INFO> list, ConstBytes scene, LoadedParts& loaded) {
    // Stays equal to the index in `list`, because the first gap returns. `pieces` must have as
    // many places as `list` has entries.
    int number = 0;
    for (const MAP_PARTS_INFO& info : list) {
        if (info.ground_type == kGroundPlain) return;
        LoadTemplate(pieces[number], number, KindOfGround(info.ground_type), info, scene, loaded);
        number++;
    }
}

// All four names have to be empty: an object that has only its last model is still an object and
// doesn't end the list.
static bool IsEnd(const MAP_PARTS_INFO& info) {
    return !info.model[0][0] && !info.model[1][0] && !info.model[2][0] && !info.model[3][0];
}

// Ripples lie clear of the mist, but a sea fades into it like the land.
static void PutIntoMist(const MAP_PARTS_INFO& info, CMapParts& object) {
    const auto [part, name] = GetTownRow(MapNo).sea;
    const std::string_view path = info.model[0];
    // Only the file name behind the last slash counts. Without a slash rfind gives npos, and npos
    // + 1 wraps round to 0, so the whole path is compared.
    if (path.substr(path.rfind('/') + 1) != part || !object.water_frame) return;
    CFrameAttr withFog;
    withFog.fog = 1;
    CFrame* const sea = object.water_frame->SearchFrame(name);
    if (sea) sea->SetAttr(withFog, 0, kAttrFog);
}

static void LoadMapObjects(ConstBytes scene, CEditGround& ground) {
    EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    // A table of its own: fixed objects share meshes with one another, but not with the templates.
    LoadedParts loaded;
    for (int i = 0; i < CEditGround::kObjects && !IsEnd(map.map_obj[i]); i++) {
        const MAP_PARTS_INFO& info = map.map_obj[i];
        CMapParts& object = ground.mapObject[i];
        object.Initialize();
        // An object that isn't found still gets its place and number, so that numbers stay equal
        // to the indices in map_obj.
        if (!LoadFromScene(scene, &object, info, map, map.obj_effect, loaded))
            std::printf("not found %s\n", info.model[0]);
        PutIntoMist(info, object);
        object.SetPosition(info.pos);
        object.SetRotation(info.rot);
        object.number = i;
        object.tag = info.kind;
    }
}

static void LoadWater(const EDIT_MAP_INFO& map, CEditGround& ground) {
    for (int i = 0; i < CEditGround::kWaters && map.water_surface[i].grid_x > 0; i++) {
        const MAP_WATER_INFO& info = map.water_surface[i];
        CGroundWater& surface = ground.water[i];
        surface.active = 1;
        // Copies as many bytes as the target holds, so surface.name may not be longer than the 32
        // bytes of info.name.
        std::memcpy(surface.name, info.name, sizeof surface.name);
        surface.part_kind = info.part_kind;
        surface.offset = info.pos;
        std::ranges::copy(info.follow, surface.follow);
        std::ranges::copy(info.shake, surface.shake);
        CWater& water = surface.water;
        // All four corners lie at the height of a; b.y isn't used. With a = (0, 0, 0) and b = (10,
        // 5, 20) they are (0, 0, 0), (10, 0, 0), (0, 0, 20) and (10, 0, 20).
        water.SetVertex({info.a.x, info.a.y, info.a.z, 1}, {info.b.x, info.a.y, info.a.z, 1},
                        {info.a.x, info.a.y, info.b.z, 1}, {info.b.x, info.a.y, info.b.z, 1});
        water.frame.SetPosition(info.pos);
        water.SetSize(info.grid_x, info.grid_z, &TownWorld.DataBuffer);
        water.SetParam(info.wave[0], info.wave[1], info.wave[2], info.wave[3]);
        water.SetColor(static_cast<uint8_t>(info.color[0]), static_cast<uint8_t>(info.color[1]),
                       static_cast<uint8_t>(info.color[2]), 0x80);
    }
}

void LoadGroundData() {
    EDIT_MAP_INFO& map = *TownWorld.EditMapInfo;
    CEditGround& ground = *TownWorld.pEditGround;
    CDataAlloc2& files = TownWorld.EdVillagerBuffer;

    char path[128];
    std::snprintf(path, sizeof path, "%smds.pak", TownWorld.EditDataDir);
    files.Align64();
    int size = 0;
    LoadPackFile(path, files.Rest(), &size);
    // Claimed before the scene is read, which goes behind it in the same buffer.
    files.Alloc(size / kUnitSize + 1);
    wait_now_loading_vsync();

    // Has to come before the loaders, since they write their results straight into the ground.
    ground.Initialize();
    ground.mapNo = MapNo;
    LoadSky(map);
    LoadAreas(map, ground);
    LoadCursor(ground.cursor);
    wait_now_loading_vsync();
    LoadMotionParts(map);
    const ConstBytes scene = LoadMapFile(map.scene, files);

    EditPartsInfo.Initialize(MapNo);
    // One table for kinds, roads and rivers, so that a piece can share the meshes of a kind from
    // the same file.
    LoadedParts loaded;
    LoadKinds(scene, loaded);
    LoadPieces(TownWorld.RoadParts, map.road, scene, loaded);
    LoadPieces(TownWorld.RiverParts, map.river, scene, loaded);
    ground.kinds = {TownWorld.ObjParts, kPartKinds};
    ground.riverPieces = {TownWorld.RiverParts, kRiverPieces};
    ground.roadPieces = {TownWorld.RoadParts, kRoadPieces};
    ground.catalogue = &EditPartsInfo;
    LoadMapObjects(scene, ground);
    LoadWater(map, ground);
    // Drops the model pack and the scene together, so it has to stay behind the last loader that
    // reads from them.
    files.Clear();
}

// --- The hero

void EdLoadMainChara(const char* file, const char* info, CDataAlloc2* arena) {
    if (!arena) {
        arena = &TownWorld.CharaBuffer;
        // Only the hero's own buffer is emptied. In an arena that the caller gives, the data goes
        // behind what is already there.
        arena->Clear();
    }
    const Bytes pack = LoadNeeded(file);
    CMainChara& hero = TownWorld.MainChara;
    hero.Initialize();
    // The steps are wiped before the hero takes the table, so that none of an earlier character's
    // are left in it.
    for (CTexAnimeData& step : TownWorld.CharaTexAnimeData) step.Initialize();
    hero.InitializeTexAnime(TownWorld.CharaTexAnimeData);
    hero.LoadPackData2(pack, info, *arena, TownBlock::kHero, arena, 0);
    hero.SetPosition(0, 0, 0);
}
