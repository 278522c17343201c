#include "battle/battle_frame.h"

#include "battle/hit_volumes.h"
#include "core/not_built.h"

void InitBattle() { ClearBattle(); }

void ClearBattle() { CColData.Clear(); }

void LoadBoxScenes(Bytes) { NotBuilt("LoadBoxScenes"); }

void HeroAttacks() { NotBuilt("HeroAttacks"); }

void StepBattle() { CColData.Step(); }

void ChalkRing(int) { NotBuilt("ChalkRing"); }

void DrawBattleScene() { NotBuilt("DrawBattleScene"); }

void DrawBattleEffects() { NotBuilt("DrawBattleEffects"); }

void DrawBattleScreen() { NotBuilt("DrawBattleScreen"); }
