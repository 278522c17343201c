/*
 * Writes pictures as TIM2 files and packs finished ones into an archive. MakeTim2 reserves the
 * header, appends the levels and then the palette, and fills in sizes as they become known. 8-bit
 * pixels can go through ConvertOrder first; the palette is rearranged by PutColours in either
 * order. MakeImageArchive works the same way, with a table of entries before the data.
 */
#include "disc/image_writer.h"

#include <stdexcept>

#include "core/formats.h"

// An 8-bit picture as the bytes of a 32-bit one, so that both lie alike in graphics memory. 16 x 16 bytes become
// 8 x 8 words at the same place; in them, four rows of bytes become two of words.
static std::vector<uint8_t> ConvertOrder(const DiscPicture& picture) {
    const size_t width = static_cast<size_t>(picture.width);
    const size_t height = static_cast<size_t>(picture.height);
    // Blocks are read whole: at a width of 24 the second one would reach for columns 16 to 31.
    if (width % 16 != 0 || height % 16 != 0) {
        throw std::runtime_error("A picture of " + std::to_string(width) + " x " + std::to_string(height) +
                                 " pixels can't be converted");
    }
    std::vector<uint8_t> out(width * height);
    for (size_t y = 0; y < height / 2; y++) {
        const size_t fourRows = y / 2;
        for (size_t x = 0; x < width * 2; x++) {
            const size_t byte = x % 4, word = x / 4 % 8, block = x / 32;
            // The first word of the result takes its four bytes from the pixels (0, 0), (4, 2),
            // (8, 0) and (12, 2). In every second group of four rows the halves of eight columns
            // change places, so the word below, at y = 2, begins with (4, 4).
            const size_t sourceX = block * 16 + byte / 2 * 8 + (word + byte % 2 * 4 + fourRows % 2 * 4) % 8;
            const size_t sourceY = fourRows * 4 + byte % 2 * 2 + y % 2;
            out[y * width * 2 + x] = picture.pixels[sourceY * width + sourceX];
        }
    }
    return out;
}

// The console reads colour i at the place that has bits 3 and 4 of i exchanged.
static void PutColours(Writer& out, const std::vector<uint32_t>& colours) {
    const size_t start = out.Size();
    // There is always room for 256 colours; those the picture lacks stay zero, and more than 256
    // are left out.
    out.Zeros(256 * sizeof(uint32_t));
    for (size_t i = 0; i < colours.size() && i < 256; i++) {
        // Colour 8 goes to place 16 and colour 16 to place 8, while 0 to 7 and 24 to 31 stay.
        const size_t place = (i & ~size_t{0x18}) | (i & 0x08) << 1 | (i & 0x10) >> 1;
        out.Set(start + place * sizeof(uint32_t), colours[i]);
    }
}

// Needs at least one level. The first gives size, pixel format and palette for the whole file, so
// the others must have the same format.
ByteVector MakeTim2(std::span<const DiscPicture> levels, uint64_t tex1, PixelOrder order) {
    constexpr size_t header = Tim2::kPictureHeader;
    const DiscPicture& picture = levels.front();
    const bool indexed = picture.bytesPerPixel == 1;
    const size_t headerSize =
        levels.size() < 2 ? Tim2::kPlainHeaderSize : (Tim2::kLevelSizes + levels.size() * 4 + 15) / 16 * 16;
    Writer out;
    out.PutText("TIM2", header);
    out.Zeros(headerSize);
    out.Set(header + Tim2::kHeaderSize, static_cast<uint16_t>(headerSize));
    out.Set(header + Tim2::kColours, static_cast<uint16_t>(indexed ? 256 : 0));
    out.Set(header + Tim2::kLevels, static_cast<uint8_t>(levels.size()));
    out.Set(header + Tim2::kImageType, static_cast<uint8_t>(indexed                      ? Tim2::k8BitIndexed
                                                            : picture.bytesPerPixel == 3 ? Tim2::k24Bit
                                                                                         : Tim2::k32Bit));
    out.Set(header + Tim2::kWidth, static_cast<uint16_t>(picture.width));
    out.Set(header + Tim2::kHeight, static_cast<uint16_t>(picture.height));
    out.Set(header + Tim2::kTex1, tex1);

    const size_t image = out.Size();
    for (size_t i = 0; i < levels.size(); i++) {
        const size_t level = out.Size();
        // Only 8-bit pictures are converted; others keep their order whatever was asked for.
        const bool convert = indexed && order == PixelOrder::Converted;
        const std::vector<uint8_t> pixels = convert ? ConvertOrder(levels[i]) : levels[i].pixels;
        out.PutBytes(std::as_bytes(std::span(pixels)));
        out.Align(16);
        if (levels.size() > 1) {
            // Measured after Align, so the size includes the padding and leads to the next level.
            out.Set(header + Tim2::kLevelSizes + i * 4, static_cast<uint32_t>(out.Size() - level));
        }
    }
    // Comes before the colours are added, as they don't count as part of the image.
    out.Set(header + Tim2::kImageSize, static_cast<uint32_t>(out.Size() - image));
    if (indexed) PutColours(out, picture.colours);
    return out.Take();
}

ByteVector MakeTim2(const DiscPicture& picture, PixelOrder order) { return MakeTim2({&picture, 1}, 0, order); }

// The order only chooses the label here. The files are copied as they are, so they must already
// have been made in that order.
ByteVector MakeImageArchive(std::span<const ArchivePicture> pictures, PixelOrder order) {
    Writer out;
    out.PutText(order == PixelOrder::Converted ? ImageArchive::kConverted : "IMG", ImageArchive::kCount);
    out.Put(static_cast<uint32_t>(pictures.size()));
    out.Align(ImageArchive::kEntries);
    const size_t entries = out.Size();
    out.Zeros(pictures.size() * ImageArchive::kEntrySize);
    for (size_t i = 0; i < pictures.size(); i++) {
        const std::string& name = pictures[i].name;
        // A name has to be shorter than its field, which leaves a zero behind it.
        if (name.size() >= ImageArchive::kEntryNameSize) throw std::runtime_error("The name " + name + " is too long");
        const size_t entry = entries + i * ImageArchive::kEntrySize;
        out.SetText(entry + ImageArchive::kEntryName, name);
        // The picture's offset from the start of the archive, known only now that those before it
        // are written.
        out.Set(entry + ImageArchive::kEntryPicture, static_cast<uint32_t>(out.Size()));
        out.PutBytes(pictures[i].tim2);
        out.Align(16);
    }
    return out.Take();
}
