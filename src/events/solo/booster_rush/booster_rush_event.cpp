/*
 * Ties the streak of the booster rush to the levels being played. Loading the gameplay scene for
 * an ordinary level saves a mark, and a win or a refunded start removes it. If the mark is still
 * there when StartThisEvent() runs, the level was not won and the streak goes back to 0. The
 * streak in turn decides which boosters are lent, and their countdowns begin with the level.
 */
#include "events/solo/booster_rush/booster_rush_event.h"

#include <algorithm>

#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "engine/loading/scenes.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_strip.h"
#include "events/solo/booster_rush/booster_rush_event_static_data.h"
#include "events/solo/booster_rush/booster_rush_keys.h"
#include "levelplay/boosters/booster_handler.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/level_won.h"
#include "progression/start/level_start.h"
#include "progression/start/my_booter_button.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

using Keys = BoosterRushKeys;
using Rush = BoosterRushEventStaticData;

// Uses the same rule as startRush() and the start banner, so all of them agree on what is lent.
struct RushBoosters : LentBoosters {
    bool CanApplyBooster(SelectBoosterKey key) const override { return Rush::CanApplyBooster(key); }
};

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::BoosterRush,
            .start = {Keys::BoosterRushStartKey},
            .completion = {Keys::BoosterRushCompleteKey},
            .startForgetsCompletion = true};
}

// Called for every scene that loads, hence the filter. Build-up and bonus levels leave no mark, so
// that losing one of them can't break the streak.
void noteLevelInProgress(const std::string& scene) {
    if (!Sceneloader::instance || scene != Sceneloader::instance->gameplayScene) return;
    const bool isOrdinary = !AlwaysAliveScript::instance->IsBuildEvent && !state<StaticGameVariables>().BonusLevelOn;
    if (isOrdinary) Rush::SetGameplayStatus(true);
}

/// Starts the countdowns of the selected boosters that are lent.
void startRush() {
    // A booster needs both: the player chose it, and its tier is reached. One that is chosen below
    // its target gets no countdown here.
    std::vector<SelectBoosterKey> lent;
    for (const SelectBoosterKey key : Rush::TierBoosters)
        if (isChosen(preLevelBooster(key)) && Rush::CanApplyBooster(key)) lent.push_back(key);
    const int seconds = Rush::BoostersRunTime();
    if (lent.empty() || seconds <= 0) return;
    // The index counts from 0, so the second tier with 30 seconds is reported as "Target_1_30".
    BoosterRushEvent::CollectTargetEvent(Rush::BoostersRunTimeIndex(), seconds);
    // Completion is reported when a level starts with the full set of tiers, not at the win that
    // reached the last target.
    if (Rush::IsLastTarget()) BoosterRushEvent::CompletEvent();
    for (const SelectBoosterKey key : lent) BoosterHandler::instance->InitializeForBoosterRush(key, seconds);
}

}  // namespace

void BoosterRushEvent::StartThisEvent() {
    TimedEvent::StartThisEvent();
    InitializeEvent();
}

void BoosterRushEvent::InitializeEvent() {
    // While the event is not active the mark stays, and a later call can still break the streak.
    if (!Rush::IsGamplayRunning() || !Rush::IsBoosterRushUnlockedAndActive()) return;
    Rush::ResetCounter();
    Rush::SetGameplayStatus(false);
}

void BoosterRushEvent::StartEvent() { reports().started(); }
void BoosterRushEvent::CompletEvent() { reports().completed(); }
void BoosterRushEvent::CollectTargetEvent(int Target, int RushTime) {
    reports().paid("Target_" + std::to_string(Target) + "_" + std::to_string(RushTime));
}

void startBoosterRush() {
    provide<LentBoosters>(std::make_unique<RushBoosters>());
    state<Scenes>().loaded.listen(noteLevelInProgress);
    state<LevelStartRefunded>().listen([] { Rush::SetGameplayStatus(false); });
    levelEvents().listen([](const LevelEvent& event) {
        if (event.kind == LevelEvent::Started) startRush();
    });

    // Build-up and bonus levels never get here.
    state<LevelWon>().add(LevelWonPlace::BoosterRushStatus, [](const WonLevel&) { Rush::SetGameplayStatus(false); });
    // Kept apart from the callback above, which has to remove the mark even when the event is over
    // or the streak is full. Here such wins return early and are neither counted nor reported.
    state<LevelWon>().add(LevelWonPlace::BoosterRush, [](const WonLevel&) {
        if (!Rush::IsBoosterRushUnlockedAndActive() || Rush::IsLastTarget()) return;
        Rush::IncreaseCounter();
        BoosterRushEvent::StartEvent();
    });
    // Below the first target nothing is lent yet, so there is nothing to warn about. With a first
    // target of 3, a streak of 2 adds no icon.
    state<EventsAtRisk>().add(EventAtRiskPlace::BoosterRush, [](Object& icons) {
        if (Rush::IsBoosterRushUnlockedAndActive() && Rush::CurrentCounter() >= Rush::targetValues().front())
            showAtRisk(icons, "icon_event_booster_rush", std::to_string(Rush::CurrentCounter()));
    });
}

}  // namespace vantorel
