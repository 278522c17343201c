// The layout of a town: which parts stand where. Loading builds them anew, one by one, by the rules of building.

#include <algorithm>
#include <cstring>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/numbers.h"
#include "party/save_data.h"
#include "town/ground/edit_ground.h"
#include "town/map/formats.h"

static_assert(sizeof(SV_PLACED_PARTS) == LayoutFile::kPartSize);
static constexpr SV_PLACED_PARTS kEndOfList{-1, -1, 0, 0, 0};
static constexpr int kSavedParts = 130;

static int FirstKind(std::span<const CMapParts> kinds, int groundType) {
    const auto found = std::ranges::find_if(
        kinds, [&](const CMapParts& kind) { return kind.number >= 0 && kind.ground_type == groundType; });
    return found == kinds.end() ? -1 : found->number;
}

// --- Saving

// Ground types up to the last merged one are saved as the first kind of their type, which pieces of roads and rivers
// need. Returns how many parts there are before the end mark.
static int WriteParts(const CEditGround& ground, GroundType lastMerged, std::span<SV_PLACED_PARTS> out) {
    size_t count = 0;
    for (const CMapParts& part : ground.parts) {
        if (part.number < 0 || count + 1 >= out.size()) continue;
        const bool isMerged = part.ground_type > kGroundPlain && part.ground_type <= lastMerged;
        const int kind = isMerged ? FirstKind(ground.kinds, part.ground_type) : part.number;
        const Vector& place = part.GetPosition();
        out[count++] = {static_cast<int16_t>(kind), static_cast<int16_t>(part.GetRotY()), place.x, place.y, place.z};
    }
    out[count] = kEndOfList;
    return static_cast<int>(count);
}

void CEditGround::Save() {
    struct {
        int16_t count, size, first, reserved;
        SV_PLACED_PARTS parts[kParts + 1];
    } file{};
    file.count = static_cast<int16_t>(WriteParts(*this, kGroundOnRiver, file.parts));
    file.first = LayoutFile::kHeaderSize;
    file.size = static_cast<int16_t>(LayoutFile::kHeaderSize + LayoutFile::kPartSize * (file.count + 1));
    WriteFile("host0:vm_data/gdata0.edt", std::as_bytes(std::span(&file, 1)).first(static_cast<size_t>(file.size)));
}

void CEditGround::Save(int town, CSaveData* saveData) {
    int count;
    SV_PLACED_PARTS* const saved = saveData->GetParts(town, &count);
    if (saved) WriteParts(*this, kGroundBridge, {saved, kSavedParts});
}

// --- Loading

void CEditGround::Build(std::span<SV_PLACED_PARTS> layout) {
    Clear();
    const auto end = std::ranges::find_if(
        layout, [&](const SV_PLACED_PARTS& part) { return !Within(part.kind, static_cast<int>(kinds.size())); });
    const auto place = [&](const SV_PLACED_PARTS& part, int kind) {
        return SetMapParts(kind, {part.x + 1, part.y, part.z + 1, 1}, QuarterTurns(part.rotation));
    };
    const auto type = [&](const SV_PLACED_PARTS& part) { return kinds[static_cast<size_t>(part.kind)].ground_type; };
    const auto standsInRiver = [&](const SV_PLACED_PARTS& part) {
        return kinds[static_cast<size_t>(part.kind)].StandsInRiver();
    };
    // Ponds can't be dug beside a river, but rivers may run past the corner of a pond.
    const auto shapesGround = [&](const SV_PLACED_PARTS& part) {
        return type(part) == kGroundLake || kinds[static_cast<size_t>(part.kind)].ChangeAltData() != 0;
    };

    // The shape of the ground comes first, then what stands on it, and last what stands in the rivers.
    const auto others = std::stable_partition(layout.begin(), end, shapesGround);
    const auto count = others - layout.begin();
    for (std::ptrdiff_t i = 0, moved = 0; i < count; i++) {
        if (place(layout[static_cast<size_t>(i)], layout[static_cast<size_t>(i)].kind) >= 0 || moved == count) continue;
        // Something stands where this one raised the ground: it was there before.
        std::rotate(layout.begin(), layout.begin() + i, layout.begin() + i + 1);
        Clear();
        moved++;
        i = -1;
    }
    const std::span<const SV_PLACED_PARTS> rest(others, end);
    const int riverKind = FirstKind(kinds, kGroundRiver);
    for (const SV_PLACED_PARTS& part : rest) place(part, standsInRiver(part) ? riverKind : part.kind);
    for (const SV_PLACED_PARTS& part : rest) {
        if (standsInRiver(part)) place(part, part.kind);
    }
    RemakeGrid();
}

void CEditGround::Load(ConstBytes layout) {
    int size = 0;
    if (layout.empty() && LoadFile2("gdata0.edt", read_buffer, &size))
        layout = read_buffer.first(static_cast<size_t>(size));
    const Reader file(layout);
    SV_PLACED_PARTS records[kSavedParts];
    size_t count = 0;
    const size_t given = static_cast<size_t>(std::max<int>(file.S16(LayoutFile::kCount), 0));
    for (size_t at = file.U16(LayoutFile::kFirstPart); count < given && count < std::size(records); count++) {
        const ConstBytes record = file.Sub(at, LayoutFile::kPartSize);
        if (record.empty()) break;
        std::memcpy(&records[count], record.data(), record.size());
        at += LayoutFile::kPartSize;
    }
    Build({records, count});
}

void CEditGround::Load(int town, CSaveData* saveData) {
    int count;
    const SV_PLACED_PARTS* const saved = saveData->GetParts(town, &count);
    if (!saved) return;
    SV_PLACED_PARTS records[kSavedParts];
    std::copy_n(saved, count, records);
    Build({records, static_cast<size_t>(count)});
}
