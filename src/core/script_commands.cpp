#include "core/script_commands.h"

#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"

namespace vantorel {

namespace {

void store(const std::string& key, const std::string& value) {
    if (const auto whole = numberIn<int>(value)) return MyDB::SETDATA(key, *whole);
    if (const auto decimal = numberIn<float>(value); decimal && value.find('.') != value.npos)
        return MyDB::SETDATA(key, *decimal);
    if (value == "true" || value == "false") return SPrefs::SetBool(key, value == "true");
    MyDB::SETDATA(key, value);
}

Data stored(const std::string& key) {
    // A value is stored if reading it with two different defaults gives the same result.
    if (const int value = SPrefs::GetInt(key, 0); value == SPrefs::GetInt(key, 1)) return value;
    if (const float value = SPrefs::GetFloat(key, 0); value == SPrefs::GetFloat(key, 1)) return toData(value);
    if (const bool value = SPrefs::GetBool(key, false); value == SPrefs::GetBool(key, true)) return value;
    if (const std::string value = SPrefs::GetString(key, "0"); value == SPrefs::GetString(key, "1")) return value;
    return {};
}

}  // namespace

void addCoreCommands() {
    auto& script = state<ScriptCommands>();
    script.commands["set"] = [](const Arguments& arguments) {
        store(arguments.at(1, "a key"), arguments.at(2, "a value"));
    };
    script.values["stored"] = stored;
}

}  // namespace vantorel
