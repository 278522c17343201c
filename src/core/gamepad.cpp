/*
 * Keeps a snapshot of both controllers, renewed once a frame. UpDate() saves the last one to
 * `old`, reads each port through a small state machine and then edits the buttons; presses and
 * releases are the differences between the two. A port that is still being set up, or doesn't
 * answer, reads as idle. Motors run apart from this: SetVibration() stores strength and time, and
 * Step() counts down and sends. Init() has to come first.
 */
#include "core/gamepad.h"

#include <cstdio>

#include "platform/clock.h"

constinit CGamePad GamePad;

namespace {

constexpr int kCentre = 128;

enum ControllerKind { kNoAnswer = 0, kDigital = 4, kAnalog = 7 };

// A controller is set up step by step, one call a frame, because it answers late.
enum Phase {
    // Has to be 0, the phase of a fresh PAD_STATUS.
    kDetect = 0,
    kAskForAnalog = 40,
    kSwitchToAnalog = 41,
    kWaitForAnalog = 42,
    kAlignMotors = 70,
    kWaitForMotors = 71,
    kReading = 99,
};

enum PortState { kDisconnected = 0, kFindController = 2, kBusy = 5, kStable = 6 };
bool Readable(int state) { return state == kStable || state == kFindController; }

// A digital controller goes through the switch to analog and is detected again; if it then answers
// as analog, its motors are next. An id of 0 means asking again in the next frame, and other kinds
// are read as they are.
int DetectPhase(int port) {
    int id = scePadInfoMode(port, 0, 1, 0);
    if (id == 0) return kDetect;
    const int extendedId = scePadInfoMode(port, 0, 2, 0);
    if (extendedId > 0) id = extendedId;
    if (id == kAnalog) return kAlignMotors;
    if (id == kDigital) return kAskForAnalog;
    return kReading;
}

// Returns the controller's kind, or kNoAnswer: nothing is stored then.
int pad_button_read(PAD_STATUS& status, int port) {
    unsigned char data[32] = {};
    if (scePadRead(port, 0, data) == 0 || data[0] != 0) return kNoAnswer;
    // The controller sends 0 for a held button; after the flip 1 means held: 0xFFBF becomes
    // 0x0040.
    status.buttons = 0xFFFF ^ (data[2] << 8 | data[3]);
    status.rx = data[4];
    status.ry = data[5];
    status.lx = data[6];
    status.ly = data[7];
    return data[1] >> 4;
}

// True: the buttons and sticks are those of this frame.
bool ReadStep(PAD_STATUS& status, int port, int state) {
    switch (status.phase) {
        case kDetect:
            if (Readable(state)) status.phase = DetectPhase(port);
            return false;
        case kAskForAnalog:
            if (scePadInfoMode(port, 0, 2, 0) == 0) {  // has no analog mode
                status.phase = kReading;
                return false;
            }
            status.phase = kSwitchToAnalog;
            [[fallthrough]];
        case kSwitchToAnalog:
            if (scePadSetMainMode(port, 0, 1, 3) == 1) status.phase = kWaitForAnalog;
            return false;
        case kWaitForAnalog:
            if (scePadGetState(port, 0) != kBusy) status.phase = kDetect;
            return false;
        case kAlignMotors: {
            static constexpr unsigned char kAlign[6] = {0, 1, 0xFF, 0xFF, 0xFF, 0xFF};
            if (scePadInfoAct(port, 0, -1, 0) == 0) {
                status.phase = kReading;
            } else if (scePadSetActAlign(port, 0, kAlign)) {
                status.phase = kWaitForMotors;
            }
            return false;
        }
        case kWaitForMotors:
            if (scePadGetState(port, 0) != kBusy) status.phase = kReading;
            return false;
    }

    if (!Readable(state)) return false;
    status.term = pad_button_read(status, port);
    if (status.term == kNoAnswer) return false;
    if (status.prevTerm != kNoAnswer && status.prevTerm != status.term) {  // another controller
        // Without this, the first read after the new set-up would differ from the old kind again,
        // and the controller would go back to detection for ever.
        status.prevTerm = kNoAnswer;
        status.phase = kDetect;
        return false;
    }
    status.prevTerm = status.term;
    return true;
}

void CentreSticks(PAD_STATUS& status) { status.lx = status.ly = status.rx = status.ry = kCentre; }

void read_pad(PAD_STATUS& status, int port) {
    const int state = scePadGetState(port, 0);
    if (state == kDisconnected) status.phase = kDetect;
    const bool good = ReadStep(status, port, state);
    // A button held through a failed read therefore counts as newly pressed when the reads come
    // back.
    if (!good) status.buttons = 0;
    if (!good || status.term == kDigital) CentreSticks(status);
}

void DropOpposites(PAD_STATUS& status, int directions) {
    if ((status.buttons & directions) == directions) status.buttons &= ~directions;
}

}  // namespace

void CGamePad::Init() {
    *this = CGamePad();
    while (sceGsSyncV(0) == 0) {
    }
    scePadInit(0);
    for (int port = 0; port < 2; port++) {
        if (scePadPortOpen(port, 0, nullptr) == 0) {
            std::printf("ERROR: scePadPortOpen\n");
            return;
        }
        for (int i = 0; i < 4; i++) sceGsSyncV(0);
    }
}

void CGamePad::UpDate() {
    for (int port = 0; port < 2; port++) {
        // Taken after last frame's edits, so directions from the stick and the gaps of repeating
        // buttons count as presses and releases too.
        old[port] = pad[port];
        read_pad(pad[port], port);
    }
    // Before the repeating, so that stick directions repeat as well; opposites go last, because
    // the stick can push against a held direction button.
    AddStickDirections();
    RepeatButtons();
    for (PAD_STATUS& status : pad) {
        DropOpposites(status, kPadUp | kPadDown);
        DropOpposites(status, kPadRight | kPadLeft);
    }
    // Cleared in the snapshot itself: a button still held when this lock ends reads as newly
    // pressed. After KeyLock() it doesn't, as the snapshot runs on there and just the answers are
    // 0.
    if (lock2) {
        pad[1].buttons = 0;
        CentreSticks(pad[1]);
    }
}

// Who still pushes the stick from walking hasn't pressed anything in the menu.
void CGamePad::MenuModeOn(int threshold) {
    const bool wasOff = menuThreshold == 0;
    menuThreshold = threshold;
    if (!wasOff) return;
    AddStickDirections();
    old[0].buttons |= pad[0].buttons & kPadDirections;
}

void CGamePad::AddStickDirections() {
    if (menuThreshold <= 0) return;
    if (GetLX() > menuThreshold) pad[0].buttons |= kPadRight;
    if (GetLX() < -menuThreshold) pad[0].buttons |= kPadLeft;
    if (GetLY() > menuThreshold) pad[0].buttons |= kPadDown;
    if (GetLY() < -menuThreshold) pad[0].buttons |= kPadUp;
}

// A button repeats by reading as released for one frame, so that the next frame finds it newly pressed.
void CGamePad::RepeatButtons() {
    for (int bit = 0; bit < 16; bit++) {
        AutoRepeat& button = repeat[bit];
        if (!button.enabled) continue;
        if (!(pad[0].buttons & 1 << bit)) {
            button.count = 0;
            button.repeating = false;
            continue;
        }
        button.count++;
        // With delay 20 and interval 5, a held button reads as released in frames 20, 25 and 30,
        // and as newly pressed in 21, 26 and 31. If the interval is longer than the delay, the
        // first gap waits for the interval.
        if (button.count >= button.delay) button.repeating = true;
        if (button.repeating && button.count >= button.interval) {
            pad[0].buttons &= ~(1 << bit);
            button.count = 0;
        }
    }
}

void CGamePad::Step() {
    for (PAD_STATUS& status : pad) {
        for (int motor = 0; motor < 2; motor++) {
            // A time of 3 lets the motor run for three calls; the fourth turns it off.
            if (status.vibTimer[motor] > 0) {
                status.vibTimer[motor]--;
            } else {
                status.actDirect[motor] = 0;
            }
            if (!vibrationOn) status.actDirect[motor] = 0;
        }
    }
    scePadSetActDirect(0, 0, pad[0].actDirect);
}

int CGamePad::GetPadOn() const { return lock ? 0 : pad[0].buttons; }
int CGamePad::GetPadDown() const { return lock ? 0 : Pressed(0); }
int CGamePad::GetPadUp() const { return lock ? 0 : old[0].buttons & ~pad[0].buttons; }

int CGamePad::On(int mask) const {
    // Only a mask of exactly kPadStart asks for the second controller's Start; every other mask,
    // even one that includes Start, asks for its Select.
    if (On2(mask == kPadStart ? kPadStart : kPadSelect)) return 1;
    return (GetPadOn() & mask) != 0;
}

int CGamePad::Down(int mask) const {
    if (On2(mask == kPadStart ? kPadStart : kPadSelect)) return 1;
    return (GetPadDown() & mask) != 0;
}

int CGamePad::On2(int mask) const { return !lock && (pad[1].buttons & mask) != 0; }
int CGamePad::Down2(int mask) const { return !lock && (Pressed(1) & mask) != 0; }

int CGamePad::AllOn() const {
    // Negative stick values set bits as well. The lock isn't asked, so this still answers while
    // On() gives 0.
    return pad[0].buttons | pad[1].buttons | GetLX() | GetLY() | GetRX() | GetRY() | GetLX2() | GetLY2() | GetRX2() |
           GetRY2();
}

void CGamePad::SetAutoRepeat(int mask, int delay, int interval) {
    for (int bit = 0; bit < 16; bit++) {
        if (mask & 1 << bit && !repeat[bit].enabled) {
            repeat[bit] = {.enabled = true, .delay = delay, .interval = interval};
        }
    }
}

void CGamePad::CancelAutoRepeat(int mask) {
    for (int bit = 0; bit < 16; bit++) {
        if (mask & 1 << bit) repeat[bit] = AutoRepeat();
    }
}

void CGamePad::SetVibration(int motor, int value, int frames) {
    if (!vibrationOn || motor < 0 || motor > 1 || frames < 0 || frames > 1200) return;
    pad[0].vibTimer[motor] = frames;
    pad[0].actDirect[motor] = static_cast<unsigned char>(motor == 0 ? value != 0 : value);
}

void CGamePad::StopVibration() {
    SetVibration(0, 0, 0);
    SetVibration(1, 0, 0);
    // Sends the zeros now instead of with the next frame. It also works with vibration switched
    // off, when the two calls above are ignored.
    Step();
}
