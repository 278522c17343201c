// Which parts of a model move the vertices of a skinned one, and how much.

#pragma once

#include <vector>

#include "disc/mesh_builder.h"
#include "disc/motion_writer.h"

// Weight tracks of a mesh that bends with `bones`: each vertex follows those it is near to. Throws std::runtime_error
// when the mesh doesn't stand where its parent does, or a bone doesn't hang below that.
std::vector<Track> MakeSkinWeights(const SourceModel& model, size_t mesh, const std::vector<size_t>& bones);
