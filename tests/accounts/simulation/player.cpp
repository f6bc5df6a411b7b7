/*
 * Makes the random changes to a device's save that the cloud save then has to merge. Each change
 * runs inside Device::play(), which checks the values before and after it, and some are followed
 * by a write to the cloud. Progress goes in a circle: win() earns keys on the last truck, and
 * visitMap() trades a full set for the next truck, whose levels can then be won. add() tells the
 * referee what was earned.
 */
#include "accounts/simulation/player.h"

#include <algorithm>

#include "accounts/identity/identity.h"
#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "progression/keys/keys_of_active_truck.h"

using namespace vantorel;

namespace simulation {
namespace {

using Keys = std::vector<KeysOfActiveTruck::Slot>;

int lastTruck() { return SPrefs::GetInt("LastTruckUnlocked"); }
void addTo(const char* key, int amount) { SPrefs::SetInt(key, SPrefs::GetInt(key) + amount); }
void raiseTo(const char* key, int value) { SPrefs::SetInt(key, std::max(SPrefs::GetInt(key), value)); }

Keys noKeys() {
    Keys keys;
    for (int level = 1; level <= LevelsOfATruck; level++) keys.push_back({level, KeyState::NotCollected});
    return keys;
}
Keys loadKeys() {
    const std::string json = SPrefs::GetString("KeysOfLevels");
    return json.empty() ? noKeys() : fromJson<Keys>(json);
}
void storeKeys(const Keys& keys) { SPrefs::SetString("KeysOfLevels", toJson(keys, Enums::AsNumbers)); }

}  // namespace

void Player::add(const Balance& balance, int amount) {
    referee_.note("    " + std::string(balance.field) + (amount < 0 ? " " : " +") + std::to_string(amount));
    MyDB::SaveRewardData(balance.type, amount);
    if (amount > 0) referee_.earned(balance, amount);
}

void Player::inPopup(Device& device, const std::function<void()>& action, std::optional<int> truck) {
    device.play(action);
    if (Identity::isSignedIn()) device.write(truck);
}

void Player::playLevel(Device& device) {
    // One call starts a level and a later one ends it, so that other actions can fall in between.
    // Only a win is followed by a write.
    device.isLevelRunning = !device.isLevelRunning;
    // LifeStorage counts down to 0 and then goes back to 5: (5 + 5) % 6 is 4, and (0 + 5) % 6 is
    // 5.
    if (device.isLevelRunning)
        return device.play(
            [] { SPrefs::SetInt("LifeStorage", (SPrefs::GetInt("LifeStorage") + 5) % 6); });  // 0 refills
    if (random_.chance(.1f)) return;

    const int truck = random_.chance(.8f) ? lastTruck() : random_.range(1, lastTruck() + 1);
    const auto [first, last] = service<TruckTable>().levels(truck);
    // With truck 2 and level 5 as the highest unlocked, this picks level 4 or 5.
    device.play([&, level = random_.range(first, std::min(last, highestLevelUnlocked()) + 1)] { win(truck, level); });
    device.write(truck);
}

void Player::win(int truck, int level) {
    referee_.note("    level " + std::to_string(level) + " is won");
    add(Balances.front(), random_.range(10, 60));
    SPrefs::SetInt("LastPlayedLevel", level);
    raiseTo("LastHighestLevelPlayed", level);
    raiseTo("LastHighestLevelCompleted", level);
    // The cap keeps the next truck's levels shut: winning level 6 of truck 2 leaves this at 6, and
    // visitMap() raises it to 7.
    raiseTo("LastHighestLevelUnlocked", std::min(level + 1, truck * LevelsOfATruck));
    auto& records = state<GameDataSave>();
    records.SaveLevel(level);
    if (truck != lastTruck() || records.GetTruckData(truck)->GetLevelStatus(level) < KeySubLevel) return;

    Keys keys = loadKeys();
    // Level 5 uses slot 1. A slot that already holds a key gives no second one, so winning the
    // level again doesn't raise BoxKeyCounter.
    KeyState& key = keys.at(size_t(level - 1) % LevelsOfATruck).Item2;
    if (key != KeyState::NotCollected) return;
    key = KeyState::Active;
    storeKeys(keys);
    addTo("BoxKeyCounter", 1);
}

void Player::visitMap(Device& device) {
    device.play([] {
        Keys keys = loadKeys();
        // The earlier trucks count as complete. On truck 2 with two keys the counter is 3 + 2 = 5,
        // below 6, so just the keys are stored. The third key makes 6, which opens truck 3 and its
        // first level, 7.
        int counter = (lastTruck() - 1) * LevelsOfATruck;
        for (auto& slot : keys) {
            if (slot.Item2 == KeyState::NotCollected) continue;
            slot.Item2 = KeyState::Collected;
            counter++;
        }
        raiseTo("BoxKeyCounter", counter);
        if (counter < lastTruck() * LevelsOfATruck || lastTruck() == Trucks) return storeKeys(keys);

        addTo("LastTruckUnlocked", 1);
        addTo("TotalKeysToCollect", LevelsOfATruck);
        raiseTo("LastHighestLevelUnlocked", counter + 1);
        storeKeys(noKeys());
        state<GameDataSave>().LoadData();
    });
}

void Player::upgrade(Device& device) {
    const int truck = random_.range(1, lastTruck() + 1), price = random_.range(10, 100);
    if (SPrefs::GetInt("GameTotalCoins") < price) return;
    const std::vector<std::string> items = service<TruckTable>().upgrades(truck);
    const auto buy = [&, item = random_.pick(items)] {
        referee_.note("    " + item + " of truck " + std::to_string(truck));
        add(Balances.front(), -price);
        state<GameDataSave>().SaveItemUpgrade(truck, item);
        state<GameDataSave>().SaveUnlockedItems(truck, {item});
    };
    inPopup(device, buy, truck);
}

void Player::earn(Device& device) {
    inPopup(device, [this] { add(random_.pick(Balances), random_.range(1, 20)); });
}

// Spending can hide an earning that was counted twice, so half of the balances are never spent.
void Player::spend(Device& device) {
    const Balance& balance = Balances[size_t(random_.range(0, int(Balances.size()) / 2))];
    // At most stock / 2 + 1 is spent, which never exceeds the stock: 1 of 1, or up to 6 of 10. No
    // write follows, so the cloud learns of it later.
    if (const int stock = MyDB::GetRewardData(balance.type); stock > 0)
        device.play([&] { add(balance, -random_.range(1, stock / 2 + 2)); });
}

void Player::purchase(Device& device) {
    inPopup(device, [this] {
        addTo("PurchaseCounter", 1);
        if (random_.chance(.3f)) SPrefs::SetInt("NoAds_PurchasedKey", 1);
        for (const char* key : {"LastPosValue", "LastAchivedPos", "LastUpgradeCost"}) addTo(key, 1);
    });
}

void Player::claimDailyReward(Device& device) {
    inPopup(device, [this] {
        // The devices share one day_, so each claim leaves a text of its own. Claim 8 stores the
        // number 1 and the text "day 8".
        day_++;
        SPrefs::SetInt(random_.pick(DailyNumbers), day_ % 7);  // these come round again
        SPrefs::SetString(random_.pick(DailyTexts), "day " + std::to_string(day_));
    });
}

}  // namespace simulation
