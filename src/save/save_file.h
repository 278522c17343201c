// Games as files.

#pragma once

#include "platform/reader.h"
#include "save/formats.h"

// The game as it is now, as a file; `config` gets the options that belong to it. The buffer has SaveFile::kSize bytes.
void MakeSaveFile(Bytes file, SV_CONFIG_SYS* config);

enum class SaveFileState { Whole, OtherVersion, Damaged };
// Any bytes are welcome. A file of another version isn't looked at any further.
SaveFileState CheckSaveFile(ConstBytes file);

// The record in a whole file, with everything in it that chooses an entry of a table within that table.
void ReadSaveFile(ConstBytes file, CSaveData* out);

// The buffer has IconSys::kSize bytes.
void MakeIconSys(Bytes file);
