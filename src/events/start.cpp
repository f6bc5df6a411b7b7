/*
 * Brings the events to life in two stages. At start-up, startEvents provides the services, loads
 * the calendar and fills the StartChecks list through addEvents, then lets single events hook
 * themselves in. Later, setUpEvents of GeneratedEvents walks that list in the order in which it
 * was filled, starts or terminates each event, and creates the map object of those that name one.
 * The calendar must be loaded before updateCalendar first runs.
 */
#include "events/start.h"

#include "core/service.h"
#include "core/store/my_db.h"
#include "engine/base/guard.h"
#include "engine/loading/scenes.h"
#include "engine/script/commands.h"
#include "events/calendar/event_calender_popup_controller.h"
#include "events/framework/basic_events.h"
#include "events/framework/calendar.h"
#include "events/framework/event_clock.h"
#include "events/framework/event_open_time_controller.h"
#include "events/framework/event_tutorial.h"
#include "events/framework/events_index_generator_on_customer.h"
#include "events/framework/my_events_initializer.h"
#include "events/news/start_news.h"
#include "events/rivals/bonus_level.h"
#include "events/rivals/lightning_clash.h"
#include "events/rivals/races.h"
#include "events/rivals/start_rivals.h"
#include "events/seasonpass/season_pass_event.h"
#include "events/seasonpass/start_season_pass.h"
#include "events/solo/booster_rush/booster_rush_event.h"
#include "events/solo/booster_rush/booster_rush_event_level_panel_notifier.h"
#include "events/solo/build_up/build_up_event.h"
#include "events/solo/dice/dice_event.h"
#include "events/solo/dice/spoon_pack.h"
#include "events/solo/flower/flower_event.h"
#include "events/solo/food_rush/food_rush_event.h"
#include "events/solo/fortune/varu_fortune_event.h"
#include "events/solo/grocery/grocery_event.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/harvest/start_harvest.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "events/solo/weekly_hunt/weekly_hunt_event.h"
#include "events/team/quest/team_quest_event.h"
#include "events/team/tournament/team_tournament.h"
#include "events/team/treasure/team_treasure.h"
#include "progression/ending/level_won.h"
#include "progression/map/main_ui_holder.h"
#include "social/data/social_signals.h"
#include "ui/arrival/events_generator.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/widgets/side_column.h"

namespace vantorel {
namespace {

/// Sets up the events one after another, so that their buttons appear in order.
class GeneratedEvents : public EventsGenerator {
    // Returns long before the work is over, as the routine first waits .4 seconds. So done is
    // copied into the lambda, and is called only after the columns are shown and the tutorial is
    // queued.
    void setUpEvents(std::function<void()> done) override {
        AreEventsInitialized_ = false;
        run(*UiPanelOpener::Instance, [this, done]() -> Routine {
            co_await seconds(.4);
            // Comes before the first check, so that the events are asked only after the calendar
            // has been updated.
            updateCalendar();
            for (const auto& check : state<StartChecks>()) {
                const std::string object = start(*check);
                // Nothing is created for an event that was terminated or gave no path; the loop
                // goes on with the next one.
                if (object.empty()) continue;
                // The next event isn't even started until this creation has ended, which keeps the
                // entries in the order of the list.
                const auto created = co_await state<Scenes>().createOverFrames(object, world().scene());
                // A creation that yields no object costs only this one entry, not those after it.
                if (created) guard("an event's entry", [&] { check->InitEventUIButton(*created); });
            }
            co_await seconds(.2);
            showColumns();
            co_await seconds(.2);
            queueEventTutorial();
            // Set before done runs, so whatever done starts already finds the events initialized.
            AreEventsInitialized_ = true;
            done();
        });
    }
    bool areEventsInitialized() const override { return AreEventsInitialized_; }

    /// Returns the template of the object that the event wants on the map, or nothing.
    static std::string start(MyEventsInitializer& check) {
        // Declared outside the guarded lambda, so it is still empty when the lambda leaves early.
        std::string object;
        guard("an event's start", [&] {
            // Leaves the lambda after terminating, so StartThisEvent isn't reached and the empty
            // path tells the caller that there is no entry.
            if (!check.IsEventAvailable()) return check.TerminateEvent();
            // Stands before GetResourcePath, so the path can depend on what the start has set up.
            check.StartThisEvent();
            object = check.GetResourcePath();
        });
        return object;
    }

    static void showColumns() {
        if (!MainUIHolder::instance) return;
        // A side menu without a SideColumn is passed over.
        for (const auto& column : {MainUIHolder::instance->LeftSideMenu, MainUIHolder::instance->RightSideMenu})
            if (auto* buttons = column->get<SideColumn>()) buttons->fadeIn();
    }

    // True from the beginning, so the events count as initialized except while a set-up is under
    // way.
    bool AreEventsInitialized_ = true;
};

// Runs when the player leaves a team. Each name is looked up as a row of the calendar, whose key
// tells what to delete, so the names must be spelled as the calendar spells them.
void forgetTeamEvents() {
    for (const char* event : {"TeamTournamnet", "TeamTreasure"})
        CheckEventActivateDeActivate::DeleteEventKeys(state<GameCalendar>().row(event).key, true, true);
}

// The order of these lines is the order in which setUpEvents starts the events and adds their
// entries.
void addEvents() {
    // One line for each event: state<StartChecks>().add<DonutParty>();
    state<StartChecks>().add<SeasonPassEvent>();
    state<StartChecks>().add<BoosterRushEvent>();
    state<StartChecks>().add<FoodRushEvent>();
    state<StartChecks>().add<HarvestEvent>();
    state<StartChecks>().add<WeeklyHuntEvent>();
    state<StartChecks>().add<FrozenQuestEvent>();
    state<StartChecks>().add<FlowerEvent>();
    state<StartChecks>().add<GroceryEvent>();
    state<StartChecks>().add<DiceEvent>();
    state<StartChecks>().add<PickPlateEvent>();
    state<StartChecks>().add<BuildUpEvent>();
    state<StartChecks>().add<VaruFortuneEvent>();
    state<StartChecks>().add<LightningClash>();
    state<StartChecks>().add<LikeTizzo>();
    state<StartChecks>().add<SpringSeason>();
    state<StartChecks>().add<KeyLeague>();
    state<StartChecks>().add<CarRace>();
    state<StartChecks>().add<BonusLevel>();
    state<StartChecks>().add<TeamQuestEvent>();
    state<StartChecks>().add<TeamTournamentManager>();
    state<StartChecks>().add<TeamTreasure>();
}

}  // namespace

void startEvents() {
    provide<EventsGenerator>(std::make_unique<GeneratedEvents>());
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    state<GameCalendar>().load("calendar");
    updateCalendar();
    // A reset of the database runs the calendar update again.
    MyDB::wasReset().listen(updateCalendar);
    addEvents();
    startSeasonPass();
    startBoosterRush();
    BoosterRushEventLevelPanelNotifier::addToStartPopup();
    startFoodRush();
    startHarvest();
    startWeeklyHunt();
    startRivals();
    startTeamQuest();
    startTeamTournament();
    startTeamTreasure();
    sellSpoons();
    BuildUpEvent::start();
    startVaruFortune();
    startBasicEvents();
    startCustomerIcons();
    provideEventCalendarButton();
    startNews();

    state<SocialSignals>().leftTeam.listen(forgetTeamEvents);
    world().kept().add("EventClock").add<EventClock>();
    // Each level won also checks the event windows, at the LifeBack place of the win.
    state<LevelWon>().add(LevelWonPlace::LifeBack, [](const WonLevel&) { checkEventWindows(); });
    // The cast relies on the EventOpenTimeController provided above. If another EventActivation is
    // provided there, this command must change with it.
    state<ScriptCommands>().add(
        "release_events", "Lets all events that wait for their turn appear on the map.",
        [](const Arguments&) { static_cast<EventOpenTimeController&>(service<EventActivation>()).releaseAll(); });
}

}  // namespace vantorel
