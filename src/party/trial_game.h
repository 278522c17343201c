// Towns that the development menu starts for trying things out, with all their pieces.
//
// Such a town has a game of its own, so that a story in memory stays as it is. When the menu comes back, so does the
// story. Without a story the trial stays at hand: it can be gone on with, and saved.

#pragma once

// The record in memory is as new; a story's waits.
void BeginTrialGame();
// Back in the menu.
void BringBackStory();
// The record in memory is a story's from now on: a new or a loaded one.
void BeginStory();

// Whether the record in memory is a trial's.
bool IsTrialGame();
// Whether it is anybody's: as the program starts there is nothing in it to save.
bool HasGameBegun();
