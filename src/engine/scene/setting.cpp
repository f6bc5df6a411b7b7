/*
 * Keeps declared settings and their overrides apart. Constructors and destructors maintain one
 * list of settings for the whole process, while overrides live by name in the state of the running
 * game. Reading tries the override first and falls back to the default, so it works without a
 * game. A text such as "name=value" is split, its name looked up and its value parsed by the type
 * of the default before anything is stored.
 */
#include "engine/scene/setting.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <map>
#include <optional>

#include "engine/data/data.h"
#include "engine/scene/game.h"

namespace engine {

namespace {

using Value = AnySetting::Value;

struct Overrides : std::map<std::string, Value> {};

// A local static exists from its first use, so settings in other source files can register in any
// initialization order. It also outlives static settings, whose destructors still erase themselves
// from it.
std::vector<const AnySetting*>& declared() {
    static std::vector<const AnySetting*> settings;
    return settings;
}

// The names follow the order of the alternatives in Value, because index() selects them.
const char* typeName(const Value& value) {
    constexpr std::array Names{"true or false", "a whole number", "a number", "a text"};
    return Names.at(value.index());
}

std::string format(const Value& value) {
    if (const auto* flag = std::get_if<bool>(&value)) return *flag ? "true" : "false";
    if (const auto* whole = std::get_if<int>(&value)) return std::to_string(*whole);
    if (const auto* number = std::get_if<float>(&value)) {
        std::array<char, 32> digits{};  // the shortest text that parses to the same float
        return {digits.data(), std::to_chars(digits.data(), digits.data() + digits.size(), *number).ptr};
    }
    return std::get<std::string>(value);
}

/// Parses the text as the type that `example` has.
std::optional<Value> parseLike(const std::string& text, const Value& example) {
    if (std::holds_alternative<std::string>(example)) return text;
    if (std::holds_alternative<int>(example)) return numberIn<int>(text);
    // Infinity and NaN count as invalid, even where the text parses to them.
    if (std::holds_alternative<float>(example)) {
        if (const auto number = numberIn<float>(text); number && std::isfinite(*number)) return *number;
    } else if (text == "true" || text == "false") {
        return text == "true";
    }
    return std::nullopt;
}

// Cuts at the first '=', so the value may contain more of them: "a=b=c" gives "a" and "b=c".
std::pair<std::string, std::string> split(const std::string& assignment) {
    const size_t equals = assignment.find('=');
    if (equals == std::string::npos) throw SettingError("expected NAME=VALUE, not '" + assignment + "'");
    return {assignment.substr(0, equals), assignment.substr(equals + 1)};
}

}  // namespace

AnySetting::AnySetting(std::string name, Value defaultValue, std::string description)
    : name_(std::move(name)), description_(std::move(description)), default_(std::move(defaultValue)) {
    declared().push_back(this);
}

AnySetting::~AnySetting() { std::erase(declared(), this); }

std::vector<const AnySetting*> AnySetting::all() {
    std::vector<const AnySetting*> settings = declared();
    // Sorting also puts equal names side by side, which adjacent_find needs.
    std::ranges::sort(settings, {}, &AnySetting::name);
    if (auto twice = std::ranges::adjacent_find(settings, {}, &AnySetting::name); twice != settings.end())
        throw std::logic_error("the setting '" + (*twice)->name() + "' is declared twice");
    return settings;
}

const AnySetting& AnySetting::named(const std::string& name) {
    std::vector<std::string> names;
    for (const AnySetting* setting : all()) {
        if (setting->name() == name) return *setting;
        names.push_back(setting->name());
    }
    throw SettingError("unknown setting '" + name + "'" + suggestion(name, names));
}

bool AnySetting::isOverridden() const { return hasGame() && state<Overrides>().contains(name_); }
const Value& AnySetting::value() const { return isOverridden() ? state<Overrides>().at(name_) : default_; }
// Needs a running game, unlike reading. A value equal to the default still counts as an override.
void AnySetting::setValue(Value value) const { state<Overrides>()[name_] = std::move(value); }
std::string AnySetting::text() const { return format(value()); }

// The result holds the same alternative as the default, which Setting::get() relies on.
Value AnySetting::parse(const std::string& text) const {
    const auto parsed = parseLike(text, default_);
    if (!parsed) throw SettingError("the setting '" + name_ + "' needs " + typeName(default_) + ", not '" + text + "'");
    return *parsed;
}

// An override of 8 over a default of 5 reads "ui.spinnerTimeout=8  (a number, default 5)", with
// the description on the next line.
std::string AnySetting::describe() const {
    const std::string original = isOverridden() ? ", default " + format(default_) : "";
    return name_ + "=" + text() + "  (" + typeName(default_) + original + ")\n    " + description_ + "\n";
}

// Works in order: a later assignment to the same name wins, and those before a failing one stay
// applied.
void applySettings(const std::vector<std::string>& assignments) {
    for (const std::string& assignment : assignments) {
        const auto [name, text] = split(assignment);
        AnySetting::named(name).setText(text);
    }
}

void checkSetting(const std::string& assignment) {
    const auto [name, text] = split(assignment);
    AnySetting::named(name).parse(text);
}

std::vector<std::string> overriddenSettings() {
    std::vector<std::string> assignments;
    for (const auto& [name, value] : state<Overrides>()) assignments.push_back(name + "=" + format(value));
    return assignments;
}

std::string describeSettings() {
    std::string text;
    for (const AnySetting* setting : AnySetting::all()) text += setting->describe();
    return text;
}

}  // namespace engine
