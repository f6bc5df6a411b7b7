/*
 * Checks which offers the planner opens by itself, in which order and how often. The fixture
 * registers one fake panel for each offer type and hands the planner the real plan from
 * shop/auto_open, so the expected lists depend on that resource. A test sets the level, the clock,
 * the session flags or the silent types, then calls planned(), which turns the chosen panels back
 * into types. The planner keeps its turns between calls, so the order of the calls within a test
 * matters.
 */
#include "app/app.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "shop/planner/auto_open_offer_controller.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct FakePanel : Mortal, IBasePanelOpenConditionInterface {
    void InitialPanelOpenCall(std::function<void()> closeCallback) override { closeCallback(); }
};

using enum AutoOpenOfferType;

/// Every type has an offer, whose panel tells which one was chosen.
struct PlannerTest : GameTest {
    PlannerTest() : GameTest(gameOptions()) {
        MyDB::installWhenFresh();
        reach(16);
        for (int type = 1; type <= int(TEAM_QUEST); type++) {
            // The lambda looks at silent when the planner asks, not when the offer is added, so a
            // test can silence types at any time.
            const auto wanted = [this, type] {
                return silent.contains(AutoOpenOfferType(type)) ? nullptr : &panels[type];
            };
            state<AutoOpenOffers>().add(AutoOpenOfferType(type), {.wanted = wanted, .afterLoss = wanted});
        }
    }
    static void reach(int level) { SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level); }
    std::vector<AutoOpenOfferType> planned() {
        std::vector<AutoOpenOfferType> types;
        // A panel is recognised by its address, so panels[type] must stay the one that was
        // registered for that type.
        for (const auto* panel : planner.CheckForAutoOpenOffersAdd(resource<AutoOpenPlan>("shop/auto_open")))
            for (int type = 1; type <= int(TEAM_QUEST); type++)
                if (panel == &panels[type]) types.push_back(AutoOpenOfferType(type));
        return types;
    }
    using Types = std::vector<AutoOpenOfferType>;

    AutoOpenOfferController& planner = state<AutoOpenOfferController>();
    // Indexed by the type's number; slot 0 stays unused, and TEAM_QUEST must remain below 22.
    std::array<FakePanel, 22> panels;
    std::set<AutoOpenOfferType> silent;
};

}  // namespace

TEST_F(PlannerTest, PicksOnePanelForEachEntry) {
    EXPECT_EQ(planned(), (Types{STARTER_PACK, WELCOME_BACK_REWARD}));
    silent = {STARTER_PACK, WELCOME_BACK_REWARD};
    EXPECT_EQ(planned(), (Types{VIP_OFFER, DAILY_REWARD}));

    reach(9);  // too early for the daily reward and the wheel
    EXPECT_EQ(planned(), (Types{ENDLESS_TREASURE, FREE_CANDY}));
    for (const int level : {7, 10, 11}) {  // before the first offers; the last and the first level of a truck
        reach(level);
        EXPECT_EQ(planned(), Types()) << level;
    }
}

TEST_F(PlannerTest, LetsTheOffersTakeTurns) {
    std::map<AutoOpenOfferType, int> seen;
    // Ten calls over three offers make 4 + 3 + 3, and the extra turn goes to STARTER_PACK.
    for (int i = 0; i < 10; i++) seen[planned().front()]++;
    EXPECT_EQ(seen, (std::map<AutoOpenOfferType, int>{{STARTER_PACK, 4}, {VIP_OFFER, 3}, {ENDLESS_TREASURE, 3}}));
}

TEST_F(PlannerTest, GivesOneSmallGiftSoonAfterAnOffer) {
    state<AutoOpenOffers>().UpdateLastOfferTime();
    EXPECT_EQ(planned(), Types{DAILY_REWARD});
    // With these five silent the answer is empty: no bigger offer takes their place before the
    // pause is over.
    silent = {DAILY_REWARD, SPIN_WHEEL, FREE_CANDY, FREE_COINS, DAILY_TASK};
    EXPECT_EQ(planned(), Types());
    // 599 is still too early, and one more makes 600, from which both entries are filled again.
    game.clock.time += 599;
    EXPECT_EQ(planned(), Types());
    game.clock.time += 1;
    EXPECT_EQ(planned().size(), 2u);
}

TEST_F(PlannerTest, FollowsTheLastLevel) {
    state<StaticGameVariables>().IsLevelExited = true;
    EXPECT_EQ(planned(), (Types{WELCOME_BACK_REWARD, DAILY_REWARD}));

    state<StaticGameVariables>().IsLevelFailed = true;
    std::map<Types, int> seen;
    for (int i = 0; i < 200; i++) seen[planned()]++;
    // Checked before the lookups below, because operator[] would add a missing outcome with a
    // count of 0.
    EXPECT_EQ(seen.size(), 3u);
    // The draw is random: about a quarter of 200 calls for each gift and half for nothing, with
    // wide tolerances so that chance rarely fails the test.
    EXPECT_NEAR(seen[Types{COOK_PASS}], 50, 25);
    EXPECT_NEAR(seen[Types{SPIN_WHEEL}], 50, 25);
    EXPECT_NEAR(seen[Types()], 100, 30);
}

TEST_F(PlannerTest, CountsTheDaysOnWhichTheGameWasOpened) {
    planner.countDay();
    planner.countDay();
    EXPECT_EQ(planner.GetTotalGameOpenedDayCount(), 1);
    // Moves the calendar clock by one whole day; the pause between offers is tested with
    // clock.time instead.
    game.clock.utc.ticks += 86400 * Span::Second;
    planner.countDay();
    EXPECT_EQ(planner.GetTotalGameOpenedDayCount(), 2);
}
