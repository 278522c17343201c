/*
 * Finds files in a pack by walking its chain of entries from offset 0. Lookups by name, by index
 * and by extension all share NextEntry(), and what they return points into the pack's own memory,
 * so it lasts only as long as the buffer does.
 */
#include "core/pack.h"

#include "core/archive.h"
#include "core/formats.h"
#include "core/name_tree.h"

static Bytes packfile_buff;  // the current pack

// Walks the chain: false at its end. `offset` starts at 0 and is moved to the next entry.
static bool NextEntry(Bytes pack, size_t& offset, PackEntry& entry) {
    const Reader reader(pack);
    if (!reader.Has(offset, Pack::kHeaderSize)) return false;
    entry.name = reader.Text(offset + Pack::kName, Pack::kNameSize);
    if (entry.name.empty()) return false;
    const size_t data = offset + reader.U32(offset + Pack::kData);
    const size_t size = reader.U32(offset + Pack::kSize);
    // Offsets count from the start of the entry, not of the pack. Data that doesn't fit the pack
    // becomes an empty span, but the walk goes on.
    entry.data = reader.Has(data, size) ? pack.subspan(data, size) : Bytes();
    const size_t next = reader.U32(offset + Pack::kNext);
    // A next of 0 marks the last entry: the offset moves to the end of the pack, where the
    // following call finds no header.
    offset = next > 0 ? offset + next : pack.size();
    return true;
}

int LoadPackFile(const char* path, Bytes buffer, int* size) {
    int packSize = 0;
    const int loaded = LoadFile2(path, buffer, &packSize);
    packfile_buff = buffer.first(static_cast<size_t>(packSize));
    if (size) *size = packSize;
    return loaded;
}

Bytes GetPackFile(const char* path) { return GetPackFile(packfile_buff, path); }

Bytes GetPackFile(Bytes pack, const char* path) {
    std::string_view name = path;
    // Without a slash, rfind() gives npos, and npos + 1 is 0, so the whole path is the name.
    name.remove_prefix(name.rfind('/') + 1);
    PackEntry entry;
    for (size_t offset = 0; NextEntry(pack, offset, entry);) {
        if (SameName(entry.name, name)) return entry.data;
    }
    return {};
}

Bytes GetPackFile(Bytes pack, int index, std::string_view* name) {
    PackEntry entry;
    for (size_t offset = 0; NextEntry(pack, offset, entry); index--) {
        if (index != 0) continue;
        if (name) *name = entry.name;
        return entry.data;
    }
    return {};
}

int GetPackFileExt(Bytes pack, const char* extension, std::span<PackEntry> entries) {
    size_t count = 0;
    PackEntry entry;
    // The count is tested first, so a full `entries` ends the walk before another entry is read.
    for (size_t offset = 0; count < entries.size() && NextEntry(pack, offset, entry);) {
        const size_t dot = entry.name.find('.');
        const std::string_view found = dot == entry.name.npos ? std::string_view() : entry.name.substr(dot + 1);
        if (SameName(found, extension)) entries[count++] = entry;
    }
    return static_cast<int>(count);
}
