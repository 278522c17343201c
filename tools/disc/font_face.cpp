/*
 * Finds a font file in the system's font folders, opens it with FreeType at one pixel height and
 * renders letters from it. The constructor hands over a complete Library or throws, and the
 * destructor closes it. Draw keeps no picture: it loads a letter into the face's glyph slot and
 * passes the pixels to a callback.
 */
#include "disc/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>

#include "disc/source.h"

namespace fs = std::filesystem;

struct FontFace::Library {
    FT_Library library = nullptr;
    FT_Face face = nullptr;

    ~Library() {
        // The face goes first, because closing the library also frees the faces opened from it.
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

static fs::path FindFont(const fs::path& source, const std::string& name) {
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
        std::error_code error;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, error)) {
            // The slash makes the name match whole path parts: Sans.ttf doesn't find
            // DejaVuSans.ttf.
            if (entry.path().string().ends_with("/" + name)) return entry.path();
        }
    }
    throw SourceError(source, "the font " + name + " isn't installed (./play installs the packages with fonts)");
}

FontFace::FontFace(const fs::path& source, const std::string& name, int size) {
    const fs::path font = FindFont(source, name);
    auto opened = std::make_unique<Library>();
    // The first failure ends the chain, and the unique_ptr then closes whatever was opened.
    if (FT_Init_FreeType(&opened->library) || FT_New_Face(opened->library, font.c_str(), 0, &opened->face) ||
        FT_Set_Pixel_Sizes(opened->face, 0, static_cast<FT_UInt>(size))) {
        throw SourceError(font, "isn't a font that can be drawn");
    }
    library = opened.release();
}

FontFace::~FontFace() { delete library; }

void FontFace::Draw(char32_t letter, int cellWidth, int cellHeight, int baseline,
                    const std::function<void(int, int, uint8_t)>& put) const {
    if (FT_Load_Char(library->face, letter, FT_LOAD_RENDER)) return;
    const FT_GlyphSlot glyph = library->face->glyph;
    const int width = static_cast<int>(glyph->bitmap.width);
    const int centred = glyph->bitmap_left + (cellWidth - static_cast<int>(glyph->advance.x >> 6)) / 2;
    // Keeps x from going negative; a letter wider than its cell starts at 0 and loses its right
    // side.
    const int left = std::clamp(centred, 0, std::max(0, cellWidth - width));
    const int top = baseline - glyph->bitmap_top;
    for (int row = 0; row < static_cast<int>(glyph->bitmap.rows); row++) {
        for (int column = 0; column < width; column++) {
            const int x = left + column, y = top + row;
            const uint8_t coverage = glyph->bitmap.buffer[row * glyph->bitmap.pitch + column];
            if (coverage && x < cellWidth && y >= 0 && y < cellHeight) put(x, y, coverage);
        }
    }
}
