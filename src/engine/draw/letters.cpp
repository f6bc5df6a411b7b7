/*
 * Converts between UTF-8 and code points with ICU, where lettersOf() takes one letter after the
 * other through nextLetter().
 */
#include "engine/draw/letters.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace engine {

std::u32string lettersOf(std::string_view text) {
    std::u32string letters;
    while (!text.empty()) letters += nextLetter(text);
    return letters;
}

char32_t nextLetter(std::string_view& text) {
    size_t length = 0;
    UChar32 letter = 0;
    // Advances by at least one byte even if the input is invalid, so that the loop in lettersOf()
    // ends. The text must not be empty.
    U8_NEXT_OR_FFFD(text.data(), length, text.size(), letter);
    text.remove_prefix(length);
    return char32_t(letter);
}

std::string toUtf8(std::u32string_view letters) {
    std::string text;
    for (const char32_t letter : letters) {
        char bytes[U8_MAX_LENGTH];
        size_t length = 0;
        U8_APPEND_UNSAFE(bytes, length, letter);
        text.append(bytes, length);
    }
    return text;
}

char32_t upperCase(char32_t letter) { return char32_t(u_toupper(UChar32(letter))); }
char32_t lowerCase(char32_t letter) { return char32_t(u_tolower(UChar32(letter))); }

}  // namespace engine
