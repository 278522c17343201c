/*
 * Turns typed characters into the game's letter codes and holds the tables behind them.
 * TakeCharacter() decodes UTF-8 one character at a time, and LetterCode() finds the result in
 * kLetters. A code is the first letter's code plus the place in the table, so an entry inserted in
 * the middle renumbers all that follow.
 */
#include "disc/message_letters.h"

#include <algorithm>

#include "script/gaiji.h"

static constexpr std::u32string_view kLetters =
    U"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"
    U"'\".,?!/+-:;()&*%=#«»ÚÀ“”…~"
    U"0123456789"
    U"¡¿œÄÇÑÉÖÜßàáâäçèéêëìíîïñòóôöùúûüÁÍÈÓ";
static_assert(kLetters.size() == kGaijiLetters);

static constexpr std::string_view kPictures[] = {
    "ornament", "start", "select", "cross", "circle", "square", "triangle", "l1",    "r1",   "l2",   "r2",
    "up",       "down",  "left",   "right", "pad",    "stick",  "note",     "heart", "star", "coin",
};

std::u32string_view MessageLetters() { return kLetters; }
std::span<const std::string_view> MessagePictures() { return kPictures; }

uint16_t LetterCode(char32_t character) {
    // What editors make of quotes and dashes.
    static constexpr struct {
        char32_t written, meant;
    } kOthers[] = {{U'’', U'\''}, {U'‘', U'\''}, {U'„', U'“'}, {U'–', U'-'}, {U'—', U'-'}};
    for (const auto& other : kOthers) {
        if (character == other.written) character = other.meant;
    }
    // Not in kLetters, where the search would give 0.
    if (character == U' ') return MessageFile::kSpace;
    const size_t place = kLetters.find(character);
    return place == kLetters.npos ? 0 : static_cast<uint16_t>(MessageFile::kFirstLetter + place);
}

// The text must not be empty.
char32_t TakeCharacter(std::string_view& text) {
    constexpr char32_t kDamaged = 0xFFFD;
    const auto first = static_cast<uint8_t>(text.front());
    // Bytes from 0x80 to 0xBF only continue a character, so they give 0.
    const size_t length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 0;
    if (length == 0 || length > text.size()) {
        // One byte goes even here, so that a caller's loop ends.
        text.remove_prefix(1);
        return kDamaged;
    }
    // Keeps the bits below the length mark: C3 A4 becomes 3 << 6 | 0x24 = 0xE4, ä.
    char32_t character = length == 1 ? first : first & (0x7Fu >> length);
    for (size_t i = 1; i < length; i++) character = character << 6 | (static_cast<uint8_t>(text[i]) & 0x3F);
    text.remove_prefix(length);
    return character;
}
