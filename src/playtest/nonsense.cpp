/*
 * Adds script commands that print the keys of the save, store broken values under them, and check
 * that the player gains nothing by it. `stored_keys` prints a type and a key in the form in which
 * `nonsense` takes them, so that a script can go through the save key by key. `keep_balances`
 * records the highest balances in a text file and `expect_no_gain` compares the stored ones with
 * it; the file outlives the process, so a `kill` may come between the two.
 */
#include "playtest/nonsense.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <map>
#include <string>

#include "core/store/cryptor.h"
#include "core/store/sprefs.h"
#include "core/store/used_keys.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/script/commands.h"
#include "playtest/ledger.h"

namespace vantorel {
namespace {

constexpr const char* Plain = "Plain";  // the type of an entry that isn't encrypted

// `huge` doesn't fit into 64 bits, `cut` ends inside a JSON string, and `bytes` needs its explicit
// length because it contains a zero.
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
    // The loop above knows only what this run has used, while this one goes through the whole
    // store and leaves out the keys that are hashes.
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

using Balances = std::map<RewardType, int64_t>;

// A file that doesn't exist gives an empty map, which lets `keep_balances` start a new one.
// Reading stops at the first pair that doesn't parse.
Balances readBalances(const Arguments& arguments) {
    Balances balances;
    std::ifstream file(arguments.at(1, "a file"));
    int64_t amount = 0;
    for (std::string name; file >> name >> amount;) balances[fromData<RewardType>(name)] = amount;
    return balances;
}

/// Calls back for each balance that a player could gain by a damaged save.
void eachBalance(const std::function<void(RewardType, int64_t)>& callback) {
    for (const LedgerGroup& group : ledgerGroups())
        for (const RewardType type : group.types) callback(type, storedBalance(type));
}

void keepBalances(const Arguments& arguments) {
    // The old amounts must be read first, because opening the file for writing empties it. With
    // 500 in the file, a balance of 300 leaves 500, and one of 700 makes it 700.
    Balances most = readBalances(arguments);
    eachBalance([&](RewardType type, int64_t amount) { most[type] = std::max(most[type], amount); });
    std::ofstream file(arguments.at(1, "a file"));
    for (const auto& [type, amount] : most) file << nameOf(type) << " " << amount << "\n";
    // Flushing brings out a write error that the buffer would still hide.
    if (!file.flush()) throw ScriptError("the file can't be written");
}

void expectNoGain(const Arguments& arguments) {
    const Balances most = readBalances(arguments);
    // A wrong file name ends here too, since it reads as an empty map.
    if (most.empty()) throw ScriptError("the file has no balances");
    std::string gains;
    eachBalance([&](RewardType type, int64_t amount) {
        // at() needs each type of the ledger groups in the file, and `keep_balances` writes them
        // all.
        if (const int64_t before = most.at(type); amount > before)
            gains += " " + nameOf(type) + " " + std::to_string(before) + " -> " + std::to_string(amount);
    });
    if (!gains.empty()) throw ScriptError("the player has gained" + gains);
}

}  // namespace

void addNonsenseCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("stored_keys", "Prints the type and name of each value in the save that this run has used.",
                 printKeys);
    commands.add("nonsense TYPE KEY KIND", "Stores nonsense under a key of the save. Follow it with `kill`.",
                 replaceValue);
    commands.add("keep_balances FILE", "Writes the balances into a file, or raises those in it that are lower.",
                 keepBalances);
    commands.add("expect_no_gain FILE", "Fails when a balance is higher than in the file.", expectNoGain);
}

}  // namespace vantorel
