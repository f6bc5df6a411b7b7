/*
 * Sends analytics about a gift, each time with the truck, level and sublevel from
 * AlwaysAliveScript and a count stored under a key made from the header. An offer and a collection
 * set that count back to 0 once they are sent, while a payment leaves it running.
 */
#include "rewards/arrival_gifts/gift_report.h"

#include "core/services/byte_brew_game_events.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

ByteBrewGameEvents record() {
    const auto [truck, level, subLevel] = AlwaysAliveScript::instance->GetCurrentLevel();
    return {.Truck = truck, .Level = level, .SubLevel = subLevel};
}

void send(const std::string& header, ByteBrewGameEvents record, bool restartsCount) {
    const std::string count = ByteBrewEventsHeader::PlayedLevelKey(header);
    // A start reports 0 whatever is stored, because the stored count belongs to the time before
    // this offer.
    const int played = record.Event_Start ? 0 : SPrefs::GetInt(count);
    service<AnalyticsService>().GameEventsEvent(header, record.ToDictionary(played));
    // The reset must follow the read above, or a collected gift would report 0.
    if (restartsCount) SPrefs::SetInt(count, 0);
}

}  // namespace

void GiftReport::offered() const {
    ByteBrewGameEvents start = record();
    start.Event_Start = 1;
    start.Event_Start_Level = start.Level;
    send(header, start, true);
}

void GiftReport::paid(int target, const std::vector<RewardDataType>& rewards) const {
    ByteBrewGameEvents paid = record();
    paid.Target = "Target_" + std::to_string(target);
    paid.AddRewards(rewards);
    send(header, paid, false);
}

void GiftReport::collected() const {
    ByteBrewGameEvents complete = record();
    complete.Event_Complete = 1;
    complete.Event_Complete_Level = complete.Level;
    send(header, complete, true);
}

}  // namespace vantorel
