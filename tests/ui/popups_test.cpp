/*
 * Checks that popups settle correctly whatever order they are opened, covered, closed or destroyed
 * in. A traced popup records its hooks and fails when they don't pair up; the fixture builds a
 * scene with a container, its veils and five such popups. Requests take effect over several
 * frames, so the tests step the game before they look. One test plays thousands of random requests
 * and compares the container with its own list of what should be open; the others follow single
 * rules step by step.
 */
#include <algorithm>
#include <array>
#include <map>

#include "engine/base/random.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/view/hidden.h"
#include "support/game_test.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"

using namespace vantorel;

namespace {

/// Records the calls of its hooks.
class TracedPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(TracedPopup, PopOpenCloseAnim)
    std::string calls;
    int opens = 0, shows = 0;  // calls that still lack their counterpart

    void onCreated() override { calls += "created "; }
    void onOpening() override {
        calls += "opening ";
        // Compares the count before this call: a second opening without a closing in between fails
        // here.
        EXPECT_EQ(opens++, 0);
    }
    void onShown() override {
        calls += "shown ";
        EXPECT_EQ(shows++, 0);
    }
    void onOpened() override { calls += "opened "; }
    // Pairs with onShown and not with onOpening: a covered popup is hidden and shown again while
    // it stays open, so this can run several times before onClosed.
    void onHidden() override {
        calls += "hidden ";
        EXPECT_EQ(shows--, 1);
    }
    void onClosed() override {
        calls += "closed ";
        EXPECT_EQ(opens--, 1);
    }
};
DEFINE_COMPONENT(TracedPopup)

/// A scene with all that popups need, and five of them: three take turns, two open above the others. One of each kind
/// outlives scenes.
struct PopupsTest : GameTest {
    static constexpr int Count = 5;
    // The refs to 1, 2 and 4 die with their scene, and startScene fills them again.
    std::array<Ref<PopOpenCloseAnim>, Count> popups;

    PopupsTest() {
        startScene();
        // Popup 0 takes turns and 3 opens above the others; both are kept apart from the scene so
        // that they survive its replacement.
        for (int i : {0, 3}) popups[size_t(i)] = &addPopup(world().kept(), i);
    }

    void startScene() {
        Object& layer = world().replaceScene("Test").add("Popups");
        // Off while the container is being filled, so that its parents and veils are in place when
        // it is activated.
        layer.setActive(false);
        auto& container = layer.add<OpenPopupContainer>();
        container.popupParent = &layer.add("Shown");
        container.UnusedParent = &layer.add("Hidden");
        for (int i = 0; i < 4; i++)
            container.BlackBgList.push_back(&container.popupParent->add("BlackBG" + std::to_string(i)).add<Image>());
        layer.setActive(true);
        for (int i : {1, 2, 4}) popups[size_t(i)] = &addPopup(layer, i);
    }
    static PopOpenCloseAnim& addPopup(Object& parent, int i) {
        auto& popup = parent.add("Popup" + std::to_string(i)).add<TracedPopup>();
        // Popups 0, 1 and 2 cover one another; 3 and 4 leave what lies below them visible.
        popup.IsAutoClose = i < 3;
        return popup;
    }

    PopOpenCloseAnim& popup(int i) { return *popups[size_t(i)]; }
    // True once the opening animation is over: fully opaque and at full size. A popup half way
    // through it, or one that has no canvas group yet, does not count.
    static bool isOnScreen(const PopOpenCloseAnim& popup) {
        return popup.object().activeInTree() && popup.MyCanvasGroup && popup.MyCanvasGroup->alpha == 1 &&
               popup.object().scale == Vec2{1, 1};
    }
};

/// Plays at random and remembers what it is owed.
struct RandomPlay {
    PopupsTest& test;
    // The fixed seed repeats the same requests in each run, so a failing request number can be
    // reproduced.
    Random random{7};
    // One record for each action handed to a popup. It is owed exactly one run, or at most one if
    // its scene was replaced.
    struct Callback {
        int popup, runs = 0;
        bool died = false;  // with its scene
    };
    std::vector<std::unique_ptr<Callback>> callbacks{};
    std::vector<int> order{};  // what was asked for and hasn't reported that it closed, the newest last

    // Held by unique_ptr because the actions keep the plain pointer, which must stay valid while
    // the vector grows.
    Callback* add(int i) { return callbacks.emplace_back(std::make_unique<Callback>(i)).get(); }
    void open(int i, bool inFront) {
        auto& popup = test.popup(i);
        // An action that hasn't run yet is left alone; overwriting it would lose a run that is
        // still owed.
        if (!popup.OpenAction) popup.OpenAction = [callback = add(i)] { callback->runs++; };
        if (!popup.CloseAction)
            popup.CloseAction = [this, callback = add(i)] {
                callback->runs++;
                // The popup has emptied CloseAction by the time it runs this one. If it is set
                // again, open was called during the closing, and the popup stays in the order
                // because it is coming back.
                bool opensAgain = bool(test.popup(callback->popup).CloseAction);
                if (!opensAgain) std::erase(order, callback->popup);
            };
        if (inFront)
            popup.openInFront();
        else
            popup.OpenPanel();
        // Done after the call, which may run an old CloseAction that strikes the popup out.
        // Removing it first keeps it from being listed twice when it is asked for again.
        std::erase(order, i);
        order.push_back(i);
    }
    void close(int i) { test.popup(i).ClosePanel(); }
    void changeScene() {
        // Popups of the old scene are no longer expected to report, so their entries go and their
        // callbacks are marked. Popups 0 and 3 live on and still owe theirs.
        for (int i : {1, 2, 4}) {
            std::erase(order, i);
            for (auto& callback : callbacks) callback->died |= callback->popup == i;
        }
        test.startScene();
    }

    void checkSettled() {
        // Long enough for running animations and queued openings to finish.
        test.steps(1.5);
        std::vector<Ref<Object>> screen;
        auto& container = *OpenPopupContainer::instance;
        // Children are visited from the lowest to the topmost, so the list can be compared with
        // QueList entry by entry.
        for (Object* panel : container.popupParent->children())
            if (panel->get<PopOpenCloseAnim>() && panel->active()) screen.push_back(panel);
        EXPECT_EQ(container.QueList, screen);
        // Gives a panel's position in the order of requests. Sorting by it means that whatever was
        // asked for later lies further in front.
        const auto place = [&](const Ref<Object>& panel) {
            return std::ranges::find_if(order, [&](int i) { return &test.popup(i).object() == panel.get(); });
        };
        EXPECT_TRUE(std::ranges::is_sorted(screen, {}, place)) << "a newer one lies below an older one";
        for (const auto& panel : screen) EXPECT_TRUE(PopupsTest::isOnScreen(panel->need<PopOpenCloseAnim>()));
        if (order.empty())
            EXPECT_TRUE(screen.empty());
        else
            EXPECT_TRUE(PopupsTest::isOnScreen(test.popup(order.back())));
        for (const auto& veil : container.BlackBgList) {
            bool needed = std::ranges::any_of(screen, [&](const auto& panel) {
                // The type of panel is a template parameter of the lambda, so need has to be
                // marked as a template to be parsed.
                return panel->template need<PopOpenCloseAnim>().BlackBGUsed == veil;
            });
            // A veil that no visible popup uses must be transparent and let touches through to
            // what lies below.
            EXPECT_EQ(veil->touchable, needed);
            EXPECT_EQ(veil->colour.a, needed ? .72f : 0);
        }
        for (const auto& popup : test.popups) {
            const auto& traced = popup->object().need<TracedPopup>();
            // An inequality, since a popup may already count as open while it waits for its turn
            // and hasn't begun.
            EXPECT_LE(traced.opens, int(popup->isOpen()));
            // A covered popup is still active by its own switch but not shown, which is why the
            // two counts are compared with different states.
            EXPECT_EQ(traced.opens == 1, popup->object().active());
            EXPECT_EQ(traced.shows == 1, isShown(popup->object()));
        }
        EXPECT_TRUE(MyInputController::CheckInputs());
    }
};

}  // namespace

TEST_F(PopupsTest, SettleWhateverIsAskedOfThemAndWhenever) {
    RandomPlay play{*this};
    for (int request = 0; request < 10000 && !HasFailure(); request++) {
        SCOPED_TRACE("request " + std::to_string(request));
        // The number also sets the shares: 45 percent open, 35 close, 18 press back and 2 change
        // the scene. An even number below 45 opens in front.
        int what = play.random.range(0, 100), i = play.random.range(0, int(Count));
        if (what < 45)
            play.open(i, what % 2 == 0);
        else if (what < 80)
            play.close(i);
        else if (what < 98)
            state<Input>().key("back");
        else
            play.changeScene();
        // At most 11 frames, under .2 seconds, so many requests arrive in the middle of an
        // animation.
        for (int frames = play.random.range(0, 12); frames > 0; frames--) game.step(1. / 60);
        if (request % 20 == 0) play.checkSettled();
    }
    // The list shrinks through the close actions. If one didn't run, checkSettled would miss the
    // newest popup on the screen, and the failure would end the loop.
    while (!play.order.empty() && !HasFailure()) {
        play.close(play.order.back());
        play.checkSettled();
    }
    for (const auto& callback : play.callbacks)
        if (callback->died)
            EXPECT_LE(callback->runs, 1);
        else
            EXPECT_EQ(callback->runs, 1);
}

TEST_F(PopupsTest, ACoveredOneHasNotClosed) {
    std::string actions;
    for (int i : {0, 1}) {
        popup(i).OpenAction = [&actions, i] { actions += "opened " + std::to_string(i) + ", "; };
        popup(i).CloseAction = [&actions, i] { actions += "closed " + std::to_string(i) + ", "; };
    }
    popup(0).OpenPanel();
    steps(1);
    popup(1).OpenPanel();
    steps(1);
    // Covered, so it is off the screen, but the list of actions below has no "closed 0". On its
    // return OpenAction doesn't run again either.
    EXPECT_FALSE(popup(0).isPopupOn);
    popup(1).ClosePanel();
    steps(1);
    EXPECT_TRUE(isOnScreen(popup(0)));
    EXPECT_EQ(actions, "opened 0, opened 1, closed 1, ");

    popup(1).OpenPanel();
    popup(1).OpenPanel();  // its second request drops what it covers
    steps(1);
    // Both actions of popup 1 were used up in its first round, so its second opening adds nothing;
    // "closed 0" comes from the popup that was dropped.
    EXPECT_EQ(actions, "opened 0, opened 1, closed 1, closed 0, ");
    popup(1).ClosePanel();
    steps(1);
    EXPECT_EQ(OpenPopupContainer::GetOpenPopupCount(), 0);
}

TEST_F(PopupsTest, ClosingOneLeadsBackToWhereThePlayerCameFrom) {
    const auto expectInFront = [this](int i) {
        steps(1);
        EXPECT_EQ(OpenPopupContainer::instance->QueList.back(), &popup(i).object()) << i;
        EXPECT_TRUE(isOnScreen(popup(i))) << i;
    };
    const std::vector<int> way{0, 3, 1, 4, 2};  // 3 and 4 cover nothing
    for (const int i : way) {
        popup(i).OpenPanel();
        expectInFront(i);
    }
    // Moves 3 and then 0 to the front, which turns 0, 3, 1, 4, 2 into 1, 4, 2, 3, 0. The closing
    // below goes through that list backwards.
    for (const int i : {3, 0}) {
        popup(i).openInFront();
        expectInFront(i);
    }
    for (const int i : {0, 3, 2, 4, 1}) {
        expectInFront(i);
        popup(i).ClosePanel();
    }
    steps(1);
    EXPECT_EQ(OpenPopupContainer::GetOpenPopupCount(), 0);
}

TEST_F(PopupsTest, ACoveredOneKeepsItsRoutinesAndOpensOnlyOnce) {
    auto& shop = popup(1).object().need<TracedPopup>();
    Answer<bool> purchase;
    bool delivered = false;
    shop.OpenPanel();
    // The routine belongs to the shop and waits for an answer that comes while the shop is
    // covered. It must go on then, and not when the shop is shown again.
    run(shop, [&]() -> Routine { delivered = co_await purchase; });
    steps(1);
    popup(2).OpenPanel();
    steps(1);
    EXPECT_FALSE(isShown(shop.object()));
    purchase.give(true);
    steps(.1);
    EXPECT_TRUE(delivered);

    popup(2).ClosePanel();
    steps(1);
    EXPECT_TRUE(isShown(shop.object()));
    shop.ClosePanel();
    steps(1);
    // Shown and hidden appear twice because of the covering; opening, opened and closed appear
    // once.
    EXPECT_EQ(shop.calls, "created opening shown opened hidden shown hidden closed ");
}

TEST_F(PopupsTest, EverybodyWhoWaitsLearnsOfTheClosing) {
    auto& host = *OpenPopupContainer::instance;
    int signals = 0, resumed = 0;
    auto wait = [&] {
        // Run on the container, so that the waiting outlasts the popup when that is destroyed at
        // the end.
        run(host, [&]() -> Routine {
            co_await popup(1).untilClosed();
            resumed++;
        });
    };
    popup(1).closed.listen([&] { signals++; });
    wait();
    EXPECT_EQ(resumed, 1) << "it isn't open";

    popup(1).OpenPanel();
    wait();
    wait();
    popup(2).OpenPanel();
    steps(1);
    EXPECT_EQ(std::pair(signals, resumed), std::pair(0, 1)) << "it is only covered";
    // Opens the popup again from within its closing. Both waiting routines must still resume,
    // although the popup is open again when they could next look.
    popup(1).CloseAction = [this] { popup(1).OpenPanel(); };
    popup(1).ClosePanel();
    steps(1);
    EXPECT_EQ(std::pair(signals, resumed), std::pair(1, 3)) << "it has closed, though it opened again at once";

    wait();
    // Destruction counts as closing too, or this last routine would wait for good.
    destroy(popup(1).object());
    steps(.1);
    EXPECT_EQ(resumed, 4);
}

TEST_F(PopupsTest, OneAppearsWhenItsPicturesAreReadyOrAfterATimeout) {
    bool rasterising = true;
    state<Scenes>().prepare.listen([&](Object&) { rasterising = true; });
    state<Scenes>().preparing = [&] { return rasterising; };
    for (bool finishes : {true, false}) {
        // Cleared beforehand, so that only the opening itself can set it again. The alpha of 0 at
        // .2 seconds shows that it did.
        rasterising = false;
        popup(1).OpenPanel();
        steps(.2);
        EXPECT_EQ(popup(1).MyCanvasGroup->alpha, 0);
        // In the first round the pictures are ready and the popup fades in. In the second they
        // stay unfinished, and it appears within the next 3 seconds all the same.
        rasterising = !finishes;
        steps(.1);
        EXPECT_EQ(popup(1).MyCanvasGroup->alpha > 0, finishes);
        steps(3);
        EXPECT_TRUE(isOnScreen(popup(1)));
        popup(1).ClosePanel();
        steps(1);
    }
}

TEST_F(PopupsTest, WaitForStepsThatGiveRewards) {
    auto& turns = state<CommonPopUpOpener>();
    std::string given;
    turns.GiveRewardsWithPanel([&] { given += "a"; });
    turns.GiveRewardsWithPanel([&] { given += "b"; });
    // Fails when its turn comes, after the second completion. It must give up the turn by itself,
    // since no further completion is reported and the popup is still waiting.
    turns.GiveRewardsWithPanel([] { throw std::runtime_error("nothing to give"); });
    expectedErrors = 1;
    popup(0).OpenPanel();
    steps(1);
    EXPECT_FALSE(popup(0).isPopupOn);
    turns.OnRewardGiveActionComplete();
    EXPECT_EQ(given, "ab");
    turns.OnRewardGiveActionComplete();
    steps(1);
    EXPECT_TRUE(isOnScreen(popup(0)));
}

TEST_F(PopupsTest, OneThatIsDestroyedUncoversTheOthers) {
    popup(1).OpenPanel();
    steps(1);
    popup(2).OpenPanel();
    int closed = 0;
    popup(2).CloseAction = [&] { closed++; };
    // Well short of the second that the other tests allow for an opening, so the popup is
    // destroyed early.
    steps(.3);
    destroy(popup(2).object());
    steps(1);
    EXPECT_EQ(closed, 1);
    EXPECT_TRUE(isOnScreen(popup(1)));
    EXPECT_EQ(OpenPopupContainer::GetOpenPopupCount(), 1);
}

TEST_F(PopupsTest, TheBackKeyPausesAsLongAtAnyFrameRate) {
    for (const int rate : {20, 60, 240}) {  // frames a second
        SCOPED_TRACE(rate);
        for (const int i : {3, 4}) {
            popup(i).OpenPanel();
            steps(1);
        }
        const auto pressAndWait = [&](double seconds) {
            state<Input>().key("back");
            // Turns seconds into frames: .5 seconds at 20 frames a second are 10 steps of .05.
            for (int frame = 0; frame < seconds * rate; frame++) game.step(1. / rate);
        };
        pressAndWait(.5);
        // Half a second after the first press, which closed popup 4, this one is ignored. The
        // third comes a full second after the first and closes popup 3.
        pressAndWait(.5);
        EXPECT_FALSE(popup(4).isPopupOn);
        EXPECT_TRUE(popup(3).isPopupOn);
        pressAndWait(1);
        EXPECT_FALSE(popup(3).isPopupOn);
    }
}

TEST_F(PopupsTest, TheBackKeyWaitsWhileTheScreenIsBusy) {
    popup(3).OpenPanel();
    steps(1);
    Holds& busy = OpenPopupContainer::IsOpenAnyOtherPopup();
    // Pairs of a way to block the back key and the way to release it. Each hold is dropped by the
    // popup that took it.
    const std::vector<std::pair<std::function<void()>, std::function<void()>>> reasons{
        {[&] { busy.take(popup(3)); }, [&] { busy.drop(popup(3)); }},
        {[&] { OpenPopupContainer::backKeyLocks().take(popup(3)); },
         [&] { OpenPopupContainer::backKeyLocks().drop(popup(3)); }},
        {[] { MyInputController::DisableInputs(); }, [] { MyInputController::EnableInputs(); }}};
    for (const auto& [begins, ends] : reasons) {
        begins();
        state<Input>().key("back");
        steps(1);
        EXPECT_TRUE(popup(3).isPopupOn);
        ends();
    }
    // Works only if all three were released; one that was left over would block this press as
    // well.
    state<Input>().key("back");
    steps(1);
    EXPECT_FALSE(popup(3).isPopupOn);
}
