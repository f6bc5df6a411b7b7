// The tutorial manager, the overlay, and each kind of step and condition, in the real scenes.
#include <stdexcept>
#include <tuple>

#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engine/input/input.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/camera.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/tutorial/food_container_for_hint.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/tutorial/purchase_tutorial_helper.h"
#include "progression/upgrades/upgrade_controller.h"
#include "support/tutorial_test.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/widgets/button_click_event.h"

using namespace vantorel;

namespace {

/// A component and its fields, as JSON without the outer braces.
struct Written {
    std::string type, fields{};
};

const std::string Dough = R"("inputButton": "/Truck/Kitchen/Donuts/DonutStorage")";
const std::string Fryer = R"("inputButton": "/Truck/Kitchen/Donuts/Fryer-1")";
// Needs no object of the scene, so it can stand before or after the step under test. It waits for
// a tap and thereby shows whether a tutorial has gone on.
const Written Message{"WaitForTapStep",
                      R"("waitForInput": 0.2, "viewData": {"showHand": false, "showTapToContinue": true})"};

struct Tutorials : TutorialTest {
    static Component& add(Object& object, const Written& written) {
        // The type must be a registered name, as the result of find is dereferenced at once. Paths
        // in the fields are read with the object as their origin.
        Component& made = object.add(*ComponentType::find(written.type));
        made.fields().read(Data::fromJson("{" + written.fields + "}"), &made, written.type.c_str(),
                           {.from = &object, .strict = true});
        return made;
    }
    /// The steps are named Step, Step-2 and so on.
    static Tutorial& write(const std::vector<Written>& steps,
                           const std::string& fields = R"("isConditionOverride": true)") {
        Object& object = world().scene().add("Test");
        // The steps are complete children before the Tutorial component is added beside them.
        for (const Written& step : steps) add(object.add("Step"), step);
        auto& tutorial = dynamic_cast<Tutorial&>(add(object, {"Tutorial", fields}));
        // Script lines such as "set Test 0" reach the tutorial through this key. As the cases of
        // the first test show, 1 means still to be played and 0 played.
        tutorial.prefsKey = object.id();
        return tutorial;
    }
    /// Opens a scene without its own tutorials.
    void open(const std::string& command) {
        play("setting ui.arrivalPopups false");
        play("scene Empty");
        // Tutorials are off while the scene opens, so its own ones don't start, and on again for
        // those that a test writes.
        play("tutorials off");
        play(command);
        // There is a GameController only if the command has opened a level. Tests use the
        // kitchen's stations at once, so they must be there.
        if (GameController::instance) play("until Truck/Kitchen");
        play("tutorials on");
        SPrefs::SetString("NewTruckPunjab", "Done");
    }
    void openMap(int level = 3) {
        play("reach " + std::to_string(level));
        open("scene LevelScene");
        steps(1);
    }
    /// Starts level 3 with this tutorial.
    Tutorial& inLevel(const std::vector<Written>& steps) {
        SPrefs::SetString("NewTruckPunjab", "Done");
        // The level's own tutorials are started and skipped one after the other until none is
        // left. Otherwise they would come before the one written here.
        play("level 3");
        while (manager().IsTutorialAvailable()) manager().StartTutorial(), manager().playing()->OnSkip();
        Tutorial& tutorial = write(steps);
        manager().Init({&tutorial});
        // The second condition ends the wait for a tutorial that was over before it could be seen
        // playing, as happens when its first step fails.
        EXPECT_TRUE(within(5, [&] { return tutorial.isPlaying() || !tutorial.CanStart(); }));
        return tutorial;
    }
    static void start(const std::vector<Tutorial*>& tutorials) {
        // Init only fills the queue. On the map the tests start it themselves, without a callback.
        manager().Init(tutorials);
        manager().StartTutorial(nullptr);
    }
    void tapAt(Vec2 point) {
        state<Input>().press(0, point);
        // Time has to pass after the press and again after the release, so that the game handles
        // each of them before the test goes on.
        steps(.02);
        state<Input>().release(0);
        steps(.05);
    }
    static Object& at(const char* path) { return world().scene().need(path); }
    static bool isTappable(const std::string& station) {
        return world().scene().need("Truck/Kitchen/Donuts/" + station).need<InputButton>().isInteractable;
    }
    // Needs an open level. It is the live list, so its size and order change as customers come and
    // go.
    static auto& customers() { return CustomerFoodServeHandle::instance->ActiveCustomers; }
};

}  // namespace

// ---- the manager

TEST_F(Tutorials, AreQueuedOnlyWhenDue) {
    // The highest level is 3, so "levelNo": 4 is refused unless isConditionOverride or
    // isPlayEveryTime is set. The latter also lets a tutorial that was played come again. With
    // Hint at 1 Init passes the tutorial over, but AddEventsTutorial takes it.
    const std::tuple<std::string, std::string, bool, bool> cases[] = {
        // fields, script line, by Init, by AddEventsTutorial
        {R"("levelNo": 3)", "", true, true},
        {R"("levelNo": 4)", "", false, false},
        {R"("levelNo": 4, "isConditionOverride": true)", "", true, true},
        {R"("levelNo": 3)", "set Test 0", false, false},
        {R"("levelNo": 4, "isPlayEveryTime": true)", "set Test 0", true, true},
        {R"("levelNo": 3)", "set Hint 1", false, true},
        {R"("levelNo": 3)", "tutorials off", false, false}};
    for (const auto& [fields, line, byInit, byEvent] : cases) {
        SCOPED_TRACE(fields + " " + line);
        openMap();
        // The line of the case comes last, so that it can override the two defaults.
        for (const std::string& each : {std::string("set Test 1"), std::string("set Hint 0"), line}) play(each);
        Tutorial& tutorial = write({Message}, fields);
        manager().Init({&tutorial});
        EXPECT_EQ(manager().IsTutorialAvailable(), byInit);
        // What Init has queued is not queued a second time, so both can't be true in one case.
        EXPECT_EQ(manager().AddEventsTutorial(tutorial), byEvent && !byInit);
    }
    openMap();
    MyDB::instance->IsGlobalTestMode = true;
    // This tutorial has isConditionOverride, which was enough for Init above, but the test mode
    // refuses it nevertheless.
    EXPECT_FALSE(manager().AddEventsTutorial(write({Message})));
}

TEST_F(Tutorials, PlayInTurnAndThenCallBack) {
    openMap();
    std::string events;
    TutorialManager::onTutorialStart().listen(manager(), [&] { events += "start "; });
    Tutorial& marked = write({Message, Message}, R"("levelNo": 3, "isMarkSaveOnTutorialLoad": true)");
    marked.OnSkipBtnClick.add([&] { events += "skip "; });
    manager().Init({&marked, &write({Message})});
    manager().StartTutorial([&] { events += "over "; });
    EXPECT_TRUE(OpenPopupContainer::CheckTutorialIsRunning());
    // With isMarkSaveOnTutorialLoad the tutorial counts as played from its start and not only from
    // its end.
    EXPECT_FALSE(marked.CanStart());

    // The start is raised once for the whole queue, and the callback waits until the second
    // tutorial is over too. The second skip leaves no word, because only marked has a listener.
    for (const char* expected : {"start skip ", "start skip over "}) {
        play("tap SkipTutorial");
        EXPECT_EQ(events, expected);
    }
    EXPECT_FALSE(manager().IsTutorialRunning());
    EXPECT_FALSE(view().isShown());
}

TEST_F(Tutorials, ThatCannotGoOnAreReportedAndSkipped) {
    // Each case has a step, a part of the expected error and a mishap that strikes after the
    // start. Where the mishap is empty, the fields of the step are enough to make it fail.
    const std::tuple<Written, std::string, std::function<void()>> cases[] = {
        {{"ItemClicked", R"("inputButton": "/Truck/Kitchen/Donuts/Doe")"}, "Doe", [] {}},
        {{"GenerateSingleCustomer", R"("orderIndex": 99)"}, "no order 99", [] {}},
        {{"WaitForTapStep", R"("viewData": {"transformHandTarget": "/Hud/Gone"})"}, "HintTime-StartStep", [] {}},
        {{"StepUIButtonClick", R"("inputButton": "/Hud/Board")"}, "HintTime-AddListener", [] {}},
        {{"ItemClicked", Dough}, "not on the screen", [] { destroy(at("Truck/Kitchen/Donuts/DonutStorage")); }},
        {{"TimerItemClicked", Fryer}, "step 1", [] { at("Test/Step").setActive(false); }},
        {Message, "step 1", [] { destroy(at("Test/Step")); }},
        {Message, "destroyed", [] { destroy(at("Test")); }},
        {Message, "the skip event", [] {
             manager().playing()->OnSkipBtnClick.add([] { throw std::runtime_error("the skip event"); });
             view().OnSkipClick();
         }}};
    for (const auto& [step, error, mishap] : cases) {
        SCOPED_TRACE(error);
        // The Message behind the faulty step would wait for a tap. That no tutorial runs
        // afterwards shows that the whole tutorial is given up and not just one step.
        inLevel({step, Message});
        mishap();
        EXPECT_TRUE(within(2, [] { return GameController::instance->isGameStarted; }));
        // A lock or an overlay left behind would keep the player from the level that has now
        // started.
        EXPECT_FALSE(view().isShown() || manager().IsTutorialRunning() || state<Input>().locks.held());
        ASSERT_GT(game.errors(), 0);
        EXPECT_NE(game.errorTexts().front().find(error), std::string::npos) << game.errorTexts().front();
        // The next case looks at the first error, which must be its own. The tutorial also has to
        // be made due again, since being skipped has marked it as played.
        game.forgetErrors();
        play("set Test 1");
    }
}

TEST_F(Tutorials, Conditions) {
    // Both strings end with a comma, so each case can append its last field.
    const std::string fryer = R"("Upgrade_itemID": "DonutFryer", "TruckID": 1, )";
    const std::string plates = R"("Upgrade_itemID": "DonutPlate", "TruckID": 1, )";
    const std::pair<Written, bool> cases[] = {
        {{"BaseTutorialCondition"}, false},
        {{"BoosterHintStartCondition", R"("boosterStorageKey": "Owned")"}, true},
        {{"BoosterHintStartCondition", R"("boosterStorageKey": "Absent")"}, false},
        {{"BoosterHintStartCondition", R"("boosterStorageKey": "Owned", "isGreaterThanZero": false)"}, false},
        {{"BoosterHintStartCondition", R"("boosterStorageKey": "Absent", "isGreaterThanZero": false)"}, true},
        {{"BoosterHintStartCondition", R"("isGreaterThanZero": false)"}, false},
        {{"FoodBurnTutorialCondition"}, true},
        {{"GameplayLevelCondition", R"("currentLevel": 4, "subLevel": 2)"}, true},
        {{"GameplayLevelCondition", R"("currentLevel": 4, "subLevel": 1)"}, false},
        {{"GameplayLevelCondition", R"("currentLevel": 3, "subLevel": 2)"}, false},
        {{"TruckTutorialCondition"}, false},
        {{"TruckTutorialCondition", R"("sublevel": 2)"}, true},
        {{"UpgradeHintStartCondition", fryer + R"("LevelNo": 4)"}, true},
        {{"UpgradeHintStartCondition", fryer + R"("LevelNo": 3)"}, false},
        {{"UpgradeHintStartCondition", plates + R"("LevelNo": 4)"}, false},
        {{"UpgradeHintStartCondition", R"("Upgrade_itemID": "DonutFryer", "TruckID": 99, "LevelNo": 4)"}, false},
        {{"UpgradeTutorialCoinCondition", fryer + R"("coin": 800)"}, true},
        {{"UpgradeTutorialCoinCondition", fryer + R"("coin": 801)"}, false},
        {{"UpgradeTutorialCoinCondition", plates + R"("coin": 1)"}, false},
        {{"BoosterShopCondition"}, false}};
    play("level 4 2");
    play("set Owned 2");
    // Plates now have an upgrade while the fryer has none. That is why the same conditions pass
    // for the fryer and fail for the plates.
    state<GameDataSave>().SaveItemUpgrade(1, "DonutPlate");
    for (const auto& [condition, passes] : cases) {
        // The tutorial's level matches the one being played, so the result depends on the added
        // condition alone.
        Tutorial& tutorial = write({Message}, R"("levelNo": 4)");
        add(tutorial.object(), condition);
        EXPECT_EQ(tutorial.CanStartTutorial(), passes) << condition.type << " " << condition.fields;
    }
}

// ---- the overlay

TEST_F(Tutorials, OverlayKeepsItsOffsetsAndMirrorsTheHandAtEveryShowing) {
    openMap();
    Object& target = world().scene().add("Target");
    TutorialViewData data;
    data.transformMsgTarget = &target;
    data.pointAt(&target);
    data.msgOffset = {0, 1.7f};
    data.circleOffset = {1, 0};
    data.flipHand = data.flipPoss = true;
    // The second showing would turn the hand back to 1 if the view flipped its present scale
    // instead of setting it.
    for (int showing = 0; showing < 2; showing++) {
        view().ShowView(data, {});
        EXPECT_EQ(view().goHand->scale.x, -1);
    }
    target.setWorldPosition(viewTransform()({200, -100}));
    // The target has moved since the last showing. This event makes the overlay place its parts
    // anew, and the offsets must still be added.
    GameDelegates::Raise_OnBannerAdViewRefresh();
    steps(.5);
    // One unit of an offset is 100 units of the view: 1.7 above -100 gives 70, and 1 beside 200
    // gives 300.
    EXPECT_LT((view().goMsg->position - Vec2{200, 70}).length(), 1);
    EXPECT_LT((view().goCircle->position - Vec2{300, -100}).length(), 1);
    EXPECT_LT(view().goSkipBtn->localPosition().x, -900);
    // The overlay covers the button while blockBG is set. Below, without it, the same button can
    // be reached.
    EXPECT_NE(aimAt(at("Hud/Kitchen")).problem, "");

    data.flipPoss = data.showBlackBG = data.blockBG = false;
    view().ShowView(data, {});
    EXPECT_GT(view().goSkipBtn->localPosition().x, 900);
    EXPECT_FALSE(view().goCircle->active());
    EXPECT_EQ(aimAt(at("Hud/Kitchen")).problem, "");
}

TEST_F(Tutorials, OverlayReportsTapsBesideTheCircleOnlyWhenAsked) {
    openMap();
    std::string taps;
    view().SetScreenClickAction([&] { taps += "screen "; });
    TutorialViewData data;
    for (const bool catches : {false, true}) {
        data.getTapFromScreen = catches;
        view().ShowView(data, [&] { taps += "circle "; });
        steps(.3);
        tapAt(viewTransform()({-800, 300}));
        play("tap View/Circle");
    }
    // In the first round the tap beside the circle leaves no word. In the second it reports
    // "screen", and the circle reports its own tap in both.
    EXPECT_EQ(taps, "circle screen circle ");
}

// ---- the steps

TEST_F(Tutorials, TapStepsIgnoreEarlyTaps) {
    openMap();
    Object& arrow = world().scene().add("Arrow");
    arrow.setActive(false);
    start({&write({{"WaitForTapStepWithInitialWait", R"("initialWaitTime": 1, "waitForInput": 1)"},
                   {"WaitForTapStepEnableObject", R"("objectToEnable": "/Arrow")"},
                   {"TutorialStepWithView"}})});
    EXPECT_FALSE(view().isShown());
    // The step shows itself after 1 second and takes taps only 1 second later. The tap at 1.2 is
    // therefore lost, and the one after a further second counts.
    steps(1.2);
    tapAt({});
    play("expect tutorial: = Test/Step");
    steps(1);
    tapAt({});
    play("expect tutorial: = Test/Step-2");
    EXPECT_TRUE(arrow.active());
    // Ends Step-2, which hides the object that it has shown.
    tapAt({});
    EXPECT_FALSE(arrow.active());
    // No tap ends the plain Step-3, so it is still there a second later.
    tapAt({});
    steps(1);
    play("expect tutorial: = Test/Step-3");
}

TEST_F(Tutorials, ItemClickedNeedsTheStationAndASkipUnsubscribesIt) {
    // The station is named by its upgradeItemSprite here, not by an inputButton. The offset moves
    // the circle away from the fryer.
    inLevel({{"ItemClicked", R"("upgradeItemSprite": "/Truck/Kitchen/Donuts/Fryer-1/Machine",
                                "viewData": {"circleOffset": "0 5"})"}});
    Tutorial& next = write({Message});
    // The new tutorial is queued behind the running one and must not cut it short.
    manager().Init({&next});
    manager().StartTutorial(nullptr);
    steps(.1);
    EXPECT_TRUE(isTappable("Fryer-1"));
    EXPECT_FALSE(isTappable("DonutStorage"));
    // A tap on the circle doesn't reach the station, so the step has to stay.
    play("tap View/Circle");
    play("expect tutorial: = Test/Step");

    play("tap SkipTutorial");
    // If the skipped step still listened, the circle of the next tutorial would make the fryer
    // tappable again.
    steps(.1);
    ASSERT_TRUE(next.isPlaying());
    EXPECT_FALSE(isTappable("Fryer-1")) << "the next tutorial's circle has enabled it";
}

TEST_F(Tutorials, SendImpatientCustomersAndServeAReadyDish) {
    Tutorial& tutorial =
        inLevel({{"GenerateMultipleCustomer", R"("customerCount": 2, "dropFiller": true)"},
                 {"AutoItemInPlate",
                  R"("nonAutoItemScript": "/Truck/Kitchen/Donuts", "animationName": "ToppingOne", "itemCode": "12")"},
                 {"ItemClicked",
                  R"("inputButton": "/Truck/Kitchen/Donuts/Board/Plate-1", "viewData": {"showSecondaryCircle": true})"},
                 Message});
    // Connects the skip event to two calls, one on the first step and one on the level, which are
    // checked at the end.
    read(Data("Step.OnSkipBtnClickForBoosterHints; /Level.OnTutorialSkip"), tutorial.OnSkipBtnClick,
         {.from = &tutorial.object()});
    EXPECT_TRUE(state<Input>().locks.held()) << "a booster could be used up before the next step points at it";
    int tasks = 0;
    GameController::instance->OnTutorialSkipTask = [&] { tasks++; };
    // The first two steps need no tap: afterwards both customers are there, the dish is on the
    // plate and ItemClicked waits.
    steps(3);
    ASSERT_EQ(customers().size(), 2U);
    EXPECT_EQ(customers()[1]->MyFillAmount, .2f);
    const Object& order = *customers()[1]->FoodItemContainer;
    // The second circle must lie on the middle of the second customer's order, wherever the
    // customer stands.
    EXPECT_LT((view().goSecondaryCircle->worldPosition() - order.world()(order.box().centre())).length(), .1);

    play("tap Board/Plate-1");
    steps(1);
    EXPECT_EQ(GameController::instance->GetCurrentAchievedValue(), 1);
    play("tap SkipTutorial");
    ASSERT_EQ(customers().size(), 1U);
    // One customer was served and has left. The skip event has filled up the one who remains.
    EXPECT_GT(customers()[0]->MyFillAmount, .9f);
    // The skip event has already called this once. The task must run only the first time, so the
    // count stays 1.
    GameController::instance->OnTutorialSkip();
    EXPECT_EQ(tasks, 1);
}

TEST_F(Tutorials, FindTheAnchorsOfTheirTruck) {
    inLevel({Message});
    Food_Container_For_Hint& container = *Food_Container_For_Hint::instance;
    read(Data("/Truck/Kitchen/Dustbin /Truck/Kitchen/Donuts"), container.ObjectPositions,
         {.from = &container.object()});
    // Positions count from 0 in the order of the paths, so 1 is the second of the two and 2 is out
    // of range.
    EXPECT_EQ(&container.GetGameObjectAt(1), &at("Truck/Kitchen/Donuts"));
    EXPECT_THROW(container.GetGameObjectAt(2), std::out_of_range);
}

TEST_F(Tutorials, PauseStepPausesAndTheLevelStartsAfterwards) {
    inLevel({{"PauseBtnClickStep"}});
    play("follow");
    play("until open PausePanel");
    EXPECT_TRUE(game.clock.stopped());
    play("wait 1");
    play("key back");
    // Customers come only when the level runs, so this shows that both the pause and the tutorial
    // have let go of it.
    EXPECT_TRUE(within(10, [] { return !customers().empty(); }));
}

TEST_F(Tutorials, ButtonStepsLiftTheirButtonAndPutItBack) {
    openMap();
    Object& plain = at("Hud").add("Plain");
    plain.size = {300, 300};
    plain.add<ButtonClickEvent>();
    start({&write({{"StepUIButtonClickEvent", R"("inputButton": "/Hud/Plain")"},
                   {"StepUILevelButtonClick", R"("levelIndex": 3)"},
                   {"StepUIButtonClick", R"("inputButton": "/Popups/LevelStart/Panel/Upgrade")"}})});
    // The input is locked from the first moment, before the step has come up and pointed at its
    // button.
    EXPECT_TRUE(state<Input>().locks.held());
    steps(1.1);
    // A drag that begins on the button is not a tap and must not end the step.
    play("drag Hud/Plain by 60 0");
    play("expect tutorial: = Test/Step");
    play("tap Hud/Plain");
    steps(1.1);
    // The button is lifted above the overlay by a Canvas of its own, which has to go when the step
    // is over.
    EXPECT_FALSE(plain.get<Canvas>());
    // The next step is already up, so the rest of the map is still covered.
    EXPECT_NE(aimAt(at("Hud/Kitchen")).problem, "");
    play("follow");
    play("until Upgrades/Screen");
}

TEST_F(Tutorials, ButtonInAListCantBeScrolledAway) {
    openMap(5);
    AchievementStaticClass::SetAmount(Achievements::EarnCoins, 2000);
    start({&write({{"StepUIButtonClick", R"("event": "/Popups/Achievements.OpenPanel",
                                            "inputButton": "/Popups/Achievements/List/Content/Row/Sign/Button")"},
                   Message})});
    steps(1.5);
    const auto& list = at("Popups/Shown/Achievements/List").need<ScrollView>();
    const std::string button = "Achievements/List/Content/Row/Sign/Button";
    // Either gesture would scroll a free list. The second of waiting would also reveal a list that
    // moves on or springs back later.
    for (const std::string& gesture : {"drag " + button + " by 0 1500", "wheel " + button + " -9"}) {
        SCOPED_TRACE(gesture);
        play(gesture);
        steps(1);
        EXPECT_EQ(list.scrollPosition().y, 0);
    }
    // Neither gesture counts as a tap on the button.
    play("expect tutorial: = Test/Step");
    play("tap " + button);
    play("expect tutorial: = Test/Step-2");
    // The step's lock on the list must end with the step, or the player could never scroll it
    // again.
    EXPECT_FALSE(list.locks.held());
}

TEST_F(Tutorials, SuggestedUpgradeIsBoughtAndItsPanelStaysFolded) {
    openMap(4);  // which suggests nothing by itself
    start({&write({{"StepSideUpgradeItemClick", R"("ItemID": "DonutPlate", "event": "/Hud/Play.Play")"}, Message})});
    play("tap Suggestion/Card/Upgrade");
    EXPECT_EQ(state<GameDataSave>().GetUpgradeData(1)->GetUpgradeStatus("DonutPlate"), 1);
    // Leaves the panel time to unfold with another suggestion, which it must not do while the
    // tutorial goes on.
    steps(3);
    play("expect tutorial: = Test/Step-2");
    play("expect no Suggestion/Card");
}

TEST_F(Tutorials, OfTheUpgradeScreenNeed800Coins) {
    // 799 and 800 lie on either side of the price limit. With 799 the wait below runs its full 4
    // seconds without a tutorial.
    for (const int coins : {799, 800}) {
        openMap();
        MyDB::SETDATA(DBKeys::GameTotalCoins, coins);
        UpgradeController& screen = *UpgradeController::instance;
        // The screen's own tutorials are marked as played, so the one that starts can only be the
        // test's.
        for (const Tutorial* authored : screen.object().allInChildren<Tutorial>())
            SPrefs::SetInt(authored->prefsKey, 0);
        // The tutorial is moved among those of the screen, which starts it when it opens. No test
        // line does that here.
        write({{"StepUpgradeItemClick", R"("ItemID": "PinkCream")"},
               {"StepUIButtonClick", R"("inputButton": "/Upgrades/Screen/Panel/Chosen/Upgrade")"}})
            .object()
            .setParent(screen.object().need("Tutorials"));
        play("tap Hud/Kitchen");
        ASSERT_EQ(within(4, [] { return manager().IsTutorialRunning(); }), coins == 800);
        if (coins < 800) continue;
        EXPECT_TRUE(screen.GetUpgradeItemData("PinkCream")->recommended->active());
        play("follow");
        EXPECT_EQ(state<GameDataSave>().GetUpgradeData(1)->GetUpgradeStatus("PinkCream"), 1);
    }
}

TEST_F(Tutorials, CanHoldBackTheUpgradeScreensRecommendation) {
    openMap();
    play("tutorials off");
    MyDB::SETDATA(DBKeys::GameTotalCoins, 5000);
    UpgradeController& screen = *UpgradeController::instance;
    play("tap Hud/Kitchen");
    // Gives the screen time to choose a recommendation by itself, which has to be there before it
    // can be held back.
    steps(4);
    const auto recommended = [&] {
        // Not every card has a recommended object, and one without it counts as not recommended.
        return std::ranges::count_if(screen.object().allInChildren<UpgradeItemHandler>(),
                                     [](const auto* card) { return card->recommended && card->recommended->active(); });
    };
    ASSERT_EQ(recommended(), 1);
    screen.HoldAutoRecommendation(true);
    steps(.1);
    EXPECT_EQ(recommended(), 0);

    UpgradeItemHandler& chosen = *screen.GetUpgradeItemData("PinkCream");
    screen.SetRecommendToItem(chosen);
    play("tap Chosen/Upgrade");  // after a purchase the screen would choose anew
    steps(3);
    EXPECT_TRUE(chosen.recommended->active());
    // Exactly one, so the purchase has added no second recommendation beside the chosen one.
    EXPECT_EQ(recommended(), 1);
}

TEST_F(Tutorials, RefreshABoostersToggleAfterTheirGift) {
    openMap(5);
    play("tutorials off");
    play("tap Hud/Play/Face");
    play("until open LevelStart");
    auto& helper = dynamic_cast<PurchaseTutorialHelper&>(
        add(at("Hud").add("Helper"),
            {"PurchaseTutorialHelper", R"("BoosterM": "/Popups/LevelStart/Panel/Boosters/NoBurn")"}));
    // Changes the stock behind the back of the open popup, whose toggle learns of it only by the
    // refresh.
    MyDB::SETDATA(DBKeys::NoBurnBoosterStorage, 7);
    play("tap Boosters/NoBurn");
    helper.ShowUnlockBoosterEffect(1);
    // The argument is a delay of 1 second: at .9 the check from the tap is still there, at 1.1 it
    // has gone and the amount is 7.
    steps(.9);
    play("expect Boosters/NoBurn/Check");
    steps(.2);
    play("expect no Boosters/NoBurn/Check");
    play("expect Boosters/NoBurn/Stock/Amount.text = 7");
}

TEST_F(Tutorials, LetASelfStartingMachineMakeItsFirstRunEarly) {
    play("set NewTruckMumbai Done");
    play("tutorials off");
    play("level 30");
    ASSERT_TRUE(within(5, [] { return findFirst<AutoMachine>(); }));
    AutoMachine& oven = *findFirst<AutoMachine>();
    oven.MachineType = AutoMachine::AutoMachineType::AutoServeMachine;
    play("tutorials on");
    manager().Init({&write({Message})});

    // The plate is renamed to "2" when the food arrives. That happens while the tutorial still
    // holds back the start of the level.
    ASSERT_TRUE(within(20, [] { return at("Truck/Kitchen/Pretzels/Board/Plate-1").name == "2"; }));
    EXPECT_FALSE(GameController::instance->isGameStarted);
    play("follow");
    steps(.1);
    EXPECT_TRUE(GameController::instance->isGameStarted);
    EXPECT_FALSE(oven.Timer->isRunning()) << "it has run again, with full plates";
}

// ---- the authored hints

TEST_F(Tutorials, ShopGivesItsFreeBoosterOnceHoweverTheTutorialEnds) {
    // In two of the endings the player takes the booster by hand first. The last one leaves the
    // shop by loading the scene again instead of finishing.
    const std::vector<std::string> endings[] = {{"follow"},
                                                {"tap SkipTutorial"},
                                                {"tap Cards/InstaServe/Free", "tap SkipTutorial"},
                                                {"tap Cards/InstaServe/Free", "scene LevelScene", "wait 2"}};
    play("reach 5");
    for (const auto& ending : endings) {
        SCOPED_TRACE(testing::PrintToString(ending));
        MyDB::SETDATA(DBKeys::InstaServeBoosterStorage, 1);
        play("set Tutorial_FreeBooster 1");
        play("scene LevelScene");
        play("until tutorial: = FreeBooster/Take");
        for (const std::string& line : ending) play(line);
        EXPECT_FALSE(manager().IsTutorialRunning());
        // The stock began at 1, so the gift is 3. If it were given for the tap and again at the
        // end, the stock would be 7.
        EXPECT_EQ(MyDB::GetRewardData(RewardType::InstaServe), 4);
        // The shop may be gone after the scene was loaded again. If it is there, its list must be
        // free to scroll.
        if (const auto& shop = BoosterPanelHandler::instance) EXPECT_TRUE(shop->scrollRect->interactable);
    }
}

TEST_F(Tutorials, OnArrivalReplaceThePopupsAndTheJumpToTheUpgrades) {
    play("reach 5");
    MyDB::SETDATA(DBKeys::InstaServeBoosterStorage, 0);
    play("set Tutorial_SuggestedUpgrade 0");  // it would open the start popup
    // Without the tutorial this would lead from the map straight to the upgrades.
    state<StaticGameVariables>().ForceOpenUpgrade = true;
    Sceneloader::instance->LoadLevelScene();
    play("until tutorial: = FreeBooster/Take");
    play("follow");
    steps(2);
    EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
}

TEST_F(Tutorials, BurnHintShowsOnlyWhereBurntFoodMayBeThrownAway) {
    // The case that shows the hint has to stay last, because the part after the loop goes on with
    // its running tutorial.
    const std::pair<SpecialConstraint, bool> cases[] = {{SpecialConstraint::NO_BURN, false},
                                                        {SpecialConstraint::NO_DUSTBIN, false},
                                                        {SpecialConstraint::NO_CONSTRAINT, true}};
    play("set Hint 1");
    play("set MoveToDustbinMode 3");
    for (const auto& [constraint, shows] : cases) {
        SPrefs::SetString("NewTruckPunjab", "Done");
        play("level 4 3");
        ASSERT_TRUE(within(5, [] { return GameController::instance->isGameStarted; }));
        // Replaces the constraint of the running level before the food burns, so one level can
        // serve all three cases.
        GameController::instance->specialConstraint = constraint;
        play("tap Donuts/DonutStorage");
        play("until Fryer-1/Timer.IsBurned = true 15");
        ASSERT_EQ(manager().IsTutorialRunning(), shows);
    }

    // The target is reached meanwhile. The level's end waits, and the food can still be thrown away.
    EXPECT_FALSE(isTappable("DonutStorage"));
    play("expect Message/Words/Sentence.text contains three");
    // Reaches the target in one go, which would end the level if no hint were running.
    GameController::instance->AddDishesToPocket(GameController::instance->TargetValue);
    auto& timer = world().scene().add("Timer").add<CookTimerScript>();
    timer.start(1, 1);
    steps(5);
    EXPECT_EQ(timer.green, 1) << "no timer begins during the hint";
    play("expect closed LevelComplete");
    play("follow");
    play("until open LevelComplete");
    EXPECT_FALSE(isTappable("DonutStorage"));
}
