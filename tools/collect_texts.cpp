// collect_texts           adds the texts of scenes and code that the English table lacks, and lists what other tables lack
// collect_texts --check   fails, naming them, when there are any, or when words of a scene would stay English
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <vector>

#include "engine/data.h"
#include "engine/scene_file.h"
#include "engine/storage.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

using Table = std::map<std::string, std::string>;

const fs::path tables = "assets/data/MultiLanguage";

struct Found {
    std::map<std::string, std::string> texts;  // and where each stands
    std::vector<std::string> withoutLabel;

    void add(const std::string& text, const std::string& place) {
        if (std::regex_search(text, std::regex("[A-Za-z]{2}"))) texts.try_emplace(text, place);
    }
};

std::string contents(const fs::path& file) {
    std::string text;
    if (!readFile(file, text)) throw std::runtime_error("can't read " + file.string());
    return text;
}

// ---- scenes

void collect(const Element& element, Found& found) {
    const Element* text = nullptr;
    bool labelled = element.fields.has("template") || element.name == "override";  // its template has the label
    for (const Element& inner : element.inner) {
        if (inner.name == "Text") text = &inner;
        if (inner.name == "MultiLanguage_TextSet") {
            labelled = true;
            for (const char* key : {"localizationKey", "localizationInputKey"})
                if (inner.fields.has(key)) found.add(inner.fields[key].asText(), inner.error(""));
        }
        collect(inner, found);
    }
    if (!text || !text->fields.has("text")) return;
    size_t before = found.texts.size();
    std::string words = text->fields["text"].asText();
    found.add(words, text->error(""));
    if (found.texts.size() > before && !labelled) found.withoutLabel.push_back(text->error("\"" + words + "\""));
}

// ---- tables

/// The lists of tips, wherever they stand in the table.
void collectTips(const Data& data, const std::string& file, Found& found) {
    if (data.isList())
        for (const Data& element : data.list()) collectTips(element, file, found);
    if (!data.isMap()) return;
    for (const auto& [key, value] : data.map()) {
        if (key != "tips") {
            collectTips(value, file, found);
            continue;
        }
        for (const Data& tip : value.list()) found.add(tip.asText(), file + ": ");
    }
}

// ---- code

/// The literals among the arguments that begin there; neighbours make one text.
std::vector<std::string> literals(const std::string& code, size_t at) {
    std::vector<std::string> all;
    bool joins = false;
    for (int depth = 0; at < code.size() && depth >= 0 && code[at] != '{' && code[at] != '['; at++) {
        if (code[at] == '"') {
            size_t begin = at++;
            while (at < code.size() && code[at] != '"') at += code[at] == '\\' ? 2 : 1;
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
    static const std::regex comment(R"((^|\n) *//[^\n]*)");
    std::string code = std::regex_replace(contents(file), comment, "$1");
    for (std::sregex_iterator call(code.begin(), code.end(), calls), end; call != end; ++call)
        for (const std::string& text : literals(code, size_t(call->position() + call->length())))
            found.add(text, file.string() + ": ");
}

Found collectAll() {
    Found found;
    SceneFiles files("assets");
    for (auto [folder, root] : {std::pair{"scenes", "scene"}, {"templates", "object"}})
        for (const std::string& name : files.list(folder))
            collect(files.get(name, name.starts_with("scenes/parts/")       ? "part"
                                    : name.starts_with("scenes/additions/") ? "additions"
                                                                            : root),
                    found);
    const std::string tips = "assets/data/tips.json";
    collectTips(Data::fromJson(contents(tips)), tips, found);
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

std::set<std::string> placeholders(const std::string& text) {
    static const std::regex placeholder(R"(\{\d\}|\[\[[^\]]*\]\])");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), std::sregex_token_iterator()};
}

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

void checkEnglish(const Found& found, const Table& english, Report& report) {
    for (const auto& [text, place] : found.texts)
        if (!english.contains(text))
            report.fault(place + "not in the English table, tools/texts adds it: " + text);
    for (const std::string& place : found.withoutLabel)
        report.fault(place + " stays English without <MultiLanguage_TextSet/>");
}

void checkTranslation(const fs::path& file, const Table& english, bool listMissing, Report& report) {
    Table table = readTable(file);
    for (const auto& [key, text] : table)
        if (placeholders(text) != placeholders(key))
            report.fault(file.string() + ": other placeholders than in: " + key);
    if (!listMissing) return;
    for (const auto& [key, text] : english)
        if (!table.contains(key)) std::printf("%s lacks: %s\n", file.c_str(), key.c_str());
}

void addTo(Table& english, const Found& found) {
    for (const auto& [text, place] : found.texts) english.try_emplace(text, text);
    Data data = Data::Map();
    for (const auto& [key, text] : english) data[key] = text;
    writeFile(tables / "en.json", data.toJson(4) + "\n");
}

}  // namespace

int main(int count, char** words) {
    bool onlyCheck = count == 2 && !std::strcmp(words[1], "--check");
    if (count > 1 && !onlyCheck) {
        std::fprintf(stderr, "collect_texts [--check]\n");
        return 2;
    }
    Found found = collectAll();
    Table english = readTable(tables / "en.json");
    if (!onlyCheck) addTo(english, found);

    Report report;
    checkEnglish(found, english, report);
    for (const auto& file : fs::directory_iterator(tables))
        if (file.path().filename() != "Languages.json") checkTranslation(file, english, !onlyCheck, report);
    return report.faults() ? 1 : 0;
}
