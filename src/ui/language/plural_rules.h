// The plural forms of a language: English has "one" and "other", Russian also "few" and "many". tools/texts uses it.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct UPluralRules;

namespace vantorel {

class PluralRules {
public:
    /// Takes the code that devices use for the language, such as "de".
    explicit PluralRules(const std::string& language);

    /// The form of a number, such as "few" for 3 in Russian.
    std::string formOf(double number) const;
    /// All forms of the language.
    std::vector<std::string> forms() const;

private:
    std::unique_ptr<UPluralRules, void (*)(UPluralRules*)> rules_;
};

/// The name of a form in a language table: "few" is chosen by the number of {0}, and "{1} few" by that of {1}.
struct PluralForm {
    explicit PluralForm(std::string_view name);

    size_t placeholder = 0;
    std::string form;
};

}  // namespace vantorel
