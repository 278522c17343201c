/*
 * Fills a table with its own copies of the raster loops.
 */
#include "platform/raster_loops.h"

const RasterLoops kRasterPlain = {DrawTriangles, DrawSprite};
