/*
 * Runs the memory card menu as a state machine on top of card jobs that may take many calls to
 * finish. MenuSaveKey waits for the pack opened by InitMenuSave, steps the running job, and lets
 * RunState act only while no job is active. A state looks at the buttons or at what the last job
 * found, then starts the next job through Work together with the state that follows it. Failed
 * jobs go through Alert back to the choice of a card. SaveMenu carries the progress between calls;
 * DrawMenuSave advances its frame count, which the way out depends on.
 */
#include "save/save_menu.h"

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/trial_game.h"
#include "save/save_menu_local.h"
#include "sound/driver.h"

constinit SAVE_MENU SaveMenu;

static constexpr int kSoundSaved = 12;
static constexpr int kClustersOfDirectory = 400, kClustersOfFile = 80;

static bool Decided() { return GamePad.Down(kPadCross) != 0; }
static bool Cancelled() { return GamePad.Down(kPadCircle) != 0; }

// Clears the frame count with the state, so that the final fade starts at 0 and not at the frames
// spent choosing a card.
static void GoTo(SaveMenuState state) {
    SaveMenu.state = state;
    SaveMenu.frame = 0;
}

// The state changes at once, while the job has yet to run. RunState is held back until the job is
// idle, so next is in effect what happens after the job.
static void Work(CardJob job, SaveMenuState next) {
    McAccess.SetFuncNo(job);
    GoTo(next);
}

// Stops the current job too, so that its own message doesn't hide this one and RunState can wait
// for a button.
static void Alert(SaveMessage message) {
    SaveMenu.alert = message;
    Work(kCardIdle, kAlert);
}

// The cursor may have been counting files, so it is set back to the slot that was chosen. The
// chosen file is forgotten here.
static void BackToCards() {
    SaveMenu.cursor = McAccess.port;
    GoTo(kChooseCard);
}

// The buffer must stay untouched until the pack has arrived and EnterTextures has taken its files
// from it. A return of 0 comes after the pack was opened but before the pad is switched.
int InitMenuSave(int menuMode, int textureBlock, Bytes buffer) {
    SaveMenu = SAVE_MENU();
    SaveMenu.textureBlock = textureBlock;
    SaveMenu.pack.Open("savetex.pak", buffer);
    if (McAccess.InitForMC() != 0) return 0;
    if (menuMode != kSaveMenuSave) MenuPadOn();
    if (menuMode == kSaveMenuGameCleared || menuMode == kSaveMenuGameNotCleared) {
        const int cleared = menuMode == kSaveMenuGameCleared ? 1 : 0;
        SaveData->GetConfigData()[kGameClear] = GameClearFlag = cleared;
        std::printf("SaveData clear flag = %d\n", cleared);
        SaveMenu.state = kAskGameCleared;
        // Both ways of setting the flag share one mode from here on; GameClearFlag still tells
        // them apart, as in AfterDirectory.
        menuMode = kSaveMenuGameCleared;
    }
    SaveMenu.mode = static_cast<SaveMenuMode>(menuMode);
    McAccess.SetFuncNo(kCardIdle);
    return 1;
}

bool SaveMenuHasSaved() { return SaveMenu.saved; }

// Takes back the window settings of EnterTextures and the anchor set while drawing. A cancel
// outside save mode calls it at once and kSaveLeaves calls it again after the fade, so it must
// bear running twice.
static void ExitSaveSelect() {
    CommonMenuMes2.frameOn = false;
    CommonMenuMes2.showZero = false;
    CommonMenuMes2.signOn = true;
    CommonMenuMes2.anchor = -1;
    CommonMenuMes2.lineHighlight = false;
    // InitMenuSave didn't switch the pad on for saving, so it isn't switched here either.
    if (SaveMenu.SavesGames()) return;
    if (!SaveMenu.Loads()) return MenuPadOff();
    TitlePadOn();
    if (SaveMenu.loaded) CSnd.SetStereoMode(SaveData->GetConfigData()[kMonoSound] == 0);
}

static void EnterTextures() {
    const CMenuPack& pack = SaveMenu.pack;
    EnterMenuTextures(SaveMenu.textureBlock, {pack.File("saveimg.img")});
    SaveMenu.board = TexManager.GetTexture("save", -1);
    SaveMenu.glyphs = NameGlyphs::Find();
    InitMenuMesSet(kMesMainMenu, pack.File("allmenu.mes"));
    CommonMenuMes2.frameOn = true;
    CommonMenuMes2.showZero = true;
    CommonMenuMes2.signOn = false;
    CommonMenuMes2.lineHighlight = true;
    ConstBytes icons[std::size(kSaveIcons)];
    for (size_t i = 0; i < std::size(icons); i++) icons[i] = pack.File(kSaveIcons[i]);
    McAccess.SetBuff();
    McAccess.SetIconData(icons);
}

// --- The states. They run while no job does.

// A card that can be used is in the slot, as far as the last search knows.
static bool AcceptCard() {
    const MC_CARD_INFO& card = McAccess.Card();
    // The type is tested before the result, so a slot that fails both is reported as having no
    // card. When this method returns false the alert is already set, and callers just return.
    if (!McAccess.McCheckMCPs2(card)) {
        Alert(kMesNoCard);
    } else if (card.lastResult < 0) {
        Alert(kMesCardFailed);
    } else {
        return true;
    }
    return false;
}

// On the second controller, and with a button held: it takes all games away.
static void FormatForDevelopment() {
    // Circle has to be held while another button is pressed: triangle formats, cross or R1
    // unformats.
    if (!GamePad.On2(kPadCircle) || !GamePad.Down2(kPadCross | kPadR1 | kPadTriangle)) return;
    ComMenuSePlay(kSoundDecide);
    McAccess.port = SaveMenu.cursor;
    Work(GamePad.Down2(kPadTriangle) ? kCardFormat : kCardUnformat, kFormatChanged);
}

static void ChooseCard() {
    const int before = SaveMenu.cursor;
    if (GamePad.Down(kPadUp)) SaveMenu.cursor = 0;
    if (GamePad.Down(kPadDown)) SaveMenu.cursor = 1;
    if (SaveMenu.cursor != before) ComMenuSePlay(kSoundCursor);
    if (Decided() && SaveMenu.ready) {
        // Kept for the rest of the way: BackToCards and the card numbers in messages read the
        // port, while the cursor goes on to count files.
        McAccess.port = SaveMenu.cursor;
        ComMenuSePlay(kSoundDecide);
        Work(kCardSearch, kCheckCardType);
    } else if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        // When saving, ExitSaveSelect waits for the end of the fade; just the frame goes away now.
        if (SaveMenu.SavesGames()) {
            CommonMenuMes2.frameOn = false;
        } else {
            ExitSaveSelect();
        }
        GoTo(kSaveLeaves);
    } else if (DebugMode) {
        FormatForDevelopment();
    }
}

static void AfterDirectory() {
    const MC_CARD_INFO& card = McAccess.Card();
    std::printf("check end !!\n");
    if (!McAccess.McCheckMCPs2(card)) {
        std::printf("not \n");
        return BackToCards();
    }
    // Saving may go on without a directory or a format, because CheckBeforeSaving offers to make
    // them once a file is chosen. Loading and storing the clear flag need both to be there.
    if (!SaveMenu.SavesGames() && (!card.dirExists || !card.formatted)) {
        // Seen later, when the alert is closed and the choice of a card returns.
        if (SaveMenu.mode == kSaveMenuGameCleared && GameClearFlag) SaveMenu.cardChoice = kMesGameComesFirst;
        return Alert(kMesNoGames);
    }
    // Warns before a file is chosen: 399 free clusters without a directory stop here, 400 go on.
    // An unformatted card passes, as formatting is offered later.
    if (SaveMenu.SavesGames() && !card.dirExists && card.formatted && card.free < kClustersOfDirectory) {
        return Alert(kMesNoRoomForDirectory);
    }
    if (SaveMenu.mode == kSaveMenuGameCleared) return GoTo(kSaveCleared);
    if (SaveMenu.Loads()) return Work(kCardLoadConfig, kReadOptions);
    SaveMenu.cursor = SaveData->GetConfigData()[kLastSaveFile];
    Work(kCardListFiles, kChooseFile);
}

// Whether a game was finished is what this card says, not who played before with another one.
static void AfterOptions() {
    GameClearFlag = SaveData->GetConfigData()[kGameClear] != 0;
    // The number was read from the card, so it is forced into range before it serves as an index
    // into the saves.
    SaveMenu.cursor = std::clamp(SaveData->GetConfigData()[kLastSaveFile], 0, kSaveFiles - 1);
    Work(kCardListFiles, kChooseFile);
}

static void ChooseFile() {
    const int before = SaveMenu.cursor;
    if (GamePad.Down(kPadDown)) SaveMenu.cursor = std::min(SaveMenu.cursor + 1, kSaveFiles - 1);
    if (GamePad.Down(kPadUp)) SaveMenu.cursor = std::max(SaveMenu.cursor - 1, 0);
    if (SaveMenu.cursor != before) ComMenuSePlay(kSoundCursor);
    if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        BackToCards();
    } else if (Decided()) {
        if (SaveMenu.SavesGames()) {
            ComMenuSePlay(kSoundDecide);
            // The card may have been changed while the list was open, so it is searched again
            // before anything is decided about it.
            Work(kCardSearch, kSaveCheck);
        } else if (McAccess.saves[SaveMenu.cursor].exists) {
            ComMenuSePlay(kSoundDecide);
            GoTo(kAskLoad);
        } else {
            ComMenuSePlay(kSoundCancel);
        }
    }
}

// Asks in the order in which things depend on each other: format, directory, overwriting. A yes
// starts a job that leads on towards StartSaving; with nothing to ask, one more search leads there
// directly.
static void CheckBeforeSaving() {
    const MC_CARD_INFO& card = McAccess.Card();
    if (!AcceptCard()) return;
    if (card.formatChanged != 0) return Alert(kMesCardFailed);
    if (!card.formatted) return GoTo(kAskFormat);
    if (!card.dirExists) return GoTo(kAskNewDirectory);
    if (McAccess.CheckFileNo(SaveMenu.cursor)) return GoTo(kAskOverwrite);
    Work(kCardSearch, kStartSaving);
}

static void AskOverwrite() {
    if (Decided()) {
        ComMenuSePlay(kSoundDecide);
        Work(kCardSearch, kStartSaving);
    } else if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        GoTo(kChooseFile);
    }
}

// Serves two questions. A yes formats the card or just searches it again, and both go on to
// kNewDirectory with the cursor still on the chosen file.
static void AskForCard(CardJob job) {
    if (SaveMenu.state == kAskFormat && !AcceptCard()) return;
    if (Decided()) {
        ComMenuSePlay(kSoundDecide);
        Work(job, kNewDirectory);
    } else if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        BackToCards();
    }
}

static void MakeDirectory() {
    const MC_CARD_INFO& card = McAccess.Card();
    if (!AcceptCard()) return;
    if (!card.formatted) return Alert(kMesCardFailed);
    if (card.free < kClustersOfDirectory) return Alert(kMesNoRoomForDirectory);
    Work(kCardMakeDirectory, kStartSaving);
}

static void StartSaving() {
    if (!AcceptCard()) return;
    // An existing file brings its own room, so the limit holds for new ones: with 79 free clusters
    // a new file is refused and an overwrite goes on.
    if (McAccess.Card().free < kClustersOfFile && !McAccess.CheckFileNo(SaveMenu.cursor)) {
        return Alert(kMesNoRoomForFile);
    }
    McAccess.file_no = SaveMenu.cursor;
    // Set before SetBuff and the save job, so that the options already name this file when the
    // saving begins.
    SaveData->GetConfigData()[kLastSaveFile] = SaveMenu.cursor;
    McAccess.SetBuff();
    Work(kCardSave, kSaved);
}

static void AskLoad() {
    if (Decided()) {
        ComMenuSePlay(kSoundDecide);
        McAccess.file_no = SaveMenu.cursor;
        Work(kCardSearch, kStartLoading);
    } else if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        GoTo(kChooseFile);
    }
}

static void StartLoading() {
    if (!AcceptCard()) return;
    McAccess.file_no = SaveMenu.cursor;
    // After a successful load JobHasEnded replaces this next state by kSaveLeaves.
    Work(kCardLoad, kChooseFile);
}

static void AskGameCleared() {
    if (Decided()) {
        ComMenuSePlay(kSoundDecide);
        GoTo(kChooseCard);
    } else if (Cancelled()) {
        ComMenuSePlay(kSoundCancel);
        ExitSaveSelect();
        GoTo(kSaveLeaves);
    }
}

// After a file of another version.
static void GoOnWithList() {
    if (SaveMenu.interrupted >= 0) GoTo(static_cast<SaveMenuState>(SaveMenu.interrupted));
    McAccess.ResumeListing();
    // An error left standing would make JobRuns ask about the same file again as soon as the
    // listing goes on.
    McAccess.errorCode = kCardNoError;
}

static void RunState() {
    switch (SaveMenu.state) {
        case kSaveLeaves:
            // DrawMenuSave counts these frames, so the menu must be drawn to be left. Its alpha,
            // 128 - 4 * frame, reaches 0 at frame 32, one before the limit of 33.
            if (SaveMenu.frame < kSaveFadeFrames) break;
            ExitSaveSelect();
            SaveMenu.result = SaveMenu.loaded ? kSaveMenuLoaded : kSaveMenuLeft;
            break;
        case kChooseCard: ChooseCard(); break;
        case kCheckCardType:
            if (McAccess.McCheckMCPs2(McAccess.Card())) {
                Work(kCardReadDirectory, kCheckCard);
            } else {
                Alert(kMesNoCard);
            }
            break;
        case kCheckCard: AfterDirectory(); break;
        case kReadOptions: AfterOptions(); break;
        case kChooseFile: ChooseFile(); break;
        case kSaveCheck: CheckBeforeSaving(); break;
        case kAskOverwrite: AskOverwrite(); break;
        case kStartSaving: StartSaving(); break;
        case kSaved:
            if (Decided() || Cancelled()) Work(kCardIdle, kChooseFile);
            break;
        case kAskLoad: AskLoad(); break;
        case kStartLoading: StartLoading(); break;
        case kAlert:
            if (!Decided() && !Cancelled()) break;
            ComMenuSePlay(kSoundCancel);
            BackToCards();
            break;
        case kNewDirectory: MakeDirectory(); break;
        case kAskNewDirectory: AskForCard(kCardSearch); break;
        case kAskFormat: AskForCard(kCardFormat); break;
        case kFormatChanged: BackToCards(); break;
        case kOtherVersion:
            // The state stays the same during the deletion; JobHasEnded then takes up the list
            // again.
            if (Decided()) McAccess.SetFuncNo(kCardDelete);
            if (Cancelled()) GoOnWithList();
            break;
        case kAskGameCleared: AskGameCleared(); break;
        case kSaveCleared:
            McAccess.SetBuff();
            Work(kCardSaveConfig, kClearedSaved);
            break;
        case kClearedSaved:
            // Has to be set before GetSaveMenuMsgNo runs in the same call, since that picks the
            // longer message by it. It also remains as the text for the next choice of a card.
            if (GameClearFlag) SaveMenu.cardChoice = kMesGameComesNext;
            if (Decided()) Work(kCardIdle, kChooseCard);
            break;
    }
}

// --- Jobs

static void JobRuns(int job, int result) {
    if (result < 0) {
        switch (job) {
            case kCardFormat: return Alert(kMesFormattingFailed);
            case kCardSave:
            case kCardSaveConfig:
            case kCardMakeDirectory: return Alert(kMesSavingFailed);
            case kCardLoad: return Alert(kMesLoadingFailed);
            default: return Alert(kMesCardFailed);
        }
    }
    if (job != kCardListFiles) return;
    if (McAccess.errorCode == kCardFull) return Alert(kMesCardFull);
    if (McAccess.errorCode == kCardOtherVersion) {
        // Kept before Work overwrites it: the listing may belong to kChooseFile or, after a save,
        // to kSaved.
        SaveMenu.interrupted = SaveMenu.state;
        Work(kCardIdle, kOtherVersion);
    }
}

static void JobHasEnded(int job) {
    switch (job) {
        case kCardReadDirectory:
        case kCardListFiles: McAccess.errorCode = kCardNoError; break;
        case kCardSave:
            ComMenuSePlay(kSoundSaved);
            SaveMenu.saved = true;
            McAccess.errorCode = kCardNoError;
            // Reads the list anew so that it contains the game just saved. The state is already
            // kSaved, and its buttons count once this job is idle.
            McAccess.SetFuncNo(kCardListFiles);
            break;
        case kCardDelete:
            if (McAccess.errorCode == kCardOtherVersion) GoOnWithList();
            break;
        case kCardLoad:
            if (!SaveMenu.Loads()) break;
            if (SaveData->GetConfigData()[kGameClear] != 0) GameClearFlag = 1;  // also without the card's options
            SaveMenu.loaded = true;
            McAccess.DmySync();
            GoTo(kSaveLeaves);
            break;
        default: break;
    }
}

// --- Messages

static int GetSaveMenuMsgNo() {
    const int job = McAccess.GetFuncNo();
    if (job != kCardIdle && job != kCardSearch) return McAccess.GetMsgNo(250);
    switch (SaveMenu.state) {
        case kChooseCard: return SaveMenu.cardChoice;
        case kCheckCard: return kMesReading;
        case kAskOverwrite: return IsTrialGame() ? kMesAskOverwriteByTrial : kMesAskOverwrite;
        case kSaved: return kMesSaved;
        case kClearedSaved: return SaveMenu.cardChoice == kMesGameComesNext ? kMesClearedSaved : kMesSaved;
        case kAskLoad: return kMesAskLoad;
        case kAlert: return SaveMenu.alert;
        case kAskNewDirectory: return kMesAskNewDirectory;
        case kAskFormat: return kMesAskFormat;
        case kOtherVersion: return kMesOtherVersion;
        case kAskGameCleared: return kMesAskGameCleared;
        default: return job == kCardSearch ? kMesReading : 0;
    }
}

// Players count from 1: port 0 is shown as 1, and a cursor on file 2 as 3.
static int ValueOfMessage(int message) {
    switch (message) {
        case kMesNoCard:
        case kMesNoRoomForFile:
        case kMesCardFailed:
        case kMesAskFormat:
        case kMesNoRoomForDirectory:
        case kMesAskNewDirectory: return McAccess.port + 1;
        case kMesOtherVersion: return McAccess.errorFile + 1;
        default: return SaveMenu.cursor + 1;
    }
}

int MenuSaveKey() {
    if (!SaveMenu.ready) {
        if (!SaveMenu.pack.Arrived()) return kSaveMenuStays;
        EnterTextures();
        SaveMenu.ready = true;
    }
    const int job = McAccess.GetFuncNo();
    const int result = McAccess.Step();
    if (job != kCardIdle) {
        McAccess.GetFuncNo() == job ? JobRuns(job, result) : JobHasEnded(job);
    }
    // The job is asked for again, because the handlers above may have stopped it or started
    // another. A job that has just ended thus lets its next state run in the same call.
    if (McAccess.GetFuncNo() == kCardIdle) {
        RunState();
        if (DebugMode && GamePad.Down2(kPadL3)) {
            ComMenuSePlay(kSoundDecide);
            McAccess.SetFuncNo(kCardConvert);
        }
    }

    const int message = GetSaveMenuMsgNo();
    // The number is fixed when a message opens; moving the cursor under the same message doesn't
    // change it.
    if (message != CommonMenuMes2.openMessage) {
        CommonMenuMes2.value = ValueOfMessage(message);
        std::printf("msgno = %d\n", message);
        CommonMenuMes2.MakeMesWin(message);
    }
    return SaveMenu.result;
}
