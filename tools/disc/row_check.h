// Whether the disc has what the game's tables say of it: a thing's name and icon, and the marks on the map of the
// world.

#pragma once

#include <filesystem>

// When all sources have been read, before ReportMissing(). A folder without such tables has nothing to check.
void CheckRows(const std::filesystem::path& folder);
