// Parses the JSON files that are exported from spreadsheets, which may hold stray tabs or be escaped as a whole.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// Replaces each tab in a key or value with `forTab`. The whole text is unescaped only if it doesn't parse as it is.
/// Throws DataError.
Data parseServerJson(const std::string& text, const std::string& forTab = "");

}  // namespace vantorel
