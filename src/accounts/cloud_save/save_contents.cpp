/*
 * Turns the raw values of a save, from the cloud's documents or from a device, into checked
 * contents. Both `of` functions drive a Parser and give it a function that looks up a value, so
 * either source passes the same checks. A failed check throws a DataError, which `attempt` catches
 * for that one field: the field lands in `rejected` with its reason, and the rest of the save is
 * still read.
 */
#include "accounts/cloud_save/save_contents.h"

#include <climits>
#include <functional>

#include "accounts/cloud_save/cloud_fields.h"
#include "core/store/db_keys.h"
#include "progression/progress_keys.h"

namespace vantorel {
namespace {

void require(bool condition, const char* otherwise) {
    if (!condition) throw DataError(otherwise);
}

int parseNumber(const Data& value, const CloudField& field, const TruckTable& table) {
    const int64_t number = value.asInt();
    // Only balances are added up with care. Everything else counts, and may be multiplied by what one of it is worth.
    const int64_t most = field.rule == CloudField::Balance ? INT_MAX : 100'000'000;
    // The range is symmetric, so a balance of INT_MIN is refused and any accepted one can be
    // negated. It also keeps the cast to int below lossless.
    require(number >= -most && number <= most, "the number is too large");
    // Zero passes as well: with 5 trucks, 0 to 5 are accepted and 6 is rejected.
    if (field.type == CloudField::TruckNumber)
        require(number >= 0 && number <= table.count(), "there is no such truck");
    // The upper bound is the last level of the last truck, whichever truck the player has reached.
    if (field.type == CloudField::LevelNumber)
        require(number >= 0 && number <= table.levels(table.count()).last, "there is no such level");
    return int(number);
}

SaveContents::Keys parseKeys(const std::string& json) {
    // No text and a JSON null both mean that there are no keys, which is not an error.
    if (json.empty() || json == "null") return {};
    auto keys = fromJson<SaveContents::Keys>(json);
    require(keys.size() <= KeysOfActiveTruck::MostLevelsOfATruck, "there is no such level");
    for (const auto& slot : keys)
        require(slot.Item2 >= KeyState::NotCollected && slot.Item2 <= KeyState::Collected, "a key's state is unknown");
    return keys;
}

// One bad entry discards the whole record. With a range of 11 to 20, an entry for level 21 also
// loses the valid one for level 11.
TruckData parseLevels(const std::string& json, TruckTable::Levels range) {
    auto levels = fromJson<TruckData>(json);
    for (const auto& [level, won] : levels.levelsInfo) {
        require(level >= range.first && level <= range.last, "the truck has no such level");
        require(won >= 0 && won <= TruckData::SubLevels, "there is no such sub-level");
    }
    return levels;
}

UpgradeData parseUpgrades(const std::string& json) {
    auto upgrades = fromJson<UpgradeData>(json);
    for (const auto& [item, level] : upgrades.upgradesInfo) require(level >= 0, "an upgrade level is negative");
    return upgrades;
}

class Parser {
public:
    explicit Parser(const TruckTable& table) : table_(table) {}

    void readGlobal(const std::function<Data(const CloudField&)>& valueOf) {
        for (const CloudField& field : cloudFields()) {
            const Data value = valueOf(field);
            // A missing field is neither stored nor rejected, so `number` later returns 0 for it.
            if (value.isNull()) continue;
            attempt(field.name, [&] {
                if (field.type == CloudField::KeyList)
                    contents.keys = parseKeys(value.text());
                else if (field.type == CloudField::Text)
                    contents.values[field.name] = value.text();
                else
                    contents.values[field.name] = parseNumber(value, field, table_);
            });
        }
        // Key states mean something only for the truck they belong to. This runs after the loop,
        // so the order of the fields doesn't matter, and `emplace` keeps a reason that is already
        // noted under the same name.
        if (contents.rejected.contains(DBKeys::LastTruckUnlocked)) {
            contents.keys.clear();
            contents.rejected.emplace(ProgressKeys::KeysOfLevels, "its truck is unknown");
        }
    }

    void readTruck(int truck, const std::function<Data(const std::string& name)>& valueOf) {
        // This creates the truck's entry even if both of its records turn out to be missing or
        // rejected.
        SaveContents::Truck& records = contents.trucks[truck];
        for (const auto type : {GameDataSave::Level, GameDataSave::Upgrade}) {
            const std::string name = GameDataSave::keyOf(type, truck);
            const Data json = valueOf(name);
            attempt(name, [&] {
                // Leaves only the lambda, so the other record is still read. A device gives empty
                // text for a missing key, a document gives null.
                if (json.isNull() || json.text().empty()) return;
                if (type == GameDataSave::Level)
                    records.levels = parseLevels(json.text(), table_.levels(truck));
                else
                    records.upgrades = parseUpgrades(json.text());
            });
        }
    }

    SaveContents contents;

private:
    // `parse` must assign its result only after all checks have passed, because nothing is rolled
    // back when it throws.
    void attempt(std::string_view field, const auto& parse) {
        try {
            parse();
        } catch (const DataError& error) {
            contents.rejected.emplace(field, error.what());
        }
    }
    const TruckTable& table_;
};

}  // namespace

SaveContents SaveContents::of(const std::vector<Document>& documents, const TruckTable& table) {
    constexpr std::string_view TruckPrefix = DataStructure::TruckDoc_;
    Parser parser(table);
    for (const Document& document : documents) {
        if (!document.exists()) continue;
        if (document.id() == DataStructure::GlobalData)
            parser.readGlobal([&](const CloudField& field) { return document[field.name]; });
        if (!document.id().starts_with(TruckPrefix)) continue;
        // A suffix that isn't a number becomes 0, which fails the range check below and is
        // rejected like any unknown truck.
        const int truck = numberIn<int>(document.id().substr(TruckPrefix.size())).value_or(0);
        if (truck >= 1 && truck <= table.count())
            parser.readTruck(truck, [&](const std::string& name) { return document[name]; });
        else
            parser.contents.rejected.emplace(document.id(), "there is no such truck");
    }
    // A member isn't moved implicitly on return, so without `std::move` the contents would be
    // copied.
    return std::move(parser.contents);
}

SaveContents SaveContents::of(const LocalSave& save, const std::vector<int>& trucks, const TruckTable& table) {
    Parser parser(table);
    parser.readGlobal([&](const CloudField& field) { return field.valueIn(save); });
    // The numbers go to the table as they are, so the caller must pass only trucks that it has.
    for (const int truck : trucks)
        parser.readTruck(truck, [&](const std::string& key) { return save.text(key).value_or(""); });
    return std::move(parser.contents);
}

int SaveContents::number(const char* field) const {
    // A rejected field isn't in `values` either and also gives 0. Look in `rejected` to tell the
    // two apart.
    const auto found = values.find(field);
    return found == values.end() ? 0 : int(found->second.asInt());
}

}  // namespace vantorel
