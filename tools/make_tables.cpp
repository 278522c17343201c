// make_tables MONSTERS TARGET
//
// Writes what the game knows of the monsters (src/monster/monster_table.cpp includes it) from the lists in a folder.

#include <cstdio>
#include <exception>

#include "disc/monster_source.h"
#include "disc/source.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: make_tables MONSTERS TARGET\n");
        return 1;
    }
    try {
        WriteTable(argv[2], MakeMonsterTable(argv[1]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
