/*
 * Checks texts of rows against a grammar that is a text itself, rows.words, and turns each row
 * into a C++ call. ReadRowWords() reads types, groups and words; RowReader then splits each row,
 * walks through it with Take() and TakeArgument(), and adds the call to RowTables. One reader
 * serves all texts in turn, so names from one can be used in later ones, unless its words begin
 * something: then they last only until the next beginning. ReadThings() stands apart and gets
 * numbers and names without the grammar.
 */
#include "disc/row_source.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <set>
#include <vector>

#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

// What a word in capitals stands for.
struct Type {
    enum Is { kWhole, kDecimal, kName, kText, kFile, kOneOf } is = kOneOf;
    float least = 0, most = 0;
    // For kOneOf these are the values allowed; for kFile the second is the pattern of the path.
    std::vector<std::string> words;
    std::string rule;  // as rows.words has it, for who got it wrong
};

// Written as TYPE, then ...N for up to N values, then ! for isNew, then ? for isOptional; all but
// the type can be left out.
struct Argument {
    std::string type;
    int most = 1;
    bool isNew = false;  // the row gives this number or name to something
    bool isEnd = false;  // and all numbers since the one before it
    bool isOptional = false;
};

struct Word {
    std::vector<Argument> arguments;
    std::vector<std::string> groups;  // whose words can follow
    bool repeats = false;
    bool begins = false;  // something whose numbers are its own
    int mostRows = 0;     // 0: as many as one likes
    std::string usage;
};
using Words = std::map<std::string, Word>;

struct RowWords {
    std::map<std::string, Type> types;
    std::map<std::string, Words> groups;
    std::vector<std::pair<std::string, Words>> texts;
};

// --- rows.words

Type ReadType(SourceText& text) {
    Type type;
    while (text.HasMore()) {
        type.words.push_back(text.Word());
        type.rule += (type.rule.empty() ? "" : " ") + type.words.back();
    }
    if (type.words.empty()) text.Fail("what does it stand for?");
    const std::string first = type.words[0];
    if (type.words.size() == 3 && type.words[1] == "to") {
        // "0 to 99" is whole and "0.0 to 1" decimal: the point in the first number alone decides.
        // Lists that fit neither this nor the next case stay kOneOf.
        type.is = first.find('.') == first.npos ? Type::kWhole : Type::kDecimal;
        type.least = text.ToNumber(first);
        type.most = text.ToNumber(type.words[2]);
    } else if (first == "name" || first == "text" || first == "file") {
        type.is = first == "name" ? Type::kName : first == "text" ? Type::kText : Type::kFile;
    }
    return type;
}

Word ReadWord(SourceText& text, const RowWords& known, const std::string& name) {
    Word word;
    word.usage = name;
    while (text.HasMore()) {
        std::string argument = text.Word();
        word.usage += ' ' + argument;
        if (argument == "and" && text.Word() == "again") {
            word.repeats = true;
        } else if (argument[0] == '{') {
            // The name keeps its brace, so the line of the group has to spell it the same way. It
            // is looked up only when rows are read, so a group can come after the words that use
            // it.
            word.groups.push_back(argument);
        } else {
            Argument next;
            // Takes the sign off when it is there. The question mark has to be tried first, as it
            // stands last; what remains must end with the number after the dots.
            const auto ends = [&](char sign) { return argument.back() == sign && (argument.pop_back(), true); };
            next.isOptional = ends('?');
            next.isNew = ends('!');
            const size_t dots = argument.find("...");
            if (dots != argument.npos) next.most = static_cast<int>(text.ToNumber(argument.substr(dots + 3)));
            next.type = argument.substr(0, dots);
            // Unlike groups, types have to stand above the words that use them.
            if (!known.types.contains(next.type)) text.Fail("nothing says what " + next.type + " is");
            // Two new ones of the same type in a row are a range: its first and its last number.
            next.isEnd = next.isNew && !word.arguments.empty() && word.arguments.back().isNew &&
                         word.arguments.back().type == next.type;
            word.arguments.push_back(next);
        }
    }
    return word;
}

RowWords ReadRowWords(const fs::path& file) {
    RowWords known;
    SourceText text(file);
    Words* words = nullptr;
    while (text.NextLine()) {
        std::string word = text.Word();
        if (word == "type") {
            const std::string name = text.Word();
            known.types[name] = ReadType(text);
        } else if (word == "text") {
            // This points into a vector, which may move when it grows. That does no harm, as each
            // new text sets the pointer anew.
            words = &known.texts.emplace_back(text.Word(), Words()).second;
        } else if (word == "group") {
            words = &known.groups[text.Word()];
        } else {
            if (!words) text.Fail("in which text does it stand?");
            // Read from the end, like an argument: "word...3!" begins something and can stand in 3
            // rows.
            const bool begins = word.ends_with('!');
            if (begins) word.pop_back();
            const size_t dots = word.find("...");
            const int most = dots == word.npos ? 0 : static_cast<int>(text.ToNumber(word.substr(dots + 3)));
            word.resize(std::min(dots, word.size()));
            Word& added = (*words)[word] = ReadWord(text, known, word);
            added.begins = begins;
            added.mostRows = most;
        }
    }
    return known;
}

// --- rows

class RowReader {
public:
    // Keeps references only, so folder, words and tables have to outlive the reader.
    RowReader(const fs::path& folder, const RowWords& known, RowTables& tables)
        : folder(folder), known(known), tables(tables) {}

    void Read(const std::string& name, const Words& words) {
        file = folder / name;
        text = SourceText(file);
        begun = 0;
        std::string& calls = tables.calls[name];
        while (text.NextLine()) {
            const std::string first = text.Word();
            Split(text.Rest());
            const auto word = words.find(first);
            if (word == words.end()) text.Fail("unknown word \"" + first + "\"");
            if (word->second.begins) {
                // First checks what the part that ends here has used, then drops its names, so the
                // next can give the same ones again. Both have to happen before Take() notes names
                // of the new part.
                ForgetNames(words);
                begun++;
            }
            const auto isNew = [](const Argument& argument) { return argument.isNew; };
            // A row that names something starts all counts anew, so limits hold for what was named
            // last and not for the whole text.
            if (word->second.begins || std::ranges::any_of(word->second.arguments, isNew)) said.clear();
            // A word that begins something is counted over the whole text, as `said` has just been
            // cleared. With a limit of 3, the fourth row fails.
            const int rows = word->second.begins ? begun : ++said[first];
            if (word->second.mostRows > 0 && rows > word->second.mostRows)
                text.Fail("there is room for " + std::to_string(word->second.mostRows) + " rows with " + first);
            Take(first, word->second);
            std::string all;
            for (const std::string& each : row) all += (all.empty() ? "" : ", ") + each;
            // The row "food 148 Bread" becomes in.food(148, Bread); and the #line before it makes
            // a compiler name the row for a mistake in the call.
            calls +=
                "#line " + std::to_string(text.Line()) + " \"" + file.string() + "\"\nin." + first + '(' + all + ");\n";
        }
        // Where something was begun, the last part still has to be checked, and its names end with
        // it. Otherwise the names stay for the texts that follow.
        if (begun > 0) {
            ForgetNames(words);
        } else {
            CheckNames(words);
        }
    }

private:
    // Texts in quotes stay whole.
    void Split(const std::string& rest) {
        row.clear();
        at = 0;
        for (size_t i = 0; i < rest.size();) {
            if (std::isspace(static_cast<unsigned char>(rest[i]))) {
                i++;
                continue;
            }
            const bool isQuoted = rest[i] == '"';
            // A quotation mark ends a bare word even without a space between them. So no entry of
            // the row is ever empty, which the tests of a first character rely on.
            size_t end = isQuoted ? rest.find('"', i + 1) : rest.find_first_of(" \t\r\"", i);
            if (isQuoted && end == rest.npos) text.Fail("a quotation mark is missing");
            end = isQuoted ? end + 1 : std::min(end, rest.size());
            row.push_back(rest.substr(i, end - i));
            i = end;
        }
    }

    // A word has been read: here comes what it takes, and then all that can follow.
    void Take(const std::string& name, const Word& word) {
        // Goes round again only if a number comes next, so what repeats has to start with one.
        do {
            for (const Argument& argument : word.arguments) TakeArgument(word, argument);
        } while (word.repeats && at < row.size() && IsNumber(row[at]));
        if (word.groups.empty()) {
            // Only the outermost word can tell that something is left over; within a group, the
            // loop of the word outside goes on with it.
            if (depth == 0 && at < row.size()) text.Fail(word.usage + ": " + row[at] + " is one too many");
            return;
        }
        depth++;
        // Runs to the end of the row. An inner word with groups of its own does the same within
        // Take(), so words known only to the outer one can't follow it; an inner word without
        // groups returns after its values.
        while (at < row.size()) {
            const std::string next = row[at++];
            const Word* found = nullptr;
            for (const std::string& group : word.groups) {
                const auto each = known.groups.at(group).find(next);
                if (each != known.groups.at(group).end()) found = &each->second;
            }
            if (!found) text.Fail('"' + next + "\" can't stand there: " + name + " has no such word");
            Take(next, *found);
        }
        depth--;
    }

    void TakeArgument(const Word& word, const Argument& argument) {
        const Type& type = known.types.at(argument.type);
        // Several rows of a word share the room that there is.
        int& count = said[word.usage];
        // With room for 8 and 5 values in an earlier row, this row can take 3. A fourth isn't
        // taken here and is left to Take(), which refuses it unless a word of that spelling may
        // follow.
        const int before = argument.most > 1 ? count : 0;
        for (int i = 0; before + i < argument.most; i++) {
            // The first value has to be there unless it is optional; later ones end the list as
            // soon as something of another look comes.
            const bool canEnd = i > 0 || argument.isOptional;
            const bool isThere = at < row.size();
            if (canEnd && (!isThere || !LooksLike(type, row[at]))) return;
            if (!isThere) text.Fail(word.usage + ": the " + argument.type + " is missing");
            if (argument.most > 1) count++;
            if (type.is == Type::kFile && row[at][0] == '"') {
                // The second word of the type is the pattern; the name goes without its quotation
                // marks.
                const std::string missing = MissingFile(type.words[1], row[at].substr(1, row[at].size() - 2));
                if (!missing.empty()) text.Fail("there is no " + missing);
            } else if (!Fits(type, row[at])) {
                text.Fail(word.usage + ": " + argument.type + " is " + type.rule + ", not " + row[at]);
            }
            if (argument.isEnd) {
                // The first number of the range was noted by the argument before. So 5 and 8 note
                // 6, 7 and 8 here, and 5 and 5 nothing more.
                for (int number = Whole(row[at - 1]) + 1; number <= Whole(row[at]); number++)
                    NoteName(argument, std::to_string(number));
            } else {
                NoteName(argument, row[at]);
            }
            at++;
        }
    }

    static bool IsNumber(const std::string& value) {
        // Looks at the second character after a minus sign, else at the first: "-5" is a number,
        // "-" alone isn't. What follows that digit isn't looked at.
        return std::isdigit(static_cast<unsigned char>(value[value[0] == '-' && value.size() > 1]));
    }
    static bool IsName(const std::string& value) { return std::isupper(static_cast<unsigned char>(value[0])); }

    // Enough to tell it from the next word.
    static bool LooksLike(const Type& type, const std::string& value) {
        // Tells by the first character alone: digit or minus, capital, or quotation mark. So a
        // word in small letters ends a list, while a wrong value of the right look goes on to
        // Fits() and gets a proper message.
        if (type.is == Type::kWhole || type.is == Type::kDecimal) return IsNumber(value);
        return type.is == Type::kName || type.is == Type::kOneOf ? IsName(value) : value[0] == '"';
    }

    int Whole(const std::string& value) const { return static_cast<int>(text.ToNumber(value)); }

    bool Fits(const Type& type, const std::string& value) const {
        switch (type.is) {
            case Type::kName: return IsName(value);
            case Type::kText:
            case Type::kFile: return value[0] == '"';
            case Type::kOneOf: return std::ranges::find(type.words, value) != type.words.end();
            case Type::kWhole:
            case Type::kDecimal: break;
        }
        if (!IsNumber(value)) return false;
        const float number = text.ToNumber(value);
        // Both bounds are allowed. For a whole number, 2.5 fails here though it lies within them.
        return number >= type.least && number <= type.most &&
               (type.is == Type::kDecimal || number == std::floor(number));
    }

    // Something of this name has to lie there, whatever it is made of. "@" counts what has begun.
    std::string MissingFile(std::string place, const std::string& name) const {
        // An empty name means that there is no file, and isn't a mistake.
        if (name.empty()) return {};
        const size_t count = place.find('@');
        if (count != place.npos) place.replace(count, 1, std::to_string(begun));
        place.replace(place.find('*'), 1, name);
        const fs::path file = folder / place;
        std::error_code error;
        // With the error code, a folder that can't be opened gives no entries, so the file counts
        // as missing and the row gets the message.
        for (const fs::directory_entry& entry : fs::directory_iterator(file.parent_path(), error)) {
            // The dot keeps shop2.img from passing for shop.
            if (entry.path().filename().string().starts_with(file.filename().string() + '.')) return {};
        }
        return place;
    }

    // --- What rows give numbers and names to. A name can be used before.

    struct Named {
        std::string type, name, usage;
        int line;
    };

    void NoteName(const Argument& argument, const std::string& name) {
        if (!argument.isNew) {
            // Uses are only gathered here, since the row that gives the name may come later.
            used.push_back({argument.type, name, "", text.Line()});
            return;
        }
        // emplace() leaves an older entry as it is, so the message can give the line that had the
        // name first.
        const auto [there, isNew] = names[argument.type].emplace(name, text.Line());
        if (!isNew)
            text.Fail("line " + std::to_string(there->second) + " has the " + argument.type + ' ' + name + ", too");
        // Takes the number from the front of the row, so a word that names a THING has to have it
        // as its first value.
        if (argument.type == "THING") tables.thingNames += name + " = " + row[0] + ",\n";
    }

    static bool Names(const Words& words, const std::string& type) {
        return std::ranges::any_of(words, [&](const auto& word) {
            return std::ranges::any_of(word.second.arguments,
                                       [&](const Argument& a) { return a.isNew && a.type == type; });
        });
    }

    void CheckNames(const Words& words) {
        for (const Named& use : used) {
            // Types that no row gives names to, such as plain numbers, are passed over. If this
            // text could name the type but hasn't, the use is still a mistake.
            if (!Names(words, use.type) && !names.contains(use.type)) continue;
            // Throws with the line that was kept, as the reader has gone on since then.
            if (!names[use.type].contains(use.name))
                throw SourceError(file, use.line, "there is no " + use.type + ' ' + use.name);
        }
        used.clear();
    }
    void ForgetNames(const Words& words) {
        CheckNames(words);
        // Drops only the types that words of this text can name; what other texts have named
        // stays.
        std::erase_if(names, [&](const auto& each) { return Names(words, each.first); });
    }

    const fs::path& folder;
    const RowWords& known;
    RowTables& tables;

    fs::path file;
    SourceText text;
    std::vector<std::string> row;
    size_t at = 0;  // what comes next in it
    int depth = 0;
    int begun = 0;
    std::map<std::string, std::map<std::string, int>> names;  // by their type, with their line
    std::vector<Named> used;
    // Rows are counted under the word itself, values under its usage.
    std::map<std::string, int> said;  // rows and values of a word, about what has been named last
};

}  // namespace

RowTables ReadRows(const fs::path& folder) {
    const RowWords known = ReadRowWords(folder / "rows.words");
    RowTables tables;
    // A single reader for all texts: names that one leaves behind are known in the next, so the
    // order in rows.words matters.
    RowReader reader(folder, known, tables);
    for (const auto& [name, words] : known.texts) reader.Read(name, words);
    return tables;
}

// Climbs from the folder towards the root and stops at the first things.rows, or at the root if
// there is none. The path has to be absolute for that, since a relative one would run out of
// parents too early.
std::map<std::string, int> ReadThings(fs::path folder) {
    folder = fs::absolute(folder);
    while (!fs::exists(folder / "things.rows") && folder.has_relative_path()) folder = folder.parent_path();
    SourceText text(folder / "things.rows");
    std::map<std::string, int> things;
    while (text.NextLine()) {
        text.Word();
        // Rows whose second word isn't a number are about something else and are skipped. "food
        // 148 Bread" gives Bread the number 148; if a name comes twice, the later row counts.
        const bool isRow = text.HasMore() && std::isdigit(static_cast<unsigned char>(text.Peek()));
        const int number = isRow ? text.Whole(0) : 0;
        if (isRow && text.HasMore()) things[text.Word()] = number;
        text.SkipLine();
    }
    return things;
}
