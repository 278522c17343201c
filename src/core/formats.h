// Files that the core reads, as bytes. The disc builder writes from the same description.
//
// All numbers are little-endian.

#pragma once

#include <cstddef>

// "DATA.HD2", the index of the archive "DATA.DAT": records from offset 0, then the paths they name. The first path
// starts where the records end. Paths are zero-terminated, with slashes or backslashes, and without a leading one.
namespace DiscIndex {
inline constexpr size_t kRecordSize = 32;
inline constexpr size_t kPath = 0;       // offset of the path
inline constexpr size_t kFileSize = 20;  // bytes
inline constexpr size_t kSector = 24;    // from the start of DATA.DAT
inline constexpr size_t kSectors = 28;
inline constexpr size_t kMaxSize = 307200;
}  // namespace DiscIndex

// Pack files: entries one after another, each 4-byte aligned; an empty name ends the chain.
namespace Pack {
inline constexpr size_t kName = 0;  // up to 64 characters
inline constexpr size_t kNameSize = 64;
inline constexpr size_t kData = 64;  // from the entry's start
inline constexpr size_t kSize = 68;
inline constexpr size_t kNext = 72;  // from the entry's start
inline constexpr size_t kHeaderSize = 76;
}  // namespace Pack

// Image archives (".img"): a header, entries, and TIM2 pictures.
namespace ImageArchive {
inline constexpr char kConverted[4] = "IM2";  // first bytes: 8-bit pictures are stored as 32-bit ones of half size
inline constexpr size_t kCount = 4;
inline constexpr size_t kEntries = 16;
inline constexpr size_t kEntrySize = 48;
inline constexpr size_t kEntryName = 0;  // 32 characters
inline constexpr size_t kEntryNameSize = 32;
inline constexpr size_t kEntryPicture = 32;  // offset of the TIM2 file from the archive's start
}  // namespace ImageArchive

// TIM2 pictures: a 16-byte file header, then a picture header; its fields by offset from the picture header.
namespace Tim2 {
inline constexpr size_t kPictureHeader = 16;
inline constexpr size_t kImageSize = 8;  // bytes of all levels; the colour table follows them
inline constexpr size_t kHeaderSize = 12;
inline constexpr size_t kColours = 14;
inline constexpr size_t kLevels = 17;
inline constexpr size_t kImageType = 19;
inline constexpr size_t kWidth = 20;
inline constexpr size_t kHeight = 22;
inline constexpr size_t kTex1 = 32;
inline constexpr size_t kPlainHeaderSize = 48;
inline constexpr size_t kLevelSizes = 64;  // only with two levels or more
enum ImageType { k16Bit = 1, k24Bit = 2, k32Bit = 3, k4BitIndexed = 4, k8BitIndexed = 5 };
}  // namespace Tim2

// Models (MDS) and collision files: a header, nodes, and mesh blocks.
namespace Mds {
inline constexpr size_t kNodeCount = 8;
inline constexpr size_t kNodes = 16;
inline constexpr size_t kNodeSize = 112;
inline constexpr size_t kNodeName = 8;  // 32 characters
inline constexpr size_t kNodeNameSize = 32;
inline constexpr size_t kNodeMesh = 0x28;    // offset of the mesh block from the file's start; 0: none
inline constexpr size_t kNodeParent = 0x2C;  // index; negative: a root
inline constexpr size_t kNodeMatrix = 0x30;  // 16 floats
}  // namespace Mds

// Mesh blocks (MDT); offsets from the block's start, arrays of 16-byte elements.
namespace Mdt {
inline constexpr size_t kBlockSize = 0x08;
inline constexpr size_t kVertexCount = 0x0C;
inline constexpr size_t kVertices = 0x10;
inline constexpr size_t kNormals = 0x18;
inline constexpr size_t kColourCount = 0x1C;
inline constexpr size_t kColours = 0x20;
inline constexpr size_t kPrimitives = 0x28;
inline constexpr size_t kTexCoords = 0x30;
inline constexpr size_t kMaterials = 0x38;
inline constexpr size_t kHeaderSize = 0x40;
// Primitive list: group count, then groups of kind, vertex count, material (-1: none) and index records.
inline constexpr size_t kGroupCount = 0x08;
inline constexpr size_t kGroups = 0x10;
inline constexpr int kStrip = 4;
inline constexpr int kTriangles = 3;
inline constexpr int kMaxShadowTriangles = 340;  // of a shadow mesh
inline constexpr size_t kMaterialSize = 96;
inline constexpr size_t kMaterialTexture = 0x34;  // 44 characters
inline constexpr size_t kMaterialTextureSize = 44;
// Collision blocks: at kPrimitives the polygon block, at kMaterials the attributes (0: none).
inline constexpr size_t kPolygonCount = 0x14;
inline constexpr size_t kPolygons = 0x18;
inline constexpr size_t kPolygonSize = 20;  // three vertices, attribute (negative: none), one word not used
inline constexpr size_t kAttributeSize = 16;
}  // namespace Mdt

// Parts tables of towns.
namespace PartsTable {
inline constexpr size_t kCount = 4;
inline constexpr size_t kEntries = 16;
inline constexpr size_t kEntrySize = 48;
inline constexpr size_t kNameSize = 16;  // at the entry's start
inline constexpr size_t kData = 16;      // offset of the part's data from the table's start
}  // namespace PartsTable
