// Files that characters bring with them, as bytes. The disc builder writes from the same description.
//
// All numbers are little-endian.

#pragma once

#include <cstddef>

#include "core/command_text.h"

// How "info.cfg" and cloth files are read.
inline constexpr CommandTextRules kCharacterTextRules{.negativeIntegers = false, .commaAfterSpace = false};
inline constexpr CommandTextRules kClothTextRules{
    .comments = false, .negativeIntegers = false, .commaAfterSpace = false};

// Track files (".mot" poses, ".wgt" weights): records one after another, each a header and its keys, ordered by their
// frames. A matrix file (".bbp") is one matrix of 16 floats for each frame of the model: its place in its parent in the
// pose that the skinned meshes were made in.
namespace MotionFile {
inline constexpr size_t kFrame = 0x00;     // number of the model's frame
inline constexpr size_t kSub = 0x04;       // vertex from 1, material, or for weights the bone's frame
inline constexpr size_t kKind = 0x08;      // kMotion...
inline constexpr size_t kKeyCount = 0x10;  // 4 bytes each, like those before
inline constexpr size_t kMore = 0x14;      // not 0: another record follows
inline constexpr size_t kHeaderSize = 0x20;
// Keys.
inline constexpr size_t kKeyFrame = 0x00;  // time; for weights the vertex
inline constexpr size_t kKeyValue = 0x10;  // 4 floats
inline constexpr size_t kKeySize = 0x20;
}  // namespace MotionFile

// What a track moves, and the value of its keys.
enum MotionKind {
    kMotionRotation = 0,  // a quaternion, its scalar first and negated; like the next two in place of the frame's own
    kMotionScale = 1,
    kMotionPosition = 2,
    kMotionVertex = 12,
    kMotionCameraPosition = 30,
    kMotionCameraTarget = 31,
    kMotionCameraRoll = 32,    // degrees
    kMotionCameraAngle = 33,   // degrees of the field of view
    kMotionTransparency = 40,  // 0 is opaque
    kMotionMaterialColor = 41,
    kMotionMeshOrChildren = 50,  // 1 shows the frame's mesh, 0 its children
    kMotionVisible = 51,         // the frame with its children
    kMotionWeight = 100,         // percent, in weight files
    kMotionNoWeight = 200,       // a record to pass over
};
