#include "engine/assets/resource.h"

#include "engine/assets/scene_file.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace engine {

Resources::File Resources::read(const std::string& name) {
    const auto& assets = game().options.assets;
    std::string json = "data/" + name + ".json", xml = "data/" + name + ".xml";
    std::string text;
    if (!readFile(assetPath(assets, json), text)) return {xml, readXmlRecord(assets, xml)};
    try {
        Data data = Data::fromJson(text);
        if (data.isMap()) data.map().erase("$texts");  // only the text collector reads it
        return {json, std::move(data)};
    } catch (const DataError& error) {
        throw DataError(json + ": " + error.what());
    }
}

}  // namespace engine
