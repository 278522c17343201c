/*
 * Fills the variables that a Settings points to from lines of a key and its values. Each key is
 * taken out of the maps when its line is read, so a second line for it fails like an unknown key,
 * and whatever remains at the end was missing.
 */
#include "disc/settings.h"

#include "disc/source_text.h"

void ReadSettings(const std::filesystem::path& source, Settings settings) {
    SourceText text(source);
    while (text.NextLine()) {
        const std::string key = text.Word();
        const auto name = settings.names.extract(key);
        const auto numbers = settings.numbers.extract(key);
        if (!name && !numbers) text.Fail("there is no setting \"" + key + "\"");
        if (name) *name.mapped() = text.Word();
        if (!numbers) continue;
        for (int* value : numbers.mapped()) {
            *value = text.Whole(0);
            if (*value <= 0) text.Fail(key + " needs a number above 0");
        }
    }
    if (!settings.names.empty()) throw SourceError(source, "has no line for " + settings.names.begin()->first);
    if (!settings.numbers.empty()) throw SourceError(source, "has no line for " + settings.numbers.begin()->first);
}
