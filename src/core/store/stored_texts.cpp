/*
 * Keeps a list of texts in one string of the save, joined by '$'.
 */
#include "core/store/stored_texts.h"

#include <algorithm>
#include <ranges>

#include "core/store/sprefs.h"

namespace vantorel {

std::vector<std::string> storedTexts(const std::string& key) {
    std::vector<std::string> texts;
    // Skips empty parts, so an empty or absent value gives an empty list.
    for (const auto part : SPrefs::GetString(key) | std::views::split('$'))
        if (!part.empty()) texts.emplace_back(part.begin(), part.end());
    return texts;
}

bool isStored(const std::string& key, const std::string& text) {
    return std::ranges::count(storedTexts(key), text) > 0;
}

void addToStored(const std::string& key, const std::vector<std::string>& more) {
    std::string joined = SPrefs::GetString(key);
    // Duplicates are kept. A text must not contain '$', or it is read back as several.
    for (const std::string& text : more) joined += (joined.empty() ? "" : "$") + text;
    SPrefs::SetString(key, joined);
}

}  // namespace vantorel
