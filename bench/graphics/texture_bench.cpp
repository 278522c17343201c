/*
 * Measures the cost of changing texture blocks in the middle of a frame. LoadPictures makes an
 * image archive in memory and registers it as a block; the loop then builds a packet that loads
 * both blocks and sends it. Making and registering the pictures happens before the clock starts.
 */
#include "graphics/texture.h"

#include <benchmark/benchmark.h>

#include <string>

#include "core/dataset.h"
#include "disc/image_writer.h"
#include "field_share.h"
#include "graphics/memory_layout.h"

static void LoadPictures(int block, int count, int width, int height) {
    std::vector<ArchivePicture> entries;
    for (int i = 0; i < count; i++) {
        DiscPicture picture{.width = width, .height = height, .bytesPerPixel = 1};
        // The cast wraps at 256, and the shift by i * 7 makes the pictures differ from one
        // another.
        for (int j = 0; j < width * height; j++) picture.pixels.push_back(static_cast<uint8_t>(i * 7 + j));
        entries.push_back({std::to_string(i), MakeTim2(picture)});
    }
    const ByteVector archive = MakeImageArchive(entries);
    const LOADTEXTURE_INFO2 list[] = {{archive, block}};
    TexManager.LoadTextureBlock(-1, list);
}

// A frame that draws with two blocks, which overwrite each other: a place (1.25 MB) and a menu (320 KB).
static void BlockSwitches(benchmark::State& state) {
    BufferAllClear();
    TexManager.Initialize();
    LoadPictures(1, 20, 256, 256);
    LoadPictures(2, 5, 256, 256);
    // DMA wants its data on 16 bytes, hence the alignment.
    alignas(16) static uint32_t list[16384];
    sceVif1Packet packet;
    sceVif1PkInit(&packet, list);
    const FieldShare share;
    for (auto _ : state) {
        sceVif1PkReset(&packet);
        // The second block overwrites the first, so the next round has to bring in block 1 again.
        TexManager.ReloadTexture(&packet, 1);
        TexManager.ReloadTexture(&packet, 2);
        sceVif1PkEnd(&packet, 0);
        sceVif1PkTerminate(&packet);
        sceDmaSend(list);
    }
    share.Report(state);
}
BENCHMARK(BlockSwitches);
