// Monsters as they are loaded, placed, moved, hurt and drawn.
//
// All of it works on MainMonstorUnit (battle/monster_record.h): first the floor's kinds, then who lives there. What a
// monster does, its script says (script_motion.cpp, script_status.cpp); the step here carries it out. Scripts work on
// the current slot, which whoever goes through the slots sets.
//
// At most four monsters are awake on most floors, those nearest to the hero. An awake one costs a look at the floor
// around it; one that sleeps costs a distance.

#pragma once

#include "battle/monster_record.h"
#include "graphics/texture_blocks.h"

// The entries of a monster's script.
enum MonsterEntry {
    kEntryAppear = 1,
    kEntryReleased = 50,  // out of its box
    kEntryThink = 100,    // again and again
    kEntryHit = 110,
    kEntryKilled = 120,
};

// --- loading and placing (monster_setup.cpp, monster_placement.cpp)

// Loads a row of the monsters' table as one of the floor's kinds. 0: a file is missing, which is reported.
int SetupBaseModel(int kindSlot, int row, int shotBlock, CDataAlloc2& arena);
// A monster comes to life in the first free slot, which becomes the current one. 0: there is none, or no such kind.
int SetupViewMonstor(int kind, const Vector& pos, int eventNo);
// Places so many at random. kind -1: any.
void ArrangementPos(int count, int kind);
// Gives the floor's gate keys to monsters.
void SetKey();

// --- a frame (monster_step.cpp)

// `pause`: they only fall asleep and wake.
void StepMonstorUnit(int pause);
// Goes on with the motion that the script asked for.
void RestoreMotion(int slot);
// The floor and the other monsters around the one whose step it is; otherwise nothing.
std::span<const CCPoly> PolysAround();

// --- being hurt (monster_damage.cpp)

enum DamageResult { kUnharmed, kHurt, kKilled };
int CheckDmg(int slot);

// --- what a dead one leaves (monster_rewards.cpp)

void Reward(int slot);

// --- drawing (monster_drawing.cpp)

// Also moves on their motions, and where they can be hit: it runs every frame.
void DrawMonstor();
void DrawFaintMonstor();  // those who would hide the hero: over all else
void DrawShadowMonstor();
// A mark over those who sleep because too many are awake.
void DrawMonstorCursor();
extern CFrame* cursorFrame;    // null: there is none
void DrawMapSymbol(bool all);  // with `all`, also those who sleep
void PalletStep(int slot);     // light and fading
void SoundCheck(int slot);     // what the motion sounds like
