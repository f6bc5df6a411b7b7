#include "leveldata/tuning/target_remote_config.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"
#include "leveldata/tuning/tuning_rows.h"

namespace vantorel {

DEFINE_COMPONENT(TargetRemoteConfig)

namespace {

/// A text that names no value gives false or the enumeration's first member.
template <class T>
T valueOrFirst(const std::optional<std::string>& cell) {
    return cellValue<T>(cell.value_or("")).value_or(T{});
}

LevelConfig levelOf(const Azure::Target& row) {
    LevelConfig level;
    level.TruckNo = row.Table;
    level.GlobleLevel = row.GlobleLevel;
    level.SubLevel = row.SubLevel;
    level.Key = valueOrFirst<bool>(row.Key);
    level.difficulty = valueOrFirst<DifficultyType>(row.difficulty);
    level.levelTarget = valueOrFirst<LevelTarget>(row.levelTarget);
    level.targetValue = row.targetValue;
    level.mainConstraint = valueOrFirst<MainConstraint>(row.mainConstraint);
    level.constraintValue = row.constraintValue;
    level.specialConstraint = valueOrFirst<SpecialConstraint>(row.SpecialConstraint);
    level.firstCustomerSpawnTime = row.firstCustomerSpawnTime;
    level.initialCustomerSpawns = 0;
    level.customerWaitTime = float(row.customerWaitTime);
    level.nextCustomerTime = row.nextCustomerTime;
    level.gemsReward = row.Gems;
    level.BurnTime = row.BurnTime;
    return level;
}

}  // namespace

void TargetRemoteConfig::onWake() {
    if (!firstStays(instance, *this)) return;
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] { ClearAllData(); });
    AlwaysAliveScript::TruckIndexChanged().listen(*this, Raise_OnEventDataUpdate);
}

void TargetRemoteConfig::Raise_OnEventDataUpdate(int truck) {
    if (instance && LevelTargetsDownload.get()) instance->LoadSingleTrucksFromServer(truck);
}

void TargetRemoteConfig::LoadSingleTrucksFromServer(int truck) {
    truck = std::max(truck, 1);
    if (IsTruckLoaded(truck)) return;
    if (contentServer().isReachable()) {
        file.download(*this, truck, [this, truck](const std::string& text) {
            DebugClass::DebugNormalMessage("UrlData: " + text);
            parse(truck, text);
        });
    } else if (const std::string* stored = file.GetJson(truck)) {
        parse(truck, std::string(*stored));  // a copy, because parse() writes the save
    }
}

void TargetRemoteConfig::parse(int truck, const std::string& text) {
    try {
        for (const auto& row : readRows<Azure::Target>(Data::fromJson(text))) {
            const LevelConfig& level = CookingLevels.emplace_back(levelOf(row));
            const bool canBeWon = level.SubLevel >= 1 && level.SubLevel <= TruckData::SubLevels;
            if (level.Key && canBeWon) gameKeys[level.GlobleLevel] = level.SubLevel;
        }
        LoadedTrucks.insert(truck);
        file.SaveJson(truck, text);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(file.ServerUrl(truck) + ": " + error.what());
        file.DeleteJson(truck);
    }
}

void TargetRemoteConfig::ClearAllData() {
    CookingLevels.clear();
    LoadedTrucks.clear();
    gameKeys.clear();
}

std::optional<int> TargetRemoteConfig::keySubLevel(int level) {
    if (!instance || !instance->gameKeys.contains(level)) return {};
    return instance->gameKeys.at(level);
}

template <class T>
T TargetRemoteConfig::valueOf(int level, int subLevel, T LevelConfig::* field, T otherwise) const {
    for (const LevelConfig& row : CookingLevels)
        if (row.GlobleLevel == level && row.SubLevel == subLevel) return row.*field;
    return otherwise;
}

LevelTarget TargetRemoteConfig::GetLevelTarget(int level, int subLevel, LevelTarget current) const {
    return valueOf(level, subLevel, &LevelConfig::levelTarget, current);
}
int TargetRemoteConfig::GetLevelTargetValue(int level, int subLevel, int current) const {
    return valueOf(level, subLevel, &LevelConfig::targetValue, current);
}
MainConstraint TargetRemoteConfig::GetMainConstraint(int level, int subLevel, MainConstraint current) const {
    return valueOf(level, subLevel, &LevelConfig::mainConstraint, current);
}
int TargetRemoteConfig::GetMainConstraintValue(int level, int subLevel, int current) const {
    return valueOf(level, subLevel, &LevelConfig::constraintValue, current);
}
SpecialConstraint TargetRemoteConfig::GetSpecialConstraint(int level, int subLevel, SpecialConstraint current) const {
    return valueOf(level, subLevel, &LevelConfig::specialConstraint, current);
}
float TargetRemoteConfig::GetfirstCustomerSpawnTime(int level, int subLevel, float current) const {
    return valueOf(level, subLevel, &LevelConfig::firstCustomerSpawnTime, current);
}
int TargetRemoteConfig::GetInitialCustomerSpawns(int level, int subLevel, int current) const {
    return valueOf(level, subLevel, &LevelConfig::initialCustomerSpawns, current);
}
float TargetRemoteConfig::GetCustomerWaitTime(int level, int subLevel, float current) const {
    return valueOf(level, subLevel, &LevelConfig::customerWaitTime, current);
}
float TargetRemoteConfig::GetNextCustomerTime(int level, int subLevel, float current) const {
    return valueOf(level, subLevel, &LevelConfig::nextCustomerTime, current);
}
int TargetRemoteConfig::GetGems(int level, int subLevel, int current) const {
    return valueOf(level, subLevel, &LevelConfig::gemsReward, current);
}
int TargetRemoteConfig::GetBurnTime(int level, int subLevel, int current) const {
    const int seconds = valueOf(level, subLevel, &LevelConfig::BurnTime, 0);
    return seconds < 1 ? current : seconds;
}
int TargetRemoteConfig::GetTruckNo(int level, int subLevel) const {
    return valueOf(level, subLevel, &LevelConfig::TruckNo, -1);
}
DifficultyType TargetRemoteConfig::GetDifficulty(int level, int subLevel) const {
    return valueOf(level, subLevel, &LevelConfig::difficulty, DifficultyType::Easy);
}
bool TargetRemoteConfig::GetKey(int level, int subLevel) const {
    return valueOf(level, subLevel, &LevelConfig::Key, false);
}

}  // namespace vantorel
