// collect_texts: adds new texts to their modules' language tables, and lists what is missing, wrong or unused.
// collect_texts --check: changes nothing, and fails when something is missing or wrong.
// collect_texts --shared: lists the texts of one or two words that several files use. They may mean two things.
// collect_texts --merge FOLDER: first takes the missing translations from a translator's files, such as FOLDER/fr.json.
#include <algorithm>
#include <cstdio>
#include <set>
#include <string_view>

#include "check_translation.h"
#include "scan.h"
#include "tables.h"

namespace language {
namespace {

using Sources = std::map<fs::path, Tables>;

std::set<std::string> keysOf(const Tables& tables) {
    std::set<std::string> keys;
    for (const auto& [code, table] : tables)
        for (const auto& [key, text] : table) keys.insert(key);
    return keys;
}

/// The first use of each text that no table holds.
std::vector<Use> newTexts(const std::vector<Use>& uses, const Sources& sources) {
    std::set<std::string> known;
    for (const auto& [folder, tables] : sources) known.merge(keysOf(tables));
    std::vector<Use> found;
    for (const Use& use : uses)
        if (known.insert(use.text).second) found.push_back(use);
    return found;
}

/// Gives every table of a folder the folder's new and old keys. The translations are left empty.
void addToTables(const std::vector<Use>& texts, Sources& sources) {
    for (const Use& use : texts)
        if (!use.folder.empty()) sources[use.folder][english][use.text] = use.text;
    for (auto& [folder, tables] : sources) {
        const auto keys = keysOf(tables);
        for (const std::string& code : mainLanguageCodes()) {
            for (const std::string& key : keys) tables[code].try_emplace(key, code == english ? key : "");
            writeTable(tableFile(folder, code), tables[code]);
        }
    }
}

/// Fills the gaps of all tables from a translator's files, and keeps all other translations. FOLDER/shop/fr.json may
/// also have texts that no table has.
void mergeTranslations(const fs::path& folder, Sources& sources, Errors& errors) {
    std::map<std::string, std::vector<fs::path>> homes;  // the folders that have a text
    for (const auto& [home, tables] : sources)
        for (const std::string& key : keysOf(tables)) homes[key].push_back(home);

    for (const std::string& code : mainLanguageCodes())
        for (const fs::path& file : filesIn(folder)) {
            if (file.filename() != tableFile("", code)) continue;
            const fs::path ownFolder = file.parent_path().lexically_relative(folder);
            for (const auto& [key, text] : readTable(file)) {
                auto& found = homes[key];
                if (found.empty() && ownFolder != ".") found.push_back("assets/texts" / ownFolder);
                if (found.empty()) errors.push_back(file.string() + ": no table has: " + key);
                for (const fs::path& home : found)
                    if (Translation& translation = sources[home][code][key]; isMissing(translation)) translation = text;
            }
        }
}

void mergeOtherLanguages(const fs::path& folder, Tables& tables) {
    for (auto& [code, table] : tables)
        for (const fs::path& file : filesIn(folder))
            if (file.filename() == tableFile("", code))
                for (const auto& [key, text] : readTable(file))
                    if (Translation& translation = table[key]; isMissing(translation)) translation = text;
}

void checkTables(const fs::path& folder, Tables tables, Errors& errors) {
    const auto keys = keysOf(tables);
    for (const std::string& code : mainLanguageCodes())
        for (const std::string& key : keys) {
            const std::string file = tableFile(folder, code);
            const Translation& translation = tables[code][key];
            if (isMissing(translation))
                errors.push_back(file + ": no translation of: " + key);
            else
                checkTranslation(file, code, key, translation, tables[english][key], errors);
        }
}

/// Checks the languages that have one file each. Texts that they lack are no error.
void checkOtherLanguages(const Tables& tables, const Table& englishTexts, Errors& errors) {
    for (const auto& [code, table] : tables)
        for (const auto& [key, text] : table)
            if (const auto found = englishTexts.find(key); found != englishTexts.end() && !isMissing(text))
                checkTranslation(tableFile(otherLanguagesFolder, code), code, key, text, found->second, errors);
}

/// Drops the texts that the game no longer has.
void cleanOtherLanguages(Tables& tables, const Table& englishTexts) {
    for (auto& [code, table] : tables) {
        std::erase_if(table, [&](const auto& row) { return !englishTexts.contains(row.first); });
        writeTable(tableFile(otherLanguagesFolder, code), table);
    }
}

/// Lists the texts that some languages still show in English.
void printGaps(const Tables& tables, const Table& englishTexts) {
    for (const auto& [key, text] : englishTexts) {
        std::string codes;
        for (const auto& [code, table] : tables)
            if (const auto found = table.find(key); found == table.end() || isMissing(found->second))
                codes += " " + code;
        if (!codes.empty()) std::printf("not translated into%s: %s\n", codes.c_str(), key.c_str());
    }
}

void printUnused(const std::vector<Use>& uses, const Sources& sources) {
    std::set<std::string> used;
    for (const Use& use : uses) used.insert(use.text);
    for (const auto& [folder, tables] : sources)
        for (const std::string& key : keysOf(tables))
            if (!used.contains(key)) std::printf("%s: unused: %s\n", folder.c_str(), key.c_str());
}

void printShared() {
    std::map<std::string, std::map<std::string, std::string>> locations;  // by text and file
    for (const Use& use : scanProject().uses)
        locations[use.text].try_emplace(use.location.substr(0, use.location.find(':')), use.location);
    for (const auto& [text, files] : locations) {
        if (files.size() < 2 || std::ranges::count(text, ' ') > 1) continue;
        std::printf("%s\n", text.c_str());
        for (const auto& [file, location] : files) std::printf("    %s\n", location.c_str());
    }
}

bool collectTexts(bool onlyCheck, const fs::path& translations) {
    auto [uses, errors] = scanProject();
    Sources sources = readSources();
    Tables others = readOtherLanguages();
    if (!translations.empty()) {
        mergeTranslations(translations, sources, errors);
        mergeOtherLanguages(translations, others);
    }
    if (!onlyCheck) addToTables(newTexts(uses, sources), sources);
    const Table englishTexts = merge(sources)[english];  // throws on a conflict
    if (!onlyCheck) cleanOtherLanguages(others, englishTexts);

    for (const Use& use : newTexts(uses, sources))
        errors.push_back(use.location + ": no table has \"" + use.text + "\". " +
                         (use.folder.empty() ? "Say which table gets this file's texts (see docs/texts.md)."
                                             : "Run tools/texts to add it."));
    for (const auto& [folder, tables] : sources) checkTables(folder, tables, errors);
    checkOtherLanguages(others, englishTexts, errors);

    printUnused(uses, sources);
    if (!onlyCheck) printGaps(others, englishTexts);
    for (const std::string& error : errors) std::printf("%s\n", error.c_str());
    return errors.empty();
}

}  // namespace
}  // namespace language

int main(int count, char** arguments) try {
    const std::string_view option = count > 1 ? arguments[1] : "";
    const bool onlyCheck = option == "--check" && count == 2, merges = option == "--merge" && count == 3;
    const bool listsShared = option == "--shared" && count == 2;
    if (count > 1 && !onlyCheck && !merges && !listsShared) {
        std::fprintf(stderr, "Usage: tools/texts [--check | --shared | --merge FOLDER]\n");
        return 2;
    }
    if (listsShared) return language::printShared(), 0;
    return language::collectTexts(onlyCheck, merges ? arguments[2] : "") ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
