/*
 * Checks one translated text against its English text and adds each problem to the caller's list.
 * checkTranslation first settles which placeholders are expected, then a Checker walks the
 * translation: check compares a plain text, while an object of plural forms goes to checkForms,
 * which hands every known form back to check, so forms may nest. Which forms a language needs
 * follows from counting the numbers below 1000, and the counts are kept for each language code.
 */
#include "check_translation.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "core/session/static_game_variables.h"
#include "ui/language/plural_rules.h"

namespace language {
namespace {

using Brackets = std::pair<std::string, std::string>;

// An entry keeps its opening bracket but not the closing one: "{0} of {1}" gives "{0" and "{1". A
// bracket that is never closed takes the rest of the text. The result is a set, so order and
// repetition don't matter to the comparisons.
std::set<std::string> inBrackets(const std::string& text, const std::vector<Brackets>& kinds) {
    std::set<std::string> found;
    for (const auto& [open, close] : kinds)
        for (size_t at = 0; (at = text.find(open, at)) != text.npos; at += open.size())
            found.insert(text.substr(at, text.find(close, at) - at));
    return found;
}
std::set<std::string> placeholders(const std::string& text) { return inBrackets(text, {{"{", "}"}, {"[[", "]]"}}); }
std::set<std::string> tags(const std::string& text) { return inBrackets(text, {{"<", ">"}}); }

/// Maps each plural form of a language to how many numbers below 1000 have it. That is 1 for the Arabic "two".
using FormCounts = std::map<std::string, int>;

const FormCounts& formsOf(const std::string& code) {
    // Filled once for each code. Elements of a std::map stay in place when others are added, so
    // the returned reference remains valid.
    static std::map<std::string, FormCounts> known;
    FormCounts& counts = known[code];
    if (!counts.empty()) return counts;
    const auto& languages = vantorel::StaticMethods::Languages;
    const auto language = std::ranges::find(languages, code, &vantorel::StaticMethods::Language::code);
    const vantorel::PluralRules rules(language == languages.end() ? code : std::string(language->device));
    // A form that no number below 1000 takes stays at zero: checkForms then accepts it but doesn't
    // demand it.
    for (const std::string& form : rules.forms()) counts[form] = 0;
    for (int number = 0; number < 1000; number++) counts[rules.formOf(number)]++;
    return counts;
}

/// The last text of a translation with plural forms, which is "other" in English.
std::string anyText(const Translation& translation) {
    // back() needs an element, so an empty object has to end here. Nested forms lead down to their
    // last text.
    if (isMissing(translation) || translation.empty()) return "";
    return translation.is_object() ? anyText(translation.back()) : translation.get<std::string>();
}

struct Checker {
    // These refer to the arguments of checkTranslation, so a Checker must not outlive that call.
    const std::string &file, &code, &key;
    const Translation& englishText;
    Errors& errors;
    std::set<std::string> expected = {};  // the placeholders

    void report(const std::string& problem) const { errors.push_back(file + ": " + problem + ": " + key); }

    /// `optional` holds the placeholders that the text may leave out.
    void check(const Translation& translation, const std::set<std::string>& optional) const {
        if (translation.is_object()) return checkForms(translation, optional);
        if (!translation.is_string() || isMissing(translation)) return report("a plural form has no text");
        const std::string& text = translation.get_ref<const std::string&>();
        std::set<std::string> found = placeholders(text);
        // An optional placeholder counts as found even if the text lacks it. With "{0" and "{1"
        // expected and "{0" optional, "a level in {1}" passes.
        for (const std::string& placeholder : optional)
            if (expected.contains(placeholder)) found.insert(placeholder);
        if (found != expected)
            report("the placeholders differ from those of");
        else if (tags(text) != tags(anyText(englishText)))
            report("the tags differ from those of");
        else if ((code == "ar" || code == "fa") && text.find('?') != text.npos)
            report("the question mark of this language is ؟ in the translation of");
    }

    void checkForms(const Translation& forms, std::set<std::string> optional) const {
        const FormCounts& known = formsOf(code);
        std::set<std::string> deciding, missing;
        for (const auto& [form, count] : known)
            if (count > 0) missing.insert(form);
        for (const auto& [name, translation] : forms.items()) {
            const vantorel::PluralForm form(name);
            const std::string placeholder = "{" + std::to_string(form.placeholder);
            deciding.insert(placeholder);
            missing.erase(form.form);
            const auto count = known.find(form.form);
            if (count == known.end()) {
                report("this language has no plural form \"" + name + "\"");
                // Without a count, the text of an unknown form isn't checked, but its placeholder
                // is already among the deciding ones.
                continue;
            }
            // "a level" can stand for "1 level", unless the form is also that of 21.
            auto optionalHere = optional;
            if (count->second == 1) optionalHere.insert(placeholder);
            check(translation, optionalHere);
        }
        for (const std::string& form : missing) report("the plural form \"" + form + "\" is missing");
        if (deciding.empty()) return;
        if (deciding.size() > 1) report("the plural forms name different placeholders");
        // The number of a text without placeholders chooses a form only if the English text has forms, too.
        if (expected.empty() ? !englishText.is_object() : !expected.contains(*deciding.begin()))
            report("no number chooses between the plural forms of");
    }
};

}  // namespace

void checkTranslation(const std::string& file, const std::string& code, const std::string& key,
                      const Translation& translation, const Translation& englishText, Errors& errors) {
    Checker checker{file, code, key, englishText, errors};
    // A key without placeholders may have them in its English text.
    checker.expected = placeholders(placeholders(key).empty() ? anyText(englishText) : key);
    // Outside a plural form nothing may be left out; checkForms adds the exceptions on the way
    // down.
    checker.check(translation, {});
}

}  // namespace language
