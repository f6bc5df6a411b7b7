// Arrives on the map again and again. For a long run: ARRIVALS=100 ./test ShopArrivals
#include <cstdlib>
#include <random>
#include <set>

#include "ads_analytics/ads/map_interstitials.h"
#include "core/services/purchases.h"
#include "core/session/static_game_variables.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "rewards/ads/short_on_currency.h"
#include "rewards/payout.h"
#include "shop/panel/purchase_panel_controller.h"
#include "shop/treasure/treasure_start.h"
#include "shop/vip/vip_offer_manager.h"
#include "support/whole_game_test.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"

using namespace vantorel;

namespace {

// The endless treasure also opens as an event, which the planner doesn't decide.
const std::set<std::string> OffersToBuy{"StarterPack", "VipOffer"};
// These cost nothing and have a limit of their own in the test below. The names are compared with
// the ids of the popups' objects.
const std::set<std::string> FreeRewards{"CandyStore", "SeasonPass", "WelcomeBack"};

struct ShopArrivals : WholeGameTest {
    void SetUp() override {
        skipFirstStart();
        ASSERT_TRUE(boot());
        addPlaytestCommands();
        play("tutorials off");
        // Popups are recorded in the order of their opening, from here to the end of the test. A
        // test that counts a single arrival has to clear the list first.
        state<PopupEvents>().opened.listen([this](PopOpenCloseAnim& popup) { opened.push_back(popup.object().id()); });
    }
    static void play(const std::string& line) {
        rememberObjects();
        state<ScriptCommands>().run(line);
    }
    // Counts openings, not kinds: a popup that opens twice counts as two.
    int countOf(const std::set<std::string>& ids) const {
        return int(std::ranges::count_if(opened, [&](const std::string& id) { return ids.contains(id); }));
    }
    /// Closes what opens until nothing has opened for a while.
    static bool closeAll() {
        // Both limits are in game time. More than 4 quiet seconds in a row give true, and 120
        // seconds without such a pause give false. Since the pause is counted from the call, even
        // an empty screen takes more than 4 seconds, which leaves time for a popup that comes
        // late.
        double quietSince = gameClock().realTime;
        for (const double end = quietSince + 120; gameClock().realTime < end; playFrame()) {
            const double now = gameClock().realTime;
            // Locked input counts as activity like an open popup, so the quiet time starts again
            // after either.
            if (!OpenPopupContainer::IsActiveAnyPopup() && !state<Input>().locks.held()) {
                if (now > quietSince + 4) return true;
                continue;
            }
            quietSince = now;
            // The back key and the tap come 15 frames apart, so they never fall into the same
            // frame. A reward box has to be tapped and is looked for first, as the script would
            // otherwise tap something that isn't there.
            if (gameClock().frame % 30 == 0) play("key back");
            if (gameClock().frame % 30 == 15 && findAny("RewardBox/Tap")) play("tap RewardBox/Tap");
        }
        return false;
    }
    static bool findAny(const std::string& path) {
        const Object* found = scriptObjectIfPresent(path);
        // An object that exists but is hidden, itself or through a parent, doesn't count as found.
        return found && found->activeInTree();
    }

    std::vector<std::string> opened;
};

}  // namespace

TEST_F(ShopArrivals, OpenOnlyWhatIsDue) {
    const char* wanted = std::getenv("ARRIVALS");
    // A fixed seed repeats the same arrivals, so a failure can be reproduced.
    std::mt19937 random(9);
    const auto draw = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    int offers = 0;
    // There are 8 arrivals unless the environment asks for more. The first failure ends the loop.
    for (int i = 0; i < (wanted ? std::atoi(wanted) : 8) && !HasFailure(); i++) {
        const int level = draw(5, 60);
        auto& last = state<StaticGameVariables>();
        last.IsLevelFailed = draw(0, 2) == 0;
        last.IsLevelExited = draw(0, 2) == 0;
        const bool soonAfterOffer = draw(0, 1) == 0;
        // The current time makes the last offer a recent one, and -1 takes that away, so the pause
        // between offers is tested both ways.
        state<AutoOpenOffers>().lastOpenTime = soonAfterOffer ? gameClock().time : -1;
        game.clock.utc = game.clock.utc + Span{draw(1, 30) * 3600 * Span::Second};
        play("reach " + std::to_string(level));
        SCOPED_TRACE("level " + std::to_string(level) + (last.IsLevelFailed ? ", lost" : "") +
                     (last.IsLevelExited ? ", left" : "") + (soonAfterOffer ? ", soon after an offer" : ""));
        // Two degrees of restraint. A low level, a newly unlocked truck or a lost level rule out
        // offers for sale and leave one free reward at most. A level that was left only rules out
        // those for sale. At level 30, left but not lost, with no truck and no recent offer, two
        // free rewards may open and the limit for sale starts from 0.
        const bool noOffers = level < 8 || IsNewTruckUnlocked() || last.IsLevelFailed;
        const bool onlyFree = noOffers || soonAfterOffer || last.IsLevelExited;

        // The first opening in a round of the endless treasure is the event's own, whatever the planner decides.
        const auto& treasure = *state<StartChecks>().find<EndlessTreasureEventStartCheck>();
        const int ownOpenings = treasure.CheckEventStatus() && treasure.wantsToOpen() ? 1 : 0;

        opened.clear();
        play("scene LevelScene");
        EXPECT_TRUE(closeAll()) << "still open: " << testing::PrintToString(opened);
        EXPECT_LE(countOf(OffersToBuy), (onlyFree ? 0 : 1) + ownOpenings) << testing::PrintToString(opened);
        EXPECT_LE(countOf(FreeRewards), noOffers || soonAfterOffer ? 1 : 2) << testing::PrintToString(opened);
        offers += countOf(OffersToBuy) + countOf(FreeRewards);
        play("tap Hud/Play/Face");  // the map can be used
        EXPECT_TRUE(closeAll());
    }
    // All checks above are upper limits, which a game that never opens anything would pass too.
    EXPECT_GT(offers, 0);
}

TEST_F(ShopArrivals, OpenEachKindOfOfferWithinTenDaysAndAPaidRewardFirst) {
    play("reach 45");
    for (int day = 0; day < 10; day++) {
        game.clock.utc = game.clock.utc + Span::days(1);
        // Each day starts without a recent offer, so the pause between offers can't hide one of
        // the kinds.
        state<AutoOpenOffers>().lastOpenTime = -1;
        play("scene LevelScene");
        ASSERT_TRUE(closeAll());
    }
    // The list hasn't been cleared since the start, so it covers all ten days.
    const std::set<std::string> seen(opened.begin(), opened.end());
    for (const char* offer : {"StarterPack", "VipOffer", "EndlessTreasure"}) EXPECT_TRUE(seen.contains(offer)) << offer;

    play("store buy");
    state<Purchases>().buy("vip_weekly");
    ASSERT_TRUE(closeAll());
    // The day of the purchase is over, so the pass has a new reward to collect.
    game.clock.utc = game.clock.utc + Span::days(1);
    state<StaticGameVariables>().IsLevelFailed = true;  // it isn't an offer, so it also opens now
    EXPECT_TRUE(vip().CanCollectTodayReward());
    opened.clear();
    bool wasFirst = false;
    // Each payout notes whether any popup has opened since the list was cleared. A later payout
    // that comes after a popup would turn the result to false.
    state<RewardsPaid>().listen([&](const RewardSource&, const auto&) { wasFirst = opened.empty(); });
    play("scene LevelScene");
    ASSERT_TRUE(closeAll());
    // Nobody has collected the reward by hand: the arrival itself has paid it.
    EXPECT_FALSE(vip().CanCollectTodayReward());
    EXPECT_TRUE(wasFirst) << testing::PrintToString(opened);
}

TEST_F(ShopArrivals, AShopInTheQueueCallsBackOnce) {
    // With the automatic popups off, only the openers called below can open something.
    play("setting ui.arrivalPopups false");
    play("reach 30");
    play("scene LevelScene");
    ASSERT_TRUE(closeAll());
    int calls = 0;
    const auto over = [&calls] { calls++; };
    PurchasePanelAutoOpener packs;
    GiftOfTheDayPanelAutoOpener gift;
    DailyRewardAutoOpener next;
    // This opener has nothing to wait for, so it has to call back at once. Otherwise the queue
    // would stop here.
    next.InitialPanelOpenCall(over);
    EXPECT_EQ(calls, 1);  // the shop isn't open
    const std::vector<std::pair<IBasePanelOpenConditionInterface*, PurchasePanelController::Panel>> openers{
        {&packs, PurchasePanelController::Panel::Package}, {&gift, PurchasePanelController::Panel::JustForU}};
    // Each opener has to show its own tab, stay silent while the shop is open and call back
    // exactly once after the closing. An early call would open the next popup over the shop, and a
    // second one would skip an entry of the queue.
    for (const auto& [opener, tab] : openers) {
        calls = 0;
        opener->InitialPanelOpenCall(over);
        EXPECT_EQ(PurchasePanelController::instance->currentPanelOpen, tab);
        EXPECT_EQ(calls, 0);
        ASSERT_TRUE(closeAll());
        EXPECT_EQ(calls, 1);
        EXPECT_FALSE(getPopup<SortOnDiamondsPanel>().isOpen());  // the queue goes on instead
    }

    // While the player is offered diamonds for an ad, the shop stays closed.
    calls = 0;
    getPopup<SortOnDiamondsPanel>().OpenPanel();
    packs.InitialPanelOpenCall(over);
    // Declining to open still counts as a finished turn, so the callback comes at once.
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(PurchasePanelController::instance->isOpen());
}
