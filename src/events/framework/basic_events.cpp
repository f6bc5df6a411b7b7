/*
 * Keeps the list of running basic events up to date and turns purchases and team help into goal
 * progress. startBasicEvents connects it all: game signals trigger a new search, and parsed player
 * data goes to the events that the last search found.
 */
#include "events/framework/basic_events.h"

#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "social/data/social_signals.h"

namespace vantorel {

void EventsStarterController::CheckForTodayEvents() {
    // The list is rebuilt from nothing, so ended events drop out. Its pointers are borrowed from
    // StartChecks.
    running_.clear();
    for (const auto& check : state<StartChecks>()) {
        auto* event = dynamic_cast<IBasicEvent*>(check.get());
        if (!event) continue;
        event->InitializeBasicEvent();
        if (event->IsEventRunning()) running_.push_back(event);
    }
}

void EventsStarterController::playerDataParsed() {
    // Goes through a copy, because a handler that changes the user data can trigger
    // CheckForTodayEvents, which clears running_.
    for (IBasicEvent* event : std::vector(running_))
        if (auto* waiting = dynamic_cast<IAPIHandlerPlayerDataDependentEvent*>(event))
            waiting->OnPlayerDataParseComplete();
}

void startBasicEvents() {
    auto& events = state<EventsStarterController>();
    const auto check = [&events] { events.CheckForTodayEvents(); };
    state<Scenes>().loaded.listen([check](const std::string& scene) {
        if (scene == "LevelScene") check();
    });
    GameDelegates::onLevelWin().listen(check);
    GameDelegates::onUserDataChaged().listen(check);
    GameDelegates::onUserDataParsed().listen([&events] { events.playerDataParsed(); });

    state<UpgradeBought>().listen([&events](const ItemMaster&, const UpgradePrice&) {
        events.onGameEventTargetRaise.raise(EventGoalTarget::KitchenUpgrade, 1);
    });
    state<SocialSignals>().helpedTeamMate.listen(
        [&events] { events.onGameEventTargetRaise.raise(EventGoalTarget::SendHeartRequest, 1); });
}

}  // namespace vantorel
