// Another member of the party takes over.
//
// The old models go at once, so this has to happen before the frame draws them: its list is sent at the end and still
// refers to them. A weapon that changes in the record is loaded by the next frame itself.

#pragma once

// Loads the member with weapons, shots and voice, and waits for the disc. Nothing happens for who is there already,
// unless `force` is set.
void selectChrUnit(int member, int force);
// The same for the weapons in hand alone, after one broke or was changed.
void ReloadWeapons();
// The pictures of things that the status display shows.
void LoadActiveItemIcon();
// The models of the items at hand.
void BtSetActiveItemModel();
