// Starting and ending the program on the host.

#pragma once

#include <string>

struct HostOptions {
    std::string disc;   // folder of the disc
    std::string cards;  // folder of the memory cards
    int frames = 0;     // above 0: so many vertical blanks on the virtual clock, without window or audio device
    std::string pad;    // recorded input
    std::string shot;   // where the last picture goes
    int every = 0;      // above 0: so many vertical blanks lie between pictures on the way there
    std::string wav;    // where the sound goes
};

// Fills the options from the command line; prints the usage and exits for arguments that it doesn't know.
HostOptions ReadCommandLine(int argc, char** argv);

// Opens the disc, the window and the devices, or the virtual clock.
void StartHost(const HostOptions& options);

// Writes what the options ask for and exits with success: at the end of a --frames run and when the window is closed.
[[noreturn]] void EndProgram();
