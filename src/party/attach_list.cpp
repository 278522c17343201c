// What can be fitted to weapons.

#include "party/item_tables_local.h"

using enum Item::Number;

constexpr std::array<ATTACH_LIST, kAttachments> AttachList = [] {
    constexpr int8_t kSingle = 3;  // what a fitting for one thing gives
    constexpr int kHours = 12;

    std::array<ATTACH_LIST, kAttachments> list{};
    auto at = [&list](int item) -> ATTACH_LIST& { return list.at(static_cast<size_t>(item - kFirstAttachment)); };
    for (int item = kFirstAttachment; item < kFirstAttachment + kAttachments; item++) {
        at(item).number = static_cast<int16_t>(item);
    }
    for (int element = 0; element < kElements; element++) at(Ember + element).element[element] = kSingle;
    for (int family = 0; family < kFamilies; family++) at(Woodworm + family).monster[family] = kSingle;
    // Each hour strikes a value, an element and two families; the whole day all of them.
    for (int hour = 0; hour < kHours; hour++) {
        ATTACH_LIST& gem = at(FirstHour + hour);
        gem.value[hour % kWeaponValues] = 5;
        gem.element[hour % kElements] = 10;
        gem.monster[hour % kFamilies] = 5;
        gem.monster[(hour + 5) % kFamilies] = 5;
    }
    ATTACH_LIST& day = at(WholeDay);
    day.value[kPower] = 10;
    for (int8_t& value : day.element) value = 10;
    for (int8_t& value : day.monster) value = kSingle;
    return list;
}();
