// Textures.
//
// A texture is a named record with the register values that describe it and, as a rule, its picture in main memory.
// Textures are grouped in numbered blocks. All blocks share one area of graphics memory: ReloadTexture() sends a
// block's pictures there again when another block has overwritten them, and must run before its textures are drawn.
// It costs nothing while the block is there. Fixed textures are sent once, to the top of graphics memory.
//
// Running out of records, buffer or graphics memory is a planning error and stops the program. Pictures that are
// damaged, of an unknown kind or larger than 1024 x 1024 are passed over.
//
// Pictures that stay where they are (LoadTextureBlockEX) must lie in the arenas or in static tables, because display
// lists refer to them by address.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "graphics/mglib.h"
#include "platform/reader.h"

inline constexpr int kTextureRecords = 196;
inline constexpr int kTextureBlocks = 72;
inline constexpr int kVramTop = 0x3FE0;       // textures end here, in blocks of graphics memory
inline constexpr int kFixedTexture = -1;      // in place of a texture block: sent once, never overwritten
inline constexpr int kDepthBufferBlock = 73;  // the texture block of the picture in the depth buffer

struct TEXTURE_IMAGE;

struct CTexture {
    int16_t block = 0;
    int16_t width = 0;
    int16_t height = 0;
    int16_t bytesPerPixel = 0;  // 4, 3 or 1; 2 and 0 (16 and 4 bits) only from SetTextureInfo
    char name[32] = {};         // empty: a free record
    sceGsTex0 tex0;
    sceGsTex1 tex1;                // of a texture with mip levels, else 0
    ConstBytes levelData[4] = {};  // none: a render target or a fixed texture
    ConstBytes clutData;           // 256 colours
    bool layout32 = false;         // an 8-bit picture that is sent as a 32-bit one of half width and height
    int entered = 0;               // its place in the order in which textures were entered

    void Initialize() { *this = CTexture(); }
    bool IsFree() const { return name[0] == 0; }
    // Takes over name, size, format and picture. Its place in graphics memory is left to the caller.
    void Describe(std::string_view newName, const TEXTURE_IMAGE& image);
    // For textures that are never sent again.
    void ForgetPicture();
};

// What to load into a block: an archive on the disc, or a render target by its name ("#frame_buff#640#224#4": name,
// width, height and bytes per pixel). A list ends with its array, or before at an entry without a name.
struct LOADTEXTURE_INFO {
    const char* fileName = "";
    int block = 0;
    int mipmap = 0;  // not 0: mip levels are kept

    bool IsEnd() const { return !fileName || !*fileName; }
};

// The same for archives in memory. A list ends with its array, or before at an entry without data.
struct LOADTEXTURE_INFO2 {
    LOADTEXTURE_INFO2() = default;
    LOADTEXTURE_INFO2(ConstBytes archive, int block, int mipmap = 0) : data(archive), block(block), mipmap(mipmap) {}
    LOADTEXTURE_INFO2(std::string_view target, int block, int = 0) : target(target), block(block) {}

    bool IsEnd() const { return data.empty() && target.empty(); }

    ConstBytes data;
    std::string_view target;
    int block = 0;
    int mipmap = 0;
};

// A picture to enter. Each part is exactly as long as its size and format need.
struct TEXTURE_IMAGE {
    int width = 0;
    int height = 0;
    int bytesPerPixel = 0;
    ConstBytes level[4] = {};  // none: a render target
    ConstBytes clut = {};
    uint64_t tex1 = 0;      // not 0: where the mip levels change
    bool layout32 = false;  // an 8-bit picture that is already in the order of Conv8to32
};

class CTextureManager {
public:
    // Everything is gone, and the texture arena is the buffer.
    void Initialize(int vramTop = kVramTop);
    // Where pictures are copied to, in place of the texture arena.
    void SetBuffer(Bytes memory);
    // Ends the buffer behind its last picture. Returns its size in units of 16 bytes.
    int TrimBuffer();

    // A negative block stands for any. Of two textures with one name, the one entered last is found.
    int SearchTextureName(std::string_view name, int block) const;  // -1: no such texture
    int GetTextureHandle(std::string_view name, int block) const { return SearchTextureName(name, block); }
    // Null: no such texture. It keeps its place until its block is deleted.
    CTexture* GetTexture(std::string_view name, int block);
    CTexture* GetTexture(int index);  // never null: texture 0 ("work") for a bad index

    // Lists of textures. A negative block loads the lists' textures of all blocks. The result is always 0.
    int LoadTextureBlock(int block, std::span<const LOADTEXTURE_INFO> list, Bytes readBuffer);
    int LoadTextureBlock(int block, std::span<const LOADTEXTURE_INFO2> list);
    int LoadTextureBlockEX(int block, std::span<const LOADTEXTURE_INFO2> list);  // pictures stay in the archives

    // Single archives and pictures, between BeginEnterTextureBlock and EndEnterTextureBlock or as fixed textures.
    void BeginEnterTextureBlock(int block);
    void EndEnterTextureBlock(int block);
    void EnterIMGFile(ConstBytes archive, int block, int mipmap, bool inPlace);
    void EnterTexture(int block, std::string_view name, const TEXTURE_IMAGE& image);
    void EnterTextureEX(int block, std::string_view name, const TEXTURE_IMAGE& image);  // the picture stays where it is
    void EnterFixTexture(std::string_view name, const TEXTURE_IMAGE& image);
    // The archive's first picture, 640 x 224 at most with 8-bit colours, goes into the depth buffer's unused top byte.
    void EnterFixTextureZ(ConstBytes archive);

    // Makes a block's pictures resident. -1: whatever comes next is sent whole.
    void ReloadTexture(sceVif1Packet* packet, int block);

    // 0: no such block. The space that its pictures took in the buffer comes back with CleanUpBuffer.
    int DeleteTextureBlock(int block);
    // Moves the pictures together in the buffer.
    int CleanUpBuffer();

private:
    // A block's place in the shared area of graphics memory, in blocks of 256 bytes.
    struct CTextureBlock {
        int targetEnd = mgTopVRAM;  // where its render targets end
        int vramEnd = mgTopVRAM;    // where it ends: a page boundary
        int overwritten = 0;        // up to where other blocks have written since it was sent; 0: they haven't
        bool uploaded = false;      // all its pictures have been sent
    };

    CTexture* TakeRecord(int block, std::string_view name, const TEXTURE_IMAGE& image);
    CTexture* EnterIntoBlock(int block, std::string_view name, const TEXTURE_IMAGE& image);
    Bytes TakeBuffer(size_t size);
    void CopyToBuffer(CTexture& texture);

    CTexture textures[kTextureRecords];  // 0 is the work texture: the start of the shared area
    CTextureBlock blocks[kTextureBlocks];
    int residentBlock = -1;  // whose pictures were sent last
    int vramLimit = 0;
    int fixedTop = 0;  // fixed textures lie from here to the limit
    Bytes buffer;
    size_t bufferUsed = 0;
    int enteredCount = 0;
};
extern CTextureManager TexManager;

// Describes a picture without entering it. False: it is damaged or of an unknown kind, or the archive has no n-th
// picture, and the record stays as it was.
bool SetTextureInfo(CTexture* texture, std::string_view name, ConstBytes picture);
bool SetTextureInfo(CTexture* texture, ConstBytes archive, int n);

// The register value of a picture with its own alpha. The place of a colour table (CBP) is left to the caller.
sceGsTex0 PictureTex0(int base, int format, int width, int height);

// Sends a texture's picture and colour table to their places at once, from the arenas or static tables.
void UploadTexture(const CTexture& texture);
