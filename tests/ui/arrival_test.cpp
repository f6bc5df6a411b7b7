// Panels that open by themselves when the player arrives at the main screen.
#include <gtest/gtest.h>

#include "accounts/identity/identity.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/time/server_time_check_controller.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "support/game_test.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/shortage_popups.h"
#include "ui/prompts/rate_us_script.h"

using namespace vantorel;

namespace {

/// Writes down when it opens, and closes when the test says so.
class Panel : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(Panel)
    std::function<void()> close;
    std::string* opened = nullptr;
    bool fails = false, isTruckList = false;
    bool precedesTutorials() const override { return isTruckList; }
    void InitialPanelOpenCall(std::function<void()> closeCallback) override {
        *opened += object().id();
        // The id is already written, so a failing panel still appears in `opened`, but its `close`
        // stays empty and must not be called.
        if (fails) throw std::runtime_error("no picture");
        close = std::move(closeCallback);
    }
};
DEFINE_COMPONENT(Panel)

/// Loses the queue's callback, as a popup does whose button sets CloseAction.
class ForgetfulPopup : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(ForgetfulPopup, PopOpenCloseAnim)
    void InitialPanelOpenCall(std::function<void()> closeCallback) override {
        // The callback is in place just while OpenPanel() runs. Then an empty function replaces
        // it, so closing the popup later never tells the queue.
        CloseAction = std::move(closeCallback);
        OpenPanel();
        CloseAction = [] {};
    }
};
DEFINE_COMPONENT(ForgetfulPopup)

struct WaitingTutorial : TutorialState {
    bool due = true;
    int started = 0;
    bool IsTutorialAvailable() const override { return due; }
    void StartTutorial() override { started++; }

    // Call it before arrive(), so that the queue finds this tutorial. The service keeps the
    // object; the reference is for changing `due` and reading `started`.
    static WaitingTutorial& provided() {
        provide<TutorialState>(std::make_unique<WaitingTutorial>());
        return dynamic_cast<WaitingTutorial&>(service<TutorialState>());
    }
};

// Panels are registered in `panels` or put straight into `queue`, and their ids gather in
// `opened`, so that "OR" proves both what opened and in which order. The loading screen is up from
// the start and holds them back until arrive().
struct Arrival : GameTest {
    Sceneloader& loader = create("ui/scene_loader", world().kept()).need<Sceneloader>();
    UiPanelOpener& queue = world().scene().add("Queue").add<UiPanelOpener>();
    ArrivalPanels& panels = state<ArrivalPanels>();
    std::string opened;

    Arrival() { loader.showScreen(true); }
    Panel& panel(const char* id) {
        Panel& made = world().scene().add(id).add<Panel>();
        made.opened = &opened;
        return made;
    }
    Panel& panel(const char* id, ArrivalPlace place) {
        Panel& made = panel(id);
        panels.add(place, made, [&made] { return &made; });
        return made;
    }
    // The first steps run with the loading screen up, so that the queue is already waiting when it
    // goes. The .1 seconds afterwards are enough for the first panel to open.
    void arrive() {
        steps(.2);
        loader.showScreen(false);
        steps(.1);
    }
    // Needs a panel that has opened, because opening fills its `close`. The steps give the queue
    // time to open the next one.
    void close(Panel& which) {
        which.close();
        steps(.1);
    }
};

}  // namespace

TEST_F(Arrival, PanelsOpenInTheirOrderWhenTheOneBeforeHasClosed) {
    // R is registered before O but opens after it: ArrivalPlace decides, not the order of the
    // calls.
    Panel& rate = panel("R", ArrivalPlace::RateUs);
    Panel& offer = panel("O", ArrivalPlace::ShopOffers);
    panel("C", ArrivalPlace::ClockAlert);  // the clock is right
    Panel& event = panel("E");
    queue.panelOpenChecker.listen(event, [&] { queue.InsertInQueue(&event); });

    steps(1);
    EXPECT_EQ(opened, "") << "the loading screen is still there";
    EXPECT_TRUE(state<Input>().locks.held());
    arrive();
    EXPECT_EQ(opened, "O");
    EXPECT_FALSE(state<Input>().locks.held());

    // E is already waiting, so this must not open it twice; the final "ORE" has one E.
    queue.InsertInQueue(&event);
    auto closeOffer = offer.close;
    close(offer);
    // Had the repeated call counted, it would have ended R's turn too and given "ORE" here.
    closeOffer();  // a popup that calls back twice
    steps(.1);
    EXPECT_EQ(opened, "OR");
    close(rate);
    EXPECT_EQ(opened, "ORE");
    EXPECT_TRUE(queue.IsAutoOpenRunning());
    close(event);
    EXPECT_FALSE(queue.IsAutoOpenRunning());
}

TEST_F(Arrival, APopupThatSetsCloseActionAgainDoesNotStallTheQueue) {
    auto& popup = world().scene().add("Popup").add<ForgetfulPopup>();
    panels.add(ArrivalPlace::ShopOffers, popup, [&popup] { return &popup; });
    panel("R", ArrivalPlace::RateUs);
    arrive();
    steps(1);
    EXPECT_TRUE(popup.isPopupOn);
    EXPECT_EQ(opened, "");
    popup.ClosePanel();
    steps(1);
    EXPECT_EQ(opened, "R");
}

TEST_F(Arrival, ThePopupToWhichAnotherOneLeadsIsNotCoveredByTheNext) {
    create("ui/popup_layer", world().scene());
    Panel& stalls = panel("S", ArrivalPlace::ShopOffers);
    panel("R", ArrivalPlace::RateUs);
    arrive();
    auto& chosen = world().scene().add("Chosen").add<PopOpenCloseAnim>();
    // Opened before S closes, as when a button in S leads to it. R has to wait for this popup as
    // well, although the queue didn't open it.
    chosen.OpenPanel();
    close(stalls);
    steps(1);
    EXPECT_TRUE(chosen.isPopupOn);
    EXPECT_EQ(opened, "S");
    chosen.ClosePanel();
    steps(1);
    EXPECT_EQ(opened, "SR");
}

TEST_F(Arrival, APopupIsBuiltOnlyWhenItsTurnComes) {
    create("ui/popup_layer", world().scene());
    // Entries at the same place are tried in the order of these calls: the first is built and
    // shown, the second is refused by its condition, the third finds no popup, and then L opens.
    panels.addPopup<NotEnoughDiamondsPop>(ArrivalPlace::Other, [] { return true; });
    panels.addPopup<NotEnoughCoinsController>(ArrivalPlace::Other, [] { return false; });
    panels.addPopup<RateUsScript>(ArrivalPlace::Other, [] { return true; });  // this scene doesn't have it
    Panel& first = panel("F", ArrivalPlace::ShopOffers);
    panel("L", ArrivalPlace::Other);
    arrive();
    EXPECT_FALSE(builtPopup<NotEnoughDiamondsPop>());

    close(first);
    steps(1);
    ASSERT_TRUE(builtPopup<NotEnoughDiamondsPop>());
    auto& popup = *NotEnoughDiamondsPop::instance->PopOpenCloseAnimInstance;
    EXPECT_TRUE(popup.isPopupOn);
    EXPECT_EQ(opened, "F");
    popup.ClosePanel();
    steps(1);
    EXPECT_EQ(opened, "FL");
    EXPECT_FALSE(builtPopup<NotEnoughCoinsController>());
}

TEST_F(Arrival, WithoutALoadingScreenNobodyWaitsForItsEnd) {
    loader.showScreen(false);
    panel("O", ArrivalPlace::ShopOffers);
    steps(.2);
    EXPECT_EQ(opened, "O");
    EXPECT_FALSE(state<Input>().locks.held());
}

TEST_F(Arrival, APanelThatFailsOrVanishesDoesNotHoldUpTheOthers) {
    panel("F", ArrivalPlace::NoAdsOffer).fails = true;
    // V opens within the same arrive(), because the exception from F ends F's turn. V is later
    // destroyed without calling back, and the queue has to notice that by itself.
    Panel& vanishing = panel("V", ArrivalPlace::ShopOffers);
    panel("R", ArrivalPlace::RateUs);
    arrive();
    EXPECT_EQ(opened, "FV");
    destroy(vanishing.object());
    steps(.1);
    EXPECT_EQ(opened, "FVR");
    expectedErrors = 1;
}

TEST_F(Arrival, ALateGoodbyeCountsOnlyForItsOwnPanel) {
    Panel& old = panel("O", ArrivalPlace::ShopOffers);
    arrive();
    // Empties the queue while O is still open, so its callback belongs to a run that is over.
    // Calling it below must not end the turn of "1" and let "2" open.
    queue.ClearAllAutoSequence();
    Panel& first = panel("1");
    Panel& second = panel("2");
    queue.InsertInQueue(&first);
    queue.InsertInQueue(&second);
    queue.ShowAutoOpenPanels();
    steps(.1);
    close(old);
    EXPECT_EQ(opened, "O1");
    close(first);
    EXPECT_EQ(opened, "O12");
}

TEST_F(Arrival, TheTruckListHandsOverToAWaitingTutorial) {
    const WaitingTutorial& tutorial = WaitingTutorial::provided();
    Panel& list = panel("L");
    // Makes precedesTutorials() true, so L opens although a tutorial is due. When L closes the
    // tutorial starts, and P stays back.
    list.isTruckList = true;
    queue.InsertInQueue(&list);
    panel("P", ArrivalPlace::RateUs);
    arrive();
    EXPECT_EQ(tutorial.started, 0);
    close(list);
    steps(.1);
    EXPECT_EQ(tutorial.started, 1);
    EXPECT_EQ(opened, "L");
}

TEST_F(Arrival, WhatComesBeforeThePanels) {
    WaitingTutorial& tutorial = WaitingTutorial::provided();
    Panel& owner = panel("P", ArrivalPlace::RateUs);
    // Holds the callback of the NewLevel effect, which lasts until the test calls it. The
    // WonTickets effect, though added first, has to wait for that.
    std::function<void()> effectEnds;
    panels.addEffect(ArrivalEffect::WonTickets, owner, [&](auto done) { opened += "t", done(); });
    panels.addEffect(ArrivalEffect::NewLevel, owner, [&](auto done) { opened += "l", effectEnds = done; });
    panels.addQuestion(owner, [&](auto done) { opened += "?", done(); });
    arrive();
    EXPECT_EQ(opened, "?l");
    effectEnds();
    steps(.1);
    EXPECT_EQ(opened, "?lt");
    EXPECT_EQ(tutorial.started, 1);
    EXPECT_TRUE(queue.IsAutoOpenRunning()) << "the panels wait";

    // In the second run the question isn't asked again, but both effects are repeated, so "?lt"
    // grows by "lt". With no tutorial due, P then follows.
    tutorial.due = false;
    queue.ShowAutoOpenPanels();
    steps(.1);
    effectEnds();
    steps(.1);
    EXPECT_EQ(opened, "?ltltP");
}

TEST_F(Arrival, NothingOpensWhileNothingCanBeTouched) {
    Panel& offer = panel("O", ArrivalPlace::ShopOffers);
    panel("R", ArrivalPlace::RateUs);
    std::function<void()> effectEnds;
    // In the first run `opened` is empty and the effect ends at once. In the second it holds "O",
    // so the effect lasts until effectEnds() and keeps R back.
    panels.addEffect(ArrivalEffect::WonTickets, offer,
                     [&](auto done) { opened.empty() ? done() : void(effectEnds = done); });
    arrive();
    EXPECT_EQ(opened, "O");

    queue.ShowAutoOpenPanels();  // after a detour to the upgrades
    close(offer);
    EXPECT_TRUE(state<Input>().locks.held());
    EXPECT_EQ(opened, "O");
    effectEnds();
    steps(.1);
    EXPECT_EQ(opened, "OR");
}

TEST_F(Arrival, AStepThatNeverEndsGivesTheScreenBack) {
    Panel& offer = panel("O", ArrivalPlace::ShopOffers);
    panels.addQuestion(offer, [](auto) {});
    panels.addEffect(ArrivalEffect::WonTickets, offer, [](auto) {});
    arrive();
    EXPECT_TRUE(state<Input>().locks.held());
    // Neither the question nor the effect calls `done`, so both have to be given up within these
    // 41 seconds for O to open.
    steps(41);
    EXPECT_FALSE(state<Input>().locks.held());
    EXPECT_EQ(opened, "O");
}

TEST_F(Arrival, APopupThatOpensDuringAnEffectCanBeTouched) {
    // This effect never ends, so the lock would stay. The popup lifts it while open, and closing
    // the popup brings it back.
    panels.addEffect(ArrivalEffect::WonKey, queue, [](const std::function<void()>&) {});
    auto& popup = create("ui/popup_layer", world().scene()).add("Surprise").add<PopOpenCloseAnim>();
    arrive();
    EXPECT_TRUE(state<Input>().locks.held());
    popup.OpenPanel();
    steps(1);
    EXPECT_FALSE(state<Input>().locks.held());
    popup.ClosePanel();
    steps(1);
    EXPECT_TRUE(state<Input>().locks.held());
}

TEST_F(Arrival, ANewTrucksGiftKeepsAllButEventsBack) {
    Panel& event = panel("E");
    panel("O", ArrivalPlace::ShopOffers);
    queue.panelOpenChecker.listen(event, [&] { queue.InsertInQueue(&event); });
    // E still opens, as it comes from panelOpenChecker, while O stays back even after E has
    // closed.
    panels.onlyEvents.take(event);
    arrive();
    EXPECT_EQ(opened, "E");
    close(event);
    EXPECT_EQ(opened, "E");
}

TEST_F(Arrival, RequestsTheServersTimeUntilItIsKnown) {
    state<Identity>().start("key");
    const auto& clock = world().kept().add("Clock").add<ServerTimeCheckController>();
    arrive();
    EXPECT_TRUE(clock.IsServerTimeFetchSuccess);
}

TEST_F(Arrival, WithAWrongClockOnlyItsAlertOpens) {
    auto& clock = world().kept().add("Clock").add<ServerTimeCheckController>();
    panel("O", ArrivalPlace::ShopOffers);
    Panel& alert = panel("C", ArrivalPlace::ClockAlert);
    // With the server's time known and automatic time off, a clock two days ahead counts as wrong.
    // O must not open even after the alert closes.
    clock.IsServerTimeFetchSuccess = true;
    platform().automaticTime = false;
    game.clock.utc = game.clock.utc + Span::days(2);
    arrive();
    EXPECT_EQ(opened, "C");
    close(alert);
    EXPECT_EQ(opened, "C");
}
