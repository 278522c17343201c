#include "disc/source.h"

#include <fstream>
#include <iterator>

namespace fs = std::filesystem;

std::string RealName(const std::filesystem::path& file) {
    std::error_code error;
    const std::filesystem::path real = std::filesystem::canonical(file, error);
    const bool isItself = error || real == std::filesystem::absolute(file, error).lexically_normal();
    return (isItself ? file : real).string();
}

std::string ReadTextSource(const std::filesystem::path& file) {
    if (fs::is_directory(file)) throw SourceError(file, "is a folder");
    std::ifstream stream(file, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    if (!stream) throw SourceError(file, "can't be read");
    return text;
}

ByteVector ReadSource(const std::filesystem::path& file) { return TextBytes(ReadTextSource(file)); }

void WriteResult(const std::filesystem::path& file, const ByteVector& contents) {
    std::ofstream stream(file, std::ios::binary | std::ios::trunc);
    stream.write(reinterpret_cast<const char*>(contents.data()), static_cast<std::streamsize>(contents.size()));
    stream.close();
    if (!stream) throw SourceError(file, "can't be written");
}

void WriteTable(const fs::path& file, const std::string& table) {
    if (!fs::exists(file) || ReadTextSource(file) != table) WriteResult(file, TextBytes(table));
}

// The folder in which a source lies, as it is in the places that link to its kit: with so many of the links on the way
// there, the others left out.
static fs::path WithLinks(const fs::path& folder, int count) {
    fs::path real, place;
    for (const fs::path& step : folder) {
        real /= step;
        if (step != kKitFolder || !fs::is_symlink(real) || count-- > 0) place /= step;
    }
    return place;
}

fs::path FindBeside(const fs::path& source, const std::string& name) {
    const fs::path folder = source.parent_path();
    // Who links to a kit comes first, and who links to that one before it.
    for (int links = 0;; links++) {
        const fs::path place = WithLinks(folder, links);
        if (fs::exists(place / name) && !fs::equivalent(place / name, source)) return place / name;
        if (place == folder) break;
    }
    // A source that other folders link to brings along what lies where it is itself.
    fs::path real = fs::canonical(source).parent_path();
    if (fs::exists(real / name)) return real / name;
    for (; real.has_relative_path(); real = real.parent_path()) {
        if (fs::exists(real / kKitFolder / name)) return real / kKitFolder / name;
    }
    return {};
}

fs::path FindInFolder(const fs::path& folder, const fs::path& name) {
    if (fs::exists(folder / name)) return folder / name;
    return fs::is_symlink(folder / kKitFolder) ? FindInFolder(folder / kKitFolder, name) : fs::path();
}

ByteVector TextBytes(std::string_view text) {
    const auto* bytes = reinterpret_cast<const std::byte*>(text.data());
    return {bytes, bytes + text.size()};
}
