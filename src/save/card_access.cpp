/*
 * Carries out the memory card jobs as state machines that don't wait inside a step. SetFuncNo
 * picks the job and clears its progress, and each Step calls that job's method, which sends a
 * command or returns kRunning until Finished reports the last one. `phase` counts the stages of a
 * job, while `transfer.step` counts the commands within one file, so ReadFile and WriteFile can be
 * called again and again from the same phase. Set `port` and `file_no` before a job, and call
 * SetBuff before a save and SetIconData before a directory is made.
 */
#include "save/card_access.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "core/language.h"
#include "party/save_data.h"
#include "platform/clock.h"

constinit CMemoryCardAccess McAccess;

static constexpr char kJapaneseDirectory[] = "BIXQPS-40103velmora";
static constexpr char kDirectory[] = "BAXQUS-40101velmora";
static constexpr char kOlderDirectory[] = "BAXQUS-40102velmora";
static constexpr int kSearchAttempts = 8;
static constexpr int kDeleteFrames = 121;  // until a refusal is accepted
static constexpr int kMostQuests = 9999;
static constexpr int kRunning = 0, kDone = 1, kFailed = -1;

static std::string FileName(int number) { return kSaveFileBase + std::to_string(number); }
static bool IsMissing(int result) { return result == kMcNotFound; }

// Whether the running command has finished, and how.
static bool Finished(int* result) { return sceMcSync(nullptr, result) == McState::Finished; }

int CMemoryCardAccess::InitForMC() {
    dirName = LanguageCode == kJapanese ? kJapaneseDirectory : kDirectory;
    func_no = kCardIdle;
    phase = 0;
    port = 0;
    file_no = 0;
    errorCode = kCardNoError;
    errorFile = 0;
    transfer = {};
    std::ranges::fill(cards, MC_CARD_INFO{});
    std::ranges::fill(saves, SAVEDATA_INFO{});
    std::ranges::fill(directory, sceMcTblGetDir{});
    DmySync();
    std::printf("SaveData size = %zu\n", sizeof(CSaveData));
    const int result = sceMcInit();
    if (result == 0) std::printf("Memory Card Initialized Successed!!\n\n\n\n");
    return result;
}

// A save takes many frames; this copy keeps the file consistent while the game goes on. It also
// fills `config`, which SaveToMc writes as the options.
void CMemoryCardAccess::SetBuff() { MakeSaveFile(image, &config); }

void CMemoryCardAccess::SetIconData(std::span<const ConstBytes, 3> newIcons) {
    std::ranges::copy(newIcons, icons);
    MakeIconSys(iconSys);
}

// Error, port and file number stay as they are: DeleteFile still needs `errorCode` and `errorFile`
// from the job before.
void CMemoryCardAccess::SetFuncNo(CardJob job) {
    func_no = job;
    phase = 0;
    transfer = {};
    attempts = 0;
    conversion = Conversion::LooksForDirectory;
    sceMcSync();
}

void CMemoryCardAccess::DmySync() {
    while (sceMcSync() == McState::Running) WaitVBlank();
}

void CMemoryCardAccess::ResumeListing() {
    SetFuncNo(kCardListFiles);
    // Has to follow SetFuncNo, which sets it to 0. With `errorFile` 3 the list goes on at 4, and
    // since that isn't 0 the entries found so far are kept; 12 ends the job at once.
    phase = errorFile + 1;
}

int CMemoryCardAccess::GetMsgNo(int base) const {
    switch (func_no) {
        case kCardReadDirectory:
        case kCardListFiles: return base + 5;
        case kCardMakeDirectory:
        case kCardSave:
        case kCardConvert:
        case kCardSaveConfig: return base + 11;
        case kCardLoad:
        case kCardLoadConfig: return base + 21;
        case kCardDelete: return base + 41;
        case kCardFormat: return base + 35;
        case kCardUnformat: return base + 39;
        default: return 0;
    }
}

// Goes by the last listing that GetDir or SaveToMc fetched, not by the card itself: a file deleted
// since then still counts.
bool CMemoryCardAccess::CheckFileNo(int number) const {
    const std::string name = FileName(number);
    const bool exists =
        number >= 0 && std::ranges::any_of(directory, [&](const auto& entry) { return name == entry.name; });
    if (exists) std::printf("same file existed!!!!!!\n");
    return exists;
}

int CMemoryCardAccess::Step() {
    int result = kRunning;
    switch (func_no) {
        case kCardSearch: result = SearchMcType(); break;
        case kCardReadDirectory: result = GetDir(); break;
        case kCardMakeDirectory: result = MakeDir(); break;
        case kCardListFiles: result = GetAllSaveFileInfo(); break;
        case kCardSave: result = SaveToMc(); break;
        case kCardLoad: result = LoadFromMc(); break;
        case kCardDelete: result = DeleteFile(); break;
        case kCardFormat: result = FormatForMc(); break;
        case kCardUnformat: result = Unformat(); break;
        case kCardLoadConfig: result = LoadSysConfig(); break;
        case kCardSaveConfig: result = SaveSysConfig(); break;
        case kCardConvert: result = Convert(); break;
        default: break;
    }
    // Clears `phase` and `transfer`, too. A failed job keeps its number instead, so that GetMsgNo
    // and McError can still tell which it was.
    if (result == kDone) SetFuncNo(kCardIdle);
    if (result < 0) McError(result);
    return result;
}

void CMemoryCardAccess::McError(int result) {
    switch (result) {
        case kMcWriteFailed: std::printf("write failed\n"); break;
        case kMcNotWritable: std::printf("not open by write mode \n"); break;
        case kMcNotFound: std::printf("file not open or not exist\n"); break;
        case kMcFull: std::printf("memory is over or noting, break!\n"); break;
        case kMcNotFormatted: std::printf("mc is unformat\n"); break;
        case kMcNoCard: std::printf("not memory card or (read write)error = %d\n", result); break;
        default: break;
    }
    std::printf("result = %d\nfunc = %d\nphase = %d\n", result, func_no, phase);
    if (result == kMcFull) errorCode = kCardFull;
    if (result == kMcNotFormatted) errorCode = kCardNotFormatted;
    // Codes below kMcNoCard count as a card that is gone, too. A code that passes none of these
    // three tests leaves `errorCode` as it was.
    if (result <= kMcNoCard) errorCode = kCardGone;
    errorFile = file_no;
}

// --- Whole files: opened, moved in one piece, closed. A piece that came short is a failure.

int CMemoryCardAccess::ReadFile(const std::string& name, Bytes buffer) {
    // Needs four calls or more: open, read, close and the wait for the close. At step 0 there is
    // no command of its own to wait for. A failure leaves `step` where it was, so a caller that
    // goes on afterwards must reset `transfer`.
    int result = 0;
    if (transfer.step > 0 && !Finished(&result)) return kRunning;
    if (result < 0) return result;
    switch (transfer.step++) {
        case 0: sceMcOpen(port, name, kMcOpenRead); return kRunning;
        case 1:
            transfer.file = result;
            // What a short file doesn't fill reads as zeros and not as the file before it.
            std::ranges::fill(buffer, std::byte{});
            sceMcRead(transfer.file, buffer);
            return kRunning;
        case 2:
            transfer.size = static_cast<size_t>(result);
            sceMcClose(transfer.file);
            return kRunning;
        // Only the step goes back: callers still need `size` to know how much of the buffer is the
        // file.
        default: transfer.step = 0; return kDone;
    }
}

int CMemoryCardAccess::WriteFile(const std::string& name, ConstBytes data, int mode) {
    int result = 0;
    if (transfer.step > 0 && !Finished(&result)) return kRunning;
    if (result < 0) return result;
    switch (transfer.step++) {
        case 0: sceMcOpen(port, name, mode); return kRunning;
        case 1:
            transfer.file = result;
            sceMcWrite(transfer.file, data);
            return kRunning;
        case 2:
            if (static_cast<size_t>(result) != data.size()) return kFailed;
            sceMcFlush(transfer.file);
            return kRunning;
        case 3: sceMcClose(transfer.file); return kRunning;
        default: transfer.step = 0; return kDone;
    }
}

// --- The jobs

int CMemoryCardAccess::SearchMcType() {
    // Asks up to eight times, until a formatted card answers. It ends with kDone even when none
    // did, so the caller has to look at Card().
    MC_CARD_INFO& card = Card();
    if (phase == 0) {
        // Taken before the question overwrites it: 1 - 0 gives a `formatChanged` of 1, 0 - 1 gives
        // -1.
        wasFormatted = card.formatted != 0;
        phase = 1;
        sceMcGetInfo(port, &card.type, &card.free, &card.formatted);
        return kRunning;
    }
    if (!Finished(&card.lastResult)) return kRunning;
    card.present = card.lastResult > kMcNoCard;
    card.formatChanged = card.formatted - static_cast<int>(wasFormatted);
    if (card.present && card.formatted) return kDone;
    if (++attempts == kSearchAttempts) return kDone;
    sceMcGetInfo(port, &card.type, &card.free, &card.formatted);
    return kRunning;
}

// The directory counts once its last file, the options, is there: one that was being made when the program ended is
// made again. With games in it, it counts without options.
int CMemoryCardAccess::GetDir() {
    int result = 0;
    if (phase > 0 && !Finished(&result)) return kRunning;
    switch (phase++) {
        case 0:
            std::ranges::fill(directory, sceMcTblGetDir{});
            Card().dirExists = false;
            sceMcChdir(port, std::string("/") + dirName);
            return kRunning;
        case 1:
            if (IsMissing(result) || result == kMcNotFormatted) return kDone;
            if (result < 0) return result;
            sceMcGetDir(port, kSaveFileBase, directory);
            return kRunning;
        case 2:
            if (result < 0) return result;
            // The result is the number of entries found: games alone are enough. A missing options
            // file then ends the job in the next phase without taking this back.
            Card().dirExists = result > 0;
            sceMcOpen(port, dirName, kMcOpenRead);
            return kRunning;
        case 3:
            if (IsMissing(result)) return kDone;
            if (result < 0) return result;
            sceMcClose(result);
            return kRunning;
        default: Card().dirExists = true; return kDone;
    }
}

// Phase 0 makes the directory, 1 enters it, 2 waits for that and goes straight on to 3, icon.sys.
// Then `icon` is phase - 4: phases 4 to 6 write the icons 0 to 2, and phase 7 the options, which
// come last because GetDir takes them as the sign of a complete directory.
int CMemoryCardAccess::MakeDir() {
    constexpr int kFirstIcon = 3;
    int result = 0;
    if (phase == 0) {
        sceMcMkdir(port, std::string("/") + dirName);
        phase++;
        return kRunning;
    }
    if (phase <= 2) {
        if (!Finished(&result)) return kRunning;
        if (result < 0) return result;
        if (phase++ == 1) {
            sceMcChdir(port, std::string("/") + dirName);
            return kRunning;
        }
    }
    const int icon = phase - kFirstIcon - 1;
    if (icon < 0) {
        result = WriteFile("icon.sys", iconSys, kMcOpenCreate);
    } else if (icon < static_cast<int>(std::size(icons))) {
        result = WriteFile(kSaveIcons[icon], icons[icon], kMcOpenCreateRead);
    } else {
        // Its copies disagree, so that no options are read from it before a game has been saved.
        SV_CONFIG_SYS empty{};
        empty.option[0][kLastSaveFile] = 1;
        return WriteFile(dirName, std::as_bytes(std::span(&empty, 1)), kMcOpenCreate);
    }
    if (result == kDone) phase++;
    return result < 0 ? result : kRunning;
}

// `phase` is the number of the file. A missing one is no failure: its entry stays empty and the
// list goes on.
int CMemoryCardAccess::GetAllSaveFileInfo() {
    if (phase == 0 && transfer.step == 0) std::ranges::fill(saves, SAVEDATA_INFO{});
    if (phase >= kSaveFiles) return kDone;
    const int result = ReadFile(FileName(phase), readBuffer);
    if (result == kRunning) return kRunning;
    if (result == kDone) {
        ListFile(phase, ConstBytes(readBuffer).first(transfer.size));
    } else if (IsMissing(result) || result == kMcNotFormatted) {
        std::printf("not found\n");
    } else {
        return result;
    }
    // A failed open leaves `step` at 1; without this the next file would never be opened.
    transfer = {};
    return ++phase == kSaveFiles ? kDone : kRunning;
}

// The version is checked before the size, as a file of another version may be shorter. Wrong check
// bytes don't keep a game out of the list; LoadFromMc refuses it later.
void CMemoryCardAccess::ListFile(int number, ConstBytes file) {
    if (CheckSaveFile(file) == SaveFileState::OtherVersion) {
        errorCode = kCardOtherVersion;
        errorFile = number;
        return;
    }
    if (file.size() < SaveFile::kSize) {
        std::printf("not enough size\n");
        errorCode = kCardShortFile;
        errorFile = file_no;
        return;
    }
    static CSaveData record;
    ReadSaveFile(file, &record);
    SAVEDATA_INFO& info = saves[number];
    info = {.exists = true,
            .number = number + 1,
            .playTime = record.GetPlayTime(),
            .partySize = record.dngStatus.partySize,
            .mapNo = record.map};
    std::copy_n(record.GetCharaName(0), std::size(info.name), info.name);
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) info.questTotal += record.QuestDungeon(dungeon, 0);
    info.questTotal = std::min(info.questTotal, kMostQuests);
}

// What the card remembers of games that were finished outlasts the options of a new one.
int CMemoryCardAccess::KeepClearFlag() {
    const int result = ReadFile(dirName, std::as_writable_bytes(std::span(&oldConfig, 1)));
    if (result < 0 && !IsMissing(result)) return result;
    if (result == kRunning) return kRunning;
    transfer = {};
    const int8_t cleared = oldConfig.option[0][kGameClear];
    const bool agrees = std::ranges::all_of(oldConfig.option, [=](const auto& c) { return c[kGameClear] == cleared; });
    for (auto& copy : config.option) {
        // After a missing file `oldConfig` may still hold what an earlier save read, so only a
        // finished read counts. Copies that disagree, say 1 and 0, change nothing either.
        if (result == kDone && agrees && cleared != 0) copy[kGameClear] = cleared;
        copy[kLastSaveFile] = static_cast<int8_t>(file_no);
    }
    return kDone;
}

// The game is written before the options, so that a failed write of the game doesn't leave new
// options on the card that name it as the last one.
int CMemoryCardAccess::SaveToMc() {
    int result = 0;
    switch (phase) {
        case 0: result = KeepClearFlag(); break;
        case 1: result = WriteFile(FileName(file_no), image, kMcOpenCreate); break;
        case 2: result = WriteFile(dirName, std::as_bytes(std::span(&config, 1)), kMcOpenCreate); break;
        case 3:
            // Fetches the list again, so that CheckFileNo knows the new file.
            sceMcGetDir(port, kSaveFileBase, directory);
            result = kDone;
            break;
        default:
            if (!Finished(&result)) return kRunning;
            if (result < 0) return result;
            Card().dirExists = true;
            return kDone;
    }
    if (result == kDone) phase++;
    // The kDone of a phase, 1, becomes kRunning, 0; errors are negative and pass.
    return std::min(result, kRunning);
}

// The running game isn't touched until the whole file has passed its check.
int CMemoryCardAccess::LoadFromMc() {
    const int result = ReadFile(FileName(file_no), readBuffer);
    if (result != kDone) return result;
    const ConstBytes file = ConstBytes(readBuffer).first(transfer.size);
    const SaveFileState state = CheckSaveFile(file);
    if (state != SaveFileState::Whole) {
        std::printf(state == SaveFileState::Damaged ? "save data break!!!\n" : "not load\n");
        return kFailed;
    }
    ReadSaveFile(file, SaveData);
    // Has to follow ReadSaveFile, which overwrites the whole record including this option.
    SaveData->config[kLastSaveFile] = file_no;
    return kDone;
}

int CMemoryCardAccess::DeleteFile() {
    // While an error stands, the file it names is deleted and not the chosen one.
    const int number = errorCode != kCardNoError ? errorFile : file_no;
    int result = 0;
    if (phase == 0) {
        phase = 1;
        std::printf("delete:%s\n", FileName(number).c_str());
        sceMcDelete(port, FileName(number));
        return kRunning;
    }
    attempts++;
    if (phase == 1) {
        if (!Finished(&result)) return kRunning;
        if (result >= 0) return kDone;
        phase = 2;
    }
    // Counts the calls since the command: a refusal after 21 waits 100 more. Then the job ends
    // with kDone all the same, so that Step reports no error.
    if (attempts < kDeleteFrames) return kRunning;
    std::printf("delete error \n");
    return kDone;
}

int CMemoryCardAccess::FormatForMc() {
    MC_CARD_INFO& card = Card();
    if (phase == 0) {
        sceMcFormat(port);
        phase = 1;
        return kRunning;
    }
    int result = 0;
    if (!Finished(&result)) return kRunning;
    if (phase++ == 1) {
        std::printf(result < 0 ? "format failed\n" : "format finished\n");
        if (result < 0) return result;
        // The format changes the state of the card, so it is asked again; an answer that there is
        // no card goes into `present` and doesn't fail the job.
        sceMcGetInfo(port, &card.type, &card.free, &card.formatted);
        return kRunning;
    }
    card.lastResult = result;
    card.present = result > kMcNoCard;
    return kDone;
}

int CMemoryCardAccess::Unformat() {
    int result = 0;
    if (phase++ == 0) {
        sceMcUnformat(port);
        return kRunning;
    }
    if (!Finished(&result)) return kRunning;
    if (result < 0) return result;
    Card().formatted = 0;
    return kDone;
}

int CMemoryCardAccess::LoadSysConfig() {
    // Reads over `config`, so a save needs a new SetBuff afterwards. A missing file ends well and
    // leaves the options other than the clear flag as they are.
    const int result = ReadFile(dirName, std::as_writable_bytes(std::span(&config, 1)));
    if (result == kRunning) return kRunning;
    SaveData->GetConfigData()[kGameClear] = 0;  // what this card doesn't tell isn't so, whoever played before
    if (IsMissing(result)) return kDone;
    // A file that has lost its end has no options: its copies could agree on nothing but zeros.
    if (result == kDone && transfer.size == sizeof config) SaveData->InvertConfig(&config);
    return result;
}

int CMemoryCardAccess::SaveSysConfig() {
    for (int i = 0; transfer.step == 0 && i < kConfigOptions; i++) {
        std::printf("config%d = %d\n", i, config.option[0][i]);
    }
    return WriteFile(dirName, std::as_bytes(std::span(&config, 1)), kMcOpenCreate);
}

// The games of the older edition, one after the other. They stay where they were, too.
int CMemoryCardAccess::Convert() {
    if (conversion != Conversion::Copies) {
        const bool looks = conversion == Conversion::LooksForDirectory;
        if (phase == 0) std::printf(looks ? "move to dir\n" : "create new dir\n");
        const int result = looks ? GetDir() : MakeDir();
        if (result != kDone) return result;
        conversion = looks && !Card().dirExists ? Conversion::MakesDirectory : Conversion::Copies;
        // GetDir and MakeDir leave their own count behind; the next stage has to start from 0.
        phase = 0;
        transfer = {};
        return kRunning;
    }
    // Two phases a game, read then write: phase 5 writes file 2. Both share `readBuffer` and
    // `transfer.size`.
    const int number = phase / 2;
    const bool reads = phase % 2 == 0;
    const char* directoryName = reads ? kOlderDirectory : kDirectory;
    const std::string path = std::string("/") + directoryName + "/" + FileName(number);
    if (reads && transfer.step == 0) std::printf("fname = %s\n", FileName(number).c_str());
    const int result = reads ? ReadFile(path, readBuffer)
                             : WriteFile(path, ConstBytes(readBuffer).first(transfer.size), kMcOpenCreate);
    if (result == kRunning) return kRunning;
    if (result < 0 && !IsMissing(result)) return result;
    if (!reads) std::printf("save %d\n", number);
    // A missing game skips its write as well: from 4 straight to 6.
    phase += IsMissing(result) ? 2 : 1;
    // Not the whole of `transfer`, which would lose the size that the write needs.
    transfer.step = 0;
    return phase >= 2 * kSaveFiles ? kDone : kRunning;
}
