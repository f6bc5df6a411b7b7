#include "playtest/events/sample_events.h"

#include "engine/scene/setting.h"
#include "events/framework/calendar.h"
#include "levelplay/driver/game_controller.h"
#include "playtest/events/donut_party.h"
#include "progression/ending/level_won.h"

namespace vantorel {
namespace {

const Setting<bool> SampleEvent("playtest.sampleEvent", false, "Adds a sample event, the donut party.");
const Setting<bool> FullCalendar("playtest.fullCalendar", false, "Shows every event of the calendar on the map.");

/// Stands in for an event that the game doesn't have yet.
class EmptyEvent : public TimedEvent {
public:
    using TimedEvent::TimedEvent;
    std::string popup() const override { return "playtest/events/empty"; }
    bool wantsToOpen() const override { return false; }
    bool hasPrize() const override { return true; }
};

}  // namespace

void addEventForEveryRow() {
    for (const CalendarRow& row : state<GameCalendar>().rows())
        if (!row.isInGame && !row.line.empty()) state<StartChecks>().add<EmptyEvent>(row.id);
}

class SampleEvents : public Component {
    COMPONENT(SampleEvents)

    void onWake() override {
        auto& events = state<StartChecks>();
        if (SampleEvent.get() && !events.find<DonutParty>()) {
            state<GameCalendar>().load("playtest/calendar");
            auto& party = events.add<DonutParty>();
            state<LevelWon>().add(LevelWonPlace::DishHarvest,
                                  [&party](const WonLevel& won) { party.count(won.play.GetDishServerd()); });
        }
        if (FullCalendar.get()) addEventForEveryRow();
    }
};

DEFINE_COMPONENT(SampleEvents)

}  // namespace vantorel
