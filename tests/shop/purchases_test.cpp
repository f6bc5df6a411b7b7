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
    std::vector<StoreTransaction> kept;

    Answer<OrderResult> buy(const std::string& product) override {
        if (next == OrderResult::Bought) sell(product);
        return Answer(next);
    }
    void sell(const std::string& product) {
        kept.push_back({std::to_string(++sold), product, quantity});
        delivered.raise(kept.back());
    }
    std::vector<StoreTransaction> unfinished() const override { return kept; }
    void finish(const std::string& id) override {
        std::erase_if(kept, [&](const StoreTransaction& bought) { return bought.id == id; });
    }
};

struct PurchasesTest : GameTest {
    PurchasesTest() {
        MyDB::installWhenFresh();
        provide<Store>(std::make_unique<FakeStore>());
        purchases.add("gems", {.grant = [this](const Purchase& purchase) {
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

    store().delivered.raise({"1", "gems", 3});  // again
    steps(.1);
    EXPECT_EQ(gained(), 300);
    store().delivered.raise({"late", "gems", 1});  // an order of another run, without its note
    steps(.1);
    EXPECT_EQ(gained(), 400);
    EXPECT_TRUE(lastOrder.isNull());
    EXPECT_EQ(reports, 2);
}

TEST_F(PurchasesTest, LeavesUnfinishedWhatItCannotGrant) {
    expectedErrors = 2;
    store().sell("gems");  // in an earlier run
    store().sell("a product of another version");
    fails = true;
    purchases.start();
    steps(.1);
    EXPECT_EQ(gained(), 0);  // the failed grant was undone
    EXPECT_EQ(store().kept.size(), 2u);

    fails = false;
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
    EXPECT_EQ(buy("once"), OrderResult::Failed);
    store().next = OrderResult::Failed;
    EXPECT_EQ(buy("gems"), OrderResult::Failed);
    store().next = OrderResult::Pending;
    EXPECT_EQ(buy("gems"), OrderResult::Pending);
    store().next = OrderResult::Cancelled;
    EXPECT_EQ(buy("gems"), OrderResult::Cancelled);  // silent
    EXPECT_EQ(refusals, (std::vector{AlreadyOwned, Failed, Pending}));

    state<InternetConnection>().setOnline(false);
    store().next = OrderResult::Bought;
    EXPECT_EQ(buy("gems"), OrderResult::Failed);
    EXPECT_EQ(refusals.size(), 3u);  // the "no internet" popup has told the player
    EXPECT_EQ(gained(), 0);
}
