/*
 * Turns the style elements of the style files into maps of Text fields, looked up by name. The
 * constructor collects all definitions before it resolves them, so a style may be based on one
 * that stands later or in another file. Resolving starts from the base style, or else from the
 * defaults of TextStyle, and lets the element's own attributes overwrite those values.
 */
#include "engine/assets/text_styles.h"

#include <algorithm>

#include "engine/assets/scene_file.h"
#include "engine/data/describe.h"
#include "engine/draw/text.h"

namespace engine {
namespace {

/// The attributes of <style>. Apart from `name` and `basedOn`, they are fields of Text.
struct Style {
    std::string name, basedOn;
    std::string face = TextStyle().face;
    float fontSize = TextStyle().size, smallest = TextStyle().smallest;
    Colour colour = TextStyle().colour, outline = TextStyle().outline;
    bool wrap = TextStyle().wrap;
    float lineHeight = TextStyle().lineHeight;
    RECORD(Style, name, basedOn, face, fontSize, smallest, colour, outline, wrap, lineHeight)
};

using Definitions = std::map<std::string, const Element*>;

// Reads only the keys of the map, so it serves both the definitions and the finished styles.
template <class Styles>
std::string unknownStyle(const std::string& name, const Styles& styles) {
    std::vector<std::string> names;
    for (const auto& [known, style] : styles) names.push_back(known);
    return "there is no text style '" + name + "'" + suggestion(name, names);
}

Definitions definitionsIn(const std::vector<const Element*>& files) {
    Definitions definitions;
    for (const Element* file : files)
        for (const Element& style : file->inner) {
            const Data& name = style.fields["name"];
            if (style.name != "style" || !name.isText())
                throw DataError(style.error("<style name=\"...\"> belongs here"));
            // emplace keeps the first definition, so the message can say where that one stands.
            if (auto [first, isNew] = definitions.emplace(name.text(), &style); !isNew)
                throw DataError(style.error("the style '" + name.text() + "' is already defined in " +
                                            first->second->file + ":" + std::to_string(first->second->line)));
        }
    return definitions;
}

/// `depth` counts the styles that are based on this one, to detect a cycle.
Style resolve(const Element& definition, const Definitions& definitions, size_t depth = 0) {
    // A chain of n different styles gets no deeper than n - 1, so a greater depth means a cycle.
    // With two styles based on each other, depths 0 to 2 pass and 3 throws.
    if (depth > definitions.size()) throw DataError(definition.error("this style is based on itself"));
    Style style;
    if (const Data& basedOn = definition.fields["basedOn"]; !basedOn.isNull()) {
        auto base = definitions.find(basedOn.text());
        if (base == definitions.end()) throw DataError(definition.error(unknownStyle(basedOn.text(), definitions)));
        // This must come before the read below, which overwrites the inherited values with the
        // element's own.
        style = resolve(*base->second, definitions, depth + 1);
    }
    try {
        fieldsOf<Style>().read(definition.fields, &style, Style::recordName, {.strict = true});
    } catch (const DataError& error) {
        // Puts the file and line of the definition in front of the reader's message.
        throw DataError(definition.error(error.what()));
    }
    return style;
}

}  // namespace

TextStyles::TextStyles(const std::vector<const Element*>& files) {
    const Definitions definitions = definitionsIn(files);
    for (const auto& [name, definition] : definitions) {
        Data::Map& fields = styles_[name] = toData(resolve(*definition, definitions)).map();
        fields.erase("name");
        fields.erase("basedOn");
    }
}

const Data::Map& TextStyles::fields(const std::string& name) const {
    auto found = styles_.find(name);
    // Only the name is known here, so the message has no file and line.
    if (found == styles_.end()) throw DataError(unknownStyle(name, styles_));
    return found->second;
}

}  // namespace engine
