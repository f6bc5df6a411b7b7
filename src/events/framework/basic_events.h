// Events that count goals, such as "serve 20 customers". An event implements IBasicEvent beside TimedEvent, and listens
// to the progress that the player makes outside levels:
//
//     state<EventsStarterController>().onGameEventTargetRaise.listen(*this, [this](EventGoalTarget goal, int amount) {
//         if (goal == EventGoalTarget::KitchenUpgrade) count(amount);
//     });
#pragma once
#include <vector>

#include "engine/base/signal.h"
#include "events/framework/my_events_initializer.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

ENUM(EventsNames, RocketFireMonday = 0, StreakTuesday = 1, BlastingBombWednesday = 2, MovesThursday = 3,
     RainbowFriday = 4, SuperStarSaturday = 5, ExtraComboSunday = 6, boosterHarvest = 10, santaMission = 11,
     santaFortune = 13, CarRaceEvent = 16, LikeTizzoEvent = 17, SpringSeasonEvent = 18, santaHatRush = 20,
     WeeklyContestEvent = 25, TeamQuestEvent = 26, FrozenQuestEvent = 27)

class IBasicEvent {
public:
    virtual ~IBasicEvent() = default;
    virtual void InitializeBasicEvent() {}  // called before each IsEventRunning
    virtual EventsNames GetMyName() const = 0;
    virtual void CollectEventRewards() {}
    virtual bool IsEventRunning() const = 0;
};

/// For a running event that needs the player's document from the server.
class IAPIHandlerPlayerDataDependentEvent {
public:
    virtual ~IAPIHandlerPlayerDataDependentEvent() = default;
    virtual void OnPlayerDataParseComplete() = 0;
};

/// state<EventsStarterController>() knows which of the entries in state<StartChecks>() are basic events that run.
class EventsStarterController {
public:
    /// Finds the running events again. It happens when the map opens, after a won level, and when the player's document
    /// changes.
    void CheckForTodayEvents();
    void playerDataParsed();

    /// Progress towards goals that is made outside levels.
    Signal<EventGoalTarget, int> onGameEventTargetRaise;

private:
    std::vector<IBasicEvent*> running_;
};

/// Lets the controller follow the game.
void startBasicEvents();

}  // namespace vantorel
