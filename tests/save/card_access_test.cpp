/*
 * Runs the memory card code against a temporary folder that stands in for the cards, with real
 * files below it. The fixture starts one job at a time on the shared McAccess object and steps it
 * frame by frame until a result comes. Game data travels through the global SaveData, which the
 * tests reset between saving and loading, so that what they find afterwards came from the card.
 * For the last test, write, fsync, rename and mkdir are defined here as well, so that a forked
 * child can be ended at a chosen change.
 */
#include "save/card_access.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

#include "core/numbers.h"
#include "party/dungeon_rows.h"
#include "party/record_ranges.h"
#include "platform/clock.h"
#include "support/test_disc.h"

namespace fs = std::filesystem;

// The program can be cut off before any change that it makes to a drive: here is the place where it happens.
static int changesLeft = -1;  // negative: no limit
// Has to differ from 0 and 1, with which the child reports a save that worked or failed.
static constexpr int kCutOff = 77;

// With changesLeft at N, N changes go through and the next one is cut off: for 2, the calls find
// 2, 1 and 0, and the third gives true. A negative count is left alone, so without a limit nothing
// runs down.
static bool CutOffHere() {
    if (changesLeft < 0) return false;
    return changesLeft-- == 0;
}
static void Change() {
    if (CutOffHere()) _exit(kCutOff);
}

extern "C" {
// With C linkage these take the place of the C library's functions of the same name, and syscall
// reaches the kernel without coming back here. A write that is cut off still stores the first half
// of its data, so the next program finds a torn file and not just a missing one.
ssize_t write(int descriptor, const void* data, size_t size) {
    if (CutOffHere()) {
        syscall(SYS_write, descriptor, data, size / 2);
        _exit(kCutOff);
    }
    return syscall(SYS_write, descriptor, data, size);
}
int fsync(int descriptor) {
    // A sync alters no content but is counted, so that the end can also fall between writing a
    // file and renaming it.
    Change();
    return static_cast<int>(syscall(SYS_fsync, descriptor));
}
int rename(const char* from, const char* to) noexcept {
    Change();
    return static_cast<int>(syscall(SYS_rename, from, to));
}
int mkdir(const char* path, mode_t mode) noexcept {
    Change();
    return static_cast<int>(syscall(SYS_mkdir, path, mode));
}
}

class MemoryCard : public testing::Test {
protected:
    MemoryCard() {
        SaveData->Initialize();
        SetCardFolder(folder / "cards");
        static const ConstBytes kIcons[3] = {Text("shown"), Text("copied"), Text("deleted")};
        EXPECT_EQ(McAccess.InitForMC(), 0);
        McAccess.SetIconData(kIcons);
    }
    ~MemoryCard() override {
        McAccess.DmySync();
        fs::remove_all(folder);
    }

    static ConstBytes Text(const char* text) { return std::as_bytes(std::span(text, std::strlen(text))); }

    // Steps the job once per frame for as long as Step gives 0. In these tests 1 means success and
    // a negative value failure. After 2000 frames the test is marked as failed and 0 comes back,
    // which is neither.
    static int Run(CardJob job) {
        McAccess.SetFuncNo(job);
        for (int i = 0; i < 2000; i++) {
            if (const int result = McAccess.Step()) return result;
            WaitVBlank();
        }
        ADD_FAILURE() << "job " << job << " never ends";
        return 0;
    }
    // As the save menu does it.
    static int Save(int file) {
        McAccess.SetBuff();
        // dirExists below has to describe the card as it is now, so both jobs run before it is
        // read. file_no is set last, right before the job that needs it.
        if (Run(kCardSearch) < 0 || Run(kCardReadDirectory) < 0) return -1;
        if (!McAccess.Card().dirExists && Run(kCardMakeDirectory) < 0) return -1;
        McAccess.file_no = file;
        return Run(kCardSave);
    }
    // Gives 1 once SaveData holds the game of that slot, and a negative value if the slot has
    // none.
    static int Load(int file) {
        if (Run(kCardReadDirectory) < 0) return -1;
        McAccess.file_no = file;
        return Run(kCardLoad);
    }

    fs::path Directory() const { return folder / "cards/1/BAXQUS-40101velmora"; }
    // A missing file gives an empty string, so the size checks fail without the test breaking off.
    std::string Contents(const char* name) const {
        std::ifstream file(Directory() / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    fs::path folder = MakeTemporaryFolder();
};

TEST_F(MemoryCard, AnEmptyFolderIsTwoNewCards) {
    fs::remove_all(folder / "cards");
    fs::create_directories(folder / "cards");
    sceMcInit();
    // The port itself is the counter, because Card() and the jobs go by it. The loop leaves it at
    // kMcPorts, one past the last card, hence the reset below.
    for (McAccess.port = 0; McAccess.port < kMcPorts; McAccess.port++) {
        EXPECT_EQ(Run(kCardSearch), 1);
        EXPECT_TRUE(McAccess.Card().present && McAccess.Card().formatted) << McAccess.port;
    }
    McAccess.port = 0;
    // With the other one still there, a card that is gone has been taken out.
    fs::remove_all(folder / "cards/1");
    sceMcInit();
    Run(kCardSearch);
    EXPECT_FALSE(McAccess.Card().present);
}

TEST_F(MemoryCard, WithoutAFolderNoCardWorks) {
    const fs::path before = fs::current_path();
    fs::create_directories(folder / "1");
    std::ofstream(folder / "1/letters") << "dear";
    // From here on a relative path "1" would lead to the letters, so a job that works without a
    // card folder would show by what it does to them.
    fs::current_path(folder);
    SetCardFolder("");
    McAccess.InitForMC();
    EXPECT_EQ(Run(kCardSearch), 1);
    EXPECT_FALSE(McAccess.Card().present);
    EXPECT_LT(Run(kCardFormat), 0);
    EXPECT_LT(Save(0), 0);
    // Comes before the checks and the removal of the folder, so that the process doesn't stay in a
    // directory that is about to go.
    fs::current_path(before);
    EXPECT_EQ(fs::file_size(folder / "1/letters"), 4u);
    EXPECT_FALSE(fs::exists(folder / "2"));
}

TEST_F(MemoryCard, KeepsAGame) {
    SaveData->map = 3;
    SaveData->config[kMessageSpeed] = 2;
    SaveData->AddPlayTime(12345);
    ASSERT_EQ(Save(7), 1);

    EXPECT_EQ(Contents("velmoraine7").size(), 79527u);
    EXPECT_EQ(Contents("icon.sys").size(), 964u);
    const std::string options = Contents("BAXQUS-40101velmora");
    ASSERT_EQ(options.size(), 64u);
    // The options are stored three times, 18 bytes apart, and each copy has to carry the same
    // values.
    for (const size_t copy : {0, 18, 36}) {
        EXPECT_EQ(options[copy + kLastSaveFile], 7);
        EXPECT_EQ(options[copy + kMessageSpeed], 2);
    }

    SaveData->Initialize();
    ASSERT_EQ(Run(kCardListFiles), 1);
    EXPECT_FALSE(McAccess.saves[6].exists);
    EXPECT_TRUE(McAccess.saves[7].exists);
    EXPECT_EQ(McAccess.saves[7].playTime, 12345);
    EXPECT_EQ(McAccess.saves[7].mapNo, 3);

    ASSERT_EQ(Run(kCardLoadConfig), 1);
    EXPECT_EQ(SaveData->config[kMessageSpeed], 2);
    EXPECT_EQ(SaveData->map, 0) << "the game itself is not loaded yet";
    ASSERT_EQ(Load(7), 1);
    EXPECT_EQ(SaveData->map, 3);
    // The test never sets this value: saving to slot 7 has noted the number.
    EXPECT_EQ(SaveData->config[kLastSaveFile], 7);
    EXPECT_LT(Load(6), 0) << "there is none";
}

TEST_F(MemoryCard, KnowsThatTheGameWasFinished) {
    SaveData->config[kGameClear] = 1;
    ASSERT_EQ(Save(0), 1);
    SaveData->Initialize();
    // This save starts from a new record, yet the 1 from the first one has to survive in the
    // options that both share.
    ASSERT_EQ(Save(1), 1);
    ASSERT_EQ(Run(kCardLoadConfig), 1);
    EXPECT_EQ(SaveData->config[kGameClear], 1) << "a new game doesn't change that";
}

TEST_F(MemoryCard, GamesAreThereWithoutOptions) {
    ASSERT_EQ(Save(0), 1);
    // Set after the save, so this 1 exists in memory only. Loading the options has to succeed and
    // leave it alone, first with an empty file, then with none.
    SaveData->config[kMessageSpeed] = 1;
    const fs::path options = Directory() / "BAXQUS-40101velmora";
    const std::function<void()> kLosses[] = {[&] { fs::resize_file(options, 0); }, [&] { fs::remove(options); }};
    for (const auto& lose : kLosses) {
        lose();
        ASSERT_EQ(Run(kCardReadDirectory), 1);
        EXPECT_TRUE(McAccess.Card().dirExists && McAccess.CheckFileNo(0)) << "or it would be overwritten unasked";
        ASSERT_EQ(Run(kCardLoadConfig), 1);
        EXPECT_EQ(SaveData->config[kMessageSpeed], 1);
    }
}

// Whoever copies a card can miss what is hidden on it. Formatting it would take the games away.
TEST_F(MemoryCard, IsFormattedAsLongAsSomethingIsOnIt) {
    ASSERT_EQ(Save(0), 1);
    fs::remove(folder / "cards/1/.formatted");
    ASSERT_EQ(Run(kCardSearch), 1);
    EXPECT_EQ(McAccess.Card().formatted, 1);
    // Removing the mark alone was not enough above, so this job also has to deal with the games
    // that make the card count as formatted.
    ASSERT_EQ(Run(kCardUnformat), 1);
    ASSERT_EQ(Run(kCardSearch), 1);
    EXPECT_EQ(McAccess.Card().formatted, 0);
}

TEST_F(MemoryCard, AcceptsARefusalAfterTwoSeconds) {
    McAccess.file_no = 3;  // there is none
    McAccess.SetFuncNo(kCardDelete);
    int frames = 0;
    // Counts the waits before Step first gives something other than 0. Two seconds are 120 frames
    // at 60 a second, and the answer comes after one more. The limit of 300 ends the loop if no
    // answer comes.
    for (; McAccess.Step() == 0 && frames < 300; frames++) WaitVBlank();
    EXPECT_EQ(frames, 121);
}

TEST_F(MemoryCard, TakesGamesOverFromTheOlderDirectory) {
    SaveData->map = 3;
    ASSERT_EQ(Save(11), 1);
    fs::rename(Directory(), folder / "cards/1/BAXQUS-40102velmora");
    SaveData->Initialize();
    // Load looks only at what the current directory name leads to, so it finds slot 11 again only
    // if this job has brought it there.
    ASSERT_EQ(Run(kCardConvert), 1);
    ASSERT_EQ(Load(11), 1);
    EXPECT_EQ(SaveData->map, 3);
}

TEST_F(MemoryCard, RefusesChangedFiles) {
    for (std::byte& byte : std::as_writable_bytes(std::span(SaveData->gameFlag))) byte = std::byte{0x5A};
    static std::byte file[SaveFile::kSize];
    SV_CONFIG_SYS config;
    MakeSaveFile(file, &config);
    ASSERT_EQ(CheckSaveFile(file), SaveFileState::Whole);

    constexpr size_t kVersionEnd = SaveFile::kVersion + sizeof kSaveVersion;
    // Goes in strides of 97 at first, then byte by byte. A stride is taken only while it ends
    // below kVersion, so no byte from there to the end is skipped.
    for (size_t i = 0; i < SaveFile::kSize; i += i < SaveFile::kVersion - 97 ? 97 : 1) {
        const std::byte before = file[i];
        file[i] ^= std::byte{0x21};
        // The bytes between the version and the check bytes are covered by nothing: changing them
        // has to leave the file Whole, changing any other tested byte must not.
        const bool unused = i >= kVersionEnd && i < SaveFile::kCheckBytes;
        ASSERT_EQ(CheckSaveFile(file) == SaveFileState::Whole, unused) << "byte " << i;
        file[i] = before;
    }
    EXPECT_EQ(CheckSaveFile(ConstBytes(file).first(SaveFile::kSize - 1)), SaveFileState::Damaged);
    EXPECT_EQ(CheckSaveFile({}), SaveFileState::Damaged);

    // The check bytes are not made anew, and still the answer has to be OtherVersion and not
    // Damaged.
    file[SaveFile::kVersion + sizeof kSaveVersion - 2] = std::byte{'8'};
    EXPECT_EQ(CheckSaveFile(file), SaveFileState::OtherVersion);
}

TEST_F(MemoryCard, ARecordIsBroughtIntoItsRanges) {
    static CSaveData record;
    record = *SaveData;
    LimitRecord(record);
    EXPECT_EQ(std::memcmp(&record, SaveData, sizeof record), 0) << "a new game is within its ranges";
    record.map = kMapDungeon + 2;
    LimitRecord(record);
    EXPECT_EQ(record.map, GetDungeonRow(2).home) << "no game goes on below";

    GameSrand(7);
    for (int round = 0; round < 20; round++) {
        // The fixed seed makes the same bytes come on every run. The cast keeps the low eight bits
        // of the shifted number.
        for (std::byte& byte : std::as_writable_bytes(std::span(&record, 1))) byte = std::byte(GameRand() >> 16);
        LimitRecord(record);
        ASSERT_TRUE(record.nowTime >= 0 && record.nowTime < 12);
        ASSERT_TRUE(record.dngStatus.partySize >= 1 && record.dngStatus.partySize <= kMembers);
        static CSaveData again;
        again = record;
        // Limiting a second time must change nothing, or one field's limit would depend on another
        // that is corrected after it.
        LimitRecord(again);
        ASSERT_EQ(std::memcmp(&record, &again, sizeof record), 0);
    }
}

TEST_F(MemoryCard, TellsWhatIsWrong) {
    const fs::path card = folder / "cards/1";
    ASSERT_EQ(Save(0), 1);

    fs::rename(card, folder / "pocket");
    // The search itself succeeds without a card. That there is none shows in the card's state, and
    // only the save fails.
    EXPECT_EQ(Run(kCardSearch), 1);
    EXPECT_FALSE(McAccess.McCheckMCPs2(McAccess.Card()));
    EXPECT_LT(Run(kCardSave), 0);
    EXPECT_EQ(McAccess.errorCode, kCardGone);

    fs::create_directory(card);
    EXPECT_EQ(Run(kCardSearch), 1);
    EXPECT_TRUE(McAccess.McCheckMCPs2(McAccess.Card()));
    EXPECT_EQ(McAccess.Card().formatChanged, 0) << "it was gone before";
    EXPECT_EQ(McAccess.Card().formatted, 0);
    EXPECT_EQ(Run(kCardFormat), 1);
    EXPECT_EQ(Run(kCardSearch), 1);
    EXPECT_EQ(McAccess.Card().formatted, 1);
    // Whatever formatting leaves in the folder must not count as used room.
    EXPECT_EQ(McAccess.Card().free, kMcClusters);

    // One byte behind a gap makes a file of kMcClusters - 20 full clusters and a started one,
    // which leaves fewer than 20 for the save.
    std::ofstream(card / "holidays").seekp(kMcClusterSize * (kMcClusters - 20L)).put('.');
    EXPECT_LT(Save(0), 0);
    EXPECT_EQ(McAccess.errorCode, kCardFull);
    fs::remove(card / "holidays");
    EXPECT_EQ(Save(0), 1);
}

// Whatever is being written: all files are whole, old or new, and the next program goes on with them.
TEST_F(MemoryCard, IsWholeWhereverTheProgramEnds) {
    // Sums up the slots as one character each, the day of the game or "-" for none: "92" is day 9
    // in slot 0 and day 2 in slot 1.
    const auto games = [&](int from, int to) {
        std::string found;
        SaveData->Initialize();
        for (int file = from; file <= to; file++) {
            found += Load(file) == 1 ? std::to_string(SaveData->day) : "-";
        }
        return found;
    };
    const struct {
        const char* name;
        int gamesBefore;
        const char* before;
        const char* after;
    } kCases[] = {{"first save", 0, "--", "9-"}, {"over an old one", 2, "12", "92"}};
    for (const auto& test : kCases) {
        SCOPED_TRACE(test.name);
        int cuts = 0;
        // Each round allows one change more than the last, until the child gets through its save
        // without being cut off.
        for (bool ended = false; !ended; cuts++) {
            ASSERT_LT(cuts, 200);
            fs::remove_all(folder / "cards");
            McAccess.InitForMC();
            for (int file = 0; file < test.gamesBefore; file++) {
                SaveData->SetDay(file + 1);
                ASSERT_EQ(Save(file), 1);
            }
            SaveData->SetDay(9);
            // The child has its own copy of SaveData, McAccess and the counter, so the limit never
            // touches the parent. It leaves with _exit, which keeps it from running the fixture's
            // cleanup on the shared folder.
            const pid_t child = fork();
            if (child == 0) {
                changesLeft = cuts;
                _exit(Save(0) == 1 ? 0 : 1);
            }
            int status = 0;
            ASSERT_EQ(waitpid(child, &status, 0), child);
            ASSERT_TRUE(WIFEXITED(status));
            ended = WEXITSTATUS(status) != kCutOff;
            ASSERT_TRUE(!ended || WEXITSTATUS(status) == 0);

            McAccess.InitForMC();
            const std::string found = games(0, 1);
            // A cut-off save may have taken effect or not, but nothing in between is allowed. One
            // that ended has to show the new game.
            ASSERT_TRUE(ended ? found == test.after : found == test.before || found == test.after) << found;
            // If the end came early in a first save, there is no directory yet. Otherwise no file
            // with a leading dot may be left by now.
            if (fs::exists(Directory())) {
                for (const auto& entry : fs::directory_iterator(Directory())) {
                    ASSERT_FALSE(entry.path().filename().string().starts_with('.')) << entry.path();
                }
            }
            SaveData->SetDay(5);
            ASSERT_EQ(Save(1), 1) << "the next program can save";
        }
        // cuts is one more than the changes that the whole save made, so this asks for at least
        // ten and shows that the functions above were really in use.
        EXPECT_GT(cuts, 10);
    }
}
