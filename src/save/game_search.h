// Looks through the memory cards for a game to go on with, while a screen goes on.

#pragma once

class CGameSearch {
public:
    void Begin();
    // Once a frame. True: it has ended, then and before.
    bool Step();
    bool HasFound() const { return found; }

private:
    void TakeNextCard();

    bool ended = false;
    bool found = false;
};
