// What the two lists of the fishing counter share: five lines, a hand, and how they come and go.

#pragma once

#include <span>

#include "menu/menu_files.h"

struct CTexture;

struct FISH_LIST {
    static constexpr int kLines = 5, kPitch = 34, kBoardX = 156, kBoardY = 106;
    enum State { kOpens, kCloses, kChooses, kAsks, kTells };

    State state = kOpens;
    int frame = 0;  // while it opens or closes
    int cursor = 0;
    int top = 0;   // the first line that shows
    int last = 0;  // the last one of all
    int handY = 126;
    bool loaded = false;
    int block = 0;
    CMenuPack pack;
    CTexture* board = nullptr;

    void Open(const char* packName, int textureBlock);
    // True from the frame in which the files are there.
    bool Load(const char* images, const char* boardName);
    // True: another line is under the cursor.
    bool MoveCursor();
    void Close();
    bool HasOpened() const { return loaded && frame >= kFrames; }
    bool HasClosed() const { return frame >= kFrames; }

    void DrawBehind() const;
    int Alpha() const;
    void DrawTitle(int width, int alpha) const;
    void DrawThumb(int x, int y, int u, int height, int alpha) const;
    void DrawHand(int x, int y);
    // The names of the lines, by system message; 0: none.
    void ShowNames(std::span<const int, kLines> names) const;

private:
    static constexpr int kFrames = 33;
};
