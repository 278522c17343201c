#include "disc/settings.h"

#include <sstream>

#include "disc/source.h"

void ReadSettings(const std::filesystem::path& source, Settings settings) {
    std::istringstream lines(ReadTextSource(source));
    std::string line;
    for (int number = 1; std::getline(lines, line); number++) {
        std::istringstream words(line.substr(0, line.find('#')));
        std::string key;
        if (!(words >> key)) continue;
        const auto name = settings.names.extract(key);
        const auto numbers = settings.numbers.extract(key);
        if (!name && !numbers) throw SourceError(source, number, "there is no setting \"" + key + "\"");
        if (name && !(words >> *name.mapped())) throw SourceError(source, number, key + " needs a name");
        if (!numbers) continue;
        for (int* value : numbers.mapped()) {
            if (!(words >> *value) || *value <= 0) throw SourceError(source, number, key + " needs a number above 0");
        }
    }
    if (!settings.names.empty()) throw SourceError(source, "has no line for " + settings.names.begin()->first);
    if (!settings.numbers.empty()) throw SourceError(source, "has no line for " + settings.numbers.begin()->first);
}
