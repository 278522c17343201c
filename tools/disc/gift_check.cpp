/*
 * Compares what scripts give with what gifts.rows lists, and notes the differences in both
 * directions. NoteScript runs Gifts over the tokens of a script and gathers the result by place in
 * `given`; CheckGifts then takes all of it and leaves `given` empty. Scripts therefore have to be
 * noted before the check. Gifts works on words alone, without running anything: it follows
 * constants, arguments handed on and values returned.
 */
#include "disc/gift_check.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "disc/notes.h"
#include "disc/row_source.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

// By place, such as "e01", and by thing: where a script gives it.
std::map<std::string, std::map<int, Token>> given;

// Collects constants and functions when made; Find then does the search. It refers to the caller's
// tokens, which must outlive it, but what it finds are copies.
class Gifts {
public:
    explicit Gifts(const std::vector<Token>& tokens) : tokens(tokens) {
        for (size_t i = 0; i + 3 < tokens.size(); i++) {
            const bool isDefault = i > 0 && tokens[i - 1].text == "default";
            const std::string& name = tokens[i + 1].text;
            // The value is the third word after const, as in const NAME = 5. A default gives way
            // to a declaration without that word, whichever comes first.
            if (tokens[i].text == "const" && (!isDefault || !constants.contains(name))) constants[name] = tokens[i + 3];
            if (tokens[i].text == "function" && (!isDefault || !functions.contains(name))) functions[name] = i + 3;
        }
    }

    // Whatever reaches SITEM_GET, by way of other functions, too.
    std::map<int, Token> Find() {
        std::map<int, Token> found;
        givers = {{"SITEM_GET", 0}};
        // Repeats until a round adds no giver, as a function may call one that is recognised only
        // later. Functions are added at most once, so this ends.
        for (size_t before = 0; before < givers.size();) {
            before = givers.size();
            for (const auto& [name, start] : functions) FindGiver(name, start);
        }
        for (size_t i = 0; i + 1 < tokens.size(); i++) {
            const Token* const thing = GivenBy(i);
            if (!thing) continue;
            NoteThing(*thing, found);
            const auto chooses = functions.find(thing->text);
            if (chooses == functions.end()) continue;
            // The argument may itself be a call: for SITEM_GET(Pick()) the word after each return
            // in Pick counts as given.
            for (size_t at = chooses->second, end = EndOf(at); at < end; at++) {
                if (tokens[at].text == "return") NoteThing(tokens[at + 1], found);
            }
        }
        return found;
    }

private:
    // A function that hands on one of its own arguments gives, too. Its arguments begin at `start`.
    void FindGiver(const std::string& name, size_t start) {
        std::vector<std::string> own;
        size_t at = start;
        for (; tokens[at].text != ")"; at++) {
            // The word before a comma or the closing bracket is the argument's name.
            if (tokens[at + 1].text == "," || tokens[at + 1].text == ")") own.push_back(tokens[at].text);
        }
        for (const size_t end = EndOf(at); at < end; at++) {
            const Token* const thing = GivenBy(at);
            const auto handedOn = thing ? std::ranges::find(own, thing->text) : own.end();
            // With function Give(who, item) { SITEM_GET(item); } this stores 1 for Give. A
            // function keeps the first position found.
            if (handedOn != own.end()) givers.emplace(name, handedOn - own.begin());
        }
    }

    // Goes on to the next opening brace and returns the index behind the brace that closes it.
    // There must be a body ahead.
    size_t EndOf(size_t at) const {
        while (tokens[at].text != "{") at++;
        int depth = 0;
        do depth += (tokens[at].text == "{") - (tokens[at].text == "}");
        while (++at < tokens.size() && depth > 0);
        return at;
    }

    // The argument's first word, if a call stands here that gives something. Null: none does.
    const Token* GivenBy(size_t call) const {
        const auto giver = givers.find(tokens[call].text);
        // The name in a function's own declaration also stands before a bracket, but isn't a call.
        if (giver == givers.end() || tokens[call + 1].text != "(" || (call > 0 && tokens[call - 1].text == "function"))
            return nullptr;
        size_t at = call + 2;
        int depth = 0;
        // Only commas outside inner brackets separate arguments: in Give(Pick(a, b), item) the
        // comma after a is passed over, and argument 1 is item.
        for (auto left = giver->second; left > 0 && at < tokens.size(); at++) {
            depth += (tokens[at].text == "(") - (tokens[at].text == ")");
            if (depth == 0 && tokens[at].text == ",") left--;
        }
        return at < tokens.size() ? &tokens[at] : nullptr;
    }

    // Constants are looked up once, so one that names another constant gives nothing. The word
    // kept is the one in the call or return, which lets a note point there and not at the
    // constant.
    void NoteThing(const Token& word, std::map<int, Token>& found) const {
        const auto constant = constants.find(word.text);
        const Token& value = constant == constants.end() ? word : constant->second;
        if (value.kind == Token::kInt && value.number > 0) found.emplace(value.number, word);
    }

    const std::vector<Token>& tokens;
    std::map<std::string, Token> constants;
    std::map<std::string, size_t> functions;  // behind the "(" of their arguments
    std::map<std::string, ptrdiff_t> givers;  // which argument they give
};

}  // namespace

// Rooms lie within their places.
static std::string PlaceOf(const fs::path& script) {
    // Both e01/in/hut/script and e01/script belong to e01.
    const fs::path folder = script.parent_path(), above = folder.parent_path();
    return (above.filename() == "in" ? above.parent_path() : folder).filename().string();
}

void NoteScript(const fs::path& script, const std::vector<Token>& tokens) {
    // merge leaves things already known for the place alone, so the first script noted stays as
    // where.
    given[PlaceOf(script)].merge(Gifts(tokens).Find());
}

void CheckGifts(const fs::path& folder) {
    const fs::path file = folder / "gifts.rows";
    // Taken before the return below, so that nothing stays behind for a later check even without
    // gifts.rows.
    const auto scripts = std::exchange(given, {});
    if (!fs::exists(file)) return;
    const std::map<std::string, int> things = ReadThings(folder);
    std::map<std::string, std::set<int>> listed;
    for (SourceText text(file); text.NextLine(); text.SkipLine()) {
        const bool isAgain = text.Word() == "again";
        const std::string quoted = text.Word(), place = quoted.substr(1, quoted.size() - 2);
        while (text.HasMore()) {
            // After again, each word is a thing; in other rows only a word that follows thing is
            // one.
            if (!isAgain && text.Word() != "thing") continue;
            const std::string name = text.Word();
            if (!things.contains(name)) text.Fail("there is no thing " + name);
            const int thing = things.at(name);
            listed[place].insert(thing);
            const auto script = scripts.find(place);
            if (script == scripts.end() || !script->second.contains(thing))
                Note(file, text.Line(), "no script of " + place + " gives " + name);
        }
    }
    for (const auto& [place, gifts] : scripts) {
        for (const auto& [thing, where] : gifts) {
            // A place without a row gets an empty set here, so everything its scripts give is
            // noted.
            if (listed[place].contains(thing)) continue;
            const auto name = std::ranges::find(things, thing, [](const auto& each) { return each.second; });
            Note(where.file, where.line,
                 "gifts.rows doesn't know that " + place + " gives " +
                     (name == things.end() ? "the thing " + std::to_string(thing) : name->first));
        }
    }
}
