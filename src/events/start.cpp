#include "events/start.h"

#include "core/service.h"
#include "engine/loading/scenes.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/event_keys.h"
#include "events/framework/my_events_initializer.h"
#include "events/seasonpass/start_season_pass.h"
#include "social/data/social_signals.h"
#include "ui/arrival/events_generator.h"
#include "ui/arrival/ui_panel_opener.h"

namespace vantorel {
namespace {

/// Creates the events one at a time, so that their buttons appear in the order of StartChecks.
class GeneratedEvents : public EventsGenerator {
    void SetUpEvents(std::function<void()> done) override {
        AreEventsInitialized_ = false;
        run(*UiPanelOpener::Instance, [this, done]() -> Routine {
            co_await seconds(.4);
            for (const auto& check : state<StartChecks>()) {
                bool available = false;
                if (!guard("an event's start", [&] { available = check->IsEventAvailable(); })) continue;
                if (!available) {
                    guard("an event's end", [&] { check->TerminateEvent(); });
                    continue;
                }
                const auto created =
                    co_await state<Scenes>().createOverFrames(check->GetResourcePath(), world().scene());
                if (created) guard("an event's entry", [&] { check->InitEventUIButton(*created); });
            }
            co_await seconds(.4);
            AreEventsInitialized_ = true;
            done();
        });
    }
    bool areEventsInitialized() const override { return AreEventsInitialized_; }

    bool AreEventsInitialized_ = true;
};

class StoredCalendars : public EventDates {
    TimerType GetTimeType(const std::string& event) const override {
        return CheckEventActivateDeActivate::GetCalendar(event).timerType;
    }
    bool CheckSpecificSingleDates(const std::string& event, int64_t stamp) const override {
        return CheckEventActivateDeActivate::CheckEvent_LastupdateTime(event, stamp);
    }
    bool CheckSpecificMoreThanOneDates(const std::string& event, int64_t stamp) const override {
        return CheckEventActivateDeActivate::CheckEvent_LastupdateTime(event, stamp);
    }
};

void forget(std::initializer_list<std::string> events) {
    for (const std::string& event : events) CheckEventActivateDeActivate::DeleteEventKeys(event, true, true);
}

}  // namespace

void startEvents() {
    provide<EventsGenerator>(std::make_unique<GeneratedEvents>());
    provide<EventDates>(std::make_unique<StoredCalendars>());
    startSeasonPass();

    const EventKeys& keys = state<EventKeys>();
    state<SocialSignals>().leftTeam.listen([&keys] { forget({keys.TeamTournamentEvent, keys.TeamTreasureEvent}); });
    state<SocialSignals>().userDataDeleted.listen([&keys] {
        forget({keys.CarRaceEvent, keys.TeamTournamentEvent, keys.TeamTreasureEvent, keys.KeyLeagueEvent,
                keys.SpringSeasonEvent, keys.LikeTizzoEvent});
    });
}

}  // namespace vantorel
