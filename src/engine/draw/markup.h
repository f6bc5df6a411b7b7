// Text with tags, taken apart into letters and how each is to look.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/math.h"

namespace engine {

struct Markup {
    /// What the tags say about a stretch of letters.
    struct Span {
        Colour colour;
        bool coloured = false;  // else the style's colour
        float size = 0;         // 0: the style's size
        std::string link, sprite;
    };
    static constexpr char32_t SpriteLetter = 0xFFFC;  // stands where a picture goes

    std::u32string letters;  // invalid UTF-8 becomes U+FFFD
    std::vector<int> span;   // of each letter
    std::vector<Span> spans;

    /// Without `parseTags`, angle brackets are letters like all others.
    void read(const std::string& text, bool parseTags);
};

/// Returns a text that looks the same with and without markup: an invisible word joiner follows each '<', so that no
/// tag starts there.
std::string escapeMarkup(std::string_view text);

std::string toUtf8(std::u32string_view);

}  // namespace engine
