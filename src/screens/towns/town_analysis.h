// How the town does: what was found, which pieces are whole, which wishes came true. A screen of the building mode's
// menu.

#pragma once

void InitAnalysis();
// 1: the bars stand. Any button makes all of it hurry, the frames too.
int AnalysisOpens(int& frame);
// 1: the player leaves.
int AnalysisKey();

// `frame` counts from the beginning of the phase.
void DrawAnalysisOpening(int frame);
void DrawAnalysis();
void DrawAnalysisClosing(int frame);
