// The floor's tune gives way to another one while a monster is near: both play at once, and this shares the volume
// between them. The other one is the floor's ambient loop 0.

#pragma once

void BtBattleMusic_Init();
// Back to the floor's tune alone.
void BtBattleMusic_Stop();
// Once a frame, with the distance of the nearest monster. Volumes from 0 to 1.
void BtBattleMusic_Excg(float distance, float* floorVolume, float* battleVolume);
