/*
 * Checks when a booster toggle counts as selected and when its use is charged to the player's
 * stock. Each test sets the stock, a timer or the unlocked level in the store, calls Initialize so
 * that the toggle reads them, and then taps it or lets time pass. Selection and cost are checked
 * apart, because a lent or unlimited booster is selected without costing anything.
 */
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "levelplay/boosters/select_booster_key.h"
#include "progression/start/my_booter_button.h"
#include "rewards/start.h"
#include "support/interface_test.h"

using namespace vantorel;

namespace {

struct BoosterToggles : InterfaceTest {
    // The toggle is a member with an initialiser, so it is created before this body runs. It gets
    // its store values and booster type here, ahead of the Initialize call in each test. Level 30
    // is well past the unlocking at 10.
    BoosterToggles() {
        MyDB::installWhenFresh();
        startRewards();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 30);
        toggle.BoosterType = SelectBoosterKey::InstaCookBoosterStorage;
    }
    void own(int count) { MyDB::SETDATA(DBKeys::InstaCookBoosterStorage, count); }
    int owned() { return MyDB::GetRewardData(RewardType::InstaCook); }

    MyBooterButton& toggle = create("progression/booster_toggle", canvas).need<MyBooterButton>();
};

struct BoosterRush : LentBoosters {
    bool CanApplyBooster(SelectBoosterKey key) const override {
        return key == SelectBoosterKey::InstaCookBoosterStorage;
    }
};

}  // namespace

TEST_F(BoosterToggles, CostOneOnlyWhenChosenFromTheStock) {
    struct Case {
        const char* what;
        int stock, unlimitedMinutes, taps;
        bool selected, costs;
    } cases[] = {
        {"left alone", 2, 0, 0, false, false},      {"chosen", 2, 0, 1, true, true},
        {"chosen and left", 2, 0, 2, false, false}, {"none there", 0, 0, 1, false, false},
        {"without limit", 0, 30, 0, true, false},   {"without limit, but not wanted", 2, 30, 1, false, false},
    };
    for (const Case& c : cases) {
        own(c.stock);
        // Nothing takes the timer away again, so the cases without limit must stay at the end of
        // the table.
        if (c.unlimitedMinutes) MyDB::AddInTimer(nameOf(TimerKeys::InstaCookTimer), c.unlimitedMinutes);
        toggle.Initialize(false);
        toggle.selectWhenFree();
        // Each tap flips the choice. From the stock, one tap selects and two leave it unselected;
        // without limit it starts selected, so one tap drops it.
        for (int tap = 0; tap < c.taps; tap++) toggle.SelectUnselectBooster();
        EXPECT_EQ(toggle.IsBoosterSelected(), c.selected) << c.what;
        EXPECT_EQ(toggle.BoosterDeductCondition(), c.costs) << c.what;
    }
}

TEST_F(BoosterToggles, AddTheOwnToALentOneAndTakeItBack) {
    provide<LentBoosters>(std::make_unique<BoosterRush>());
    own(1);
    toggle.Initialize(false);
    toggle.selectWhenFree();
    EXPECT_TRUE(toggle.IsBoosterSelected());
    EXPECT_FALSE(toggle.BoosterDeductCondition());
    // The lent booster stays free. This tap adds one from the stock, which does cost, and the next
    // tap takes only that one back.
    toggle.SelectUnselectBooster();
    EXPECT_TRUE(toggle.IsBoosterSelected_ForceFully());
    EXPECT_TRUE(toggle.BoosterDeductCondition());
    toggle.SelectUnselectBooster();
    EXPECT_TRUE(toggle.IsBoosterSelected());
    EXPECT_FALSE(toggle.BoosterDeductCondition());
}

TEST_F(BoosterToggles, ShowWhatArrivesMeanwhile) {
    own(0);
    toggle.Initialize(false);
    EXPECT_TRUE(toggle.PlusPurchaseImage->active());
    own(2);
    // Initialize isn't called again, so the toggle has to notice the new stock by itself.
    steps(.1);
    EXPECT_FALSE(toggle.PlusPurchaseImage->active());
    EXPECT_TRUE(toggle.StateCounterObject->active());
    EXPECT_EQ(toggle.CounterText->text, "2");
}

TEST_F(BoosterToggles, ComeWithAGiftOnce) {
    own(0);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 9);
    toggle.Initialize(false);
    EXPECT_EQ(toggle.MyBoosterState(), MyBooterButton::BoosterState::Locked);
    EXPECT_EQ(owned(), 0);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 10);
    toggle.Initialize(false);
    EXPECT_EQ(owned(), 3);
    own(0);
    // The gift of three has been emptied from the stock, and further visits must not bring it
    // again.
    for (int visit = 0; visit < 3; visit++) {
        toggle.Initialize(false);
        steps(2);
    }
    EXPECT_EQ(owned(), 0);
    EXPECT_EQ(toggle.MyBoosterState(), MyBooterButton::BoosterState::NeedToPurchase);
}

TEST_F(BoosterToggles, AreChosenAnewWhenTheTimeWithoutLimitEnds) {
    own(2);
    steps(.5);  // the time ends between two ticks of the toggle's clock
    MyDB::AddInTimer(nameOf(TimerKeys::InstaCookTimer), 1);
    toggle.Initialize(false);
    toggle.selectWhenFree();
    // The timer runs for one minute. It still has two seconds left after this, and the loop's 20
    // steps of .2 seconds carry the clock to 62, across the end. At no step may the selection that
    // was free turn into one that costs.
    steps(58);
    EXPECT_TRUE(toggle.IsBoosterSelected());
    for (int i = 0; i < 20; i++) {
        steps(.2);
        EXPECT_FALSE(toggle.BoosterDeductCondition()) << i;
    }
    EXPECT_FALSE(toggle.IsBoosterSelected());
}
