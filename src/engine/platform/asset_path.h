// Keeps the name of an asset from reaching outside its folder. Names may come from servers and from other players.
#pragma once
#include <filesystem>
#include <string_view>

namespace engine {

/// True for a plain relative path such as "ui/popup". False for "..", ".", an absolute path, a drive letter, a
/// backslash or a control character.
bool isAssetName(std::string_view name);

/// Returns the path of the file `name` in `folder`. Throws a DataError unless `name` passes isAssetName.
std::filesystem::path assetPath(const std::filesystem::path& folder, std::string_view name);

}  // namespace engine
