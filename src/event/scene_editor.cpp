// While a developer has stopped an event (R3): the camera, the point that it looks at and the characters are moved by
// hand, and their places are shown as the event's script counts them. Up and Down turn the pages, Select writes the
// text to the development host.

#include <cmath>
#include <cstdio>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/debug_texts.h"
#include "event/event_local.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"

namespace {

// The values index kTitles in EditScene, and kPages is the number of pages used when turning them.
// A new page goes before kPages and needs its title at the same place.
enum Page { kCameraPosition, kCameraPoint, kCharacters, kPages };
constinit int page = kCameraPosition;
// The choice lasts from one call to the next. -1 is the position before the first character.
constinit int who = -1;

template <typename... Values>
void Print(const char* format, Values... values) {
    // Text that does not fit into 128 bytes, with its closing zero, is cut off by snprintf.
    char text[128];
    std::snprintf(text, sizeof text, format, values...);
    EdDPrint(text);
}

void EditCharacter(CCamera& camera) {
    // Right goes on until a number has no character and then falls back to -1. Left goes from 0 to
    // -1 and from there to the last of npc, so with three of them to 2.
    if (GamePad.Down(kPadRight)) who = GetChara(who + 1) ? who + 1 : -1;
    if (GamePad.Down(kPadLeft)) who = who < 0 ? static_cast<int>(EdEventInfo.npc.size()) - 1 : who - 1;
    CCharacter* chara = GetChara(who);
    if (!chara) return;
    EdDMoveChara(chara, camera);
    // Flips the lowest bit, so each press turns collision from on to off or back.
    if (GamePad.Down(kPadCross)) EventCast.Switches(who).collision ^= 1;
}

void PrintCharacter() {
    const CCharacter* chara = GetChara(who);
    if (!chara) return;
    Print("select chara %d\ncollision %d\n", who, EventCast.Switches(who).collision);
    EdDPrintVector(" pos = ", GetLocalPos(chara->GetPosition()));
    EdDPrintVector(" rot = ", GetLocalRot(chara->GetRotation()));
    const Vector& ambient = chara->ambientAdd;
    Print(" amb %5.1f %5.1f %5.1f %5.1f\n", ambient.x, ambient.y, ambient.z, chara->alpha);
}

void PrintCamera(const CCameraFollow& camera) {
    Print("camera\n");
    EdDPrintVector(" pos = ", GetLocalPos(camera.pos));
    EdDPrintVector(" ref = ", GetLocalPos(camera.ref));
    Print(" angle = %4.3f\n", GetLocalRotY(camera.GetAngle()));
    Print(" height = %6.2f\n", camera.pos.y - camera.ref.y);
    // Measured on the ground only, since the height has its own line: a camera at (3, 9, 4)
    // looking at (0, 4, 0) shows distance 5 and height 5.
    Print(" distance = %6.2f\n", std::hypot(camera.pos.x - camera.ref.x, camera.pos.z - camera.ref.z));
    Print(" projection = %7.1f\n", MGGetProjection());
}

}  // namespace

// Only the current page moves something, but character and camera are printed on each page. The
// page is turned at the end, so a press takes effect with the next call.
void EditScene(CCameraFollow* camera) {
    static constexpr const char* kTitles[kPages] = {"! CAMERA POS\n", "# CAMERA REF\n", "$ CHARACTER\n"};
    if (!camera) return;
    EdDDebug(1);
    EdDPrint(kTitles[page]);
    if (page == kCharacters) {
        EditCharacter(*camera);
    } else {
        // The movers work on copies, and both points are written back whichever page is open.
        // Following is switched off before that, so that the camera is left to the hand.
        Vector pos = camera->pos, ref = camera->ref;
        camera->FollowOff();
        page == kCameraPoint ? EdDMoveCameraRef(pos, ref) : EdDMoveCamera(pos, ref);
        camera->SetPos(pos);
        camera->SetRef(ref);
    }
    PrintCharacter();
    PrintCamera(*camera);
    if (GamePad.Down(kPadSelect)) EdOutPutFile();
    // Adding kPages - 1 steps back without a negative remainder: from page 0 it gives (0 + 2) % 3
    // = 2, the last page.
    if (GamePad.Down(kPadUp)) page = (page + kPages - 1) % kPages;
    if (GamePad.Down(kPadDown)) page = (page + 1) % kPages;
}
