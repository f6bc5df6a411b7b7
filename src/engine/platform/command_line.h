// Parses a command line from a table of options, and builds the help text from the same table.
//
//     std::string script;
//     const std::vector<Option> options = {
//         {"--play", "FILE", "Plays a script.", [&](const std::string& value) { return script = value, true; }}};
//     parseOptions(options, {argv + 1, argv + argc});
#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

namespace engine {

struct Option {
    std::string name;       // with its dashes
    std::string valueName;  // as the help shows it; empty when the option takes no value
    std::string help;       // empty hides the option from the help
    /// Called each time the option is given. Returns false when the value is invalid.
    std::function<bool(const std::string& value)> apply;
};

struct UsageError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Accepts `--name value` and `--name=value`. Throws UsageError for an unknown option or a missing or invalid value.
void parseOptions(const std::vector<Option>&, const std::vector<std::string>& arguments);

/// Returns one line for each option that has a help text.
std::string describeOptions(const std::vector<Option>&);

}  // namespace engine
