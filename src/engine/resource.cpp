/*
 * Loads a named record from the assets folder, from JSON if that file opens and else from XML, and
 * returns it with its relative path.
 */
#include "engine/resource.h"

#include <fstream>
#include <iterator>

#include "engine/scene_file.h"

namespace engine {

Resources::File Resources::read(const std::string& name) {
    const auto& assets = game().options.assets;
    std::string json = "data/" + name + ".json", xml = "data/" + name + ".xml";
    std::ifstream file(assets / json, std::ios::binary);
    if (!file) return {xml, readXmlRecord(assets, xml)};
    std::string text(std::istreambuf_iterator<char>(file), {});
    try {
        // The parser sees just the text, so the path is added to its error here.
        return {json, Data::fromJson(text)};
    } catch (const DataError& error) {
        throw DataError(json + ": " + error.what());
    }
}

}  // namespace engine
