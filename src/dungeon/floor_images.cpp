// Applies the pictures of a map definition.

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "actors/texture_anime.h"
#include "core/pack.h"
#include "dungeon/floor_view.h"
#include "dungeon/map_definition.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"

static constexpr int kTextureSteps = 96;
static constinit CTexAnimeData BtTexAnimeData[kTextureSteps];
static constinit CTextureAnime BtTexAnime;

// Moves the animation of the floor's texture block on; LoadFloorImages has to set it up first.
void StepFloorTextures() { BtTexAnime.TexAnime(DungeonBlock::kFloor); }

// The old steps are cleared first, so a pack without texanime.cfg doesn't keep the animation of
// the floor before.
static void StartTextureAnime(Bytes pack) {
    for (CTexAnimeData& step : BtTexAnimeData) step.Initialize();
    BtTexAnime.Initialize(BtTexAnimeData);
    const Bytes text = GetPackFile(pack, "texanime.cfg");
    if (!text.empty()) BtTexAnime.LoadCFGFile({reinterpret_cast<const char*>(text.data()), text.size()});
}

// The old block is deleted before the new list is loaded, so the list must name everything that
// the block is to hold.
static void ReplaceBlock(int block, std::span<const LOADTEXTURE_INFO2> list, bool inPlace) {
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    if (inPlace) {
        TexManager.LoadTextureBlockEX(block, list);
    } else {
        TexManager.LoadTextureBlock(block, list);
    }
}

void LoadFloorImages(const MapDefinition& definition, Bytes pack, CDataAlloc2& arena) {
    static constexpr size_t kArchives = 4;
    for (int block = DungeonBlock::kPeople; block < DungeonBlock::kPeopleEnd; block++)
        TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();

    char pathName[32] = {};
    const auto find = [&](const char* name) {
        char path[64];
        std::snprintf(path, sizeof path, "%s%s", pathName, name);
        const Bytes file = GetPackFile(pack, path);
        if (file.empty()) std::printf("ERR = %s\n", path);
        return file;
    };
    LOADTEXTURE_INFO2 archives[kArchives];
    size_t count = 0;
    for (const MapLine& line : definition.Lines()) {
        // Lines take effect in order: a path applies to the images after it, until the next path.
        // The copy takes 32 bytes whatever the length, so line.text must be at least that large.
        if (line.keyword == MapKeyword::kPath) std::memcpy(pathName, line.text, sizeof pathName);
        if (line.keyword == MapKeyword::kGroundImage && count < kArchives) {
            const Bytes file = find(line.text);
            if (file.empty()) continue;
            // The archive moves into the arena, because the pack lies in a read buffer that later
            // loads use again. The size is in units, with one added to cover a remainder.
            std::byte* copy = arena.Alloc64(static_cast<int>(file.size() / kUnitSize + 1));
            std::ranges::copy(file, copy);
            archives[count++] = {ConstBytes(copy, file.size()), DungeonBlock::kFloor, line.value[0] != 0};
            // Loads all ground archives so far, not just the new one, since ReplaceBlock empties
            // the block: the second line loads archives 0 and 1 together.
            ReplaceBlock(DungeonBlock::kFloor, std::span(archives).first(count), true);
            StartTextureAnime(pack);
        }
        // The line only switches the fire on; its text is printed, while the file is fire.img
        // under the current path.
        if (line.keyword == MapKeyword::kFireImage) {
            std::printf("%s\n", line.text);
            const LOADTEXTURE_INFO2 fire[] = {{find("fire.img"), DungeonBlock::kFire},
                                              {std::string_view("#blender#640#224#4"), DungeonBlock::kFire}};
            if (!fire[0].data.empty()) ReplaceBlock(DungeonBlock::kFire, fire, false);
        }
        if (line.keyword == MapKeyword::kMiniMapImage) {
            const LOADTEXTURE_INFO2 map[] = {{find(line.text), DungeonBlock::kMiniMap}};
            if (!map[0].data.empty()) ReplaceBlock(DungeonBlock::kMiniMap, map, false);
        }
    }
}
