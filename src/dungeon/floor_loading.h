// Loading a floor: its description, and the pack with all that it names.
//
// Random floors of a dungeon are made of the same kit: it is loaded once, and stays until another name is asked for.

#pragma once

// "d01rest" stands for dun/d01rest.cfg and the pack that begins like it, dun/mpd_pack/d01.mpd. 0: it is there already;
// only the monsters are gone.
int BtMapJumpLoad(const char* name);
// The next load reads everything.
void BtMapJumpCashClear();
