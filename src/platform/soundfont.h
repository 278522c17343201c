// Sound banks: SoundFonts cut in two.
//
// The body of a bank (".bd") is the sample data of the SoundFont, its header (".hd") the rest of the file as it stands.
// The disc builder cuts where the driver joins.

#pragma once

#include "platform/reader.h"

namespace SoundFont {

inline constexpr size_t kFirstChunk = 12;  // behind the file's own header: "RIFF", size, "sfbk"
inline constexpr size_t kChunkHeader = 8;  // name and size; a chunk fills up to an even size
inline constexpr size_t kRiffSize = 4;     // bytes behind this field

struct SampleData {
    size_t offset = 0;  // 0: there is none
    size_t size = 0;
};

// Where the sample data lies in a SoundFont, or belongs in a bank's header: a list's first chunk holds it.
inline SampleData FindSampleData(ConstBytes font) {
    const Reader reader(font);
    if (reader.Text(0, 4) != "RIFF" || reader.Text(8, 4) != "sfbk") return {};
    for (size_t chunk = kFirstChunk; reader.Has(chunk, kChunkHeader);) {
        const size_t size = reader.U32(chunk + 4);
        const size_t list = chunk + kChunkHeader;
        if (reader.Text(chunk, 4) == "LIST" && reader.Text(list, 4) == "sdta" && reader.Text(list + 4, 4) == "smpl") {
            const size_t data = list + 4 + kChunkHeader;
            return {data, reader.U32(data - 4)};
        }
        chunk = list + size + size % 2;
    }
    return {};
}

}  // namespace SoundFont
