// Reads UTF-8 letter by letter.
#pragma once
#include <string_view>
#include <utility>

namespace engine {

/// Returns the letter with which the text begins, and how many bytes it takes. Of a letter above U+FFFF, such as most
/// emoji, each byte counts as an unknown one.
inline std::pair<char32_t, size_t> firstLetter(std::string_view text) {
    constexpr char32_t Unknown = 0xFFFD;
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : char32_t(0); };
    const auto goesOn = [&](size_t i) { return (byte(i) & 0xC0) == 0x80; };
    if (byte(0) < 0x80) return {byte(0), 1};
    if ((byte(0) & 0xE0) == 0xC0 && goesOn(1)) return {(byte(0) & 0x1F) << 6 | (byte(1) & 0x3F), 2};
    if ((byte(0) & 0xF0) == 0xE0 && goesOn(1) && goesOn(2))
        return {(byte(0) & 0x0F) << 12 | (byte(1) & 0x3F) << 6 | (byte(2) & 0x3F), 3};
    return {Unknown, 1};
}

}  // namespace engine
