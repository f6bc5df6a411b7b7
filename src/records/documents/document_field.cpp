#include "records/documents/document_field.h"

#include <algorithm>
#include <cctype>
#include <span>
#include <string_view>

namespace vantorel {
namespace {

std::string asAnyText(const Data& value) {
    if (value.isNull()) return "";
    return value.isText() ? value.text() : value.isList() || value.isMap() ? value.toJson() : value.asText();
}

/// `most` is also the limit of negative numbers.
template <class Number>
void readNumber(const Data& value, Number& field, Number most) {
    field = std::clamp(numberIn<Number>(trimmed(asAnyText(value))).value_or(0), -most, most);
}

// In UTF-8. Each ends a line.
constexpr std::string_view LineEnds[] = {"\u0085", "\u2028", "\u2029"};
constexpr std::string_view Invisible[] = {
    "\u00A0", "\u00AD", "\u115F", "\u1160", "\u2007", "\u200B", "\u200C", "\u200D", "\u200E", "\u200F", "\u202A",
    "\u202B", "\u202C", "\u202D", "\u202E", "\u202F", "\u2060", "\u2800", "\u3000", "\u3164", "\uFEFF", "\uFFA0"};

/// Returns the sign with which the text begins, or an empty text.
std::string_view firstOf(std::span<const std::string_view> signs, std::string_view text) {
    const auto found = std::ranges::find_if(signs, [&](std::string_view sign) { return text.starts_with(sign); });
    return found == signs.end() ? "" : *found;
}

}  // namespace

void readField(const Data& value, int& field) {
    constexpr int Most = 1'000'000;  // more than anything counts to
    readNumber(value, field, Most);
}
void readField(const Data& value, int64_t& field) {
    constexpr int64_t LastDate = 3'155'378'975'999'999'999;  // the last tick of the year 9999
    readNumber(value, field, LastDate);
}
void readField(const Data& value, bool& field) {
    std::string text(trimmed(asAnyText(value)));
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    field = text == "true";
}
void readField(const Data& value, std::string& field) { field = oneLine(asAnyText(value)); }

std::string oneLine(const std::string& text) {
    const bool isUsual = std::ranges::all_of(text, [](char c) { return c >= ' ' && c < 0x7F; });
    if (isUsual && !isBlank(text)) return text;
    std::string line;
    bool isSeen = false;
    for (std::string_view rest = text; !rest.empty();) {
        const auto first = static_cast<unsigned char>(rest[0]);
        const bool isAscii = first < 0x80;
        const std::string_view lineEnd = isAscii ? "" : firstOf(LineEnds, rest),
                               invisible = isAscii ? "" : firstOf(Invisible, rest);
        const bool isControl = first < ' ' || first == 0x7F || !lineEnd.empty();
        const size_t length = std::max({size_t(1), lineEnd.size(), invisible.size()});
        line += isControl ? " " : rest.substr(0, length);
        isSeen |= !isControl && first != ' ' && invisible.empty();
        rest.remove_prefix(length);
    }
    return isSeen ? line : "";
}

std::string firstLetters(const std::string& text, size_t count) {
    size_t end = 0;
    for (; end < text.size(); end++)
        if ((text[end] & 0xC0) != 0x80 && count-- == 0) break;  // a byte that begins a letter
    return text.substr(0, end);
}

size_t lengthInJson(const std::string& text) {
    constexpr size_t Quotes = 2;
    return Data(text).toJson().size() - Quotes;
}

std::string logText(const Data& value) { return value.isBool() ? value.asBool() ? "True" : "False" : asAnyText(value); }

}  // namespace vantorel
