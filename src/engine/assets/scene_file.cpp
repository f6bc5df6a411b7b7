/*
 * Turns XML files into Element trees for scenes and templates, and into plain Data for records.
 * Xml reads, limits and parses one file, then converts its nodes recursively. SceneFiles caches
 * the trees and merges the named text styles into them before they are stored, so the styles are
 * loaded on the way when a Text first asks for one. Errors carry the file name, and mostly the
 * line.
 */
#include "engine/assets/scene_file.h"

#include <algorithm>
#include <iterator>
#include <pugixml.hpp>
#include <set>
#include <sstream>

#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"
#include "engine/scene/component.h"

namespace engine {
namespace {

// Holds one parsed file. The converting methods aren't const, since finding line numbers moves the
// counter in counted_ and line_.
class Xml {
public:
    Xml(const std::filesystem::path& folder, const std::string& name) : name_(name), isFromPack_(isPack(folder)) {
        if (!readFile(assetPath(folder, name), text_)) throw DataError(name + ": there is no such file");
        if (text_.size() > LargestFile) throw DataError(name + ": the file is larger than 200 KB");
        // load_buffer parses a copy, so text_ keeps its line breaks for lineAt() to count.
        // Trimming removes the white space around texts.
        auto result = document_.load_buffer(text_.data(), text_.size(), pugi::parse_default | pugi::parse_trim_pcdata);
        if (!result) throw DataError(at(lineAt(result.offset)) + result.description());
        // Must come before element() and record(), which call themselves for each level.
        checkNesting();
    }

    pugi::xml_node root() const { return document_.document_element(); }

    // What is nested in a component becomes its fields, and what is nested in another element
    // becomes child elements.
    Element element(const pugi::xml_node& node) {
        Element element;
        element.name = node.name();
        element.file = name_;
        element.line = lineOf(node);
        element.isFromPack = isFromPack_;
        element.fields = attributes(node);
        if (element.isComponent()) {
            // Taken out of the fields because it belongs to the Element itself and isn't passed on
            // as a field of the component.
            if (auto found = element.fields.map().extract("enabled")) element.enabled = std::move(found.mapped());
            element.type = ComponentType::find(element.name);
            addNested(node, element.fields.map(), &element.lines);
        } else {
            for (const auto& inner : elementsIn(node)) element.inner.push_back(this->element(inner));
        }
        return element;
    }

    // An element without attributes or nested elements becomes its text, which is empty for an
    // empty element. Others become a map. Numbers stay text here.
    Data record(const pugi::xml_node& node) {
        if (!node.first_attribute() && node.first_child().type() != pugi::node_element) return node.text().get();
        Data::Map fields = attributes(node);
        addNested(node, fields);
        return fields;
    }

private:
    static constexpr size_t LargestFile = 200'000;  // in bytes; a file from a pack must not take long

    /// Throws when the elements are nested so deeply that reading them could exhaust the stack.
    void checkNesting() {
        struct : pugi::xml_tree_walker {
            pugi::xml_node tooDeep;
            bool for_each(pugi::xml_node& node) override {
                // Depth counts from 0 at the root element. Returning false ends the walk at the
                // first node that is too deep, and traverse() then returns false as well.
                if (depth() >= DeepestNesting) tooDeep = node;
                return !tooDeep;
            }
        } walker;
        if (!document_.traverse(walker)) throw DataError(at(lineOf(walker.tooDeep)) + "elements are nested too deeply");
    }

    static Data::Map attributes(const pugi::xml_node& node) {
        Data::Map fields;
        for (const auto& attribute : node.attributes()) fields[attribute.name()] = attribute.value();
        return fields;
    }

    /// Adds the nested elements as fields. Several elements of one name become a list.
    void addNested(const pugi::xml_node& node, Data::Map& fields,
                   std::map<std::string, std::vector<int>>* lines = nullptr) {
        // Counts by name tell a repeated element from a clash with an attribute. With three "row"
        // elements, the first is stored as a plain record, the second wraps it in a list and is
        // appended, and the third is appended. A single one therefore stays a plain record.
        std::map<std::string, int> counts;
        for (const auto& inner : elementsIn(node)) {
            int line = lineOf(inner), count = ++counts[inner.name()];
            if (lines) (*lines)[inner.name()].push_back(line);
            Data& field = fields[inner.name()];
            // At the first element of a name, a filled field can only come from an attribute.
            if (count == 1 && !field.isNull())
                throw DataError(at(line) + "'" + inner.name() + "' is an attribute of <" + node.name() + "> already");
            if (count == 2) field = Data::List{field};
            if (count == 1)
                field = record(inner);
            else
                field.list().push_back(record(inner));
        }
    }

    /// Returns the child elements. Text between them is an error, since it would be ignored silently.
    std::vector<pugi::xml_node> elementsIn(const pugi::xml_node& node) {
        std::vector<pugi::xml_node> elements;
        for (const auto& inner : node.children()) {
            // White space between elements doesn't get here, since the parser drops it by default.
            if (inner.type() != pugi::node_element)
                throw DataError(at(lineOf(node)) + "<" + node.name() + "> holds the stray text '" + inner.value() +
                                "'");
            elements.push_back(inner);
        }
        return elements;
    }

    std::string at(int line) const { return name_ + ":" + std::to_string(line) + ": "; }
    int lineAt(std::ptrdiff_t offset) {
        // Calls mostly come in file order, so counting continues from the previous offset.
        offset = std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(text_));
        if (offset < counted_) counted_ = 0, line_ = 1;
        line_ += int(std::count(text_.begin() + counted_, text_.begin() + offset, '\n'));
        counted_ = offset;
        return line_;
    }
    int lineOf(const pugi::xml_node& node) { return lineAt(node.offset_debug()); }

    std::string name_, text_;
    bool isFromPack_;
    pugi::xml_document document_;
    std::ptrdiff_t counted_ = 0;
    int line_ = 1;
};

// Collects paths relative to the root, with forward slashes on all platforms, so they can be
// passed on as asset names. A missing folder adds nothing. The set sorts the names and drops
// duplicates.
void addXmlFiles(const std::filesystem::path& root, const std::string& folder, std::set<std::string>& names) {
    if (!std::filesystem::is_directory(root / folder)) return;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder))
        if (entry.path().extension() == ".xml") names.insert(entry.path().lexically_relative(root).generic_string());
}

}  // namespace

// A line of 0 means the element's own.
std::string Element::error(const std::string& text, int otherLine) const {
    return file + ":" + std::to_string(otherLine ? otherLine : line) + ": " + text;
}

// The names are separated by white space, so "Shop Menu" gives two targets. A blank value or one
// that isn't text gives none and is an error.
std::vector<std::string> additionTargets(const Element& add) {
    const Data& to = add.fields["to"];
    std::istringstream names(to.isText() ? to.text() : "");
    std::vector<std::string> targets{std::istream_iterator<std::string>(names), {}};
    if (targets.empty()) throw DataError(add.error("<add to=\"...\"> names no object"));
    return targets;
}

const Element& SceneFiles::get(const std::string& name, const std::string& root) {
    const Element& element = read_.get(name, [&](const std::filesystem::path& folder) {
        Xml xml(folder, name);
        Element parsed = xml.element(xml.root());
        // Style files are left as they are: resolving a style in one would call styles() while it
        // is still loading them.
        if (root != "styles") applyStyles(parsed);
        return parsed;
    });
    // Checked outside the cache, so a file that was read before is still refused when another root
    // is asked for.
    if (element.name != root) throw DataError(element.error("<" + root + "> belongs here, not <" + element.name + ">"));
    return element;
}

const TextStyles& SceneFiles::styles() {
    // styles_ is set only after all files were read. If one throws, the next call tries again.
    if (!styles_) {
        std::vector<const Element*> files;
        for (const std::string& file : list("styles")) files.push_back(&get(file, "styles"));
        styles_.emplace(files);
    }
    return *styles_;
}

// Changes the tree in place, children first, and removes "style" from each Text once it is
// resolved.
void SceneFiles::applyStyles(Element& element) {
    for (Element& inner : element.inner) applyStyles(inner);
    if (element.name != "Text") return;
    auto style = element.fields.map().extract("style");
    if (!style) return;
    // Fetched outside the try block, so an error in a style file keeps its own place and isn't
    // reported at this Text.
    const TextStyles& known = styles();
    try {
        const Data::Map& fields = known.fields(style.mapped().text());
        // insert() skips fields that exist, so the Text's own attributes win: with size="30" it
        // stays at 30 even if the style says 24.
        element.fields.map().insert(fields.begin(), fields.end());
    } catch (const DataError& error) {
        throw DataError(element.error(error.what()));
    }
}

// Looks only in the game's own folder, so styles come from there and not from packs.
std::vector<std::string> SceneFiles::list(const std::string& folder) {
    std::set<std::string> names;
    addXmlFiles(game().options.assets, folder, names);
    return {names.begin(), names.end()};
}

// Includes the packs. A template that several roots have is listed once, and get() later takes it
// from the first of them.
std::vector<std::string> SceneFiles::listTemplates() {
    std::set<std::string> names;
    for (const AssetSearch::Root& root : state<AssetSearch>().roots()) addXmlFiles(root->folder, "templates", names);
    return {names.begin(), names.end()};
}

Data readXmlRecord(const std::filesystem::path& folder, const std::string& name) {
    Xml xml(folder, name);
    return xml.record(xml.root());
}

}  // namespace engine
