/*
 * Wraps ICU's plural rules and takes apart the form names of language tables. The constructor of
 * PluralRules throws if the rules can't be opened, so the other methods use the handle without a
 * test. PluralForm works on the name alone and needs no rules.
 */
#include "ui/language/plural_rules.h"

#include <unicode/uenum.h>
#include <unicode/upluralrules.h>

#include <array>
#include <stdexcept>

namespace vantorel {
namespace {

void check(UErrorCode status) {
    if (U_FAILURE(status)) throw std::runtime_error(std::string("plural rules: ") + u_errorName(status));
}

}  // namespace

PluralRules::PluralRules(const std::string& language) : rules_(nullptr, uplrules_close) {
    UErrorCode status = U_ZERO_ERROR;
    rules_.reset(uplrules_open(language.c_str(), &status));
    check(status);
}

std::string PluralRules::formOf(double number) const {
    std::array<char16_t, 16> name{};
    UErrorCode status = U_ZERO_ERROR;
    // A name longer than the buffer sets an error, so check() throws before length is used.
    const int32_t length = uplrules_select(rules_.get(), number, name.data(), int32_t(name.size()), &status);
    check(status);
    return {name.begin(), name.begin() + length};
}

std::vector<std::string> PluralRules::forms() const {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<UEnumeration, void (*)(UEnumeration*)> names(uplrules_getKeywords(rules_.get(), &status),
                                                                       uenum_close);
    std::vector<std::string> forms;
    while (const char* name = uenum_next(names.get(), nullptr, &status)) forms.emplace_back(name);
    // uenum_next() returns null both at the end and after an error, and this tells them apart.
    check(status);
    return forms;
}

PluralForm::PluralForm(std::string_view name) {
    // The placeholder is a single character: in "{1} few", name[1] is '1', and the four characters
    // before "few" are cut off.
    if (name.size() > 4 && name.front() == '{' && name.substr(2, 2) == "} ") {
        placeholder = size_t(name[1] - '0');
        name.remove_prefix(4);
    }
    form = name;
}

}  // namespace vantorel
