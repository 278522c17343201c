// Message files: numbered texts in the glyph codes of the game.

#pragma once

#include "disc/writer.h"

// A file without a message.
ByteVector MakeEmptyMessageFile();
