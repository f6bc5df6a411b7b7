// Translates texts into the player's language. The English text is the key:
//
//     GetLocalizedString("Please Log-In")
//     GetLocalizedString("Level {0} is open", 12)
//
// A text without a translation is shown in English. docs/texts.md explains how to add texts and translations.
#pragma once
#include <concepts>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/data/describe.h"

namespace vantorel {

/// A language that the player can choose.
struct Language {
    int Id = 0;                // its index in StaticMethods::Languages, which the save holds
    std::string Name;          // as its speakers write it
    std::string LanguageCode;  // the name of its table
    RECORD(Language, Id, Name, LanguageCode)
};

/// state<LanguageOverride>(): shows all texts in this language, whatever the player has chosen. The gallery sets it
/// before the game starts.
struct LanguageOverride {
    std::string code;  // empty: no override
};

/// state<LocalizationManager>()
class LocalizationManager {
public:
    LocalizationManager();

    /// The languages, in the order in which the popup lists them.
    const std::vector<Language>& LanguageCollection() const;
    const Language& ActiveLanguage() const { return *active_; }
    /// Saves the choice and updates all labels at once. An id without a table selects English.
    void ChangeLanguage(int id);
    Signal<> LanguageChanged;

    /// `replacements` alternates names and values: {"count", "Five"} for a text with [[count]]. The values are
    /// translated too.
    std::string GetLocalizedString(const std::string& key, const std::vector<std::string>& replacements = {}) const;
    bool hasText(const std::string& key) const { return english_->contains(key); }

private:
    using Table = std::map<std::string, std::string>;
    void use(int id);
    void refreshLabels();
    const std::string& lookUp(const std::string& key) const;

    const Language* active_ = nullptr;
    const Table* table_ = nullptr;
    const Table* english_ = nullptr;
};

std::string GetLocalizedString(const std::string& key);

/// Replaces {0} with the first value, {1} with the second, and so on.
std::string filledIn(std::string text, const std::vector<std::string>& values);

/// A placeholder value whose tags take effect in a Text with markup. The tags in all other values are escaped.
struct MarkupValue {
    std::string text;
};

std::string shownValue(std::string_view text);
inline std::string shownValue(const MarkupValue& value) { return value.text; }
inline std::string shownValue(std::integral auto number) { return std::to_string(number); }

template <class... Values>
    requires(sizeof...(Values) > 0)
std::string GetLocalizedString(const std::string& key, const Values&... values) {
    return filledIn(GetLocalizedString(key), {shownValue(values)...});
}

/// Marks a text for tools/texts when the code keeps it in English and translates it later.
constexpr const char* translatable(const char* text) { return text; }

}  // namespace vantorel
