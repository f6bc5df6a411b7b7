// Searches a game's folder for what a player has deleted.
#pragma once
#include <regex>

#include "engine/platform/storage.h"
#include "support/killed_rewrite.h"

/// Returns the files and the values of the save in which the regular expression matches.
inline std::vector<std::string> findInFolder(const std::filesystem::path& folder, const std::string& pattern) {
    std::vector<std::string> found;
    const std::regex expression(pattern);
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.path().filename().string().starts_with("save")) continue;  // encrypted, so short words occur by chance
        std::string text;
        if (file.is_regular_file() && engine::readFile(file, text) && std::regex_search(text, expression))
            found.push_back(file.path());
    }
    for (const std::string& value : valuesInSave(folder))
        if (std::regex_search(value, expression)) found.push_back(value);
    return found;
}
