#include "engine/draw/markup.h"

#include <string_view>

#include "engine/data/describe.h"
#include "engine/draw/font_library.h"

namespace engine {
namespace {

/// Decodes and removes the first character of `text`. An invalid sequence consumes one byte.
char32_t nextLetter(std::string_view& text) {
    auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
    int first = byte(0), length = first < 0x80       ? 1
                                  : first >> 5 == 6  ? 2
                                  : first >> 4 == 14 ? 3
                                  : first >> 3 == 30 ? 4
                                                     : 0;
    char32_t letter = length == 1 ? first : first & (0x7F >> length);
    bool valid = length > 0;
    for (int i = 1; i < length; i++) {
        valid = valid && byte(i) >> 6 == 2;
        letter = letter << 6 | (byte(i) & 63);
    }
    constexpr char32_t shortest[] = {0, 0, 0x80, 0x800, 0x10000};
    valid = valid && letter >= shortest[length] && letter <= 0x10FFFF && (letter < 0xD800 || letter > 0xDFFF);
    text.remove_prefix(valid ? length : 1);
    return valid ? letter : 0xFFFD;
}

/// The tags that are open at a position in the text: one stack for each kind.
struct Open {
    std::vector<Colour> colours;
    std::vector<float> sizes;
    std::vector<std::string> links;

    /// Returns whether `tag` (without its brackets) is a known tag.
    bool read(std::string_view tag) {
        auto close = [](auto& pile) {
            if (!pile.empty()) pile.pop_back();
            return true;
        };
        if (tag == "b" || tag == "/b") return true;
        if (tag == "/color") return close(colours);
        if (tag == "/size") return close(sizes);
        if (tag == "/link") return close(links);

        size_t equals = tag.find('=');
        if (equals == tag.npos) return false;
        std::string_view name = tag.substr(0, equals), value = tag.substr(equals + 1);
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        if (name == "color") {
            auto colour = colourIn(value);
            if (colour) colours.push_back(*colour);
            return colour.has_value();
        }
        if (name == "size") {
            int size = numberIn<int>(value).value_or(0);
            if (size < 1 || size > 1000) return false;
            sizes.push_back(float(size));
            return true;
        }
        if (name == "link") {
            links.emplace_back(value);
            return true;
        }
        return false;
    }
    Markup::Span span() const {
        Markup::Span span;
        if (!colours.empty()) span.colour = colours.back(), span.coloured = true;
        if (!sizes.empty()) span.size = sizes.back();
        if (!links.empty()) span.link = links.back();
        return span;
    }
};

}  // namespace

void Markup::read(const std::string& text, bool parseTags) {
    constexpr size_t longestTag = 100;
    constexpr size_t mostLetters = 2000;  // four times as long as a message that a player can type
    constexpr int mostMarks = 30;         // on one letter, as in Unicode's Stream-Safe Text Format
    constexpr std::string_view sprite = "sprite=";
    letters.clear(), span.clear();
    spans.assign(1, {});
    Open open;
    std::string_view rest = text;
    int marks = 0;
    auto add = [&](char32_t letter) {
        marks = isMark(letter) ? marks + 1 : 0;
        if (marks <= mostMarks) letters += letter, span.push_back(int(spans.size()) - 1);
    };
    while (!rest.empty() && letters.size() < mostLetters) {
        if (parseTags && rest[0] == '<') {
            size_t end = rest.substr(0, longestTag).find('>');
            std::string_view tag = end == rest.npos ? "" : rest.substr(1, end - 1);
            bool picture = tag.starts_with(sprite) && tag.size() > sprite.size();
            if (picture || open.read(tag)) {
                spans.push_back(open.span());
                if (picture) {
                    spans.back().sprite = tag.substr(sprite.size());
                    add(SpriteLetter);
                    spans.push_back(open.span());
                }
                rest.remove_prefix(end + 1);
                continue;
            }
        }
        add(nextLetter(rest));
    }
}

std::string escapeMarkup(std::string_view text) {
    std::string escaped;
    for (char byte : text) {
        escaped += byte;
        if (byte == '<') escaped += "\u2060";
    }
    return escaped;
}

std::string toUtf8(std::u32string_view letters) {
    std::string text;
    for (char32_t c : letters) {
        if (c < 0x80) {
            text += char(c);
            continue;
        }
        int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        text += char((0xFF00 >> (more + 1) & 0xFF) | c >> 6 * more);
        while (more--) text += char(0x80 | (c >> 6 * more & 63));
    }
    return text;
}

}  // namespace engine
