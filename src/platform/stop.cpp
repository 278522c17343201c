/*
 * Prints the final message and the name noted last, then leaves through _Exit(), which runs no
 * destructors or exit handlers; hence the flushes by hand.
 */
#include "platform/stop.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

static char lastFile[128];

void NoteFileRead(const char* path) { std::snprintf(lastFile, sizeof lastFile, "%s", path); }

void Stop(const char* format, ...) {
    std::fflush(stdout);
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
    if (*lastFile) std::fprintf(stderr, "The last file read was %s.\n", lastFile);
    std::fflush(stderr);
    std::_Exit(EXIT_FAILURE);
}
