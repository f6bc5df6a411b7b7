// Adds the texts of scenes, records and code that the English table lacks, and tells which other tables lack them.
// With --check it changes nothing, and fails when there are any or when words of a scene would stay English.
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/assets/scene_file.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

using Table = std::map<std::string, std::string>;

// The paths in this program are relative, so it has to be started in the folder that holds assets
// and src.
const fs::path tables = "assets/data/MultiLanguage";

/// The files and folders of assets/data with words for the player, and the fields that hold them.
const std::map<std::string, std::set<std::string>> records{{"menus", {"ItemName"}},
                                                           {"trucks.xml", {"name"}},
                                                           {"rewards.xml", {"Name", "Description"}},
                                                           {"tips.json", {"tips"}}};

// The text itself is the key, so a text that is used in many places is listed once, with the first
// place where it was found.
struct Found {
    std::map<std::string, std::string> texts;  // and where each stands
    std::vector<std::string> withoutLabel;

    // Two neighbouring letters make a word: "OK" is collected, while "x3" or "12/30" is not. The
    // result is also true for a text that is already known, because the caller still has to check
    // the label at each further place.
    bool add(const std::string& text, const std::string& place) {  // false: there is nothing to translate
        static const std::regex word("[A-Za-z]{2}");
        if (!std::regex_search(text, word)) return false;
        texts.try_emplace(text, place);
        return true;
    }
};

// Throws rather than returning an empty text, since an unread file would look like one without any
// texts.
std::string contents(const fs::path& file) {
    std::string text;
    if (!readFile(file, text)) throw std::runtime_error("can't read " + file.string());
    return text;
}

// ---- scenes

void collect(const Element& element, Found& found) {
    // Only the element's own Text counts here. Those deeper down are handled by the recursive
    // calls, each of which works out its own label.
    const Element* text = nullptr;
    bool labelled = element.fields.has("template") || element.name == "override";  // its template has the label
    for (const Element& inner : element.inner) {
        if (inner.name == "Text") text = &inner;
        if (inner.name == "MultiLanguage_TextSet") {
            labelled = true;
            // Keys given on the label are English texts too, and may differ from what the Text
            // element shows.
            for (const char* key : {"localizationKey", "localizationInputKey"})
                if (inner.fields.has(key)) found.add(inner.fields[key].asText(), inner.error(""));
        }
        collect(inner, found);
    }
    // This waits until the loop has ended, because the label may stand after the Text among the
    // inner elements.
    if (!text || !text->fields.has("text")) return;
    std::string words = text->fields["text"].asText();
    // The text is added first, whether or not it has a label. Without words there is nothing to
    // translate, so no label is missed.
    if (found.add(words, text->error("")) && !labelled) found.withoutLabel.push_back(text->error("\"" + words + "\""));
}

// ---- records

void collect(const Data& data, const std::set<std::string>& fields, bool isShown, const std::string& place,
             Found& found) {
    // isShown passes through lists unchanged, but each field of a map sets it anew by its own
    // name. With the field "tips", {"tips": ["One", "Two"]} gives both texts, while a map inside a
    // listed field starts again from the names of its own fields.
    if (isShown && data.isText()) found.add(data.text(), place);
    if (data.isList())
        for (const Data& element : data.list()) collect(element, fields, isShown, place, found);
    if (data.isMap())
        for (const auto& [name, value] : data.map()) collect(value, fields, fields.contains(name), place, found);
}

// ---- code

/// The literals among the arguments that begin there; neighbours make one text.
std::vector<std::string> literals(const std::string& code, size_t at) {
    // For toast("Hello " "you", "Bye") the result is "Hello you" and "Bye": only white space
    // between two literals keeps them joined, and the comma sets joins back to false.
    std::vector<std::string> all;
    bool joins = false;
    // The call's own bracket is already behind `at`, so its closing bracket takes depth to -1 and
    // ends the loop. Literals in nested calls are taken as well. A { or [ ends the search, so the
    // body of a lambda among the arguments isn't read.
    for (int depth = 0; at < code.size() && depth >= 0 && code[at] != '{' && code[at] != '['; at++) {
        if (code[at] == '"') {
            // After a backslash two characters are skipped, so an escaped quote doesn't end the
            // literal. The loop stops on the closing quote, and the `at++` of the outer loop then
            // steps over it.
            size_t begin = at++;
            while (at < code.size() && code[at] != '"') at += code[at] == '\\' ? 2 : 1;
            // The literal is decoded as JSON with its quotes, so that \n or \" becomes the
            // character that the game would look up in the table.
            std::string text = Data::fromJson(code.substr(begin, at + 1 - begin)).asText();
            if (!joins) all.emplace_back();
            all.back() += text;
            joins = true;
            continue;
        }
        if (code[at] == '(') depth++;
        if (code[at] == ')') depth--;
        if (!std::isspace(static_cast<unsigned char>(code[at]))) joins = false;
    }
    return all;
}

void collect(const fs::path& file, Found& found) {
    // What translates the English text that it is given:
    static const std::regex calls(
        R"(\b(GetLocalizedString|translatable|SetLocalizationTextKey|ShowToastMessage|toast|AddClickEvent|OpenPopup)\()");
    // Only comments that fill their line are removed. A // after other code stays, because it may
    // be part of a literal.
    static const std::regex comment(R"((^|\n) *//[^\n]*)");
    // The iterators below point into this string, so it has to live as long as the loop.
    std::string code = std::regex_replace(contents(file), comment, "$1");
    // A match includes the opening bracket, so its end is where the first argument begins.
    for (std::sregex_iterator call(code.begin(), code.end(), calls), end; call != end; ++call)
        for (const std::string& text : literals(code, size_t(call->position() + call->length())))
            found.add(text, file.string() + ": ");
}

// Returns names relative to assets/data, which is how collectAll passes them to readXmlRecord. A
// place that is no folder is returned as it is, and subfolders aren't searched.
std::vector<std::string> filesOf(const std::string& place) {
    const fs::path data = "assets/data";
    if (!fs::is_directory(data / place)) return {place};
    std::vector<std::string> files;
    for (const auto& file : fs::directory_iterator(data / place))
        files.push_back(fs::relative(file.path(), data).string());
    return files;
}

// Scenes come first, then records, then code. As the first place is kept, a text that is in a
// scene and in the code is reported with the scene.
Found collectAll() {
    Found found;
    SceneFiles files("assets");
    for (auto [folder, root] : {std::pair{"scenes", "scene"}, {"templates", "object"}})
        for (const std::string& name : files.list(folder))
            collect(files.get(name, name.starts_with("scenes/parts/")       ? "part"
                                    : name.starts_with("scenes/additions/") ? "additions"
                                                                            : root),
                    found);
    // Collecting starts with isShown false, so a text counts only once one of the listed fields
    // has been entered.
    for (const auto& [place, fields] : records)
        for (const std::string& file : filesOf(place)) {
            bool isXml = file.ends_with(".xml");
            Data data = isXml ? readXmlRecord("assets/data", file) : Data::fromJson(contents("assets/data/" + file));
            collect(data, fields, false, "data/" + file + ": ", found);
        }
    for (const auto& file : fs::recursive_directory_iterator("src"))
        if (file.path().extension() == ".cpp" || file.path().extension() == ".h") collect(file.path(), found);
    return found;
}

// ---- tables

Table readTable(const fs::path& file) {
    Table table;
    Data data = Data::fromJson(contents(file));
    for (const auto& [key, text] : data.map()) table[key] = text.asText();
    return table;
}

// Finds {0} to {9} and names in double square brackets. The result is a set, so a translation may
// change their order or repeat one: "{0} of {1}" agrees with "{1}: {0}".
std::set<std::string> placeholders(const std::string& text) {
    static const std::regex placeholder(R"(\{\d\}|\[\[[^\]]*\]\])");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), std::sregex_token_iterator()};
}

// Prints each fault at once and counts it. The count decides the exit code of main.
class Report {
public:
    void fault(const std::string& line) {
        std::printf("%s\n", line.c_str());
        faults_++;
    }
    int faults() const { return faults_; }

private:
    int faults_ = 0;
};

// After addTo the table has every text that was found, so without --check only the missing labels
// can be reported here.
void checkEnglish(const Found& found, const Table& english, Report& report) {
    for (const auto& [text, place] : found.texts)
        if (!english.contains(text)) report.fault(place + "not in the English table, tools/texts adds it: " + text);
    for (const std::string& place : found.withoutLabel)
        report.fault(place + " stays English without <MultiLanguage_TextSet/>");
}

// The key is the English text, so it shows which placeholders the translation must have. The
// English table goes through the same check, since its wording may differ from its key.
void checkTranslation(const fs::path& file, const Table& translated, Report& report) {
    for (const auto& [key, text] : translated)
        if (placeholders(text) != placeholders(key))
            report.fault(file.string() + ": other placeholders than in: " + key);
}

// These lines are only information: they don't go through Report, so a missing translation leaves
// the exit code as it is.
void tellMissing(const Table& english, const std::map<std::string, Table>& translations) {
    for (const auto& [key, text] : english) {
        std::string without;
        for (const auto& [code, table] : translations)
            if (!table.contains(key)) without += " " + code;
        if (!without.empty()) std::printf("Not in%s: %s\n", without.c_str(), key.c_str());
    }
}

// try_emplace keeps the wording of a key that is already there, and a new text becomes its own
// translation. Keys that nothing uses any more stay in the table.
void addTo(Table& english, const Found& found) {
    for (const auto& [text, place] : found.texts) english.try_emplace(text, text);
    Data data = Data::Map();
    for (const auto& [key, text] : english) data[key] = text;
    if (!writeFile(tables / "en.json", data.toJson(4) + "\n")) throw std::runtime_error("can't write en.json");
}

}  // namespace

int main(int count, char** words) {
    bool onlyCheck = count == 2 && !std::strcmp(words[1], "--check");
    if (count > 1 && !onlyCheck) {
        std::fprintf(stderr, "collect_texts [--check]\n");
        return 2;
    }
    // Everything is collected before en.json is touched, so a file that can't be read ends the
    // program without a change.
    Found found = collectAll();
    Table english = readTable(tables / "en.json");
    if (!onlyCheck) addTo(english, found);

    Report report;
    checkEnglish(found, english, report);
    std::map<std::string, Table> translations;
    // This comes after addTo, so the English table is read back with the new texts and isn't named
    // as lacking them.
    for (const auto& file : fs::directory_iterator(tables)) {
        // This file lies among the tables but isn't treated as one.
        if (file.path().filename() == "Languages.json") continue;
        Table& table = translations[file.path().stem().string()] = readTable(file);
        checkTranslation(file, table, report);
    }
    if (!onlyCheck) tellMissing(english, translations);
    // Missing labels fail the run even without --check, because the program adds texts but can't
    // change scenes.
    return report.faults() ? 1 : 0;
}
