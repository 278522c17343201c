#include "disc/notes.h"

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
    auto operator<=>(const Use&) const = default;
};

std::set<std::pair<Made, std::string>> made;
std::set<Use> uses;

}  // namespace

void Note(const std::filesystem::path& file, const std::string& what) {
    std::fprintf(stderr, "Note: %s\n", SourceError(file, what).what());
}

void Note(const std::filesystem::path& file, int line, const std::string& what) {
    std::fprintf(stderr, "Note: %s\n", SourceError(file, line, what).what());
}

void NoteMade(Made kind, const std::string& name) { made.emplace(kind, name); }

void NoteUse(Made kind, const std::string& name, const std::filesystem::path& file, const std::string& what) {
    uses.insert({kind, name, file.string(), what});
}

void ReportMissing() {
    for (const Use& use : uses) {
        if (!made.contains({use.kind, use.name})) Note(use.file, use.what);
    }
    made.clear();
    uses.clear();
}
