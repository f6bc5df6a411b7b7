// The letters of a text in UTF-8. Count and cut these, and not its bytes:
//
//     const std::string shortName = toUtf8(lettersOf(name).substr(0, 12));
#pragma once
#include <string>
#include <string_view>

namespace engine {

/// Invalid bytes become U+FFFD.
std::u32string lettersOf(std::string_view text);
/// Removes the first letter from a text and returns it.
char32_t nextLetter(std::string_view& text);
std::string toUtf8(std::u32string_view letters);

char32_t upperCase(char32_t);
char32_t lowerCase(char32_t);

}  // namespace engine
