// What the player reads, in the player's language. The English text is the key:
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

/// One that the player can choose.
struct Language {
    int Id = 0;                // its place in StaticMethods::Languages, and what is stored
    std::string Name;          // as its speakers write it
    std::string LanguageCode;  // names its table
    RECORD(Language, Id, Name, LanguageCode)
};

/// state<LocalizationManager>()
class LocalizationManager {
public:
    LocalizationManager();

    /// In the order in which they are offered.
    const std::vector<Language>& LanguageCollection() const;
    const Language& ActiveLanguage() const { return *active_; }
    /// Stores the choice; what is on the screen changes at once. English for an id without a table.
    void ChangeLanguage(int id);
    Signal<> LanguageChanged;

    /// `replacements` are names and values in turn: {"count", "Five"} for a text with [[count]]. The values are
    /// translated too.
    std::string GetLocalizedString(const std::string& key, const std::vector<std::string>& replacements = {}) const;

private:
    using Table = std::map<std::string, std::string>;
    void use(int id);
    void tellAll();
    const std::string& lookUp(const std::string& key) const;

    const Language* active_ = nullptr;
    const Table* table_ = nullptr;
    const Table* english_ = nullptr;
};

std::string GetLocalizedString(const std::string& key);

/// Puts the first value in the place of {0}, the second in that of {1}.
std::string filledIn(std::string text, const std::vector<std::string>& values);

inline std::string shownValue(std::string_view text) { return std::string(text); }
inline std::string shownValue(std::integral auto number) { return std::to_string(number); }

template <class... Values>
    requires(sizeof...(Values) > 0)
std::string GetLocalizedString(const std::string& key, const Values&... values) {
    return filledIn(GetLocalizedString(key), {shownValue(values)...});
}

/// Marks a text that code keeps in English and translates only where it is shown, so that the tables get it.
constexpr const char* translatable(const char* text) { return text; }

}  // namespace vantorel
