/*
 * When the setting is on, adds the donut party to the game's events as the component wakes, and
 * feeds it the dishes of won levels.
 */
#include "engine/scene/setting.h"
#include "events/framework/calendar.h"
#include "levelplay/driver/game_controller.h"
#include "playtest/events/donut_party.h"
#include "progression/ending/level_won.h"

namespace vantorel {
namespace {

const Setting<bool> SampleEvent("playtest.sampleEvent", false, "Adds a sample event, the donut party.");

}  // namespace

class SampleEvents : public Component {
    COMPONENT(SampleEvents)

    void onWake() override {
        auto& events = state<StartChecks>();
        // The search keeps a second waking from adding the event and its listener twice, which
        // would count each dish twice.
        if (SampleEvent.get() && !events.find<DonutParty>()) {
            state<GameCalendar>().load("playtest/calendar");
            auto& party = events.add<DonutParty>();
            // The listener holds a reference, so the event must stay in place as long as levels
            // are won.
            state<LevelWon>().add(LevelWonPlace::DishHarvest,
                                  [&party](const WonLevel& won) { party.count(won.play.GetDishServerd()); });
        }
    }
};

DEFINE_COMPONENT(SampleEvents)

}  // namespace vantorel
