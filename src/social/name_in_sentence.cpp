#include "social/name_in_sentence.h"

#include <algorithm>
#include <cstdio>
#include <ranges>

#include "engine/assets/media.h"
#include "engine/draw/letters.h"
#include "engine/draw/markup.h"

namespace vantorel {
namespace {

constexpr float Widest = 16;  // times the font's size: 15 of the widest usual letters, and an ellipsis

/// Returns the name, or as much of its beginning as a sentence has room for. Some letters are as wide as ten others.
std::string shortened(const std::string& name) {
    constexpr const char* Ellipsis = "…";
    const std::u32string letters = lettersOf(name);
    const auto beginning = [&](size_t count) { return toUtf8(letters.substr(0, count)) + Ellipsis; };
    const auto fits = [&](size_t count) {
        const TextStyle style;
        return fonts().layout(beginning(count), style, {}).size.x <= Widest * style.size;
    };
    if (fits(letters.size())) return name;
    const auto counts = std::views::iota(size_t(1), letters.size());
    return beginning(size_t(std::ranges::partition_point(counts, fits) - counts.begin()));
}

}  // namespace

MarkupValue nameInSentence(const std::string& name, uint32_t colour) {
    char tag[sizeof "<color=#RRGGBB>"];
    std::snprintf(tag, sizeof tag, "<color=#%06X>", colour & 0xFFFFFF);
    return {tag + escapeMarkup(shortened(name)) + "</color>"};
}

}  // namespace vantorel
