/*
 * Compiles the included loops for AVX2 into one table.
 */
#include "platform/raster_loops.h"
#include "platform/texture_loops.h"
#include "platform/vertex_loops.h"
#include "platform/volume_loops.h"

// Entries are matched by position.
const RasterLoops kRasterAvx2 = {DrawTriangles, FinishTriangles, DrawSprite, FillVolumes,
                                 Transform,     DecodeWords,     PairRows};
