// Tests the rules of the shop's offers, under a stepped clock and through the grants of their products.
#include <set>

#include "core/platform.h"
#include "core/services/purchases.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "events/news/news_feed.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "leveldata/sheets/event_calender.h"
#include "rewards/payout.h"
#include "shop/candy/candy_refill.h"
#include "shop/starter_packs/starter_pack_popup.h"
#include "shop/starter_packs/starter_pack_script.h"
#include "shop/store/catalogue.h"
#include "shop/store/local_store.h"
#include "shop/treasure/endless_treasure_controller.h"
#include "shop/treasure/treasure_boards.h"
#include "shop/treasure/treasure_cycle.h"
#include "shop/treasure/treasure_start.h"
#include "shop/vip/vip_offer_manager.h"
#include "shop/vip/vip_offer_popup.h"
#include "support/ads_test.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

struct OffersTest : WholeGameTest {
    void SetUp() override {
        // A fixed date, set before the game starts, so that the days and months below can be
        // counted from 2 March, 15:00.
        game.clock.utc = Date::of(2026, 3, 2, 15);
        skipFirstStart();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 15);
        ASSERT_TRUE(boot());
    }
    void pass(Span time) { game.clock.utc = game.clock.utc + time; }
    static int diamonds() { return MyDB::GetRewardData(RewardType::Diamond); }
    static int candies() { return MyDB::GetRewardData(RewardType::CandyBooster); }
    // Calls the product's grant directly, as if the store had delivered it, without a purchase
    // before. The order is the note that the game attached to the purchase; it is empty unless a
    // test gives one. An unknown product throws in at().
    static void deliver(const std::string& product, const Data& order = {}) {
        state<Purchases>().all().at(product).grant({"1", product, 1, order});
    }
    static Object& anywhere() { return world().scene(); }
};

}  // namespace

TEST_F(OffersTest, TheStoreSellsWhatTheGameGrants) {
    const auto catalogue = readCatalogue();
    // Compared in both directions: a product missing from the catalogue couldn't be bought, and
    // one without a grant would be paid for nothing.
    for (const auto& [product, grant] : state<Purchases>().all()) EXPECT_TRUE(catalogue.contains(product)) << product;
    for (const auto& [product, row] : catalogue) EXPECT_TRUE(state<Purchases>().all().contains(product)) << product;
}

// ---- the VIP pass

TEST_F(OffersTest, AWeeksPassPaysOnSevenDays) {
    auto& vip = state<VIPOfferManager>();
    const int before = diamonds();
    deliver("vip_weekly");
    const int atOnce = diamonds() - before;
    // The purchase itself pays for the first day, so the count starts at 1.
    int days = 1;
    // The clock goes hour by hour through ten days, three more than the pass lasts. The second
    // call in each hour shows that a day never pays twice.
    for (int hour = 0; hour < 24 * 10; hour++) {
        pass(Span::hours(1));
        if (vip.collectTodayReward({})) days++;
        EXPECT_EQ(vip.collectTodayReward({}), nullptr);
    }
    EXPECT_EQ(days, 7);
    // Six further days at 40 diamonds make 240 on top of what the purchase paid at once.
    EXPECT_EQ(diamonds() - before, atOnce + 6 * 40);
    EXPECT_FALSE(vip.IsVIPOfferPurchased());
    EXPECT_FALSE(SPrefs::GetBool("IsVIP"));
}

TEST_F(OffersTest, ADateThatWasSetByHandDoesNotEndAPass) {
    const auto& clock = ServerTimeCheckController::instance;
    auto& vip = state<VIPOfferManager>();
    deliver("vip_weekly");
    // Neither the device nor the server vouches for the time now, so the date counts as set by
    // hand.
    platform().automaticTime = clock->IsServerTimeFetchSuccess = false;
    clock->IsDeviceTimer = true;
    // The clock goes 40 days ahead and 39 back, which leaves it one day after the purchase. The
    // pass doesn't count while the date is far ahead, but the check must not delete it: back in
    // its own time it is valid again and pays.
    for (const int days : {40, -39}) {
        pass(Span::days(days));
        vip.CheckForVIPOfferTimeOver();
        EXPECT_EQ(vip.IsVIPOfferPurchased(), days < 0);
    }
    EXPECT_NE(vip.collectTodayReward({}), nullptr);
}

TEST_F(OffersTest, APassThatArrivesLateNeverShortensTheRunningOne) {
    auto& vip = state<VIPOfferManager>();
    vip.SetVIPOfferData(VipOfferType::Daily);  // on the screen while the store answers for another pass
    deliver("vip_monthly");
    const Date end = vip.offerPurchaseEndTime();
    // Thirty days from 2 March, ending at midnight.
    EXPECT_EQ(end, Date::of(2026, 4, 1));
    const int before = diamonds();
    deliver("vip_daily");
    // The daily pass still pays its 100 diamonds, though it changes nothing about the end of the
    // monthly one.
    EXPECT_EQ(diamonds(), before + 100);
    EXPECT_EQ(vip.offerPurchaseEndTime(), end);
    pass(Span::days(1));
    // The daily pass would be over by now. The reward shows that the monthly one is still running.
    EXPECT_NE(vip.collectTodayReward({}), nullptr);
}

TEST_F(OffersTest, AnUnreadableOrUnknownPassCountsAsNone) {
    // The records fail in four ways: broken JSON, a list instead of an object, an unknown kind of
    // pack and a date that can't be read. None may throw or open a pass.
    for (const char* record : {"{", "[]", R"({"OfferType":"Yearly","VIPOfferPurchaseDay":"03/02/2026 00:00:00"})",
                               R"({"OfferType":"Weekly","VIPOfferPurchaseDay":"soon"})"}) {
        SPrefs::SetString("vipOfferPlayerDataKeyNew", record);
        EXPECT_FALSE(state<VIPOfferManager>().IsVIPOfferPurchased()) << record;
        EXPECT_FALSE(state<VIPOfferManager>().CanCollectTodayReward()) << record;
    }
}

TEST_F(OffersTest, ADownloadedTableIsUsedOnlyAsAWhole) {
    // Supplies two rows for the daily pass and returns the first reward's amount that is then in
    // use. The first row is always valid and holds 7 coins; only the second one varies. So 7 means
    // that the download was taken, and 100 that the game kept its own table.
    const auto supply = [](const char* amount, const char* reward) {
        Data::Map row{
            {"offerType", "Daily"}, {"VIPType", "PurchaseRewards"}, {"RewardType", "Coin"}, {"RewardAmount", 7}};
        Data::Map second = row;
        second["RewardType"] = reward;
        second["RewardAmount"] = amount;
        state<ABTestingEventsManager>().supply("VIPOffer", Data::List{row, second});
        return state<VIPOfferManager>()
            .GetVIPOfferDataScriptable(VipOfferType::Daily)
            ->_onPurchaseRewards()
            .front()
            .Amount;
    };
    // An amount of 0 and the unknown reward "Gold" each spoil the second row. The valid first row
    // must not be used on its own then, as a mixed table could pay too little.
    EXPECT_EQ(supply("0", "Diamond"), 100);
    EXPECT_EQ(supply("3", "Gold"), 100);
    EXPECT_EQ(supply("3", "Diamond"), 7);
}

// ---- the lollipop store

TEST_F(OffersTest, CandiesComeAfterFourHoursAndOnEachNewDay) {
    CandyRefill::Update();
    EXPECT_TRUE(CandyRefill::isReady());  // the refill of the day
    const auto isInNews = [] {
        const auto rewards = state<NewsFeed>().rewards();
        // Exactly one entry: a second one for the same store would be as wrong as none.
        return std::ranges::count(rewards, "LollipopStore", &NewsFeedEventBtnState::EventName) == 1;
    };
    EXPECT_TRUE(isInNews());
    ASSERT_TRUE(CandyRefill::Collect(anywhere()));
    EXPECT_FALSE(isInNews());
    EXPECT_FALSE(CandyRefill::Collect(anywhere()));
    EXPECT_EQ(candies(), 5);

    // Takes the candies away again, so that only the time decides about the next refill.
    MyDB::SaveRewardData(RewardType::CandyBooster, -5);
    // One minute before the four hours are over nothing is ready, and at the full four hours it
    // is.
    pass(Span::hours(4) - Span::minutes(1));
    CandyRefill::Update();
    EXPECT_FALSE(CandyRefill::isReady());
    pass(Span::minutes(1));
    CandyRefill::Update();
    EXPECT_TRUE(CandyRefill::isReady());

    // With 3 candies in a store for 5, only 2 of the refill fit.
    MyDB::SaveRewardData(RewardType::CandyBooster, 3);
    EXPECT_TRUE(CandyRefill::Collect(anywhere()));  // only what fits
    EXPECT_EQ(candies(), 5);
    for (int day = 0; day < 40; day++) {  // also beyond the end of the month
        // The store is emptied first, so that each day has room for its refill.
        MyDB::SaveRewardData(RewardType::CandyBooster, -candies());
        // Goes to the very start of the next day, where the daily refill is due whatever is left
        // of the four hours.
        game.clock.utc = game.clock.utc.midnight() + Span::days(1);
        CandyRefill::Update();
        EXPECT_TRUE(CandyRefill::Collect(anywhere())) << day;
        // A second look on the same day must not give the daily refill again.
        CandyRefill::Update();
        EXPECT_FALSE(CandyRefill::isReady()) << day;
    }
}

TEST_F(OffersTest, AdsAndDiamondsShortenTheWaitForCandies) {
    CandyRefill::Update();
    CandyRefill::Collect(anywhere());
    CandyRefill::skipSlots(2);
    // Each slot takes an hour off, so two slots leave 2 of the 4 hours.
    EXPECT_EQ(CandyRefill::untilReady(), Span::hours(2));
    // Without the stored end the wait has to be worked out again from the rest of the record. The
    // two skipped slots must still count.
    SPrefs::DeleteKey(CandyRefill::CandyRefillEnd);
    CandyRefill::Update();
    EXPECT_EQ(CandyRefill::untilReady(), Span::hours(2));
    game.clock.utc = game.clock.utc - Span::hours(6);  // on the same day
    CandyRefill::Update();
    // Moving the clock back by 6 hours would turn 2 hours of waiting into 8. The wait is limited
    // to the 4 hours of a full refill.
    EXPECT_LE(CandyRefill::untilReady(), Span::hours(4));
    pass(Span::hours(6));
    // Four slots cover the longest possible wait, so the refill is ready whatever was left.
    CandyRefill::skipSlots(2);
    CandyRefill::skipSlots(2);
    EXPECT_TRUE(CandyRefill::isReady());

    // Emptying and collecting starts a new full wait, which the diamonds below have to pay for.
    MyDB::SaveRewardData(RewardType::CandyBooster, -candies());
    CandyRefill::Collect(anywhere());
    // Adding the difference sets the balance to exactly 59, one less than the price. With one more
    // the purchase passes.
    MyDB::SaveRewardData(RewardType::Diamond, 59 - diamonds());
    EXPECT_FALSE(CandyRefill::finishNow(anywhere()));
    MyDB::SaveRewardData(RewardType::Diamond, 1);
    EXPECT_TRUE(CandyRefill::finishNow(anywhere()));
    EXPECT_TRUE(CandyRefill::finishNow(anywhere()));  // nothing is left to pay for
    EXPECT_EQ(diamonds(), 0);
}

TEST_F(OffersTest, TheCandyStoresPriceAndSizeAreKept) {
    // The stored position stands for a capacity of 15, and the first update must not reset it to
    // that of a new player.
    SPrefs::SetInt("LastAchivedPos", 3);  // restored from the cloud before the first visit
    CandyRefill::Update();
    EXPECT_EQ(CandyRefill::Capacity(), 15);
    // The balance is set to exactly 100, which is the price of two raises together. They take the
    // capacity from 15 to 25, and the third fails without a diamond left.
    MyDB::SaveRewardData(RewardType::Diamond, 100 - diamonds());
    EXPECT_TRUE(CandyRefill::raiseCapacity(anywhere()));
    EXPECT_TRUE(CandyRefill::raiseCapacity(anywhere()));
    EXPECT_FALSE(CandyRefill::raiseCapacity(anywhere()));
    EXPECT_EQ(diamonds(), 0);
    EXPECT_EQ(CandyRefill::Capacity(), 25);
    // The stored price is kept along with the size, so that the next raise doesn't start again
    // from the first price.
    EXPECT_EQ(SPrefs::GetInt("LastUpgradeCost"), 125);
}

// ---- the starter packs

TEST_F(OffersTest, StarterPacksRotateEvery15MinutesAndSkipTheLastBought) {
    auto& packs = state<StarterPackScript>();
    std::vector<StarterPackOptions> shown;
    // Lets the script choose, and both notes and returns the pack that is then on offer. The list
    // keeps the order of the rotation for the checks below.
    const auto next = [&] {
        packs.ChooseStarterPackOffer();
        return shown.emplace_back(packs.GetStarterPackOfferPackData()->id);
    };
    for (int i = 0; i < 6; i++) {
        const auto id = next();
        // After 14 minutes another choice must keep the same pack. The last minute makes the
        // change due for the next round.
        pass(Span::minutes(14));
        packs.ChooseStarterPackOffer();
        EXPECT_EQ(packs.GetStarterPackOfferPackData()->id, id);
        pass(Span::minutes(1));
    }
    // Six turns showed six different packs, so the rotation leaves none of them out.
    EXPECT_EQ(std::set(shown.begin(), shown.end()).size(), 6U);

    // The seventh turn begins the rotation again.
    EXPECT_EQ(next(), shown.front());
    deliver("starter_pack");  // the next one, bought while another is on offer
    EXPECT_EQ(packs.GetStarterPackOfferPackData()->id, shown.front());
    pass(Span::minutes(15));
    // The pack that was due here has just been bought, so the rotation goes on to the one after
    // it.
    EXPECT_EQ(next(), StarterPackOptions::Premium_StarterPack_Combo);
    deliver("premium_starter_pack_combo");
    EXPECT_TRUE(packs.IsCurrentOfferPurchased());
    // No time has passed since the last choice: a bought pack makes way without its 15 minutes.
    EXPECT_EQ(next(), StarterPackOptions::Premium_StarterPack);  // at once

    // The stored index lies far beyond the list. Reading it gives no pack instead of failing, and
    // the next choice starts from the first one.
    SPrefs::SetString("StarterPackPersistantDataSave", R"({"selectedPackIndex":99,"starterPackStartTime":1})");
    EXPECT_EQ(packs.GetStarterPackOfferPackData(), nullptr);
    EXPECT_EQ(next(), shown.front());
}

TEST_F(OffersTest, AStarterPackThatCannotOpenLetsTheArrivalQueueGoOn) {
    // Keeps the game's own arrival queue out of the way, so that only the calls below open the
    // offer.
    applySettings({"ui.arrivalPopups=false"});
    state<Scenes>().open("LevelScene");
    steps(1);
    auto& offer = getPopup<CommonOfferPackPanelController>();
    int calls = 0;
    // Takes the place of the arrival queue: it asks the offer to open and counts how often it is
    // told to go on.
    const auto arrive = [&] {
        offer.InitialPanelOpenCall([&calls] { calls++; });
        steps(2);
    };
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 11);  // too early
    arrive();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 15);
    // Another open popup also keeps the offer from opening.
    auto& other = openPopup<VIPOfferNewPopupController>();
    arrive();
    // Both refusals have called back, one for the level and one for the other popup. Without these
    // calls the queue would wait for an offer that never comes.
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(offer.isOpen());
    other.ClosePanel();
    steps(2);
    arrive();
    EXPECT_TRUE(offer.isOpen());
    // The count stays at 2 while the offer is open. The third call comes with its closing.
    EXPECT_EQ(calls, 2);
    offer.ClosePanel();
    steps(2);
    EXPECT_EQ(calls, 3);
}

// ---- the endless treasure

TEST_F(OffersTest, ATreasureCardIsGrantedOnItsOwnBoard) {
    auto& boards = state<TreasureBoards>();
    // The note that goes with a purchase: the board, the card and its rewards. Different boards
    // may sell the same product, so the product alone doesn't tell which card was bought.
    const auto order = [&](SidePanels board, int index) {
        return Data::Map{
            {"board", nameOf(board)}, {"index", index}, {"rewards", toData(boards.card(board, index).giveRewards)}};
    };
    // Both boards stand at the same position, so a grant on the wrong one would show.
    TreasureBoards::SaveCurrenyOfferCount(SidePanels::Gem, 5);
    TreasureBoards::SaveCurrenyOfferCount(SidePanels::MainPanel, 5);
    const int before = diamonds();
    deliver("treasure_small_1", order(SidePanels::Gem, 5));
    EXPECT_EQ(diamonds(), before + 150);
    EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::Gem), 6);
    EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::MainPanel), 5);
    deliver("treasure_small_1", order(SidePanels::Gem, 5));  // another purchase, when the board has moved on
    // The second purchase is paid for as well, so it gives its 150 diamonds again, but it must not
    // skip card 6, which the player hasn't claimed.
    EXPECT_EQ(diamonds(), before + 300);
    EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::Gem), 6);
    deliver("treasure_small_1");  // its note was lost
    // Without the note the card isn't known, yet the buyer must still get something.
    EXPECT_GT(diamonds(), before + 300);
}

TEST_F(OffersTest, EachTreasureBoardPaysAWholeLap) {
    auto& boards = state<TreasureBoards>();
    for (const SidePanels board : {SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem}) {
        int sincePaid = 0;
        for (int index = 0; index < boards.length(board); index++) {
            const TreasureCard card = boards.card(board, index);
            const bool isPaid = card.offerType == SaleOfferCardType::InAppPurchase;
            // Counts the cards since the last paid one, with the assignment inside the check. At
            // most five in a row may come without a price.
            EXPECT_LT(sincePaid = isPaid ? 0 : sincePaid + 1, 6);
            EXPECT_EQ(isPaid, card.bundleName != SaleOfferInAppBundleName::NoBundle);
            // Claiming the card after the current one must do nothing. If it moved the board, the
            // position checked at the end of the round would be wrong.
            boards.claimFree(board, index + 1);  // not its turn
            boards.claimFree(board, index);
            // A free card has already moved the board on. The others are moved by hand, and the
            // remainder brings the position from the last card back to 0.
            if (card.offerType != SaleOfferCardType::free)
                TreasureBoards::SaveCurrenyOfferCount(board, (index + 1) % 24);
            EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(board), (index + 1) % boards.length(board));
        }
    }
}

TEST_F(OffersTest, TreasureRoundsFollowEachOther) {
    using Cycle = StaticEndlessTreasureEventTimer;
    const auto& treasure = *state<StartChecks>().find<EndlessTreasureEventStartCheck>();
    EXPECT_FALSE(treasure.CheckEventStatus());  // its level is higher
    // Asking about the event below its level must not start a round, which would leave a stored
    // status.
    EXPECT_FALSE(SPrefs::HasKey("VaruEndlessTreasureEventStatus"));

    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 45);
    ASSERT_TRUE(treasure.CheckEventStatus());
    Cycle::EventOpenOnce();
    // A position other than 0 serves as a mark: it has to last as long as the round and disappear
    // with it.
    TreasureBoards::SaveCurrenyOfferCount(SidePanels::Booster, 7);
    // Stops one day before the end of the round.
    pass(Cycle::timeLeft() - Span::days(1));
    EXPECT_TRUE(treasure.CheckEventStatus());
    EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::Booster), 7);
    EXPECT_FALSE(Cycle::IsEventFreshUnlocked());
    // The player's document doesn't bring the end date to another device, which may still have that of an earlier
    // round.
    for (const char* endDate : {"", "12/01/2026 10:00:00"}) {
        // The missing and the wrong end date must both be replaced without a new round, which
        // would take the player's progress away.
        SPrefs::SetString("EndlessTreasureEndDate", endDate);
        EXPECT_TRUE(treasure.CheckEventStatus());
        EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::Booster), 7);
    }
    // This last day brings the end of the round. The next one starts at once, with the boards at
    // their first card and the event unlocked afresh.
    pass(Span::days(1));
    EXPECT_TRUE(treasure.CheckEventStatus());
    EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels::Booster), 0);
    EXPECT_TRUE(Cycle::IsEventFreshUnlocked());
}

using TreasureScreenTest = Ads;

/// Claims every card through the screen, faster than its animations.
TEST_F(TreasureScreenTest, ShowsEachClaimOfAWholeLap) {
    // The store has to accept each purchase by itself, as nobody answers it during the lap.
    StoreAnswerName.set("Buy");
    start();
    provide<RewardShow>(std::make_unique<RewardShow>());  // rewards are taken at once
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 45);
    state<Scenes>().open("LevelScene");
    steps(4);
    auto& screen = openPopup<EndlessTreasureController>();
    steps(1);
    // The number picks both the screen's panel and the board behind it, so the two have to be in
    // the same order.
    for (int board = 0; board < 3; board++) {
        screen.SetCurrentPanel(board);
        TreasurePanelController& cards = *screen.boards[size_t(board)].controller;
        for (int claimed = 0; claimed < 24; claimed++) {
            EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels(board)), claimed);
            // The row has to be full again before each claim: the claimed card is gone and a new
            // one has joined at the end.
            EXPECT_EQ(cards.holder->childCount(), TreasurePanelController::CardsShown);
            cards.Claim();
            // Waits for the animation, 10 seconds at most. The first two steps are taken in any
            // case, because the animation may not have started right after the claim.
            for (int waited = 0; waited < 100 && (waited < 2 || cards.IsAnimationPlaying()); waited++) steps(.1);
            // The position hasn't moved, so an ad is still running and needs more time before the
            // card is granted.
            if (TreasureBoards::GetCurrentOfferCount(SidePanels(board)) == claimed) steps(10);  // an ad
            steps(2);
        }
        // After 24 claims the board is back at its start, and the screen has to show the first
        // card again.
        EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(SidePanels(board)), 0);
        EXPECT_NE(cards.holder->find("CardOffer_0"), nullptr);
    }
}
