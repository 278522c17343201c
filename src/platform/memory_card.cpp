/*
 * Keeps a game's memory cards as numbered folders on the host's drive, port 0 in folder "1". A
 * command such as sceMcRead only starts its work on another thread, through Start, and the game
 * then calls sceMcSync until that returns Finished. Only then are the results handed over: the
 * outcome's deliver step fills the caller's buffers and updates the current directory, the known
 * card or the table of open files. One command can be pending at a time. Written data goes to a
 * hidden draft, which sceMcClose renames over the real file, so a program that ends halfway leaves
 * the old contents in place.
 */
#include "platform/memory_card.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <future>
#include <optional>
#include <vector>

#include "platform/clock.h"

namespace fs = std::filesystem;

namespace {

// What a command leaves behind: its result, and what happens to the caller's memory and to the state below when the
// game learns of it. The work itself runs on another thread and touches only what it was given.
struct Outcome {
    int result = 0;
    // Runs inside sceMcSync, on the game's thread. Empty when the result alone says everything.
    std::function<void()> deliver = nullptr;
};

struct Command {
    McCommand number;
    std::future<Outcome> work;
    // The earliest VBlankCount at which sceMcSync reports the command as finished, even when its
    // work ends sooner.
    int64_t due;  // blank
};

struct OpenFile {
    // Copies of this struct share the one descriptor. It is closed by the work of sceMcClose or by
    // sceMcInit, not by a destructor.
    int descriptor;
    fs::path path;
    fs::path draft;  // what is written until the file is closed; empty: opened for reading
    // Kept so that reads and writes can check again that the card is still there and formatted.
    fs::path card;
    bool damaged = false;  // a write failed: it never takes the old file's place
};

// Which card is in a slot. 0: none.
struct CardIdentity {
    uint64_t device = 0;
    uint64_t file = 0;
    bool operator==(const CardIdentity&) const = default;
};

}  // namespace

static constexpr int kFieldsPerCommand = 2;
static constexpr int kCardType = 2;
static constexpr char kFormatMark[] = ".formatted";
// Both marks begin with a dot, so IsHidden leaves them out of the used space and FindPath refuses
// them as names from the game.
static constexpr char kDraftMark[] = ".draft-";

static fs::path cards;
static fs::path currentDirectory[kMcPorts];  // relative to the card
// The card that the game last heard of through sceMcGetInfo or sceMcFormat.
static CardIdentity lastCard[kMcPorts];
static std::optional<Command> command;
// The index is the file number the game holds. Closing leaves a gap instead of erasing the entry,
// because erasing would shift the numbers of the files behind it.
static std::vector<std::optional<OpenFile>> openFiles;

// Empty, and no card, as long as nobody has said where they lie.
static fs::path CardPath(int port) { return cards.empty() ? fs::path() : cards / std::to_string(port + 1); }

// Returns 1 and drops the work if an earlier command has not been collected by sceMcSync yet,
// otherwise 0. The 0 means only that the command has started; its own result comes later.
static int Start(McCommand number, std::function<Outcome()> work) {
    if (command) return 1;
    // A command started at count 100 is due at 102.
    command = Command{number, std::async(std::launch::async, std::move(work)), VBlankCount() + kFieldsPerCommand};
    return 0;
}

static bool Succeeds(int result) { return result == 0; }

// Makes sure that new, renamed and removed names of a directory outlast a power failure.
static void FlushDirectory(const fs::path& directory) {
    const int descriptor = open(directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    close(descriptor);
}

// Goes on after short writes until nothing is left. On false, part of the data may already be in
// the file.
static bool WriteAll(int descriptor, std::span<const std::byte> data) {
    while (!data.empty()) {
        const ssize_t size = write(descriptor, data.data(), data.size());
        if (size < 0 && errno == EINTR) continue;
        if (size <= 0) return false;
        data = data.subspan(static_cast<size_t>(size));
    }
    return true;
}

static bool IsHidden(const fs::path& path) { return path.filename().string().starts_with('.'); }

// Whoever copies a card can miss its mark, which is hidden. Formatting it would take the games away.
static bool IsFormatted(const fs::path& card) {
    std::error_code error;
    if (fs::exists(card / kFormatMark, error)) return true;
    // If the folder cannot be read, this is the end iterator, so the card counts as unformatted.
    const fs::directory_iterator files(card, error);
    return std::any_of(begin(files), end(files), [](const auto& entry) { return !IsHidden(entry.path()); });
}

static bool MarkAsFormatted(const fs::path& card) {
    const int descriptor = open((card / kFormatMark).c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    if (descriptor < 0) return false;
    const bool written = Succeeds(fsync(descriptor));
    close(descriptor);
    FlushDirectory(card);
    return written;
}

// Takes the hidden mark away as well, which leaves the card unformatted.
static void Empty(const fs::path& card) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(card, error)) fs::remove_all(entry.path(), error);
}

static bool Format(const fs::path& card) {
    // The mark has to come second, since emptying the card would remove it again.
    Empty(card);
    return MarkAsFormatted(card);
}

// 0, or what keeps a command from working.
static int CheckCard(const fs::path& card) {
    std::error_code error;
    // An empty path is no directory either, so without a card folder each port reports that it has
    // no card.
    if (!fs::is_directory(card, error)) return kMcNoCard;
    return IsFormatted(card) ? 0 : kMcNotFormatted;
}

// Clusters that the card's files take, beside one of them. Each directory takes one, too.
static int UsedClusters(const fs::path& card, const fs::path& except = {}) {
    int clusters = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(card, error), end; !error && entry != end; entry.increment(error)) {
        // Drafts are hidden and therefore not counted here; sceMcWrite adds the size of its own
        // draft itself.
        if (IsHidden(entry->path()) || entry->path() == except) continue;
        std::error_code sizeError;
        // A size of 1 rounds up to the one cluster of a directory.
        const uintmax_t size = entry->is_regular_file(sizeError) ? entry->file_size(sizeError) : 1;
        // Rounds up: an empty file takes no cluster, one byte takes one, and kMcClusterSize + 1
        // bytes take two. Entries whose size cannot be read are left out.
        if (!sizeError) clusters += static_cast<int>((size + kMcClusterSize - 1) / kMcClusterSize);
    }
    return clusters;
}

// Where a name of the game lies. Empty: it leads out of its directory.
static fs::path FindPath(int port, const std::string& name) {
    // A leading slash starts at the card's root, anything else at the port's current directory. An
    // empty name gives that directory itself, which sceMcGetDir uses.
    const fs::path relative = name.starts_with('/') ? fs::path(name.substr(1)) : currentDirectory[port] / name;
    for (const fs::path& part : relative) {
        // Refuses "..", but also "." and hidden names, in whichever part of the path they stand.
        if (part.string().starts_with('.')) return {};
    }
    return CardPath(port) / relative;
}

// Has to come before sceMcInit, which creates new cards in this folder and clears old drafts out
// of it.
void SetCardFolder(const std::string& folder) { cards = folder; }

// Drafts of programs that have ended before they closed them. Living ones hold a lock.
static void RemoveOldDrafts() {
    std::error_code error;
    for (fs::recursive_directory_iterator entry(cards, error), end; !error && entry != end; entry.increment(error)) {
        if (!entry->path().filename().string().starts_with(kDraftMark)) continue;
        const int descriptor = open(entry->path().c_str(), O_RDONLY | O_CLOEXEC);
        if (descriptor < 0) continue;
        // LOCK_NB makes this fail at once when a running program holds the draft. The name is
        // removed while the lock is held, which OpenDraft relies on.
        if (Succeeds(flock(descriptor, LOCK_EX | LOCK_NB))) unlink(entry->path().c_str());
        close(descriptor);
    }
}

// No folder yet, or one with nothing in it. With one card in it, the other has been taken out.
static bool WantsNewCards() {
    std::error_code error;
    if (cards.empty()) return false;
    return !fs::exists(cards, error) || (fs::is_directory(cards, error) && fs::is_empty(cards, error));
}

int sceMcInit() {
    std::error_code error;
    if (WantsNewCards()) {
        for (int port = 0; port < kMcPorts; port++) {
            fs::create_directories(CardPath(port), error);
            if (error) std::printf("No card in %s: %s\n", CardPath(port).c_str(), error.message().c_str());
            // Without the mark, the new empty folder would count as an unformatted card.
            MarkAsFormatted(CardPath(port));
        }
    }
    for (auto& file : openFiles) {
        if (file) close(file->descriptor);
    }
    // Files are closed before old drafts are removed: closing gives up their locks, so this
    // program's own unfinished drafts go, too.
    openFiles.clear();
    RemoveOldDrafts();
    return 0;
}

// Both pointers may be null. Pointers and buffers given to the command itself must stay valid
// until this returns Finished, because they are filled here.
McState sceMcSync(int* number, int* result) {
    if (!command) return McState::Idle;
    if (VBlankCount() < command->due) return McState::Running;
    // On the virtual clock the same command always takes the same time.
    if (CurrentClock() == ClockKind::Live &&
        command->work.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        return McState::Running;
    }
    // On the virtual clock this waits for the work if it is still running.
    const Outcome outcome = command->work.get();
    if (number) *number = command->number;
    if (result) *result = outcome.result;
    // The future is used up by get, so the command must go before the next call looks at it. This
    // also lets the next command start.
    command.reset();
    if (outcome.deliver) outcome.deliver();
    return McState::Finished;
}

// An unformatted card is known by its folder, a formatted one by the mark of its format.
static CardIdentity Identify(const fs::path& card) {
    struct stat status {};
    // The folder is asked only if there is no mark. If neither is found, the identity is the same
    // as that of an empty slot.
    const bool found = Succeeds(stat((card / kFormatMark).c_str(), &status)) || Succeeds(stat(card.c_str(), &status));
    return found ? CardIdentity{status.st_dev, status.st_ino} : CardIdentity();
}

// The result tells whether the card has changed since the game last asked. For a formatted card,
// the first call gives kMcNewCard and the second 0. Taking the card out resets the known identity,
// so putting it back gives kMcNewCard again.
int sceMcGetInfo(int port, int* type, int* free, int* formatted) {
    return Start(kMcGetInfo, [=, card = CardPath(port), last = lastCard[port]]() -> Outcome {
        const int state = CheckCard(card);
        const CardIdentity identity = state == kMcNoCard ? CardIdentity() : Identify(card);
        const bool isFormatted = state == 0;
        // A folder can hold more than a card would, hence the lower limit of 0.
        const int room = isFormatted ? std::max(0, kMcClusters - UsedClusters(card)) : 0;
        const auto tell = [=] {
            *type = state == kMcNoCard ? 0 : kCardType;
            *free = room;
            *formatted = isFormatted;
            lastCard[port] = identity;
        };
        // Has to come before the comparison: an empty slot that was empty last time has equal
        // identities and would otherwise give 0.
        if (state == kMcNoCard) return {kMcNoCard, tell};
        if (identity == last) return {0, tell};
        return {isFormatted ? kMcNewCard : kMcNotFormatted, tell};
    });
}

int sceMcChdir(int port, const std::string& name) {
    return Start(kMcChdir, [port, card = CardPath(port), path = FindPath(port, name)]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        std::error_code error;
        if (path.empty() || !fs::is_directory(path, error)) return {kMcNotFound};
        return {0, [port, relative = path.lexically_relative(card)] {
                    // The card's root comes out as "." and is stored as an empty path, because
                    // FindPath would refuse a part that begins with a dot.
                    currentDirectory[port] = relative == "." ? fs::path() : relative;
                }};
    });
}

// Lists the entries of the current directory whose names begin with start. The result is the
// number of entries filled in, at most entries.size().
int sceMcGetDir(int port, const std::string& start, std::span<sceMcTblGetDir> entries) {
    return Start(kMcGetDir, [=, card = CardPath(port), directory = FindPath(port, "")]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        std::vector<sceMcTblGetDir> found;
        std::error_code error;
        for (fs::directory_iterator entry(directory, error), end; !error && entry != end; entry.increment(error)) {
            const std::string name = entry->path().filename().string();
            // A name must leave room for its closing zero, which the copy below does not write and
            // strcmp needs.
            if (!name.starts_with(start) || name.size() >= sizeof sceMcTblGetDir::name) continue;
            std::error_code sizeError;
            sceMcTblGetDir listed{.size = static_cast<uint32_t>(entry->file_size(sizeError))};
            if (sizeError) listed.size = 0;
            std::ranges::copy(name, listed.name);
            found.push_back(listed);
        }
        if (error) return {kMcNotFound};
        // Directories are read in no particular order. Sorting before the list is cut makes the
        // same names stay each time.
        std::ranges::sort(found, [](const auto& a, const auto& b) { return std::strcmp(a.name, b.name) < 0; });
        found.resize(std::min(found.size(), entries.size()));
        return {static_cast<int>(found.size()), [=] { std::ranges::copy(found, entries.begin()); }};
    });
}

int sceMcMkdir(int port, const std::string& name) {
    return Start(kMcMkdir, [card = CardPath(port), path = FindPath(port, name)]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        if (path.empty()) return {kMcWriteFailed};
        // The new directory needs one cluster, so the last free one may still be used.
        if (UsedClusters(card) >= kMcClusters) return {kMcFull};
        // A name that already exists counts as success.
        if (mkdir(path.c_str(), 0777) != 0) return {errno == EEXIST ? 0 : kMcWriteFailed};
        FlushDirectory(path.parent_path());
        return {0};
    });
}

int sceMcDelete(int port, const std::string& name) {
    return Start(kMcDelete, [card = CardPath(port), path = FindPath(port, name)]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        if (path.empty() || unlink(path.c_str()) != 0) return {kMcNotFound};
        FlushDirectory(path.parent_path());
        return {0};
    });
}

int sceMcFormat(int port) {
    return Start(kMcFormat, [port, card = CardPath(port)]() -> Outcome {
        std::error_code error;
        // Does not use CheckCard, which would turn away the unformatted cards that this command is
        // for.
        if (!fs::is_directory(card, error)) return {kMcNoCard};
        if (!Format(card)) return {kMcWriteFailed};
        // The new mark changes the card's identity. Storing it keeps the next sceMcGetInfo from
        // reporting a new card.
        return {0, [port, identity = Identify(card)] { lastCard[port] = identity; }};
    });
}

int sceMcUnformat(int port) {
    return Start(kMcUnformat, [card = CardPath(port)]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        Empty(card);
        // A mark or a visible file that could not be removed still makes the card look formatted,
        // which shows that emptying it failed.
        return {IsFormatted(card) ? kMcWriteFailed : 0};
    });
}

// A new draft, locked as long as it is open. -1: none can be made.
static int OpenDraft(const fs::path& path, fs::path* draft) {
    for (;;) {
        // The draft lies beside its target, so that the later rename stays within one file system.
        std::string name = (path.parent_path() / (kDraftMark + path.filename().string() + "-XXXXXX")).string();
        const int descriptor = mkostemp(name.data(), O_CLOEXEC);
        if (descriptor < 0) return -1;
        // Waits if RemoveOldDrafts of another program has the lock. Once it is free, that program
        // may have removed the name, and then the loop makes another draft.
        flock(descriptor, LOCK_EX);
        *draft = name;
        // Another program that was just starting can have taken it for an old one.
        std::error_code error;
        if (fs::exists(*draft, error)) return descriptor;
        close(descriptor);
    }
}

int sceMcOpen(int port, const std::string& name, int mode) {
    return Start(kMcOpen, [=, card = CardPath(port), path = FindPath(port, name)]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        std::error_code error;
        const bool exists = !path.empty() && fs::is_regular_file(path, error);
        // Reading and plain writing need an existing file; other modes may create one.
        if (!exists && (mode == kMcOpenRead || mode == kMcOpenWrite)) return {kMcNotFound};
        // An empty path ends here as well, since its parent is empty and no directory.
        if (!fs::is_directory(path.parent_path(), error)) return {kMcNotFound};
        OpenFile file{.descriptor = -1, .path = path, .draft = {}, .card = card};
        file.descriptor = mode == kMcOpenRead ? open(path.c_str(), O_RDONLY | O_CLOEXEC) : OpenDraft(path, &file.draft);
        if (file.descriptor < 0) return {mode == kMcOpenRead ? kMcNotFound : kMcWriteFailed};
        // The number is known in advance: only one command runs at a time.
        const auto place = std::ranges::find_if(openFiles, [](const auto& other) { return !other; });
        // With numbers 0 and 2 in use this gives 1. Without a gap it is the table's size, and
        // delivery adds an entry.
        const auto number = static_cast<size_t>(place - openFiles.begin());
        return {static_cast<int>(number), [=] {
                    if (number == openFiles.size()) openFiles.emplace_back();
                    openFiles[number] = file;
                }};
    });
}

// The pointer holds only until the table changes, so callers copy what they need before the work
// starts.
static OpenFile* FindFile(int number) {
    const bool isOpen = number >= 0 && static_cast<size_t>(number) < openFiles.size() && openFiles[number];
    return isOpen ? &*openFiles[number] : nullptr;
}

// Even a bad file number is reported through sceMcSync, with the usual delay, so the game meets
// failures the same way as results.
static int StartFailure(McCommand number, int result) {
    return Start(number, [result]() -> Outcome { return {result}; });
}

int sceMcRead(int number, std::span<std::byte> buffer) {
    const OpenFile* file = FindFile(number);
    if (!file) return StartFailure(kMcRead, kMcNotFound);
    return Start(kMcRead, [=, card = file->card, descriptor = file->descriptor]() -> Outcome {
        if (const int problem = CheckCard(card)) return {problem};
        // The work fills its own memory; the caller's buffer is written only on delivery.
        std::vector<std::byte> data(buffer.size());
        size_t done = 0;
        while (done < data.size()) {
            const ssize_t size = read(descriptor, data.data() + done, data.size() - done);
            if (size < 0 && errno == EINTR) continue;
            if (size < 0) return {kMcNoCard};
            // The end of the file gives a short count: asking for 64 bytes with 30 left returns
            // 30.
            if (size == 0) break;
            done += static_cast<size_t>(size);
        }
        data.resize(done);
        return {static_cast<int>(done), [data = std::move(data), buffer] { std::ranges::copy(data, buffer.begin()); }};
    });
}

int sceMcWrite(int number, std::span<const std::byte> data) {
    const OpenFile* file = FindFile(number);
    if (!file) return StartFailure(kMcWrite, kMcNotFound);
    if (file->draft.empty()) return StartFailure(kMcWrite, kMcNotWritable);
    // The data is copied, so the caller may reuse its memory as soon as this returns.
    return Start(kMcWrite, [=, file = *file, copy = std::vector<std::byte>(data.begin(), data.end())]() -> Outcome {
        const auto fail = [number](int result) -> Outcome {
            return {result, [number] { openFiles[number]->damaged = true; }};
        };
        if (const int problem = CheckCard(file.card)) return fail(problem);
        // The draft's length after this write, as writing always goes on at its end.
        const off_t end = lseek(file.descriptor, 0, SEEK_CUR) + static_cast<off_t>(copy.size());
        const int clusters = static_cast<int>((end + kMcClusterSize - 1) / kMcClusterSize);
        // The old file is left out because the draft will replace it. What counts is the rest of
        // the card plus the whole draft, not just the new bytes.
        if (UsedClusters(file.card, file.path) + clusters > kMcClusters) return fail(kMcFull);
        if (!WriteAll(file.descriptor, copy))
            return fail(errno == ENOSPC || errno == EDQUOT ? kMcFull : kMcWriteFailed);
        return {static_cast<int>(copy.size())};
    });
}

int sceMcFlush(int number) {
    const OpenFile* file = FindFile(number);
    if (!file) return StartFailure(kMcFlush, kMcNotFound);
    // Flushes the draft only; the new contents appear under the real name when the file is closed.
    return Start(kMcFlush, [descriptor = file->descriptor]() -> Outcome {
        return {Succeeds(fsync(descriptor)) ? 0 : kMcWriteFailed};
    });
}

// Puts the draft in the file's place, once all of it is on the drive.
static bool Publish(const OpenFile& file) {
    // The order matters: syncing before the rename keeps the real name from pointing to contents
    // that a power failure could still lose.
    if (file.damaged || !Succeeds(fsync(file.descriptor)) || !Succeeds(rename(file.draft.c_str(), file.path.c_str()))) {
        // The old file, if there was one, stays as it was.
        unlink(file.draft.c_str());
        return false;
    }
    FlushDirectory(file.path.parent_path());
    return true;
}

int sceMcClose(int number) {
    const OpenFile* file = FindFile(number);
    if (!file) return StartFailure(kMcClose, kMcNotFound);
    return Start(kMcClose, [file = *file, number]() -> Outcome {
        const bool published = file.draft.empty() || Publish(file);
        // Comes after Publish, which still needs the descriptor, and whose draft stays locked
        // against other programs until here.
        close(file.descriptor);
        // The number becomes free even if publishing failed, so closing cannot be tried again.
        return {published ? 0 : kMcWriteFailed, [number] { openFiles[number].reset(); }};
    });
}
