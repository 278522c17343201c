// What the game does with memory cards.
//
// One job at a time, chosen with SetFuncNo(), runs a step a frame: Step() gives it one command of the card or asks
// whether the last one has finished, so that the screen goes on meanwhile. A job that has ended well leaves kCardIdle
// behind; one that failed stays where it is until another is chosen, and the error says why.

#pragma once

#include <string>

#include "platform/memory_card.h"
#include "save/save_file.h"

enum CardJob {
    kCardSearch = 0,  // which card is there
    kCardIdle = 1,
    kCardReadDirectory = 2,
    kCardMakeDirectory = 3,
    kCardListFiles = 4,
    kCardSave = 5,
    kCardLoad = 6,
    kCardDelete = 7,
    kCardFormat = 9,
    kCardUnformat = 10,  // for development
    kCardLoadConfig = 13,
    kCardSaveConfig = 14,
    kCardConvert = 15,  // for development: takes the games over from the directory of an older edition
};

enum CardError {
    kCardNoError = 0,
    kCardOtherVersion = 1,  // in the list: `errorFile` can only be deleted
    kCardShortFile = 3,
    kCardFull = 4,
    kCardNotFormatted = 6,
    kCardGone = 7,  // or it can't be read or written
};

struct MC_CARD_INFO {
    int type = 0;  // of sceMcGetInfo
    int formatted = 0;
    int free = 0;  // clusters
    bool present = false;
    int formatChanged = 0;   // during the last search: 1 formatted now, -1 not any more
    bool dirExists = false;  // the game's directory is there, complete
    int lastResult = 0;      // of the last question for the card
};

// What the list of files shows of a game.
struct SAVEDATA_INFO {
    bool exists = false;
    int number = 0;  // from 1
    int16_t name[16] = {};
    int playTime = 0;  // vertical blanks
    int partySize = 0;
    int mapNo = 0;
    int questTotal = 0;
};

class CMemoryCardAccess {
public:
    // 0: cards can be used.
    int InitForMC();
    // The game as it is now becomes the file that is going to be saved.
    void SetBuff();
    // The three icons, which must stay where they are.
    void SetIconData(std::span<const ConstBytes, 3> newIcons);

    void SetFuncNo(CardJob job);
    int GetFuncNo() const { return func_no; }
    // 0: the job runs, 1: it has ended or there is none, negative: it has failed.
    int Step();
    // Waits for the end of the running command.
    void DmySync();
    // Goes on with the list behind the file of another version.
    void ResumeListing();

    // The message that belongs to the running job; 0: none.
    int GetMsgNo(int base) const;
    bool McCheckMCPs2(const MC_CARD_INFO& card) const { return card.present && card.type == 2; }
    bool CheckFileNo(int number) const;  // whether the directory has that file
    MC_CARD_INFO& Card() { return cards[port]; }

    int port = 0;
    int file_no = 0;  // to save, load or delete: 0 to 11
    CardError errorCode = kCardNoError;
    int errorFile = 0;
    SAVEDATA_INFO saves[kSaveFiles];

private:
    // A whole file on its way from or to the card.
    struct Transfer {
        int step = 0;
        int file = -1;
        size_t size = 0;
    };
    // 0 while it is on its way, 1 when it is there, negative: failed.
    int ReadFile(const std::string& name, Bytes buffer);
    int WriteFile(const std::string& name, ConstBytes data, int mode);

    int SearchMcType();
    int GetDir();
    int MakeDir();
    int GetAllSaveFileInfo();
    void ListFile(int number, ConstBytes file);
    int KeepClearFlag();
    int SaveToMc();
    int LoadFromMc();
    int DeleteFile();
    int FormatForMc();
    int Unformat();
    int LoadSysConfig();
    int SaveSysConfig();
    int Convert();
    void McError(int result);

    CardJob func_no = kCardIdle;
    int phase = 0;
    Transfer transfer;
    int attempts = 0;
    enum class Conversion { LooksForDirectory, MakesDirectory, Copies } conversion = Conversion::LooksForDirectory;
    bool wasFormatted = false;
    const char* dirName = "";  // the options' file bears the same name
    MC_CARD_INFO cards[kMcPorts];
    sceMcTblGetDir directory[15];
    std::byte image[SaveFile::kSize] = {};  // of the game being saved
    std::byte readBuffer[SaveFile::kSize] = {};
    std::byte iconSys[IconSys::kSize] = {};
    ConstBytes icons[3];
    SV_CONFIG_SYS config{}, oldConfig{};
};
extern CMemoryCardAccess McAccess;
