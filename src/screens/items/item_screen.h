// The items: used on members and weapons, put into the hand, thrown away.

#pragma once

// As screen of the in-game menu.
void InitItemMode(int member);
void InitItemTrushStart();  // the party holds more than it may: something has to go
void ItemMenuMainKey();
void ItemMenuModeDraw();

// What a member suffers from, as a sign that bobs. `shared`: drawn once for each member in a frame.
void CharaStatusMsgDraw(int x, int y, int member, int shared, int alpha);
