// Whether gifts.rows has all things that the places' scripts give, and whether somebody gives what it has: a run tries
// only what stands there.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/script_tokens.h"

// Of a script without mistakes.
void NoteScript(const std::filesystem::path& script, const std::vector<Token>& tokens);
// When all scripts have been read. Without gifts.rows in the folder there is nothing to check.
void CheckGifts(const std::filesystem::path& folder);
