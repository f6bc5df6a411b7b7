/*
 * Walks the project's code, scenes, templates and data, and gathers the texts and the errors in
 * one Scan. Each file gets a scanner of its own, which guesses the folder of its tables from the
 * path and then runs one of the four scan methods. What a file declares about its texts must be
 * applied before its contents are walked, and fields that were declared but not met can be told
 * only afterwards. An exception ends the scan of that one file and becomes an error.
 */
#include "scan.h"

#include <algorithm>
#include <cctype>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>
#include <set>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace language {
namespace {

using nlohmann::json;

/// The functions that translate the English texts among their arguments.
const std::set<std::string, std::less<>> translatingFunctions{
    "GetLocalizedString", "translatable", "SetLocalizationTextKey", "ShowToastMessage", "toast",
    "AddClickEvent",      "OpenPopup"};

// The parameter is unsigned because std::isalpha is undefined for the negative values that bytes
// of UTF-8 text can have as char.
bool isLetter(unsigned char c) { return std::isalpha(c); }
bool isInName(unsigned char c) { return std::isalnum(c) || c == '_'; }

/// A label such as "x2" or "3/5" needs no translation.
bool hasWord(const std::string& text) {
    return std::ranges::adjacent_find(text, [](char a, char b) { return isLetter(a) && isLetter(b); }) != text.end();
}

/// For "events/solo/dice/board.xml", returns the deepest of events, events/solo, ... that ROOT/texts has.
fs::path folderOf(const fs::path& root, fs::path file) {
    // The file's own name takes part in the search, so events/solo/dice/board is tried before
    // events/solo/dice.
    file.replace_extension();
    // An empty path means that the file belongs to no module. Otherwise the loop stops at the
    // first name at the latest, so a module without tables still gets a folder, ROOT/texts/events
    // for example.
    if (!fs::is_directory("src" / *file.begin())) return {};
    while (file.has_parent_path() && !fs::is_directory(root / "texts" / file)) file = file.parent_path();
    return root / "texts" / file;
}

/// Adds the texts of one file to a Scan.
class FileScanner {
public:
    /// The first folder of `pathFromModule` is the file's module, if it has one.
    FileScanner(Scan& scan, fs::path root, fs::path file, const fs::path& pathFromModule)
        : scan_(scan),
          root_(std::move(root)),
          file_(std::move(file)),
          content_(readFile(file_)),
          folder_(folderOf(root_, pathFromModule)) {}

    // A small lexer: it steps over line comments and literals, so that a function's name inside
    // them is no call, and takes names whole, so that "mytoast(" is not "toast(". After a call it
    // goes on at the parenthesis, so nested calls are looked at too, and a text can be added
    // twice.
    void scanCode() {
        const std::string_view code = content_;
        for (size_t at = 0; at < code.size();) {
            const size_t begin = at;
            if (code.substr(at).starts_with("//")) {
                // Without a further line break this is npos, which ends the loop.
                at = code.find('\n', at);
            } else if (code[at] == '"' || code[at] == '\'') {
                at = endOfLiteral(at);
            } else if (isInName(code[at])) {
                while (at < code.size() && (isInName(code[at]) || isDigitSeparator(at))) at++;
                // The name may end the file. content_[size()] is then a null character, whereas
                // reading a string_view there would be undefined.
                if (content_[at] == '(' && translatingFunctions.contains(code.substr(begin, at - begin)))
                    for (const std::string& text : literalArguments(at + 1)) add(text, std::ptrdiff_t(begin));
            } else {
                at++;
            }
        }
    }

    // Unlike a data file, a scene needs no <?texts?>, and declared fields that it lacks are no
    // error.
    void scanScene() { scanObject(parseXml()); }

    void scanXmlData() {
        // Files without the declaration are not even parsed, so malformed XML in them goes
        // unreported.
        if (content_.find("<?texts") == content_.npos) return;
        scanRecord(parseXml());
        reportMissingFields();
    }

    void scanJsonData() {
        // Here the parser must run first, so malformed JSON is an error even in a file without
        // "$texts".
        const json data = json::parse(content_);
        if (!data.contains("$texts")) return;
        declare(data["$texts"].value("table", ""), data["$texts"].value("fields", ""));
        scanValue(data, false);
        reportMissingFields();
    }

private:
    std::string location(std::ptrdiff_t offset) const {
        // JSON values have no offset, and pugixml gives -1 for a node that does not exist.
        if (offset < 0) return file_;
        return file_.string() + ":" + std::to_string(1 + std::count(content_.begin(), content_.begin() + offset, '\n'));
    }

    // Drops texts without a letter, which lets callers pass the empty string of an absent field.
    // One letter is enough here: "x2" as an argument of toast is kept, although hasWord refuses
    // it.
    void add(const std::string& text, std::ptrdiff_t offset = -1) {
        if (std::ranges::any_of(text, isLetter)) scan_.uses.push_back({text, location(offset), folder_});
    }

    /// Applies what the file says about its texts.
    void declare(const std::string& table, const std::string& fields) {
        // A declared table replaces the folder guessed from the path, but stays under the same
        // root.
        if (!table.empty()) folder_ = root_ / "texts" / table;
        std::istringstream names(fields);
        for (std::string name; names >> name;) fields_[name] = false;
    }

    // The lookup also marks the field as found, which reportMissingFields relies on.
    bool isTextField(const std::string& name) {
        const auto field = fields_.find(name);
        if (field == fields_.end()) return false;
        field->second = true;
        return true;
    }

    // Must follow the walk. It reveals a misspelt field, whose texts would otherwise be left out
    // silently.
    void reportMissingFields() {
        for (const auto& [name, wasFound] : fields_)
            if (!wasFound) scan_.errors.push_back(file_.string() + ": the file has no field named " + name);
    }

    // In 1'000 the quote belongs to the number. Taken for the start of a literal, it would hide
    // the code after it. The caller has already passed a name's first character, so at - 1 exists.
    bool isDigitSeparator(size_t at) const {
        return content_[at] == '\'' && std::isdigit(static_cast<unsigned char>(content_[at - 1]));
    }

    /// Returns the position after the closing quote.
    size_t endOfLiteral(size_t at) const {
        // A backslash takes the next character with it, so \" does not end the literal. A line
        // break does, which limits what a stray quote can hide. The result may lie past the end of
        // the content, so callers must compare it with the size.
        const char quote = content_[at++];
        while (at < content_.size() && content_[at] != quote && content_[at] != '\n')
            at += content_[at] == '\\' ? 2 : 1;
        return at + 1;
    }

    /// The string literals up to the end of a call, or up to a lambda or list in it. Adjacent literals are joined.
    std::vector<std::string> literalArguments(size_t at) const {
        // For toast("Hi " "you", f("x")) this gives "Hi you" and "x". The comma ends the joining,
        // and the last parenthesis takes the depth to -1, which ends the loop.
        std::vector<std::string> all;
        bool joins = false;
        for (int depth = 0; at < content_.size() && depth >= 0 && content_[at] != '{' && content_[at] != '[';) {
            if (content_[at] == '"') {
                const size_t begin = std::exchange(at, endOfLiteral(at));
                if (!std::exchange(joins, true)) all.emplace_back();
                // The JSON parser resolves escapes such as \n and \". One that JSON lacks, such as
                // \x41, throws, and the rest of the file is not scanned.
                all.back() += json::parse(content_.substr(begin, at - begin)).get<std::string>();
                continue;
            }
            const unsigned char c = content_[at++];
            if (c == '(') depth++;
            if (c == ')') depth--;
            if (!std::isspace(c)) joins = false;
        }
        return all;
    }

    /// Applies <?texts table="..." fields="..."?>, which the game skips, and returns the root element.
    pugi::xml_node parseXml() {
        // By default pugixml drops processing instructions. Trimming makes an indented text equal
        // to its key. The document is a member because the returned node points into it.
        const auto parsed = document_.load_buffer(content_.data(), content_.size(),
                                                  pugi::parse_default | pugi::parse_trim_pcdata | pugi::parse_pi);
        if (!parsed) throw std::runtime_error(parsed.description());
        for (const pugi::xml_node node : document_.children()) {
            if (node.type() != pugi::node_pi || node.name() != std::string_view("texts")) continue;
            // An instruction's value is one plain string. Wrapped as an element, it is split into
            // attributes by the parser.
            pugi::xml_document element;
            if (!element.load_string(("<texts " + std::string(node.value()) + "/>").c_str()))
                throw std::runtime_error("<?texts ...?> is malformed");
            declare(element.first_child().attribute("table").value(),
                    element.first_child().attribute("fields").value());
        }
        return document_.document_element();
    }

    /// A component's field is an attribute or a nested element.
    static std::string fieldOf(pugi::xml_node component, const char* name) {
        // A missing component or field gives an empty string, so callers need not test for it.
        return component.attribute(name).as_string(component.child_value(name));
    }

    void scanObject(pugi::xml_node object) {
        const pugi::xml_node label = object.child("MultiLanguage_TextSet"), text = object.child("Text");
        for (const char* key : {"localizationKey", "localizationInputKey"})
            add(fieldOf(label, key), label.offset_debug());

        add(fieldOf(object, "msgTerm"), object.offset_debug());  // the message of a tutorial's step

        const std::string shown = fieldOf(text, "text");
        if (hasWord(shown)) add(shown, text.offset_debug());
        // A template may supply the label, so its absence here proves nothing. The text is
        // collected in either case.
        const bool mayInheritLabel = object.attribute("template") || object.name() == std::string_view("override");
        if (hasWord(shown) && !label && !mayInheritLabel)
            scan_.errors.push_back(location(text.offset_debug()) + ": \"" + shown +
                                   "\" stays English without <MultiLanguage_TextSet/>");

        scanTextFields(object);
        for (const pugi::xml_node child : object.children()) scanObject(child);
    }

    void scanTextFields(pugi::xml_node element) {
        for (const pugi::xml_attribute field : element.attributes())
            if (isTextField(field.name())) add(field.value(), element.offset_debug());
    }

    // With fields="title", both <title>Hi</title> and <item title="Hi"/> give "Hi".
    void scanRecord(pugi::xml_node record) {
        if (isTextField(record.name())) add(record.child_value(), record.offset_debug());
        scanTextFields(record);
        for (const pugi::xml_node child : record.children()) scanRecord(child);
    }

    // An array passes isText on to its elements, so all strings of "hints": ["One", "Two"] count
    // when hints is declared. An object starts afresh, and its members' own names decide.
    void scanValue(const json& value, bool isText) {
        if (isText && value.is_string()) add(value.get<std::string>());
        if (value.is_array())
            for (const json& element : value) scanValue(element, isText);
        if (value.is_object())
            for (const auto& [name, member] : value.items())
                if (name != "$texts") scanValue(member, isTextField(name));
    }

    Scan& scan_;
    // The order matters: members are initialized as declared, content_ reads file_, and folder_
    // needs root_.
    fs::path root_, file_;
    std::string content_;
    fs::path folder_;
    std::map<std::string, bool> fields_;  // those that players read, and whether the file has them
    pugi::xml_document document_;
};

}  // namespace

Scan scanProject() {
    Scan scan;
    auto scanFiles = [&](const fs::path& root, const fs::path& folder, const char* extension,
                         void (FileScanner::*scanFile)()) {
        for (const fs::path& file : filesIn(folder)) {
            if (file.extension() != extension) continue;
            fs::path fromModule = file.lexically_relative(folder);
            // These folders stand above the module: parts/shop/door.xml is treated as
            // shop/door.xml.
            if (const fs::path first = *fromModule.begin(); first == "additions" || first == "parts")
                fromModule = fromModule.lexically_relative(first);
            try {
                (FileScanner(scan, root, file, fromModule).*scanFile)();
            } catch (const std::exception& error) {
                // The uses found before the exception stay in the scan.
                scan.errors.push_back(file.string() + ": " + error.what());
            }
        }
    };
    // All code gets its tables under the first root, assets, since src belongs to no pack.
    for (const char* extension : {".h", ".cpp"})
        scanFiles(assetRoots().front(), "src", extension, &FileScanner::scanCode);
    for (const fs::path& root : assetRoots()) {
        scanFiles(root, root / "scenes", ".xml", &FileScanner::scanScene);
        scanFiles(root, root / "templates", ".xml", &FileScanner::scanScene);
        scanFiles(root, root / "data", ".xml", &FileScanner::scanXmlData);
        scanFiles(root, root / "data", ".json", &FileScanner::scanJsonData);
    }
    return scan;
}

}  // namespace language
