#include "platform/stop.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

void Stop(const char* format, ...) {
    std::fflush(stdout);
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
    std::fflush(stderr);
    std::_Exit(EXIT_FAILURE);
}
