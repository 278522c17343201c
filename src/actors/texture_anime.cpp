/*
 * Plays groups of picture copies in graphics memory. LoadCFGFile() turns commands into steps, and
 * EnterTexAnime() trims each one, stores it in a free record of the pool and links it to the end
 * of its group. Once a frame and block, TexAnime() performs the current step of each running group
 * and moves on when its time is over. Groups point straight into the pool, so its records must
 * stay in place as long as the groups are used.
 */
#include "actors/texture_anime.h"

#include <algorithm>
#include <cmath>

#include "core/commandfile.h"
#include "core/numbers.h"
#include "core/scene_stop.h"
#include "graphics/framebuffer.h"

static bool IsGroup(int group) { return Within(group, CTextureAnime::kGroups); }

void CTextureAnime::Initialize(std::span<CTexAnimeData> newPool) {
    *this = {};
    // Records that the groups held before stay marked as taken in their pool; Clear() is the way
    // to free them.
    pool = newPool;
}

void CTextureAnime::Clear() {
    for (const Group& group : groups) {
        for (CTexAnimeData* step = group.first; step;) {
            // Read before Initialize(), which wipes the link.
            CTexAnimeData* next = step->next;
            step->Initialize();
            step = next;
        }
    }
    // The span is passed by value, so it survives the reset of the whole object inside.
    Initialize(pool);
}

// Switching.

void CTextureAnime::Enable(int group) {
    // Other numbers are ignored, so a chainedGroup of -1 can be passed on unchecked. A group that
    // is already on keeps its place.
    if (IsGroup(group)) groups[group].on = 1;
}

void CTextureAnime::Disable(int group) {
    if (!IsGroup(group)) return;
    groups[group].on = 0;
    groups[group].current = groups[group].first;
    groups[group].counter = 0;
}

void CTextureAnime::DisableAll() {
    for (int group = 0; group < kGroups; group++) Disable(group);
}

// Steps.

// Along one axis: keeps a rectangle within both pictures. False: nothing of it lies there.
static bool FitSize(int& size, int from, int fromSize, int to, int toSize) {
    if (from < 0 || to < 0) return false;
    // Example: 64 wide from column 100 of a 128 wide picture to column 0 of a 32 wide one gives
    // min(64, 28, 32) = 28.
    size = std::min({size, fromSize - from, toSize - to});
    return size > 0;
}

bool CTextureAnime::EnterTexAnime(const CTexAnimeData& step) {
    const auto record = std::ranges::find(pool, CTexAnimeData::kFree, &CTexAnimeData::kind);
    if (!IsGroup(step.group) || record == pool.end()) return false;
    // Worked on as a copy: a step that is refused below leaves the record free.
    CTexAnimeData entered = step;
    if (!FitSize(entered.w, step.sx, step.source.width, step.dx, step.destination.width) ||
        !FitSize(entered.h, step.sy, step.source.height, step.dy, step.destination.height)) {
        return false;
    }
    // Turns rows counted from the lower edge into rows from the top, with the height already
    // trimmed. In a picture 128 high, 32 rows from row 10 up start at 128 - 10 - 32 = 86.
    entered.sy = step.source.height - step.sy - entered.h;
    entered.dy = step.destination.height - step.dy - entered.h;
    entered.scrollX = entered.scrollY = 0;
    entered.next = nullptr;
    *record = entered;

    Group& group = groups[step.group];
    if (group.last) {
        group.last->next = &*record;
    } else {
        // The first step of a group is also where playing starts; later ones leave `current`
        // alone.
        group.first = group.current = &*record;
    }
    group.last = &*record;
    return true;
}

// Command files.

namespace {

// LoadCFGFile() casts the interpreter's number to this, so the order must match kCommands.
enum Command { kGroupCommand, kCopyCommand, kChainCommand, kScrollCommand };
constexpr TAG_PARAM kCommands[] = {
    {"TEX_ANIME", "ii"},                   // group, on
    {"TEX_ANIME_DATA", "siiiisiiii"},      // source, x, y, width, height, destination, x, y, duration, stays
    {"TEX_ANIME_DATA2", "siiiisiiiiiii"},  // the same, group to switch on, two numbers without use
    {"TEX_SCROLL_DATA", "siiiisiiffii"},   // like the first, with a speed along x and y after the place
};

// False: one of the pictures isn't there.
bool ReadStep(const CommandArgument* arguments, Command command, CTexAnimeData& step) {
    const CTexture* source = TexManager.GetTexture(arguments[0].text, -1);
    const CTexture* destination = TexManager.GetTexture(arguments[5].text, -1);
    if (!source || !destination) return false;
    step.source = *source;
    step.destination = *destination;
    step.sx = arguments[1].integer;
    step.sy = arguments[2].integer;
    step.w = arguments[3].integer;
    step.h = arguments[4].integer;
    step.dx = arguments[6].integer;
    step.dy = arguments[7].integer;
    const CommandArgument* time = arguments + 8;
    step.kind = CTexAnimeData::kCopy;
    if (command == kScrollCommand) {
        step.kind = CTexAnimeData::kScroll;
        step.speedX = arguments[8].real;
        step.speedY = arguments[9].real;
        // A scroll has its two speeds at 8 and 9, which moves duration and the stay flag to 10 and
        // 11.
        time += 2;
    }
    // A set stay flag wins over the duration given before it.
    step.duration = time[1].integer ? -1 : time[0].integer;
    if (command == kChainCommand) step.chainedGroup = time[2].integer;
    return true;
}

}  // namespace

void CTextureAnime::LoadCFGFile(std::string_view text) {
    // Only switches off and rewinds. Steps entered earlier remain, and those of this file are
    // added behind them.
    DisableAll();
    CScriptInterpreter interpreter;
    interpreter.SetScript(text);
    interpreter.SetTAG(kCommands);
    // Steps that come before the first TEX_ANIME go to group 0.
    int group = 0;
    for (int command; (command = interpreter.GetNextTAG()) >= 0;) {
        const CommandArgument* arguments = interpreter.Arguments();
        if (command == kGroupCommand) {
            group = arguments[0].integer;
            arguments[1].integer ? Enable(group) : Disable(group);
            continue;
        }
        CTexAnimeData step;
        step.group = group;
        // A step without its pictures, or one that is refused, is dropped and the file is read on.
        if (ReadStep(arguments, static_cast<Command>(command), step)) EnterTexAnime(step);
    }
}

// Playing.

static void CopyColours(const CTexAnimeData& step) {
    // Treats a colour table as a picture of its own: 16 by 16 pixels are the 256 colours of an
    // 8-bit texture.
    const auto table = [](const sceGsTex0& picture) {
        return sceGsTex0{.TBP0 = picture.CBP, .TBW = 1, .PSM = picture.CPSM};
    };
    const sceGsTex0 from = table(step.source.tex0), to = table(step.destination.tex0);
    MGMoveImage(&from, {0, 0, 16, 16}, &to, 0, 0, 0);
}

static void Copy(const CTexAnimeData& step) {
    const CTexture& source = step.source;
    MGMoveImage(&source.tex0, {step.sx, step.sy, step.w, step.h}, &step.destination.tex0, step.dx, step.dy, 0);
    const bool isWhole = step.w == source.width && step.h == source.height;
    // A copy of only a part leaves the destination's colour table as it is.
    if (isWhole && source.bytesPerPixel == 1) CopyColours(step);
}

// The rectangle, from its scroll offset on and round again.
static void Scroll(const CTexAnimeData& step) {
    const int x = ToInt(step.scrollX), y = ToInt(step.scrollY);
    const auto copy = [&](int fromX, int fromY, int w, int h, int toX, int toY) {
        if (w <= 0 || h <= 0) return;
        MGMoveImage(&step.source.tex0, {step.sx + fromX, step.sy + fromY, w, h}, &step.destination.tex0, step.dx + toX,
                    step.dy + toY, 0);
    };
    // Four pieces put the rectangle together. With 64 by 64 and an offset of (16, 0), columns 16
    // to 63 go to 0 and columns 0 to 15 go to 48; the other two pieces have no height and are
    // skipped.
    copy(x, y, step.w - x, step.h - y, 0, 0);
    copy(x, 0, step.w - x, y, 0, step.h - y);
    copy(0, y, x, step.h - y, step.w - x, 0);
    copy(0, 0, x, y, step.w - x, step.h - y);
}

static float Wrap(float value, int size) {
    const auto range = static_cast<float>(size);
    // floor() also brings negative values back: -1 with size 64 becomes 63. The size is above 0,
    // as FitSize() lets no other through.
    return value - std::floor(value / range) * range;
}

static void Perform(CTexAnimeData& step) {
    if (step.kind == CTexAnimeData::kCopy) Copy(step);
    if (step.kind != CTexAnimeData::kScroll) return;
    Scroll(step);
    // While animation is stopped the picture is still drawn, at the same offset.
    if (SceneStop.stop_anime) return;
    step.scrollX = Wrap(step.scrollX + step.speedX, step.w);
    step.scrollY = Wrap(step.scrollY + step.speedY, step.h);
}

void CTextureAnime::TexAnime(int block) {
    GsRegisterWriter(GetVif1Packet()).Add(kGsTEXFLUSH, 0);
    // Runs over groups of all blocks, before any step is performed, so a group switched on here
    // can play in this same call. One with a lower number than its starter has its own chain
    // looked at in the next call.
    for (const Group& group : groups) {
        if (group.on && group.current) Enable(group.current->chainedGroup);
    }
    for (Group& group : groups) {
        CTexAnimeData* step = group.current;
        // Both pictures must lie in the block; otherwise the group waits, and its counter with it.
        if (!group.on || !step || step->source.block != block || step->destination.block != block) continue;
        Perform(*step);
        // Steps of duration 0 are done at once, up to and including the first that has a duration,
        // or the last of the group.
        while (step->duration == 0 && step->next) {
            step = step->next;
            Perform(*step);
        }
        if (SceneStop.stop_anime) continue;
        group.counter++;
        if (step->duration < 0) group.counter = 0;
        // The counter has to pass the duration: a single step of duration 5 is performed in six
        // calls, and the sixth moves on.
        if (step->duration < 0 || group.counter <= step->duration) continue;
        group.counter = 0;
        group.current = group.current->next ? group.current->next : group.first;
    }
    // Without this, later drawing could still take old texels from the GS's texture buffer.
    GsRegisterWriter(GetVif1Packet()).Add(kGsTEXFLUSH, 0);
}
