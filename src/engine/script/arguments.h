// Splits a line of a script into a command and its arguments.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Ends the script. The runner prints the message below the line that failed.
struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Index 0 is the command. A "text in quotes" is one argument, and # starts a comment.
/// `meaning` names the argument in the ScriptError that is thrown when it is missing or invalid.
class Arguments {
public:
    explicit Arguments(std::string_view line);

    const std::string& at(size_t index, const char* meaning) const;
    std::string text(size_t index, const std::string& otherwise) const {
        return index < all.size() ? all[index] : otherwise;
    }
    double number(size_t index, const char* meaning) const;
    double number(size_t index, const char* meaning, double otherwise) const {
        return index < all.size() ? number(index, meaning) : otherwise;
    }
    /// Returns true for the word `yes` and false for the word `no`. Throws for any other word.
    bool either(size_t index, const std::string& yes, const std::string& no) const;
    /// Throws when the line has more than `count` words, including the command.
    void allowAtMost(size_t count) const;

    std::vector<std::string> all;
};

}  // namespace engine
