/*
 * Six entry points without arguments or results; each hands its own name to NotBuilt() and does
 * nothing else.
 */
#include "screens/town_analysis.h"

#include "core/not_built.h"

void ToAnalyzeEdit() { NotBuilt("ToAnalyzeEdit"); }
void ToAnalyzeEditDraw() { NotBuilt("ToAnalyzeEditDraw"); }
void AnalyzeEdit() { NotBuilt("AnalyzeEdit"); }
void AnalyzeEditDraw() { NotBuilt("AnalyzeEditDraw"); }
void FromAnalyzeEdit() { NotBuilt("FromAnalyzeEdit"); }
void FromAnalyzeEditDraw() { NotBuilt("FromAnalyzeEditDraw"); }
