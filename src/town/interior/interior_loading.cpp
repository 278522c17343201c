// Building a house from its files.
//
// All that it loads lies in EdNPCBuffer, behind the pictures, until the hero has left.

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "core/archive.h"
#include "core/commandfile.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "core/parts_table.h"
#include "core/read_queue.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "party/parts_catalogue.h"
#include "town/interior/interior_local.h"
#include "town/map/part_files.h"
#include "town/town_mode.h"
#include "town/town_services.h"
#include "town/town_world.h"

// The result is a view of the slot's own buffer, cut to the size that was read. A house without
// such a file gives an empty view, which is what callers test for.
static Bytes ReadFile(HouseFile which) {
    const BG_READ_SLOT* const file = GetHouseFile(which);
    return file ? file->buffer.first(static_cast<size_t>(file->size)) : Bytes();
}

// --- Pictures

// They stay where they arrived, at the arena's start: it hands that place out now.
static void KeepInPlace(ConstBytes file) {
    CDataAlloc2& arena = TownWorld.EdNPCBuffer;
    const std::byte* const start = arena.Rest().data();
    // Measured from the first free byte, so that a gap before the file is reserved too, then
    // rounded up to whole units. If a unit were 16 bytes, a file ending 100 bytes in would take 7
    // units. Without this, the next Alloc would hand out the memory under the pictures. The file
    // must not begin before the free space, or the difference would wrap.
    const auto end = static_cast<size_t>(file.data() + file.size() - start);
    arena.Alloc(static_cast<int>((end + kUnitSize - 1) / kUnitSize));
}

// Has to run before anything else takes memory from EdNPCBuffer, since KeepInPlace reserves from
// the arena's first free byte.
void LoadInteriorTexture() {
    // Emptied ahead of the early returns, so that a house without pictures or without a cfg
    // doesn't go on with the steps of the house before.
    Interior.TexAnime.Initialize({});
    Bytes pictures = ReadFile(kHousePictures);
    if (pictures.empty()) return;
    KeepInPlace(pictures);

    std::string_view animation;
    // The slot can't be null here: ReadFile gave bytes, and it does so only for a slot that
    // exists.
    const std::string_view name = GetHouseFile(kHousePictures)->name;
    if (!name.ends_with(".img")) {  // a pack of pictures and how they move
        const Bytes pack = pictures;
        PackEntry entry;
        // Both entries are views into the pack, which is why the whole file was reserved above and
        // not just the img.
        pictures = GetPackFileExt(pack, "img", {&entry, 1}) ? entry.data : Bytes();
        if (GetPackFileExt(pack, "cfg", {&entry, 1})) animation = AsText(entry.data);
    }
    const LOADTEXTURE_INFO2 list(pictures, TownBlock::kRoom);
    TexManager.LoadTextureBlockEX(TownBlock::kRoom, {&list, 1});
    if (animation.empty()) return;
    for (CTexAnimeData& step : Interior.TexAnimeData) step.Initialize();
    Interior.TexAnime.Initialize(Interior.TexAnimeData);
    Interior.TexAnime.LoadCFGFile(animation);
}

// --- The description

namespace {

struct Description {
    char folder[384] = "";
    int motionParts = 0;
    int waters = 0;
    int shakes = 0;  // of the first water
};

}  // namespace

// A handler gets nothing but its arguments, so what one command leaves for the next is kept here.
// ReadDescription clears it before each run.
static constinit Description reading;

// Handlers index their arguments without a check. The indices and the member read (real, integer
// or text) must agree with the format string in kCommands.
static void SetAmbient(const CommandArgument* a) { Interior.house.ambient = {a[0].real, a[1].real, a[2].real, 128}; }
static void SetBackground(const CommandArgument* a) { Interior.house.bg_col = {a[0].real, a[1].real, a[2].real, 128}; }
static void SetProjection(const CommandArgument* a) { Interior.house.projection = a[0].real; }

static void SetLight(const CommandArgument* a) {
    // Numbers 1 to 3 in the file become 0 to 2 here; a light outside that range is ignored.
    const int light = FromOne(a[6].integer);
    if (light < 0 || light > 2) return;
    Vector direction;
    sceVu0Normalize(direction, {a[0].real, a[1].real, a[2].real, 0});
    // The first light fills [0][0], [1][0] and [2][0]. Laid out like this, a normal multiplied by
    // the matrix gives one dot product for each light, and light_col then weighs its rows by them.
    for (int axis = 0; axis < 3; axis++) Interior.house.light_dir[axis][light] = direction[axis];
    Interior.house.light_col[light] = {a[3].real, a[4].real, a[5].real, 128};
}

static void SetFolder(const CommandArgument* a) {
    // Must come before the MOTION_PARTS lines that rely on it. Paths are joined to it without a
    // separator, so the text brings its own closing slash: with EditDataDir "d/", the text "h1/"
    // gives "d/in/h1/".
    std::snprintf(reading.folder, sizeof reading.folder, "%sin/%s", TownWorld.EditDataDir, a[0].text);
}

static void AddMotionParts(const CommandArgument* a) {
    if (reading.motionParts == INTERIOR_HOUSE::kMotionParts) return;
    // The place is counted before the file is read. If reading fails, the character there stays as
    // initialised and the next one still gets its own place and texture block.
    const int place = reading.motionParts++;
    CCharacter& character = Interior.motionParts[place];
    char path[640];
    std::snprintf(path, sizeof path, "%s%s", reading.folder, a[0].text);
    int size = 0;
    if (!LoadFile2(path, read_buffer, &size)) return;
    CDataAlloc2& arena = TownWorld.EdNPCBuffer;
    const Bytes pack = read_buffer.first(static_cast<size_t>(size));
    character.LoadPackData2(pack, "info.cfg", arena, TownBlock::kRoomParts + place, &arena, 0);
    character.SetPosition(a[1].real, a[2].real, a[3].real);
    character.SetRotation(a[4].real, a[5].real, a[6].real);
    character.SetScale(a[7].real, a[8].real, a[9].real);
}

// Only the first one is built.
static void AddWater(const CommandArgument* a) {
    // The count rises even when the surface is turned down for its size, so a first one without a
    // size also uses up the only place.
    if (reading.waters++ > 0 || a[1].integer <= 0) return;
    CGroundWater& surface = Interior.water;
    surface.active = 1;
    const float x0 = a[3].real, y = a[4].real, z0 = a[5].real, x1 = a[6].real, z1 = a[8].real;
    // Two opposite corners span a level rectangle, at the height of the first.
    surface.water.SetVertex({x0, y, z0, 1}, {x1, y, z0, 1}, {x0, y, z1, 1}, {x1, y, z1, 1});
    surface.offset = {a[9].real, a[10].real, a[11].real, 1};
    surface.water.frame.SetPosition(surface.offset);
    surface.water.SetSize(a[1].integer, a[2].integer, &TownWorld.EdNPCBuffer);
    surface.water.SetParam(a[12].real, a[13].real, a[14].real, a[15].real);
    const auto colour = [&](int i) { return static_cast<uint8_t>(a[i].integer); };
    surface.water.SetColor(colour(16), colour(17), colour(18), 128);
    for (int axis = 0; axis < 3; axis++) surface.follow[axis] = a[19 + axis].integer;
}

static void AddShake(const CommandArgument* a) {
    // A shake belongs to the surface named before it. Those ahead of the first surface, or after a
    // second one, are dropped, as are those for which the list has no room.
    if (reading.waters != 1 || reading.shakes == static_cast<int>(std::size(Interior.water.shake))) return;
    if (a[2].real == 0 && a[3].real == 0) return;  // it would end the list
    Interior.water.shake[reading.shakes++] = {static_cast<float>(a[0].integer), static_cast<float>(a[1].integer),
                                              a[3].real, a[2].real};
}

static void Nothing(const CommandArgument*) {}

// In the formats, f is read as real, i as integer and s as text. Whoever changes a format has to
// move the indices in its handler too.
static constexpr TAG_PARAM kCommands[] = {
    {"AMBIENT", "fff", SetAmbient},
    {"LIGHT_C", "ffffffi", SetLight},
    {"FOG", "ffiiiff", Nothing},  // rooms are clear
    {"BG_COL", "fff", SetBackground},
    {"PROJECTION", "f", SetProjection},
    {"CD", "s", SetFolder},
    {"MOTION_PARTS", "sfffffffff", AddMotionParts},
    {"WATER_SURFACE", "siifffffffffffffiiiiii", AddWater},
    {"WATER_SHAKE", "iiff", AddShake},
    // What the scene's own points say by now.
    {"PEOPLE", "iffff", Nothing},
    {"OBJ_ANIME", "iisfffffffff", Nothing},
    {"FIRE", "sffff", Nothing},
    {"FLAME", "sffff", Nothing},
    {"BRIGHT", "sffff", Nothing},
    {"DEBUG", "", Nothing},
};

static void ReadDescription() {
    // What it names is read to where it lies.
    const ConstBytes file = ReadFile(kHouseDescription);
    // The added unit covers the remainder of the division and also gives an empty file a place.
    // The copy has to be made before Run, because MOTION_PARTS loads its files while the
    // interpreter is still reading the text.
    const Bytes text(TownWorld.EdNPCBuffer.Alloc(static_cast<int>(file.size() / kUnitSize) + 1), file.size());
    std::ranges::copy(file, text.begin());

    // Done even for an empty description, so that no water or moving part of an earlier house
    // remains.
    reading = {};
    Interior.water = {};
    for (CCharacter& character : Interior.motionParts) character.Initialize();
    CScriptInterpreter interpreter;
    interpreter.SetScript(AsText(text));
    interpreter.SetTAG(kCommands);
    interpreter.Run();
}

// --- Parts

// A room needs no levels of detail, shadows or shades.
static void LoadModels(CMapParts& part, ConstBytes file) {
    // Without a model of level 0 the part gets no collision either.
    PartsImages images = GetPartsImages(file);
    if (images.model[kModelLevel0].empty()) return;
    PartsImages needed;
    for (const PartsModel model : {kModelLevel0, kModelCollision, kModelCameraCollision}) {
        needed.model[model] = images.model[model];
    }
    LoadMapObject(&part, needed, TownWorld.EdNPCBuffer);
}

static void LoadPart(int number, ConstBytes file, const EDITPARTS_INFO* building) {
    INTERIOR_HOUSE& house = Interior.house;
    CMapParts& part = Interior.parts[number];
    part.Initialize();
    part.number = number;
    part.tag = TownBlock::kRoom;
    LoadModels(part, file);
    const EPARTS_INFO_HEADER* const info = LoadPartsInfo(file, TownWorld.EdNPCBuffer);
    // A part without this information keeps its models, but has no place of its own, no points and
    // no events.
    if (!info) return;
    part.SetPosition(info->pos);
    part.SetRotation(info->rot);
    part.func = info->func;
    if (building) EdPartsObjectOnOff(part, *building, TownMode.EdInteriorJumpID + 1);

    const PartsFrames frames = GetPartsFrames(&part);
    for (const EPARTS_FUNC_DATA& point : part.func) {
        InitMapFlag(point);
        EnterPartsEffect(&part, point, house.effect);
        // The result is added to the count, so a point that yields 0 leaves its place to the next.
        // Once all 32 are taken, further points still get their flag and effect.
        if (house.animationCount < INTERIOR_HOUSE::kAnimations) {
            house.animationCount += InitObjAnime(frames.frame, point, &house.animation[house.animationCount]);
        }
    }
    // No links are passed, so no town doors are completed here; exits are found by FindExit
    // instead. All parts share one event list, and each call goes on in the entries still free.
    EdInitEventPoint(&part, {}, part.func, house.event);
}

void LoadInterior() {
    const ConstBytes scene = ReadFile(kHouseScene);
    const EDITPARTS_INFO* const building = EditPartsInfo.GetPartsInfo(TownMode.EdInteriorPartsNo);
    int& count = Interior.house.partsCount;
    // The loop counts in partsCount itself, so it must be 0 at the start, and Parts() covers just
    // what was loaded. The first missing number ends it: with files 0, 1 and 3, two parts are
    // built.
    for (; count < INTERIOR_HOUSE::kParts; count++) {
        const ConstBytes file = SearchPTS(scene, count);
        if (file.empty()) break;
        LoadPart(count, file, building);
    }
    ReadDescription();
}
