// Flags of the map that the player is on. They are saved.

#pragma once

// Flag 0 and those below are never set.
int EdGetMapFlag(int flag);
void EdSetMapFlag(int flag, int value);
