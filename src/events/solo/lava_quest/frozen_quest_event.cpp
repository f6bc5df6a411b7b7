/*
 * Runs the lava quest from the invitation through a match to its result and the break after it.
 * The saved record holds the times and the streak; UpdateEventState derives the state from them,
 * so it has to run after each change of the record. On the map, StartThisEvent loads the record,
 * may begin a new run, and compares the player's win streak with the one last seen. A result is
 * first declared and stays until the player has seen it; closing the run then pays the prize and
 * starts the break.
 */
#include "events/solo/lava_quest/frozen_quest_event.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/session/always_alive_script.h"
#include "core/time/game_time_record.h"
#include "core/time/time_rules.h"
#include "engine/scene/setting.h"
#include "events/framework/event_info.h"
#include "events/framework/event_ui_button.h"
#include "events/framework/save_common_event_data.h"
#include "events/news/news_feed.h"
#include "events/solo/lava_quest/frozen_quest_reports.h"
#include "progression/map/new_truck_gift_spawner.h"
#include "progression/progress_keys.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

using enum FrozenQuestEventState;

namespace {

const Setting<int> PlayTime("events.lavaQuestPlayTime", 20, "Minutes of play before a new lava quest begins.");

const FrozenQuestData& data() { return FrozenQuestData::get(); }
int64_t now() { return GameUtilities::Now().ticks; }

/// While a level is played, the stored streak is gone until the level is won.
bool isPlayingLevel() {
    // CheckForCurrentLevelStreak must not run in this span, because it would take the missing
    // streak for a loss.
    return Sceneloader::instance && Sceneloader::instance->isInLevel() && AlwaysAliveScript::instance &&
           !AlwaysAliveScript::instance->winLastLevel;
}

}  // namespace

FrozenQuestEvent::FrozenQuestEvent() : TimedEvent("LavaQuest") {
    GameDelegates::onTruckFinished().listen(*this, [this] {
        // Begins the next run directly, without the break and the minutes of play that
        // OnCheckForFrozenQuestEventInitialize asks for.
        if (state_ == EVENT_FINISHED && IsEventUnlocked()) OnFirstInitialize();
    });
    state<NewsFeed>().filling.listen(*this, [this] { SetStatus(); });
}

FrozenQuestEvent& lavaQuest() { return *state<StartChecks>().find<FrozenQuestEvent>(); }

// ---- the windows of time

/// Half an hour later, but never after the event's days.
Date FrozenQuestEvent::endOf(int64_t start) const {
    const auto days = timer().window();
    const Date end = Date{start} + Span::minutes(data().eventTotalRunTimeInMinutes);
    // With a run of 30 minutes, a start at 12:50 and event days that end at 13:00, the run ends at
    // 13:00 and not at 13:20. Without a window, just the length of the run counts.
    return days ? std::min(end, days->end) : end;
}

bool FrozenQuestEvent::IsInActiveTimer() const {
    return record_ && !record_->isEventFinished && GameUtilities::Now() < endOf(record_->frozenQuestStartTime);
}

bool FrozenQuestEvent::IsEventRuntime() const {
    // A start time of 0 means that no match has been joined.
    return record_ && record_->frozenQuestEventMatchStartTime != 0 &&
           GameUtilities::Now() < endOf(record_->frozenQuestEventMatchStartTime);
}

bool FrozenQuestEvent::IsInRunTimer() const { return IsEventRuntime() && !record_->isEventFinished; }

bool FrozenQuestEvent::IsInHaltTimer() const {
    // The break is measured from the moment the run was closed, so an open run has none.
    if (!record_ || !record_->isEventFinished) return false;
    const Date finish{record_->eventFinishTime};
    return !isExpired(finish + Span::minutes(data().eventBreakInMinutes), finish, GameUtilities::Now());
}

std::optional<Date> FrozenQuestEvent::runEnd() const {
    if (!record_) return {};
    if (record_->isEventFinished || record_->eventResultDeclareTime != 0) return Date{};  // the countdown: "Finished"
    const int64_t match = record_->frozenQuestEventMatchStartTime;
    // Joining a match gives it its own full time. With 30 minutes, an invitation from 12:00 ends
    // at 12:30, but a match joined at 12:20 lasts until 12:50.
    return endOf(match != 0 ? match : record_->frozenQuestStartTime);
}

// ---- the run

void FrozenQuestEvent::InitializeBasicEvent() {
    record_.reset();
    if (SaveCommonEventData::HasData(key())) record_ = SaveCommonEventData::GetData<FrozenQuestPlayerPrefs>(key());
    // A record without a start time was never begun, so it counts as no record.
    if (record_ && record_->frozenQuestStartTime == 0) record_.reset();
    // The steps build on each other: a new run may replace a closed one, the state follows from
    // the record, and both the countdown and the streak check depend on the state.
    OnCheckForFrozenQuestEventInitialize();
    UpdateEventState();
    UpdateTimers();
    CheckForCurrentLevelStreak();
}

/// An earlier run must be closed first, so that its result is seen and its prize paid.
void FrozenQuestEvent::OnCheckForFrozenQuestEventInitialize() {
    const bool isClosed = !record_ || record_->isEventFinished;
    if (isClosed && IsEventUnlocked() && !IsInHaltTimer() && state<GameTimeRecord>().TimeInMin() >= PlayTime.get())
        OnFirstInitialize();
}

void FrozenQuestEvent::OnFirstInitialize() {
    // A fresh record clears the match, streak, result and finish of the run before it.
    record_ = FrozenQuestPlayerPrefs{.frozenQuestStartTime = now()};
    SaveData();
    UpdateEventState();
    UpdateTimers();
}

/// Also closes a run that nobody has joined in time, and ends a match that has run out of time.
void FrozenQuestEvent::UpdateEventState() {
    state_ = NONE;
    if (!record_) return;
    const bool hasMatch = record_->frozenQuestEventMatchStartTime != 0, canTakePart = IsEventUnlockedAndActive();
    // Remembers that the run could be played in this session, so that tap() still opens the popup
    // after the run has finished.
    if (canTakePart) IsEventIsActive = true;
    if (!canTakePart && !record_->isEventFinished && record_->eventResultDeclareTime == 0) {
        // A match that can't go on is declared lost and stays open until the player has seen it.
        // An invitation that nobody took has no result to show, so it is closed at once.
        if (hasMatch)
            declare(false);
        else
            OnEventFinished();
    }
    // The finish is tested before the result because a closed run keeps its result time.
    if (record_->isEventFinished)
        state_ = EVENT_FINISHED;
    else if (record_->eventResultDeclareTime != 0)
        state_ = EVENT_RESULT_DECLARED;
    else
        state_ = hasMatch ? EVENT_ONGOING : READY_TO_START_EVENT;
}

bool FrozenQuestEvent::CanCreateNewMatchmaking() const {
    return record_ && record_->frozenQuestEventMatchStartTime == 0;
}

void FrozenQuestEvent::OnCheckForNewMatchMakingData() {
    if (state_ != READY_TO_START_EVENT || !IsEventUnlockedAndActive()) return;
    record_->frozenQuestEventMatchStartTime = now();
    // Earlier wins don't count for the match; this is only the mark to compare with. A player who
    // joins with a streak of 12 starts the match at 0, and the next win, 13, adds 1.
    record_->currentGameplayStreak = SPrefs::GetInt(ProgressKeys::StreakCount);
    // Saved with the match, so the number of players left stays the same after a restart.
    record_->randomSeed = game().random.range(0, 100'000);
    SaveData();
    UpdateEventState();
    UpdateTimers();
}

void FrozenQuestEvent::CheckForCurrentLevelStreak() {
    // Outside a match there is nothing to count, and during a level the stored streak can't be
    // compared.
    if (state_ != EVENT_ONGOING || isPlayingLevel()) return;
    const int won = SPrefs::GetInt(ProgressKeys::StreakCount), seen = record_->currentGameplayStreak;
    record_->currentGameplayStreak = won;
    // A higher streak adds the difference: from 13 to 15 are two wins. A lower one means that the
    // streak was broken, which loses the match.
    if (won > seen)
        addStreak(won - seen);
    else if (won < seen)
        declare(false);
    UpdateEventState();
}

void FrozenQuestEvent::addStreak(int wins) {
    record_->currentLevelStreak += wins;
    canPlayLevelProgressAnimation = true;
    // Both ways save the record: declare() does it itself, and the new streak is stored along with
    // the result.
    if (record_->currentLevelStreak >= data().totalLevelStreakToCompleteForWin)
        declare(true);
    else
        SaveData();
}

void FrozenQuestEvent::declare(bool won) {
    // Only marks the result. The run stays unfinished, so the board can still show it before
    // OnEventFinished pays.
    record_->eventResultDeclareTime = now();
    record_->eventResult = won;
    SaveData();
}

/// Stores the prize of a won run together with its end, so that it is paid exactly once.
std::shared_ptr<Payout> FrozenQuestEvent::OnEventFinished() {
    std::shared_ptr<Payout> prize;
    // Set before the claim, whose callback saves the record. Set afterwards, the saved run would
    // still be open and could pay again.
    record_->isEventFinished = true;
    record_->eventFinishTime = now();
    if (record_->eventResult)
        prize = claimWithoutShowing({.header = row().title, .onEachDevice = true}, {GetEventReward()},
                                    [this] { SaveData(); });
    else
        SaveData();
    FrozenQuestReports::EventComplete();
    return prize;
}

std::shared_ptr<Payout> FrozenQuestEvent::OnCheckForEventFinished() {
    std::shared_ptr<Payout> prize;
    // A match without a result is left alone, so this can be called whenever the player leaves the
    // board.
    if (state_ == EVENT_RESULT_DECLARED) prize = OnEventFinished();
    // The state has to be fresh before a new run is considered; the break that has just begun
    // normally holds that run back.
    UpdateEventState();
    OnCheckForFrozenQuestEventInitialize();
    return prize;
}

void FrozenQuestEvent::CollectEventRewards() {
    if (isWon()) OnCheckForEventFinished();
}

void FrozenQuestEvent::SaveData() { SaveCommonEventData::SaveData(key(), *record_); }

void FrozenQuestEvent::UpdateTimers() {
    // The old countdown is stopped first, so it can't fire for a run that has been replaced or
    // moved.
    counting_.stop();
    // In these two states a record exists and has neither a result nor a finish, so runEnd()
    // returns a real date.
    if (state_ == READY_TO_START_EVENT || state_ == EVENT_ONGOING) counting_ = countDown(*runEnd());
    onFrozenQuestTimersReset.raise();
}

Routine FrozenQuestEvent::countDown(Date end) {
    co_await until([end] { return GameUtilities::Now() >= end; });
    // The state is updated before the signal, so listeners that ask for it see the run as it is
    // after the deadline.
    UpdateEventState();
    onFrozenQuestTimerFinished.raise();
}

// ---- what the screens show

int FrozenQuestEvent::streak() const {
    return record_ ? std::clamp(record_->currentLevelStreak, 0, data().totalLevelStreakToCompleteForWin) : 0;
}

bool FrozenQuestEvent::CanPlayLevelProgressAnimation(bool canResetValue) {
    // With canResetValue the flag is cleared as it is read, so the animation plays once for new
    // wins. Without it the caller only looks.
    return canResetValue ? std::exchange(canPlayLevelProgressAnimation, false) : canPlayLevelProgressAnimation;
}

// ---- its place on the map

void FrozenQuestEvent::StartThisEvent() {
    TimedEvent::StartThisEvent();
    // Cleared before the record is loaded, because UpdateEventState sets it again if the run can
    // be played.
    IsEventIsActive = false;
    InitializeBasicEvent();  // the queue of new events may just have released it
    if (button() && wantsToOpen()) button()->AddEventInAutoOpen();
}

bool FrozenQuestEvent::wantsToOpen() const {
    const auto& newTruck = NewTruckGiftSpawner::instance;
    // The quest doesn't push itself in front of the celebration of a new truck.
    if (newTruck && newTruck->isCelebrating()) return false;
    return state_ == READY_TO_START_EVENT || state_ == EVENT_RESULT_DECLARED || canPlayLevelProgressAnimation;
}

void FrozenQuestEvent::open() {
    if (state_ != NONE) TimedEvent::open();
}

void FrozenQuestEvent::tap() {
    timer().UnlockedBtnClick([this] {
        // A finished run opens only if it could be played earlier in this session; otherwise the
        // tap explains in a toast that the player has to wait.
        if (state_ != NONE && (state_ != EVENT_FINISHED || IsEventIsActive)) return open();
        const char* text = state_ == EVENT_FINISHED
                               ? translatable("{0} has been finished ! Please wait for new Event to Start !")
                               : translatable("Please Wait for {0} Event to Start !");
        ToastMessageController::ShowToastMessage(GetLocalizedString(text, GetLocalizedString(row().title)), false);
    });
}

/// A lost match keeps its card until the player has seen the board.
void FrozenQuestEvent::SetStatus() {
    if (isLost()) return;
    EventInfoP card{.eventName = key(), .eventIconSprite = row().icon, .eventAction = [this] { tap(); }};
    if (state_ == READY_TO_START_EVENT) {
        card.status = EventStatus::available;
        card.eventInviteMessage = translatable("Is available!Lets Find Other Player!");
    } else if (state_ == EVENT_ONGOING) {
        card.status = EventStatus::active;
        card.eventInviteMessage = translatable("Lets Complete it before time runs out!");
    } else if (isWon()) {
        card.status = EventStatus::canCollect;
        card.eventCollectMessage = translatable("You Can Collect reward!");
        card.rewardDataIfCanCollect = {GetEventReward()};
    } else {
        // Also covers the state without a record.
        card.status = EventStatus::completedAndCollected;
    }
    GameDelegates::Raise_OnEventDataUpdate(card);
}

// ---- for testers

void FrozenQuestEvent::AddEventMinutes(int minutes) {
    if (!CheckQNL_STORE::CheckIsTester() || !record_) return;
    for (int64_t* time : {&record_->frozenQuestStartTime, &record_->frozenQuestEventMatchStartTime,
                          &record_->eventResultDeclareTime, &record_->eventFinishTime})
        if (*time != 0) *time = (Date{*time} + Span::minutes(minutes)).ticks;
    SaveData();
    UpdateEventState();
    UpdateTimers();
}

void FrozenQuestEvent::AddWins(int wins) {
    if (!CheckQNL_STORE::CheckIsTester() || state_ != EVENT_ONGOING) return;
    // Passes on only the wins that fit: at 6 of 7, adding 3 gives 1. A negative number can't take
    // the streak below zero.
    addStreak(std::clamp(streak() + wins, 0, data().totalLevelStreakToCompleteForWin) - streak());
    UpdateEventState();
}

void FrozenQuestEvent::OnLevelLose() {
    if (!CheckQNL_STORE::CheckIsTester() || state_ != EVENT_ONGOING) return;
    declare(false);
    UpdateEventState();
}

void FrozenQuestEvent::ClearData() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    SaveCommonEventData::DeleteData(key());
    // Goes through the normal loading, so a new run begins at once if its conditions are met.
    InitializeBasicEvent();
    if (button()) button()->InitMe();
}

}  // namespace vantorel
