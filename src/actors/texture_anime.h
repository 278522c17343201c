// Animated textures: pictures that are put together anew in graphics memory each frame.
//
// Up to 24 groups of steps. A step copies a rectangle of one picture into another, or scrolls it; a group goes through
// its steps in a loop while it is on. Steps lie in a pool of the owner's, which several may share.
//
// Command files, and steps that are entered, count rows from a picture's lower edge up.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "graphics/texture.h"

// One step. Its pictures are copies of the texture records, which can move.
struct CTexAnimeData {
    enum Kind : int16_t { kFree = -1, kCopy = 0, kScroll = 1 };

    void Initialize() { *this = CTexAnimeData(); }

    Kind kind = kFree;
    int group = 0;
    int duration = 0;       // 0: done together with the next step; negative: stays
    int chainedGroup = -1;  // switched on meanwhile
    CTexture source;
    CTexture destination;
    int sx = 0, sy = 0, w = 0, h = 0;
    int dx = 0, dy = 0;
    float speedX = 0, speedY = 0;
    float scrollX = 0, scrollY = 0;
    CTexAnimeData* next = nullptr;
};

class CTextureAnime {
public:
    static constexpr int kGroups = 24;

    constexpr CTextureAnime() = default;
    void Initialize(std::span<CTexAnimeData> newPool);
    // Gives its steps back to the pool.
    void Clear();

    // Adds the steps of a command file. All groups are off but those that the file switches on.
    void LoadCFGFile(std::string_view text);
    // What reaches over a picture's edge is cut off. False: nothing is left, no such group, or the pool is full.
    bool EnterTexAnime(const CTexAnimeData& step);

    void Enable(int group);
    void Disable(int group);  // and back to its first step
    void DisableAll();

    // One frame of the groups whose pictures lie in this texture block.
    void TexAnime(int block);

private:
    struct Group {
        int on = 0;
        CTexAnimeData* first = nullptr;
        CTexAnimeData* last = nullptr;
        CTexAnimeData* current = nullptr;
        int counter = 0;
    };
    Group groups[kGroups];
    std::span<CTexAnimeData> pool;
};
