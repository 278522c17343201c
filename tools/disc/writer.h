// Writing little-endian bytes: the counterpart of the game's reader.

#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

using ByteVector = std::vector<std::byte>;

class Writer {
public:
    size_t Size() const { return bytes.size(); }

    template <typename T>
    void Put(T value) {
        Zeros(sizeof value);
        Set(bytes.size() - sizeof value, value);
    }
    // Overwrites what stands at the offset: for sizes and offsets known later.
    template <typename T>
    void Set(size_t offset, T value) {
        std::memcpy(bytes.data() + offset, &value, sizeof value);
    }
    void SetText(size_t offset, std::string_view text) { std::memcpy(bytes.data() + offset, text.data(), text.size()); }
    void PutBytes(std::span<const std::byte> data) { bytes.insert(bytes.end(), data.begin(), data.end()); }
    // A field of fixed size, filled up with zeros and always ended by one.
    void PutText(std::string_view text, size_t fieldSize) {
        const size_t start = bytes.size();
        Zeros(fieldSize);
        std::memcpy(bytes.data() + start, text.data(), text.size() < fieldSize ? text.size() : fieldSize - 1);
    }
    void Zeros(size_t count) { bytes.resize(bytes.size() + count); }
    void Align(size_t boundary) { bytes.resize((bytes.size() + boundary - 1) / boundary * boundary); }

    ByteVector Take() { return std::move(bytes); }

private:
    ByteVector bytes;
};
