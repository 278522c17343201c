// The language of texts and pictures.
//
// Files in a language carry its number ("system_1.mes"), those of language 0 have plain names. Menu files lie in a
// folder for each language.

#pragma once

enum Language { kJapanese, kAmericanEnglish, kBritishEnglish, kFrench, kGerman, kItalian, kSpanish, kLanguages };

extern int LanguageCode;  // American English at the start

// What file names in the current language end with, before their extension: "" or "_1".
const char* GetLanguageName();

// The folder of a language's menu files: "a_usa/". Language 0 for numbers that don't exist.
const char* GetNowSelectLanguage(int language);
