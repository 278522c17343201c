/*
 * Converts a house described in text into a part file, loads it into VisualData and compares the
 * header with the text. The same file, cut short or with one field overwritten, then shows how the
 * loader treats bad data. A field that can't be right has to give a null header.
 */
#include "town/map/part_files.h"

#include <gtest/gtest.h>

#include "disc/part_source.h"
#include "graphics/memory_layout.h"
#include "support/source_file.h"
#include "town/map/formats.h"

static ByteVector MakePart() {
    // Written first, because the house's text names this model.
    WriteSource("wall.model", "box -1 0 -1 1 2 1");
    return ConvertPart(WriteSource("house.part", R"(
cells 3 2 x2dx0x
value 7
element 4 door2 -door1
model wall.model
people 12 at 10 0 30 turn 90
timer frame lit hours 18 7
camera 0  0 50 100  -10 0 -10  10 20 10
)"));
}

static const EPARTS_INFO_HEADER* Load(ConstBytes part) {
    BufferAllClear();
    return LoadPartsInfo(part, VisualData);
}

TEST(PartFiles, SayWhatTheirTextSays) {
    const EPARTS_INFO_HEADER* const info = Load(MakePart());
    ASSERT_NE(info, nullptr);
    EXPECT_EQ(info->width, 3);
    // The cells run row by row, three to a row: x2d, then x0x.
    EXPECT_EQ(std::vector(info->cells.begin(), info->cells.end()),
              (std::vector<uint8_t>{kCellOccupied, 2, kCellDug, kCellOccupied, 0, kCellOccupied}));
    EXPECT_EQ(info->value, 7);
    EXPECT_EQ(info->elem_value[0], 4);
    EXPECT_STREQ(info->elem_name[0], "door2 -door1");
    ASSERT_EQ(info->func.size(), 3u);
    EXPECT_EQ(info->func[0].kind, kFuncPeople);
    EXPECT_EQ(info->func[0].id, 12);
    // The text has degrees, the header radians: 90 becomes half of pi.
    EXPECT_FLOAT_EQ(info->func[0].rot.y, 1.5707964f);
    EXPECT_STREQ(info->func[1].frame, "lit");
    // A camera's box is seen from its eye.
    EXPECT_EQ(info->func[2].matrix[3], (Vector{0, 50, 100, 1}));
    // The far side of the box at z -10, less the eye's z of 100.
    EXPECT_EQ(info->func[2].size.z, -110);
}

// Nothing is read outside the file; what can't be right isn't there.
TEST(PartFiles, DamagedOnesAreLeftOut) {
    const ByteVector part = MakePart();
    for (size_t size = 0; size < part.size(); size += 7) {
        const ConstBytes cut = std::span(part).first(size);
        Load(cut);
        // A longer span would reach past the end of the cut file.
        for (const ConstBytes model : GetPartsImages(cut).model) EXPECT_LE(model.size(), size);
    }
    // The offset of the header within the file; the field offsets below count from there.
    const size_t info = Reader(part).U32(PartFile::kInfo);
    for (const size_t field : {PartInfo::kWidth, PartInfo::kHeight, PartInfo::kCells, PartInfo::kPoints,
                               PartInfo::kPointCount, PartInfo::kTotalSize}) {
        for (const int32_t value : {-1, 0x7FFFFFFF, 1 << 20}) {
            // A fresh copy each time, so that just one field is wrong and has to be noticed by
            // itself.
            ByteVector damaged = part;
            std::memcpy(&damaged[info + field], &value, sizeof value);
            EXPECT_EQ(Load(damaged), nullptr) << field << " " << value;
        }
    }
}
