/*
 * Vets asset names purely as text, without looking at the disk, before joining them to a folder.
 */
#include "engine/platform/asset_path.h"

#include <algorithm>
#include <string>

#include "engine/data/data.h"

namespace engine {

bool isAssetName(std::string_view name) {
    if (std::ranges::any_of(name, [](unsigned char c) { return c < ' ' || c == '\\' || c == ':'; })) return false;
    // The added slashes let the same searches cover both ends: "../a" becomes "/../a/", "/a"
    // becomes "//a/", and an empty name becomes "//", so all three are refused.
    const std::string steps = "/" + std::string(name) + "/";
    return steps.find("//") == steps.npos && steps.find("/./") == steps.npos && steps.find("/../") == steps.npos;
}

std::filesystem::path assetPath(const std::filesystem::path& folder, std::string_view name) {
    if (!isAssetName(name)) throw DataError("'" + std::string(name) + "' is not a valid asset name");
    return folder / name;
}

}  // namespace engine
