// Translates texts into the player's language. The English text is the key:
//
//     GetLocalizedString("Please Log-In")
//     GetLocalizedString("Level {0} is open", 12)
//
// Pass numbers as numbers, because they choose the plural form: "1 star", "2 stars". A text without a translation is
// shown in English. docs/texts.md explains how to add texts and translations.
#pragma once
#include <concepts>
#include <memory>
#include <optional>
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

/// A placeholder value whose tags take effect in a Text with markup. The tags in all other values are escaped.
struct MarkupValue {
    std::string text;
    std::optional<double> number = {};  // chooses the plural form
};

/// state<LocalizationManager>()
class LocalizationManager {
public:
    LocalizationManager();

    /// The languages, in the order in which the popup lists them.
    const std::vector<Language>& LanguageCollection() const;
    const Language& ActiveLanguage() const { return *active_; }
    /// The code that devices use for the language on the screen, such as "de".
    const std::string& locale() const;
    /// Saves the choice and updates all labels at once. An id without a table selects English.
    void ChangeLanguage(int id);
    Signal<> LanguageChanged;

    /// `replacements` alternates names and values: {"count", "Five"} for a text with [[count]]. The values are
    /// translated too.
    std::string GetLocalizedString(const std::string& key, const std::vector<std::string>& replacements = {}) const;
    /// Replaces {0} with the first value, {1} with the second, and so on.
    std::string withValues(const std::string& key, const std::vector<MarkupValue>& values) const;
    bool hasText(const std::string& key) const;

private:
    struct Words;  // a language's table and plural rules
    void use(int id);
    void refreshLabels();
    std::string lookUp(const std::string& key, const std::vector<MarkupValue>& values = {}) const;

    const Language* active_ = nullptr;
    std::shared_ptr<const Words> words_, english_;
};

std::string GetLocalizedString(const std::string& key);

/// Replaces {0} with the first value, {1} with the second, and so on.
std::string filledIn(std::string text, const std::vector<std::string>& values);

MarkupValue shownValue(std::string_view text);
inline const MarkupValue& shownValue(const MarkupValue& value) { return value; }
inline MarkupValue shownValue(std::integral auto number) { return {std::to_string(number), double(number)}; }

std::string GetLocalizedString(const std::string& key, const std::vector<MarkupValue>& values);
template <class... Values>
    requires(sizeof...(Values) > 0)
std::string GetLocalizedString(const std::string& key, const Values&... values) {
    return GetLocalizedString(key, std::vector<MarkupValue>{shownValue(values)...});
}

/// Marks a text for tools/texts when the code keeps it in English and translates it later.
constexpr const char* translatable(const char* text) { return text; }

}  // namespace vantorel
