#include "core/development.h"

int DebugMode = 1;
std::string ModeNotice;
