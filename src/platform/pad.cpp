/*
 * Keeps the present input of each port and hands it out as the console's 32-byte controller
 * packet. Input arrives through SetPadInput(), from the device callback or from a loaded replay;
 * both are brought up to date inside scePadRead(), so nothing changes while the game doesn't read.
 * A port answers only after it was opened. Replay files are parsed completely before any of their
 * changes takes effect, and PadReplayLine() writes lines that the parser accepts.
 */
#include "platform/pad.h"

#include <strings.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

#include "platform/clock.h"

namespace {

constexpr int kPorts = 2;
constexpr int kReady = 6;
constexpr int kAnalog = 7;

struct PadChange {
    int64_t blank;
    int port;
    PadInput input;
};

}  // namespace

static bool portOpen[kPorts];
static PadInput portInput[kPorts];
static PadMotors motors;
static PadDevice padInUse = PadDevice::kKeyboard;
static void (*updateDevices)() = nullptr;

// In order of their blanks; `replayed` is the index of the first change that hasn't been applied
// yet.
static std::vector<PadChange> replay;
static size_t replayed = 0;

// Checks the range first, so any number may be asked for without reading beyond the array.
static bool IsOpen(int port) { return port >= 0 && port < kPorts && portOpen[port]; }

int scePadInit(int) { return 1; }

int scePadPortOpen(int port, int, void*) {
    if (port < 0 || port >= kPorts) return 0;
    portOpen[port] = true;
    return 1;
}

int scePadGetState(int port, int) { return IsOpen(port) ? kReady : 0; }
int scePadInfoMode(int port, int, int, int) { return IsOpen(port) ? kAnalog : 0; }
int scePadInfoAct(int port, int, int, int) { return IsOpen(port) ? 2 : 0; }
int scePadSetMainMode(int port, int, int, int) { return IsOpen(port); }
int scePadSetActAlign(int port, int, const unsigned char*) { return IsOpen(port); }

int scePadSetActDirect(int port, int, const unsigned char* values) {
    if (!IsOpen(port)) return 0;
    // Port 1 is told that it worked, but its values are dropped. The first byte only switches the
    // small motor, the second is the strength of the large one.
    if (port == 0) motors = {.small = values[0] != 0, .large = values[1]};
    return 1;
}

PadMotors GetPadMotors() { return motors; }

PadDevice PadInUse() { return padInUse; }
void SetPadInUse(PadDevice device) { padInUse = device; }

void SetPadInput(int port, const PadInput& input) { portInput[port] = input; }
void SetPadDevices(void (*update)()) { updateDevices = update; }

// A closed port returns 0 and leaves the data untouched.
int scePadRead(int port, int, unsigned char* data) {
    if (!IsOpen(port)) return 0;
    if (port == 0 && updateDevices) updateDevices();
    // Applies whatever has become due, for both ports, whichever is read. After a gap between
    // reads several changes may be due; they go in order, so the last one for a port stays. Coming
    // after the devices, they win over them in this read.
    for (; replayed < replay.size() && replay[replayed].blank <= VBlankCount(); replayed++) {
        SetPadInput(replay[replayed].port, replay[replayed].input);
    }
    const PadInput& input = portInput[port];
    // A pressed button is a 0 bit. With only CROSS (0x0040) held this ends in 0xFFBF, so data[2]
    // is 0xFF and data[3] is 0xBF.
    const unsigned released = ~static_cast<unsigned>(input.buttons);
    std::memset(data, 0, 32);
    data[1] = kAnalog << 4 | 3;  // three pairs of bytes follow
    data[2] = static_cast<unsigned char>(released >> 8);
    data[3] = static_cast<unsigned char>(released);
    data[4] = input.rx;
    data[5] = input.ry;
    data[6] = input.lx;
    data[7] = input.ly;
    return 32;
}

static const struct {
    const char* name;
    PadButton button;
} kButtonNames[] = {
    {"L1", kPadL1},         {"L2", kPadL2},
    {"L3", kPadL3},         {"R1", kPadR1},
    {"R2", kPadR2},         {"R3", kPadR3},
    {"UP", kPadUp},         {"DOWN", kPadDown},
    {"LEFT", kPadLeft},     {"RIGHT", kPadRight},
    {"CROSS", kPadCross},   {"CIRCLE", kPadCircle},
    {"SQUARE", kPadSquare}, {"TRIANGLE", kPadTriangle},
    {"START", kPadStart},   {"SELECT", kPadSelect},
};

// Case doesn't matter, and a name given twice counts once. An empty name, as in "up++down",
// matches no entry and fails.
static bool ReadButtons(const std::string& text, uint16_t* buttons) {
    *buttons = 0;
    if (text == "-") return true;
    // getline() gives no empty name after a final "+", so "cross+" would pass as "cross" without
    // this.
    if (text.ends_with('+')) return false;
    std::istringstream names(text);
    for (std::string name; std::getline(names, name, '+');) {
        bool known = false;
        for (const auto& entry : kButtonNames) {
            if (strcasecmp(entry.name, name.c_str()) != 0) continue;
            *buttons |= entry.button;
            known = true;
        }
        if (!known) return false;
    }
    return true;
}

// Null, or what is wrong with the line.
static const char* ReadChange(std::istringstream& words, PadChange* change) {
    std::string buttons;
    if (!(words >> change->blank) || change->blank < 0) return "the frame isn't a number";
    if (!(words >> change->port) || change->port < 0 || change->port >= kPorts) return "the port isn't 0 or 1";
    if (!(words >> buttons) || !ReadButtons(buttons, &change->input.buttons)) return "unknown button";
    // Without stick values the axes keep what the caller put there, which is the centre, 128.
    if ((words >> std::ws).eof()) return nullptr;
    uint8_t* const axes[] = {&change->input.lx, &change->input.ly, &change->input.rx, &change->input.ry};
    for (uint8_t* axis : axes) {
        // An int, since reading into a uint8_t would take one character instead of a number, and
        // so that 256 is seen as out of range.
        int value;
        if (!(words >> value) || value < 0 || value > 255) return "the sticks aren't four numbers from 0 to 255";
        *axis = static_cast<uint8_t>(value);
    }
    return (words >> std::ws).eof() ? nullptr : "too many words";
}

bool LoadPadReplay(const std::string& path, std::string* message) {
    std::ifstream file(path);
    // Opening a folder as a stream can succeed on Linux, so it is asked separately.
    const bool isFolder = std::filesystem::is_directory(path);
    if (!file || isFolder) {
        *message = path + (isFolder ? ": is a folder, not a list of input" : ": can't be read");
        return false;
    }
    // Up to here a failure leaves the earlier replay in place; from here on a malformed line
    // leaves none at all.
    replay.clear();
    replayed = 0;
    int number = 1;
    for (std::string line; std::getline(file, line); number++) {
        // Without a "#" find() gives npos and the whole line stays. Lines with nothing left are
        // skipped but still counted, so that the message names the right one.
        std::istringstream words(line.substr(0, line.find('#')));
        if ((words >> std::ws).eof()) continue;
        PadChange change{};
        const char* error = ReadChange(words, &change);
        // Equal frames are allowed, so both ports can change in the same blank: 10 after 10
        // passes, 9 after 10 doesn't. scePadRead() stops at the first change that isn't due and
        // relies on this order.
        if (!error && !replay.empty() && change.blank < replay.back().blank) error = "frames must not go back";
        if (error) {
            *message = path + ":" + std::to_string(number) + ": " + error;
            replay.clear();
            return false;
        }
        replay.push_back(change);
    }
    return true;
}

// Names come in the order of the table, and all four axes are written: "120 0 DOWN+CROSS 128 128
// 128 128".
std::string PadReplayLine(int port, const PadInput& input) {
    std::string names;
    for (const auto& entry : kButtonNames) {
        if (!(input.buttons & entry.button)) continue;
        if (!names.empty()) names += '+';
        names += entry.name;
    }
    std::ostringstream line;
    line << VBlankCount() << ' ' << port << ' ' << (names.empty() ? "-" : names);
    // As ints, since a stream would print uint8_t values as characters. The order is that of
    // ReadChange(), left stick first, unlike the packet's.
    for (const int axis : {input.lx, input.ly, input.rx, input.ry}) line << ' ' << axis;
    return line.str();
}
