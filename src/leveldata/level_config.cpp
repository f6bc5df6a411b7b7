#include "leveldata/level_config.h"

#include <filesystem>
#include <map>
#include <memory>
#include <utility>

#include "engine/resource.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {
namespace {

/// Its levels are read one by one, so that a fault in one leaves the others playable.
struct TruckLevels {
    std::vector<Data> levels;
    RECORD(TruckLevels, levels)
};

using Levels = std::map<std::pair<int, int>, std::unique_ptr<LevelConfig>>;

void requirePositive(int value, const char* name) {
    if (value < 1) throw DataError(std::string(name) + " is below 1");
}

std::unique_ptr<LevelConfig> readLevel(const Data& data, int truck) {
    auto level = std::make_unique<LevelConfig>(fromData<LevelConfig>(data, {.strict = true}));
    level->TruckNo = truck;
    requirePositive(level->targetValue, "targetValue");
    requirePositive(level->constraintValue, "constraintValue");
    std::erase_if(level->orders, [](const Order& order) { return order.orderItems.empty(); });
    if (const TruckMenu* menu = TruckMenu::Load(truck)) {
        for (const Order& order : level->orders)
            for (const OrderItem& item : order.orderItems)
                if (!menu->dish(item.code()))
                    throw DataError("truck " + std::to_string(truck) + " has no dish '" + item.code() + "'");
        if (level->orders.empty()) level->orders.push_back({{OrderItem(menu->dishes.at(0).ItemCode)}});
    }
    return level;
}

template <class T>
T tuned(const LevelConfig& level, std::optional<T> LevelTuning::* value, T own) {
    const LevelTuning* tuning = service<TruckTuning>().level(level.TruckNo, level.GlobleLevel, level.SubLevel);
    return tuning ? (tuning->*value).value_or(own) : own;
}

}  // namespace

const LevelConfig* LevelConfig::Load(int level, int subLevel) {
    auto& known = state<Levels>();
    if (auto found = known.find({level, subLevel}); found != known.end()) return found->second.get();

    int truck = state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(level);
    std::string name = "levels/truck_" + std::to_string(truck), file = "data/" + name + ".xml";
    if (!std::filesystem::exists(game().options.assets / file)) return nullptr;
    for (const Data& data : resource<TruckLevels>(name).levels) {
        try {
            if (data["GlobleLevel"].asInt() != level || data["SubLevel"].asInt() != subLevel) continue;
            return (known[{level, subLevel}] = readLevel(data, truck)).get();
        } catch (const DataError& error) {
            throw DataError(file + ": level " + std::to_string(level) + "-" + std::to_string(subLevel) + ": " +
                            error.what());
        }
    }
    return nullptr;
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
int LevelConfig::_BurnTime() const { return tuned(*this, &LevelTuning::BurnTime, BurnTime); }
float LevelConfig::_firstCustomerSpawnTime() const {
    return tuned(*this, &LevelTuning::firstCustomerSpawnTime, firstCustomerSpawnTime);
}
float LevelConfig::_customerWaitTime() const { return tuned(*this, &LevelTuning::customerWaitTime, customerWaitTime); }
float LevelConfig::_nextCustomerTime() const { return tuned(*this, &LevelTuning::nextCustomerTime, nextCustomerTime); }
int LevelConfig::_gemsReward() const { return tuned(*this, &LevelTuning::gemsReward, gemsReward); }
bool LevelConfig::_AutoUpgradeOpen() const { return tuned(*this, &LevelTuning::AutoUpgradeOpen, AutoUpgradeOpen); }
RecommandedBooster LevelConfig::_Booster_Recommandation() const {
    return tuned(*this, &LevelTuning::Booster_Recommandation, Booster_Recommandation);
}
const std::vector<Order>& LevelConfig::_orders() const {
    const LevelTuning* tuning = service<TruckTuning>().level(TruckNo, GlobleLevel, SubLevel);
    return tuning && tuning->orders ? *tuning->orders : orders;
}

}  // namespace vantorel
