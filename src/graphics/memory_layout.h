// How modes divide the memory.

#pragma once

// The standard layout, for towns and dungeons.
void BufferAllClear();

// A layout of the caller's own, in this order: the small fixed arenas, then arenas of the given sizes
// (SetDataBuffer()), then the read buffer with the display lists. All sizes in units.
void InitializeDataBuffer();
void SetPacketReadBuffer(int packetUnits, int readUnits);

// The layout of the menu-like modes: the three calls above with 100,000 units of textures.
void SetMenuDataBuffer();
