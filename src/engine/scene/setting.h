// Settings are switches for developers and tests, not the player's options. Declare one beside its feature:
//
//     const Setting<float> SpinnerTimeout("ui.spinnerTimeout", 5, "Seconds until the spinner gives up.");
//
//     timer = SpinnerTimeout.get();
//
// Use `inline const` in a header. An override comes from `--set`, a script's `setting`, or set() in a test. It lasts
// until the Game ends and is never saved.
#pragma once
#include <stdexcept>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace engine {

/// An unknown name or an invalid value.
struct SettingError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A setting of any type, for code that knows it only by name. Main thread only.
class AnySetting {
public:
    using Value = std::variant<bool, int, float, std::string>;

    AnySetting(const AnySetting&) = delete;
    ~AnySetting();

    /// Returns all settings, sorted by name. Throws std::logic_error when a name is declared twice.
    static std::vector<const AnySetting*> all();
    /// Throws SettingError with the nearest name when there is no such setting.
    static const AnySetting& named(const std::string& name);

    const std::string& name() const { return name_; }
    std::string text() const;  // the current value, in the form that setText() accepts
    void setText(const std::string& text) const { setValue(parse(text)); }
    Value parse(const std::string& text) const;  // throws SettingError when the text doesn't fit the type
    bool isOverridden() const;
    std::string describe() const;  // name, value, type and description, for lists

protected:
    AnySetting(std::string name, Value defaultValue, std::string description);
    const Value& value() const;  // the default when no game is running
    void setValue(Value) const;

private:
    std::string name_, description_;
    Value default_;
};

template <class T>
class Setting : public AnySetting {
    static_assert(std::is_constructible_v<Value, std::in_place_type_t<T>>, "use bool, int, float or std::string");

public:
    Setting(std::string name, T defaultValue, std::string description)
        : AnySetting(std::move(name), std::move(defaultValue), std::move(description)) {}

    T get() const { return std::get<T>(value()); }
    void set(T value) const { setValue(std::move(value)); }
};

/// Overrides settings of the running game from texts of the form "name=value". Throws SettingError.
void applySettings(const std::vector<std::string>& assignments);
/// Throws as applySettings() would, but changes nothing and needs no game.
void checkSetting(const std::string& assignment);
/// Returns the running game's overrides in the form that applySettings() accepts.
std::vector<std::string> overriddenSettings();
/// Lists all settings with their current values.
std::string describeSettings();

}  // namespace engine
