// A value of the save that lists short texts, such as the ids of claimed rewards: "a$b$c". The player's devices can
// unite such lists: see records/players/published_field.h.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

std::vector<std::string> storedTexts(const std::string& key);
bool isStored(const std::string& key, const std::string& text);
void addToStored(const std::string& key, const std::vector<std::string>& more);

}  // namespace vantorel
