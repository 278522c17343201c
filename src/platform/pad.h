// The two controller ports.
//
// Port 0 is the keyboard together with the first game controller, port 1 a second controller together with a second
// set of keys. A run can replay recorded input instead (PadReplay). Both ports report an analog controller that is
// always ready; motors of port 0 shake the first game controller.

#pragma once

#include <cstdint>
#include <string>

enum PadButton : uint16_t {
    kPadL2 = 0x0001,
    kPadR2 = 0x0002,
    kPadL1 = 0x0004,
    kPadR1 = 0x0008,
    kPadTriangle = 0x0010,
    kPadCircle = 0x0020,
    kPadCross = 0x0040,
    kPadSquare = 0x0080,
    kPadSelect = 0x0100,
    kPadL3 = 0x0200,
    kPadR3 = 0x0400,
    kPadStart = 0x0800,
    kPadUp = 0x1000,
    kPadRight = 0x2000,
    kPadDown = 0x4000,
    kPadLeft = 0x8000,
};

int scePadInit(int);
int scePadPortOpen(int port, int slot, void* area);
// 0 none, 2 and 6 readable, 5 busy.
int scePadGetState(int port, int slot);
int scePadInfoMode(int port, int slot, int term, int offset);
int scePadInfoAct(int port, int slot, int actuator, int term);
int scePadSetMainMode(int port, int slot, int offset, int lock);
int scePadSetActAlign(int port, int slot, const unsigned char* align);
int scePadSetActDirect(int port, int slot, const unsigned char* values);
// 32 bytes: status (0 good), kind in the high nibble, inverted buttons in two bytes, then rx ry lx ly.
int scePadRead(int port, int slot, unsigned char* data);

// What a port holds at the moment, however it got there.
struct PadInput {
    uint16_t buttons = 0;
    uint8_t lx = 128, ly = 128, rx = 128, ry = 128;
    bool operator==(const PadInput&) const = default;
};
void SetPadInput(int port, const PadInput& input);
// Who reads the devices: called before port 0 is read, and sets both ports.
void SetPadDevices(void (*update)());

// What the player uses: prompts name its keys or its buttons. It is the keyboard until a game controller is used.
enum class PadDevice { kKeyboard, kController };
PadDevice PadInUse();
void SetPadInUse(PadDevice device);

// What the game lets port 0's motors do at the moment.
struct PadMotors {
    bool small = false;
    uint8_t large = 0;  // strength
    bool operator==(const PadMotors&) const = default;
};
PadMotors GetPadMotors();

// Input from a file instead of devices. A line is a change: "frame port buttons [lx ly rx ry]", frames counted in
// vertical blanks and in order, buttons by name joined with "+" ("cross+up"), "-" for none; "#" starts a comment.
// False: unreadable or malformed; the message names the line.
bool LoadPadReplay(const std::string& path, std::string* message);
// Such a line for a change at this vertical blank, without its end.
std::string PadReplayLine(int port, const PadInput& input);
