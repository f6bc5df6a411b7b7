/*
 * Checks that Purchases grants each paid transaction once, to the right player, and tells the
 * store only afterwards that it is finished. The fake store answers as a test dictates and keeps a
 * sale until finish() is called, so gained() shows what the player got and kept shows what is
 * still owed. A payment can also be confirmed later, after playAs() has changed the player; then
 * the purchase is either granted or held back for its payer. Tests fetch held purchases with
 * grantWaiting() or by delivering them again, as a store does at the next start.
 */
#include "core/services/purchases.h"

#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

/// Keeps what it has sold until it is finished, like a real store.
struct FakeStore : Store {
    OrderResult next = OrderResult::Bought;
    int quantity = 1, sold = 0;
    // Set by the tests themselves: a Pending answer from buy() doesn't make isPending() true.
    std::string pending;
    std::vector<StoreTransaction> kept;

    // Delivers before it answers, so Purchases sees the transaction while the order is still open.
    Answer<OrderResult> buy(const std::string& product) override {
        if (next == OrderResult::Bought) sell(product);
        return Answer(next);
    }
    void sell(const std::string& product) {
        // Kept before it is delivered, so that a listener that finishes it at once finds it here.
        // The ids count up from "1".
        kept.push_back({std::to_string(++sold), product, quantity});
        delivered.raise(kept.back());
    }
    void confirm(const std::string& product) {  // a pending payment
        pending.clear();
        sell(product);
    }
    bool isPending(const std::string& product) const override { return pending == product; }
    std::vector<StoreTransaction> unfinished() const override { return kept; }
    void finish(const std::string& id) override {
        // An id that isn't kept changes nothing, which lets tests deliver transactions the store
        // never sold.
        std::erase_if(kept, [&](const StoreTransaction& bought) { return bought.id == id; });
    }
};

struct PurchasesTest : GameTest {
    // Leaves start() to each test, so that one can fill the store beforehand.
    PurchasesTest() {
        MyDB::installWhenFresh();
        provide<Store>(std::make_unique<FakeStore>());
        purchases.add("gems", {.grant = [this](const Purchase& purchase) {
                          // Saves before it may throw, so that a failed grant leaves something to
                          // undo. A quantity of 3 gives 300 diamonds.
                          MyDB::SaveRewardData(RewardType::Diamond, 100 * purchase.quantity);
                          if (fails) throw std::runtime_error("the grant fails");
                          lastOrder = purchase.order;
                          return std::vector<RewardDataType>{{RewardType::Diamond, 100}};
                      }});
        purchases.refused.listen([this](Purchases::Refusal refusal) { refusals.push_back(refusal); });
        purchases.granted.listen([this](const Purchase&, const auto&) { reports++; });
        before = MyDB::GetRewardData(RewardType::Diamond);
    }
    int gained() const { return MyDB::GetRewardData(RewardType::Diamond) - before; }
    FakeStore& store() { return static_cast<FakeStore&>(service<Store>()); }
    // Buys and waits for the outcome. The answer must have been given after one step; a routine
    // then fetches it with co_await and writes it to a local variable, so the routine has to end
    // before this method returns.
    OrderResult buy(const std::string& product, const Data& order = {}) {
        const Answer<OrderResult> answer = purchases.buy(product, order);
        steps(1);
        EXPECT_TRUE(answer.given());
        OrderResult result{};
        run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        steps(.1);
        return result;
    }

    Purchases& purchases = state<Purchases>();
    std::vector<Purchases::Refusal> refusals;
    int reports = 0, before = 0;
    bool fails = false;
    Data lastOrder;
};

}  // namespace

TEST_F(PurchasesTest, GrantsOncePerTransactionHoweverOftenTheStoreDelivers) {
    purchases.start();
    store().quantity = 3;
    EXPECT_EQ(buy("gems", "card 7"), OrderResult::Bought);
    EXPECT_EQ(gained(), 300);
    EXPECT_EQ(lastOrder, Data("card 7"));
    EXPECT_TRUE(store().kept.empty());  // it was finished

    // The same id as the purchase above, which the store has already finished. The id must
    // therefore be remembered beyond finish().
    store().delivered.raise({"1", "gems", 3});  // again
    steps(.1);
    EXPECT_EQ(gained(), 300);
    store().delivered.raise({"late", "gems", 1});  // an order of another run, without its note
    steps(.1);
    EXPECT_EQ(gained(), 400);
    EXPECT_TRUE(lastOrder.isNull());
    // Two reports for three deliveries, as the repeated one is not reported.
    EXPECT_EQ(reports, 2);
}

TEST_F(PurchasesTest, LeavesUnfinishedWhatItCannotGrant) {
    // One for the grant that throws and one for the product that nobody has added.
    expectedErrors = 2;
    store().sell("gems");  // in an earlier run
    store().sell("a product of another version");
    fails = true;
    purchases.start();
    steps(.1);
    EXPECT_EQ(gained(), 0);  // the failed grant was undone
    EXPECT_EQ(store().kept.size(), 2u);

    fails = false;
    // The same transaction as before. A failed attempt must not mark its id as granted, or the
    // player would never get what was paid for. The unknown product stays in the store.
    store().delivered.raise(store().kept.front());
    steps(.1);
    EXPECT_EQ(gained(), 100);
    EXPECT_EQ(store().kept.size(), 1u);
}

TEST_F(PurchasesTest, RefusesWithAReason) {
    using enum Purchases::Refusal;
    purchases.start();
    purchases.add("once", {.grant = [](const Purchase&) { return std::vector<RewardDataType>(); },
                           .isOwned = [] { return true; }});
    // The store would answer Bought here, so the refusal comes from isOwned alone.
    EXPECT_EQ(buy("once"), OrderResult::Failed);
    store().next = OrderResult::Failed;
    EXPECT_EQ(buy("gems"), OrderResult::Failed);
    store().next = OrderResult::Pending;
    EXPECT_EQ(buy("gems"), OrderResult::Pending);
    store().next = OrderResult::Cancelled;
    EXPECT_EQ(buy("gems"), OrderResult::Cancelled);  // silent
    EXPECT_EQ(refusals, (std::vector{AlreadyOwned, Failed, Pending}));

    state<InternetConnection>().setOnline(false);
    // The store would sell, so Failed and the unchanged diamonds show that being offline stops the
    // order before it.
    store().next = OrderResult::Bought;
    EXPECT_EQ(buy("gems"), OrderResult::Failed);
    EXPECT_EQ(refusals.size(), 3u);  // the "no internet" popup has told the player
    EXPECT_EQ(gained(), 0);
}

TEST_F(PurchasesTest, KeepsWhatAnAccountHasPaidForUntilItIsBack) {
    struct Player {
        std::string id;
        bool hasAccount;
    };
    // guest and guestsAccount share the id 1: one save, before and after it becomes an account.
    const Player guest{"1", false}, nextGuest{"4", false}, ann{"2", true}, mal{"3", true}, guestsAccount{"1", true};
    // What follows the @ tells which store an account belongs to. A purchase is held back only for
    // an account of the store in use: one paid by 7@server goes to guest 1, who plays without a
    // server, but not to a guest on the same server.
    const Player annElsewhere{"7@server", true}, guestElsewhere{"@server", false};
    struct Case {
        const char* what;
        std::vector<Player> players;  // the first one pays, and the last one is there when the store confirms it
        bool isGranted;
    };
    purchases.start();
    for (const Case& each : std::vector<Case>{
             {"an account's, while another one is signed in", {ann, mal}, false},
             {"an account's, while a guest plays", {ann, guest}, false},
             {"an account's, after others have played", {ann, guest, mal, ann}, true},
             {"an account's of another store", {ann, annElsewhere}, true},
             {"an account's of a server, after a change to another store", {annElsewhere, guest}, true},
             {"an account's of this server", {annElsewhere, guestElsewhere}, false},
             {"a guest's, who has signed in to another save", {guest, ann}, true},
             {"a guest's, whose save has become an account's", {guest, guestsAccount}, true},
             {"a guest's, whose account isn't signed in", {guest, guestsAccount, nextGuest, mal}, false},
             {"a guest's, after somebody has made an account of the save", {guest, guestsAccount, nextGuest}, true},
             {"a guest's who had no save id yet", {{"", false}, mal}, true},
         }) {
        SCOPED_TRACE(each.what);
        // Taken anew because the diamonds of earlier cases remain in the same save.
        before = MyDB::GetRewardData(RewardType::Diamond);
        purchases.playAs(each.players.front().id, each.players.front().hasAccount);
        store().next = OrderResult::Pending;
        EXPECT_EQ(buy("gems", each.what), OrderResult::Pending);
        for (const Player& player : each.players) purchases.playAs(player.id, player.hasAccount);
        store().confirm("gems");
        steps(.1);
        EXPECT_EQ(gained(), each.isGranted ? 100 : 0);
        // What is held back must stay unfinished in the store, or it could not be delivered again
        // later.
        EXPECT_EQ(store().kept.size(), each.isGranted ? 0u : 1u);

        // With the payer back, every case ends at 100: a held purchase is granted now, one already
        // granted isn't repeated, and the second grantWaiting() adds nothing. The note of the
        // order has survived the wait.
        purchases.playAs(each.players.front().id, each.players.front().hasAccount);
        purchases.grantWaiting();
        purchases.grantWaiting();
        steps(.1);
        EXPECT_EQ(gained(), 100);
        EXPECT_EQ(lastOrder, Data(each.what));
        EXPECT_TRUE(store().kept.empty());
    }
}

TEST_F(PurchasesTest, AWaitingPurchaseLeavesTheProductToOthers) {
    purchases.start();
    purchases.playAs("2", true);
    store().next = OrderResult::Pending;
    buy("gems", "Ann's");
    store().pending = "gems";
    purchases.playAs("3", true);
    // This attempt must not replace the note of the open order: the grant at the end of the test
    // still gets "Ann's".
    EXPECT_EQ(buy("gems", "Mal's"), OrderResult::Pending);  // the first payment isn't confirmed yet
    store().confirm("gems");
    store().next = OrderResult::Bought;
    EXPECT_EQ(buy("gems", "Mal's"), OrderResult::Bought);
    EXPECT_EQ(lastOrder, Data("Mal's"));
    EXPECT_EQ(gained(), 100);
    // Stops the test here if nothing is kept, because front() on an empty vector is undefined.
    ASSERT_EQ(store().kept.size(), 1u);

    refusals.clear();
    // Another account hears nothing about a purchase that isn't theirs, while the guest below is
    // told SignedOut, since a guest may be the payer.
    store().delivered.raise(store().kept.front());  // at the next start
    EXPECT_TRUE(refusals.empty());
    purchases.playAs("4", false);
    store().delivered.raise(store().kept.front());
    EXPECT_EQ(refusals, std::vector{Purchases::Refusal::SignedOut});
    EXPECT_EQ(gained(), 100);
    // After the release nobody is waited for any more, so the purchase goes to guest 4, who is
    // playing: 100 + 100 = 200.
    purchases.release("2");  // the account was deleted
    purchases.grantWaiting();
    steps(.1);
    EXPECT_EQ(gained(), 200);
    EXPECT_EQ(lastOrder, Data("Ann's"));
    EXPECT_TRUE(store().kept.empty());
}

TEST_F(PurchasesTest, AnothersPurchaseOutlivesTheDeletionOfTheSave) {
    // Releases only what this player has paid for, then wipes the save. The record that 2 has paid
    // must survive both steps.
    const auto deleteData = [&](const std::string& player) {
        purchases.release(player);
        MyDB::DeleteData();
    };
    purchases.start();
    purchases.playAs("2", true);
    store().next = OrderResult::Pending;
    buy("gems", "Ann's");
    purchases.playAs("3", false);
    deleteData("3");  // before the payment is confirmed
    store().confirm("gems");
    deleteData("3");  // and after
    purchases.grantWaiting();
    store().delivered.raise(store().kept.front());  // at the next start
    EXPECT_EQ(purchases.awaited(), std::vector<std::string>{"2"});
    // The wiped save is back at its first amount, so before still serves for comparison.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), before);

    purchases.playAs("2", true);
    purchases.grantWaiting();
    EXPECT_EQ(gained(), 100);
    EXPECT_EQ(lastOrder, Data("Ann's"));

    buy("gems", "Ann's second");
    deleteData("2");
    // When the payer's own save is deleted, both records go: who has paid, and the note kept under
    // the product's name.
    for (const char* key : {"PurchasePayers", "PurchaseOrder_gems"}) EXPECT_FALSE(SPrefs::HasKey(key)) << key;
}

TEST_F(PurchasesTest, GrantsAnOrderOfAnEarlierVersionToWhoeverPlays) {
    purchases.start();
    purchases.playAs("2", true);
    store().next = OrderResult::Pending;
    buy("gems", "card 7");
    // Leaves the note but not the payer. With no payer to wait for, the purchase goes to account
    // 3, and the note still reaches the grant.
    SPrefs::DeleteKey("PurchasePayers");  // which it didn't have
    purchases.playAs("3", true);
    store().confirm("gems");
    steps(.1);
    EXPECT_EQ(gained(), 100);
    EXPECT_EQ(lastOrder, Data("card 7"));
}

TEST_F(PurchasesTest, SellsNobodyAgainWhatWaitsForThem) {
    // Not owned by anybody, so the refusals below come from the waiting purchase and not from
    // isOwned.
    purchases.add("forever", {.grant = [](const Purchase&) { return std::vector<RewardDataType>{}; },
                              .isOwned = [] { return false; }});
    purchases.start();
    purchases.playAs("2", true);
    store().next = OrderResult::Pending;
    buy("forever", "Ann's");
    purchases.playAs("3", true);
    // Confirmed while 3 plays, so it is held back for 2.
    store().confirm("forever");
    store().next = OrderResult::Bought;

    purchases.playAs("4", false);  // may be Ann
    refusals.clear();
    EXPECT_EQ(buy("forever", "a guest's"), OrderResult::Failed);
    EXPECT_EQ(refusals, std::vector{Purchases::Refusal::SignedOut});
    purchases.playAs("2", true);
    // The store would answer Bought, so Pending comes from Purchases: what 2 has paid for is still
    // waiting, and the store's count of sales stays at 1. Account 3 isn't the payer and can buy.
    EXPECT_EQ(buy("forever", "Ann's second"), OrderResult::Pending);
    EXPECT_EQ(store().sold, 1);
    purchases.playAs("3", true);
    EXPECT_EQ(buy("forever", "Mal's"), OrderResult::Bought);
}
