/*
 * Holds the live catalogue of one town. It is filled from the tables, given footprints kind by
 * kind, and changed in play through its public fields; Save and Load carry the changing part of it
 * to and from the game's record. Load starts from a fresh table fill and lays the saved values
 * over it.
 */
#include "party/parts_catalogue.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "core/numbers.h"
#include "party/save_data.h"
#include "party/town_tables.h"

constinit CEditPartsInfo EditPartsInfo;

static constexpr int kCompEventSeen = 1;

void CEditPartsInfo::Initialize(int town) {
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA* const found = GetEditAtraPartsData(town, kind);
        // A kind that the tables don't know gets an empty entry, so nothing of the town before is
        // left in it.
        const EDITPARTS_DATA data = found ? *found : EDITPARTS_DATA{};
        EDITPARTS_INFO& info = parts[kind];
        info.kind = kind;
        info.flags = info.enabled = info.placed = 0;
        info.count = data.count;
        info.group = data.group;
        info.event_type = data.eventType;
        for (int i = 0; i < kPartsElements; i++) {
            const EDITPARTS_ELEMENT& source = data.element[i];
            // This also sets done back to 0 and the names to null. Empty texts stay null below, so
            // that readers need to test for null only.
            info.elem[i] = {.id = source.id, .arg = source.arg, .value = source.value};
            for (int name = 0; name < 4; name++) {
                const char* const text = source.names[name];
                if (text && *text) info.elem[i].names[name] = text;
            }
        }
    }
}

void CEditPartsInfo::Initialize(int kind, const EPARTS_INFO_HEADER* info, int width, int height) {
    EDITPARTS_INFO* const part = GetPartsInfo(kind);
    if (!part) return;
    // Setting a footprint also resets the state of the kind. It has to come before Load, which
    // keeps footprints but brings the state back.
    part->enabled = part->flags = part->placed = 0;
    part->width = width;
    part->height = height;
    part->header_info = info;
}

void CEditPartsInfo::Clear() {
    for (EDITPARTS_INFO& info : parts) info.placed = 0;
}

EDITPARTS_INFO* CEditPartsInfo::GetPartsInfo(int kind) { return Within(kind, kPartKinds) ? &parts[kind] : nullptr; }

const EDITPARTS_INFO* CEditPartsInfo::GetPartsInfo(int kind) const {
    return Within(kind, kPartKinds) ? &parts[kind] : nullptr;
}

int CheckPartsInfo(const EDITPARTS_INFO* info) { return info->enabled != 0 && info->count > 0; }

int CEditPartsInfo::CheckComplete(int kind) const {
    const EDITPARTS_INFO* const info = GetPartsInfo(kind);
    // Unused elements count as in place, so a kind without elements is complete from the start.
    return info && std::ranges::all_of(info->elem, [](const auto& element) { return element.id < 0 || element.done; });
}

int CEditPartsInfo::GetCompEvent(int kind) const {
    const EDITPARTS_INFO* const info = GetPartsInfo(kind);
    return info ? info->flags & kCompEventSeen : 0;
}

void CEditPartsInfo::SetCompEvent(int kind, int on) {
    EDITPARTS_INFO* const info = GetPartsInfo(kind);
    // Only bit 0 changes; the other flags are kept.
    if (info) info->flags = on ? info->flags | kCompEventSeen : info->flags & ~kCompEventSeen;
}

int CEditPartsInfo::GetRequest(int kind) const { return Within(kind, kPartKinds) ? request[kind] : 0; }

int CEditPartsInfo::GetNextParts(int kind) const {
    // The search starts behind the given kind; -1 or less starts at kind 0.
    for (int next = std::max(kind, -1) + 1; next < kPartKinds; next++) {
        if (CheckPartsInfo(&parts[next])) return next;
    }
    return -1;
}

// Walks on with GetNextParts until it answers -1. The given kind itself isn't counted, so -1
// counts them all.
int CEditPartsInfo::GetNextPartsNum(int kind) const {
    int count = 0;
    while ((kind = GetNextParts(kind)) >= 0) count++;
    return count;
}

// --- The record of a game

void CEditPartsInfo::Save(int town, CSaveData* saveData) const {
    // Groups, element ids and names aren't written, as Load takes them from the tables again.
    SV_TOWN* const record = saveData->GetGrdData(town);
    if (!record) return;
    record->requests = header;
    std::copy_n(request, kPartKinds, record->request);
    for (int kind = 0; kind < kPartKinds; kind++) {
        SV_EDITPARTS_INFO* const saved = saveData->GetEditPartsInfo(town, kind);
        if (!saved) continue;
        const EDITPARTS_INFO& info = parts[kind];
        saved->flags = info.flags;
        saved->enabled = static_cast<int16_t>(info.enabled);
        saved->placed = static_cast<int16_t>(info.placed);
        saved->count = static_cast<int16_t>(info.count);
        for (int i = 0; i < kPartsElements; i++) saved->done[i] = static_cast<int16_t>(info.elem[i].done);
    }
}

void CEditPartsInfo::Load(int town, CSaveData* saveData, int full) {
    if (!Within(town, kTowns)) return;
    // This has to come first, as it would wipe the saved values. It also sets placed to 0, where
    // it stays without `full`; header and request aren't touched by it. A town without a record
    // keeps the values of the tables.
    Initialize(town);
    const SV_TOWN* const record = saveData->GetGrdData(town);
    if (!record) return;
    if (full) header = record->requests;
    for (int kind = 0; kind < kPartKinds; kind++) {
        const SV_EDITPARTS_INFO* const saved = saveData->GetEditPartsInfo(town, kind);
        if (!saved) continue;
        EDITPARTS_INFO& info = parts[kind];
        info.enabled = saved->enabled;
        info.flags = saved->flags;
        if (full) {
            info.placed = saved->placed;
            request[kind] = record->request[kind];
        }
        // A saved 0 leaves the number from the tables.
        if (saved->count > 0) info.count = saved->count;
        for (int i = 0; i < kPartsElements; i++) info.elem[i].done = saved->done[i];
    }
}

// --- Elements

void GetElementObjName(const EDITPARTS_INFO* info, ElementObjNames& out, int element, int variant) {
    // Cleared first, so that a refused call gives an empty list. The zeros also end each copied
    // name, as the copy below adds none.
    out = {};
    if (!info || !Within(element, kPartsElements) || !Within(variant, 4)) return;
    const char* const list = info->elem[element].names[variant];
    if (!list) return;
    std::string_view rest(list);
    // The last name is never filled, so an empty one always ends the list: 31 words at most.
    for (int i = 0; i < ElementObjNames::kNames - 1; i++) {
        // The words must be parted by single blanks, since two in a row would give an empty name,
        // which reads as the end of the list.
        const size_t end = std::min(rest.find(' '), rest.size());
        rest.copy(out.name[i], std::min(end, sizeof out.name[i] - 1));
        if (end == rest.size()) return;
        rest.remove_prefix(end + 1);
    }
}
