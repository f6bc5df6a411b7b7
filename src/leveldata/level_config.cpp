/*
 * Loads the sub-levels of a truck or of the events, checks them and keeps them in the shared
 * KnownLevels. Load() finds the owner of a level number, reads the owner's whole file on first use
 * and answers later calls from memory. The getters with an underscore then put the values of
 * TruckTuning over those from the file, on each call and without changing the stored level.
 */
#include "leveldata/level_config.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/assets/asset_search.h"
#include "engine/assets/resource.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {
namespace {

// The levels stay unparsed here, so that readLevels() can convert them one by one.
struct TruckFile {
    std::vector<Data> levels;
    RECORD(TruckFile, levels)
};

using TruckLevels = std::map<std::pair<int, int>, LevelConfig>;
/// The levels by truck, and by the menu that their orders were checked with. They are read again once the truck's pack
/// has arrived or was updated.
using KnownLevels = std::map<std::pair<int, const TruckMenu*>, TruckLevels>;

constexpr const char* EventLevels = "levels/buildevent";  // numbered after those of all trucks

/// Returns the level's truck, or 0 for an event's level.
int ownerOf(int level) {
    const auto& trucks = state<TrucksLevelMaintain>();
    // If the last truck ends at level 40, level 40 is looked up among the trucks and level 41
    // belongs to an event.
    const bool isOfTruck = level <= trucks.CurrentTruckLevelsEnd(trucks.TruckLength());
    return isOfTruck ? trucks.GetCurrentTruckByTruckLevel(level) : 0;
}

std::pair<int, const TruckMenu*> keyOf(int truck) { return {truck, TruckMenu::Load(truck)}; }

void requirePositive(int value, const char* name) {
    if (value < 1) throw DataError(std::string(name) + " is below 1");
}

// Throws DataError if the level can't be played as written. Orders without dishes are dropped
// rather than refused.
LevelConfig readLevel(const Data& data, int truck) {
    auto level = fromData<LevelConfig>(data, {.strict = true});
    // This replaces any number in the data. It has to come before kitchenToOpen(), which derives
    // the kitchen from it if the level names none.
    level.TruckNo = truck;
    requirePositive(level.targetValue, "targetValue");
    requirePositive(level.constraintValue, "constraintValue");
    std::erase_if(level.orders, [](const Order& order) { return order.orderItems.empty(); });
    // The dishes can only be checked against a menu. If there is none, the orders stay as they
    // are, even if the list is empty.
    if (const TruckMenu* menu = TruckMenu::Load(level.kitchenToOpen())) {
        for (const Order& order : level.orders)
            for (const OrderItem& item : order.orderItems)
                if (!menu->dish(item.code()))
                    throw DataError("truck " + std::to_string(truck) + " has no dish '" + item.code() + "'");
        // A level that has no orders left gets a single one, for the menu's first dish.
        if (level.orders.empty()) level.orders.push_back({{OrderItem(menu->dishes.at(0).ItemCode)}});
    }
    return level;
}

/// Parses each level separately, so that an error in one leaves the others playable.
TruckLevels readLevels(const std::string& name, int truck) {
    TruckLevels levels;
    const std::string file = "data/" + name + ".xml";
    // The outer guard is for the file itself, the inner one for a single level. Levels that were
    // stored before an error remain.
    guard("the truck's levels", [&] {
        for (const Data& data : resource<TruckFile>(name).levels) {
            // The number is taken from the raw data, because it has to name the level even when
            // parsing fails.
            const std::string number = data["GlobleLevel"].asText() + "-" + data["SubLevel"].asText();
            guard(file + ": level " + number, [&] {
                LevelConfig level = readLevel(data, truck);
                // If two levels have the same numbers, the later one replaces the earlier one.
                levels[{level.GlobleLevel, level.SubLevel}] = std::move(level);
            });
        }
    });
    return levels;
}

/// A customer who orders nothing, or a dish that the menu lacks, could never be served.
bool canBeCooked(const std::vector<Order>& orders, int truck) {
    const TruckMenu* menu = TruckMenu::Load(truck);
    // Without a menu no dish counts as cookable.
    const auto isOnMenu = [menu](const OrderItem& item) { return menu && menu->dish(item.code()); };
    return std::ranges::all_of(orders, [&](const Order& order) {
        return !order.orderItems.empty() && std::ranges::all_of(order.orderItems, isOnMenu);
    });
}

// Falls back to the level's own value in two cases: there is no tuning for this sub-level, or the
// tuning leaves this field unset. So a tuning can change the target alone.
template <class T>
T tuned(const LevelConfig& level, std::optional<T> LevelTuning::* value, T own) {
    const LevelTuning* tuning = service<TruckTuning>().level(level.TruckNo, level.GlobleLevel, level.SubLevel);
    return tuning ? (tuning->*value).value_or(own) : own;
}

}  // namespace

std::string LevelConfig::kitchenToOpen() const { return kitchen.empty() ? kitchenName(TruckNo) : kitchen; }

const LevelConfig* LevelConfig::Load(int level, int subLevel) {
    const int truck = ownerOf(level);
    auto& known = state<KnownLevels>();
    const std::pair key = keyOf(truck);
    auto levels = known.find(key);
    if (levels == known.end()) {
        const std::string name = truck ? "levels/" + kitchenName(truck) : EventLevels;
        // Nothing is stored for a missing file, so a later call looks for it again. Once a file
        // was read, its result is kept, even if some levels failed.
        if (!state<AssetSearch>().has("data/" + name + ".xml")) return nullptr;
        levels = known.emplace(key, readLevels(name, truck)).first;
    }
    // The pointer leads into the stored map and stays valid until Try() replaces this owner's
    // levels.
    auto found = levels->second.find({level, subLevel});
    return found == levels->second.end() ? nullptr : &found->second;
}

void LevelConfig::Try(const LevelConfig& level) {
    // This is the key that Load() looks up, so it finds the draft without reading the file. The
    // assignment destroys the levels stored under that key, and with them the targets of pointers
    // that Load() returned earlier. The draft is stored without the checks of readLevel().
    state<KnownLevels>()[keyOf(level.TruckNo)] = {{{level.GlobleLevel, level.SubLevel}, level}};
}

LevelTarget LevelConfig::_levelTarget() const { return tuned(*this, &LevelTuning::levelTarget, levelTarget); }
int LevelConfig::_targetValue() const { return tuned(*this, &LevelTuning::targetValue, targetValue); }
MainConstraint LevelConfig::_mainConstraint() const {
    return tuned(*this, &LevelTuning::mainConstraint, mainConstraint);
}
int LevelConfig::_constraintValue() const { return tuned(*this, &LevelTuning::constraintValue, constraintValue); }
SpecialConstraint LevelConfig::_specialConstraint() const {
    return tuned(*this, &LevelTuning::specialConstraint, specialConstraint);
}
// A tuned 0 is a value too and wins over the level's own. If the level has 6 and the tuning 0, the
// items go back to their own burn times.
int LevelConfig::_BurnTime() const { return tuned(*this, &LevelTuning::BurnTime, BurnTime); }
float LevelConfig::_firstCustomerSpawnTime() const {
    return tuned(*this, &LevelTuning::firstCustomerSpawnTime, firstCustomerSpawnTime);
}
float LevelConfig::_customerWaitTime() const { return tuned(*this, &LevelTuning::customerWaitTime, customerWaitTime); }
float LevelConfig::_nextCustomerTime() const { return tuned(*this, &LevelTuning::nextCustomerTime, nextCustomerTime); }
int LevelConfig::_gemsReward() const { return tuned(*this, &LevelTuning::gemsReward, gemsReward); }
RecommandedBooster LevelConfig::_Booster_Recommandation() const {
    return tuned(*this, &LevelTuning::Booster_Recommandation, Booster_Recommandation);
}
// Tuned orders don't pass through readLevel(), so they are checked here on each call. One dish
// that isn't on the menu discards the whole tuned list.
const std::vector<Order>& LevelConfig::_orders() const {
    const LevelTuning* tuning = service<TruckTuning>().level(TruckNo, GlobleLevel, SubLevel);
    return tuning && tuning->orders && canBeCooked(*tuning->orders, TruckNo) ? *tuning->orders : orders;
}

}  // namespace vantorel
