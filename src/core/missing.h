// What the game looks for and doesn't find says its name, once.

#pragma once

#include <string_view>

// Prints "Texture grass is missing".
void ReportMissing(const char* kind, std::string_view name);
