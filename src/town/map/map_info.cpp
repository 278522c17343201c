/*
 * Reads a map's description into an EDIT_MAP_INFO, from a numbered file or, where that is absent,
 * from text. LoadEditMapData resets the record and the shared state Map, then ReadNumbers or
 * ReadText finds one command after another and passes it through Execute to its handler. Handlers
 * write straight into the record and leave in Map what later commands refer to, such as the
 * directory, the light slot or the latest part, so the order of commands in a description matters.
 * After the last command, the people of story towns and the sun's directions are written over what
 * was read.
 */
#include "town/map/map_info.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <memory>

#include "core/archive.h"
#include "core/commandfile.h"
#include "core/dataset.h"
#include "core/map_numbers.h"
#include "core/name_tree.h"
#include "core/numbers.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/town_tables.h"
#include "platform/stop.h"
#include "town/map/map_commands.h"

using Arguments = const CommandArgument*;

// What the next command refers to.
struct MapReader {
    // The record belongs to the caller of LoadEditMapData. The spans and pointers below lead into
    // it, so they are good only as long as it lives.
    EDIT_MAP_INFO* info = nullptr;
    const char* command = "";  // that is being read
    // Set by CD and empty until the first one.
    char CurrentDir[64] = {};
    // The slot of the day that AMBIENT, LIGHT_C, FOG and the background colours write to. Without
    // a LIGHT_NO it is the first.
    int light_no = 0;
    // These six counters are at once the number of entries used and the index of the next free
    // one.
    int texture_list = 0;
    int mapobj_list = 0;
    int water_list = 0;
    int people_list = 0;
    int edit_rect_list = 0;
    int motion_parts_list = 0;
    // An animation belongs to the latest of a layer of the sky, a fixed object and a part; events only to the latter
    // two.
    std::span<int16_t> anime;
    std::span<int16_t> event;
    // Set by the commands that go through ReadParts, for the PARTS_INFO and WATER_SURFACE behind
    // them. ROAD and RIVER leave it alone; -1 means no part yet.
    int now_parts_no = -1;
    // Only PEOPLE2 sets it, so the TALK commands go to the latest person made that way, even if a
    // PEOPLE stands between.
    VILLAGER_INFO* now_villinfo = nullptr;
    MAP_WATER_INFO* water_info = nullptr;
    int week_no = 0;
};
static MapReader Map;

// Relies on Execute having set Map.command, so that the message names the right command.
static void LeaveOut(const char* why) { std::printf("%s: %s, left out\n", Map.command, why); }

// False, with a message: there is no such place.
static bool Has(int index, int count) {
    if (!Within(index, count)) LeaveOut("no such number");
    return Within(index, count);
}
// `used` is the index about to be written: with 4 places, 3 still fits and 4 is refused.
static bool HasRoom(int used, int count) {
    if (used >= count) LeaveOut("too many");
    return used < count;
}

template <size_t N>
static void CopyText(char (&to)[N], const char* text) {
    // copy() writes no end mark but returns how many characters it took, at most N - 1, so there
    // is room for the zero. Longer text is cut without a message.
    to[std::string_view(text).copy(to, N - 1)] = 0;
}
template <size_t N>
static void CopyPath(char (&to)[N], const char* name) {
    if (std::snprintf(to, N, "%s%s", Map.CurrentDir, name) >= static_cast<int>(N)) LeaveOut("too long a name");
}
template <size_t N>
static void CopyPathIfAny(char (&to)[N], const char* name) {
    // An empty name must stay empty: through CopyPath it would become the bare directory and look
    // like a file.
    to[0] = 0;
    if (*name) CopyPath(to, name);
}

// Takes three arguments in a row, so the caller's offset must match the signature. Here places get
// a w of 1 and the colours of a time slot 128.
static Vector Floats(Arguments a, float w) { return {a[0].real, a[1].real, a[2].real, w}; }
// Used for fixed objects, where 90 becomes about 1.571. Motion parts and doors keep their angles
// as written.
static Vector Radians(Arguments a) {
    constexpr float kDegree = kPi / 180;
    return {a[0].real * kDegree, a[1].real * kDegree, a[2].real * kDegree, 0};
}

static void Link(std::span<int16_t> links, int number) {
    // A slot of 0 or below counts as free, so 0 can't serve as a linked number. When no slot is
    // free, the number is dropped without a message.
    const auto free = std::ranges::find_if(links, [](int16_t link) { return link <= 0; });
    if (free != links.end()) *free = static_cast<int16_t>(number);
}

// --- Light and air

static void CommandSCN(Arguments a) { CopyText(Map.info->scene, a[0].text); }
// Clamped, not refused: a number past the last slot selects the last one, so the light commands
// behind it have a valid slot to write to.
static void CommandLIGHT_NO(Arguments a) { Map.light_no = std::clamp(FromOne(a[0].integer), 0, kDaySlots - 1); }
static void CommandAMBIENT(Arguments a) { Map.info->ambient[Map.light_no] = Floats(a, 128); }
static void CommandBG_COL(Arguments a) { Map.info->bg_col[Map.light_no] = Floats(a, 128); }
static void CommandBG_COL2(Arguments a) { Map.info->bg_col2[Map.light_no] = Floats(a, 128); }

static void CommandLIGHT_C(Arguments a) {
    const int light = FromOne(a[6].integer);
    if (!Has(light, 4)) return;
    Vector direction = Floats(a, 0);
    sceVu0Normalize(direction, direction);
    // The directions lie across the matrix: a row holds one axis of all four lights, and this
    // light fills one column. Its colour, in contrast, is a vector of its own. For the first
    // light, SetSun later replaces x, y and z unless TIME_STOP was given.
    for (int axis = 0; axis < 4; axis++) Map.info->light_dir[Map.light_no][axis][light] = direction[axis];
    Map.info->light_col[Map.light_no][light] = Floats(a + 3, 128);
}

static void CommandFOG(Arguments a) {
    // In the arguments the value at the far end comes before the one at the near end. The colour
    // parts keep their low eight bits, so 255 is the highest useful number and 256 would become 0.
    Map.info->fog[Map.light_no] = {.nearDepth = a[0].real,
                                   .farDepth = a[1].real,
                                   .r = static_cast<uint8_t>(a[2].integer),
                                   .g = static_cast<uint8_t>(a[3].integer),
                                   .b = static_cast<uint8_t>(a[4].integer),
                                   .valueAtFar = a[5].real,
                                   .valueAtNear = a[6].real};
}

static void CommandDOF(Arguments a) {
    // The arguments stand in another order than the fields: the level is third, ahead of the two
    // numbers of the range.
    Map.info->dof = {.time_on = ConvertTime(a[0].real),
                     .time_off = ConvertTime(a[1].real),
                     .range = {a[3].real, a[4].real},
                     .level = a[2].integer,
                     .value_a = a[5].integer,
                     .value_b = a[6].integer};
}

static void CommandSHADOW_LEVEL(Arguments a) {
    Map.info->shadow = {.dist_near = a[1].real,
                        .dist_far = a[2].real,
                        .level = a[0].integer,
                        .strength_near = a[3].integer,
                        .strength_far = a[4].integer};
}

static void CommandCHARA_AMBIENT(Arguments a) {
    if (Has(FromOne(a[0].integer), 4)) Map.info->chara_ambient[FromOne(a[0].integer)] = Floats(a + 1, 0);
}
static void CommandWIND(Arguments a) { Map.info->wind = Floats(a, a[3].real); }
// Looked at after the last command, so it works from any place in the description. It keeps the
// directions given by LIGHT_C from being replaced.
static void CommandTIME_STOP(Arguments) { Map.info->time_stop = 1; }

// --- Textures

static void CommandIMGSub(int block, int param, const char* name) {
    constexpr int kLast = EDIT_MAP_INFO::kTextures - 1;  // behind it comes the end of the list
    if (!HasRoom(Map.texture_list, kLast)) return;
    MAP_TEXTURE_INFO& texture = Map.info->texture[Map.texture_list++];
    CopyPath(texture.path, name);
    texture.block = block;
    texture.param = param;
}
// Replaces the directory rather than adding to it. Names are joined to it as they are, so the text
// must bring its own slash at the end.
static void CommandCD(Arguments a) { CopyText(Map.CurrentDir, a[0].text); }
static void CommandGRD_IMG(Arguments a) { CommandIMGSub(TownBlock::kGround, a[1].integer, a[0].text); }
static void CommandBLD_IMG(Arguments a) { CommandIMGSub(TownBlock::kBuildings, a[1].integer, a[0].text); }
static void CommandSKY_IMG(Arguments a) {
    // The four numbers count from 1 and their blocks lie next to each other: number 3 goes to kSky
    // + 2.
    if (Has(FromOne(a[0].integer), 4)) CommandIMGSub(TownBlock::kSky + a[0].integer - 1, a[2].integer, a[1].text);
}
static void CommandSUN_IMG(Arguments a) { CommandIMGSub(TownBlock::kSun, a[1].integer, a[0].text); }
static void CommandWATER_IMG(Arguments a) { CommandIMGSub(TownBlock::kWater, a[1].integer, a[0].text); }
static void CommandFIRE_IMG(Arguments a) { CommandIMGSub(TownBlock::kEffects, a[1].integer, a[0].text); }
static void CommandFLER_IMG(Arguments a) { CommandIMGSub(TownBlock::kFlare, a[1].integer, a[0].text); }
static void CommandIMG(Arguments a) { CommandIMGSub(a[2].integer, a[2].integer, a[1].text); }

// --- Sky

static void ReadFrame(MAP_FRAME_INFO& frame, const char* path) {
    CopyPath(frame.path, path);
    Map.anime = frame.anime;
    // A layer of the sky carries no events. With the span empty, a MAPJUMP that follows is refused
    // instead of being linked to the object named before.
    Map.event = {};
}
static void CommandSKY(Arguments a) {
    if (Has(FromOne(a[0].integer), 5)) ReadFrame(Map.info->sky[FromOne(a[0].integer)], a[1].text);
}
static void CommandSUN(Arguments a) {
    if (Has(FromOne(a[0].integer), 4)) ReadFrame(Map.info->sun[FromOne(a[0].integer)], a[1].text);
}
static void CommandSKY_FOLLOW(Arguments a) {
    for (int axis = 0; axis < 3; axis++) Map.info->sky_follow[axis] = a[axis].integer;
}

// --- What stands on the map

static void Select(MAP_PARTS_INFO& parts) {
    // From here on OBJ_ANIME, MAPJUMP and ENTRANCE link to this entry, until another is selected
    // or a layer of the sky is read.
    Map.anime = parts.anime;
    Map.event = parts.event;
}

static void ReadObject(Arguments a, int kind) {
    // The last entry is never filled, so an untouched one remains at the end of the list, as with
    // the textures.
    constexpr int kLast = EDIT_MAP_INFO::kObjects - 1;
    if (!HasRoom(Map.mapobj_list, kLast)) return;
    MAP_PARTS_INFO& object = Map.info->map_obj[Map.mapobj_list++];
    // An argument's place is the model's index, so a model that is absent needs an empty text to
    // hold its place.
    for (int i = 0; i < 8; i++) CopyPathIfAny(object.model[i], a[i].text);
    object.kind = kind;
    object.pos = Floats(a + 8, 1);
    object.rot = Radians(a + 11);
    Select(object);
}
static void CommandGROUND(Arguments a) { ReadObject(a, kPartsGround); }
static void CommandBUILD(Arguments a) { ReadObject(a, kPartsBuilding); }
static void CommandWATER(Arguments a) { ReadObject(a, kPartsWater); }

// Doesn't go through Select, so an OBJ_ANIME behind it still belongs to whatever was selected
// before.
static void CommandMOTION_PARTS(Arguments a) {
    if (!HasRoom(Map.motion_parts_list, 4)) return;
    MAP_MOTION_PARTS_INFO& parts = Map.info->motion_parts[Map.motion_parts_list++];
    CopyText(parts.name, a[0].text);
    parts.pos = Floats(a + 1, 1);
    parts.rot = Floats(a + 4, 0);
}

static void CommandWATER_SURFACE(Arguments a) {
    if (!HasRoom(Map.water_list, EDIT_MAP_INFO::kWaters)) return;
    MAP_WATER_INFO& water = Map.info->water_surface[Map.water_list++];
    CopyText(water.name, a[0].text);
    water.grid_x = a[1].integer;
    water.grid_z = a[2].integer;
    // The water goes with the part read last, or gets -1 if there was none. Water that belongs to
    // no part must therefore stand ahead of the first part command.
    water.part_kind = Map.now_parts_no;
    water.a = Floats(a + 3, 1);
    water.b = Floats(a + 6, 1);
    water.pos = Floats(a + 9, 1);
    for (int i = 0; i < 4; i++) water.wave[i] = a[12 + i].real;
    for (int i = 0; i < 3; i++) water.color[i] = a[16 + i].integer;
    for (int i = 0; i < 3; i++) water.follow[i] = a[19 + i].integer;
    Map.water_info = &water;
}

static void CommandWATER_SHAKE(Arguments a) {
    if (!Map.water_info) return LeaveOut("no water before it");
    for (Vector& shake : Map.water_info->shake) {
        // A shake whose z and w are both 0 counts as a free slot, so one given with two zeros
        // there is written over by the next.
        if (shake.z != 0 || shake.w != 0) continue;
        // The last two arguments change places: 3 4 0.5 2 is stored as {3, 4, 2, 0.5}.
        shake = {static_cast<float>(a[0].integer), static_cast<float>(a[1].integer), a[3].real, a[2].real};
        return;
    }
    LeaveOut("too many");
}

// --- Where it can be built

static void CommandEDITAREA(Arguments a) {
    // Areas count from 0, unlike lights and layers of the sky, so the number is used as it is.
    if (!Has(a[0].integer, EDIT_MAP_INFO::kAreas)) return;
    constexpr int kMaxSide = 16;
    MAP_AREA_INFO& area = Map.info->edit_area[a[0].integer];
    CopyPathIfAny(area.path, a[1].text);
    // Too large an area is cut, not refused: 20 by 12 becomes 16 by 12 with a message, and the
    // rest of the command still applies.
    area.width = std::clamp(a[2].integer, 0, kMaxSide);
    area.height = std::clamp(a[3].integer, 0, kMaxSide);
    if (area.width != a[2].integer || area.height != a[3].integer)
        std::printf("EDITAREA: an area has up to %d x %d cells\n", kMaxSide, kMaxSide);
    area.unit = a[4].real;
    area.unit_alt = a[5].real;
    area.pos = Floats(a + 6, 1);
}

static void CommandEDITAREA_RECT(Arguments a) {
    if (!HasRoom(Map.edit_rect_list, static_cast<int>(std::size(Map.info->edit_rect)))) return;
    EDIT_MAP_INFO::Rect& rect = Map.info->edit_rect[Map.edit_rect_list++];
    for (int axis = 0; axis < 3; axis++) {
        // The two corners may come in any order, as each axis is sorted by itself: x of -20 and 50
        // gives a max of 50 and a min of -20.
        rect.max[axis] = std::max(a[axis].real, a[axis + 3].real);
        rect.min[axis] = std::min(a[axis].real, a[axis + 3].real);
    }
}

// --- What it can be built of

// A part file has all models of the part; its name goes without "pts". Else the models are files beside each other.
static void GenMdsName(MAP_PARTS_INFO* parts, const char* name) {
    if (std::string_view(name).ends_with("pts")) {
        CopyText(parts->model[0], name);
        // Everything from the first dot of the path on is cut, so directories must have no dot in
        // their names. "map/a.pts" leaves "map/a".
        if (char* const dot = std::strchr(parts->model[0], '.')) *dot = 0;
        return;
    }
    static constexpr const char* kEndings[] = {"0.mds", "1.mds", "2.mds", "m.mds", "s.mds", "a.mds", "k.mds"};
    // The place in kEndings is the model's index, so its order must follow the model numbers. The
    // name "map/a" gives "map/a0.mds" for model 0 and "map/am.mds" for model 3.
    for (size_t i = 0; i < std::size(kEndings); i++)
        std::snprintf(parts->model[i], sizeof parts->model[i], "%s%s", name, kEndings[i]);
    // The water model has an argument of its own, which ReadWaterParts and CommandRIVER write
    // after this.
    parts->model[kModelWater][0] = 0;
}

static void ReadPiece(MAP_PARTS_INFO& parts, Arguments a, int kind, int groundType) {
    char name[sizeof parts.model[0]];
    CopyPathIfAny(name, a[1].text);
    // An empty name must not reach GenMdsName, which would make file names of the endings alone.
    if (*name) {
        GenMdsName(&parts, name);
    } else {
        parts.model[0][0] = 0;
    }
    parts.value = a[2].integer;
    parts.lift = a[3].real;
    parts.kind = kind;
    parts.ground_type = groundType;
    Select(parts);
}

// Null for a number out of range, which Has has then reported, so a caller that goes on with the
// part must check.
static MAP_PARTS_INFO* ReadParts(Arguments a, int kind, int groundType) {
    if (!Has(a[0].integer, kPartKinds)) return nullptr;
    Map.now_parts_no = a[0].integer;
    MAP_PARTS_INFO& parts = Map.info->parts[Map.now_parts_no];
    ReadPiece(parts, a, kind, groundType);
    return &parts;
}
static void ReadWaterParts(Arguments a, int groundType) {
    MAP_PARTS_INFO* const parts = ReadParts(a, kPartsGround, groundType);
    // ReadParts has to run first, since GenMdsName may empty the water model. A part without a
    // name of its own gets no water either.
    if (parts && *a[1].text) CopyPath(parts->model[kModelWater], a[4].text);
}
static void CommandBLD_PARTS(Arguments a) { ReadParts(a, kPartsBuilding, kGroundPlain); }
static void CommandGRD_PARTS(Arguments a) { ReadParts(a, kPartsGround, kGroundPlain); }
static void CommandROAD_PARTS(Arguments a) { ReadParts(a, kPartsGround, kGroundRoad); }
static void CommandRIVER_PARTS(Arguments a) { ReadParts(a, kPartsGround, kGroundRiver); }
static void CommandBRIDGE_PARTS(Arguments a) { ReadParts(a, kPartsGround, kGroundBridge); }
static void CommandLAKE_PARTS(Arguments a) { ReadWaterParts(a, kGroundLake); }
static void CommandON_RIVER_PARTS(Arguments a) { ReadWaterParts(a, kGroundOnRiver); }

static void CommandROAD(Arguments a) {
    // Road pieces have their own table and don't become the current part, so a PARTS_INFO can't
    // describe them.
    if (Has(a[0].integer, kRoadPieces)) ReadPiece(Map.info->road[a[0].integer], a, kPartsGround, kGroundRoad);
}
static void CommandRIVER(Arguments a) {
    const int piece = a[0].integer;
    if (!Has(piece, kRiverPieces)) return;
    MAP_PARTS_INFO& parts = Map.info->river[piece];
    ReadPiece(parts, a, piece == kRiverWater ? kPartsWater : kPartsGround,
              piece == kRiverBridge ? kGroundBridge : kGroundRiver);
    // Pieces behind kRiverWater ignore the fifth argument. This must follow ReadPiece, which may
    // empty the water model.
    if (piece <= kRiverWater) CopyPathIfAny(parts.model[kModelWater], a[4].text);
}

static void CommandPARTS_INFO(Arguments a) {
    if (Map.now_parts_no < 0) return LeaveOut("no part before it");
    const int w = a[0].integer;
    const int h = a[1].integer;
    constexpr int kMaxSide = 16;
    // Both sides are held to 16 before they are multiplied, so the product can't overflow.
    if (w < 1 || h < 1 || w > kMaxSide || h > kMaxSide || w * h > INIT_PARTSINFO::kCells) return LeaveOut("too large");
    INIT_PARTSINFO& part = Map.info->parts_info[Map.now_parts_no];
    // Resets the whole entry, so cells that a short text doesn't reach have their default and
    // nothing of an earlier PARTS_INFO stays.
    part = {.width = w, .height = h, .value = a[3].integer};
    int cell = 0;
    // Characters that are no code use up no cell, so codes can be spaced out: for 2 by 2 cells,
    // "01 xd" gives 0, 1, occupied, dug. Codes beyond the last cell are ignored.
    for (const char* code = a[2].text; *code && cell < w * h; code++) {
        if (*code >= '0' && *code <= '9') part.cells[cell++] = static_cast<int16_t>(*code - '0');
        if (*code == 'x') part.cells[cell++] = kCellOccupied;
        if (*code == 'd') part.cells[cell++] = kCellDug;
    }
    for (int i = 0; i < kPartsElements; i++) {
        // Pairs of value and name begin at argument 4: element 0 has 4 and 5, element 5 has 14 and
        // 15.
        part.elem_value[i] = a[4 + 2 * i].integer;
        CopyText(part.elem_name[i], a[5 + 2 * i].text);
    }
}

// --- What belongs to the thing named last

static void CommandOBJ_ANIME(Arguments a) {
    EDIT_MAP_INFO& info = *Map.info;
    if (info.objanime_num >= EDIT_MAP_INFO::kAnimations) {
        std::printf("obj_anime over!!!\n");
        return;
    }
    if (Map.anime.empty()) return LeaveOut("nothing before it");
    if (!Has(a[0].integer, OBJ_ANIME_SEQ::kColor + 1)) return;
    OBJ_ANIME_SEQ& sequence = info.obj_anime[info.objanime_num];
    // The arguments come as start, step, end, so the end is read from 9 and the step from 6.
    sequence = {.kind = a[0].integer,
                .pattern = a[1].integer,
                .start = Floats(a + 3, 0),
                .end = Floats(a + 9, 0),
                .step = Floats(a + 6, 0)};
    CopyText(sequence.name, a[2].text);
    // The number is used up only here, after the checks, so a refused animation leaves no gap.
    Link(Map.anime, info.objanime_num++);
}

static bool HasRoomForEvent() {
    const bool hasRoom = Map.info->event_num < EDIT_MAP_INFO::kEvents;
    if (!hasRoom) std::printf("event over!!!\n");
    return hasRoom;
}

static void CommandMAPJUMP(Arguments a) {
    EDIT_MAP_INFO& info = *Map.info;
    if (!HasRoomForEvent()) return;
    if (Map.event.empty()) return LeaveOut("nothing before it");
    ED_EVENT_POINT& point = info.event[info.event_num];
    // The size of 10 holds until an ENTRANCE replaces it. `use` stays 0, as the door isn't
    // complete yet.
    point = {.kind = ED_EVENT_POINT::kMapJump, .id = a[0].integer, .size = {10, 10, 10, 0}};
    CopyText(point.name, a[1].text);
    Link(Map.event, info.event_num++);
}

// More of the door before it.
static void CommandENTRANCE(Arguments a) {
    EDIT_MAP_INFO& info = *Map.info;
    if (!HasRoomForEvent()) return;
    // A link of 0 counts as none, so doors are numbered from 1 and a count of 1 means that there
    // is no door yet.
    if (Map.event.empty() || info.event_num <= 1) return LeaveOut("no door before it");
    ED_EVENT_POINT& point = info.event[info.event_num - 1];
    // Setting this bit makes a capital ASCII letter small, so L and l are the same. The letter l
    // gives -1, r gives 1, and other texts 0.
    const char side = a[0].text[0] | 0x20;
    point.param[ED_EVENT_POINT::kDoorOpening] = side == 'l' ? -1 : side == 'r' ? 1 : 0;
    point.pos = Floats(a + 1, 1);
    point.rot = Floats(a + 4, 0);
    point.size = Floats(a + 7, 0);
    Link(Map.event, info.event_num - 1);
}

// These belong to part files now.
static void CommandFIRE(Arguments) {}
// Handlers that do nothing still have to exist: the command list names them, and descriptions that
// contain these commands must be read past them.
static void CommandFLAME(Arguments) {}
static void CommandBRIGHT(Arguments) {}
static void CommandOBJECT_TIMER(Arguments) {}

// --- People

static VILLAGER_INFO* NextVillager(const char* name) {
    if (!HasRoom(Map.people_list, EDIT_MAP_INFO::kVillagers)) return nullptr;
    VILLAGER_INFO& villager = Map.info->villager[Map.people_list];
    // Resets the entry and makes its place in the list its index. The reference was taken before
    // the counter moves here.
    villager = {.index = Map.people_list++};
    CopyText(villager.name, name);
    return &villager;
}

static void CommandPEOPLE(Arguments a) {
    VILLAGER_INFO* const villager = NextVillager(a[0].text);
    if (!villager) return;
    // In story towns SetPeople replaces both homes, as well as the name; the fields from `extra`
    // on stay as given here.
    villager->home = a[1].integer;
    villager->home_elem = a[2].integer;
    villager->extra = a[3].integer;
    villager->move = a[4].integer;
    villager->speed = a[5].real;
    villager->pos = Floats(a + 6, 1);
    villager->rot = {0, a[9].real, 0, 0};
}

static void CommandPEOPLE2(Arguments a) {
    VILLAGER_INFO* const villager = NextVillager(a[0].text);
    if (!villager) return;
    villager->home_elem = -1;
    villager->extra = a[1].integer;
    villager->move = a[2].integer;
    villager->speed = a[3].real;
    // Stays -1 unless a TALK_EVENT follows.
    villager->talk_event[0] = -1;
    Map.now_villinfo = villager;
}

static void CommandTALK_EVENT(Arguments a) {
    if (!Map.now_villinfo) return LeaveOut("nobody before it");
    Map.now_villinfo->talk_event[0] = a[0].integer;
    Map.now_villinfo->talk_event[1] = a[1].integer;
}
static void CommandTALK_ROT(Arguments a) {
    if (!Map.now_villinfo) return LeaveOut("nobody before it");
    Map.now_villinfo->talk_rot = a[0].integer;
}
static void CommandTALK_DIR(Arguments a) {
    if (!Map.now_villinfo) return LeaveOut("nobody before it");
    Map.now_villinfo->talk_dir = a[0].integer;
}

static int Person(const CommandArgument& number) {
    // Negative numbers pass as they are. One that is too high becomes -1, the value that also
    // fills unused places in the time table.
    if (number.integer < EDIT_MAP_INFO::kVillagers) return number.integer;
    LeaveOut("nobody has such a number");
    return -1;
}

// A number outside 0 to 6 selects table 0 instead of being refused, so the rows behind it have
// somewhere to go.
static void CommandTIME_TABLE_NO(Arguments a) { Map.week_no = Within(a[0].integer, 7) ? a[0].integer : 0; }
static void CommandTIME_TABLE(Arguments a) {
    if (!Has(a[0].integer, 12)) return;
    auto& row = Map.info->time_table[Map.week_no][a[0].integer];
    // Clears the whole row first, so that places beyond the six given ones would hold -1.
    std::ranges::fill(row, -1);
    for (int i = 0; i < 6; i++) row[i] = Person(a[1 + i]);
}
static void CommandPEOPLE_LIST(Arguments a) {
    for (int i = 0; i < 15; i++) Map.info->people_list[i] = Person(a[i]);
}

// --- Sound

static void CommandBGM_NO(Arguments a) { Map.info->bgm_no = a[0].integer; }
static void CommandSOUND_SET(Arguments a) {
    // A negative number also sets se_ambient_off, at the end of LoadEditMapData.
    Map.info->sound_set = a[0].integer;
    std::printf("sound set = %d\n", a[0].integer);
}
static void CommandSE_AMBIENT_OFF(Arguments) { Map.info->se_ambient_off = 1; }

static int ReverbType(const char* name) {
    // The place in this table is the number that is stored, HALL being 5, so the order must stay.
    static constexpr const char* kTypes[] = {"OFF",   "ROOM", "STUDIO_A", "STUDIO_B", "STUDIO_C", "HALL",
                                             "SPACE", "ECHO", "DELAY",    "PIPE",     "MAX"};
    const auto type = std::ranges::find_if(kTypes, [&](const char* known) { return SameName(known, name); });
    // An unknown name becomes 0, the same as OFF.
    return type == std::end(kTypes) ? 0 : static_cast<int>(type - kTypes);
}
static void CommandREVERBE(Arguments a) {
    for (int i = 0; i < 2; i++) {
        Map.info->reverb_type[i] = ReverbType(a[2 * i].text);
        Map.info->reverb_depth[i] = a[2 * i + 1].integer;
        std::printf("rev%d = %s %d\n", i, a[2 * i].text, a[2 * i + 1].integer);
    }
}

// --- Reading

static constexpr TAG_PARAM kCommands[] = {
#define MAP_COMMAND(name, signature) {#name, signature, Command##name},
    MAP_COMMANDS(MAP_COMMAND)
#undef MAP_COMMAND
};

static void Execute(const TAG_PARAM& command, Arguments arguments) {
    Map.command = command.keyword;
    command.handler(arguments);
}

// False: the arguments aren't what the command takes.
static bool ReadArguments(const Reader& file, size_t& at, const char* signature, std::span<CommandArgument> arguments) {
    enum Type { kString = 0, kInteger = 1, kFloat = 2 };
    for (size_t i = 0;; i++) {
        // An argument is a word with its type, then its value. A negative type ends the list.
        if (!file.Has(at, 4)) return false;
        const int type = file.S32(at);
        at += 4;
        // The list may end only where the signature does, so too few arguments count as damage.
        if (type < 0) return signature[i] == 0;
        if (i == arguments.size() || type > kFloat) return false;
        // The array is used again for every command. Clearing it also ends the text below, which
        // is copied without its zero.
        arguments[i] = {};
        if (type == kString) {
            const std::string_view text = file.Text(at, file.Size());
            text.copy(arguments[i].text, sizeof arguments[i].text - 1);
            // A text takes its length and a zero, rounded up to four bytes: 3 characters take 4
            // bytes, 4 take 8. The whole text is passed over even if the copy was cut.
            at += (text.size() + 4) & ~size_t{3};
        } else {
            // The same four bytes are stored both ways, and the handler reads the one that its
            // signature names.
            arguments[i].integer = file.S32(at);
            arguments[i].real = file.F32(at);
            at += 4;
        }
        // An extra argument is refused here, so `i` never runs past the signature's final zero.
        if (signature[i] == 0 || signature[i] != "sif"[type]) return false;
    }
}

static void ReadNumbers(ConstBytes contents) {
    const Reader file(contents);
    static CommandArgument arguments[kMaxCommandArguments];
    for (size_t at = 0; file.Has(at, 4);) {
        const int number = file.S32(at);
        at += 4;
        // A negative number is the regular end. A file that has no further four bytes ends the
        // loop as quietly.
        if (number < 0) return;
        // After a bad command the start of the next can't be known, so reading stops. What was
        // executed before stays in the record.
        if (!Within(number, static_cast<int>(std::size(kCommands))) ||
            !ReadArguments(file, at, kCommands[number].signature, arguments)) {
            std::printf("map description damaged at %zu, the rest is left out\n", at);
            return;
        }
        Execute(kCommands[number], arguments);
    }
}

static void ReadText(ConstBytes contents) {
    // Text descriptions get one function: test(n) is true for any n but 0.
    static constexpr SPI_FUNC_PARAM kFunctions[] = {{"test", "i", [](Arguments a) { return a[0].integer != 0; }}};
    static CScriptInterpreter text;
    text.SetScript(AsText(contents));
    text.SetTAG(kCommands);
    text.SetFunction(kFunctions);
    // GetNextTAG gives a place in kCommands, so text reaches the same handlers as numbers do.
    // Below 0, no command is left.
    for (int command; (command = text.GetNextTAG()) >= 0;)
        Execute(kCommands[static_cast<size_t>(command)], text.Arguments());
}

// The sun's way, where the clock runs.
static void SetSun(EDIT_MAP_INFO& info) {
    static constexpr float kSun[kDaySlots][3] = {{0.47f, 0.79f, 0.46f}, {0.0f, 0.89f, 0.46f},   {-0.47f, 0.79f, 0.41f},
                                                 {-0.83f, 0.5f, 0.25f}, {-0.996f, 0.5f, 0.02f}, {-0.9f, 0.5f, 0.02f},
                                                 {0.55f, 0.5f, 0.38f},  {0.0f, 0.5f, 0.46f},    {-0.55f, 0.5f, 0.38f},
                                                 {0.9f, 0.5f, 0.02f},   {0.996f, 0.5f, 0.02f},  {0.83f, 0.5f, 0.25f}};
    for (int slot = 0; slot < kDaySlots; slot++) {
        // Replaces only x, y and z of the first light; the other lights and the colours stay as
        // LIGHT_C set them.
        for (int axis = 0; axis < 3; axis++) info.light_dir[slot][axis][0] = kSun[slot][axis];
    }
}

// Must run after the commands, since NextVillager resets entries. Movement, speed and place stay
// as the description gave them.
static void SetPeople(EDIT_MAP_INFO& info, int town) {
    for (int i = 0; i < EDIT_MAP_INFO::kVillagers; i++) {
        const TOWN_PERSON& person = GetEditCharaData(town, i);
        VILLAGER_INFO& villager = info.villager[i];
        CopyText(villager.name, person.name);
        villager.index = i;
        villager.home = person.home;
        villager.home_elem = person.homeElement;
        villager.hide_before_event = person.hideBeforeEvent;
    }
}

int LoadEditMapData(EDIT_MAP_INFO* info, const char* path, int town) {
    char name[128];
    CopyText(name, path);
    int size = 0;
    // The file may be absent. Only then is the text of the same name tried.
    const bool isText = !LoadFile2(name, read_buffer, &size, kFileOptional);
    if (isText) {
        // Replaces the name from its first dot on: "town.cfb" becomes "town.cfg". The 5 covers
        // four characters and the zero.
        if (char* const dot = std::strchr(name, '.')) std::snprintf(dot, 5, ".cfg");
        LoadFile(name, read_buffer, &size);
    }
    // Starts the record afresh in the caller's memory. This has to come before the commands, which
    // use the counts in it as indexes.
    std::construct_at(info);
    // Drops the counters, spans and pointers left by the load before.
    Map = MapReader();
    Map.info = info;
    // This is a view of read_buffer, so nothing may load another file there until the reading is
    // done.
    const ConstBytes contents = read_buffer.first(static_cast<size_t>(size));
    // A path that names the .cfg itself loads at the first try but is text all the same.
    if (isText || std::strstr(name, ".cfg")) {
        ReadText(contents);
    } else {
        ReadNumbers(contents);
    }
    // Any other town number keeps the people of its description.
    if (Within(town, kStoryTowns)) SetPeople(*info, town);
    if (!info->time_stop) SetSun(*info);
    if (info->sound_set < 0) info->se_ambient_off = 1;
    // The result is the same for every load, so it doesn't tell whether entries were left out.
    return 1;
}
