/*
 * A set that lives until exit lets each name print once.
 */
#include "core/not_built.h"

#include <cstdio>
#include <set>
#include <string>

void ReportNotBuilt(const char* name) {
    static std::set<std::string> reported;
    if (reported.insert(name).second) std::printf("%s isn't built yet\n", name);
}
