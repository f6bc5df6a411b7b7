// What scripts can say. Each module registers its own commands in its script_commands.cpp:
//
//     state<ScriptCommands>().add("toast TEXT", "Shows a toast.", [](const Arguments& arguments) {
//         showToast(arguments.at(1, "a text"));
//     });
#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/data/data.h"
#include "engine/script/arguments.h"

namespace engine {

/// The result of testing a condition once.
struct ConditionResult {
    bool met = false;
    std::string seen;  // what was found, for the error message: "'Quit' is still opening"
};

/// state<ScriptCommands>(). Registering a name twice throws std::logic_error.
/// A `usage` starts with the name; the script command `help` prints it with its description.
class ScriptCommands {
public:
    using Command = std::function<void(const Arguments&)>;
    using ValueSource = std::function<Data(const std::string& name)>;
    using Condition = std::function<ConditionResult(const std::string& argument)>;

    ScriptCommands();  // registers the engine's own commands

    /// A line may have at most as many words as `usage`, unless `usage` contains "...".
    void add(const std::string& usage, const std::string& description, Command);
    /// With the usage "stored:KEY", `expect stored:Lives = 3` calls the source with "Lives".
    /// The source returns null for a value that is absent, which `expect no stored:Lives` tests.
    void addValue(const std::string& usage, const std::string& description, ValueSource);
    /// With the usage "open POPUP", `until open Quit` calls the condition with "Quit" in every frame.
    /// A ScriptError from the condition fails the line at once.
    void addCondition(const std::string& usage, const std::string& description, Condition);

    /// Runs one line. Commands may call this to build on other commands.
    void run(std::string_view line) const;
    Data value(const std::string& prefix, const std::string& name) const;  // throws for an unknown prefix
    const Condition* condition(const std::string& name) const;             // null when there is none
    std::string help() const;

    /// When set, it decides `X.text = ...` and `X.text contains ...` where the plain comparison fails.
    std::function<bool(const std::string& shown, const std::string& expected)> textMatches;

private:
    template <class Function>
    struct Entry {
        std::string usage, description;
        Function function;
    };
    template <class Function>
    using Table = std::map<std::string, Entry<Function>>;

    Table<Command> commands_;
    Table<ValueSource> values_;
    Table<Condition> conditions_;
};

}  // namespace engine
