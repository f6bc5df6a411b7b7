// A new player's way from the first start to the second truck, with every tutorial.
#include <algorithm>
#include <cstdio>
#include <regex>
#include <set>

#include "core/progress/game_data_save.h"
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "playtest/gallery/layout_check.h"
#include "playtest/player_bot.h"
#include "playtest/tutorial_follower.h"
#include "support/tutorial_test.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

using namespace vantorel;

namespace {

struct NewPlayer : TutorialTest {
    void SetUp() override {
        boot();
        addPlaytestCommands();
        play("tutorials on");
    }

    // The press lasts one frame so that the game can see it. The release takes effect in the frame
    // that the caller plays next.
    static void tap(Vec2 point) {
        state<Input>().press(0, point);
        playFrame();
        state<Input>().release(0);
    }
    /// Watches the buttons that take taps for a while, and returns one that has both grown and shrunk.
    static Ref<Button> pulsingButton() {
        struct Swing {
            Ref<Button> button;
            float width = 0;
            bool grew = false, shrank = false;
        };
        std::vector<Swing> swings;
        for (Button* button : findAll<Button>())
            if (aimAt(button->object()).problem.empty()) swings.push_back({button});
        Ref<Button> found;
        within(3, [&] {
            for (Swing& swing : swings) {
                // A button can be destroyed during the three seconds, and its Ref is then empty.
                if (!swing.button) continue;
                const Transform shown = swing.button->object().world();
                // The world length of the local unit vector along x is the button's scale
                // including that of its parents. Moving the button doesn't change it.
                const float width = (shown({1, 0}) - shown({0, 0})).length();
                // Stores the new width and takes out the last one. That is 0 in the first frame,
                // so growth needs the check before > 0, while no width is ever less than 0. The
                // margin of one in ten thousand keeps rounding from counting as a pulse.
                const float before = std::exchange(swing.width, width);
                swing.grew |= before > 0 && width > before * 1.0001f;
                swing.shrank |= width < before * .9999f;
                if (swing.grew && swing.shrank) found = swing.button;
            }
            // Also stops as soon as the hint hand appears, since the caller follows the hand
            // rather than a button. The result may then be empty.
            return found || GameplayHintIndicator::instance;
        });
        return found;
    }
};

struct Device {
    const char* language;
    Vec2 window;
};

struct WayToTheSecondTruck : TutorialTest, testing::WithParamInterface<Device> {
    // Sets, because the same text or tutorial is met at many inspections and should count once.
    std::set<std::string> findings, tutorials;
    std::vector<CheckedWidget> widgets;

    /// A text that moves, or is seen only once, is on its way in or out. The map slides its bars away behind a popup.
    void inspectTexts() {
        const Object* popup = OpenPopupContainer::GetCurrentToppopUp();
        // Keeps the new widgets for the next call and compares them with those of the last one.
        const std::vector<CheckedWidget> before = std::exchange(widgets, checkLayout());
        for (const CheckedWidget& widget : widgets) {
            const auto* text = dynamic_cast<const Text*>(widget.component.get());
            const auto earlier = std::ranges::find(before, widget.component, &CheckedWidget::component);
            if (!text || earlier == before.end()) continue;
            const Object& object = text->object();
            // Behind a popup only the place of a text is left unjudged. Its fit and its language
            // are checked all the same.
            const bool isInFront = !popup || object.isInside(*popup) || object.isInside(view().object());
            // Only a problem seen at two inspections in a row counts. If it has gone by the
            // second, an empty string goes into the set, which is erased at the end.
            if (!earlier->fitProblem.empty()) findings.insert(widget.fitProblem);
            if (isInFront && !earlier->positionProblem.empty() && earlier->centre == widget.centre)
                findings.insert(widget.positionProblem);
            if (isEnglish(text->text)) findings.insert(object.path() + " is in English: " + text->text);
        }
        findings.erase("");
    }
    /// In Arabic that is any Latin word but the game's name. German shares single words with English, so there it is a
    /// longer key that has a translation.
    static bool isEnglish(const std::string& text) {
        const auto& texts = state<LocalizationManager>();
        if (texts.ActiveLanguage().LanguageCode != "ar")
            return text.find(' ') != text.npos && texts.hasText(text) && GetLocalizedString(text) != text;
        // Tags and the name are removed first, as their letters would match. Two Latin letters in
        // a row count as a word, so a single one, as in "x2", passes.
        static const std::regex notTranslated("<[^>]*>|Vantorel"), word("[A-Za-z]{2}");
        return std::regex_search(std::regex_replace(text, notTranslated, ""), word);
    }
    void inspectCircle() {
        if (!view().isShown() || !manager().playing()) return;
        tutorials.insert(manager().playing()->object().id());
        const TutorialViewData& data = view().shownData();
        if (!data.showCircleRing) return;
        Object& target = data.transformCircleTarget.need();
        const Object& ring = *view().goCircleRing;
        // In the ring's own coordinates its position and scale drop out, so the aimed point can be
        // compared with its plain size.
        const Vec2 inRing = ring.world().inverse(aimAt(target).point);
        // The target must lie in the middle half of the ring in both directions: for a ring of 400
        // that is from -100 to 100.
        if (!Box{ring.size / -4, ring.size / 4}.contains(inRing)) findings.insert("the circle misses " + target.path());
    }
};

}  // namespace

TEST_F(NewPlayer, WinsTheFirstLevelByTappingOnlyWhatTheScreenPointsAt) {
    TutorialFollower follower;
    int tapsAtTheHand = 0;
    // The limit on game time ends the test if the player gets stuck. The expectations after the
    // loop then fail.
    while (highestLevelUnlocked() < 2 && game.clock.realTime < 120) {
        const auto& hand = GameplayHintIndicator::instance;
        if (follower.step(1)) {
            playFrame();
        } else if (!hand) {
            // No frame is needed here when no button is found, because the search itself has let
            // the game run.
            if (const Ref<Button> button = pulsingButton()) tap(aimAt(button->object()).point);
        } else if (hand->target) {
            tap(hand->hintHandObject->worldPosition());
            tapsAtTheHand++;
        } else {
            playFrame();
        }
    }
    EXPECT_EQ(highestLevelUnlocked(), 2);
    EXPECT_GE(tapsAtTheHand, 6);  // two more donuts
}

TEST_P(WayToTheSecondTruck, TakesAQuarterOfAnHourAtMostAndShowsEverythingInPlace) {
    const auto [language, window] = GetParam();
    auto& texts = state<LocalizationManager>();
    // The code must be one from the collection, as the result of the search is used without a look
    // at its end.
    texts.ChangeLanguage(std::ranges::find(texts.LanguageCollection(), language, &Language::LanguageCode)->Id);
    // Dividing by the smaller ratio makes one side of the view equal to the designed one and the
    // other at least as long.
    resizeView(window / std::min(window.x / DesignedView.x, window.y / DesignedView.y));

    PlayerBot bot(.5f, .02f);
    while (!tutorials.contains("FirstHotDog") && game.clock.realTime < 15 * 60) {
        bot.step();
        // This also collects the names of the tutorials, so the loop can notice FirstHotDog only
        // at every twelfth frame.
        if (game.clock.frame % 12 == 0) inspectCircle();
        if (game.clock.frame % 24 == 0) inspectTexts();
    }
    std::printf("The way took %.1f minutes.\n", game.clock.realTime / 60);
    for (const char* due :
         {"FirstDonut", "PinkCream", "FirstMap", "VisitKitchen", "FirstUpgrade", "SuggestedUpgrade", "InstaServe",
          "GreenCream", "PauseButton", "Cookies", "Likes", "Magic", "BatCookies", "FirstHotDog"})
        EXPECT_TRUE(tutorials.contains(due)) << due;
    for (const std::string& finding : findings) ADD_FAILURE() << finding;
}

INSTANTIATE_TEST_SUITE_P(Devices, WayToTheSecondTruck,
                         testing::Values(Device{"gr", {1212, 540}}, Device{"gr", {1280, 720}},
                                         Device{"ar", {1212, 540}}, Device{"ar", {1280, 720}}),
                         [](const testing::TestParamInfo<Device>& each) {
                             // Gives names such as gr1212. Test names may hold only letters,
                             // digits and underscores, and the width is enough to tell the two
                             // windows apart.
                             return each.param.language + std::to_string(int(each.param.window.x));
                         });
