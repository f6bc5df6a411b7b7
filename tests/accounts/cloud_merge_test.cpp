/*
 * Checks how a cloud save and the device's save are united, in both directions. `merged` loads the
 * local fields into a memory device, merges in a cloud save built by `cloudWith`, and returns what
 * the device then holds. `written` goes the other way and returns the fields that a write to the
 * cloud would contain. Each call starts with a new device, so no case affects the next, and the
 * tests compare the returned fields with tables of expected ones.
 */
#include <gtest/gtest.h>

#include <climits>

#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/merge.h"
#include "records/access/save_access.h"
#include "support/memory_device.h"

using namespace vantorel;

namespace {

using Fields = Data::Map;

/// Puts the fields of truck 1 into their document, and all others into "GlobalData".
SaveContents cloudWith(const Fields& fields, const TruckTable& trucks) {
    std::vector<Document> documents{{saveDocuments("1") / "GlobalData", Fields(), 1},
                                    {saveDocuments("1") / "TruckDoc_1", Fields(), 1}};
    // The name alone decides: "TruckLevels_1" goes into the truck's document, "GameTotalCoins"
    // into the global one. "TruckLevels_2" would land in truck 1's document too.
    for (const auto& [name, value] : fields) documents[name.starts_with("Truck") ? 1 : 0].fields[name] = value;
    return SaveContents::of(documents, trucks);
}

Fields merged(const Fields& local, const Fields& cloud) {
    MemoryDevice device;
    device.values = local;
    CloudHistory history;
    OfflineLedger ledger(device, "1", true);
    mergeCloudSave(cloudWith(cloud, device.trucks()), device, history, ledger, device.trucks(),
                   [](int) { return MemoryDevice::KeySubLevel; });
    // An empty list of keys is dropped, so that tests can compare the whole map without naming it
    // each time.
    if (device.text("KeysOfLevels") == "") device.values.erase("KeysOfLevels");
    return device.values;
}

Fields written(const Fields& local, const Fields& cloud) {
    MemoryDevice device;
    device.values = local;
    CloudWrite write = writeOver(cloudWith(cloud, device.trucks()), SaveContents::of(device, {1}, device.trucks()));
    // Both documents are joined into one map, so a test can look a field up without knowing where
    // it belongs. `at` throws if the write has nothing for truck 1.
    write.global.merge(write.trucks.at(1));
    return write.global;
}

// Makes a list of keys with one slot for each digit: "210" gives slots 1, 2 and 3 with the states
// 2, 1 and 0.
std::string keys(const std::string& states) {
    Data::List slots;
    for (const char state : states)
        slots.emplace_back(Fields{{"Item1", int(slots.size()) + 1}, {"Item2", state - '0'}});
    return Data(slots).toJson();
}

TEST(CloudMerge, EachValueFollowsItsRule) {
    // Coins and the highest level keep the larger value, so 300 stays against 100, while the daily
    // reward fields take the cloud's even if it is smaller, as 1 replaces 9. A "4" in a text
    // becomes a number for `LifeStorage`, but a day made of digits stays a text.
    const struct {
        const char* name;
        Data local, cloud, expected;
    } cases[] = {
        {"GameTotalCoins", 300, 500, 500},
        {"GameTotalCoins", 300, 100, 300},
        {"LifeStorage", 2, 4, 4},
        {"LifeStorage", 2, "4", 4},
        {"LastHighestLevelUnlocked", 9, 7, 9},
        {"DailyRewardStreak", 9, 1, 1},
        {"DailyFirst6DaySaved", 3, 1, 1},
        {"DailyRewardClaimedDay", "b", "a", "a"},
        {"DailyRewardClaimedDay", "20261227", "20261226", "20261226"},  // stays a text
    };
    for (const auto& [name, local, cloud, expected] : cases) {
        const Fields before = local.isNull() ? Fields() : Fields{{name, local}};
        // Compared as JSON, where the text "4" and the number 4 look different.
        EXPECT_EQ(Data(merged(before, {{name, cloud}})).toJson(), Data(Fields{{name, expected}}).toJson());
    }
}

TEST(CloudMerge, ABalanceIsAdjustedByTheOfflineLedgerOnce) {
    // The ledger is subtracted from the cloud's balance, and the larger of that and the local
    // balance wins. 500 - 30 = 470 loses to 480 but beats 100; 500 + 50 = 550 beats 520; `INT_MAX`
    // + 9 stays at `INT_MAX`. The ledger is 0 afterwards, so the next merge doesn't count it
    // again.
    const struct {
        int local, ledger, cloud, expected;
    } cases[] = {{480, 30, 500, 480}, {100, 30, 500, 470}, {520, -50, 500, 550}, {5, -9, INT_MAX, INT_MAX}};
    for (const auto& [local, ledger, cloud, expected] : cases)
        EXPECT_EQ(merged({{"GameTotalDiamonds", local}, {"GameTotalDiamondsOfflinePrefix", ledger}},
                         {{"GameTotalDiamonds", cloud}}),
                  (Fields{{"GameTotalDiamonds", expected}, {"GameTotalDiamondsOfflinePrefix", 0}}));
}

TEST(CloudMerge, TheCandyFieldsUseTheCandyStoresKeys) {
    // The device's names for the three values; `cloud` below has the same values under the cloud's
    // names. Merging translates one way and writing the other.
    const Fields local{{"LastPosValue", 1}, {"LastAchivedPos", 2}, {"LastUpgradeCost", 150}};
    const Fields cloud{
        {"CandyStorageLastPosValue", 1}, {"CandyStorageLastAchivedPos", 2}, {"CandyLastUpgradeCost", 150}};
    EXPECT_EQ(merged({}, cloud), local);
    for (const auto& [name, value] : cloud) EXPECT_EQ(written(local, {}).at(name), value);
}

TEST(CloudMerge, ProgressIsUnitedInBothDirections) {
    // Entries are united one by one, and the higher value wins: the keys "210" and "0201" give
    // "2201", the longer list supplying the last slot. Keys belong to the latest truck, though, so
    // "1000" of truck 2 replaces "2222" of truck 1 as a whole.
    const struct {
        const char* name;
        Fields a, b;
        Data expected;
    } cases[] = {
        {"TruckLevels_1",
         {{"TruckLevels_1", R"({"levelsInfo":{"1":3,"2":1}})"}},
         {{"TruckLevels_1", R"({"levelsInfo":{"2":2,"3":1}})"}},
         R"({"levelsInfo":{"1":3,"2":2,"3":1}})"},
        {"TruckLevels_1",
         {{"TruckLevels_1", R"({"levelsInfo":{"1":3}})"}},
         {{"TruckLevels_1", ""}},
         R"({"levelsInfo":{"1":3}})"},
        {"TruckUpgrades_1",
         {{"TruckUpgrades_1", R"({"upgradesInfo":{"Pan":2,"Cup":0},"unlockedUpgrades":["Pan"]})"}},
         {{"TruckUpgrades_1", R"({"upgradesInfo":{"Cup":1,"Oven":1},"unlockedUpgrades":["Oven"]})"}},
         R"({"unlockedUpgrades":["Oven","Pan"],"upgradesInfo":{"Cup":1,"Oven":1,"Pan":2}})"},
        {"KeysOfLevels",
         {{"LastTruckUnlocked", 1}, {"KeysOfLevels", keys("210")}},
         {{"LastTruckUnlocked", 1}, {"KeysOfLevels", keys("0201")}},
         keys("2201")},
        {"KeysOfLevels",
         {{"LastTruckUnlocked", 1}, {"KeysOfLevels", keys("2222")}},
         {{"LastTruckUnlocked", 2}, {"KeysOfLevels", keys("1000")}},
         keys("1000")},
        {"BoxKeyCounter", {{"BoxKeyCounter", 2}}, {{"BoxKeyCounter", 7}}, 7},
        {"NoAds_PurchasedKey", {{"NoAds_PurchasedKey", 1}}, {{"NoAds_PurchasedKey", 0}}, 1},
    };
    // Each pair runs with its sides swapped and through both merging and writing, since progress
    // must come out the same whichever side has it.
    for (const auto& [name, a, b, expected] : cases)
        for (const Fields& result : {merged(a, b), merged(b, a), written(a, b), written(b, a)})
            EXPECT_EQ(result.at(name).toJson(), expected.toJson()) << name;
}

TEST(CloudMerge, APassedLevelGetsTheStarsUpToItsKey) {
    // With level 3 as the highest unlocked, level 2 must have been passed and rises from 0 to 2
    // stars. Level 1 keeps its single star, and level 3 stays at 0.
    const Fields cloud{{"LastHighestLevelUnlocked", 3}, {"TruckLevels_1", R"({"levelsInfo":{"1":1,"2":0,"3":0}})"}};
    EXPECT_EQ(merged({}, cloud).at("TruckLevels_1").text(), R"({"levelsInfo":{"1":1,"2":2,"3":0}})");
}

TEST(CloudMerge, OnlyTheCloudSavesFieldsAreMerged) {
    // `TruckLevels_2` has the form of a known field but sits in the document of truck 1, and it is
    // left out like the other two.
    EXPECT_EQ(merged({}, {{"Login_UserID", "7"}, {"CandyBoosterStorageLimit", 9}, {"TruckLevels_2", "{}"}}), Fields());
}

TEST(CloudMerge, ABadFieldIsSkippedAndNotOverwritten) {
    // Each entry breaks one rule, such as a wrong type, a fraction, a number beyond the range of
    // `int`, a value out of bounds or broken JSON.
    const Fields bad[] = {
        {{"GameTotalCoins", "many"}},
        {{"GameTotalCoins", 1.5}},
        {{"GameTotalCoins", 1LL << 40}},
        {{"SpinnerTimer", 5}},
        {{"LastTruckUnlocked", 4}},
        {{"LastHighestLevelUnlocked", 13}},
        {{"KeysOfLevels", "[1,"}},
        {{"KeysOfLevels", keys("07")}},
        {{"TruckLevels_1", "nonsense"}},
        {{"TruckLevels_1", R"({"levelsInfo":{"5":1}})"}},
        {{"TruckLevels_1", R"({"levelsInfo":{"1":4}})"}},
        {{"TruckUpgrades_1", R"({"upgradesInfo":{"Pan":"x"}})"}},
    };
    for (Fields cloud : bad) {
        // Taken before `LifeStorage` goes in, which could otherwise be the first entry.
        const std::string name = cloud.begin()->first;
        SCOPED_TRACE(Data(cloud).toJson());
        // A good field beside the bad one shows that only the bad one is skipped.
        cloud["LifeStorage"] = 4;
        EXPECT_TRUE(cloudWith(cloud, MemoryDevice::Trucks()).rejected.contains(name));
        EXPECT_EQ(merged({}, cloud), (Fields{{"LifeStorage", 4}}));
        // The write leaves the field out even where the device has a value of its own, as with
        // `SpinnerTimer`, so the cloud keeps what it has.
        EXPECT_FALSE(written({{"SpinnerTimer", "soon"}}, cloud).contains(name));
    }
    // The keys of an unknown truck say nothing about this one.
    const Fields later{{"LastTruckUnlocked", 4}, {"KeysOfLevels", keys("22")}};
    // The device keeps "10", although uniting the slots would have given "22".
    EXPECT_EQ(merged({{"KeysOfLevels", keys("10")}}, later).at("KeysOfLevels"), keys("10"));
    EXPECT_FALSE(written({}, later).contains("KeysOfLevels"));
}

}  // namespace
