// What lies over a town's picture: haze in the distance, and lightning.

#pragma once

class CEditGround;
struct DEPTH_OF_FIELD_INFO;

void EdSetDOF(const DEPTH_OF_FIELD_INFO& info);
void EdSetDOFLevel(int level);  // 0: as usual; negative: off
void EdDrawDOF(int limit);

void EdInitThunderEffect();
void EdThunderEffect(int map, CEditGround& ground, bool on);
