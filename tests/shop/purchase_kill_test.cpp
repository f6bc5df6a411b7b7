// Kills the process while two players buy on one device. For a long run: KILLS=200 ./test KilledPurchases
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <set>

#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "shop/store/local_store.h"
#include "support/kill_count.h"
#include "support/killed_process.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

using Balances = std::map<RewardType, int>;

// Reads the amounts that the test compares. What a product changes besides these types goes
// unnoticed here.
Balances balances() {
    Balances all;
    for (const RewardType type :
         {RewardType::Coin, RewardType::Diamond, RewardType::MagicBooster, RewardType::InstaServe,
          RewardType::CandyBooster, RewardType::InstaCook, RewardType::NoBurn, RewardType::TwoXCoin,
          RewardType::ExtraChanceCustomer, RewardType::ExtraChanceTime, RewardType::ExtraChanceThreeConstraint,
          RewardType::AutoServeBooster})
        all[type] = MyDB::GetRewardData(type);
    return all;
}

// A type that sum lacks starts at 0, so an empty Balances works as the start of a total.
Balances operator+(Balances sum, const Balances& more) {
    for (const auto& [type, amount] : more) sum[type] += amount;
    return sum;
}

/// Writes a receipt for each purchase before it forgets the purchase.
struct StoreWithReceipts : LocalStore {
    // Lies in the game's data folder, so it outlives the killed process and collects the receipts
    // of all runs. It needs a running game when the store is made.
    std::filesystem::path file = game().options.data / "receipts";

    // The order matters. A kill between the two steps leaves the purchase unfinished, so the next
    // run finishes it again and writes a second receipt with the same id, which paidFor() ignores.
    // The other way round, a purchase could be gone without a receipt, and its grant would look
    // like one too many.
    void finish(const std::string& transaction) override {
        for (const StoreTransaction& paid : unfinished())
            if (paid.id == transaction)
                appendToFile(file, paid.id + " " + paid.product + " " + std::to_string(paid.quantity) + "\n");
        LocalStore::finish(transaction);
    }
};

std::vector<std::string> products() {
    std::vector<std::string> all;
    for (const auto& [product, grant] : state<Purchases>().all()) all.push_back(product);
    return all;
}

/// Gives every slice of the bought spin wheels the same prize, so that a spin has known contents.
void supplySureWheels() {
    // Whichever slice is drawn gives 7 diamonds, so the contents measured once hold for every
    // later spin.
    for (const char* wheel : {"Spinner_Purchase", "Spinner_Diamond", "Spinner_Booster"}) {
        const char* slice = R"({"Probability":50,"RewardType":"Diamond","RewardAmount":7})";
        state<ABTestingEventsManager>().supply(wheel, Data::fromJson(std::string("[") + slice + "," + slice + "]"));
    }
}

struct Shopper {
    explicit Shopper(const std::filesystem::path& folder) : game(wholeGameOptions(folder)) {
        startGame();
        provide<Store>(std::make_unique<StoreWithReceipts>());
        while (!AlwaysAliveScript::instance) game.step(1. / 60);
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 20);  // season passes are for sale
        // Must come before start(), which can already grant what an earlier run has left in the
        // store.
        supplySureWheels();
        state<Purchases>().start();
        game.step(1. / 60);
    }
    // Switching the account alone isn't enough here: grantWaiting() then hands over what was held
    // back for it.
    static void playAs(const std::string& account) {
        state<Purchases>().playAs(account, true);
        state<Purchases>().grantWaiting();
    }
    static void approvePending() { static_cast<LocalStore&>(service<Store>()).approvePending(); }
    // Each purchase picks one of two accounts, and one time in four confirms the pending payments
    // first, perhaps those of the other account. One answer in three is Pending, and the quantity
    // is 1 to 3.
    void buy(std::mt19937& random) {
        const auto draw = [&](int count) { return std::uniform_int_distribution(1, count)(random); };
        playAs(std::to_string(draw(2)));
        if (draw(4) == 1) approvePending();
        StoreAnswerName.set(draw(3) == 1 ? "Pending" : "Buy");
        const std::vector<std::string> all = products();
        StoreQuantity.set(std::uniform_int_distribution(1, 3)(random));
        state<Purchases>().buy(all.at(std::uniform_int_distribution<size_t>(0, all.size() - 1)(random)));
    }

    Game game;
};

/// What one purchase of each product changes.
std::map<std::string, Balances> contentsOfProducts() {
    const TempFolder folder;
    const Shopper player(folder.path);
    std::map<std::string, Balances> contents;
    for (const std::string& product : products()) {
        // Read again for each product, because the grants pile up in one save.
        const Balances before = balances();
        state<Purchases>().all().at(product).grant(
            {.transaction = "probe", .product = product, .quantity = 1, .order = {}});
        for (const auto& [type, amount] : balances()) contents[product][type] = amount - before.at(type);
    }
    return contents;
}

// Adds up the receipts of all runs, counting each transaction id once: the same receipt of
// quantity 3 written twice adds the contents 3 times, not 6. Without a file the total is empty.
// Ids and product names must not contain spaces.
Balances paidFor(const std::filesystem::path& folder, std::map<std::string, Balances>& contents, size_t& purchases) {
    std::ifstream receipts(folder / "receipts");
    std::set<std::string> seen;
    Balances total;
    std::string id, product;
    for (int quantity = 0; receipts >> id >> product >> quantity;)
        if (seen.insert(id).second)
            for (int i = 0; i < quantity; i++) total = total + contents.at(product);
    purchases = seen.size();
    return total;
}

}  // namespace

TEST(KilledPurchases, EachIsGrantedOnce) {
    std::map<std::string, Balances> contents = contentsOfProducts();
    const TempFolder folder;
    Balances initial;
    {
        const Shopper player(folder.path);
        initial = balances();
    }
    std::mt19937 random(3);
    size_t purchases = 0, runsThatBought = 0;
    const int kills = killCount(12);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        // Plays until it is killed or an error is counted. While a purchase is under way it only
        // steps, so purchases don't overlap.
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Shopper player(folder.path);
            while (player.game.errors() == 0) {
                beginFrame();
                if (!state<Purchases>().isBuying()) player.buy(random);
                player.game.step(1. / 60);
            }
        });
        const size_t before = purchases;
        Shopper player(folder.path);  // grants what the killed process has left over
        Shopper::approvePending();
        // Each account has to play once, since a purchase held back for one isn't granted to the
        // other.
        for (const char* account : {"1", "2"}) Shopper::playAs(account);
        player.game.step(1. / 60);
        EXPECT_TRUE(service<Store>().unfinished().empty());
        // Compared with the very first balances, as the receipts also cover all runs. A higher
        // amount means something was granted twice, a lower one that a paid purchase was lost.
        EXPECT_EQ(balances(), initial + paidFor(folder.path, contents, purchases)) << "run " << run;
        runsThatBought += purchases > before;
    }
    // Guards against kills that come too early to test anything: of 12 runs, at least 7 must add a
    // new receipt.
    EXPECT_GT(runsThatBought, size_t(kills) / 2);
}
