// Kills the process while the player claims and buys. For a long run: KILLS=200 ./test KilledOffers
#include <array>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>

#include "app/app.h"
#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "shop/starter_packs/starter_pack_script.h"
#include "shop/treasure/treasure_boards.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

constexpr std::array Boards{SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem};

/// How many cards of a board were claimed, stored in the same frame.
std::string cardsOf(SidePanels board) { return "test_cards_" + nameOf(board); }
// This number runs on over all laps, while the board's own position starts again at 0 after its
// last card. checkLedger() compares the two.
void countCard(SidePanels board) { SPrefs::SetInt(cardsOf(board), SPrefs::GetInt(cardsOf(board)) + 1); }

// A file that doesn't exist yet gives no lines, as on the first start.
std::vector<std::string> linesOf(const std::filesystem::path& file) {
    std::vector<std::string> lines;
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

/// A store that never forgets what it has sold.
struct RecordingStore : Store {
    // Each line in the first file is a sold product, and its line number, counted from 0, is the
    // order's id. The second file lists the ids that the game has finished.
    std::filesystem::path sold, finished;

    explicit RecordingStore(const std::filesystem::path& folder)
        : sold(folder / "sold.txt"), finished(folder / "finished.txt") {}

    Answer<OrderResult> buy(const std::string& product) override {
        // The number of lines before the sale is the index of the new line: the first order is
        // "0". unfinished() relies on this.
        const std::string id = std::to_string(linesOf(sold).size());
        // The temporary stream is closed at the end of this statement, so the sale is on file
        // before the game hears of it. A kill in between leaves an order that unfinished() still
        // reports.
        std::ofstream(sold, std::ios::app) << product + "\n";
        delivered.raise({id, product, 1});
        return Answer(OrderResult::Bought);
    }
    // With three sales and "0" and "2" finished, this returns only order "1". An id that was
    // finished twice does no harm.
    std::vector<StoreTransaction> unfinished() const override {
        const auto done = linesOf(finished), all = linesOf(sold);
        std::vector<StoreTransaction> open;
        for (size_t i = 0; i < all.size(); i++)
            if (!std::ranges::count(done, std::to_string(i))) open.push_back({std::to_string(i), all[i], 1});
        return open;
    }
    void finish(const std::string& id) override { std::ofstream(finished, std::ios::app) << id + "\n"; }
};

struct Shopper {
    // The game has to be built before the boards, because start() works on the state that it sets
    // up.
    Game game;
    TreasureBoards& boards;

    explicit Shopper(const std::filesystem::path& folder) : game(optionsIn(folder)), boards(start(folder)) {}

    static GameOptions optionsIn(const std::filesystem::path& folder) {
        GameOptions options = gameOptions();
        options.data = folder;
        return options;
    }
    static TreasureBoards& start(const std::filesystem::path& folder) {
        startCore();
        MyDB::installWhenFresh();
        world().kept().add("PlayState").add<AlwaysAliveScript>();
        provide<Store>(std::make_unique<RecordingStore>(folder));
        // The products and the counting listener have to be there before the purchases start. An
        // order that a kill has left open may be granted from then on, and its card must be
        // counted like any other.
        state<TreasureBoards>().registerProducts();
        startStarterPacks();
        state<TreasureBoards>().claimed.listen([](const TreasureClaim& claim) { countCard(claim.board); });
        state<Purchases>().start();
        return state<TreasureBoards>();
    }

    // The pack is bought in frames 3, 10, 17 and so on, and each board moves on in every frame.
    // Kills therefore fall among purchases and claims of all kinds.
    void act(int frame) {
        if (frame % 7 == 3) state<Purchases>().buy("starter_pack");
        for (const SidePanels board : Boards) claimNext(board);
    }
    void claimNext(SidePanels board) {
        const int next = TreasureBoards::GetCurrentOfferCount(board);
        switch (boards.card(board, next).offerType) {
            case SaleOfferCardType::free:
                return boards.claimFree(board, next);
            case SaleOfferCardType::InAppPurchase:
                return boards.buy(board, next);
            case SaleOfferCardType::watchAd:  // there are no ads, so the player moves on without the reward
                // No claim is made here, so the listener doesn't hear of this card and it has to
                // be counted by hand.
                TreasureBoards::SaveCurrenyOfferCount(board, next + 1);
                countCard(board);
        }
    }
};

// The types that the ledger compares. If a card paid a type that isn't listed here, checkLedger()
// would add an entry to its own map that this one lacks, and the comparison would fail.
std::map<RewardType, int> balances() {
    std::map<RewardType, int> all;
    for (const RewardType type :
         {RewardType::Coin, RewardType::Diamond, RewardType::NoBurn, RewardType::InstaServe, RewardType::InstaCook,
          RewardType::MagicBooster, RewardType::TwoXCoin, RewardType::AutoServeBooster, RewardType::ExtraChanceTime,
          RewardType::ExtraChanceCustomer, RewardType::ExtraChanceThreeConstraint})
        all[type] = MyDB::GetRewardData(type);
    return all;
}

/// Every balance must come from a card that was claimed or from a pack that the store has sold.
void checkLedger(Shopper& player, std::map<RewardType, int> expected, const std::filesystem::path& folder) {
    const auto add = [&](const std::vector<RewardDataType>& rewards) {
        for (const RewardDataType& reward : rewards) expected[reward.rewardType] += reward.Amount;
    };
    const auto sold = linesOf(folder / "sold.txt");
    int paidCards = 0;
    for (const SidePanels board : Boards) {
        const int cards = SPrefs::GetInt(cardsOf(board));
        // The counter and the position have to agree after any kill. On a board of 24 cards, 26
        // claimed cards mean position 2.
        EXPECT_EQ(TreasureBoards::GetCurrentOfferCount(board), cards % player.boards.length(board));
        for (int card = 0; card < cards; card++) {
            // The running number goes past the length of the board, so cards of later laps are
            // looked up as well.
            const TreasureCard claimed = player.boards.card(board, card);
            paidCards += claimed.offerType == SaleOfferCardType::InAppPurchase;
            if (claimed.offerType != SaleOfferCardType::watchAd) add(claimed.giveRewards);
        }
    }
    const auto packs = std::ranges::count(sold, "starter_pack");
    for (int pack = 0; pack < packs; pack++) add(state<StarterPackScript>().allAvalibleOffers()[1].giveRewards);
    EXPECT_EQ(balances(), expected);
    // Each sale is either a pack or a paid card. With 10 sales, 4 of them packs, exactly 6 paid
    // cards must have been claimed: fewer means a lost purchase, more a card that was given twice.
    EXPECT_EQ(paidCards, int(sold.size()) - packs);
}

}  // namespace

TEST(KilledOffers, EachPurchaseAndClaimIsPaidOnce) {
    // The process id keeps runs at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("offers-" + std::to_string(getpid()));
    std::map<RewardType, int> initial;
    {
        // The first shopper only shows what a new player owns. The block ends it before another
        // one uses the folder.
        const Shopper player(folder);
        initial = balances();
    }
    std::mt19937 random(3);
    for (int run = 0; run < killCount(30) && !testing::Test::HasFailure(); run++) {
        // The played part goes on until it is killed or the game reports an error. Only the files
        // in the folder carry over to the check below.
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Shopper player(folder);
            for (int frame = 0; player.game.errors() == 0; frame++) {
                beginFrame();
                player.act(frame);
                player.game.step(1. / 60);
            }
        });
        // A new start on the same folder, as after a crash. The step gives the game a frame to
        // settle what was left open.
        Shopper player(folder);
        player.game.step(1. / 60);
        checkLedger(player, initial, folder);
        // Only the last run has to show that each board went through more than a whole lap, so
        // that the return to its first card was tested too.
        if (run + 1 < killCount(30)) continue;
        for (const SidePanels board : Boards) EXPECT_GT(SPrefs::GetInt(cardsOf(board)), player.boards.length(board));
    }
    // Makes sure that the store was really used: with 30 runs there must be more than 6 sales.
    EXPECT_GT(linesOf(folder / "sold.txt").size(), size_t(killCount(30) / 5));
    std::filesystem::remove_all(folder);
}
