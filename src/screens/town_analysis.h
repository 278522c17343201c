// How the town does: what is built, and which wishes came true. A screen of the building mode's menu.

#pragma once

void ToAnalyzeEdit();
void ToAnalyzeEditDraw();
void AnalyzeEdit();
void AnalyzeEditDraw();
void FromAnalyzeEdit();
void FromAnalyzeEditDraw();
