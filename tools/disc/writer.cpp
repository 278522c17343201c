#include "disc/writer.h"
