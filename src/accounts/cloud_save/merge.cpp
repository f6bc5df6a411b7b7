/*
 * Decides field by field what a device and its cloud save take from each other. Merging changes
 * the local save, while building a write only returns fields. Progress numbers keep the greater
 * value in both directions. Other fields are merged only if the history doesn't know their cloud
 * value, and the history then records them. The same test removes such fields from a write, and
 * clearLedger has to come after that, because it looks at the balances that remain.
 */
#include "accounts/cloud_save/merge.h"

#include <algorithm>
#include <climits>
#include <ranges>
#include <set>

#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/daily_marks.h"
#include "core/store/db_keys.h"
#include "progression/progress_keys.h"

namespace vantorel {
namespace {

// ---- progress. Each function gives the same result for either order of its arguments, so all devices agree.

void keepGreater(auto& counts, const auto& others) {
    // A name that only the others have starts at 0 here: 1:3, 2:1 with 2:2, 4:1 gives 1:3, 2:2,
    // 4:1.
    for (const auto& [name, count] : others) counts[name] = std::max(counts[name], count);
}

TruckData unite(TruckData a, const TruckData& b) {
    keepGreater(a.levelsInfo, b.levelsInfo);
    return a;
}

UpgradeData unite(UpgradeData a, const UpgradeData& b) {
    keepGreater(a.upgradesInfo, b.upgradesInfo);
    // The set drops duplicates and sorts, so b, a with c, b gives a, b, c in either order.
    std::set<std::string> unlocked(a.unlockedUpgrades.begin(), a.unlockedUpgrades.end());
    unlocked.insert(b.unlockedUpgrades.begin(), b.unlockedUpgrades.end());
    a.unlockedUpgrades.assign(unlocked.begin(), unlocked.end());
    return a;
}

/// Returns an empty text if neither side has the record.
template <class Record>
std::string unitedJson(const std::optional<Record>& a, const std::optional<Record>& b) {
    return a || b ? toJson(unite(a.value_or(Record()), b.value_or(Record()))) : "";
}

/// A key list starts over with each truck, so only the lists of the same truck can be combined.
std::string unitedKeys(const SaveContents& a, const SaveContents& b) {
    const int truck = std::max(a.number(DBKeys::LastTruckUnlocked), b.number(DBKeys::LastTruckUnlocked));
    SaveContents::Keys keys;
    for (const SaveContents* side : {&a, &b}) {
        // With truck 3 on the device and 2 in the cloud, only the device's list counts. If both
        // have truck 3, lists of 2 and 4 keys give 4 entries, numbered from 1, each with the
        // greater Item2.
        if (side->number(DBKeys::LastTruckUnlocked) < truck) continue;
        keys.resize(std::max(keys.size(), side->keys.size()));
        for (size_t i = 0; i < side->keys.size(); i++)
            keys[i] = {int(i) + 1, std::max(keys[i].Item2, side->keys[i].Item2)};
    }
    return keys.empty() ? "" : toJson(keys, Enums::AsNumbers);
}

// ---- what other devices have written

/// Returns the fields whose value in the cloud is another device's, with all marks of the same daily feature.
std::set<std::string> newsIn(const SaveContents& cloud, const CloudHistory& history) {
    std::set<std::string> news;
    std::set<CloudField::Rule> features;
    for (const CloudField& field : cloudFields()) {
        const auto stored = cloud.values.find(field.name);
        if (field.rule == CloudField::Progress || stored == cloud.values.end() ||
            history.contains(field.name, stored->second))
            continue;
        news.insert(field.name);
        if (field.isDailyMark()) features.insert(field.rule);
    }
    // A second pass is needed because a feature can become news after some of its marks were
    // passed over. Marks that the cloud lacks are added too, so that a write can't mix two
    // devices' marks.
    for (const CloudField& field : cloudFields())
        if (features.contains(field.rule)) news.insert(field.name);
    return news;
}

// ---- the merge into a device

void mergeValue(const CloudField& field, const Data& value, LocalSave& save, OfflineLedger& ledger) {
    int64_t number = value.asInt();
    std::optional<int> local = save.number(field.key);
    if (field.rule == CloudField::Balance) {
        // The amount taken isn't in the cloud's figure yet. With 500 in the cloud, 120 taken and
        // 350 here, the balance becomes 380; with 100, 120 and no local value it becomes 0, not
        // -20.
        number -= ledger.take(field);
        local = local.value_or(0);
    }
    if (local) number = std::max<int64_t>(number, *local);
    // The number is 64 bits wide until here, so that a large value is capped at INT_MAX instead of
    // wrapping.
    save.setNumber(field.key, int(std::min<int64_t>(number, INT_MAX)));
}

void mergeDailyMarks(CloudField::Rule feature, const SaveContents& device, const SaveContents& cloud, LocalSave& save) {
    const auto marksIn = [feature](const SaveContents& side) {
        Data::Map marks;
        for (const CloudField& field : cloudFields())
            if (const auto found = side.values.find(field.name); field.rule == feature && found != side.values.end())
                marks.insert(*found);
        return marks;
    };
    const Data::Map marks = mergeDailyMarks(feature, marksIn(device), marksIn(cloud));
    for (const CloudField& field : cloudFields()) {
        const auto found = marks.find(field.name);
        if (field.rule != feature || found == marks.end()) continue;
        if (field.isText())
            save.setText(field.key, found->second.text());
        else
            save.setNumber(field.key, int(found->second.asInt()));
    }
}

/// A level below the highest unlocked one was passed, so it gets at least the stars up to its key.
void fillPassedLevels(TruckData& truck, int highestUnlocked, const KeySubLevelOf& keySubLevel) {
    // Levels missing from the map aren't added. With 12 as the highest unlocked, level 9 at 0 gets
    // its key's sub-level, while level 12 stays at 0.
    for (auto& [level, won] : truck.levelsInfo)
        if (won == 0 && level < highestUnlocked) won = keySubLevel(level);
}

}  // namespace

void mergeCloudSave(const SaveContents& cloud, LocalSave& save, CloudHistory& history, OfflineLedger& ledger,
                    const TruckTable& table, const KeySubLevelOf& keySubLevel) {
    const auto truckNumbers = std::views::keys(cloud.trucks);
    // Read before anything is merged, since unitedKeys must see the device's own last truck and
    // not one raised by the cloud. The cloud's truck numbers are passed in because trucks.at below
    // needs an entry for each of them.
    const SaveContents device = SaveContents::of(save, {truckNumbers.begin(), truckNumbers.end()}, table);

    // Worked out before the loop, which adds to the history that newsIn compares with.
    const std::set<std::string> news = newsIn(cloud, history);
    std::set<CloudField::Rule> features;
    for (const CloudField& field : cloudFields()) {
        const auto found = cloud.values.find(field.name);
        if (found == cloud.values.end()) continue;
        const auto& [name, value] = *found;
        const bool isNew = field.rule == CloudField::Progress || news.contains(name);
        if (isNew && field.isDailyMark())
            features.insert(field.rule);
        else if (isNew)
            mergeValue(field, value, save, ledger);
        // Recorded whether it was merged or not. If the cloud still has this value next time, it
        // isn't news, and the device's own later value stands.
        if (field.rule != CloudField::Progress) history.merged(name, value);
    }
    // The marks of one feature depend on each other, so they are merged together, once per
    // feature.
    for (const CloudField::Rule feature : features) mergeDailyMarks(feature, device, cloud, save);
    // An unreadable record on the device stays as it is, because GameDataSave keeps a copy of it when it reloads.
    const auto store = [&](const std::string& key, const std::string& json) {
        if (!device.rejected.contains(key)) save.setText(key, json);
    };
    store(ProgressKeys::KeysOfLevels, unitedKeys(device, cloud));

    // Read from the save after the values were merged, so a level unlocked on another device
    // counts.
    const int highestUnlocked = save.number(DBKeys::LastHighestLevelUnlocked).value_or(0);
    for (const auto& [truck, theirs] : cloud.trucks) {
        const SaveContents::Truck& ours = device.trucks.at(truck);
        if (theirs.levels) {
            TruckData levels = unite(ours.levels.value_or(TruckData()), *theirs.levels);
            fillPassedLevels(levels, highestUnlocked, keySubLevel);
            store(GameDataSave::keyOf(GameDataSave::Level, truck), toJson(levels));
        }
        if (theirs.upgrades)
            store(GameDataSave::keyOf(GameDataSave::Upgrade, truck), unitedJson(ours.upgrades, theirs.upgrades));
    }
}

CloudWrite writeOver(const SaveContents& cloud, const SaveContents& device) {
    const auto add = [&](Data::Map& fields, const std::string& name, Data value) {
        if (!cloud.rejected.contains(name) && !device.rejected.contains(name)) fields[name] = std::move(value);
    };
    CloudWrite write;
    for (const CloudField& field : cloudFields()) {
        // The type is tested before the rule, since a key list can't be compared as a number.
        if (field.type == CloudField::KeyList)
            add(write.global, field.name, unitedKeys(device, cloud));
        else if (field.rule == CloudField::Progress)
            add(write.global, field.name, std::max(device.number(field.name), cloud.number(field.name)));
        else if (const auto found = device.values.find(field.name); found != device.values.end())
            add(write.global, field.name, found->second);
    }
    for (const auto& [truck, ours] : device.trucks) {
        const auto found = cloud.trucks.find(truck);
        const SaveContents::Truck theirs = found == cloud.trucks.end() ? SaveContents::Truck() : found->second;
        Data::Map& fields = write.trucks[truck];
        add(fields, GameDataSave::keyOf(GameDataSave::Level, truck), unitedJson(ours.levels, theirs.levels));
        add(fields, GameDataSave::keyOf(GameDataSave::Upgrade, truck), unitedJson(ours.upgrades, theirs.upgrades));
    }
    return write;
}

bool keepNewsInCloud(CloudWrite& write, const SaveContents& cloud, const CloudHistory& history) {
    const std::set<std::string> news = newsIn(cloud, history);
    for (const std::string& field : news) write.global.erase(field);
    // True also if the write didn't hold those fields.
    return !news.empty();
}

void keepOnlyProgress(CloudWrite& write) {
    for (const CloudField& field : cloudFields())
        if (field.rule != CloudField::Progress) write.global.erase(field.name);
}

// A balance that was removed from the write keeps its ledger amount, so that a later merge can
// still subtract it.
void clearLedger(OfflineLedger& ledger, const CloudWrite& write) {
    for (const CloudField& field : cloudFields())
        if (field.rule == CloudField::Balance && write.global.contains(field.name)) ledger.take(field);
}

}  // namespace vantorel
