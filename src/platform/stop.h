// Ending the program for good.

#pragma once

// For states from which the game can't go on: prints the message, flushes everything printed so far and exits
// with a failure. Nothing is saved or cleaned up.
[[noreturn]] void Stop(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Stop() also names the file that the game read last: often it is the one that is damaged.
void NoteFileRead(const char* path);
