// The source files of the language tables. A main language has a file in each ROOT/texts/FOLDER, where FOLDER is MODULE
// or MODULE/FEATURE. Each other language has one file, assets/texts/CODE.json, and shows English where that has a gap.
// Paths are relative to the repository, in which the tools run.
#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace language {

namespace fs = std::filesystem;

/// A text, or an object that maps plural forms to texts. An empty text counts as missing.
using Translation = nlohmann::json;
inline bool isMissing(const Translation& translation) { return translation.is_null() || translation == ""; }
/// Maps a key, which is the English text, to its translation.
using Table = std::map<std::string, Translation>;
/// Maps a language code to its table.
using Tables = std::map<std::string, Table>;

inline constexpr const char* english = "en";
/// Holds Languages.json and the merged tables, which the game reads.
inline constexpr const char* mergedFolder = "assets/data/MultiLanguage";
inline constexpr const char* otherLanguagesFolder = "assets/texts";

/// The folders that are laid out like assets/. The first is assets/ itself, and the others are the packs' sources.
std::vector<fs::path> assetRoots();
/// The codes that Languages.json lists.
std::vector<std::string> languageCodes();
std::vector<std::string> mainLanguageCodes();

/// The files in a folder and its subfolders, sorted. A folder that does not exist has none.
std::vector<fs::path> filesIn(const fs::path& folder);
std::string readFile(const fs::path&);

inline fs::path tableFile(const fs::path& folder, const std::string& code) { return folder / (code + ".json"); }
/// Leaves the file alone when it already has this content.
void writeTable(const fs::path& file, const Table&);

/// Throws when the file is malformed or holds a key twice.
Table readTable(const fs::path& file);
/// Reads the files of the main languages, by folder. Throws when one is malformed, holds a key twice or is of no main
/// language.
std::map<fs::path, Tables> readSources();
Tables readOtherLanguages();
/// Returns one table for each main language. Throws when two files translate a key differently, and names both.
Tables merge(const std::map<fs::path, Tables>& sources);

}  // namespace language
