/*
 * Turns stored values of differing types into numbers, truths and one-line texts, and measures or
 * shortens texts. Numbers and truths are read by way of a short text; what can't be read as a
 * number becomes 0, and what doesn't spell "true" becomes false. Texts go through oneLine, which
 * returns plain ASCII as it is and examines other texts letter by letter.
 */
#include "records/documents/document_field.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cctype>
#include <string_view>

#include "engine/base/utf8.h"

namespace vantorel {
namespace {

std::string asAnyText(const Data& value) {
    if (value.isNull()) return "";
    return value.isText() ? value.text() : value.isList() || value.isMap() ? value.toJson() : value.asText();
}

/// Returns the text of a number or a truth. A longer one is neither.
std::string asShortText(const Data& value) {
    constexpr size_t Longest = 100;
    return value.isText() && value.text().size() > Longest ? "" : asAnyText(value);
}

/// `most` is also the limit of negative numbers.
int64_t readNumber(const Data& value, int64_t most) {
    // The limits let the caller narrow the result to an int without overflow: with a limit of
    // 1,000,000, the text "5000000" gives 1,000,000.
    return std::clamp<int64_t>(numberIn<int64_t>(trimmed(asShortText(value))).value_or(0), -most, most);
}

// These line ends lie above the ASCII control characters, so a comparison with the space doesn't
// find them.
bool isLineEnd(char32_t letter) { return letter == U'\u0085' || letter == U'\u2028' || letter == U'\u2029'; }

bool hasVisibleLetter(std::string_view text) {
    constexpr uint32_t Unseen = U_GC_Z_MASK | U_GC_M_MASK | U_GC_CC_MASK | U_GC_CF_MASK;
    // Unicode classes the blank braille pattern and the null notehead as symbols, though they draw
    // nothing.
    const auto isBlankSymbol = [](UChar32 letter) { return letter == 0x2800 || letter == 0x1D159; };
    for (size_t i = 0; i < text.size();) {
        UChar32 letter = 0;
        // Moves i past the letter. Malformed bytes give U+FFFD, a symbol, so a broken text counts
        // as visible.
        U8_NEXT_OR_FFFD(text.data(), i, text.size(), letter);
        // The last test catches letters such as the Hangul filler, whose category alone would make
        // them visible.
        if (!(U_GET_GC_MASK(letter) & Unseen) && !isBlankSymbol(letter) &&
            !u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            return true;
    }
    return false;
}

}  // namespace

void readField(const Data& value, int& field) {
    constexpr int Most = 1'000'000;  // more than anything counts to
    field = int(readNumber(value, Most));
}
void readField(const Data& value, int64_t& field) {
    constexpr int64_t LastDate = 3'155'378'975'999'999'999;  // the last tick of the year 9999
    field = readNumber(value, LastDate);
}
void readField(const Data& value, bool& field) {
    std::string text(trimmed(asShortText(value)));
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    field = text == "true";
}
void readField(const Data& value, std::string& field) { field = oneLine(asAnyText(value)); }

std::string oneLine(const std::string& text) {
    // Bytes of longer UTF-8 letters fail this test whether char is signed or not: they are either
    // negative or above 0x7F.
    const bool isUsual = std::ranges::all_of(text, [](char c) { return c >= ' ' && c < 0x7F; });
    if (isUsual && !isBlank(text)) return text;
    if (!hasVisibleLetter(text)) return "";
    std::string line;
    for (std::string_view rest = text; !rest.empty();) {
        const auto [letter, length] = firstLetter(rest);
        const bool isControl = letter < U' ' || letter == 0x7F || isLineEnd(letter);
        line += isControl ? " " : rest.substr(0, length);
        rest.remove_prefix(length);
    }
    return line;
}

std::string firstLetters(const std::string& text, size_t count) {
    size_t end = 0;
    // The count falls only at bytes that begin a letter, so no letter is split. With "äb" and a
    // count of 1, the loop passes both bytes of "ä" and stops at "b".
    for (; end < text.size(); end++)
        if ((text[end] & 0xC0) != 0x80 && count-- == 0) break;  // a byte that begins a letter
    return text.substr(0, end);
}

int utf16Length(const std::string& text) {
    const auto isFirstByte = [](char c) { return (c & 0xC0) != 0x80; };
    // Such letters lie beyond U+FFFF and need a surrogate pair, so they are counted a second time.
    const auto isFirstOfFour = [](char c) { return (c & 0xF0) == 0xF0; };  // of a letter that takes two units
    return int(std::ranges::count_if(text, isFirstByte) + std::ranges::count_if(text, isFirstOfFour));
}

std::string readShort(const Data& value, size_t letters) {
    // A text is cut first, so that oneLine doesn't scan the rest. Other values must become text
    // before they can be cut.
    return value.isText() ? oneLine(firstLetters(value.text(), letters))
                          : firstLetters(oneLine(asAnyText(value)), letters);
}

size_t lengthInJson(const std::string& text) {
    constexpr size_t Quotes = 2;
    return Data(text).toJson().size() - Quotes;
}

std::string logText(const Data& value) { return value.isBool() ? value.asBool() ? "True" : "False" : asAnyText(value); }

}  // namespace vantorel
