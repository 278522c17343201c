/*
 * Writes, compares and checks the members' names in the save data. Default names are spelled from
 * English text into glyph codes. CheckName holds a stored name against blanks, the names of nobody
 * and the members before it.
 */
#include "party/names.h"

#include <algorithm>

#include "core/numbers.h"
#include "party/save_data.h"

static constexpr int kFirstCapital = 162, kFirstSmall = 188;

struct Name {
    int16_t glyph[kNameLength] = {};

    // Letters of English only.
    constexpr Name(const char* text) {
        for (int i = 0; text[i] != 0; i++) {
            const char c = text[i];
            // 'P' becomes 162 + 15 = 177, 'e' becomes 188 + 4 = 192. The text may have ten letters
            // at most, since only its end stops the loop.
            glyph[i] = static_cast<int16_t>(c >= 'a' ? c - 'a' + kFirstSmall : c - 'A' + kFirstCapital);
        }
    }
};

static constexpr Name kNobodysNames[] = {"Nobody", "Stranger"};

int NameDefaultSet(int member) {
    int16_t* name = SaveData->GetCharaName(member);
    if (name == nullptr) return 0;
    std::ranges::fill(SaveData->charaName[member], 0);
    std::ranges::copy(Name(kMemberRows[member].name).glyph, name);
    return GetMsgLengthCharaName(member);
}

void GlobalNameInit() {
    for (int member = 0; member < kMembers; member++) NameDefaultSet(member);
}

int NameCompare(const int16_t* a, const int16_t* b) {
    // Where nothing was written and where something was deleted looks the same.
    const auto same = [](int x, int y) {
        return x == y || (x == 0 && y == kBlankGlyph) || (x == kBlankGlyph && y == 0);
    };
    return std::equal(a, a + kNameLength, b, same) ? 0 : 1;
}

NameState CheckName(int member) {
    const int16_t* name = SaveData->GetCharaName(member);
    if (name == nullptr) return kNameTaken;
    const bool blank =
        std::all_of(name, name + kNameLength, [](int glyph) { return glyph == 0 || glyph == kBlankGlyph; });
    if (blank) return kNameBlank;
    for (const Name& other : kNobodysNames) {
        if (NameCompare(name, other.glyph) == 0) return kNameTaken;
    }
    // Of two members with the same name only the later one is refused.
    for (int other = 0; other < member; other++) {
        if (NameCompare(name, SaveData->charaName[other]) == 0) return kNameTaken;
    }
    return kNameFree;
}

int GetMsgLengthCharaName(int member) {
    const int16_t* name = SaveData->GetCharaName(member);
    // A name of ten glyphs has no 0 behind it and gives 10. Blanks count as glyphs.
    return name ? static_cast<int>(std::find(name, name + kNameLength, 0) - name) : 0;
}
