/*
 * Finds the files of a house and reads them in the background, switches the frames of a part to
 * match what has been built, and keeps the building cursor within the map's boxes. EdMapJump
 * leaves one ticket for each file in a static table, and GetHouseFile looks up the read behind it,
 * so the next jump voids the tickets of the house before. The cursor functions work on one list of
 * boxes, and the height comes from it last, after x and z are settled.
 */
#include "town/town_services.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "core/archive.h"
#include "core/read_queue.h"
#include "party/parts_catalogue.h"
#include "platform/stop.h"
#include "sound/effects.h"
#include "town/map/map_info.h"
#include "town/map/map_parts.h"
#include "town/town_world.h"

// --- The files of a house

static constinit int tickets[kHouseFiles] = {};

// The ticket is stored even when it is 0, for nothing queued, so a second extension can be tried
// for the same file and a failure leaves its entry empty.
static bool Queue(HouseFile file, const char* path, const char* extension, Bytes buffer, int* size) {
    char name[128];
    std::snprintf(name, sizeof name, "%s.%s", path, extension);
    tickets[file] = LoadFileBG(name, buffer, size);
    return tickets[file] != 0;
}

// Searches for "h01a.scn" first and for "h01.scn" after it. The letter is cut before the second
// search, so the caller's path stays shorter if that fails too. An empty path is not cut.
int FindHouse(char* path) {
    char name[128];
    for (const bool allHours : {false, true}) {
        if (allHours && *path) path[std::strlen(path) - 1] = 0;
        std::snprintf(name, sizeof name, "%s.scn", path);
        if (SearchFile(name)) return 1;
    }
    return 0;
}

void EdMapJump(char* path) {
    static constexpr int kMostPictures = 2 << 20;
    std::fill(tickets, tickets + kHouseFiles, 0);
    StartReadBG();
    int size = 0;
    if (!FindHouse(path) || !Queue(kHouseScene, path, "scn", read_buffer, &size)) return;
    // The description lies behind the scene, at the next multiple of 64: after 1000 bytes it
    // starts at 1024, after exactly 1024 at 1088. This counts on LoadFileBG filling in the size
    // when it queues, not when the data arrives.
    Queue(kHouseDescription, path, "cfg", read_buffer.subspan(static_cast<size_t>(size / 64 + 1) * 64), &size);

    const Bytes room = TownWorld.EdNPCBuffer.Rest();
    if (!Queue(kHousePictures, path, "pak", room, &size) && !Queue(kHousePictures, path, "img", room, &size)) return;
    if (size > kMostPictures) Stop("%s: img size over!!!\n", path);
}

const BG_READ_SLOT* GetHouseFile(HouseFile file) { return ReadBGFile(tickets[file]); }

// --- Elements of parts

void EdPartsObjectOnOff(CMapParts& parts, const EDITPARTS_INFO& info, int variant) {
    static constexpr int kThings = 36;  // numbers of elements that are seen; villagers come behind
    for (int i = 0; i < kPartsElements; i++) {
        const EDITPARTS_INFO::Element& element = info.elem[i];
        if (element.id < 0 || element.id >= kThings) continue;
        ElementObjNames names;
        GetElementObjName(&info, names, i, variant);
        for (const auto& name : names.name) {
            if (!name[0]) break;
            // '-' marks what is seen until the element is done. The other two kinds are on once it
            // is done, and differ in what they get before: 0 for '*', kFrameNoChildren for a plain
            // name.
            switch (name[0]) {
                case '*': parts.FrameObjectOnOff(name + 1, element.done ? kFrameOn : 0); break;
                case '-': parts.FrameObjectOnOff(name + 1, element.done ? kFrameNoChildren : kFrameOn); break;
                default: parts.FrameObjectOnOff(name, element.done ? kFrameOn : kFrameNoChildren); break;
            }
        }
    }
}

// --- The building cursor's room

using CursorBox = EDIT_MAP_INFO::Rect;

// The list ends at the first box without width or depth, so boxes behind such a gap don't count.
static std::span<const CursorBox> CursorBoxes() {
    const std::span<const CursorBox> boxes = TownWorld.EditMapInfo->edit_rect;
    size_t count = 0;
    while (count < boxes.size() && boxes[count].max.x != boxes[count].min.x &&
           boxes[count].max.z != boxes[count].min.z) {
        count++;
    }
    return boxes.first(count);
}

static bool Holds(const CursorBox& box, const Vector& pos) {
    return pos.x <= box.max.x && pos.z <= box.max.z && pos.x >= box.min.x && pos.z >= box.min.z;
}

static Vector Nearest(const CursorBox& box, const Vector& pos) {
    // std::clamp needs a low bound that is not above the high one; max() ensures that for y.
    return {std::clamp(pos.x, box.min.x, box.max.x), std::clamp(pos.y, box.min.y, std::max(box.min.y, box.max.y)),
            std::clamp(pos.z, box.min.z, box.max.z), pos.w};
}

// Where boxes overlap, the highest floor wins, cut to a whole number: 12.7 gives 12. Outside them,
// or below zero, it is 0.
float GetMaxHeightCursor(const Vector& pos) {
    float height = 0;
    for (const CursorBox& box : CursorBoxes()) {
        if (Holds(box, pos)) height = std::max(height, std::trunc(box.min.y));
    }
    return height;
}

// Leaving a box slides along its edge: in a box from 0 to 100, a move from (95, 50) by (10, 5)
// ends at (100, 55).
void LimitEditCursorPos(Vector& pos, const Vector& move) {
    const std::span<const CursorBox> boxes = CursorBoxes();
    const Vector old = pos;
    pos = {pos.x + move.x, pos.y + move.y, pos.z + move.z, pos.w};
    if (boxes.empty()) {
        pos.y = 0;
        return;
    }
    const auto holdsNew = [&](const CursorBox& box) { return Holds(box, pos); };
    if (std::none_of(boxes.begin(), boxes.end(), holdsNew)) {
        // Along the edge of the box that it comes from; else back into the nearest one.
        const CursorBox* nearest = nullptr;
        float least = 0;
        const auto consider = [&](const CursorBox& box, float distance) {
            // At equal distance the earlier box stays.
            if (nearest && distance >= least) return;
            nearest = &box;
            least = distance;
        };
        for (const CursorBox& box : boxes) {
            const Vector edge = Nearest(box, pos);
            if (Holds(box, old)) consider(box, std::hypot(edge.x - pos.x, edge.z - pos.z));
        }
        if (!nearest) {
            for (const CursorBox& box : boxes) {
                consider(box, std::min(std::abs(pos.x - box.min.x), std::abs(pos.x - box.max.x)) +
                                  std::min(std::abs(pos.z - box.min.z), std::abs(pos.z - box.max.z)));
            }
        }
        pos = Nearest(*nearest, pos);
    }
    pos.y = GetMaxHeightCursor(pos);
}

void EdSePlay(int id, int volume) {
    if (id >= 0 && id <= 14) SndSePlay(id, volume, 0);
}
