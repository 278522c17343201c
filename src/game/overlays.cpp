/*
 * Keeps one module loaded at a time and loads another when a mode needs it. Both pointers and
 * loadedOverlay are cleared before loading, so after a failure nothing counts as loaded and the
 * next call tries again.
 */
#include "game/overlays.h"

#include <cstdio>

#include "platform/overlay.h"

constinit TitleOverlay* Title = nullptr;
constinit DungeonOverlay* Dungeon = nullptr;

static OverlayKind loadedOverlay = kNoOverlay;

bool LoadOverlay(OverlayKind kind, std::string* message) {
    if (kind == kNoOverlay || kind == loadedOverlay) return true;
    Title = nullptr;
    Dungeon = nullptr;
    loadedOverlay = kNoOverlay;
    const auto load = [message](const char* file, const char* entry) {
        return LoadOverlayModule(file, entry, kOverlayInterface, message);
    };
    if (kind == kTitleOverlay) Title = static_cast<TitleOverlay*>(load("TITLE.BIN", "MakeTitleOverlay"));
    if (kind == kDungeonOverlay) Dungeon = static_cast<DungeonOverlay*>(load("DUN.BIN", "MakeDungeonOverlay"));
    // At most the pointer for `kind` was set above.
    if (!Title && !Dungeon) return false;
    loadedOverlay = kind;
    return true;
}
