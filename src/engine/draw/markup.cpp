/*
 * Splits a text into letters and notes for each the index of the span with its style.
 * Markup::read() takes out one tag at a time, lets Open change its stacks and starts a new span
 * from their tops; what isn't a known tag stays in the text. escapeMarkup() prepares a text so
 * that read() finds no tags in it.
 */
#include "engine/draw/markup.h"

#include <string_view>

#include "engine/data/describe.h"
#include "engine/draw/font_library.h"
#include "engine/draw/letters.h"

namespace engine {
namespace {

/// The tags that are open at a position in the text: one stack for each kind.
struct Open {
    // The last element of each is in force, so a closing tag brings back the style around it.
    std::vector<Colour> colours;
    std::vector<float> sizes;
    std::vector<std::string> links;

    /// Returns whether `tag` (without its brackets) is a known tag.
    bool read(std::string_view tag) {
        auto close = [](auto& pile) {
            // A closing tag with nothing to close still counts as known: it vanishes from the text
            // without effect.
            if (!pile.empty()) pile.pop_back();
            return true;
        };
        // Accepted so that they don't show up as letters, but they change nothing.
        if (tag == "b" || tag == "/b") return true;
        if (tag == "/color") return close(colours);
        if (tag == "/size") return close(sizes);
        if (tag == "/link") return close(links);

        size_t equals = tag.find('=');
        if (equals == tag.npos) return false;
        std::string_view name = tag.substr(0, equals), value = tag.substr(equals + 1);
        // With a single quotation mark, front and back would be the same one, hence the check of
        // the size.
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        if (name == "color") {
            auto colour = colourIn(value);
            if (colour) colours.push_back(*colour);
            return colour.has_value();
        }
        if (name == "size") {
            // What isn't a number becomes 0 and is refused below, so the tag stays visible.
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
    // The first span has no style and is there from the start, so that each letter has one to
    // refer to.
    spans.assign(1, {});
    Open open;
    std::string_view rest = text;
    int marks = 0;
    auto add = [&](char32_t letter) {
        marks = isMark(letter) ? marks + 1 : 0;
        // Marks beyond the limit are dropped until the next letter that isn't a mark.
        if (marks <= mostMarks) letters += letter, span.push_back(int(spans.size()) - 1);
    };
    while (!rest.empty() && letters.size() < mostLetters) {
        if (parseTags && rest[0] == '<') {
            size_t end = rest.substr(0, longestTag).find('>');
            // Without a '>' near enough the tag is empty, which read() refuses, so `end` is used
            // below only if it was found.
            std::string_view tag = end == rest.npos ? "" : rest.substr(1, end - 1);
            bool picture = tag.starts_with(sprite) && tag.size() > sprite.size();
            if (picture || open.read(tag)) {
                spans.push_back(open.span());
                if (picture) {
                    spans.back().sprite = tag.substr(sprite.size());
                    // The sprite stands for one letter with a span of its own. The next span has
                    // the same style without it, or the letters that follow would carry the sprite
                    // too.
                    add(SpriteLetter);
                    spans.push_back(open.span());
                }
                rest.remove_prefix(end + 1);
                continue;
            }
        }
        // Of an unknown tag, only the '<' is added here, and the rest follows letter by letter.
        add(nextLetter(rest));
    }
}

std::string escapeMarkup(std::string_view text) {
    std::string escaped;
    for (char byte : text) {
        escaped += byte;
        // The invisible word joiner becomes the first letter of the would-be tag, whose name then
        // matches none.
        if (byte == '<') escaped += "\u2060";
    }
    return escaped;
}

}  // namespace engine
