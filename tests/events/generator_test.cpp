/*
 * Checks how the arrival screen works through the queued start checks and opens its panels
 * afterwards. The checks write what happens to them into one shared log, and so does the listener
 * for the panels, so a single string shows both the order and any step left out. Checks are queued
 * before the arrival begins, and simulated time then lets the generator run.
 */
#include "core/service.h"
#include "engine/scene/world.h"
#include "events/framework/my_events_initializer.h"
#include "events/start.h"
#include "support/game_test.h"
#include "ui/arrival/events_generator.h"
#include "ui/arrival/ui_panel_opener.h"

using namespace vantorel;

namespace {

struct GeneratorTest : GameTest {
    std::string log;

    struct Check : MyEventsInitializer {
        std::string &log, name, resource;
        bool available;
        // The log is the fixture's own string, held by reference, so the fixture must outlive the
        // checks.
        Check(std::string& l, std::string n, std::string r, bool a) : log(l), name(n), resource(r), available(a) {}

        bool IsEventAvailable() override { return available; }
        std::string GetResourcePath() const override { return resource; }
        void InitEventUIButton(Object& made) override {
            log += name + "+";
            // Fails after logging, so "c+" shows that the button was made before the error.
            if (made.id() == "LivesFull") throw std::runtime_error("no place for it");
        }
        void TerminateEvent() override { log += name + "-"; }
    };
    void add(std::string name, std::string resource, bool available) {
        state<StartChecks>().push_back(std::make_unique<Check>(log, name, resource, available));
    }
    void arrive() {
        startEvents();
        world().scene().add("Arrival").add<UiPanelOpener>().panelOpenChecker.listen([this] { log += "panels"; });
    }
};

}  // namespace

TEST_F(GeneratorTest, EventsComeInTheirOrderAndThePanelsAfterThem) {
    add("a", "progression/heart_counter", true);
    add("b", "", false);
    add("c", "progression/lives_full", true);
    add("d", "progression/heart_counter", true);
    // The failure of "c" is reported once and must not keep "d" or the panels from coming.
    expectedErrors = 1;
    arrive();
    steps(.2);
    EXPECT_FALSE(service<EventsGenerator>().areEventsInitialized());
    steps(3);
    EXPECT_TRUE(service<EventsGenerator>().areEventsInitialized());
    // "b" isn't available, so it is terminated instead of getting a button.
    EXPECT_EQ(log, "a+b-c+d+panels");
}

TEST_F(GeneratorTest, WithoutEventsThePanelsOpenSoon) {
    arrive();
    steps(1);
    EXPECT_EQ(log, "panels");
}
