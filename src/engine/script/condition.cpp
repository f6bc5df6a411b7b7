/*
 * Turns the words after the first one of a line into a test that can be called repeatedly.
 * parseCondition() chooses the form: `no`, then a condition added by a module, then a comparison,
 * and otherwise a plain object name. Names are looked up when the test is called, not when it is
 * parsed, so each call sees the game as it is then.
 */
#include "engine/script/condition.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/scene/game.h"
#include "engine/script/lookup.h"
#include "engine/view/hidden.h"

namespace engine {

namespace {

constexpr std::array<std::string_view, 7> Operators{"=", "!=", "<", ">", "<=", ">=", "contains"};

bool compare(const std::string& text, const std::string& op, const std::string& wanted) {
    if (op == "contains") return text.find(wanted) != std::string::npos;
    const auto a = numberIn<double>(text), b = numberIn<double>(wanted);
    // When both sides are numbers, a difference below 1e-4 counts as equal, so 0.33333 equals
    // 0.33334. Otherwise the texts must be identical. The last `==` turns the answer round for
    // "!=".
    if (op == "=" || op == "!=") return (a && b ? std::abs(*a - *b) < 1e-4 : text == wanted) == (op == "=");
    if (!a || !b) throw ScriptError(op + " compares numbers, not '" + text + "' and '" + wanted + "'");
    return op == "<" ? *a < *b : op == ">" ? *a > *b : op == "<=" ? *a <= *b : *a >= *b;
}

bool matchesOtherwise(const std::string& name, const std::string& text, const std::string& op,
                      const std::string& wanted) {
    const auto& textMatches = state<ScriptCommands>().textMatches;
    return textMatches && name.ends_with(".text") && (op == "=" || op == "contains") && textMatches(text, wanted);
}

std::string describe(const Object& object) {
    return "'" + object.path() + "' is " + (isShown(object) ? "shown" : "switched off or hidden");
}

ConditionResult isAbsent(const std::string& name) {
    // A colon marks a value such as stored:Lives, which is absent when it is null.
    if (name.find(':') != std::string::npos) {
        const Data value = scriptValue(name);
        return {value.isNull(), name + " is " + scriptText(value)};
    }
    const Object* object = scriptObjectIfPresent(name);
    if (!object) return {true, {}};
    // An object that exists but is not shown also counts as absent.
    return {!isShown(*object), describe(*object)};
}

/// Treats a lookup error as "not met", so that `until` can wait for something that does not exist yet.
std::function<ConditionResult()> unmetOnError(std::function<ConditionResult()> test) {
    return [test = std::move(test)]() -> ConditionResult {
        try {
            return test();
        } catch (const ScriptError& error) {
            return {false, error.what()};
        }
    };
}

}  // namespace

ParsedCondition parseCondition(const Arguments& arguments) {
    const std::string& first = arguments.at(1, "a condition");
    // The condition ends at index 3, because the command, `no` and the name take up 0 to 2.
    if (first == "no") return {[name = arguments.at(2, "an object")] { return isAbsent(name); }, 3};
    // Added conditions come before object names, so a first word that is both is read as the
    // condition. Their errors are not wrapped in unmetOnError() and reach the caller.
    if (const auto* added = state<ScriptCommands>().condition(first))
        return {[added, argument = arguments.at(2, "what to test")] { return (*added)(argument); }, 3};

    // Without a third word, `op` is empty, matches no operator and leaves the line to the plain
    // object form.
    if (const std::string op = arguments.text(2, ""); std::ranges::count(Operators, op)) {
        const auto comparison = [first, op, wanted = arguments.at(3, "a value")]() -> ConditionResult {
            const std::string text = scriptText(scriptValue(first));
            return {compare(text, op, wanted) || matchesOtherwise(first, text, op, wanted), first + " is " + text};
        };
        return {unmetOnError(comparison), 4};
    }
    const auto isThere = [first]() -> ConditionResult {
        const Object& object = scriptObject(first);
        return {isShown(object), describe(object)};
    };
    return {unmetOnError(isThere), 2};
}

}  // namespace engine
