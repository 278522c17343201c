/*
 * Turns the bytes of a part file into a part that can be drawn, run into and animated. LoadPTS
 * runs the whole path: the footprint and the points, then the models, then the boxes, then
 * whatever each point asks for, and last the position. The record goes into
 * TownWorld.EPartsInfoBuff and the models into TownWorld.DataBuffer; the part keeps pointers into
 * both, so they have to outlive it. Effects, animations, timers and event points are entered in
 * tables that the parts of a map share, so a full table costs later parts their entries.
 */
#include "town/map/part_files.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "core/numbers.h"
#include "graphics/collision.h"
#include "graphics/mds_file.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/save_data.h"
#include "town/ground/edit_ground.h"
#include "town/map/formats.h"
#include "town/town_effects.h"
#include "town/town_world.h"

static constexpr int kMaxSide = CEditArea::kMaxSide;

// --- What the file says

PartsImages GetPartsImages(ConstBytes partFile) {
    const Reader file(partFile);
    PartsImages images;
    for (size_t i = 0; i < kPartsModels; i++) {
        const PartFile::Model& model = PartFile::kModels[i];
        const int size = file.S32(model.size);
        // The size is read as signed, so a negative one counts as no model instead of becoming a
        // huge size_t. The entry is a view into the part file, which must stay until the models
        // are built.
        if (size > 0) images.model[i] = file.Sub(file.U32(model.offset), static_cast<size_t>(size));
    }
    return images;
}

// The file holds three floats; the caller supplies w, 1 for a position and 0 for a rotation.
static Vector ReadVector(const Reader& file, size_t at, float w) {
    return {file.F32(at), file.F32(at + 4), file.F32(at + 8), w};
}

// The texts and cells stay in `block`, which lives as long as the result.
static bool ReadInfo(const Reader& block, EPARTS_INFO_HEADER& info) {
    info.width = block.S32(PartInfo::kWidth);
    info.height = block.S32(PartInfo::kHeight);
    info.value = block.S32(PartInfo::kValue);
    info.pos = ReadVector(block, PartInfo::kPosition, 1);
    info.rot = ReadVector(block, PartInfo::kRotation, 0);
    // The sides are tested before they are multiplied, so that a damaged file can't overflow the
    // product or ask for a huge table.
    if (!Within(info.width, kMaxSide + 1) || !Within(info.height, kMaxSide + 1)) return false;
    const size_t cells = static_cast<size_t>(info.width * info.height);
    const ConstBytes codes = block.Sub(block.U32(PartInfo::kCells), cells);
    info.cells = {reinterpret_cast<const uint8_t*>(codes.data()), codes.size()};
    for (size_t i = 0; i < kPartsElements; i++) {
        info.elem_value[i] = block.S32(PartInfo::kElementValues + 4 * i);
        const uint32_t name = block.U32(PartInfo::kElementNames + 4 * i);
        const std::string_view text = block.Text(name, block.Size());
        // Offset 0 means no name. The byte after the text must lie in the block as well: elem_name
        // is a bare pointer, and whoever reads it relies on the closing zero. A text that runs up
        // to the last byte therefore stays null.
        if (name > 0 && block.Has(name + text.size(), 1)) info.elem_name[i] = text.data();
    }
    // A table that the end of the block cuts short has fewer codes than the footprint has cells,
    // and makes the part count as damaged.
    return codes.size() == cells;
}

const EPARTS_INFO_HEADER* LoadPartsInfo(ConstBytes partFile, CDataAlloc2& arena) {
    const Reader file(partFile);
    const size_t start = file.U32(PartFile::kInfo);
    const ConstBytes source = file.Sub(start, file.U32(start + PartInfo::kTotalSize));
    if (source.size() < PartInfo::kHeaderSize) return nullptr;
    const size_t count = Reader(source).U32(PartInfo::kPointCount);
    const size_t points = Reader(source).U32(PartInfo::kPoints);
    // Bounding the count by the block's size first keeps the product small enough to be tested.
    if (count > source.size() || !Reader(source).Has(points, count * sizeof(EPARTS_FUNC_DATA))) return nullptr;

    // Alloc counts in units of kUnitSize, so the division rounds down and the 1 makes room for the
    // rest. The copy is what cells and names will point into, which leaves the result independent
    // of the part file.
    std::byte* const copy = arena.Alloc(static_cast<int>(source.size() / kUnitSize) + 1);
    std::ranges::copy(source, copy);
    auto* const info = arena.Make<EPARTS_INFO_HEADER>();
    if (!ReadInfo(Reader({copy, source.size()}), *info)) return nullptr;
    if (count > 0) {
        auto* const func = arena.Make<EPARTS_FUNC_DATA>(static_cast<int>(count));
        // The offset comes from the file and need not suit the alignment of the records, so they
        // are copied into an array of their own.
        std::memcpy(static_cast<void*>(func), copy + points, count * sizeof *func);
        // A name that fills its field would have no closing zero; AddTimer prints it as a C
        // string.
        for (size_t i = 0; i < count; i++) func[i].frame[sizeof func[i].frame - 1] = 0;
        info->func = {func, count};
    }
    return info;
}

// Width times height may be at most INIT_PARTSINFO::kCells. The points stay empty, as the
// description has none for such a part.
const EPARTS_INFO_HEADER* EdInitToEPInfo(const INIT_PARTSINFO& source, CDataAlloc2& arena) {
    const size_t count = static_cast<size_t>(source.width * source.height);
    auto* const info = arena.Make<EPARTS_INFO_HEADER>();
    auto* const cells = reinterpret_cast<uint8_t*>(arena.Alloc(static_cast<int>(count / kUnitSize) + 1));
    // Narrowed from 16 bits to the bytes that a part's file uses; the highest CellCode, 0x81,
    // still fits.
    for (size_t i = 0; i < count; i++) cells[i] = static_cast<uint8_t>(source.cells[i]);
    info->width = source.width;
    info->height = source.height;
    info->value = source.value;
    info->pos.w = 1;
    info->cells = {cells, count};
    for (size_t i = 0; i < kPartsElements; i++) {
        info->elem_value[i] = source.elem_value[i];
        // Points into the description itself, which must live as long as the result. Names that
        // are empty stay null, as they do in ReadInfo.
        if (source.elem_name[i][0]) info->elem_name[i] = source.elem_name[i];
    }
    return info;
}

// --- Models

void LoadMapObject(CMapParts* parts, const PartsImages& images, CDataAlloc2& arena) {
    CFrameVu1* levels[CObjectFrame::kLevels] = {};
    CFrameAttr withFog;
    withFog.fog = 1;
    LoadMDSFileLOD(levels, std::span(images.model).first<CObjectFrame::kLevels>(), arena, 0);
    for (int level = 0; level < CObjectFrame::kLevels; level++) {
        CFrameVu1* const frame = levels[level];
        if (frame) {
            frame->SetAttr(withFog, 1, kAttrFog);
            SetFrameAttr(frame, 1);
        }
        // Missing levels are passed on as null, so that this call settles every level of the part.
        parts->SetFrame(frame, level);
    }
    const auto model = [&](PartsModel which, int flags) {
        return images.model[which].empty() ? nullptr : LoadMDSFile(images.model[which], arena, flags);
    };
    const auto collision = [&](PartsModel which) {
        return images.model[which].empty() ? nullptr : LoadCollisionFile(images.model[which], arena);
    };
    parts->shadowFrame = model(kModelShadow, kVisualShadow);
    parts->collisionFrame = collision(kModelCollision);
    parts->shadeFrame = model(kModelShade, 0);
    parts->water_frame = model(kModelWater, 0);
    parts->cameraCollisionFrame = collision(kModelCameraCollision);
}

// Takes over the frames only. The box, the points and the effects belong to the single part, and
// LoadPTS works them out again for the copy.
void CopyCMapParts(CMapParts* parts, CMapParts* source, CDataAlloc2& arena) {
    const auto copy = [&](const CFrameVu1* frame) { return frame ? CopyFrameVu1(frame, arena) : nullptr; };
    for (int level = 0; level < CObjectFrame::kLevels; level++) parts->SetFrame(copy(source->frames[level]), level);
    parts->shadowFrame = copy(source->shadowFrame);
    parts->collisionFrame = copy(source->collisionFrame);
    parts->shadeFrame = copy(source->shadeFrame);
    parts->water_frame = copy(source->water_frame);
    parts->cameraCollisionFrame = copy(source->cameraCollisionFrame);
}

// Places in the array follow PartsModel, with the levels of detail first, so LoadPTS can cut off
// the visible models with first(kLevels). Models that the part lacks are null.
PartsFrames GetPartsFrames(CMapParts* parts) {
    PartsFrames all{};
    std::ranges::copy(parts->frames, all.frame);
    all.frame[kModelShadow] = parts->shadowFrame;
    all.frame[kModelCollision] = parts->GetCollisionFrame();
    all.frame[kModelShade] = parts->shadeFrame;
    all.frame[kModelWater] = parts->water_frame;
    if (parts->cameraCollisionFrame) parts->Place(parts->cameraCollisionFrame);
    all.frame[kModelCameraCollision] = parts->cameraCollisionFrame;
    return all;
}

void MakeBoundBox(CMapParts* parts) {
    const CFrame* const frames[] = {parts->frames[0], parts->collisionFrame, parts->cameraCollisionFrame};
    bool isFirst = true;
    for (const CFrame* const frame : frames) {
        if (!frame) continue;
        CBoxVu0 box;
        frame->GetBoundBox(box, 1);
        for (int axis = 0; axis < 3; axis++) {
            // The first model found replaces the old box instead of widening it. Otherwise a part
            // that reaches from 5 to 9 would get a box from 0 to 9, because the box starts out as
            // zeros.
            parts->box.max[axis] = isFirst ? box.max[axis] : std::max(parts->box.max[axis], box.max[axis]);
            parts->box.min[axis] = isFirst ? box.min[axis] : std::min(parts->box.min[axis], box.min[axis]);
        }
        isFirst = false;
    }
    if (parts->collisionFrame) parts->collisionFrame->GetBoundBox(parts->walls, 1);
    if (!parts->shadowFrame) return;
    CBoxVu0 shadow;
    parts->shadowFrame->GetBoundBox(shadow, 1);
    // A shadow model that reaches down to -30 lowers the offset by 30; one that begins at 5
    // changes nothing. The value is added, so a second call for the same part would lower it
    // again.
    parts->shadowOffset += std::min(shadow.min.y, 0.0f);  // down to the ground in a valley
}

// What is clear in a picture is cut out near by, or it would hide what lies behind it. Frames that write no depth keep
// their soft edges, and those whose name says how much alpha they need have that.
static void CutOut(CFrame* frame) {
    constexpr int16_t kHalf = 64;
    if (!frame) return;
    // A negative alphaRef means that none has been set.
    if (frame->attr.alphaRef < 0 && frame->attr.zWrite) frame->attr.alphaRef = kHalf;
    // Goes through the children and their brothers, but not through the brothers of the frame it
    // was called with.
    for (CFrame* child = frame->child; child; child = child->brother) CutOut(child);
}

// --- What belongs to the part

void InitMapFlag(const EPARTS_FUNC_DATA& point) {
    // Flag numbers start at 1. The init flag is saved beside the flag itself, so a later visit
    // keeps whatever has happened to the flag since.
    if (point.flag <= 0 || SaveData->GetMapInitFlag(MapNo, point.flag)) return;
    SaveData->SetMapInitFlag(MapNo, point.flag, 1);
    // The value is turned round: a flag_init of 0 makes the flag start as 1, any other makes it 0.
    SaveData->SetMapFlag(MapNo, point.flag, point.flag_init == 0);
}

void EnterPartsEffect(CMapParts* parts, const EPARTS_FUNC_DATA& point, std::span<EDIT_EFFECT_INFO> effects) {
    const auto free = std::ranges::find_if(effects, [](const EDIT_EFFECT_INFO& e) { return e.kind <= 0; });
    // A place is free while its kind is 0 or less. With a full table the effect is left out
    // without a message.
    if (free == effects.end() || !InitEditEffect(parts->frames[0], point, &*free)) return;
    const auto slot = std::ranges::find(parts->effect, nullptr);
    if (slot != std::end(parts->effect)) *slot = &*free;
}

static void AddTimer(CMapParts* parts, const EPARTS_FUNC_DATA& point, EDIT_MAP_INFO& map) {
    // Tested before the counter moves on, so that the table can't be overrun.
    if (map.objtimer_num >= EDIT_MAP_INFO::kTimers) {
        std::printf("%s: too many timers, left out\n", point.frame);
        return;
    }
    EDIT_OBJECT_TIMER& timer = map.obj_timer[map.objtimer_num++];
    std::memcpy(timer.name, point.frame, sizeof timer.name);
    timer.parts = parts;
    timer.time_on = ConvertTime(point.time_on);
    timer.time_off = ConvertTime(point.time_off);
}

const EPARTS_INFO_HEADER* LoadPTS(CMapParts* parts, ConstBytes partFile, const MAP_PARTS_INFO& info, EDIT_MAP_INFO& map,
                                  std::span<EDIT_EFFECT_INFO> effects, CMapParts* source) {
    const EPARTS_INFO_HEADER* const header = LoadPartsInfo(partFile, TownWorld.EPartsInfoBuff);
    if (!header) {
        std::printf("%s: damaged, left out\n", info.model[0]);
        return nullptr;
    }
    // Set before the early returns, so that a part with nothing but a footprint has its points
    // too.
    parts->func = header->func;
    const PartsImages images = GetPartsImages(partFile);
    if (images.model[kModelLevel0].empty()) return header;  // nothing but a footprint
    if (source) {
        CopyCMapParts(parts, source, TownWorld.DataBuffer);
    } else {
        LoadMapObject(parts, images, TownWorld.DataBuffer);
        CutOut(parts->frames[0]);
    }
    if (!parts->frames[0]) return header;
    // Measured before the position and rotation are set below, since the boxes are kept for the
    // part as it stands unturned at the origin.
    MakeBoundBox(parts);

    const PartsFrames frames = GetPartsFrames(parts);
    const std::span<CFrame* const> all = frames.frame;
    for (const int16_t link : info.anime) {
        // The link is an index into the map's animations, and these move the levels of detail
        // only. Animations from the file's own points, further down, get all models.
        if (link > 0) InitObjAnime(all.first(CObjectFrame::kLevels), &map.obj_anime[link]);
    }
    map.event_num += EdInitEventPoint(parts, info.event, header->func, map.event);
    // Each point is offered to all takers, and one point may serve several: a timer can have a
    // flag as well.
    for (const EPARTS_FUNC_DATA& point : header->func) {
        InitMapFlag(point);
        EnterPartsEffect(parts, point, effects);
        if (map.objanime_num < EDIT_MAP_INFO::kAnimations)
            map.objanime_num += InitObjAnime(all, point, &map.obj_anime[map.objanime_num]);
        if (point.kind == kFuncTimer) AddTimer(parts, point, map);
        if (point.kind == kFuncPeople) TownWorld.pEditGround->AddPeoplePoint(point, *parts);
    }
    // Position and rotation come from the part file; the entry `info` supplies only the name and
    // the links here.
    parts->SetPosition(header->pos);
    parts->SetRotation(header->rot);
    return header;
}
