#include "engine/assets/resource.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/assets/asset_search.h"
#include "engine/assets/scene_file.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace engine {
namespace {

/// Empties the cache of records when a pack that one of them came from is replaced.
struct UsedRoots : Mortal {
    std::map<const AssetRoot*, std::weak_ptr<const AssetRoot>> roots;
    std::vector<Resources> retired;  // callers may still hold references to their records

    UsedRoots() {
        state<AssetSearch>().changed.listen(*this, [this] {
            if (std::erase_if(roots, [](const auto& entry) { return entry.second.expired(); }))
                retired.push_back(std::exchange(state<Resources>(), {}));
        });
    }
};

}  // namespace

Resources::File Resources::read(const std::string& name) {
    const std::string json = "data/" + name + ".json", xml = "data/" + name + ".xml";
    const AssetSearch::Root root = state<AssetSearch>().rootOf(json, xml);
    state<UsedRoots>().roots[root.get()] = root;

    std::string text;
    if (!readFile(assetPath(root->folder, json), text)) return {xml, readXmlRecord(root->folder, xml)};
    try {
        Data data = Data::fromJson(text);
        if (data.isMap()) data.map().erase("$texts");  // only the text collector reads it
        return {json, std::move(data)};
    } catch (const DataError& error) {
        throw DataError(json + ": " + error.what());
    }
}

}  // namespace engine
