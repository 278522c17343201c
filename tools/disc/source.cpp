#include "disc/source.h"

#include <fstream>
#include <iterator>

std::string RealName(const std::filesystem::path& file) {
    std::error_code error;
    const std::filesystem::path real = std::filesystem::canonical(file, error);
    const bool isItself = error || real == std::filesystem::absolute(file, error).lexically_normal();
    return (isItself ? file : real).string();
}

std::string ReadTextSource(const std::filesystem::path& file) {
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

ByteVector TextBytes(std::string_view text) {
    const auto* bytes = reinterpret_cast<const std::byte*>(text.data());
    return {bytes, bytes + text.size()};
}
