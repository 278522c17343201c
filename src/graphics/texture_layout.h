// 8-bit pictures in 32-bit order.
//
// Graphics memory keeps the pixels of an 8-bit picture in another order than those of a 32-bit one. A converted picture
// has its bytes where a 32-bit upload of half its width and half its height puts them right; such an upload is much
// cheaper than an 8-bit one. Image archives of the "IM2" kind hold converted pictures.

#pragma once

#include "platform/reader.h"

// Only whole groups of 16 x 4 pixels can change places.
constexpr bool CanConvert8to32(int width, int height) { return width % 16 == 0 && height % 4 == 0; }

// Both hold width x height bytes. False: the size doesn't allow it, and nothing is written.
bool Conv8to32(int width, int height, ConstBytes source, Bytes destination);
