// The lava quest: the player joins a match of 100 players, and shares the pot with those who are left if they win seven
// levels in a row within half an hour.
//
// A run goes through the states in order: the player may join it, plays the match, sees the result, and takes a break
// until the next run. All of it is in one record, which is saved with every change.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/routine.h"
#include "events/framework/basic_events.h"
#include "events/framework/timed_event.h"
#include "events/solo/lava_quest/frozen_quest_data.h"
#include "rewards/payout.h"

namespace vantorel {

ENUM(FrozenQuestEventState, NONE, READY_TO_START_EVENT, EVENT_ONGOING, EVENT_RESULT_DECLARED, EVENT_FINISHED)

/// The stored record. Times are in ticks, and 0 until the moment has come.
struct FrozenQuestPlayerPrefs {
    int64_t frozenQuestStartTime = 0;
    int64_t frozenQuestEventMatchStartTime = 0;  // when the player joined
    int currentLevelStreak = 0;                  // levels won in this match
    int64_t eventResultDeclareTime = 0;
    int randomSeed = 0;  // decides how many players are left at each step
    bool eventResult = false;
    bool isEventFinished = false;
    int64_t eventFinishTime = 0;    // when the break began
    int currentGameplayStreak = 0;  // the stored streak of won levels when it was last compared
    RECORD(FrozenQuestPlayerPrefs, frozenQuestStartTime, frozenQuestEventMatchStartTime, currentLevelStreak,
           eventResultDeclareTime, randomSeed, eventResult, isEventFinished, eventFinishTime, currentGameplayStreak)
};

class FrozenQuestEvent : public TimedEvent, public IBasicEvent, public IAPIHandlerPlayerDataDependentEvent {
public:
    FrozenQuestEvent();

    // ---- the state of the run
    FrozenQuestEventState frozenQuestEventState() const { return state_; }
    bool isWon() const { return state_ == FrozenQuestEventState::EVENT_RESULT_DECLARED && record_->eventResult; }
    bool isLost() const { return state_ == FrozenQuestEventState::EVENT_RESULT_DECLARED && !record_->eventResult; }
    int streak() const;  // 0 to 7
    int randomSeed() const { return record_ ? record_->randomSeed : 0; }
    int GetTotalPlayersLeft(int streakValue) const {
        return FrozenQuestData::get().GetTotalPlayersLeft(randomSeed(), streakValue);
    }
    RewardDataType GetEventReward() const { return FrozenQuestData::get().share(randomSeed()); }
    /// Raised when the time of the run or the match is over.
    Signal<> onFrozenQuestTimerFinished;
    /// Raised when the time that is left may have changed, such as at the start of a match.
    Signal<> onFrozenQuestTimersReset;
    /// True from the start of a match until its half hour is over, even when its result is known earlier.
    bool IsEventRuntime() const;

    // ---- what the player does
    /// Returns false when the current run already has a match.
    bool CanCreateNewMatchmaking() const;
    /// Starts the match, unless the run is over.
    void OnCheckForNewMatchMakingData();
    /// Returns whether a newly won level waits to be shown.
    bool CanPlayLevelProgressAnimation(bool canResetValue);
    /// Closes the run when its result is known. Returns the prize of a won one, which is stored and can be shown.
    std::shared_ptr<Payout> OnCheckForEventFinished();

    /// Sends the event's card to the inbox.
    void SetStatus();

    // ---- for testers; they do nothing on other devices
    void AddEventMinutes(int minutes);  // moves all times of the run
    void AddWins(int wins);
    void OnLevelLose();
    void ClearData();

    // ---- called by the framework
    void InitializeBasicEvent() override;
    EventsNames GetMyName() const override { return EventsNames::FrozenQuestEvent; }
    bool IsEventRunning() const override { return IsEventUnlockedAndActive(); }
    void CollectEventRewards() override;
    void OnPlayerDataParseComplete() override { InitializeBasicEvent(); }

    std::string popup() const override { return "events/solo/lava_quest/popup"; }
    void StartThisEvent() override;
    bool canRun() const override { return IsInActiveTimer() || IsInRunTimer(); }
    bool hasPrize() const override { return isWon(); }
    /// The player closes the run by looking at its result, and without that no other run begins.
    bool hasResult() const override { return state_ == FrozenQuestEventState::EVENT_RESULT_DECLARED; }
    std::optional<Date> runEnd() const override;
    bool wantsToOpen() const override;
    void open() override;
    void tap() override;

private:
    // ---- the windows of time
    bool IsEventUnlocked() const { return timer().IsEventActiveAndUnlocked(); }
    bool IsInActiveTimer() const;  // the player can join
    bool IsInRunTimer() const;     // the match goes on; it may outlast the run
    bool IsInHaltTimer() const;    // the break
    bool IsEventUnlockedAndActive() const { return IsEventUnlocked() && canRun(); }
    Date endOf(int64_t start) const;

    void OnCheckForFrozenQuestEventInitialize();
    void OnFirstInitialize();
    void UpdateEventState();
    void CheckForCurrentLevelStreak();
    void addStreak(int wins);
    void declare(bool won);
    std::shared_ptr<Payout> OnEventFinished();
    void SaveData();
    void UpdateTimers();
    Routine countDown(Date end);

    std::optional<FrozenQuestPlayerPrefs> record_;
    FrozenQuestEventState state_ = FrozenQuestEventState::NONE;
    bool canPlayLevelProgressAnimation = false;
    bool IsEventIsActive = false;  // the player could take part since the arrival on the map
    Routine counting_;
};

/// The event itself, which exists as long as the game.
FrozenQuestEvent& lavaQuest();

}  // namespace vantorel
