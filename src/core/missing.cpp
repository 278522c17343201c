/*
 * Remembers names without their kind, so a name printed as one kind stays silent for another.
 */
#include "core/missing.h"

#include <cstdio>
#include <set>
#include <string>

void ReportMissing(const char* kind, std::string_view name) {
    static std::set<std::string, std::less<>> reported;
    if (reported.contains(name)) return;
    reported.emplace(name);
    std::printf("%s %.*s is missing\n", kind, static_cast<int>(name.size()), name.data());
}
