/*
 * Drives the popups of the shared layer and checks what is open after given stretches of time. The
 * fixture creates the layer and lets a tenth of a second pass; the cases then reach panels through
 * static instances or create them on the layer. Questions and warnings answer through callbacks,
 * which the cases count or write down in order. OpenPopupContainer ties the panels together, as it
 * knows what is open and closes it for the back key, so an entry or a lock left behind would
 * disturb other panels.
 */
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/service.h"
#include "engine/loading/scenes.h"
#include "support/game_test.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/exit_game_controller.h"
#include "ui/popups/no_internet.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/time/time_mismatch_popup_ui.h"

using namespace vantorel;

/// The panels that every scene has.
struct SharedPanelsTest : GameTest {
    Object& layer = create("ui/popup_layer", world().scene());
    SharedPanelsTest() { steps(.1); }
};

TEST_F(SharedPanelsTest, AToastIsReadToItsEnd) {
    auto& toast = *ToastMessageController::THIS;
    game.clock.holds.take(layer);  // a paused level
    ToastMessageController::ShowToastMessage("One", false);
    // Ignored, because the first toast is still being shown.
    ToastMessageController::ShowToastMessage("Two", false);
    steps(toast.hasDelay - .1);
    EXPECT_TRUE(toast.toastMessage->active());
    EXPECT_EQ(toast.message->text, "One");
    // -.1 + .25 puts this .15 s after the end of the delay. A message that comes during the
    // closing has to appear in full size and stay for its whole time.
    steps(.25);  // it closes
    ToastMessageController::ShowToastMessage("Three", false);
    steps(toast.hasDelay - .1);
    EXPECT_TRUE(toast.toastMessage->active());
    EXPECT_EQ(toast.message->text, "Three");
    EXPECT_EQ(toast.toastMessage->scale, Vec2(1, 1));
    steps(.5);
    EXPECT_FALSE(toast.toastMessage->active());
}

TEST_F(SharedPanelsTest, LongToastsBecomeSmaller) {
    auto& toast = *ToastMessageController::THIS;
    std::string fifty;
    // This letter takes two bytes in UTF-8, so fifty of them are 100 bytes long. The limit has to
    // count characters: the fifty-first brings the smaller font.
    for (int i = 0; i < 50; i++) fifty += "é";
    ToastMessageController::ShowToastMessage(fifty, false);
    EXPECT_EQ(toast.message->fontSize, toast.FixedFontSize);
    steps(3);
    ToastMessageController::ShowToastMessage(fifty + "é", false);
    EXPECT_EQ(toast.message->fontSize, toast.resizeTextMaxSize);
}

TEST_F(SharedPanelsTest, TheSpinnerGoesByItselfInAPausedLevel) {
    auto& loading = *CommonLoadingObject::Instance;
    game.clock.holds.take(layer);
    for (bool onlyMainScreen : {false, true}) {
        // In the second round the spinner is set just in the field for the main screen, and the
        // other field is null.
        if (onlyMainScreen) loading.loadingObjInMainScreen = std::exchange(loading.loadingObj, nullptr);
        loading.SetLoading(true);
        steps(4.9);
        EXPECT_TRUE(loading.IsLoadingActivate());
        EXPECT_TRUE(OpenPopupContainer::IsActiveAnyPopup());
        // 4.9 + .2 = 5.1: the spinner gives up after about five seconds, although the game clock
        // is held.
        steps(.2);
        EXPECT_FALSE(loading.IsLoadingActivate());
        EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
    }
    for (bool awaited : {true, false}) {
        GameUtilities::adIsAwaited().raise(awaited);
        EXPECT_EQ(loading.IsLoadingActivate(), awaited);
    }
}

TEST_F(SharedPanelsTest, AnAnswerMayAskTheNextQuestion) {
    auto& question = *ConfimationPopupController::instance;
    std::string answers;
    question.ShowConfimationPopUp("First", "?", [&] {
        answers += "yes ";
        // Asked from within the first answer, so closing the first question must neither hide this
        // one nor drop its callbacks. Going back counts as no.
        question.ShowConfimationPopUp("Second", "?", {}, [&] { answers += "no "; });
    });
    steps(1);
    question.YesButtonClicked();
    steps(1);
    EXPECT_TRUE(question.popOpenCloseAnim->isPopupOn);
    EXPECT_EQ(question.HeaderTxt->text, "Second");
    question.popOpenCloseAnim->Back();
    steps(1);
    EXPECT_FALSE(question.popOpenCloseAnim->isPopupOn);
    EXPECT_EQ(answers, "yes no ");
}

TEST_F(SharedPanelsTest, ThePromptBeforeLeavingShowsTheNextReward) {
    struct Reminder : PlayTimeReminder {
        // Empty when no reward is coming, in which case the prompt hides its box.
        std::optional<int> seconds;
        std::optional<int> GetNextRewardTimeInSeconds() const override { return seconds; }
    };
    auto made = std::make_unique<Reminder>();
    Reminder& reminder = *made;
    provide<PlayTimeReminder>(std::move(made));
    auto& prompt = *ExitGameController::instnace;
    // Up to 60 the text stays in seconds; above that, minutes are rounded down: 119 / 60 gives 1,
    // 120 / 60 gives 2.
    const std::vector<std::pair<int, std::string>> cases{
        {0, "0 seconds"}, {60, "60 seconds"}, {61, "1 minute"}, {119, "1 minute"}, {120, "2 minutes"}};
    for (const auto& [seconds, text] : cases) {
        reminder.seconds = seconds;
        prompt.OpenPopup();
        EXPECT_EQ(prompt.playtimeText->text, text);
    }
    reminder.seconds.reset();
    prompt.OpenPopup();
    EXPECT_FALSE(prompt.PlayTimeRewardInfoBox->active());

    // It stays at the bottom of what is open.
    steps(1);
    ConfimationPopupController::instance->ShowConfimationPopUp("Sure?", "", {});
    EXPECT_EQ(OpenPopupContainer::GetCurrentToppopUp(), &prompt.object());
    prompt.ExitGameNow();
    EXPECT_TRUE(game.quitting());
}

TEST_F(SharedPanelsTest, TheBackKeyLeavesTheQuestionAboutTheClock) {
    auto& question = create("ui/clock_question", layer).need<TimeMismatchPopUpUI>();
    question.OnOpenPopup();
    steps(1);
    OpenPopupContainer::instance->ClosePopup();
    steps(1);
    EXPECT_TRUE(question.isPopupOn);
    question.Back();  // its close button
    steps(1);
    EXPECT_FALSE(question.isPopupOn);
    // A lock left behind would keep the back key from working on other panels.
    EXPECT_FALSE(OpenPopupContainer::backKeyLocks().held());
}

TEST_F(SharedPanelsTest, TheNoInternetPanelAnswersAlsoWhenItsSceneEnds) {
    provideNoInternetPanels();
    auto& internet = state<InternetConnection>();
    int answers = 0;
    // In both rounds the scene goes away under the open panel, and the callback still has to run,
    // once: the count goes from 0 to 1, then from 1 to 2. The layer goes with its scene, hence the
    // new one at the end.
    for (int scene = 1; scene <= 2; scene++) {
        internet.OpenNoInternetConnectionPanel([&] { answers++; });
        steps(1);
        ASSERT_TRUE(findByName("NoInternet"));
        EXPECT_EQ(answers, scene - 1);
        world().replaceScene("Next");
        steps(.5);
        EXPECT_EQ(answers, scene);
        create("ui/popup_layer", world().scene());
        steps(.1);
    }
    internet.OpenNoInternetConnectionPanel([&] { answers++; });
    steps(1);
    OpenPopupContainer::instance->ClosePopup();
    steps(1);
    EXPECT_EQ(answers, 3);
    EXPECT_FALSE(findByName("NoInternet"));
}
