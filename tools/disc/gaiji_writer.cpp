/*
 * Builds one 8-bit texture with a shared palette from two sizes of a font and a PNG of pictures.
 * The first kWhites colours serve the letters, and the PNG's colours follow them. Both sets of
 * letters use the same table of cells, the small one shifted to the right. The pictures are copied
 * last, into the top left corner.
 */
#include "disc/gaiji_writer.h"

#include "disc/font_face.h"
#include "disc/message_letters.h"
#include "disc/settings.h"
#include "disc/source.h"
#include "script/gaiji.h"

static constexpr int kWhites = 64;  // the first colours: white, from transparent to opaque
static constexpr int kColours = 256;

static void DrawLetters(DiscPicture& picture, const FontFace& font, int baseline, int shift) {
    for (size_t i = 0; i < MessageLetters().size(); i++) {
        // Letters and table entries are paired by position, so their order must agree.
        const GAIJI_DATA& cell = GaijiDataTbl[MessageFile::kFirstLetter - MessageFile::kGaiji + i];
        font.Draw(MessageLetters()[i], cell.w, cell.h, baseline, [&](int x, int y, uint8_t coverage) {
            const int pixel = (cell.v + y) * picture.width + cell.u + shift + x;
            // Coverage 255 becomes colour 63 and 128 becomes 31; below 5 it rounds down to the
            // transparent colour 0.
            picture.pixels[static_cast<size_t>(pixel)] = static_cast<uint8_t>(coverage * (kWhites - 1) / 255);
        });
    }
}

DiscPicture DrawGaiji(const std::filesystem::path& source) {
    std::string fontName, picturesName;
    int large = 0, largeBaseline = 0, small = 0, smallBaseline = 0;
    ReadSettings(source, {.names = {{"font", &fontName}, {"pictures", &picturesName}},
                          .numbers = {{"large", {&large, &largeBaseline}}, {"small", {&small, &smallBaseline}}}});

    DiscPicture picture{.width = kGaijiTextureWidth, .height = kGaijiTextureHeight, .bytesPerPixel = 1};
    picture.pixels.resize(static_cast<size_t>(picture.width * picture.height));
    for (int i = 0; i < kWhites; i++) {
        // Alpha is in the top byte and ends at 128, which the console takes as opaque.
        picture.colours.push_back(0xFFFFFF | static_cast<uint32_t>(i * 128 / (kWhites - 1)) << 24);
    }
    DrawLetters(picture, FontFace(source, fontName, large), largeBaseline, 0);
    DrawLetters(picture, FontFace(source, fontName, small), smallBaseline, kGaijiSmallSet);

    const std::filesystem::path file = source.parent_path() / picturesName;
    const DiscPicture pictures = ReadPng(file);
    const bool fits = pictures.width <= kGaijiLetterLeft && pictures.height <= picture.height;
    // Only 192 colours are left behind the whites, since a pixel's byte can't name more than 256.
    if (pictures.bytesPerPixel != 1 || pictures.colours.size() > kColours - kWhites || !fits) {
        throw SourceError(file, "must have a palette of at most 192 colours and at most 128 x 288 pixels");
    }
    picture.colours.insert(picture.colours.end(), pictures.colours.begin(), pictures.colours.end());
    for (int i = 0; i < pictures.width * pictures.height; i++) {
        const int pixel = i / pictures.width * picture.width + i % pictures.width;
        // Indices move up with their palette: the PNG's colour 0 becomes 64. Empty pixels are
        // copied as well and replace what was there.
        picture.pixels[static_cast<size_t>(pixel)] =
            static_cast<uint8_t>(kWhites + pictures.pixels[static_cast<size_t>(i)]);
    }
    return picture;
}
