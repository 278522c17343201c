#include "platform/raster_loops.h"
#include "platform/texture_loops.h"
#include "platform/vertex_loops.h"
#include "platform/volume_loops.h"

// The same eight pixels at a time as with AVX2, but more registers and shorter logic.
const RasterLoops kRasterAvx512 = {DrawTriangles, FinishTriangles, DrawSprite, FillVolumes,
                                   Transform,     DecodeWords,     PairRows};
