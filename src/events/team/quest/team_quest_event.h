// The Team Quest: each member picks one quest at a time from a board with few places. Claimed quests pay coins, and
// bring the team stars that open chests for everybody who has helped.
#pragma once
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "events/framework/basic_events.h"
#include "events/team/quest/team_quest_totals.h"
#include "events/team/team_event.h"
#include "events/team/team_event_keys.h"
#include "rewards/claim.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

ENUM(TeamQuestEventState, NOT_ACTIVE, ACTIVE_AND_RUNNING, QUEST_RESULT, EVENT_FINISHED)

/// The last gain of quest progress, for the animation on the board.
struct TeamQuestProgressAnimationData {
    std::string taskID;
    int previousScoreValue = 0, totalAddedProgress = 0, totalTargetProgress = 0;
    bool isTaskCompleted = false;
    int taskCompletedStarAdded = 0;
};

class TeamQuestEvent : public TeamEvent,
                       public IBasicEvent,
                       public IAPIHandlerPlayerDataDependentEvent,
                       public IBasePanelOpenConditionInterface {
public:
    static constexpr int RequiredMembers = TeamEventKeys::TeamQuestEvent_RequiredMembers;

    TeamQuestEvent();
    /// Returns the event, or null when the game doesn't have it.
    static TeamQuestEvent* Instance() { return state<StartChecks>().find<TeamQuestEvent>(); }

    std::string popup() const override { return "events/team/quest/board"; }
    bool hasPrize() const override { return IsAnyRewardCollectionPending(); }
    bool hasResult() const override;
    PictureName badgePicture() const override;  // the first goal of the running quest
    bool wantsToOpen() const override;
    TeamPage choosePage() override;
    bool canPlay() const override { return currentTeamQuestEventState() == TeamQuestEventState::ACTIVE_AND_RUNNING; }
    void infoClosed() override;
    void completed() override;
    void StartThisEvent() override;
    bool takesPart() const override { return prefs_ && !prefs_->myDoneTasks.empty(); }
    void notePrizes() override { UpdateChestRewardState(); }

    // The framework of events that count goals.
    void InitializeBasicEvent() override;
    EventsNames GetMyName() const override { return EventsNames::TeamQuestEvent; }
    bool IsEventRunning() const override { return isRunning(); }
    void OnPlayerDataParseComplete() override { InitializeBasicEvent(); }

    // The shop's planner opens it when a chest is waiting.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    const PopOpenCloseAnim* ownPopup() const override { return nullptr; }
    bool IsAnyClaimAvailable() const;

    // ---- the player's state

    TeamQuestEventState currentTeamQuestEventState() const;
    const std::optional<TeamQuestPlayerPrefs>& prefs() const { return prefs_; }
    std::string GetActiveTaskID() const { return prefs_ ? prefs_->myActiveTask : ""; }
    /// Returns the progress on each goal of a quest. Only the running quest has any.
    std::vector<int> progressOf(const std::string& questId) const;
    int GetTaskScore(const std::string& questId) const;  // the sum of that
    bool IsRewardCollected(const std::string& id) const { return prefs_ && prefs_->isCollected(id); }
    bool IsRewardCollectionPending(const std::string& id) const { return prefs_ && prefs_->isPending(id); }
    bool IsAnyRewardCollectionPending() const;
    bool IsAllIsQuestCompleted() const;

    TeamQuestEventCalculationData totals() const;

    // ---- what the player does

    /// Takes a quest in place of the running one, whose progress is lost.
    void OnChooseQuest(const std::string& questId);
    void OnLeaveQuest(const std::string& questId);
    /// Counts progress towards the goals of the running quest.
    void addProgress(EventGoalTarget, int amount);
    /// Counts the level that was just won.
    void levelWon();
    /// Updates the goals that ask for levels won in a row.
    void readStreak();
    /// Pays the coins of the completed quest. Returns null when there is nothing to claim.
    Shown OnQuestEventDataClaim(const std::string& questId, Object* flyFrom);
    /// Pays a chest, and the player's prize with the last one. Returns null when there is nothing to claim.
    Shown OnQuestChestDataClaim(size_t chestIndex, Object* flyFrom);
    /// Pays the completed quest, and all chests that the team has reached.
    void payBeforeLeaving();
    /// The player has closed the board. After the window, this settles the event.
    void OnCheckForEventOver();

    /// Raised when the player's quest or the pending rewards have changed.
    Signal<> onCurrentQuestDataChanged;

    /// Returns the last gain once, for its animation.
    std::optional<TeamQuestProgressAnimationData> takeProgressAnimation() { return std::exchange(gain_, {}); }

    // ---- for testers
    void ForceAddProgress(int progress);
    void ForceCompleteQuestWithID(int index);
    void SetRewardChestIDToCollect(size_t chest);
    void ClearData();

private:
    using Prefs = TeamQuestPlayerPrefs;

    void load();
    void catchUp();
    void reopenIfRunning();
    void takeOver(Prefs published);
    void follow(const LBUserDetail& published);
    void renewIfDue();
    void forgetRun();
    void addProgress(const std::vector<std::pair<EventGoalTarget, int>>& amounts);
    static int count(Prefs&, const TeamSingleQuestData&, EventGoalTarget, int amount);
    void change(const std::function<void(Prefs&)>&);
    void store(const Prefs&) const;
    void setPublished(bool) const;
    void publish();
    void completeIfReached(Prefs&) const;
    void UpdateChestRewardState();
    bool isOfThisTeam() const;
    void changeTeam();
    bool canShowInfo() const;
    void reportPaid(const std::string& target, const std::vector<RewardDataType>&) const;

    std::optional<Prefs> prefs_;
    std::string player_;          // whose state it is; empty for a guest
    std::set<std::string> left_;  // the quests that the player has left here, and not chosen again
    std::optional<TeamQuestProgressAnimationData> gain_;
};

/// Connects the event to levels, to the shop's planner and to the deletion of a player's data.
void startTeamQuest();

}  // namespace vantorel
