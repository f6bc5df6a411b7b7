/*
 * Connects the build-up event to won levels, the calendar and the map. Each won event level adds a
 * moon, and the street's areas are paid for with moons. StartThisEvent() settles the event's
 * status first, because whether there is a street and whether the map's popups wait both depend on
 * it.
 */
#include "events/solo/build_up/build_up_event.h"

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "events/framework/event_strip.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "events/solo/build_up/buildup_event_pack.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "progression/ending/level_won.h"
#include "progression/start/new_level_panel.h"
#include "social/data/social_signals.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

using Event = BuildupEventStaticVariables;

// Ordinary levels use the gameplay scene too, so the previous scene alone would not tell.
bool comesFromEventLevel() {
    const auto& loader = Sceneloader::instance;
    const auto& player = AlwaysAliveScript::instance;
    return loader && loader->PreviouseScene == Sceneloader::GameplayScene && player && player->IsBuildEvent;
}

void addMoon(const WonLevel& won) {
    if (!won.isBuildupEvent) return;
    // Level and moons rise together, one of each for a win.
    Event::SetCurrentLevel(Event::GetCurrentLevel() + 1);
    Event::SetTotalMoons(Event::GetTotalMoons() + 1);
    Event::MoonCollectedOnLevelComplete() = true;
}

/// The prices of its areas are in the pack.
bool hasStreet() { return Event::isRunning() && BuildupEventTruckDataScriptable::Load(); }

/// The street's camera stands still while the start popup of a level is open.
void releaseCamera() {
    // The signal comes from a shared panel, so the kind of level is checked before the camera is
    // touched.
    if (NewLevelPanel::instance->shownLevel().kind == LevelToStart::BuildupEvent && BuildupEventController::Instance)
        BuildupEventController::Instance->UnblockCameraMovement();
}

}  // namespace

void BuildUpEvent::start() {
    BuildupEventPack::start();
    state<LevelWon>().add(LevelWonPlace::OwnCounter, addMoon);
    state<EventStrip>().add(EventStripPlace::BuildUp, [](Object& strip, const WonLevel& won) {
        if (won.isBuildupEvent) showInStrip(strip, "icon_moon", 1);
    });
    GameDelegates::onLevelPanelClose().listen(releaseCamera);
    state<SocialSignals>().playerChanged.listen(
        [](const std::string&, const std::string&) { BuildupEventStreet::changePlayer(); });
}

bool BuildUpEvent::canRun() const { return Event::isRunning(); }

bool BuildUpEvent::hasPrize() const { return hasStreet() && BuildupEventStreet::affordableArea() > 0; }

float BuildUpEvent::rim() const {
    // Counts the moons spent, not those collected: 10 spent with 40 levels gives .25.
    return hasStreet() ? float(BuildupEventStreet::GetTotalMoonUsed()) / float(Event::Levels) : 0;
}

void BuildUpEvent::StartThisEvent() {
    // Ending comes before starting, so one call can write No and then Yes. The checks below see
    // the final status.
    if (Event::hasFinishedElsewhere()) Event::SetEventStatus(ActiveStatus::No);
    if (Event::canStart()) Event::SetEventStatus(ActiveStatus::Yes);
    if (hasStreet()) BuildupEventStreet::update();
    state<StaticGameVariables>().BuildEventOn = canRun() && comesFromEventLevel();  // keeps the map's popups waiting
    BuildupEventPack::checkVersion();
    TimedEvent::StartThisEvent();
}

std::string BuildUpEvent::GetResourcePath() const { return canRun() ? "events/build_up/screen" : ""; }

/// After a level of the event, the player returns to the street.
void BuildUpEvent::InitEventUIButton(Object& created) {
    // The map button is created anew after a level, which makes this the moment to reopen the
    // street.
    if (comesFromEventLevel()) created.need<BuildupEventController>().OpenBuildAreaForcely();
}

void BuildUpEvent::open() {
    // Without a controller there is no screen to open, and the call does nothing.
    if (BuildupEventController::Instance) BuildupEventController::Instance->OnUIButton_Clicked();
}

}  // namespace vantorel
