/*
 * Keeps at most one overlay current: loading one kind drops the pointer to the other, and asking
 * for the kind already loaded changes nothing.
 */
#include "core/overlays.h"

#include <cstdio>

#include "platform/overlay.h"

constinit TitleOverlay* Title = nullptr;
constinit DungeonOverlay* Dungeon = nullptr;

static OverlayKind loadedOverlay = kNoOverlay;

bool LoadOverlay(OverlayKind kind, std::string* message) {
    if (kind == kNoOverlay || kind == loadedOverlay) return true;
    // Both pointers are cleared first, so a failed load leaves neither overlay set and the next
    // request tries again.
    Title = nullptr;
    Dungeon = nullptr;
    loadedOverlay = kNoOverlay;
    if (kind == kTitleOverlay) {
        Title =
            static_cast<TitleOverlay*>(LoadOverlayModule("TITLE.BIN", "MakeTitleOverlay", kOverlayInterface, message));
        if (!Title) return false;
    } else {
        Dungeon = static_cast<DungeonOverlay*>(
            LoadOverlayModule("DUN.BIN", "MakeDungeonOverlay", kOverlayInterface, message));
        if (!Dungeon) return false;
    }
    loadedOverlay = kind;
    return true;
}
