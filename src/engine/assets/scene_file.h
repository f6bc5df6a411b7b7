// What a scene file says, before anything is built from it. docs/scenes.md tells how to write one.
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/text_styles.h"
#include "engine/data/data.h"

namespace engine {

struct ComponentType;

/// <object> and its like, or a component when its name is capitalised.
struct Element {
    std::string name, file;
    int line = 0;
    Data fields = Data::Map();  // attributes; in a component nested elements too

    std::vector<Element> inner;  // of an object

    const ComponentType* type = nullptr;            // null when there is no such component
    Data enabled;                                   // the component's switch, which is no field
    std::map<std::string, std::vector<int>> lines;  // of the nested elements that make up a field

    bool isComponent() const { return name[0] >= 'A' && name[0] <= 'Z'; }
    /// "scenes/cafe.xml:3: " and the text.
    std::string error(const std::string& text, int otherLine = 0) const;
};

/// The files below one folder, each read once. Names are paths in it; errors are DataErrors with the place.
class SceneFiles {
public:
    explicit SceneFiles(std::filesystem::path folder) : folder_(std::move(folder)) {}

    const Element& get(const std::string& name, const std::string& root);
    /// Those in a folder and the folders below it, in alphabetical order.
    std::vector<std::string> list(const std::string& folder) const;

private:
    /// Replaces the `style` attribute of each <Text> with the style's fields. The element's own attributes win.
    void applyStyles(Element&);
    const TextStyles& styles();

    std::filesystem::path folder_;
    std::optional<TextStyles> styles_;
    std::map<std::string, Element> read_;
};

/// A file that is one record: attributes and nested elements are its fields.
Data readXmlRecord(const std::filesystem::path& folder, const std::string& name);

}  // namespace engine
