#include "events/rivals/bonus_level.h"

#include <algorithm>

#include "core/service.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "events/rivals/bot_handler.h"
#include "events/rivals/rival_keys.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

SAVE_KEYS(LastUnlockedLevelAtStartEvent)

}  // namespace

// ---- the rounds

int BonusLevelStaticVariables::GetCurrentScore() { return SPrefs::GetInt(RivalKeys::BonusLevelScore); }
void BonusLevelStaticVariables::SetCurrentLevel(int score) { SPrefs::SetInt(RivalKeys::BonusLevelScore, score); }

Signal<bool>& BonusLevelStaticVariables::onBonusLevelDesignChange() {
    struct DesignChange : Signal<bool> {};
    return state<DesignChange>();
}

int BonusLevelStaticVariables::randomTruck() {
    std::vector<int> trucks;
    for (int truck = 1; truck <= state<TrucksLevelMaintain>().TruckLength(); truck++)
        if (service<TruckPacks>().IsAvailableInLocal(truck)) trucks.push_back(truck);
    return trucks.empty() ? 1 : game().random.pick(trucks);
}

BonusLevelStaticVariables::Round BonusLevelStaticVariables::randomRound(int truck) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int first = trucks.CurrentTruckStart(truck) + 1, last = trucks.CurrentTruckLevelsEnd(truck);
    Random& random = game().random;
    return {truck, random.range(first, last), random.range(1, 4)};  // never the truck's last level
}

// ---- the race

BonusLevel::BonusLevel()
    : RivalEvent(
          {.event = "BonusLevel",
           .dataKey = RivalKeys::BonusLevelDataKey,
           .scoreKey = RivalKeys::BonusLevelScore,
           .fields = {.score = "RoundScore",
                      .missing = {"Rank", "FinishedDate", "IsSelectedFBPhoto", "FBProfileLink", "GoogleProfileLink"}},
           .minRange = 30,
           .maxRange = 60,
           .maxSpendTime = 8 * 3600,
           .reports = {},
           .groupSize = 10,
           .ranksEverybody = true}) {}

bool BonusLevel::canRun() const { return StaticGameVariables::IsAllLevelCompleted(); }

bool BonusLevel::canStart() const {
    const int rounds = BonusLevelStaticVariables::GetCurrentScore();
    return rounds > 0 && rounds != SPrefs::GetInt(RivalKeys::BonusLevelEndOnRound);
}

std::string BonusLevel::playerId() const { return SPrefs::GetString(DBKeys::Login_UserID); }

RivalGroup BonusLevel::made() const {
    RivalGroup group = RivalEvent::made();
    const std::vector<int> timers = BotHandler::GetWideBotTimers(
        groupSize(), game().random.range(rules().minRange, rules().maxRange), group.BaseTime);
    for (size_t i = 1; i < group.eventGrpUsers.size(); i++) group.eventGrpUsers[i].LevelTime = timers[i];
    group.player().StartScore = BonusLevelStaticVariables::GetCurrentScore() - 1;
    group.player().ReachScore = 1;
    SPrefs::SetInt(LastUnlockedLevelAtStartEvent, SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked));
    return group;
}

void BonusLevel::takeOverPlayer(Rival& row) const {
    const int start = row.StartScore;
    RivalEvent::takeOverPlayer(row);
    row.StartScore = start;
    row.ReachScore = std::max(1, BonusLevelStaticVariables::GetCurrentScore() - start);
}

int BonusLevel::scoreFor(const Rival& rival, int points, Random& random) const {
    return rival.StartScore + (points < 1 ? 1 : points + random.range(1, 5));
}

void BonusLevel::resultSeen() {
    SPrefs::transaction([&] {
        SPrefs::SetInt(RivalKeys::BonusLevelEndOnRound, BonusLevelStaticVariables::GetCurrentScore());
        ClearDataKey();
    });
    UserManager::UpdatedUserIfRequire();
}

void BonusLevel::resetScore() {
    if (!SPrefs::HasKey(LastUnlockedLevelAtStartEvent) ||
        SPrefs::GetInt(LastUnlockedLevelAtStartEvent) == SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked))
        return;
    SPrefs::DeleteKey(RivalKeys::BonusLevelScore);
    SPrefs::SetInt(RivalKeys::BonusLevelEndOnRound, -1);
}

}  // namespace vantorel
