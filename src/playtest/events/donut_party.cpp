/*
 * Keeps the dishes served and the chests opened in one saved record, and pays the chests in order.
 * begun() resets the record, count() adds to it while the event runs, and openChest() pays from
 * it. ended() deletes it, but first moves the unopened chests into a separate number that outlasts
 * the week.
 */
#include "playtest/events/donut_party.h"

#include <algorithm>

#include "core/store/save_key.h"
#include "engine/assets/resource.h"
#include "events/framework/save_common_event_data.h"
#include "rewards/claim.h"

namespace vantorel {
namespace {

SAVE_KEYS(DonutPartyData, DonutPartyLeft)  // the record, and the number of chests that earlier weeks have left

struct Chests {
    std::vector<Milestone> chests;
    RECORD(Chests, chests)
};

// A threshold that is met exactly counts: 20 dishes reach two of the thresholds 10, 20 and 30. The
// callers use the result as a position, so the thresholds must ascend.
int reachedChests(const std::vector<Milestone>& chests, int served) {
    return int(std::ranges::count_if(chests, [&](const Milestone& chest) { return served >= chest.threshold; }));
}

}  // namespace

DonutPartyRecord DonutParty::record() const { return SaveCommonEventData::GetData<DonutPartyRecord>(DonutPartyData); }

std::vector<Milestone> DonutParty::chests() const {
    std::vector<Milestone> all = resource<Chests>("playtest/donut_party").chests;
    // Throws std::out_of_range if the record has more opened chests than the resource lists.
    for (int i = 0; i < record().opened; i++) all.at(size_t(i)).claimed = true;
    return all;
}

bool DonutParty::hasPrize() const {
    const DonutPartyRecord now = record();
    return SPrefs::GetInt(DonutPartyLeft) > 0 || reachedChests(chests(), now.served) > now.opened;
}

void DonutParty::begun() { SaveCommonEventData::SaveData(DonutPartyData, DonutPartyRecord{}); }

/// A chest that was reached but not opened outlasts the week.
void DonutParty::ended() {
    const DonutPartyRecord last = record();
    // With one chest left from before, two reached and one opened, 1 + 2 - 1 = 2 are left. This
    // needs the record, so it comes before the deletion.
    SPrefs::SetInt(DonutPartyLeft, SPrefs::GetInt(DonutPartyLeft) + reachedChests(chests(), last.served) - last.opened);
    SaveCommonEventData::DeleteData(DonutPartyData);
}

void DonutParty::count(int dishes) {
    if (!isRunning()) return;
    DonutPartyRecord now = record();
    now.served += dishes;
    SaveCommonEventData::SaveData(DonutPartyData, now);
}

void DonutParty::openChest(Object& flyFrom) {
    if (!hasPrize()) return;
    DonutPartyRecord now = record();
    std::vector<RewardDataType> rewards;
    const std::vector<Milestone> all = chests();
    if (reachedChests(all, now.served) > now.opened) rewards = all.at(size_t(now.opened++)).rewards;
    // Only the number of leftover chests is known, so each pays the rewards of the first chest.
    for (int left = SPrefs::GetInt(DonutPartyLeft); left > 0; left--)
        rewards.insert(rewards.end(), all.front().rewards.begin(), all.front().rewards.end());
    claim({.header = row().title, .flyFrom = &flyFrom, .onEachDevice = true}, rewards, [&] {
        SPrefs::DeleteKey(DonutPartyLeft);
        SaveCommonEventData::SaveData(DonutPartyData, now);
    });
}

}  // namespace vantorel
