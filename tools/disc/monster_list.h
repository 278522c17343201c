// Who lives below the towns, as texts that people edit: demo/dun/monstor/*.monsters, which demo/README.md describes.
//
// A monster is a row of the game's table. It takes after a kind, made stronger by its place, and may differ from both.

#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "disc/source_text.h"

// How a monster differs from its kind to look at.
struct MonsterLook {
    float size = 1;
    Vector tint{1, 1, 1, 1};                  // scales its colours
    Vector stripe{};                          // its band in the town's colour; w 0: it has none
    Vector dust{};                            // what lies on it; w: how much, up to 1
    std::map<std::string, Vector> dyes = {};  // of its pictures, by their names
};

// A second model that moves along.
struct HungModel {
    std::string model, kind;
    SourceValues place;  // $x and $z in its texts
};

struct ListedMonster {
    int row = -1;
    std::string model, script;    // their names on the disc,
    std::string kind, behaviour;  // and in _kit/
    std::vector<HungModel> hangs = {};
    MonsterLook look = {};
    std::map<std::string, std::vector<float>> values = {};  // by their word
    std::map<std::string, float> constants = {};            // that its script knows beside Size, Hits and Elder
    bool isElder = false;
    int line = 0;  // of its list

    float Value(const std::string& word, size_t index = 0, float fallback = 0) const {
        const auto found = values.find(word);
        return found == values.end() ? fallback : found->second[index];
    }
};

struct ListedFloor {
    struct Share {
        int row = -1;
        int percent = 0;
        int number = 0;  // so many stand there; 0: as the percents have it
    };
    int dungeon = 0;
    int number = 0;  // from 1
    int count = 0;
    std::vector<Share> shares = {};
    int line = 0;
};

struct MonsterList {
    std::vector<ListedMonster> monsters;
    std::vector<ListedFloor> floors;
};

// Throws SourceError.
MonsterList ReadMonsterList(const std::filesystem::path& source);
