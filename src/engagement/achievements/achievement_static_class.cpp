/*
 * Stores the progress as JSON maps in the save: amounts and dates by kind, and upgrade states by
 * truck. AddAmount goes through SetAmount, which also stamps the date and raises the update
 * signal, while keepAfterClaim writes the amount alone. Until the feature is unlocked, amounts
 * read as 0 and changes are dropped.
 */
#include "engagement/achievements/achievement_static_class.h"

#include <map>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "engagement/achievements/achievement_keys.h"
#include "engagement/achievements/stored_json.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

using Keys = AchievementKeys;

// A missing map or entry gives the type's default, such as 0 or false.
template <class Value, class Key>
Value valueIn(const char* key, const Key& entry) {
    const auto& map = storedJson<std::map<Key, Value>>(key);
    if (!map) return {};
    const auto found = map->find(entry);
    return found == map->end() ? Value{} : found->second;
}

// The whole map is read and written back for one entry, so the other entries survive.
template <class Key, class Value>
void write(const char* key, const Key& entry, const Value& value) {
    auto map = storedJson<std::map<Key, Value>>(key).value_or(std::map<Key, Value>{});
    map[entry] = value;
    SPrefs::SetString(key, toJson(map));
}

}  // namespace

// A highest level of 1 is still locked, and 2 is unlocked.
bool AchievementStaticClass::IsUnlocked() { return highestLevelUnlocked() > UnlockedAt; }

void AchievementStaticClass::AddAmount(Achievements kind, int addAmount) {
    SetAmount(kind, GetAmount(kind) + addAmount);
}

void AchievementStaticClass::SetAmount(Achievements kind, int amount) {
    if (!IsUnlocked()) return;
    write(Keys::ProgressDictKey, kind, amount);
    write(Keys::ProgressDateDictKey, kind, GameUtilities::Now().text());
    // This comes last, so that listeners read the new amount and date.
    onPanelUpdate().raise();
}

Signal<>& AchievementStaticClass::onPanelUpdate() {
    // The local type gives this signal a state of its own, apart from any other Signal<>.
    struct PanelUpdate : Signal<> {};
    return state<PanelUpdate>();
}

void AchievementStaticClass::keepAfterClaim(Achievements kind, int amount) {
    if (IsUnlocked()) write(Keys::ProgressDictKey, kind, amount);
}

int AchievementStaticClass::GetAmount(Achievements kind) {
    return IsUnlocked() ? valueIn<int>(Keys::ProgressDictKey, kind) : 0;
}

std::optional<Date> AchievementStaticClass::GetAchievemetScoreDate(Achievements kind) {
    return Date::parse(valueIn<std::string>(Keys::ProgressDateDictKey, kind));
}

void AchievementStaticClass::AddUpgradeTruck(int truckNo, bool status) {
    // A truck once stored as true isn't written again, so it counts once. A stored false can still
    // become true.
    if (!IsUnlocked() || IsTruckUpgarded(truckNo)) return;
    write(Keys::TotalTrucksUpgardedKey, truckNo, status);
    if (status) AddAmount(Achievements::CompleteAllUpgradesForRestaurant, 1);
    UserManager::UpdatedUserIfRequire();
}

bool AchievementStaticClass::IsTruckUpgarded(int truckNo) {
    return valueIn<bool>(Keys::TotalTrucksUpgardedKey, truckNo);
}

void AchievementStaticClass::DeleteAllData() {
    // The claims and the number of rounds are kept under other keys and stay.
    for (const char* key : {Keys::ProgressDictKey, Keys::ProgressDateDictKey, Keys::TotalTrucksUpgardedKey})
        SPrefs::DeleteKey(key);
}

}  // namespace vantorel
