/*
 * Chooses among the plural forms of a translation and reads them from data. A Translation is
 * either a plain text or a map of forms whose values are Translations again, so a second
 * placeholder can choose within a form of the first. The methods and the reader follow that
 * nesting by recursion.
 */
#include "ui/language/translation.h"

#include <algorithm>

#include "ui/language/plural_rules.h"

namespace vantorel {

const std::string& Translation::textFor(const std::vector<std::optional<double>>& numbers,
                                        const PluralRules& rules) const {
    if (forms.empty()) return text;
    // Without a number for the placeholder, the search starts at "other". With one, a missing form
    // falls back: 1.5 is "other" in Russian, and a table without that form gives "many".
    const auto number = placeholder < numbers.size() ? numbers[placeholder] : std::nullopt;
    // A table may leave out the forms that only fractions or millions have.
    for (const std::string& form :
         {number ? rules.formOf(*number) : "other", std::string("other"), std::string("many")})
        if (const auto found = forms.find(form); found != forms.end()) return found->second.textFor(numbers, rules);
    // Reached when none of those forms exists; the first line has ruled out an empty map.
    return forms.begin()->second.textFor(numbers, rules);
}

bool Translation::hasText(const std::function<bool(const std::string&)>& condition) const {
    if (forms.empty()) return condition(text);
    return std::ranges::any_of(forms, [&](const auto& form) { return form.second.hasText(condition); });
}

}  // namespace vantorel

void engine::Codec<vantorel::Translation>::read(const Data& data, vantorel::Translation& value, const Reading& how) {
    if (!data.isMap()) return engine::read(data, value.text, how);
    for (const auto& [name, translation] : data.map()) {
        const vantorel::PluralForm form(name);
        // Each key overwrites this, so all keys of one map must name the same placeholder.
        value.placeholder = form.placeholder;
        engine::read(translation, value.forms[form.form], how);
    }
}
