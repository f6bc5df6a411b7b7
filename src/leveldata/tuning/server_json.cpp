/*
 * Turns the text of a spreadsheet export into Data in up to two attempts. Each attempt first makes
 * raw tabs and line breaks inside strings legal, then parses, then replaces the tabs in the parsed
 * keys and texts. Only the second attempt unescapes the whole text beforehand.
 */
#include "leveldata/tuning/server_json.h"

#include <string_view>

namespace vantorel {
namespace {

/// Resolves one level of backslash escapes. Code points beyond ASCII are left to the JSON parser.
std::string unescaped(std::string_view text) {
    // The two strings pair up by position: t with tab, n with line feed, r with carriage return.
    constexpr std::string_view Letters = "tnr", Controls = "\t\n\r";
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        // A lone backslash at the end has nothing to escape and is kept.
        if (text[i] != '\\' || i + 1 == text.size()) {
            result += text[i];
        } else if (const char escaped = text[++i]; escaped != 'u') {
            const size_t letter = Letters.find(escaped);
            result += letter == std::string_view::npos ? escaped : Controls[letter];
        } else if (const auto code = numberIn<unsigned>(text.substr(i + 1, 4), 16); code && *code < 0x80) {
            result += char(*code);
            i += 4;
        } else {
            result += "\\u";
        }
    }
    return result;
}

/// Escapes the tabs and line breaks inside strings, where JSON forbids them. CR LF becomes a line feed.
std::string withValidStrings(std::string_view text) {
    std::string result;
    bool inString = false, afterBackslash = false;
    for (size_t i = 0; i < text.size(); i++) {
        // Skips just the CR; the LF is handled in the next round.
        if (text.substr(i, 2) == "\r\n") continue;
        const char c = text[i];
        if (inString && (c == '\t' || c == '\n' || c == '\r'))
            result += c == '\t' ? "\\t" : c == '\n' ? "\\n" : "\\r";
        else
            result += c;
        if (c == '"' && !afterBackslash) inString = !inString;
        // A backslash that is itself escaped doesn't escape what follows. In \\" the quote
        // therefore ends the string, while in \" it doesn't.
        afterBackslash = c == '\\' && !afterBackslash;
    }
    return result;
}

std::string withoutTabs(const std::string& text, const std::string& forTab) {
    std::string result;
    for (const char c : text) result += c == '\t' ? std::string_view(forTab) : std::string_view(&c, 1);
    return result;
}

Data withoutTabs(const Data& data, const std::string& forTab) {
    if (data.isText()) return withoutTabs(data.text(), forTab);
    if (data.isList()) {
        Data::List list;
        for (const Data& element : data.list()) list.push_back(withoutTabs(element, forTab));
        return list;
    }
    if (!data.isMap()) return data;
    Data::Map map;
    // Keys that differ only in their tabs can become equal, and then the later one in the map's
    // order wins.
    for (const auto& [key, value] : data.map()) map[withoutTabs(key, forTab)] = withoutTabs(value, forTab);
    return map;
}

}  // namespace

Data parseServerJson(const std::string& text, const std::string& forTab) {
    try {
        return withoutTabs(Data::fromJson(withValidStrings(text)), forTab);
    } catch (const DataError&) {
        // Unescaping comes second because it would break a valid file: "say \"hi\"" would lose its
        // backslashes and end at the inner quote. An error of this attempt reaches the caller.
        return withoutTabs(Data::fromJson(withValidStrings(unescaped(text))), forTab);
    }
}

}  // namespace vantorel
