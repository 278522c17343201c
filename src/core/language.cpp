/*
 * Turns a language number into a file name ending or a folder. KnownLanguage() keeps the index
 * within both tables: 9 or -1 becomes language 0.
 */
#include "core/language.h"

constinit int LanguageCode = kAmericanEnglish;

static int KnownLanguage(int language) { return language > 0 && language < kLanguages ? language : kJapanese; }

const char* GetLanguageName() {
    // In the order of the enum Language, as are the folders below.
    static constexpr const char* kSuffixes[kLanguages] = {"", "_1", "_2", "_3", "_4", "_5", "_6"};
    return kSuffixes[KnownLanguage(LanguageCode)];
}

const char* GetNowSelectLanguage(int language) {
    static constexpr const char* kFolders[kLanguages] = {"a_jpn/", "a_usa/", "a_eng/", "a_fre/",
                                                         "a_ger/", "a_ita/", "a_spa/"};
    return kFolders[KnownLanguage(language)];
}
