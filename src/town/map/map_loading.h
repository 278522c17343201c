// Loading a town: its textures, the sky, the ground, the parts that it is built of, and the hero.
//
// The loaders go by the map description (map_info.h) and fill what the town mode has made (town_world.h). The loading
// screen is running meanwhile: after long reads they let it draw a field.

#pragma once

class CDataAlloc2;

// All textures of a town, and the signs that are the same everywhere.
int LoadTexture();
// Everything that is seen of the map, and the ground.
void LoadGroundData();
// The hero, from a character pack and the description in it. Null arena: that of the hero, emptied.
void EdLoadMainChara(const char* file, const char* info, CDataAlloc2* arena);
inline void EdLoadMainChara(CDataAlloc2* arena) { EdLoadMainChara("chara/c01d.chr", "info.cfg", arena); }  // as he is
