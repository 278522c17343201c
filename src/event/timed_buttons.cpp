/*
 * Runs a sequence of button prompts timed to a character's motions, judges the presses and draws
 * the band with its symbols. `game` holds the sequence and `intro` the warning before it; the
 * setup functions fill them, EBLoop() advances and judges one frame, and EBDraw() reads the same
 * state to show it. EBInit() replaces all of `game`, so the sound and practice settings, the
 * motions and the prompts have to come after it, and the motions before the prompts. EBExit() ends
 * both parts and gives the pad back.
 */
#include "event/timed_buttons.h"

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "event/debug_texts.h"
#include "event/event_scene.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "platform/clock.h"
#include "script/event_functions.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/voices.h"

static constexpr int kFanfare = 47;  // a special sound, and its pack
static constexpr int kButtonSize = 32;

// Distances of a symbol from the middle of the zone, in pixels: late is above 0.
static constexpr float kEarliest = -16, kLatest = 48, kCoolest = 24;
// The x at which a symbol's left edge stands when its time has come. Symbols come from the right
// and go on to the left.
static constexpr int kZoneX = 200, kBandY = 320;

namespace {

enum TimedSound { kCautionSound = 8, kGoodSound = 9, kCoolSound = 10, kBeatSound = 1 };

// One symbol. EBSetKey() fills the first three fields, and the others change as the sequence runs.
struct Prompt {
    int frame = 0;    // from the start of the sequence
    int mask = 0;     // all of these buttons
    int reveal = 0;   // 1 to 5: how near it must be to show which; 0: always
    // Collects every button pressed in the zone, wrong ones too, which is how PressMisses() finds
    // them.
    int pressed = 0;  // of them, while it was in the zone
    bool judged = false;
    bool passed = false;  // it has left the zone
    bool hidden = false;
};

// A motion's range on the timeline and how far it gets in a frame. From 10 to 70 with a step of
// 0.5 it lasts 120 frames.
struct Motion {
    float first = 0;
    float last = 0;
    float step = 0;
    int frames = 0;
};

// The sign for a press in time, with sparks that fly from it.
struct PressMark {
    static constexpr int kFrames = 30;
    // Counts down from kFrames; at 0 nothing of the mark is drawn.
    int left = 0;
    bool cool = false;
    int prompt = -1;
};

struct Intro {
    // One more than 100, so that the last call still computes the band for frame 100, where it has
    // fully arrived.
    static constexpr int kFrames = 101;

    bool on = false;
    int frame = 0;
    int bandX = 0;  // where the band begins
};

struct Sequence {
    static constexpr int kPrompts = 64;
    static constexpr int kMotions = 31;

    Prompt prompts[kPrompts];
    int promptCount = 0;
    Motion motions[kMotions];
    int motionCount = 0;

    bool running = false;
    float speed = 0;  // pixels a frame
    int frame = 0;
    int endFrame = 0;
    // Serves as the index of the next prompt to draw as well, so prompts must be set in the order
    // of their times.
    int judged = 0;  // prompts, from the first
    bool allCool = true;
    int result = kButtonsRunning;
    int resultFrames = 0;  // left, while it shows
    bool fadeMusic = true;
    bool playFanfare = true;
    bool practice = false;  // nothing fails
    PressMark mark;

    std::span<Prompt> Prompts() { return std::span(prompts).first(static_cast<size_t>(promptCount)); }
};

}  // namespace

static constinit Intro intro;
static constinit Sequence game;

// Symbols, and the signs for marks and results.
static const CTexture* Buttons() { return TexManager.GetTexture("ebat", EventBlock::kTimedButtons); }
static const CTexture* Signs() { return TexManager.GetTexture("ebat2", EventBlock::kTimedButtons); }

// The rest of `game` is left as it is; EBInit() clears it before the next sequence.
void EBInitialize() {
    game.running = false;
    intro = Intro();
}

void EBInit(float speed) {
    // Without the textures nothing is set up, and EBSetMotion() refuses to start for the same
    // reason.
    if (!Buttons() || !Signs()) return;
    game = Sequence();
    // A speed of 1 gives 4 pixels a frame. A symbol then takes presses from 3 frames before its
    // time to 11 after, and they are cool from 1 to 5 frames after.
    game.speed = 4 * speed;
}

void EBFinishSound(int fade, int fanfare) {
    game.fadeMusic = fade != 0;
    game.playFanfare = fanfare != 0;
}

void EBDebug(int on) { game.practice = on != 0; }

void EBSetMotion(CCharacter* chara, std::span<const int> motions) {
    if (!chara || !Buttons() || !Signs()) return;  // nobody could win without their pictures
    game.motionCount = 0;
    for (const int number : motions) {
        // The list ends at its first negative number, or when the array is full.
        if (number < 0 || game.motionCount == Sequence::kMotions) break;
        const MOTION_INFO* const info = chara->GetMotionInfo(number);
        // An unknown motion leaves without setting `running`, so EBLoop() then reports
        // kButtonsPassed at once.
        if (!info) return;
        Motion& motion = game.motions[game.motionCount++];
        motion = {static_cast<float>(info->first), static_cast<float>(info->last), info->speed, 0};
        motion.frames = ToInt(SafeDivide(motion.last - motion.first, motion.step));
        // Adds to the 0 that EBInit() left: the sequence lasts as long as all its motions
        // together.
        game.endFrame += motion.frames;
    }
    game.running = game.allCool = true;
    // EBExit() switches this off again.
    GamePad.MenuModeOn(80);
}

// When the motions get to a time of their timeline; a time in none of them is after all.
static int FrameOfTime(float time) {
    int frame = 0;
    for (int i = 0; i < game.motionCount; i++) {
        const Motion& motion = game.motions[i];
        if (time >= motion.first && time < motion.last) {
            return frame + ToInt(SafeDivide(time - motion.first, motion.step));
        }
        frame += motion.frames;
    }
    return frame;
}

void EBSetKey(float time, int mask, int reveal) {
    // Prompts beyond the 64th are dropped.
    if (game.promptCount == Sequence::kPrompts) return;
    Prompt& prompt = game.prompts[game.promptCount++];
    prompt = Prompt();
    // Reads the motions, so EBSetMotion() must have been called by now.
    prompt.frame = FrameOfTime(time);
    prompt.mask = mask;
    prompt.reveal = std::min(reveal, 5);
}

void EBInitIntro() {
    // The band starts a full width to the right, out of sight, and EBIntroLoop() brings it in.
    if (Buttons() && Signs()) intro = {.on = true, .bandX = kFieldWidth};
}

int EBIntroLoop() {
    // With no intro on, it counts as over, so a script that waits for it goes on.
    if (!intro.on) return 1;
    // At frame 50 the band has come half of the way. It stays at 0 afterwards, where EBDraw()
    // needs it for the sequence.
    intro.bandX = kFieldWidth - std::min(intro.frame * kFieldWidth / 100, kFieldWidth);
    return ++intro.frame >= Intro::kFrames;
}

void EBExit() {
    // `result` isn't touched, as EBLoop() returns it after calling this.
    game.running = false;
    game.resultFrames = 0;
    game.mark = PressMark();
    intro = Intro();
    GamePad.MenuModeOff();
    while (SndSPSeSyncBG()) WaitVBlank();
    // Only after the wait above, since the sound pack may still be loading in the background.
    InitReadBG();
}

// --- The sequence

namespace {

struct Current {
    Prompt* prompt = nullptr;  // that a press counts for
    bool cool = false;
};

}  // namespace

// Pixels past the prompt's time, negative while it is still to come.
static float DistanceOf(const Prompt& prompt) { return static_cast<float>(game.frame - prompt.frame) * game.speed; }

static Current MovePrompts() {
    Current current;
    for (Prompt& prompt : game.Prompts()) {
        const float distance = DistanceOf(prompt);
        // A reveal of 5 gives a lead of 64 and shows the symbol once its distance is above -48; a
        // reveal of 1 gives 320 and shows it from above -304.
        const auto lead = static_cast<float>(prompt.reveal > 0 ? (6 - prompt.reveal) * 64 : 0);
        prompt.hidden = lead > 0 && distance <= 16 - lead;
        if (distance >= kLatest) prompt.passed = true;
        // If two prompts are in the zone together, the later one in the list takes the press.
        if (distance > kEarliest && distance < kLatest) current.prompt = &prompt;
        if (distance > 0 && distance < kCoolest) current.cool = true;
        if (game.practice && game.frame == prompt.frame) {
            SndSePlay(kGoodSound, -1, 0);
            SndSePlay(kBeatSound, -1, 0);
        }
    }
    return current;
}

// True: a wrong button, or one at a wrong time.
static bool PressMisses(const Current& current) {
    const int pressed = GamePad.GetPadDown();
    if (!pressed) return false;
    // Nothing is in the zone, so any press at all is a wrong one.
    if (!current.prompt) return true;
    Prompt& prompt = *current.prompt;
    // Buttons add up over the frames in the zone, so those of a pair needn't go down in the same
    // frame. Repeating a right button changes nothing.
    prompt.pressed |= pressed;
    // `judged` makes sure that a prompt is counted and marked once, though its buttons go on
    // matching.
    if (prompt.pressed == prompt.mask && !prompt.judged) {
        SndSePlay(current.cool ? kCoolSound : kGoodSound, -1, 0);
        game.mark = {PressMark::kFrames, current.cool, static_cast<int>(&prompt - game.prompts)};
        game.allCool &= current.cool;
        game.judged++;
        prompt.judged = true;
    }
    return (prompt.pressed & ~prompt.mask) != 0;
}

static bool PromptWasMissed() {
    for (const Prompt& prompt : game.Prompts()) {
        // Prompts leave the zone in the order of the list, so behind the first that hasn't passed
        // there is none to look at.
        if (!prompt.passed) return false;
        if (prompt.pressed != prompt.mask) return true;
    }
    return false;
}

static void ShowResult(int result, int frames) {
    game.result = result;
    game.resultFrames = frames;
}

int EBLoop() {
    // Also the case when the setup failed, so a script doesn't wait forever.
    if (!game.running) return kButtonsPassed;
    // While the result is shown, nothing moves or is judged. The frame that brings the count to 0
    // cleans up and hands out the result, so a miss is reported 80 calls after it happened.
    if (game.resultFrames > 0) {
        if (--game.resultFrames > 0) return kButtonsRunning;
        EBExit();
        return game.result;
    }
    // Loading starts with the first frame, so that the fanfare is there by the end; ReadBG()
    // carries it on each frame.
    if (game.frame == 0 && game.playFanfare) {
        StartReadBG();
        SndSPSeLoadBG(kFanfare, read_buffer);
    }
    ReadBG();

    // MovePrompts() has to come first: it finds the prompt that a press counts for, and sets the
    // `passed` that PromptWasMissed() reads.
    const bool missed = PressMisses(MovePrompts()) || PromptWasMissed();
    // Once all prompts are judged, stray presses do no harm. With drawing switched off nothing can
    // be missed either, as there are no symbols to see.
    const bool canMiss = game.judged < game.promptCount && !game.practice && !EdDebugParamDrawOff;
    if (missed && canMiss) {
        SndBgmFadeOut(40, 0);
        ShowResult(kButtonsMissed, 80);
        game.frame++;
        return kButtonsRunning;
    }
    // The fade takes 100 frames and so finishes with the sequence: with 300 frames it starts at
    // 200. A sequence shorter than 100 frames has no fade.
    if (game.fadeMusic && game.frame == game.endFrame - 100) SndBgmFadeOut(100, 0);
    if (game.frame < game.endFrame) {
        game.mark.left = std::max(game.mark.left - 1, 0);
        game.frame++;
        return kButtonsRunning;
    }
    // The pack may still be loading in a short sequence, so the game waits for it before playing.
    if (game.playFanfare) {
        while (SndSPSeSyncBG()) WaitVBlank();
        SndSPSePlay(kFanfare, -1);
    }
    ShowResult(game.allCool ? kButtonsPerfect : kButtonsPassed, 160);
    return kButtonsRunning;
}

// --- Drawing

static void DrawButton(const Prompt& prompt, int x, float scale) {
    // Symbols wholly off the screen are skipped.
    if (x <= -33 || x >= 641) return;
    struct Cell {
        int u, v;
    };
    static constexpr struct {
        int mask;
        Cell button, key;
    } kSigns[] = {
        {kPadCircle, {0, 0}, {96, 64}}, {kPadTriangle, {32, 0}, {96, 96}},       {kPadSquare, {64, 0}, {64, 96}},
        {kPadCross, {96, 0}, {64, 64}}, {kPadUp | kPadLeft, {32, 64}, {32, 64}}, {kPadUp | kPadRight, {0, 64}, {0, 64}},
        {kPadUp, {0, 32}, {0, 32}},     {kPadLeft, {96, 32}, {96, 32}},          {kPadRight, {64, 32}, {64, 32}},
        {kPadDown, {32, 32}, {32, 32}},
    };
    static constexpr Cell kUnknown{0, 96};
    // The first sign whose buttons are all in the mask wins, so the pairs must stand before the
    // single directions; otherwise up with left would show as up alone.
    const auto sign = std::ranges::find_if(kSigns, [&](const auto& s) { return (prompt.mask & s.mask) == s.mask; });
    if (!prompt.hidden && sign == std::end(kSigns)) return;
    const bool showsKey = PadInUse() == PadDevice::kKeyboard;
    // `hidden` is asked first, because `sign` may be the end of the table then and must not be
    // read.
    const auto [u, v] = prompt.hidden ? kUnknown : showsKey ? sign->key : sign->button;
    const int size = ToInt(kButtonSize * scale);
    // Half of the growth goes to each side, which keeps the middle in place: at scale 2 the size
    // is 64 and the corner moves by 16.
    const int grown = (size - kButtonSize) / 2;
    set2DSprite(GetVif1Packet(), Buttons(), {x - grown, kBandY - grown, size, size},
                RECT{u, v, kButtonSize, kButtonSize});
}

// Who was just pressed jumps up to double size and back.
static float ButtonScale(int prompt) {
    if (prompt != game.mark.prompt) return 1;
    const int t = PressMark::kFrames - game.mark.left;
    return t < 5 ? 1 + 0.2f * static_cast<float>(t) : t < 10 ? 1 + 0.2f * static_cast<float>(10 - t) : 1;
}

static void DrawPressMark(int x) {
    static constexpr RECT kCool{0, 224, 40, 16}, kGood{0, 208, 26, 16}, kSpark{32, 96, 32, 32};
    if (game.mark.left <= 0) return;
    sceVif1Packet* const packet = GetVif1Packet();
    // Blinks, three frames on and three off.
    if (game.mark.left / 3 % 2) {
        const RECT& sign = game.mark.cool ? kCool : kGood;
        set2DSprite(packet, Signs(), {kZoneX - sign.w / 2, 318 - sign.h, sign.w, sign.h}, sign);
    }
    // Falls with the frames left: 247 at 29, 128 at 15, 9 at 1.
    const int alpha = 128 - 128 * (PressMark::kFrames - 2 * game.mark.left) / PressMark::kFrames;
    if (alpha <= 0) return;
    static constexpr float kDiagonal = 0.70710678f;
    static constexpr float kWays[8][2] = {{1, 0},
                                          {-1, 0},
                                          {0, 1},
                                          {0, -1},
                                          {kDiagonal, kDiagonal},
                                          {kDiagonal, -kDiagonal},
                                          {-kDiagonal, kDiagonal},
                                          {-kDiagonal, -kDiagonal}};
    // The sparks move 2 pixels a frame, the diagonal ones equally far thanks to kDiagonal.
    const auto far = static_cast<float>((PressMark::kFrames - game.mark.left) * 2);
    for (const auto& way : kWays) {
        set2DSprite(packet, Buttons(), {x + 8 + ToInt(way[0] * far), 318 + ToInt(way[1] * far), 32, 32}, kSpark,
                    static_cast<uint8_t>(alpha));
    }
}

static void DrawBand(int moved) {
    const auto box = [&](int x, int width, uint8_t r, uint8_t g, uint8_t b, uint8_t alpha) {
        // Boxes are given in sixteenths of a pixel and at half the height of the sprites: kBandY
        // becomes 160, and 16 rows hold a symbol of 32.
        MGFillBox({(x + moved) * 16, kBandY / 2 * 16, width * 16, 16 * 16}, r, g, b, alpha);
    };
    box(0, kFieldWidth, 0, 40, 160, 64);
    // Matches the judging: a symbol's middle is at x + 16, so the distances -16 and 48 put it at
    // 232 and 168, the edges of this box.
    box(168, 64, 255, 255, 255, 32);
    box(192, 16, 255, 255, 255, 32);
}

static void DrawCaution() {
    static constexpr RECT kCaution{256, 0, 56, 56};
    if (intro.frame / 4 % 2) {
        set2DSprite(GetVif1Packet(), Signs(), {320 - 28, 224 - 28, 56, 56}, kCaution);
    }
    // The sound hangs on drawing, so it keeps its beat only if EBDraw() is called once for each
    // frame of the intro.
    if (intro.frame % 8 == 0) SndSePlay(kCautionSound, -1, 0);
}

static void DrawPrompts() {
    const auto xOf = [](int i) {
        // The distance is taken away because late symbols are on the left: at 4 pixels a frame, 20
        // frames early means x = 280.
        return kZoneX - ToInt(static_cast<float>(game.frame - game.prompts[i].frame) * game.speed);
    };
    // Judged symbols are no longer drawn; the mark below takes the place of the last one.
    for (int i = game.judged; i < game.promptCount; i++) DrawButton(game.prompts[i], xOf(i), ButtonScale(i));
    if (game.judged > 0) DrawPressMark(xOf(game.judged - 1));
}

static void DrawResult() {
    static constexpr RECT kMissed{0, 80, 146, 60}, kPassed{0, 146, 184, 64}, kPerfect{0, 0, 256, 70};
    const RECT& sign = game.result == kButtonsPerfect ? kPerfect : game.result == kButtonsPassed ? kPassed : kMissed;
    if (game.result == kButtonsMissed && game.resultFrames / 4 % 2 == 0) return;
    set2DSprite(GetVif1Packet(), Signs(), {320 - sign.w / 2, 224 - sign.h / 2, sign.w, sign.h}, sign);
}

void EBDraw() {
    // The intro stays on after its last frame, until EBExit(), so the band doesn't vanish before
    // the sequence starts.
    if ((!game.running && !intro.on) || EdDebugParamDrawOff) return;
    setbilinear(0);
    TexManager.ReloadTexture(GetVif1Packet(), EventBlock::kTimedButtons);
    DrawBand(intro.bandX);
    if (!game.running) return DrawCaution();
    DrawPrompts();
    if (game.resultFrames > 0) DrawResult();
}

// --- For scripts

// 950 EB_INIT(speed)
int EventFunctions::_EB_INIT(const CScriptArgs& args) {
    EBInit(args.Float(0));
    return 1;
}

// 953 EB_SET_MOTION(who, motions...)
int EventFunctions::_EB_SET_MOTION(const CScriptArgs& args) {
    int motions[32];
    if (args.Count() < 2) return 0;
    // The first argument is the character. At most 31 motions are taken, as many as a Sequence
    // holds.
    const int count = std::min(args.Count() - 1, static_cast<int>(std::size(motions)) - 1);
    for (int i = 0; i < count; i++) motions[i] = args.Int(i + 1);
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    EBSetMotion(chara, {motions, static_cast<size_t>(count)});
    return 1;
}

// 951 EB_SET_KEY(time, buttons, presses?)
int EventFunctions::_EB_SET_KEY(const CScriptArgs& args) {
    EBSetKey(args.Float(0), args.Int(1), args.Int(2));
    return 1;
}

// 952 EB_LOOP() -> int
int EventFunctions::_EB_LOOP(const CScriptArgs& args) {
    args.Return(0, EBLoop());
    return 1;
}

// 955 EB_INTRO_START()
int EventFunctions::_EB_INTRO_START(const CScriptArgs&) {
    EBInitIntro();
    return 1;
}

// 956 EB_INTRO_LOOP() -> int
int EventFunctions::_EB_INTRO_LOOP(const CScriptArgs& args) {
    args.Return(0, EBIntroLoop());
    return 1;
}

// 957 EB_INTRO_END()
int EventFunctions::_EB_INTRO_END(const CScriptArgs&) {
    EBExit();
    return 1;
}

// 954 EB_DEBUG(on)
int EventFunctions::_EB_DEBUG(const CScriptArgs& args) {
    EBDebug(args.Int(0));
    return 1;
}

// 958 EB_FINISH_SOUND(fadeMusic, fanfare)
int EventFunctions::_EB_FINISH_SOUND(const CScriptArgs& args) {
    EBFinishSound(args.Int(0), args.Int(1));
    return 1;
}
