#include "playtest/nonsense.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>

#include "core/store/cryptor.h"
#include "core/store/sprefs.h"
#include "core/store/used_keys.h"
#include "engine/platform/storage.h"
#include "engine/script/commands.h"

namespace vantorel {
namespace {

constexpr const char* Plain = "Plain";  // the type of an entry that isn't encrypted

const std::map<std::string, std::string>& kindsOfNonsense() {
    static const std::map<std::string, std::string> kinds = {
        {"word", "nonsense"},
        {"empty", ""},
        {"huge", "99999999999999999999"},
        {"largest", "2147483647"},
        {"negative", "-2147483648"},
        {"minus", "-1"},
        {"fraction", "0.5"},
        {"nan", "nan"},
        {"bytes", std::string("\xff\xfe\0\x80\xc3(", 6)},
        {"long", std::string(1'000'000, 'x')},
        {"cut", R"({"list": [{"id": 1, "name": "a)"},
        {"list", R"([1, null, {"a": []}, "b"])"},
        {"object", R"({"a": {"b": -1}})"},
        {"null", "null"},
        {"deep", std::string(100'000, '[')},
        {"date", "12/31/9999 23:59:59"},
    };
    return kinds;
}

void printKeys(const Arguments&) {
    for (const UsedKey& used : usedKeys())
        std::printf("key %s %s\n", toData(used.type).text().c_str(), used.key.c_str());
    SPrefs::plainPreferences().each([](const std::string& key, const std::string&) {
        if (!Cryptor::isHash(key)) std::printf("key %s %s\n", Plain, key.c_str());
    });
}

void replaceValue(const Arguments& arguments) {
    const std::string& type = arguments.at(1, "the type of a key");
    const std::string& key = arguments.at(2, "a key");
    const auto nonsense = kindsOfNonsense().find(arguments.at(3, "a kind of nonsense"));
    if (nonsense == kindsOfNonsense().end()) {
        std::string known;
        for (const auto& [name, text] : kindsOfNonsense()) known += " " + name;
        throw ScriptError("'" + arguments.all[3] + "' is not one of" + known);
    }
    if (type == Plain)
        SPrefs::plainPreferences().set(key, nonsense->second);
    else
        storeNonsense(fromData<StoredType>(type), key, nonsense->second);
}

}  // namespace

void addNonsenseCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("stored_keys", "Prints the type and name of each value in the save that this run has used.",
                 printKeys);
    commands.add("nonsense TYPE KEY KIND", "Stores nonsense under a key of the save. Follow it with `kill`.",
                 replaceValue);
}

}  // namespace vantorel
