// Checks a translation against its English text: placeholders, tags and plural forms.
#pragma once
#include <string>
#include <vector>

#include "tables.h"

namespace language {

using Errors = std::vector<std::string>;

/// Adds what is wrong to `errors`. `file` and `code` are those of the translation's table.
void checkTranslation(const std::string& file, const std::string& code, const std::string& key,
                      const Translation& translation, const Translation& englishText, Errors& errors);

}  // namespace language
