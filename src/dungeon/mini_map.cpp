/*
 * Draws the small map in two layers: first a tile for each cell, then the hero's mark and those of
 * traps, boxes and pieces on top. Cells and marks not yet seen are left out unless the matching
 * session flag or the debug view shows them. The layers use different textures, so each is
 * reloaded just before its own sprites go into the packet.
 */
#include <algorithm>

#include "battle/dungeon_services.h"
#include "dungeon/debug_page.h"
#include "dungeon/dungeon_map.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"

static constexpr int kTile = 16;  // pixels
static constexpr int kTilesPerRow = 8;
static constexpr int kMapX = 380;
static constexpr int kMapY = 64;

namespace {

// The grey of a seen cell, that of one only revealed, and the alpha of tiles and small marks.
// `miniMapMode` picks the row; a mode outside the table draws no map at all.
struct MapLook {
    uint8_t seen, revealed, alpha;
};
constexpr MapLook kLooks[] = {{96, 32, 64}, {128, 64, 96}, {162, 96, 162}};

// In "itempack".
constexpr RECT kHeroMark = {88, 96, 12, 12};
constexpr RECT kTrapMark = {88, 112, 8, 8};
constexpr RECT kBoxMark = {80, 96, 8, 8};
constexpr RECT kPieceMark = {72, 104, 8, 8};

}  // namespace

void CDungeonMap::DrawMiniMap(const Vector& hero, float angle) {
    if (!Within(UserStatus->miniMapMode, static_cast<int>(std::size(kLooks)))) return;
    const MapLook& look = kLooks[UserStatus->miniMapMode];
    const bool showsAll = Session.BtEquipMap || DebugStatus.miniMapView;
    const bool marksAll = Session.BtEquipMasuisyou || DebugStatus.miniMapView;
    sceVif1Packet* packet = GetVif1Packet();

    const CTexture* tiles = TexManager.GetTexture("minimap1", -1);
    if (tiles) TexManager.ReloadTexture(packet, tiles->block);
    for (int i = 0; i < kFloorCells; i++) {
        const MAPPARTS& cell = cells[i];
        if (!Within(cell.part, kParts) || (!cellSeen[i] && !showsAll)) continue;
        // The turn picks among neighbouring tiles: part id 12 with turn 1 is tile 13, in column 5
        // of row 1, so its source starts at (80, 16).
        const int tile = cell.rot + parts[cell.part].partId;
        const uint8_t grey = cellSeen[i] ? look.seen : look.revealed;
        set2DSprite(packet, tiles, {kMapX + kTile * (i % kFloorSide), kMapY + kTile * (i / kFloorSide), kTile, kTile},
                    {tile % kTilesPerRow * kTile, tile / kTilesPerRow * kTile, kTile, kTile}, grey, grey, grey,
                    look.alpha);
    }

    const CTexture* marks = TexManager.GetTexture("itempack", -1);
    if (!marks) return;
    TexManager.ReloadTexture(packet, marks->block);
    set2DSprite(packet, marks, {ToInt(kMapX + 8 + hero.x / 10), ToInt(kMapY + 8 + hero.z / 10), 12, 12}, kHeroMark, 7,
                7, angle);
    const auto mark = [&](const Vector& pos, const RECT& source) {
        const int x = FloorCell(pos.x);
        const int z = FloorCell(pos.z);
        const MAPPARTS* cell = CellAt(x, z);
        // The null test has to come first, as `cellSeen` is indexed by the same x and z. A place
        // without a cell gets no mark even when all are shown.
        if (!cell || (!marksAll && (cell->part == -1 || !cellSeen[x + kFloorSide * z]))) return;
        // Ten units are one pixel: x = 320 starts the mark at 416, four pixels into the tile of
        // column 2, which starts at 412. Being 8 wide, it sits in the tile's middle.
        set2DSprite(packet, marks, {ToInt(kMapX + 4 + pos.x / 10), ToInt(kMapY + 4 + pos.z / 10), 8, 8}, source,
                    look.alpha);
    };
    for (const MAP_TRAP_CIRCLE& trap : traps) {
        if (trap.state != MAP_TRAP_CIRCLE::kOff) mark(trap.pos, kTrapMark);
    }
    for (const MAP_ITEM_BOX& box : boxes) {
        if (box.active && box.closed) mark(box.pos, kBoxMark);
    }
    for (const MAP_ATRA_BALL& ball : atraBalls) {
        if (ball.active) mark(ball.pos, kPieceMark);
    }
}
