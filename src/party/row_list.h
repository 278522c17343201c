// A few of something, in the order of the text that it comes from. For the tables that the build makes from texts of
// rows.

#pragma once

template <typename T, int Most>
struct RowList {
    T item[Most] = {};
    int count = 0;

    constexpr const T* begin() const { return item; }
    constexpr const T* end() const { return item + count; }
    constexpr bool Has(const T& value) const {
        for (const T& each : *this) {
            if (each == value) return true;
        }
        return false;
    }
    constexpr void Add(const T& value) {
        if (count == Most) throw "more than there is room for";
        item[count++] = value;
    }
};
