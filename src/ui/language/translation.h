// A row of a language table: a text, or one for each plural form. docs/texts.md shows both.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

class PluralRules;

struct Translation {
    std::string text;
    // In place of a text, maps a plural form to its translation. That may have forms itself, for another placeholder.
    std::map<std::string, Translation> forms;
    size_t placeholder = 0;  // whose number chooses the form

    /// Returns the text for the numbers of the placeholders, as far as they are numbers.
    const std::string& textFor(const std::vector<std::optional<double>>& numbers, const PluralRules&) const;
    /// Returns whether any of the texts meets the condition.
    bool hasText(const std::function<bool(const std::string&)>& condition) const;
};

}  // namespace vantorel

template <>
struct engine::Codec<vantorel::Translation> {
    static void read(const Data&, vantorel::Translation&, const Reading&);
};
