#include "dungeon/map_definition.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>

namespace {

struct Signature {
    std::string_view name;
    bool text;    // a string comes first
    int numbers;  // behind it, with commas between all
};
// In the order of MapKeyword, which is also that of comparing: GRD_IMG comes before GRD.
constexpr Signature kSignatures[] = {
    {"GRD_IMG", true, 1},       {"FIRE_IMG", true, 0},      {"GRD", true, 6},         {"FOG", false, 7},
    {"AMBIENT", false, 3},      {"LIGHT_C", false, 7},      {"BG_COL", false, 3},     {"RUN_SPEED", false, 1},
    {"DebugFlag", false, 1},    {"SET_PATH", true, 0},      {"VIEWLEVEL", false, 1},  {"DEF_PATS", false, 0},
    {"DEF_ENDS", false, 0},     {"PT_BASE", true, 5},       {"PT_COLS", true, 1},     {"PT_CAM", true, 1},
    {"PT_FIRE", false, 3},      {"PT_LIGHT", false, 3},     {"PT_GLIGHT", true, 0},   {"PT_WATER", false, 9},
    {"PT_TAKI00", false, 1},    {"BG_MODEL", true, 0},      {"DUMMY_MODEL", true, 0}, {"SARVOKS_PARTS", true, 0},
    {"SARVOKS_COLS", true, 0},  {"PT_DRAW_FLAG", true, 1},  {"PT_MARKER", true, 6},   {"DRAW_FLAG", true, 1},
    {"URA_AMBIENT", false, 3},  {"URA_LIGHT_C", false, 7},  {"URA_FOG", false, 7},    {"URA_BG_COL", false, 3},
    {"MINIMAP_IMG", true, 0},   {"PT_NPC", true, 9},        {"PT_ROT", true, 6},      {"PT_SCALE", true, 9},
    {"PT_HEAL_ZONE", false, 5}, {"PT_HIT_MARKER", true, 6},
};

class DefinitionReader {
public:
    explicit DefinitionReader(std::string_view text) : rest(text) {}

    // False: the text has ended.
    bool SkipSpace() {
        while (!rest.empty()) {
            const size_t length = SpaceLength();
            if (length == 0) return true;
            rest.remove_prefix(length);
        }
        return false;
    }

    // Null, with a message: no keyword stands there.
    const Signature* TakeKeyword() {
        for (const Signature& signature : kSignatures) {
            if (!rest.starts_with(signature.name)) continue;
            rest.remove_prefix(signature.name.size());
            SkipSpace();
            return &signature;
        }
        const std::string_view line = rest.substr(0, LineLength());
        std::printf("TAG SyntaxError!! >>%.*s\n", static_cast<int>(line.size()), line.data());
        return nullptr;
    }

    bool TakeArguments(const Signature& signature, MapLine& line) {
        if (signature.text && !TakeText(line.text)) return false;
        for (int i = 0; i < signature.numbers; i++) {
            if ((signature.text || i > 0) && !TakeComma()) return false;
            if (!TakeNumber(line.value[i])) return false;
        }
        return true;
    }

    void SkipLine() { rest.remove_prefix(std::max<size_t>(LineLength(), !rest.empty())); }

private:
    // Lines end with two characters; one alone isn't space.
    size_t SpaceLength() const {
        if (rest.starts_with(' ') || rest.starts_with('\t')) return 1;
        if (rest.starts_with("\r\n") || rest.starts_with("\x81\x40")) return 2;
        return rest.starts_with("//") ? LineLength() : 0;
    }
    size_t LineLength() const { return std::min(rest.find("\r\n"), rest.size()); }

    bool TakeComma() {
        if (!rest.starts_with(',')) return false;
        rest.remove_prefix(1);
        SkipSpace();
        return true;
    }

    template <size_t Size>
    bool TakeText(char (&out)[Size]) {
        if (!rest.starts_with('"')) return false;
        const size_t length = rest.find('"', 1) - 1;
        if (length >= Size) return false;
        rest.substr(1, length).copy(out, length);
        out[length] = 0;
        rest.remove_prefix(length + 2);
        SkipSpace();
        return true;
    }

    bool TakeNumber(float& out) {
        size_t length = 0;
        if (rest.starts_with("ON") || rest.starts_with("OFF")) {
            out = rest[1] == 'N';
            length = rest[1] == 'N' ? 2 : 3;
        } else {
            char digits[33] = {};
            while (length < sizeof digits - 1 && length < rest.size() && IsNumeral(rest[length])) {
                digits[length] = rest[length];
                length++;
            }
            if (length == 0 || digits[0] == '.') return false;
            out = std::strtof(digits, nullptr);
        }
        rest.remove_prefix(length);
        SkipSpace();
        return true;
    }
    static bool IsNumeral(char c) { return c == '-' || c == '.' || (c >= '0' && c <= '9'); }

    std::string_view rest;
};

}  // namespace

void ReadMapDefinition(std::string_view text, MapDefinition& out) {
    out.count = 0;
    DefinitionReader reader(text);
    while (reader.SkipSpace()) {
        const Signature* signature = reader.TakeKeyword();
        if (!signature) {
            reader.SkipLine();
            continue;
        }
        if (out.count == MapDefinition::kLines) {
            std::printf("arg line level err!!\n");
            return;
        }
        MapLine& line = out.line[out.count];
        line = {.keyword = static_cast<MapKeyword>(signature - kSignatures)};
        if (reader.TakeArguments(*signature, line)) {
            out.count++;
        } else {
            std::printf("def Error:%.*s\n", static_cast<int>(signature->name.size()), signature->name.data());
            reader.SkipLine();
        }
    }
}
