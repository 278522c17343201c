/*
 * Cuts one global buffer into arenas, a read buffer and two display lists. Each full layout
 * empties that buffer first and then takes its pieces in turn, so the order of calls is part of
 * the layout, and pointers into an earlier one mustn't be used any more.
 */
#include "graphics/memory_layout.h"

#include <cstdio>

#include "core/dataset.h"
#include "graphics/mglib.h"

static std::span<uint32_t> CarvePacket(int units) {
    const Bytes memory = CarveDataBuffer(units);
    return {reinterpret_cast<uint32_t*>(memory.data()), memory.size() / sizeof(uint32_t)};
}

// Takes `units` twice, a full area for each of the two lists: 50000 here uses up 100000.
static void CarvePackets(int units) {
    const auto packet0 = CarvePacket(units);
    const auto packet1 = CarvePacket(units);
    MGInitVif1Packet(packet0, packet1);
}

void BufferAllClear() {
    EmptyDataBuffer();
    SetDataBuffer(&VisualData, 600000);
    SetDataBuffer(&MotionData, 200000);
    SetDataBuffer(&TextureData, 300000);
    SetDataBuffer(&WaterData, 90000);
    SetDataBuffer(&ActiveData0, 25000);
    SetDataBuffer(&ActiveData1, 25000);
    read_buffer = CarveDataBuffer(100000);
    SetDataBuffer(&WorkBuffer, 4096);
    CarvePackets(50000);
}

void InitializeDataBuffer() {
    EmptyDataBuffer();
    SetDataBuffer(&WaterData, 10);
    SetDataBuffer(&ActiveData0, 25000);
    SetDataBuffer(&ActiveData1, 25000);
}

void SetPacketReadBuffer(int packetUnits, int readUnits) {
    read_buffer = CarveDataBuffer(readUnits);
    CarvePackets(packetUnits);
    SetDataBuffer(&WorkBuffer, 2048);
    std::printf("%d/%d\n", GlobalDataBuffer.Used(), GlobalDataBuffer.Capacity());
}

void SetMenuDataBuffer() {
    InitializeDataBuffer();
    SetDataBuffer(&TextureData, 100000);
    SetPacketReadBuffer(10000, 100000);
}
