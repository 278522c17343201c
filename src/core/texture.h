// Textures.
//
// A texture is a named record with the register values that describe it and, as a rule, a copy of its picture in main
// memory. Textures are grouped in numbered blocks. All blocks share one area of graphics memory: ReloadTexture() sends
// a block's pictures there again when another block has overwritten them, and must run before its textures are drawn.
// Fixed textures are sent once, to the top of graphics memory. Running out of records, buffer or graphics memory is a
// planning error and stops the program.

#pragma once

#include <cstdint>

#include "core/mglib.h"
#include "core/reader.h"

inline constexpr int kTextureRecords = 196;
inline constexpr int kTextureBlocks = 72;
inline constexpr int kVramTop = 0x3FE0;

struct CTexture {
    int16_t block = 0;  // -1: fixed, or the work texture; 73: the picture in the depth buffer
    int16_t width = 0;
    int16_t height = 0;
    int16_t bytesPerPixel = 0;  // 4, 3 or 1; 2 and 0 (16 and 4 bits) only from SetTextureInfo
    char name[32] = {};         // empty: the record is free
    sceGsTex0 tex0;
    sceGsTex1 tex1;  // of a texture with mip levels, else 0
    const std::byte* levelData[4] = {};
    const std::byte* clutData = nullptr;  // 256 colours
    bool layout32 = false;  // an 8-bit picture that is sent as a 32-bit one of half width and height

    void Initialize() { *this = CTexture(); }
};

struct CTextureBlock {
    int targetEnd = 0;     // where its render targets end, in blocks of graphics memory
    int vramEnd = 0;       // where it ends: a page boundary
    bool uploaded = false;
    int overwritten = 0;   // highest place that other blocks have written since it was sent
    std::byte* bufStart = nullptr;  // its pictures in the texture buffer; null: none there
    std::byte* bufEnd = nullptr;
};

// What to load into a block: an archive on the disc, or a render target by its name ("#frame_buff#640#224#4").
struct LOADTEXTURE_INFO {
    const char* fileName;
    int block;
    int mipmap;
};
// The same for archives in memory. A name in place of an archive: its characters.
struct LOADTEXTURE_INFO2 {
    ConstBytes data;
    int block;
    int mipmap;
};

// A picture to enter. Levels that aren't there are null.
struct TEXTURE_IMAGE {
    const std::byte* level[4] = {};  // null first level: a render target
    int width = 0;
    int height = 0;
    int bytesPerPixel = 0;
    const std::byte* clut = nullptr;
    bool mipmap = false;
    uint64_t tex1 = 0;
    bool layout32 = false;
};

class CTextureManager {
public:
    // Everything is gone; the texture arena is the buffer. Always with kVramTop.
    void Initialize(int vramTop);
    void SetBuffer(Bytes buffer);

    // Index of a record, or -1. A negative block stands for any.
    int SearchTextureName(const char* name, int block) const;
    int GetTextureHandle(const char* name, int block) const { return SearchTextureName(name, block); }
    // Never null: texture 0 for a bad index.
    CTexture* GetTexture(int index);
    // Null: no such texture.
    CTexture* GetTexture(const char* name, int block);

    void BeginEnterTextureBlock(int block);
    void EndEnterTextureBlock(int block);
    // Copies the picture; ...EX leaves it where it is, for as long as the block exists.
    void EnterTexture(int block, const char* name, const TEXTURE_IMAGE& image);
    void EnterTextureEX(int block, const char* name, const TEXTURE_IMAGE& image);
    void EnterFixTexture(const char* name, const TEXTURE_IMAGE& image);

    void ReloadTexture(sceVif1Packet* packet, int block);

    int DeleteTextureBlock(int block);
    // Moves records together: indices and pointers to textures change.
    int CleanUpTextureList();
    // Moves pictures together in the buffer.
    int CleanUpBuffer();

    // Image archives (image_archive.cpp).
    void EnterIMGFile(ConstBytes archive, int block, int mipmap, bool inPlace);
    int EnterTextureFile(const LOADTEXTURE_INFO* list);
    int LoadTextureBlock(int block, const LOADTEXTURE_INFO* list, Bytes readBuffer);
    int LoadTextureBlock(int block, Bytes readBuffer);
    int LoadTextureBlock(int block, const LOADTEXTURE_INFO2* list);
    int LoadTextureBlockEX(int block, const LOADTEXTURE_INFO2* list);
    // A full-screen picture in the depth buffer's unused top byte.
    void EnterFixTextureZ(ConstBytes archive);

    int recordBound = 1;
    int residentBlock = -1;  // whose pictures were sent last
    int vramLimit = 0;
    int fixedTop = 0;
    CTextureBlock blocks[kTextureBlocks];
    CTexture textures[kTextureRecords];  // 0 is the work texture
    std::byte* buffer = nullptr;
    int bufferUsed = 0;  // units of 16 bytes
    int bufferSize = 0;
    const LOADTEXTURE_INFO* fileList = nullptr;
};
extern CTextureManager TexManager;

// Writes the transfer of one picture as raw words of a display list; returns how many.
int LoadImage(uint32_t* out, int base, int format, int bufferWidth, const std::byte* data, int quadwords, int x, int y,
              int width, int height);

// Sends a picture and its colour table at once, and waits.
void UploadImage(int base, int format, int bufferWidth, const std::byte* data, int x, int y, int width, int height);

// Render targets by name: 1 and the fields, or 0 for another text.
int GetDummyInfo(std::string_view text, char (&name)[32], int* width, int* height, int* bytesPerPixel);

// Describes a picture without entering it. An empty name stands for the archive's last picture.
void SetTextureInfo(CTexture* texture, const char* name, ConstBytes picture);
void SetTextureInfoFromArchive(CTexture* texture, const char* name, ConstBytes archive);

// An 8-bit picture in the order in which it can be sent as a 32-bit one of half width and half height.
int Conv8to32(int width, int height, const uint8_t* source, uint8_t* destination);
