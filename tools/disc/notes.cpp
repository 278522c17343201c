/*
 * Gathers what is made, used and flawed in sets that the whole file shares, and prints notes to
 * stderr. Names are compared only in ReportMissing(), so a use may be told before the making. It
 * then empties the sets, and the next round starts anew.
 */
#include "disc/notes.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <tuple>

#include "disc/source.h"

namespace {

struct Use {
    Made kind;
    std::string name;
    std::string file;
    std::string what;
    int line = 0;
    std::string instead = {};
    // Compares all fields from the top down, so a use told twice is kept once, and notes come out
    // by kind, then name, then file.
    auto operator<=>(const Use&) const = default;
};

std::set<std::pair<Made, std::string>> made;
std::set<Use> uses;
std::set<Use> flaws;
std::set<std::string> said;  // what lies in many places by links is noted once

void Say(const SourceError& note) {
    if (said.insert(note.what()).second) std::fprintf(stderr, "Note: %s\n", note.what());
}

}  // namespace

void Note(const std::filesystem::path& file, const std::string& what) { Say(SourceError(file, what)); }

void Note(const std::filesystem::path& file, int line, const std::string& what) { Say(SourceError(file, line, what)); }

void NoteMade(Made kind, const std::string& name) { made.emplace(kind, name); }

void NoteUse(Made kind, const std::string& name, const std::filesystem::path& file, const std::string& what, int line,
             const std::string& instead) {
    uses.insert({kind, name, file.string(), what, line, instead});
}

void NoteFlaw(Made kind, const std::string& name, const std::filesystem::path& file, const std::string& what) {
    flaws.insert({kind, name, file.string(), what});
}

void ReportMissing() {
    for (const Use& flaw : flaws) {
        const auto isMeant = [&](const Use& use) { return use.kind == flaw.kind && use.name == flaw.name; };
        // A flaw in something that nobody uses is passed over in silence.
        if (std::ranges::any_of(uses, isMeant)) Note(flaw.file, flaw.what);
    }
    for (const Use& use : uses) {
        // What stands in must be of the same kind.
        if (made.contains({use.kind, use.name}) || made.contains({use.kind, use.instead})) continue;
        use.line > 0 ? Note(use.file, use.line, use.what) : Note(use.file, use.what);
    }
    // Emptied only now, since the loops above still print through `said`.
    made.clear();
    uses.clear();
    flaws.clear();
    said.clear();
}
