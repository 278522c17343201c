// Applies a map definition: lights, parts, markers and people of a floor.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/map_definition.h"
#include "dungeon/map_events.h"
#include "graphics/mds_file.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

constinit FLOOR_LIGHT MainLight;
constinit FLOOR_LIGHT UraLight;
constinit int BtRaviaDoorKey = 0;
constinit float run_speed = 1;
constinit int debugModeFlag = 0;
constinit OBJ_ANIME_SEQ FrameObjAnim[kFrameAnimations];

// The clamp comes before the cast, so 300 becomes 255 and -5 becomes 0 instead of wrapping round.
static uint8_t ToByte(float value) { return static_cast<uint8_t>(std::clamp(ToInt(value), 0, 255)); }

void FLOOR_LIGHT::Apply() const {
    MGSetPLight(directions, colours);
    MGSetAmbient(ambient);
    // The value at the far distance goes in before the one at the near distance: w, then z. FOG
    // 120, 640, 26, 18, 22, 0, 255 is passed as 120, 640, the three colours, 255, 0.
    MGSetFogParm(fog.x, fog.y, ToByte(fogColour.x), ToByte(fogColour.y), ToByte(fogColour.z), fog.w, fog.z);
    MGSetBGColor(background);
}

void StepFloorAnimations() {
    for (OBJ_ANIME_SEQ& sequence : FrameObjAnim) {
        if (sequence.kind != OBJ_ANIME_SEQ::kNone) ObjAnimePlay(&sequence);
    }
}

// Has to run before LoadFloorModels(), which copies the element into hit markers and picks the
// shining bell by it. A draw after that would leave the loaded markers asking for the old element.
void DrawDoorElement() {
    BtRaviaDoorKey = RandomBelow(kElements);
    // The floor counts from 0 and fireBell from 1: floor 4 matches a fireBell of 5.
    if (UserStatus->floor + 1 == ThisDungeon().fireBell)
        BtRaviaDoorKey = 0;  // before the party knows how to change bells
}

namespace {

// Applies lines one at a time and remembers what later lines refer to: the path, the part and
// model numbers, the last model and the last shape. So the order of the lines matters. A loader
// lasts for one LoadFloorModels() call, and its caches with it: models are shared within one
// definition, not between floors.
class FloorModelLoader {
public:
    FloorModelLoader(Bytes pack, CDataAlloc2& arena, CDungeonMap& map) : pack(pack), arena(arena), map(map) {}
    void Apply(const MapLine& line);

private:
    // Models that lines name again are shared.
    struct Cache {
        static constexpr int kModels = 72;
        const char* name;
        // Both halves of a path come from 32-byte arrays: 31 + 31 characters and the final zero
        // make 63, which fits.
        char path[kModels][64] = {};
        CFrame* model[kModels] = {};
        int count = 0;
    };

    // Null once the definition has more parts than the map can hold; the line then leaves the
    // parts alone.
    CDungeonParts* Part() { return Within(partNo, kMostParts) ? &map.parts[partNo] : nullptr; }
    Bytes FindFile(const char* name) const;
    template <typename Load>
    CFrame* FindModel(Cache& cache, const MapLine& line, Load load);
    CFrame* LoadShape(const MapLine& line);

    void Fog(FLOOR_LIGHT& light, const MapLine& line);
    void AddModel(const MapLine& line);
    void AddOneOf(const MapLine& line);
    void AddLight(const MapLine& line, CDungeonParts::Light::Kind kind);
    void AddWater(const MapLine& line);
    void AddFloorModel(const MapLine& line, std::span<CFrame*> models, int& count, bool foggy);
    void Animate(const MapLine& line, const OBJ_ANIME_SEQ& sequence);
    void ShowFrame(CFrame* frame, const MapLine& line);
    void AddMarker(const MapLine& line, bool byHit);
    void AddNpc(const MapLine& line);

    static constexpr int kMostParts = CFloor::kParts - 1;  // the last one ends the list

    Bytes pack;
    CDataAlloc2& arena;
    CDungeonMap& map;
    char pathName[32] = {};
    Cache models{"filePath"};
    Cache shapes{"col"};
    int partNo = 0;
    int modelNo = 0;
    // Animations and kPartShown act on this model. The end of a part doesn't clear it.
    CFrame* model = nullptr;  // of the last PT_BASE
    CFrame* shape = nullptr;  // of the last PT_COLS or PT_CAM
    CFrameAttr attr;
    int animations = 0;
};

}  // namespace

Bytes FloorModelLoader::FindFile(const char* name) const {
    const Bytes file = GetPackFile(pack, name);
    if (file.empty()) std::printf("ERR = %s\n", name);
    return file;
}

// Looks among the paths loaded before, and calls load for a new one only. The same path gives the
// same CFrame, so a frame changed for one part is changed for the others that share it. Failures
// aren't kept: a missing file is looked for, and reported, again whenever it is named.
template <typename Load>
CFrame* FloorModelLoader::FindModel(Cache& cache, const MapLine& line, Load load) {
    char path[sizeof cache.path[0]];
    std::snprintf(path, sizeof path, "%s%s", pathName, line.text);
    for (int i = 0; i < cache.count; i++) {
        if (std::strcmp(cache.path[i], path) == 0) return cache.model[i];
    }
    // Tested after the search, so a full cache still hands out what it holds and refuses new paths
    // only.
    if (cache.count == Cache::kModels) {
        std::printf("%sNumOver = %d\n", cache.name, cache.count);
        return nullptr;
    }
    const Bytes file = FindFile(path);
    CFrame* loaded = file.empty() ? nullptr : load(file);
    if (!loaded) return nullptr;
    std::memcpy(cache.path[cache.count], path, sizeof path);
    cache.model[cache.count++] = loaded;
    return loaded;
}

// Shapes have a cache of their own, because a path loaded as a model and as a shape gives two
// different trees.
CFrame* FloorModelLoader::LoadShape(const MapLine& line) {
    return FindModel(shapes, line, [this](Bytes file) { return LoadCollisionFile(file, arena); });
}

// 12.5 in the text becomes 125. The 1 in w marks a place; light directions have 0 there.
static Vector Times10(float x, float y, float z) { return {10 * x, 10 * y, 10 * z, 1}; }

static Vector Colour(const float* value) { return {value[0], value[1], value[2], 128}; }

// A light number counts from 1.
static void SetLight(FLOOR_LIGHT& light, const MapLine& line) {
    // Three values of direction, three of colour, then the number of the light. Numbers other than
    // 1 to 4 are dropped without a message.
    const float* v = line.value;
    const int no = ToInt(v[6]) - 1;
    if (!Within(no, 4)) return;
    Vector direction{v[0], v[1], v[2], 0};
    sceVu0Normalize(direction, direction);
    const float axis[] = {direction.x, direction.y, direction.z};
    // Directions are stored by axis: row 0 holds the x of all four lights, row 1 the y, row 2 the
    // z, and the light is the column. Colours have one row for each light instead. Light 2 along
    // (0, -1, 0) puts -1 into directions[1].y.
    for (int i = 0; i < 3; i++) reinterpret_cast<float*>(&light.directions[i])[no] = axis[i];
    light.colours[no] = {v[3], v[4], v[5], 0};
}

void FloorModelLoader::Fog(FLOOR_LIGHT& light, const MapLine& line) {
    const float* v = line.value;
    light.fog = {v[0], v[1], v[5], v[6]};
    light.fogColour = Colour(v + 2);
    // Holds for models loaded from here on, whichever of the two lights the line is for. So fog
    // lines belong before the models.
    attr.fog = 1;
}

// Puts a model into the next place of the current part. modelNo and model change only on success,
// so a line that fails leaves both as they were. partId belongs to the part, not to the model: the
// last model added decides it.
void FloorModelLoader::AddModel(const MapLine& line) {
    CDungeonParts* part = Part();
    if (!part) return;
    if (modelNo == CDungeonParts::kModels) {
        std::printf("[%d]parts num over !!\n", partNo);
        return;
    }
    CFrame* found = FindModel(models, line, [this](Bytes file) {
        CFrame* loaded = LoadMDSFile(file, arena);
        if (!loaded) return loaded;
        // Happens at the first load only; a model taken from the cache keeps the fog setting it
        // got then.
        loaded->SetAttr(attr, 1, kAttrFog);
        SetFrameAttr(loaded, 1);
        return loaded;
    });
    if (!found) return;
    const float* v = line.value;
    model = found;
    part->subFrame[modelNo] = found;
    part->partId = static_cast<int16_t>(ToInt(v[0]));
    part->offset[modelNo] = Times10(v[1], v[2], v[3]);
    part->subRot[modelNo] = static_cast<float>(ToInt(v[4]));
    modelNo++;
}

// Where the part's first model is.
void FloorModelLoader::AddOneOf(const MapLine& line) {
    // Adds an alternative to the first model, which therefore has to be there already. After one
    // PT_BASE and two of these lines the part has three models, and oneOf is 2.
    CDungeonParts* part = Part();
    if (!part || modelNo == 0) return;
    // AddModel() overwrites partId with this line's first value, so the part's own is kept and put
    // back.
    const int16_t tile = part->partId;
    const int number = modelNo;
    AddModel(line);
    part->partId = tile;
    // The count hasn't moved, so AddModel() added nothing and there is no new entry to place.
    if (modelNo == number) return;
    part->offset[number] = part->offset[0];
    part->subRot[number] = part->subRot[0];
    part->oneOf++;
}

// The place is stored as the text gives it, without the factor of ten that water and heal zones
// get. Lights beyond kLights are dropped without a message.
void FloorModelLoader::AddLight(const MapLine& line, CDungeonParts::Light::Kind kind) {
    CDungeonParts* part = Part();
    if (!part || part->lightNum == CDungeonParts::kLights) return;
    part->lights[part->lightNum++] = {{line.value[0], line.value[1], line.value[2], 1}, kind};
}

void FloorModelLoader::AddWater(const MapLine& line) {
    CDungeonParts* part = Part();
    if (!part) return;
    const float* v = line.value;
    part->water = 1;
    // A flat rectangle: x runs from v[0] to v[3], z from v[2] to v[5], and y is v[1] throughout;
    // v[4] isn't read. From 0, 1, 0, 8, 1, 6 come (0, 10, 0), (80, 10, 0), (0, 10, 60) and (80,
    // 10, 60).
    part->waterCorner[0] = Times10(v[0], v[1], v[2]);
    part->waterCorner[1] = Times10(v[3], v[1], v[2]);
    part->waterCorner[2] = Times10(v[0], v[1], v[5]);
    part->waterCorner[3] = Times10(v[3], v[1], v[5]);
    part->waterColor = {ToByte(v[6]), ToByte(v[7]), ToByte(v[8]), 128};
    part->waterModel = 0;
}

// For models that belong to the map and not to a part. They bypass the cache, and pathName isn't
// put before their names. count goes on from where the map has it, as nothing here sets it to
// zero; once the list is full, lines are dropped without a message.
void FloorModelLoader::AddFloorModel(const MapLine& line, std::span<CFrame*> list, int& count, bool foggy) {
    if (static_cast<size_t>(count) == list.size()) return;
    const Bytes file = FindFile(line.text);
    CFrame* loaded = file.empty() ? nullptr : LoadMDSFile(file, arena);
    if (!loaded) return;
    if (foggy) loaded->SetAttr(attr, 1, kAttrFog);
    SetFrameAttr(loaded, 1);
    list[static_cast<size_t>(count++)] = loaded;
}

void FloorModelLoader::Animate(const MapLine& line, const OBJ_ANIME_SEQ& sequence) {
    if (!model) return;
    if (animations == kFrameAnimations) {
        std::printf("over frame anim!\n");
        return;
    }
    OBJ_ANIME_SEQ& animation = FrameObjAnim[animations++];
    animation = sequence;
    // Must follow the assignment, which would wipe the name. text has 32 bytes, so the animation's
    // name mustn't become longer than that.
    std::memcpy(animation.name, line.text, sizeof animation.name);
    InitObjAnime(model, &animation);
}

void FloorModelLoader::ShowFrame(CFrame* frame, const MapLine& line) {
    if (frame) {
        // ON and OFF have been read as 1 and 0.
        frame->attr.drawState = line.value[0] != 0 ? kFrameOn : kFrameNoChildren;
    } else {
        std::printf("**** DFLAG:%s NotFound ****\n", line.text);
    }
}

void FloorModelLoader::AddMarker(const MapLine& line, bool byHit) {
    // Markers are frames of the last shape, so their lines have to come after that shape's line.
    CFrame* marker = shape ? shape->SearchFrame(line.text) : nullptr;
    if (!marker) {
        std::printf("*********** not fount null == %s\n", line.text);
        return;
    }
    CDungeonEvent* event = DngEventMan.SearchSlot();
    if (!event) return;
    int values[5];
    // Parts can share a shape, and their markers then point to the same frames; partsId tells them
    // apart.
    for (int i = 0; i < 5; i++) values[i] = ToInt(line.value[i]);
    *event = {.used = 1,
              .rootFrame = shape,
              .markerFrame = marker,
              .radius = line.value[0],
              .partsId = partNo,
              .switchNo = values[1],
              .onInit = values[4]};
    std::memcpy(event->markerName, line.text, sizeof event->markerName);
    // The third and fourth values mean different things in the two kinds of marker line.
    if (byHit) {
        static constexpr int kBellOfThisFloor = -2;
        event->hitOwner = values[2];
        // The bell is settled while loading: if element 3 was drawn, -2 is stored as 3.
        event->hitKind = values[3] == kBellOfThisFloor ? BtRaviaDoorKey : values[3];
    } else {
        event->value1 = values[3];
        event->holdInit = values[2];
    }
}

void FloorModelLoader::AddNpc(const MapLine& line) {
    const Bytes file = FindFile(line.text);
    if (file.empty()) return;
    const float* v = line.value;
    Vector rotation{};
    float* const angles[] = {&rotation.x, &rotation.y, &rotation.z};
    // Degrees become radians: 90 gives about 1.57. The place below isn't multiplied by ten.
    for (int i = 0; i < 3; i++) *angles[i] = AngleLimit(v[4 + i] * kPi / 180);
    map.SetNPC(ToInt(v[0]), file, partNo, {v[1], v[2], v[3], 1}, rotation, ToInt(v[7]), ToInt(v[8]), arena);
}

void FloorModelLoader::Apply(const MapLine& line) {
    const float* v = line.value;
    CDungeonParts* part = Part();
    switch (line.keyword) {
        // Goes before the names of part models and shapes from here on; other files are looked up
        // by their bare names. The copy relies on both arrays having the same size.
        case MapKeyword::kPath: std::memcpy(pathName, line.text, sizeof pathName); break;
        case MapKeyword::kFog: Fog(MainLight, line); break;
        case MapKeyword::kBackFog: Fog(UraLight, line); break;
        case MapKeyword::kAmbient: MainLight.ambient = Colour(v); break;
        case MapKeyword::kBackAmbient: UraLight.ambient = Colour(v); break;
        case MapKeyword::kLight: SetLight(MainLight, line); break;
        case MapKeyword::kBackLight: SetLight(UraLight, line); break;
        case MapKeyword::kBackground:
            MainLight.background = Colour(v);
            // This one is also set at once; the rest of the light waits for FLOOR_LIGHT::Apply().
            MGSetBGColor(MainLight.background);
            break;
        case MapKeyword::kBackBackground: UraLight.background = Colour(v); break;
        case MapKeyword::kRunSpeed: run_speed = v[0]; break;
        case MapKeyword::kViewLevel: map.viewRange = v[0]; break;
        case MapKeyword::kDebugFlag:
            debugModeFlag = ToInt(v[0]);
            std::printf("debug = %d\n", debugModeFlag);
            break;

        case MapKeyword::kPartBegin: modelNo = 0; break;
        case MapKeyword::kPartEnd:
            // The number moves on at the end of a part, not at its beginning. The message comes
            // once, when the first part too many ends; the count goes on and Part() stays null.
            if (partNo++ == kMostParts) std::printf("parts cnt over\n");
            break;
        case MapKeyword::kModel: AddModel(line); break;
        case MapKeyword::kOneOf: AddOneOf(line); break;
        case MapKeyword::kCollision:
            // Assigned even if loading failed: markers that follow are then reported, not searched
            // for in the shape before.
            shape = LoadShape(line);
            if (!shape || !part) break;
            part->colFrame = shape;
            part->colRot = static_cast<int16_t>(ToInt(v[0]));
            break;
        case MapKeyword::kCameraCollision:
            shape = LoadShape(line);
            if (!shape || !part) break;
            part->camFrame = shape;
            break;
        case MapKeyword::kFire: AddLight(line, CDungeonParts::Light::kFire); break;
        case MapKeyword::kLamp: AddLight(line, CDungeonParts::Light::kLamp); break;
        case MapKeyword::kWater: AddWater(line); break;
        case MapKeyword::kHealZone:
            if (part) part->SetHealZone(Times10(v[0], v[1], v[2]), 10 * v[3], 10 * v[4]);
            break;
        case MapKeyword::kMarker: AddMarker(line, false); break;
        case MapKeyword::kHitMarker: AddMarker(line, true); break;
        case MapKeyword::kNpc: AddNpc(line); break;

        case MapKeyword::kGlow:
            // Takes nothing but the frame's name from the line; the range of greys is fixed.
            Animate(line, {.kind = OBJ_ANIME_SEQ::kColor,
                           .pattern = OBJ_ANIME_SEQ::kRandomGrey,
                           .start = {80, 80, 80, 80},
                           .end = {128, 128, 128, 128}});
            break;
        case MapKeyword::kRotation:
            Animate(line, {.kind = OBJ_ANIME_SEQ::kRotation,
                           .pattern = OBJ_ANIME_SEQ::kSteady,
                           .start = {v[0], v[1], v[2], 0},
                           .step = {v[3], v[4], v[5], 0}});
            break;
        case MapKeyword::kScale:
            Animate(line, {.kind = OBJ_ANIME_SEQ::kScale,
                           .pattern = OBJ_ANIME_SEQ::kPingPong,
                           .start = {v[0], v[1], v[2], 0},
                           .end = {v[3], v[4], v[5], 0},
                           .step = {v[6], v[7], v[8], 0}});
            break;
        case MapKeyword::kPartShown:
            // Searches the last model alone, while kShown searches the map, so both have to follow
            // the models they name.
            if (model) ShowFrame(model->SearchFrame(line.text), line);
            break;
        case MapKeyword::kShown: ShowFrame(map.GetFrameSearch(line.text), line); break;

        case MapKeyword::kBackgroundModel: AddFloorModel(line, map.bgModel, map.bgCount, false); break;
        case MapKeyword::kDummyModel: AddFloorModel(line, map.dummyModel, map.dummyModelCount, true); break;
        case MapKeyword::kFieldModel: {
            std::printf("load sarvok %s\n", line.text);
            const Bytes file = FindFile(line.text);
            if (!file.empty()) SarvokMapField.LoadModel(file, arena);
            break;
        }
        case MapKeyword::kFieldCollision: {
            const Bytes file = FindFile(line.text);
            if (!file.empty()) SarvokMapField.LoadCollision(file, arena);
            break;
        }

        // Nothing to do in this step. They are listed in place of a default, so that a compiler
        // can warn of a keyword without a case.
        case MapKeyword::kGroundImage:
        case MapKeyword::kFireImage:
        case MapKeyword::kMiniMapImage:
        case MapKeyword::kGround:
        case MapKeyword::kWaterfall: break;
    }
}

// Doors with bells have one for each element. The one that opens this floor's doors shines.
static void ShowWantedBell(CDungeonMap& map) {
    // The place in this list is the element's number, so the order must stay. Floors without such
    // frames are left as they are.
    static constexpr const char* kShining[] = {"shines0", "shines1", "shines2", "shines3", "shines4"};
    for (int element = 0; element < static_cast<int>(std::size(kShining)); element++) {
        CFrame* bell = map.GetFrameSearch(kShining[element]);
        if (bell) bell->attr.drawState = element == BtRaviaDoorKey ? kFrameOn : kFrameNoChildren;
    }
}

void LoadFloorModels(const MapDefinition& definition, Bytes pack, CDataAlloc2& arena, CDungeonMap& map) {
    // StepFloorAnimations() goes through all slots, and this floor may fill fewer than the last
    // one did.
    for (OBJ_ANIME_SEQ& sequence : FrameObjAnim) sequence = {};
    MainLight = {};
    UraLight = {};
    run_speed = 1;
    FloorModelLoader loader(pack, arena, map);
    for (const MapLine& line : definition.Lines()) loader.Apply(line);
    // Comes after all lines: the bells have to be loaded by now, and this overrides what the lines
    // said about showing them.
    ShowWantedBell(map);
}
