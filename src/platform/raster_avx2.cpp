#include "platform/raster_loops.h"

const RasterLoops kRasterAvx2 = {DrawTriangles, DrawSprite};
