// Sound packs (".snd"), as bytes and names. The disc builder writes from the same description.
//
// A pack "bgm0.snd" holds a list "bgm0.txt" of what to load, a name a line, and may hold settings "bgm0.cfg". Names
// have nine characters: five of any kind, the letter of a bank slot, and the kind of file. A sequence is a Standard
// MIDI File; a bank is a SoundFont cut in two (platform/soundfont.h), of which the list names the header.

#pragma once

#include <cstddef>

namespace SoundPack {
inline constexpr size_t kNameSize = 9;
inline constexpr size_t kLetter = 5;  // its place in a name
// Towns and dungeons read a pack as a whole, and have room for so many units of 16 bytes.
inline constexpr int kTownUnits = 140000, kDungeonUnits = 400000;
inline constexpr char kSequence[] = ".sq";
inline constexpr char kBankHeader[] = ".hd";
inline constexpr char kBankWaves[] = "bd";  // in place of "hd"
// A bank drops the sequences of its slot, bank c also bank e, and bank i bank g: so each comes before what it drops.
inline constexpr char kLoadOrder[] = "aceigmqs";
}  // namespace SoundPack
