// Where the sound goes: to the audio device, into a WAV file, or nowhere.
//
// On the live clock the device asks for sound from a thread of its own, whatever the game is doing. On the virtual
// clock, or without a device, each vertical blank renders one field of sound.

#pragma once

#include <string>

// After the clock has been started. `wav` is a file to write, or empty. Stops the program when it can't be written;
// a missing device is only a message.
void StartSound(bool live, const std::string& wav);
// Ends the device's thread and completes the file.
void EndSound();
