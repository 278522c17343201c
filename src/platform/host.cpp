/*
 * Turns the command line into options, starts the program with them and ends it. ReadCommandLine
 * fills a HostOptions and puts default folders where none were given. StartHost copies it into the
 * static options, which the later functions read, so it has to run before them. After the disc
 * check it takes one of two ways: a run of a fixed number of vertical blanks, or a window with the
 * live clock. From then on the functions given to AddFieldTask save pictures or call EndProgram,
 * which writes what is left and exits.
 */
#include "platform/host.h"

#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "platform/address.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/display.h"
#include "platform/gs.h"
#include "platform/memory_card.h"
#include "platform/pad.h"
#include "platform/picture_file.h"
#include "platform/sound_output.h"
#include "platform/stop.h"
#include "platform/window.h"

namespace fs = std::filesystem;

// Kept here because the field tasks and EndProgram take no arguments.
static HostOptions options;

static constexpr char kUsage[] =
    "usage: game [--disc DIR] [--cards DIR] [--frames N] [--pad FILE] [--shot FILE.png] [--every N]\n"
    "            [--wav FILE.wav]\n"
    "\n"
    "  --disc DIR       the disc: a folder; \"disc\" beside the program unless given\n"
    "  --cards DIR      where the memory cards lie; in the user's data folder unless given\n"
    "  --frames N       run N vertical blanks as fast as possible, without window and sound; draws only for --shot\n"
    "  --pad FILE       take controller input from a file: lines of \"frame port buttons [lx ly rx ry]\"\n"
    "  --shot FILE.png  save the last picture at the end\n"
    "  --every N        save the picture of every Nth vertical blank, too: FILE-00600.png\n"
    "  --wav FILE.wav   save the sound\n"
    "\n"
    "Keys: arrows, K or Space = Cross, L or Escape = Circle, J = Square, I = Triangle, Enter = Start; F11 fills the\n"
    "screen. README.md has them all. The game begins in a menu for its makers: Enter takes \"game start\".\n";

static std::string DefaultDisc() {
    std::error_code error;
    // If the link can't be read, the path comes back empty and the result is plain "disc",
    // relative to the working directory.
    return (fs::read_symlink("/proc/self/exe", error).parent_path() / "disc").string();
}

static std::string DefaultCards() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    // The variable counts only with a whole path.
    fs::path folder = data ? data : "";
    // An empty path isn't absolute either, so an unset, empty or relative variable ends here.
    if (!folder.is_absolute()) folder = fs::path(home ? home : ".") / ".local/share";
    return (folder / "velmoraine/cards").string();
}

[[noreturn]] static void RejectArguments(const std::string& reason) {
    std::fprintf(stderr, "game: %s\n\n%s", reason.c_str(), kUsage);
    std::exit(2);
}

static int ReadNumber(const std::string& name, const char* text) {
    int number = 0;
    const char* const end = text + std::strlen(text);
    const auto [rest, error] = std::from_chars(text, end, number);
    // from_chars takes no leading space or plus sign, and reports numbers too large for an int. In
    // "12x" it stops at the x, so rest isn't end.
    if (error != std::errc() || rest != end || number <= 0) RejectArguments(name + " needs a number above 0");
    return number;
}

HostOptions ReadCommandLine(int argc, char** argv) {
    HostOptions read;
    const struct {
        const char* name;
        std::string* value;
    } kTexts[] = {{"--disc", &read.disc},
                  {"--cards", &read.cards},
                  {"--pad", &read.pad},
                  {"--shot", &read.shot},
                  {"--wav", &read.wav}};
    const struct {
        const char* name;
        int* value;
    } kNumbers[] = {{"--frames", &read.frames}, {"--every", &read.every}};

    for (int i = 1; i < argc; i++) {
        const std::string name = argv[i];
        if (name == "--help") {
            std::fputs(kUsage, stdout);
            std::exit(0);
        }
        std::string* text = nullptr;
        for (const auto& entry : kTexts) {
            if (name == entry.name) text = entry.value;
        }
        int* number = nullptr;
        for (const auto& entry : kNumbers) {
            if (name == entry.name) number = entry.value;
        }
        if (!text && !number) RejectArguments("unknown argument \"" + name + "\"");
        // Steps on to the value; the loop's own i++ then reaches the next name. As empty values
        // are refused, an empty string in the options means "not given".
        if (++i == argc || !*argv[i]) RejectArguments(name + " needs a value");
        if (text) {
            *text = argv[i];
        } else {
            *number = ReadNumber(name, argv[i]);
        }
    }
    if (read.disc.empty()) read.disc = DefaultDisc();
    if (read.cards.empty()) read.cards = DefaultCards();
    return read;
}

static std::string BesideCards(const char* name) {
    fs::path cards = options.cards;
    // A closing slash leaves the file name empty. Without this step "saves/cards/" would give
    // "saves/cards/host" instead of "saves/host".
    if (!cards.has_filename()) cards = cards.parent_path();  // "cards/"
    return (cards.parent_path() / name).string();
}

static void WriteShot(const std::string& path) {
    if (!WritePng(path, ShownPicture(), kFieldWidth, kPictureHeight)) Stop("%s can't be written.\n", path.c_str());
}

static void WriteShotsOnTheWay() {
    const auto now = static_cast<int>(VBlankCount());
    // StartHost adds this task only when every is above 0, which keeps the division valid.
    if (now % options.every != 0) return;
    char number[16];
    std::snprintf(number, sizeof number, "-%05d", now);
    const fs::path last = options.shot;
    // With --shot out/run.png, vertical blank 600 goes to out/run-00600.png.
    WriteShot((last.parent_path() / (last.stem().string() + number + last.extension().string())).string());
}

static void EndAfterLastFrame() {
    // Tests for equality, so it has to be called at exactly that vertical blank.
    if (VBlankCount() == options.frames) EndProgram();
}

// Ctrl+C ends the program as closing its window does, so that sound files are whole. A second one ends it at once.
static volatile std::sig_atomic_t wantsEnd = 0;
// Only sets a flag, since writing files and exiting aren't allowed in a signal handler. Just the
// signal that came gets its default back: a SIGTERM after Ctrl+C merely sets the flag again.
static void EndSoon(int signal) {
    wantsEnd = 1;
    std::signal(signal, SIG_DFL);
}
static void EndWhenAsked() {
    if (wantsEnd) EndProgram();
}

void StartHost(const HostOptions& chosen) {
    // Has to come first, because BesideCards reads the static copy and not the argument.
    options = chosen;
    std::string message;
    if (!OpenDisc(options.disc)) Stop("There is no disc: the folder %s can't be read.\n", options.disc.c_str());
    sceCdlFILE index;
    // Only asks whether the file is there; index isn't used afterwards.
    if (!sceCdSearchFile(&index, "\\DATA.HD2;1"))
        Stop("The disc is empty: %s has no DATA.HD2.\n", options.disc.c_str());
    SetHostFolder(BesideCards("host"));
    SetCardFolder(options.cards);
    if (!options.pad.empty() && !LoadPadReplay(options.pad, &message)) Stop("%s\n", message.c_str());

    std::signal(SIGINT, EndSoon);
    std::signal(SIGTERM, EndSoon);
    AddFieldTask(EndWhenAsked);
    if (!options.shot.empty() && options.every > 0) AddFieldTask(WriteShotsOnTheWay);
    if (options.frames > 0) {
        GsWatch(!options.shot.empty());
        StartSound(false, options.wav);
        // At the last vertical blank this task doesn't return, so tasks called after it would miss
        // that blank.
        AddFieldTask(EndAfterLastFrame);
        return;
    }
    FetchMemory();
    if (!OpenWindow(&message)) Stop("No window can be opened: %s\n", message.c_str());
    if (!options.pad.empty()) SetPadDevices(nullptr);
    StartClock(ClockKind::Live);
    StartSound(true, options.wav);
}

void EndProgram() {
    EndSound();
    // Comes after EndSound, so the sound is finished before a picture that can't be written leads
    // to Stop.
    if (!options.shot.empty()) WriteShot(options.shot);
    // Also reached after a --frames run, in which StartHost opened no window.
    CloseWindow();
    std::exit(EXIT_SUCCESS);
}
