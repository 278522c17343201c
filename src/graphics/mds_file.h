// Model files (MDS) and collision files.
//
// A file is a list of nodes with their parents, places and meshes. It becomes one array of frames, element i for node
// i; the first is the model's root and stands for it. Everything lies in the given arena, nothing refers to the file
// afterwards.
//
// Letters behind the first double underscore of a node's name say how it is drawn, in either case:
//     V   hidden, without collision       T   lit from all sides alike        BY  upright, turned to the camera
//     O   drawn over everything           C   lit by a neutral colour alone   BA  facing the camera
//     Z   writes no depth                 F   without fog                     APP added to the picture
//     N, M, S  hints without effect                                           ANN taken from the picture
//     A and two hexadecimal digits: pixels with less alpha aren't drawn
// Others are skipped: wing__BA8Z faces the camera and writes no depth.

#pragma once

#include <span>

#include "core/dataset.h"
#include "graphics/frame.h"

// Names of nodes, up to their double underscore.
using NodeNames = std::span<const char* const>;

// Null: no nodes. Nodes whose name starts with "func_" stay empty frames. `flags` (visual.h) are for every mesh; those
// named in one of the lists get a copy that can change.
CFrameVu1* LoadMDSFile(ConstBytes mds, CDataAlloc2& arena = VisualData, int flags = 0, NodeNames dbuffNames = {},
                       NodeNames copyNames = {});
int GetMDSFrameNum(ConstBytes mds);  // how many frames that array has
// The same model in four levels of detail; null where there is no file.
void LoadMDSFileLOD(std::span<CFrameVu1*, 4> out, std::span<const ConstBytes, 4> data, CDataAlloc2& arena, int flags);

// Frames with collision meshes and nothing to draw. Null: no nodes.
CFrameVu1* LoadCollisionFile(ConstBytes col, CDataAlloc2& arena = VisualData);

// Another instance of a model: a tree of the same shape that shares the meshes.
CFrameVu1* CopyFrameVu1(const CFrameVu1* source, CDataAlloc2& arena);

// Sets the attributes that a frame's name asks for; with `all`, those of its subtree too.
void SetFrameAttr(CFrame* frame, int all);

// A hexadecimal number; other characters count as the digit 0.
int htoi(const char* text);
