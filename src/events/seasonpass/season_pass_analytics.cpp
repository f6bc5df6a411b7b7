#include "events/seasonpass/season_pass_analytics.h"

#include "core/game_utilities.h"
#include "core/services/byte_brew_game_events.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"
#include "events/seasonpass/season_pass_keys.h"

namespace vantorel {
namespace {

constexpr const char* Header = ByteBrewEventsHeader::CookPass;
std::string playedLevels() { return ByteBrewEventsHeader::PlayedLevelKey(Header); }

std::string markerOf(const char* prefix, SidePanels panel) { return prefix + nameOf(panel); }

bool isReportedToday(const std::string& marker) {
    const auto reported = Date::parse(SPrefs::GetString(marker));
    return reported && reported->dayOfYear() == GameUtilities::Now().dayOfYear();
}

ByteBrewGameEvents recordOf(const std::string& target) {
    ByteBrewGameEvents record{.Target = target};
    if (const auto& session = AlwaysAliveScript::instance) {
        const auto [truck, level, subLevel] = session->GetCurrentLevel();
        record.Truck = session->CurrentTruckIndex;
        record.Level = level;
        record.SubLevel = subLevel;
    }
    return record;
}

void send(ByteBrewGameEvents record, int levels) {
    service<AnalyticsService>().GameEventsEvent(Header, record.ToDictionary(levels));
}

}  // namespace

void SeasonPassAnalytics::StartEvent(SidePanels panel) {
    const std::string marker = markerOf(SeasonPassKeys::CookPassStartKey, panel);
    if (panel != SidePanels::MainPanel || isReportedToday(marker)) return;
    ByteBrewGameEvents record = recordOf(nameOf(panel) + "_Started");
    record.Event_Start = 1;
    record.Event_Start_Level = record.Level;
    send(record, 0);
    SPrefs::SetString(marker, GameUtilities::Now().text());
    SPrefs::SetInt(playedLevels(), 0);
    SPrefs::DeleteKey(markerOf(SeasonPassKeys::CookPassCompleteKey, panel));
}

void SeasonPassAnalytics::CompletEvent(SidePanels panel) {
    const std::string marker = markerOf(SeasonPassKeys::CookPassCompleteKey, panel);
    if (panel != SidePanels::MainPanel || isReportedToday(marker)) return;
    ByteBrewGameEvents record = recordOf(nameOf(panel) + "_Complete");
    record.Event_Complete = 1;
    record.Event_Complete_Level = record.Level;
    send(record, SPrefs::GetInt(playedLevels()));
    SPrefs::SetString(marker, GameUtilities::Now().text());
    SPrefs::SetInt(playedLevels(), 0);
}

void SeasonPassAnalytics::CollectTargetEvent(SidePanels panel, SeasonPassState track, int step,
                                             const std::vector<RewardDataType>& rewards) {
    if (panel != SidePanels::MainPanel) return;
    ByteBrewGameEvents record = recordOf(nameOf(panel) + "_" + nameOf(track) + "_Target_" + std::to_string(step));
    record.AddRewards(rewards);
    send(record, SPrefs::GetInt(playedLevels()));
}

void SeasonPassAnalytics::CollectTargetEvent(SidePanels panel, const std::vector<RewardDataType>& chest) {
    if (panel != SidePanels::MainPanel) return;
    ByteBrewGameEvents record = recordOf(nameOf(panel) + "_Target_CHEST");
    record.AddRewards(chest);
    send(record, SPrefs::GetInt(playedLevels()));
}

}  // namespace vantorel
