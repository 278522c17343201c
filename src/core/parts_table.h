// Parts tables: the models and other data of town parts, by name or by place (formats.h).
//
// A part's data reaches from its start to the end of the table. Empty: there is no such part.

#pragma once

#include "platform/reader.h"

// By the last component of the path.
ConstBytes SearchPTS(ConstBytes table, const char* path);
ConstBytes SearchPTS(ConstBytes table, int index);
