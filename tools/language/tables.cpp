/*
 * Finds, reads, writes and merges the JSON language tables. Languages.json lists the codes, and a
 * language counts as main unless it has a file directly in assets/texts. That split decides which
 * files readSources and readOtherLanguages take, and merge then joins the folders of each main
 * language. Nothing is cached: each call looks at the disk again, so adding or removing such a
 * file changes the language's kind at once.
 */
#include "tables.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <set>
#include <stdexcept>

namespace language {

using nlohmann::json;

std::vector<fs::path> assetRoots() {
    std::vector<fs::path> roots{"assets"};
    std::error_code ignored;  // a project need not have packs
    for (const auto& pack : fs::directory_iterator("content/packs", ignored))
        if (pack.is_directory()) roots.push_back(pack.path());
    // Directory order is unspecified. Sorting makes runs repeatable and keeps "assets" before
    // "content/packs/...", as callers of front() need.
    std::ranges::sort(roots);
    return roots;
}

std::vector<std::string> languageCodes() {
    std::vector<std::string> codes;
    for (const json& entry : json::parse(readFile(fs::path(mergedFolder) / "Languages.json")))
        codes.push_back(entry.at("LanguageCode").get<std::string>());
    return codes;
}

std::vector<std::string> mainLanguageCodes() {
    std::vector<std::string> codes = languageCodes();
    std::erase_if(codes, [](const std::string& code) { return fs::exists(tableFile(otherLanguagesFolder, code)); });
    return codes;
}

std::vector<fs::path> filesIn(const fs::path& folder) {
    std::vector<fs::path> files;
    // The iterator below would throw for a folder that does not exist.
    if (!fs::is_directory(folder)) return files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) files.push_back(entry.path());
    std::ranges::sort(files);
    return files;
}

std::string readFile(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("Cannot read " + file.string());
    return {std::istreambuf_iterator<char>(in), {}};
}

void writeTable(const fs::path& file, const Table& table) {
    // The map keeps its keys sorted, so equal tables give equal bytes and the comparison below
    // works.
    const std::string text = json(table).dump(4) + "\n";
    if (fs::exists(file) && readFile(file) == text) return;
    // A running game may read the file, and a second build may write it, at this very moment.
    const fs::path temporary = file.string() + "." + std::to_string(getpid());
    fs::create_directories(file.parent_path());
    // The flush brings a failed write to light before the rename, while the old file is still
    // whole.
    if (!(std::ofstream(temporary, std::ios::binary) << text << std::flush))
        throw std::runtime_error("Cannot write " + file.string());
    // The temporary file lies in the same folder, so the rename stays within one file system and
    // replaces the table in one step. Readers see the old or the new content, not a part.
    fs::rename(temporary, file);
}

Table readTable(const fs::path& file) try {
    // The parser would keep the last of two equal keys. A merge of two branches can leave such a pair.
    std::map<int, std::set<std::string>> keys;  // of the object that is open at each depth
    auto refuseRepeats = [&](int depth, json::parse_event_t event, const json& parsed) {
        // An object starts at the depth around it, and its keys come one deeper. Emptying the set
        // lets neighbours share keys: two translations may both have the plural form "one".
        if (event == json::parse_event_t::object_start) keys[depth + 1].clear();
        if (event == json::parse_event_t::key && !keys[depth].insert(parsed.get<std::string>()).second)
            throw std::runtime_error(file.string() + " holds this key twice: " + parsed.get<std::string>());
        return true;
    };
    return json::parse(readFile(file), refuseRepeats).get<Table>();
} catch (const json::exception& error) {
    // Adds the file, which the parser's message lacks. The errors for repeated keys and unreadable
    // files are of another type and pass through unchanged.
    throw std::runtime_error(file.string() + ": " + error.what());
}

std::map<fs::path, Tables> readSources() {
    const auto codes = mainLanguageCodes();
    std::map<fs::path, Tables> sources;
    for (const fs::path& root : assetRoots())
        for (const fs::path& file : filesIn(root / "texts")) {
            if (file.extension() != ".json" || file.parent_path() == otherLanguagesFolder) continue;
            const std::string code = file.stem();
            // Without this, the table of a mistyped code would be read but left out of every
            // merge.
            if (std::ranges::find(codes, code) == codes.end())
                throw std::runtime_error(file.string() + ": no main language has the code " + code);
            sources[file.parent_path()][code] = readTable(file);
        }
    return sources;
}

Tables readOtherLanguages() {
    Tables tables;
    // A file whose code Languages.json does not list is ignored.
    for (const std::string& code : languageCodes())
        if (const fs::path file = tableFile(otherLanguagesFolder, code); fs::exists(file))
            tables[code] = readTable(file);
    return tables;
}

Tables merge(const std::map<fs::path, Tables>& sources) {
    Tables merged;
    for (const std::string& code : mainLanguageCodes()) {
        Table& table = merged[code];
        std::map<std::string, fs::path> origins;
        for (const auto& [folder, tables] : sources) {
            if (!tables.contains(code)) continue;
            for (const auto& [key, text] : tables.at(code)) {
                // A gap in one folder must not conflict with a translation in another, and it
                // stays out of the result.
                if (isMissing(text)) continue;
                const fs::path file = tableFile(folder, code);
                const fs::path& first = origins.try_emplace(key, file).first->second;
                // try_emplace keeps the first translation. "Jouer" in two folders is fine, but
                // "Jouer" in one and "Lancer" in the other throws, and origins tells which file
                // came first.
                if (table.try_emplace(key, text).first->second != text)
                    throw std::runtime_error(first.string() + " and " + file.string() +
                                             " translate this key differently: " + key);
            }
        }
    }
    return merged;
}

}  // namespace language
