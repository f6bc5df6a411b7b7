/*
 * Builds the text of a .desktop file by appending to one string, so a section has to be added
 * before its keys. The builder methods return the object, which lets calls chain. Commands pass
 * through two layers of escaping: quote() for the command line, then escapeValue() by way of
 * set().
 */
#include "engine/platform/desktop_entry.h"

#include <string_view>

namespace engine {
namespace {

std::string escapeValue(const std::string& value) {
    std::string escaped;
    for (const char letter : value) {
        if (letter == '\\')
            escaped += "\\\\";
        else if (letter == '\n')
            escaped += "\\n";
        else if (letter == '\t')
            escaped += "\\t";
        else if (letter == '\r')
            escaped += "\\r";
        else
            escaped += letter;
    }
    return escaped;
}

std::string quote(const std::string& argument) {
    std::string quoted;
    for (const char letter : argument) {
        if (letter == '%') quoted += '%';  // a single one begins a field code
        if (std::string_view("\"`$\\").find(letter) != std::string_view::npos) quoted += '\\';
        quoted += letter;
    }
    // An empty argument needs quotes, or it would vanish between two spaces.
    const bool isPlain = !argument.empty() && argument.find_first_of(" \t\n\"'\\><~|&;$*?#()`") == argument.npos;
    return isPlain ? quoted : '"' + quoted + '"';
}

}  // namespace

DesktopEntry& DesktopEntry::section(const std::string& name) {
    text_ += (text_.empty() ? "[" : "\n[") + name + "]\n";
    return *this;
}

DesktopEntry& DesktopEntry::set(const std::string& key, const std::string& value) {
    text_ += key + "=" + escapeValue(value) + "\n";
    return *this;
}

// The argument `a$b` becomes `"a\$b"` here and `"a\\$b"` in the file, because set() doubles the
// backslash.
DesktopEntry& DesktopEntry::setCommand(const std::string& key, const std::vector<std::string>& arguments) {
    std::string line;
    for (const std::string& argument : arguments) line += (line.empty() ? "" : " ") + quote(argument);
    return set(key, line);
}

}  // namespace engine
