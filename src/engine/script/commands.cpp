/*
 * Keeps the commands, value sources and conditions of scripts in three tables, keyed by the name
 * that starts each usage. Modules fill them through the add functions, which share insert(). To
 * play a line, run() splits it, looks up its first word with need() and passes all the words to
 * the function found there.
 */
#include "engine/script/commands.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/script/script_commands.h"

namespace engine {

namespace {

template <class Table, class Function>
void insert(Table& table, const std::string& usage, const std::string& description, Function function) {
    // "toast TEXT" is stored as "toast" and "stored:KEY" as "stored". A usage without a space or
    // colon is the name itself.
    const std::string name = usage.substr(0, usage.find_first_of(" :"));
    if (!table.insert({name, {usage, description, std::move(function)}}).second)
        throw std::logic_error("'" + name + "' is registered twice for scripts");
}

template <class Table>
const auto& need(const Table& table, const std::string& name, const std::string& kind) {
    if (auto found = table.find(name); found != table.end()) return found->second;
    std::vector<std::string> known;
    for (const auto& entry : table) known.push_back(entry.first);
    throw ScriptError("unknown " + kind + " '" + name + "'" + suggestion(name, known));
}

template <class Table>
std::string describe(const std::string& heading, const Table& table) {
    std::string text = heading + "\n";
    for (const auto& [name, entry] : table) text += "  " + entry.usage + "\n      " + entry.description + "\n";
    return text;
}

}  // namespace

ScriptCommands::ScriptCommands() {
    addEngineCommands(*this);
    addRunnerCommands(*this);
}

void ScriptCommands::add(const std::string& usage, const std::string& description, Command command) {
    insert(commands_, usage, description, std::move(command));
}

void ScriptCommands::addValue(const std::string& usage, const std::string& description, ValueSource source) {
    insert(values_, usage, description, std::move(source));
}

void ScriptCommands::addCondition(const std::string& usage, const std::string& description, Condition condition) {
    insert(conditions_, usage, description, std::move(condition));
}

void ScriptCommands::run(std::string_view line) const {
    const Arguments arguments(line);
    // A blank line or one with only a comment has no words and counts as done.
    if (arguments.all.empty()) return;
    const auto& command = need(commands_, arguments.all[0], "command");
    // The usage is split like the line, so both counts include the command: "size WIDTH HEIGHT"
    // has 3 words, and a line with 4 is refused. Too few words pass here; the command notices them
    // when it calls at().
    if (command.usage.find("...") == std::string::npos && arguments.all.size() > Arguments(command.usage).all.size())
        throw ScriptError("too many arguments; usage: " + command.usage);
    command.function(arguments);
}

Data ScriptCommands::value(const std::string& prefix, const std::string& name) const {
    return need(values_, prefix, "kind of value").function(name);
}

const ScriptCommands::Condition* ScriptCommands::condition(const std::string& name) const {
    const auto found = conditions_.find(name);
    // The pointer leads into a map node, which stays in place when more conditions are added, so a
    // parsed condition can keep it.
    return found == conditions_.end() ? nullptr : &found->second.function;
}

std::string ScriptCommands::help() const {
    return describe("Commands", commands_) + describe("Values", values_) + describe("Conditions", conditions_);
}

}  // namespace engine
