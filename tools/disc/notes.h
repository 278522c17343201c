// What isn't wrong for sure, but looks like a slip. The disc is made all the same.
//
// Pictures, tunes and the like are used far from where they are made. Whoever makes one says so, whoever uses one too,
// and when all sources have been read, ReportMissing() names what somebody uses and nobody makes.

#pragma once

#include <filesystem>
#include <string>

void Note(const std::filesystem::path& file, const std::string& what);
void Note(const std::filesystem::path& file, int line, const std::string& what);

enum class Made { Picture, Tune, Message, Value, File, Part };  // files by their name alone, wherever they lie
void NoteMade(Made kind, const std::string& name);
// `what` is the note when nobody makes it, nor what would do `instead`.
void NoteUse(Made kind, const std::string& name, const std::filesystem::path& file, const std::string& what,
             int line = 0, const std::string& instead = "");
// Something is wrong with it, which only matters to whoever uses it.
void NoteFlaw(Made kind, const std::string& name, const std::filesystem::path& file, const std::string& what);
void ReportMissing();
