// Parses scene files into elements, from which SceneBuilder builds objects. docs/scenes.md describes the format.
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/asset_search.h"
#include "engine/assets/text_styles.h"
#include "engine/data/data.h"

namespace engine {

struct ComponentType;

/// How many levels of elements a file may nest, and how many templates may hold each other. A hostile file must not
/// exhaust the stack.
inline constexpr int DeepestNesting = 200;

/// How many elements a scene may have with all its templates. The map uses 3,000.
inline constexpr int MostElements = 20'000;

/// An XML element: a component when its name is capitalised, otherwise <object>, <override> and so on.
struct Element {
    std::string name, file;
    int line = 0;
    bool isFromPack = false;
    Data fields = Data::Map();  // its attributes; for a component, also its nested elements

    std::vector<Element> inner;  // its child elements; empty for a component

    const ComponentType* type = nullptr;            // null when there is no such component
    Data enabled;                                   // the `enabled` attribute, which is not a field
    std::map<std::string, std::vector<int>> lines;  // for each field, the lines of its nested elements

    bool isComponent() const { return name[0] >= 'A' && name[0] <= 'Z'; }
    /// Returns the text with the file and line in front: "scenes/cafe.xml:3: text".
    std::string error(const std::string& text, int otherLine = 0) const;
};

/// Returns the objects that an <add> names, such as "MainScene/Popups". Throws when it names none.
std::vector<std::string> additionTargets(const Element& add);

/// Parses and caches the files of the game and its packs. Names are relative paths. Errors are DataErrors with file and
/// line.
class SceneFiles {
public:
    const Element& get(const std::string& name, const std::string& root);
    /// Returns the game's own XML files in a folder and its subfolders, in alphabetical order.
    static std::vector<std::string> list(const std::string& folder);
    /// Returns all templates, also those of packs.
    static std::vector<std::string> listTemplates();

private:
    /// Replaces the `style` attribute of each <Text> with the style's fields. The element's own attributes win.
    void applyStyles(Element&);
    const TextStyles& styles();

    std::optional<TextStyles> styles_;  // only the game's own files define styles
    AssetCache<Element> read_;
};

/// Reads a file as one record, whose fields are the attributes and nested elements.
Data readXmlRecord(const std::filesystem::path& folder, const std::string& name);

}  // namespace engine
