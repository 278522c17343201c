// The letters and pictures of messages, as people write them. Their codes: script/formats.h.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// All letters, from MessageFile::kFirstLetter on.
std::u32string_view MessageLetters();

// The codes' pictures by name, from MessageFile::kGaiji on.
std::span<const std::string_view> MessagePictures();

// 0: there is no such letter.
uint16_t LetterCode(char32_t character);

// Takes the next character off a UTF-8 text; damaged ones are U+FFFD.
char32_t TakeCharacter(std::string_view& text);
