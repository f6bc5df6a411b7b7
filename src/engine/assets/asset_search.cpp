/*
 * Finds the root that an asset file is read from. mount and unmount edit the map of packs and then
 * raise changed, while rootOf looks through the game's own root and then the packs by name.
 */
#include "engine/assets/asset_search.h"

#include <utility>

#include "engine/platform/asset_path.h"

namespace engine {

bool AssetRoot::has(const std::string& file) const {
    std::error_code ignored;
    return isAssetName(file) && std::filesystem::is_regular_file(folder / file, ignored);
}

AssetSearch::AssetSearch() : own_(std::make_shared<AssetRoot>(game().options.assets, game().options.sounds)) {}

void AssetSearch::mount(const std::string& pack, AssetRoot root) {
    // The map gives up the old root here. Once nobody else holds it, weak pointers to it expire,
    // which is how AssetCache notices.
    packs_[pack] = std::make_shared<AssetRoot>(std::move(root));
    changed.raise();
}

void AssetSearch::unmount(const std::string& pack) {
    if (packs_.erase(pack)) changed.raise();
}

AssetSearch::Root AssetSearch::pack(const std::string& name) const {
    const auto found = packs_.find(name);
    return found == packs_.end() ? nullptr : found->second;
}

std::vector<AssetSearch::Root> AssetSearch::roots() const {
    std::vector<Root> all{own_};
    for (const auto& [name, root] : packs_) all.push_back(root);
    return all;
}

AssetSearch::Root AssetSearch::rootOf(const std::string& file, const std::string& other) const {
    // The game's own files win under either name: its data/tips.xml hides a pack's data/tips.json.
    if (file.starts_with("scenes/") || own_->has(file) || own_->has(other)) return own_;
    for (const auto& [name, root] : packs_) {
        if (!root->has(file) && !root->has(other)) continue;
        packUsed.raise(*root);
        return root;
    }
    return own_;
}

}  // namespace engine
