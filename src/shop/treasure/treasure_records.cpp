#include "shop/treasure/treasure_records.h"

#include <algorithm>
#include <cctype>

#include "core/game_utilities.h"
#include "core/services/analytics_service.h"
#include "core/services/byte_brew_events_header.h"
#include "core/services/byte_brew_game_events.h"
#include "core/session/always_alive_script.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"

namespace vantorel {
namespace {

SAVE_KEY_NAMED(EventStartKey, "EndlessStartKey")
SAVE_KEY_NAMED(EventCompleteKey, "EndlessCompleteKey")

ByteBrewGameEvents currentLevel() {
    const AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    const auto level = player.GetCurrentLevel();
    return {.Truck = player.CurrentTruckIndex, .Level = level.level, .SubLevel = level.subLevel};
}

void send(ByteBrewGameEvents record, int playedLevels) {
    service<AnalyticsService>().GameEventsEvent(ByteBrewEventsHeader::EndlessTreasure,
                                                record.ToDictionary(playedLevels));
}

std::optional<Date> stored(const char* key) { return Date::parse(SPrefs::GetString(key)); }

int playedLevels() { return SPrefs::GetInt(TreasureRecords::PlayedLevelKey()); }

}  // namespace

std::string TreasureRecords::PlayedLevelKey() {
    return ByteBrewEventsHeader::PlayedLevelKey(ByteBrewEventsHeader::EndlessTreasure);
}

/// Only the day of the year is compared.
bool TreasureRecords::IsStartEntryAlreadyAdded() {
    const auto start = stored(EventStartKey);
    return start && start->dayOfYear() == GameUtilities::Now().dayOfYear();
}

bool TreasureRecords::IsCompleteEntryAlreadyAdded() {
    const auto end = stored(EventCompleteKey);
    return end && isCurrentWeek(end->ticks, GameUtilities::Now());
}

void TreasureRecords::StartEvent() {
    if (IsStartEntryAlreadyAdded()) return;
    ByteBrewGameEvents record = currentLevel();
    record.Event_Start = 1;
    record.Event_Start_Level = record.Level;
    send(record, 0);
    SPrefs::SetString(EventStartKey, GameUtilities::Now().text());
    SPrefs::SetInt(PlayedLevelKey(), 0);
    SPrefs::DeleteKey(EventCompleteKey);
}

void TreasureRecords::CompletEvent() {
    ByteBrewGameEvents record = currentLevel();
    record.Event_Complete = 1;
    record.Event_Complete_Level = record.Level;
    send(record, playedLevels());
    SPrefs::SetString(EventCompleteKey, GameUtilities::Now().text());
    SPrefs::SetInt(PlayedLevelKey(), 0);
}

void TreasureRecords::CollectTargetEvent(SidePanels board, SaleOfferCardType type, int target,
                                         const std::vector<RewardDataType>& rewards) {
    if (board != SidePanels::MainPanel) return;
    std::string kind = nameOf(type);
    std::ranges::transform(kind, kind.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
    ByteBrewGameEvents record = currentLevel();
    record.Target = nameOf(board) + "_" + kind + "_Target_" + std::to_string(target);
    record.AddRewards(rewards);
    send(record, playedLevels());
}

}  // namespace vantorel
