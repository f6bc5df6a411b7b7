/*
 * Turns what a feature has recorded into the parameters of one analytics event. Rewards are first
 * summed by type, then the column tables decide which sums are written and under which names.
 * ToDictionary joins these with the level data, and fills in unset levels from the player's
 * progress on the way.
 */
#include "core/services/byte_brew_game_events.h"

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

// Only writeAll reads these columns; writeBoosters leaves them out.
constexpr RewardColumn OtherColumns[] = {{"Coin", RewardType::Coin},
                                         {"Gems", RewardType::Diamond},
                                         {"InfHeart", RewardType::InfiniteHeartTime},
                                         {"InfBurnProof", RewardType::NoBurnInfinite},
                                         {"InfInstaCook", RewardType::InstaCookInfinite},
                                         {"InfDoubleCoin", RewardType::TwoXCoinInfinite},
                                         {"InfAutoServe", RewardType::AutoServeInfinite}};

}  // namespace

// Uses find because [] would insert a zero for a type that was never added, and can't be called on
// a const map.
void RewardSums::write(const RewardColumn& column, AnalyticsParameters& map) const {
    if (const auto sum = sums_.find(column.type); sum != sums_.end()) map.addIfPositive(column.name, sum->second);
}

void RewardSums::writeBoosters(AnalyticsParameters& map) const {
    for (const RewardColumn& column : BoosterColumns) write(column, map);
}

void RewardSums::writeAll(AnalyticsParameters& map) const {
    writeBoosters(map);
    for (const RewardColumn& column : OtherColumns) write(column, map);
}

// The default sub-level depends on the player's highest level, even if the caller gave another
// level. With 12 as both the highest and the last completed level it becomes 2; with only 11
// completed, 1.
void writeReachedLevel(int& level, int& subLevel, AnalyticsParameters& map) {
    const int highest = highestLevelUnlocked();
    if (level == 0) level = highest;
    if (subLevel == 0) subLevel = highest == SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) ? 2 : 1;
    map.add("ReachLevel", level);
    map.add("ReachSubLevel", subLevel);
}

// The day's number is the index, so Weekday must count from Sunday as 0 to Saturday as 6.
const char* weekdayName(Weekday day) {
    static constexpr const char* names[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                            "Thursday", "Friday", "Saturday"};
    return names[int(day)];
}

void ByteBrewGameEvents::AddRewards(const std::vector<RewardDataType>& list) {
    for (const RewardDataType& reward : list) AddRewards(reward);
}

AnalyticsParameters ByteBrewGameEvents::ToDictionary(int PlayedLevel) {
    if (SubLevel == 0) SubLevel = 1;
    AnalyticsParameters map;
    map.addIfPositive("Truck", Truck);
    map.addIfPositive("Event_Start", Event_Start);
    map.addIfPositive("Event_Start_Level", Event_Start_Level);
    map.addIfPositive("Event_Complete", Event_Complete);
    map.addIfPositive("Event_Complete_Level", Event_Complete_Level);
    map.add("WeekDay", weekdayName(GameUtilities::Now().weekday()));
    if (!Target.empty()) map.add("Target", Target);
    map.add("Level", Level);
    map.add("SubLevel", SubLevel);
    // Passes the fields themselves, so a later call on the same record repeats these values even
    // if the player has advanced since.
    writeReachedLevel(ReachLevel, ReachSubLevel, map);
    rewards.writeAll(map);
    map.addIfPositive("ParticipatedTeams", ParticipatedTeams);
    map.addIfPositive("ParticipatedMembers", ParticipatedMembers);
    map.addIfPositive("Playedlevel", PlayedLevel);
    map.addTesterFlag();
    return map;
}

}  // namespace vantorel
