#include "disc/font_writer.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <map>
#include <sstream>

#include "disc/source.h"

namespace fs = std::filesystem;

struct FontSettings {
    std::string font;
    int size = 0;
    int cellWidth = 0, cellHeight = 0;
    int baseline = 0;
    int firstLetter = 0, lastLetter = 0;
    int columns = 0;
};

static FontSettings ReadSettings(const fs::path& source) {
    FontSettings settings;
    std::map<std::string, std::vector<int*>> numbers{
        {"size", {&settings.size}},         {"cell", {&settings.cellWidth, &settings.cellHeight}},
        {"baseline", {&settings.baseline}}, {"letters", {&settings.firstLetter, &settings.lastLetter}},
        {"columns", {&settings.columns}},
    };
    std::istringstream lines(ReadTextSource(source));
    std::string line;
    for (int number = 1; std::getline(lines, line); number++) {
        std::istringstream words(line.substr(0, line.find('#')));
        std::string key;
        if (!(words >> key)) continue;
        if (key == "font") {
            words >> settings.font;
            continue;
        }
        const auto setting = numbers.find(key);
        if (setting == numbers.end()) throw SourceError(source, number, "there is no setting \"" + key + "\"");
        for (int* value : setting->second) {
            if (!(words >> *value) || *value <= 0) throw SourceError(source, number, key + " needs a number above 0");
        }
        numbers.erase(setting);
    }
    if (settings.font.empty()) throw SourceError(source, "names no font");
    if (!numbers.empty()) throw SourceError(source, "has no line for " + numbers.begin()->first);
    if (settings.lastLetter < settings.firstLetter) throw SourceError(source, "ends its letters before they begin");
    return settings;
}

static fs::path FindFont(const fs::path& source, const std::string& name) {
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
        std::error_code error;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, error)) {
            if (entry.path().filename() == name) return entry.path();
        }
    }
    throw SourceError(source, "the font " + name + " isn't installed (Debian has it in fonts-dejavu-core)");
}

DiscPicture DrawFont(const fs::path& source) {
    const FontSettings settings = ReadSettings(source);
    const fs::path font = FindFont(source, settings.font);
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    if (FT_Init_FreeType(&library) || FT_New_Face(library, font.c_str(), 0, &face) ||
        FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(settings.size))) {
        throw SourceError(font, "isn't a font that can be drawn");
    }

    const int letters = settings.lastLetter - settings.firstLetter + 1;
    const int rows = (letters + settings.columns - 1) / settings.columns;
    DiscPicture picture{
        .width = settings.columns * settings.cellWidth, .height = rows * settings.cellHeight, .bytesPerPixel = 3};
    picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height) * 3);

    for (int i = 0; i < letters; i++) {
        if (FT_Load_Char(face, static_cast<FT_ULong>(settings.firstLetter + i), FT_LOAD_RENDER)) continue;
        const FT_GlyphSlot glyph = face->glyph;
        const int width = static_cast<int>(glyph->bitmap.width);
        const int centred = glyph->bitmap_left + (settings.cellWidth - static_cast<int>(glyph->advance.x >> 6)) / 2;
        const int left = std::clamp(centred, 0, std::max(0, settings.cellWidth - width));
        const int top = settings.baseline - glyph->bitmap_top;
        for (int row = 0; row < static_cast<int>(glyph->bitmap.rows); row++) {
            for (int column = 0; column < width; column++) {
                const int x = left + column, y = top + row;
                if (x >= settings.cellWidth || y < 0 || y >= settings.cellHeight) continue;
                const int pictureX = i % settings.columns * settings.cellWidth + x;
                const int pictureY = i / settings.columns * settings.cellHeight + y;
                const uint8_t grey = glyph->bitmap.buffer[row * glyph->bitmap.pitch + column];
                std::fill_n(&picture.pixels[static_cast<size_t>(pictureY * picture.width + pictureX) * 3], 3, grey);
            }
        }
    }
    FT_Done_Face(face);
    FT_Done_FreeType(library);
    return picture;
}
