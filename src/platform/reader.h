// Bounded reading of little-endian data from outside: disc files, card files, scripts, messages.
//
// Nothing outside the data is ever read. What doesn't lie inside reads as 0 or as empty; Has() tells beforehand. Data
// may start at any address.

#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

using Bytes = std::span<std::byte>;
using ConstBytes = std::span<const std::byte>;

inline std::string_view AsText(ConstBytes data) { return {reinterpret_cast<const char*>(data.data()), data.size()}; }

class Reader {
public:
    Reader() = default;
    explicit Reader(ConstBytes data) : data(data) {}

    size_t Size() const { return data.size(); }
    bool Has(size_t offset, size_t size) const { return offset <= data.size() && size <= data.size() - offset; }

    uint8_t U8(size_t offset) const { return Read<uint8_t>(offset); }
    int16_t S16(size_t offset) const { return Read<int16_t>(offset); }
    uint16_t U16(size_t offset) const { return Read<uint16_t>(offset); }
    int32_t S32(size_t offset) const { return Read<int32_t>(offset); }
    uint32_t U32(size_t offset) const { return Read<uint32_t>(offset); }
    uint64_t U64(size_t offset) const { return Read<uint64_t>(offset); }
    float F32(size_t offset) const { return Read<float>(offset); }

    // Empty unless all of it lies inside.
    ConstBytes Sub(size_t offset, size_t size) const {
        return Has(offset, size) ? data.subspan(offset, size) : ConstBytes();
    }
    ConstBytes From(size_t offset) const { return offset <= data.size() ? data.subspan(offset) : ConstBytes(); }

    // A text field of at most `room` characters: up to its zero byte, the end of the field or the end of the data.
    std::string_view Text(size_t offset, size_t room) const {
        if (offset >= data.size()) return {};
        if (room > data.size() - offset) room = data.size() - offset;
        const char* text = reinterpret_cast<const char*>(data.data()) + offset;
        return {text, strnlen(text, room)};
    }

private:
    template <typename T>
    T Read(size_t offset) const {
        static_assert(std::endian::native == std::endian::little);
        T value{};
        if (Has(offset, sizeof value)) std::memcpy(&value, data.data() + offset, sizeof value);
        return value;
    }

    ConstBytes data;
};
