// Letters drawn from a font of the system.

#pragma once

#include <filesystem>
#include <functional>
#include <string>

class FontFace {
public:
    // The end of the path of a file in one of the system's font folders, and the height in pixels. Throws SourceError,
    // naming the source that asks for it.
    FontFace(const std::filesystem::path& source, const std::string& name, int size);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    // Draws a letter in the middle of a cell; what reaches out of it is cut off. `put` gets the pixels that aren't
    // empty, with their coverage from 1 to 255.
    void Draw(char32_t letter, int cellWidth, int cellHeight, int baseline,
              const std::function<void(int x, int y, uint8_t coverage)>& put) const;

private:
    struct Library;
    Library* library;
};
