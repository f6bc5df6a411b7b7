/*
 * Reads a player's quest state and merges it with states saved elsewhere. Merging only ever adds
 * to the done and collected lists, and a collected reward is never pending again, so it can't be
 * offered twice. The lists hold each ID once, because additions go through add, which skips those
 * already there.
 */
#include "events/team/quest/team_quest_prefs.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/date.h"

namespace vantorel {
namespace {

bool has(const std::vector<std::string>& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }
void add(std::vector<std::string>& ids, const std::string& id) {
    if (!has(ids, id)) ids.push_back(id);
}

}  // namespace

std::optional<TeamQuestPlayerPrefs> TeamQuestPlayerPrefs::read(const std::string& json) {
    if (json.empty()) return {};
    try {
        return fromJson<TeamQuestPlayerPrefs>(json);
    } catch (const DataError&) {
        return {};
    }
}

bool TeamQuestPlayerPrefs::isOfWindow(int64_t start) const {
    constexpr int64_t Tolerance = 26 * 3600 * Span::Second;
    // Other players' values may be anything, so this must not overflow.
    return EventStartDate >= start - Tolerance && EventStartDate <= start + Tolerance;
}

bool TeamQuestPlayerPrefs::covers(const TeamQuestPlayerPrefs& other) const {
    // Pending rewards and running progress aren't compared. A state that has collected nothing is
    // covered by any state of the same window and team.
    return isOfWindow(other.EventStartDate) && currentTeamID == other.currentTeamID &&
           std::ranges::all_of(other.myDoneTasks, [this](const std::string& id) { return isDone(id); }) &&
           std::ranges::all_of(other.myRewardCollectedIds, [this](const std::string& id) { return isCollected(id); });
}

void TeamQuestPlayerPrefs::takeChests(const TeamQuestPlayerPrefs& other) {
    // Quest IDs are left out, so only chests carry over.
    for (const std::string& id : other.myRewardCollectedIds)
        if (id.starts_with("TeamQuest_Chest_")) setCollected(id);
}

void TeamQuestPlayerPrefs::takeOver(const TeamQuestPlayerPrefs& other) {
    for (const std::string& id : other.myDoneTasks) add(myDoneTasks, id);
    for (const std::string& id : other.myRewardCollectedIds) setCollected(id);
    // The order matters here. A quest that the other device has claimed must end first, so that
    // its running quest can take the free place below.
    if (isDone(myActiveTask)) endActiveTask();
    if (myActiveTask.empty() && !isDone(other.myActiveTask)) myActiveTask = other.myActiveTask;
    if (!myActiveTask.empty() && myActiveTask == other.myActiveTask) {
        const std::vector<int>& progress = other.myActiveTaskProgress;
        // The larger value counts for each goal: {3, 0} and {1, 4} become {3, 4}. The sum isn't
        // used, as both devices may have counted the same progress.
        myActiveTaskProgress.resize(std::max(myActiveTaskProgress.size(), progress.size()));
        for (size_t i = 0; i < progress.size(); i++)
            myActiveTaskProgress[i] = std::max(myActiveTaskProgress[i], progress[i]);
        if (other.isPending(myActiveTask)) setPending(myActiveTask);
    }
    // A reward that still waits keeps the event unsettled here, even if the other device has
    // settled it.
    if (myRewardsToCollectIds.empty()) EventFinishedDate = std::max(EventFinishedDate, other.EventFinishedDate);
}

void TeamQuestPlayerPrefs::endActiveTask() {
    myActiveTask.clear();
    myActiveTaskProgress.clear();
}

bool TeamQuestPlayerPrefs::isDone(const std::string& questId) const { return has(myDoneTasks, questId); }
bool TeamQuestPlayerPrefs::isCollected(const std::string& id) const { return has(myRewardCollectedIds, id); }
bool TeamQuestPlayerPrefs::isPending(const std::string& id) const { return has(myRewardsToCollectIds, id); }

void TeamQuestPlayerPrefs::setPending(const std::string& id) {
    // A collected reward changes nothing, not even the finished date, so repeated calls can't
    // reopen a settled event for it.
    if (isCollected(id)) return;
    add(myRewardsToCollectIds, id);
    EventFinishedDate = 0;
}
void TeamQuestPlayerPrefs::setCollected(const std::string& id) {
    std::erase(myRewardsToCollectIds, id);
    add(myRewardCollectedIds, id);
}

}  // namespace vantorel
