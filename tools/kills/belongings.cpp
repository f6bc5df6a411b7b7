#include "belongings.h"

#include <algorithm>

#include "accounts/cloud_save/cloud_fields.h"
#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/map_features.h"
#include "engagement/play_time/static_play_time_rewards_data.h"
#include "engagement/tasks/daily_task_keys.h"
#include "engagement/wheel/spin_wheels.h"
#include "events/framework/calendar.h"
#include "events/framework/timed_event.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/dice/dice_keys.h"
#include "events/solo/flower/flower_keys.h"
#include "events/solo/grocery/grocery_keys.h"
#include "events/solo/weekly_hunt/weekly_hunt_keys.h"
#include "progression/mystery_box/mystery_box_static_data.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

/// The events' stocks and claims that neither the cloud save nor the player's document has.
const std::set<std::string>& otherProgress() {
    static const std::set<std::string> keys = [] {
        std::set<std::string> all{FlowerKeys::TotalFlowersInDB,
                                  DiceKeys::DiceSpoonCount,
                                  DiceKeys::DiceEventPlayerPosition,
                                  GroceryKeys::GrossaryEventCurrentScore,
                                  GroceryKeys::GrossaryEventTotalScore,
                                  DailyTaskKeys::TotalDailyTask,
                                  BuildupEventStaticVariables::totalMoonKey,
                                  BuildupEventStaticVariables::totalGiftCollected,
                                  "MysteryBoxKeyCount"};
        for (int i = 0; i < 6; i++)
            for (const char* key : {FlowerKeys::IsFlowerGiftCollected, GroceryKeys::GrossaryFood,
                                    WeeklyHuntKeys::WeaklyHuntGiftCollectedInfosKey})
                all.insert(key + std::to_string(i));
        return all;
    }();
    return keys;
}

/// A key has a separate value of each type.
std::string valueOf(std::string_view key) {
    std::string value = SPrefs::GetString(key);
    if (const int number = SPrefs::GetInt(key)) value += " " + std::to_string(number);
    if (SPrefs::GetBool(key)) value += " true";
    return value;
}

}  // namespace

Belongings readBelongings() {
    Belongings all;
    for (const CloudField& field : cloudFields()) all[field.key] = valueOf(field.key);
    for (const PublishedField* field : PublishedField::all()) all[field->saveKey] = valueOf(field->saveKey);
    for (const std::string& key : otherProgress()) all[key] = valueOf(key);
    for (const auto& [name, type] : namesOf(RewardType{}).all())
        all["reward " + name] = std::to_string(MyDB::GetRewardData(RewardType(type)));
    all["stars"] = std::to_string(state<GameDataSave>().GetTotalStars());
    return all;
}

std::string differences(const Belongings& left, const Belongings& found) {
    // The arrival moves on an animated key, counts the achievements' progress anew, and lists a new truck's upgrades.
    // Lives refill, and the first level takes one. A food rush and the daily reward's day begin on the map.
    static const std::set<std::string, std::less<>> changing{
        "KeysOfLevels", "AchievementDataKey",        "TotalTrucksUpgardedKey", "LifeStorage",
        "FoodRushData", "DailyRewardCurrentDateKey", "DailyRewardNextDateKey"};
    constexpr size_t Context = 20, Shown = 80;
    std::string all;
    if (left.at("LastTruckUnlocked").empty()) return all;  // the first start sets up the save
    for (const auto& [name, value] : left) {
        const std::string& now = found.at(name);
        if (value == now || value.empty() || changing.contains(name)) continue;  // an event may begin on the map
        const auto [a, b] = std::ranges::mismatch(value, now);
        const size_t same = size_t(a - value.begin()), from = same < Context ? 0 : same - Context;
        all += name + ": '" + value.substr(from, Shown) + "' -> '" + now.substr(from, Shown) + "'\n";
    }
    return all;
}

std::set<std::string> waitingRewards() {
    std::set<std::string> names;
    for (const auto& check : state<StartChecks>())
        if (const auto* event = dynamic_cast<const TimedEvent*>(check.get()); event && event->hasPrize())
            names.insert(event->row().id);
    names.erase("Grocery");  // its orders are drawn anew at each arrival, and the stock may fill none of them
    for (const char* name : {"DailyTasks", "DailyReward", "Achievements", "FreeRewards"})
        if (const MapFeature* feature = state<MapFeatures>().find(name); feature && feature->hasPrize())
            names.insert(name);
    // After a restart, the last run's rewards for its play time wait in a popup of their own.
    if (!StaticPlayTimeRewardsData::pendingRewards().empty()) names.insert("FreeRewards");
    if (SpinWheels::IsFreeSpinAvailable()) names.insert("Wheel");
    if (MysteryBoxStaticData::isFull()) names.insert("MysteryBox");
    return names;
}

size_t eventWindows() {
    std::string ends;
    for (const CalendarRow& row : state<GameCalendar>().rows())
        ends += SPrefs::GetString("EventWindowEnd" + row.key) + " ";
    return std::hash<std::string>()(ends);
}

}  // namespace vantorel
