// Lets a test use a few small files instead of the game's assets.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string>

#include "engine/platform/storage.h"
#include "engine/scene/game.h"

/// Writes the files to a new temporary folder, which becomes `assets`. The caller deletes that folder.
inline engine::GameOptions withFiles(const std::map<std::string, std::string>& files) {
    std::string folder = std::filesystem::temp_directory_path() / "assets-XXXXXX";
    engine::GameOptions options;
    options.assets = mkdtemp(folder.data());
    for (const auto& [file, text] : files) engine::writeFile(options.assets / file, text);
    return options;
}
