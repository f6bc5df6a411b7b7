// The analytics record of a feature's start or completion. analytics_service.h shows how to send it.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/services/analytics_service.h"
#include "core/services/byte_brew_events_header.h"
#include "core/store/reward.h"
#include "engine/base/date.h"

namespace vantorel {

/// The name of a reward's parameter in analytics events.
struct RewardColumn {
    const char* name;
    RewardType type;
};
inline constexpr RewardColumn BoosterColumns[] = {
    {"AutoServe", RewardType::AutoServeBooster}, {"InstaCook", RewardType::InstaCook},
    {"BurnProof", RewardType::NoBurn},           {"DoubleCoin", RewardType::TwoXCoin},
    {"InstaServe", RewardType::InstaServe},      {"MagicDish", RewardType::MagicBooster},
    {"Candy", RewardType::CandyBooster},         {"AddCustomer", RewardType::ExtraChanceCustomer},
    {"AddTime", RewardType::ExtraChanceTime},    {"ExtraChance", RewardType::ExtraChanceThreeConstraint}};

/// Sums rewards by type. Only positive sums are written, and only for types that have a column.
class RewardSums {
public:
    void add(RewardType type, int amount) { sums_[type] += amount; }
    void writeBoosters(AnalyticsParameters&) const;
    void writeAll(AnalyticsParameters&) const;  // boosters, currencies and timed rewards

private:
    void write(const RewardColumn&, AnalyticsParameters&) const;
    std::map<RewardType, int> sums_;
};

/// Replaces a level or sub-level of 0 with the player's highest one, and writes "ReachLevel" and "ReachSubLevel".
void writeReachedLevel(int& level, int& subLevel, AnalyticsParameters&);
const char* weekdayName(Weekday);  // in English

struct ByteBrewGameEvents {
    int Truck = 0;
    int Event_Start = 0, Event_Start_Level = 0;
    int Event_Complete = 0, Event_Complete_Level = 0;
    std::string Target{};
    int Level = 0, SubLevel = 0;
    int ReachLevel = 0, ReachSubLevel = 0;
    int ParticipatedTeams = 0, ParticipatedMembers = 0;
    RewardSums rewards{};

    void AddRewards(RewardType type, int Amount) { rewards.add(type, Amount); }
    void AddRewards(const RewardDataType& reward) { AddRewards(reward.rewardType, reward.Amount); }
    void AddRewards(const std::vector<RewardDataType>&);

    /// `PlayedLevel` is the count under the feature's PlayedLevelKey, or 0 for a start. The record keeps the defaults
    /// that this call fills in.
    AnalyticsParameters ToDictionary(int PlayedLevel);
};

}  // namespace vantorel
