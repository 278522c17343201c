// Image archives, the pictures in them, and the lists by which texture blocks are loaded.

#include <algorithm>
#include <charconv>
#include <optional>

#include "core/archive.h"
#include "core/formats.h"
#include "graphics/texture.h"

// Finds TIM2 pictures inside image archives and enters them as textures, block by block.
// ReadPicture looks up an archive entry and has ReadTim2 describe the picture without copying its
// pixels, and EnterIMGFile hands each readable one to the texture manager. The LoadTextureBlock
// variants walk a list through LoadBlocks, where an entry is either an archive or the text of a
// render target. The descriptions point into the archive's bytes, so these must stay in place for
// as long as a description is used.
static constexpr size_t kColourSize = 4;

// The first picture of a TIM2 file, where it lies. Nothing: it isn't whole or not of a known kind.
static std::optional<TEXTURE_IMAGE> ReadTim2(ConstBytes file) {
    const Reader picture(Reader(file).From(Tim2::kPictureHeader));
    TEXTURE_IMAGE image{.width = picture.U16(Tim2::kWidth), .height = picture.U16(Tim2::kHeight)};
    size_t bits = 0, colours = 0;
    switch (picture.U8(Tim2::kImageType)) {
        case Tim2::k16Bit: bits = 16; break;
        case Tim2::k24Bit: bits = 24; break;
        case Tim2::k32Bit: bits = 32; break;
        case Tim2::k4BitIndexed: bits = 4, colours = 16; break;
        case Tim2::k8BitIndexed: bits = 8, colours = 256; break;
        default: return {};
    }
    // Whole bytes only: 8 bits give 1 and 24 give 3, but a 4-bit picture gets 0.
    image.bytesPerPixel = static_cast<int>(bits / 8);
    image.tex1 = picture.U64(Tim2::kTex1);

    size_t offset = picture.U16(Tim2::kHeaderSize);
    // The palette follows the pixels of all levels. With a header of 48 bytes and an image size of
    // 4096 it starts at 48 + 4096 = 4144.
    const size_t clut = offset + picture.U32(Tim2::kImageSize);
    // A level count of 0 is read as 1, and one beyond the array is cut to its length.
    const size_t levels = std::clamp<size_t>(picture.U8(Tim2::kLevels), 1, std::size(image.level));
    for (size_t i = 0; i < levels; i++) {
        // Each level halves both sides: a 64 x 32 picture has 32 x 16 = 512 pixels at level 1,
        // which is 512 bytes with 8 bits and 256 with 4.
        const size_t pixels = static_cast<size_t>(image.width >> i) * static_cast<size_t>(image.height >> i);
        image.level[i] = picture.Sub(offset, pixels * bits / 8);
        // The first empty level ends the chain, so the levels kept have no gaps.
        if (image.level[i].empty()) break;
        offset += picture.U32(Tim2::kLevelSizes + i * 4);
    }
    image.clut = picture.Sub(clut, colours * kColourSize);
    // Smaller levels may be missing, but the first one and the palette of an indexed picture may
    // not.
    if (image.level[0].empty() || (colours > 0 && image.clut.empty())) return {};
    return image;
}

// The file's own count is trusted only as far as entries fit: a count of 10 with room for 3 gives
// 3. The size is checked first, as the subtraction would wrap around on a shorter archive.
static size_t CountPictures(ConstBytes archive) {
    if (archive.size() < ImageArchive::kEntries) return 0;
    const size_t room = (archive.size() - ImageArchive::kEntries) / ImageArchive::kEntrySize;
    return std::min<size_t>(Reader(archive).U32(ImageArchive::kCount), room);
}

namespace {
struct NamedImage {
    std::string_view name;
    TEXTURE_IMAGE image;
};
}  // namespace

static std::optional<NamedImage> ReadPicture(ConstBytes archive, size_t index) {
    if (index >= CountPictures(archive)) return {};
    const Reader reader(archive);
    const size_t entry = ImageArchive::kEntries + index * ImageArchive::kEntrySize;
    std::optional<TEXTURE_IMAGE> image = ReadTim2(reader.From(reader.U32(entry + ImageArchive::kEntryPicture)));
    if (!image) return {};
    image->layout32 = image->bytesPerPixel == 1 && reader.Text(0, 3) == ImageArchive::kConverted;
    return NamedImage{reader.Text(entry + ImageArchive::kEntryName, ImageArchive::kEntryNameSize), *image};
}

void CTextureManager::EnterIMGFile(ConstBytes archive, int block, int mipmap, bool inPlace) {
    for (size_t i = 0; i < CountPictures(archive); i++) {
        std::optional<NamedImage> picture = ReadPicture(archive, i);
        // A picture that can't be read is passed over; those after it are still entered.
        if (!picture) continue;
        TEXTURE_IMAGE& image = picture->image;
        if (!mipmap) std::fill(image.level + 1, std::end(image.level), ConstBytes());
        // inPlace is asked first, so a negative block means a fixed texture only without it.
        if (inPlace) {
            EnterTextureEX(block, picture->name, image);
        } else if (block < 0) {
            EnterFixTexture(picture->name, image);
        } else {
            EnterTexture(block, picture->name, image);
        }
    }
}

// Render targets stand in lists by their names: "#name#width#height#bytes per pixel". False: another text.
static bool GetDummyInfo(std::string_view text, std::string_view* name, TEXTURE_IMAGE* target) {
    if (!text.starts_with('#')) return false;
    const auto nextField = [&text] {
        text.remove_prefix(std::min<size_t>(1, text.size()));
        const std::string_view field = text.substr(0, text.find('#'));
        text.remove_prefix(field.size());
        return field;
    };
    const auto nextNumber = [&nextField](int value) {
        // Seven digits at most always fit an int. If no number can be read, from_chars leaves
        // value alone and the default stands: "#glow#128##2" gives width 128, height 32 and 2
        // bytes per pixel.
        const std::string_view digits = nextField().substr(0, 7);
        std::from_chars(digits.data(), digits.data() + digits.size(), value);
        return value;
    };
    *name = nextField();
    target->width = nextNumber(32);
    target->height = nextNumber(32);
    target->bytesPerPixel = nextNumber(4);
    return true;
}

static bool EnterTarget(CTextureManager& manager, int block, std::string_view text) {
    std::string_view name;
    TEXTURE_IMAGE target;
    if (!GetDummyInfo(text, &name, &target)) return false;
    manager.EnterTexture(block, name, target);
    return true;
}

// Calls `enter` with the list's entries, block after block.
template <typename Entry, typename Enter>
static int LoadBlocks(CTextureManager& manager, int block, std::span<const Entry> list, Enter enter) {
    // Entries from the end mark on are dropped; a list without a mark is used whole.
    list = list.first(static_cast<size_t>(std::ranges::find_if(list, &Entry::IsEnd) - list.begin()));
    for (int b = 0; b < kTextureBlocks; b++) {
        const auto belongs = [b](const Entry& entry) { return entry.block == b; };
        // A negative block asks for all of them. A block that no entry names is never begun, so
        // its contents aren't touched from here.
        if ((block >= 0 && b != block) || std::ranges::none_of(list, belongs)) continue;
        manager.BeginEnterTextureBlock(b);
        for (const Entry& entry : list) {
            if (belongs(entry)) enter(entry);
        }
        manager.EndEnterTextureBlock(b);
    }
    return 0;
}

int CTextureManager::LoadTextureBlock(int block, std::span<const LOADTEXTURE_INFO> list, Bytes readBuffer) {
    return LoadBlocks(*this, block, list, [&](const LOADTEXTURE_INFO& entry) {
        int size = 0;
        // The target test comes first, so a target's text is never looked for as a file. Each file
        // is read over the one before it in readBuffer.
        if (EnterTarget(*this, entry.block, entry.fileName) || !LoadFile2(entry.fileName, readBuffer, &size)) return;
        EnterIMGFile(readBuffer.first(static_cast<size_t>(size)), entry.block, entry.mipmap, false);
    });
}

int CTextureManager::LoadTextureBlock(int block, std::span<const LOADTEXTURE_INFO2> list) {
    return LoadBlocks(*this, block, list, [&](const LOADTEXTURE_INFO2& entry) {
        if (!EnterTarget(*this, entry.block, entry.target)) EnterIMGFile(entry.data, entry.block, entry.mipmap, false);
    });
}

int CTextureManager::LoadTextureBlockEX(int block, std::span<const LOADTEXTURE_INFO2> list) {
    return LoadBlocks(*this, block, list, [&](const LOADTEXTURE_INFO2& entry) {
        if (!EnterTarget(*this, entry.block, entry.target)) EnterIMGFile(entry.data, entry.block, entry.mipmap, true);
    });
}

void CTextureManager::EnterFixTextureZ(ConstBytes archive) {
    const std::optional<NamedImage> picture = ReadPicture(archive, 0);
    if (!picture) return;
    const TEXTURE_IMAGE& image = picture->image;
    // The picture has to fit the depth buffer's area: exactly as wide as the screen, no higher,
    // and one byte per pixel.
    if (image.width != kFieldWidth || image.height > kFieldHeight || image.bytesPerPixel != 1) return;
    CTexture* texture = TakeRecord(kDepthBufferBlock, picture->name, image);
    if (!texture) return;
    // PSMT8H texels take only the top 8 bits of each 32-bit word, so the picture lies in the depth
    // buffer's own memory beside the lower 24 bits.
    texture->tex0 = PictureTex0(mgZBufferAdr, kPSMT8H, kFieldWidth, kFieldHeight);
    texture->tex0.CBP = kVramTop;
    texture->layout32 = false;
    UploadTexture(*texture);
    texture->ForgetPicture();
}

bool SetTextureInfo(CTexture* texture, std::string_view name, ConstBytes picture) {
    const std::optional<TEXTURE_IMAGE> image = ReadTim2(picture);
    if (image) texture->Describe(name, *image);
    return image.has_value();
}

bool SetTextureInfo(CTexture* texture, ConstBytes archive, int n) {
    // A negative n becomes a huge index, fails the test against the count and leaves the texture
    // as it was.
    const std::optional<NamedImage> picture = ReadPicture(archive, static_cast<size_t>(n));
    if (picture) texture->Describe(picture->name, picture->image);
    return picture.has_value();
}
