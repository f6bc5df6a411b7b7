/*
 * Gives scripts a command that writes to the save and a value that reads from it. A script passes
 * bare text, so store() picks the type from how the text looks, and stored() probes the types in
 * turn.
 */
#include "core/store/script_words.h"

#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/game.h"
#include "engine/play/script.h"

namespace vantorel {

namespace {

void store(const std::string& key, const std::string& value) {
    if (const auto whole = numberIn<int>(value)) return MyDB::SETDATA(key, *whole);
    // Text that isn't an int needs a point to become a float.
    if (const auto decimal = numberIn<float>(value); decimal && value.find('.') != value.npos)
        return MyDB::SETDATA(key, *decimal);
    if (value == "true" || value == "false") return SPrefs::SetBool(key, value == "true");
    MyDB::SETDATA(key, value);
}

// An absent key returns both defaults, so the two answers differ and the next type is tried. An
// int wins over other types under the same key.
Data stored(const std::string& key) {
    // Where two defaults give the same answer, it is the stored one.
    if (const int value = SPrefs::GetInt(key, 0); value == SPrefs::GetInt(key, 1)) return value;
    if (const float value = SPrefs::GetFloat(key, 0); value == SPrefs::GetFloat(key, 1)) return toData(value);
    if (const bool value = SPrefs::GetBool(key, false); value == SPrefs::GetBool(key, true)) return value;
    if (const std::string value = SPrefs::GetString(key, "0"); value == SPrefs::GetString(key, "1")) return value;
    return {};
}

}  // namespace

void addStoreWords() {
    auto& vocabulary = state<Vocabulary>();
    vocabulary.commands["set"] = [](const Words& words) { store(words.at(1, "a key"), words.at(2, "a value")); };
    vocabulary.values["stored"] = stored;
}

}  // namespace vantorel
