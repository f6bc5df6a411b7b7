// Parses a text with tags into characters and their styles.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/math.h"

namespace engine {

struct Markup {
    /// The style that the tags give to a run of characters.
    struct Span {
        Colour colour;
        bool coloured = false;  // false: the style's colour is used
        float size = 0;         // 0: the style's size
        std::string link, sprite;
    };
    static constexpr char32_t SpriteLetter = 0xFFFC;  // the placeholder for an inline picture

    std::u32string letters;  // invalid UTF-8 becomes U+FFFD
    std::vector<int> span;   // for each character, its index in `spans`
    std::vector<Span> spans;

    /// Without `parseTags`, angle brackets are letters like all others. What nobody could read is left out: the rest of
    /// a very long text, and accents piled up on one letter. Both would take seconds to lay out.
    void read(const std::string& text, bool parseTags);
};

/// Returns a text that looks the same with and without markup: an invisible word joiner follows each '<', so that no
/// tag starts there.
std::string escapeMarkup(std::string_view text);

}  // namespace engine
