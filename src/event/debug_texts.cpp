/*
 * Collects debug texts in one font buffer and lets the gamepad move the camera points or a
 * character, marking the moved spot with a wire box. The print functions add to the buffer during
 * the frame, and EdDDrawFont puts the frame number behind them and draws the lot. One switch, set
 * by EdDDebug, silences the texts, the file output and the camera movers; EdDMoveChara works
 * without it. The movers change the caller's vectors or objects directly.
 */
#include "event/debug_texts.h"

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "core/archive.h"
#include "core/gamepad.h"
#include "graphics/camera.h"
#include "graphics/debug_font.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

constinit int EdDebugParamDrawOff = 0;

static constinit bool textsOn = false;
static constinit CDebugFont font{
    .x = 16, .y = 16, .width = 280, .height = 224, .textureName = "font_buff", .alpha = 0x40};

// --- Texts

void EdDDebug(int on) { textsOn = on; }
int EdDIsOn() { return textsOn; }

// The text goes in as an argument, not as the format, so a percent sign in it is harmless.
void EdDPrint(const char* text) {
    if (textsOn) font.Print("%s", text);
}

void EdDPrintVector(const char* label, const Vector& v) {
    if (textsOn) font.Print("%s %7.2f,%7.2f,%7.2f\n", label, v.x, v.y, v.z);
}

void EdDPrintChara(const CMainChara& chara) {
    if (!textsOn) return;
    EdDPrint("chara\n");
    EdDPrintVector(" pos =", chara.GetPosition());
    EdDPrintVector(" rot =", chara.GetRotation());
    // The polygon underfoot is printed only while the character stands on the ground.
    const CCPoly& floor = chara.ground.footPoly;
    if (chara.ground.onGround) font.Print(" (%d %d %d)\n", floor.event, floor.footSound, floor.groundKind);
}

void EdDPrintCamera(const CCamera& camera) {
    if (!textsOn) return;
    EdDPrint("camera\n");
    EdDPrintVector(" pos =", camera.pos);
    EdDPrintVector(" ref =", camera.ref);
    font.Print(" projection = %7.1f\n", MGGetProjection());
}

void EdDDrawFont() {
    static constinit int frames = 0;
    // Counted before the switch is asked, so the number goes on while the texts are off.
    frames++;
    if (!textsOn) return;
    font.Print("%d\n", frames);
    if (const CTexture* const panel = TexManager.GetTexture(font.textureName, -1)) {
        // The font's panel texture is sent again before the text is drawn over it; if it is not
        // found, the text is drawn all the same.
        TexManager.ReloadTexture(GetVif1Packet(), panel->block);
    }
    font.Draw();
}

void EdOutPutFile() {
    if (!textsOn) return;
    // Writes exactly the characters gathered so far, without a closing zero.
    WriteFile("host0:debug.txt", std::as_bytes(std::span(font.text, static_cast<size_t>(font.length))));
}

// --- Boxes

static void DrawLine(const ScreenPoint& a, const ScreenPoint& b) {
    GsRegisterWriter gs(GetVif1Packet());
    gs.Add(kGsTEST_1, kTestNone);
    gs.Add(kGsPRIM, kPrimLine | kPrimBlend);
    gs.Add(kGsRGBAQ, GsRgbaq(128, 64, 64, 80));
    for (const ScreenPoint* const end : {&a, &b}) gs.Add(kGsXYZ2, GsXyz(end->x, end->y, static_cast<uint32_t>(end->z)));
    // The line is drawn with a pixel test of its own, so the usual one has to be put back for
    // whatever is drawn next.
    gs.Add(kGsTEST_1, mgPixelTest);
}

static void DrawBox(const CBoxVu0& box, const Matrix& place) {
    ScreenPoint corners[8];
    for (int i = 0; i < 8; i++) {
        Vector corner;
        sceVu0ApplyMatrix(corner, place, BoxCorner(box, i));
        // One corner that cannot be projected drops the whole box, since its lines would have no
        // proper end.
        if (!MGRotTransPers(corners[i], corner, 0)) return;
    }
    for (int i = 0; i < 8; i++) {
        for (const int side : {1, 2, 4}) {
            // Corner numbers are three bits, one per axis. Joining each corner only to those with
            // one more bit set draws the 12 edges once: corner 0 goes to 1, 2 and 4, corner 5 only
            // to 7.
            if (!(i & side)) DrawLine(corners[i], corners[i | side]);
        }
    }
}

static void MarkPoint(const Vector& at, float heading, const CBoxVu0& box) {
    Matrix place;
    sceVu0RotMatrixY(place, kUnitMatrix, heading);
    place[3] = {at.x, at.y, at.z, 1};
    DrawBox(box, place);
}

// --- By hand

// Where the sticks point, as seen along a heading.
static Vector StickMove(float side, float ahead, float up, float heading) {
    // At heading 0 ahead is +z and side is +x; a quarter turn on, ahead is +x and side is -z.
    return {side * std::cos(heading) + ahead * std::sin(heading), up,
            ahead * std::cos(heading) - side * std::sin(heading), 0};
}

// `moved` goes; L1 and R1 take it round the other point. With Square both go.
static void MoveViewPoint(Vector& moved, Vector& other, const Vector& pos, const Vector& ref, float turn, float up,
                          float speed) {
    // pos and ref are the same vectors as moved and other, so all that is read from them must be
    // read before moved changes.
    const float dx = ref.x - pos.x, dz = ref.z - pos.z;
    const bool right = GamePad.On(kPadR1), left = GamePad.On(kPadL1);
    float side = -GamePad.GetLXf();
    // The side step grows with the level distance, so the turn per frame stays about the same:
    // 0.02 at a distance of 100 gives a step of 2. With both buttons held, L1 wins.
    if (right) side = turn * std::hypot(dx, dz);
    if (left) side = -turn * std::hypot(dx, dz);
    Vector move = StickMove(side, -GamePad.GetLYf(), up * GamePad.GetRYf(), std::atan2(dx, dz));
    Lanes(move) *= speed;
    Lanes(moved) += Lanes(move);
    // Not during a turn, because the other point is then the centre.
    if (GamePad.On(kPadSquare) && !right && !left) Lanes(other) += Lanes(move);
}

static constexpr CBoxVu0 kPointBox{{1, 1, 1, 1}, {-1, -1, -1, 1}};

void EdDMoveCamera(Vector& pos, Vector& ref) {
    if (!textsOn) return;
    MoveViewPoint(pos, ref, pos, ref, 0.02f, -1, GamePad.On(kPadCross) ? 3 : 1);
    const float zoom = static_cast<float>(GamePad.On(kPadRight) - GamePad.On(kPadLeft));
    // One unit per frame, kept from 100 to 2000; both buttons together cancel out.
    MGSetProjection(std::clamp(MGGetProjection() + zoom, 100.0f, 2000.0f));
    MarkPoint(ref, 0, kPointBox);
}

void EdDMoveCameraRef(Vector& pos, Vector& ref) {
    if (!textsOn) return;
    // The turn has the opposite sign to that for the eye, because the two points lie on opposite
    // sides of each other.
    MoveViewPoint(ref, pos, pos, ref, -0.02f, 1, 1);
    MarkPoint(ref, 0, kPointBox);
}

void EdDMoveChara(CCharacter* chara, CCamera& camera) {
    static constexpr float kTurn = 0.06f, kLight = 0.1f;
    if (!chara) return;
    const float turn = static_cast<float>(GamePad.On(kPadL1) - GamePad.On(kPadR1)) * kTurn;
    const float heading = AngleLimit(chara->GetRotation().y + turn);
    // The sticks go by the camera's heading, not the character's, so pushing ahead leads away from
    // the viewer.
    Vector move =
        StickMove(-GamePad.GetLXf(), -GamePad.GetLYf(), -GamePad.GetRYf(), LevelHeading(camera.pos, camera.ref));
    Lanes(move) *= GamePad.On(kPadSquare) ? 1.0f : 0.5f;
    const Vector& from = chara->GetPosition();
    chara->SetPosition(from.x + move.x, from.y + move.y, from.z + move.z);
    chara->SetRotation(chara->GetRotation().x, heading, chara->GetRotation().z);
    const Vector& at = chara->GetPosition();
    if (GamePad.Down(kPadTriangle)) camera.SetRef(at.x, at.y + 0.7f * chara->bodyHeight, at.z);
    const float light = static_cast<float>(GamePad.On(kPadR2) - GamePad.On(kPadL2)) * kLight;
    if (light != 0) {
        const float sum = chara->ambientAdd.x + light;
        // All three colours take the value of the first, so a coloured light turns grey at the
        // first touch of L2 or R2. Without them it stays as it is.
        chara->ambientAdd = {sum, sum, sum, 0};
    }
    MarkPoint(at, heading, {{5, 20, 5, 1}, {-5, 0, -5, 1}});
}
