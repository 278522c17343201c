// What people have on them who have come as far as some floor, for runs that begin there.

#pragma once

// Somebody joins, if he hasn't yet, with a tool of that tier, so far on its way to the next one.
void LetJoin(int who, int tier, float progress);

// What the finds and the experience of all floors before this one would have made of the party: tools of the tier that
// belongs to the dungeon's beginning, life and water, some food, wax, tea and a ball of string. Floors count from 1.
// Whoever would have joined by then does so, unless only those are to have it who are there.
void DressFor(int dungeon, int floor, bool letsJoin = true);

// Food, wax, tea and string alone: whoever has lost a fight finds and buys them anew before he tries it again.
void StockUp(int dungeon);

// What lies on so many floors of a dungeon: pieces of its town, and what people there have lost. Whoever passes some by
// finds them there another time.
void TakeFinds(int dungeon, int floors, bool passesSomeBy);

// What takes many menus, at once: cures, mending, fitting, levels and treats.
void TendAll();
