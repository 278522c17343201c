/*
 * Adds a fade and a queue of commands to what CCharacter does. Step() drives both: after the base
 * class's step it moves `alpha` up or down by `shown`, then PlaySeq() works on the command at the
 * front of the ring, which sets the motion and the position. Drawing goes by `alpha`, so a
 * villager stays visible while fading out, but its shadow goes by `shown` and vanishes at once.
 */
#include "actors/npc.h"

#include <algorithm>
#include <cmath>

#include "graphics/render_state.h"
#include "graphics/vecmath.h"

static constexpr float kFullyShown = 128;

void CNPCharacter::Initialize() {
    CCharacter::Initialize();
    // The base part is set aside because assigning a fresh object would wipe it. Putting it back
    // overwrites `alpha` and `bodyRadius` too, so SetDefaults() must come last.
    const CCharacter character = *this;
    *this = CNPCharacter();
    CCharacter::operator=(character);
    SetDefaults();
}

void CNPCharacter::Step() {
    if (!active || !model) return;
    if (shown || animate) CCharacter::Step();
    const auto fade = static_cast<float>(fadeSpeedOnce > 0 ? fadeSpeedOnce : fadeSpeed);
    fadeSpeedOnce = -1;
    // Clamped at both ends: 120 with a fade of 16 gives 128, not 136.
    alpha = std::clamp(shown ? alpha + fade : alpha - fade, 0.0f, kFullyShown);
    PlaySeq();
}

void CNPCharacter::ShadowStep() {
    if (active && model && shown) CCharacter::ShadowStep();
}

void CNPCharacter::DrawShadow() {
    if (active && model && shown) CCharacter::DrawShadow();
}

int CNPCharacter::PickUpPoly(const Vector& from, std::span<CCPoly> out) const {
    return active ? CCharacter::PickUpPoly(from, out) : 0;
}

// Villagers take twice of ambientAdd: here and with everybody else.
void CNPCharacter::Draw() {
    if (!CheckDraw()) return;
    Vector sceneAmbient;
    MGGetAmbient(sceneAmbient);
    MGSetAmbient({sceneAmbient.x + ambientAdd.x, sceneAmbient.y + ambientAdd.y, sceneAmbient.z + ambientAdd.z, alpha});
    CCharacter::Draw();
    // The ambient light is shared drawing state; left changed, it would tint and fade what is
    // drawn next.
    MGSetAmbient(sceneAmbient);
}

// Commands: a ring, empty when both ends meet.

void CNPCharacter::ClearSeq() {
    seqRead = seqWrite = 0;
    seqOn = 1;
}

int CNPCharacter::Append(const Command& command) {
    // One slot stays free, or a full ring would look empty: with seqRead 0 and seqWrite 7, `next`
    // is 0 and the command is refused.
    const int next = (seqWrite + 1) % kCommands;
    if (next == seqRead) return 0;
    seq[seqWrite] = command;
    seqWrite = next;
    return 1;
}

int CNPCharacter::SetSeq(const Vector& target, float speed) {
    return Append({.kind = Command::kWalk, .target = target, .speed = speed});
}

int CNPCharacter::SetWait(int frames) { return Append({.kind = Command::kWait, .frames = frames}); }

void CNPCharacter::NextSeq() { seqRead = (seqRead + 1) % kCommands; }

void CNPCharacter::PlaySeq() {
    if (!CheckSeq() || !seqOn) return;
    Command& command = seq[seqRead];
    motionFlags = 0;
    motionSpeed = -1;
    if (command.kind == Command::kWalk) {
        motionNo = 1;
        Walk(command);
    } else {
        motionNo = 0;
        // Lowered before the test, so a wait of 2 takes three steps: 1, 0, -1.
        if (--command.frames < 0) NextSeq();
    }
}

// On the level; the target's height counts on arrival.
void CNPCharacter::Walk(const Command& command) {
    static constexpr float kTurn = 0.1f;
    const Vector way{command.target.x - position.x, 0, command.target.z - position.z, 0};
    const float distance = DistVector(way);
    const float heading = DirectionHeading(way, rotation.y);
    SetRotation(0, AngleInterpolate(rotation.y, heading, kTurn, kBySteps), 0);
    // Arrival is tested before the division below, which also keeps a distance of 0 out of it.
    if (distance <= command.speed) {
        SetPosition(command.target);
        NextSeq();
        return;
    }
    const float share = command.speed / distance;
    SetPosition(position.x + way.x * share, position.y, position.z + way.z * share);
}
