// The opening book: the story before the game begins, twelve pages of text over a full-screen picture. Cross turns
// them; after the last one the player enters the hero's name.
//
// It needs the textures of message windows in their block, and the sound and the rest of the screen are the caller's.

#pragma once

#include "platform/reader.h"

// The book's pictures go into the texture block, from the buffer (empty: read_buffer), where they stay. The last
// argument is the texture block of the name entry.
void InitOpeningBook(Bytes buffer, int textureBlock, int nameEntryBlock);
// One frame. Not 0: the name has been entered.
int OpeningBookKey();
void OpeningBookDraw();
