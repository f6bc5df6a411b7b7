/*
 * Keeps the current language and turns keys into shown texts. use() sets the shared state: active_
 * is the chosen language, words_ the one on the screen, which LanguageOverride can make different,
 * and english_ the fallback. Both ways of translating take the raw text from lookUp(), decode its
 * escapes and then fill in values, by name or by index. After a reset of MyDB or a new choice,
 * refreshLabels() must follow use(), because labels keep the text they were given.
 */
#include "ui/language/localization.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <system_error>
#include <utility>

#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/assets/resource.h"
#include "engine/base/guard.h"
#include "engine/draw/markup.h"
#include "engine/draw/own_texts.h"
#include "engine/scene/world.h"
#include "ui/language/label.h"
#include "ui/language/plural_rules.h"
#include "ui/language/translation.h"

namespace vantorel {
namespace {

using Table = std::map<std::string, Translation>;

// Overrides the player's choice with a language code. The game never writes it.
SAVE_KEY_NAMED(LanguageCode, "Language")

int storedChoice() {
    int id = SPrefs::GetInt(DBKeys::MultiLagSelect, StaticMethods::GetApplicationCurrentLanguage_ID());
    constexpr int turkish = 17;
    return id == 32 || id == 33 ? turkish : id;  // older saves use these ids for Turkish
}

void replaceAll(std::string& text, std::string_view from, std::string_view to) {
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
}

// Texts from spreadsheets and servers have some characters escaped.
std::string decoded(std::string text) {
    // The order matters: the ampersand comes after the other entities, so "&amp;lt;" ends as
    // "&lt;" and not as "<".
    constexpr std::array<std::pair<std::string_view, std::string_view>, 6> escapes{
        {{"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&amp;", "&"}, {"\\n", "\n"}}};
    for (auto [written, meant] : escapes) replaceAll(text, written, meant);
    text.erase(text.find_last_not_of("\r\n") + 1);
    return text;
}

bool isTranslation(const std::string& text) {
    if (!hasGame()) return false;
    const std::string &forced = state<LanguageOverride>().code,
                      &active = state<LocalizationManager>().ActiveLanguage().LanguageCode;
    const auto isShown = [&](const std::string& translation) {
        // A shown text has been decoded, so a raw entry that holds an escape is decoded too before
        // it is compared.
        return translation == text || (translation.find_first_of("&\\") != text.npos && decoded(translation) == text);
    };
    return std::ranges::any_of(resource<Table>("MultiLanguage/" + (forced.empty() ? active : forced)),
                               [&](const auto& entry) { return entry.second.hasText(isShown); });
}

}  // namespace

struct LocalizationManager::Words {
    explicit Words(const Language& language)
        : table(resource<Table>("MultiLanguage/" + language.LanguageCode)),
          locale(StaticMethods::Languages.at(size_t(language.Id)).device),
          rules(locale) {}

    const Table& table;
    // Must stay above rules, which is built from it: members are initialized in the order of their
    // declaration.
    std::string locale;
    PluralRules rules;
};

LocalizationManager::LocalizationManager() {
    isOwnText = isTranslation;
    use(storedChoice());
    MyDB::wasReset().listen([this] {
        use(storedChoice());
        refreshLabels();
    });
}

const std::vector<Language>& LocalizationManager::LanguageCollection() const {
    return resource<std::vector<Language>>("MultiLanguage/Languages");
}

const std::string& LocalizationManager::locale() const { return words_->locale; }

void LocalizationManager::use(int id) {
    const auto& all = LanguageCollection();
    // A code in this key beats the id. While it is set, a choice from the popup is saved but not
    // used.
    const std::string code = SPrefs::GetString(LanguageCode);
    auto chosen = code.empty() ? std::ranges::find(all, id, &Language::Id)
                               : std::ranges::find(all, code, &Language::LanguageCode);
    // An unknown id or code selects the first entry, which english_ below uses too. So English
    // must stay first, and the list must not be empty.
    active_ = chosen == all.end() ? &all.front() : &*chosen;
    auto forced = std::ranges::find(all, state<LanguageOverride>().code, &Language::LanguageCode);
    const Language& shown = forced == all.end() ? *active_ : *forced;
    words_ = std::make_shared<Words>(shown);
    english_ = std::make_shared<Words>(all.front());
    fonts().language(words_->locale);
}

void LocalizationManager::refreshLabels() {
    for (auto* label : findAll<MultiLanguage_TextSet>()) guard("a label", [&] { label->RefreshLabel(); });
    // Raised last, when use() has run and the labels have been refreshed.
    LanguageChanged.raise();
}

void LocalizationManager::ChangeLanguage(int id) {
    SPrefs::SetInt(DBKeys::MultiLagSelect, id);
    use(id);
    refreshLabels();
}

bool LocalizationManager::hasText(const std::string& key) const { return english_->table.contains(key); }

std::string LocalizationManager::lookUp(const std::string& key, const std::vector<MarkupValue>& values) const {
    std::vector<std::optional<double>> numbers;
    for (const MarkupValue& value : values) numbers.push_back(value.number);
    // An empty translation counts as missing, so the search goes on in English, whose own plural
    // rules then choose the form. If neither table has a text, the key itself is returned.
    for (const auto& words : {words_, english_})
        if (auto found = words->table.find(key); found != words->table.end())
            if (const std::string& text = found->second.textFor(numbers, words->rules); !text.empty()) return text;
    return key;
}

std::string LocalizationManager::GetLocalizedString(const std::string& key,
                                                    const std::vector<std::string>& replacements) const {
    std::string text = decoded(lookUp(key));
    if (replacements.empty()) return text;

    std::string filled;
    size_t done = 0;
    // For "Need [[count]] stars" and {"count", "Five"}, open is 5, close is 12 and name is
    // "count". "Need " and the translation of "Five" are appended, and done moves to 14. A name
    // without a replacement leaves nothing in its place, and an unclosed [[ stays as written.
    for (size_t open; (open = text.find("[[", done)) != text.npos;) {
        size_t close = text.find("]]", open);
        if (close == text.npos) break;
        std::string name = text.substr(open + 2, close - open - 2);
        filled.append(text, done, open - done);
        for (size_t i = 0; i + 1 < replacements.size(); i += 2)
            if (replacements[i] == name) {
                // Decoding can produce tags, so escaping has to come after it.
                filled += escapeMarkup(decoded(lookUp(replacements[i + 1])));
                break;
            }
        done = close + 2;
    }
    return filled.append(text, done);
}

std::string LocalizationManager::withValues(const std::string& key, const std::vector<MarkupValue>& values) const {
    std::vector<std::string> texts;
    for (const MarkupValue& value : values) texts.push_back(value.text);
    // The text is decoded before it is filled in, so the values themselves are neither decoded nor
    // translated.
    return filledIn(decoded(lookUp(key, values)), texts);
}

std::string GetLocalizedString(const std::string& key) { return state<LocalizationManager>().GetLocalizedString(key); }
std::string GetLocalizedString(const std::string& key, const std::vector<MarkupValue>& values) {
    return state<LocalizationManager>().withValues(key, values);
}

MarkupValue shownValue(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    // The whole text must be a number: "12" can choose a plural form, while "12 km" and an empty
    // text carry no number.
    const bool isNumber = error == std::errc() && end == text.end();
    return {escapeMarkup(text), isNumber ? std::optional(number) : std::nullopt};
}

std::string filledIn(std::string text, const std::vector<std::string>& values) {
    for (size_t at = 0; (at = text.find('{', at)) != text.npos;) {
        // A character below '0' wraps to a huge size_t and fails the test below, as does an index
        // without a value: with one value, "{1}" stays in the text.
        size_t number = at + 1 < text.size() ? size_t(text[at + 1] - '0') : values.size();
        if (number < values.size() && at + 2 < text.size() && text[at + 2] == '}') {
            text.replace(at, 3, values[number]);
            at += values[number].size();
        } else
            at++;
    }
    return text;
}

}  // namespace vantorel
