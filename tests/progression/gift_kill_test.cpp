// Kills the process while the player takes gifts, opens mystery boxes and buys boosters. For a long run:
// KILLS=200 ./test KilledGifts
#include <unistd.h>

#include <filesystem>
#include <random>

#include "core/platform.h"
#include "core/session/always_alive_script.h"
#include "core/session/player_state.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "leveldata/start.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/mystery_box/mystery_box_handler.h"
#include "progression/mystery_box/mystery_box_static_data.h"
#include "rewards/arrival_gifts/update_checker.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"
#include "rewards/arrival_gifts/welcome_back_panel.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

// FullBoxes is a counter of the test's own, kept in the game's save so that it survives a kill
// together with the keys it accounts for.
constexpr const char *FullBoxes = "test_boxes", *MysteryBoxKeys = "MysteryBoxKeyCount", *Version = "lastUpdateVersion";
constexpr int Price = 20, MostReturns = 30;

int returns() { return SPrefs::GetInt(WelcomeBackKeys::lastWelcomeBackRewardDay); }
// update() raises the version by one each time, starting from "0", so the stored version is also
// the number of update gifts taken.
int updates() { return std::stoi(SPrefs::GetString(Version)); }

// A started game on the save in the given folder. Both the process that gets killed and the checks
// afterwards build one, so a second start must find what the first one saved. The game is declared
// before the layer because the layer is an object in its scene.
struct Player {
    explicit Player(const std::filesystem::path& folder) : game(optionsIn(folder)) {
        startCore();
        startLevelData();
        MyDB::installWhenFresh();
        world().scene().add("Player").add<AlwaysAliveScript>();
        layer = &create("ui/popup_layer", world().scene());
        // Must precede the check below: a version that doesn't begin at 0 would make updates()
        // count gifts that nobody took.
        platform().appVersion = "0";
        state<UpdateCheckFirst>().CheckIfNeedToInstantiatePanelForClaim();  // a new player has the first version
        // Nothing else gives candy boosters, so their number is that of the opened boxes.
        state<ABTestingEventsManager>().supply(
            "MysteryBox", Data::fromJson(R"([{"Rank":1,"RewardType":"CandyBooster","RewardAmount":1},
                                             {"Rank":2,"RewardType":"Coin","RewardAmount":9}])"));
        game.step(1. / 60);
    }
    static GameOptions optionsIn(const std::filesystem::path& folder) {
        GameOptions options;
        options.data = folder;
        return options;
    }

    /// Each claim is tapped twice.
    void takeGift(const char* popup) {
        Object& made = create(popup, *layer);
        auto& gift = made.need<ArrivalGiftPopup>();
        gift.InitialPanelOpenCall([] {});
        // The ledger counts one payment for a gift, so the second tap must pay nothing.
        gift.ClaimReward();
        gift.ClaimReward();
        destroy(made);
    }
    void comeBack() {
        auto& timer = playerState<WelcomeBackTimer>();
        // Lets the timer offer the panel again within the same session; otherwise a run could take
        // one return gift at most.
        timer.IsOpenOnce = false;
        if (!timer.CheckWelcomePanelAppearance()) {
            // When no gift is due, this turn just moves the clock 7 * 30 = 210 days ahead and
            // leaves the claim to a later call.
            game.clock.utc = game.clock.utc + Span::days(7 * MostReturns);
            return;
        }
        takeGift("rewards/arrival_gifts/welcome_back");
    }
    void update() {
        platform().appVersion = std::to_string(updates() + 1);
        if (state<UpdateCheckFirst>().CheckIfNeedToInstantiatePanelForClaim()) takeGift("rewards/arrival_gifts/update");
    }
    void openMysteryBox() {
        if (!MysteryBoxStaticData::isFull()) {
            // Filling and opening take separate turns. The keys and the counter are set in the
            // same frame, and the ledger holds only if a kill keeps both or neither.
            SPrefs::SetInt(MysteryBoxKeys, MysteryBoxStaticData::totalKeyStorageValue);
            SPrefs::SetInt(FullBoxes, SPrefs::GetInt(FullBoxes) + 1);
            return;
        }
        Object& made = create("progression/mystery_box/popup", *layer);
        made.need<MysteryBoxHandler>().Claim();
        made.need<MysteryBoxHandler>().Claim();
        destroy(made);
    }
    void buyBooster(int type) {
        Object& made = create("progression/booster_shop/panel", *layer);
        auto& shop = made.need<BoosterPanelHandler>();
        // One price for all nine types lets the ledger work out the diamonds spent from the number
        // of boosters alone.
        shop.setPrices(std::vector(9, Price));
        shop.BuyBooster(type);
        destroy(made);
    }
    void act(int frame) {
        // Enough gifts were taken, so the process ends by itself. The test sees that it wasn't
        // killed and starts a new player.
        if (returns() >= MostReturns) _exit(0);
        if (frame % 4 == 0) comeBack();
        if (frame % 4 == 1) update();
        if (frame % 4 == 2) openMysteryBox();
        // The type moves on by one every fourth frame: frame 3 buys type 0, frame 7 type 1, and
        // frame 39 type 0 again.
        if (frame % 4 == 3) buyBooster(frame / 4 % 9);
    }

    Game game;
    Ref<Object> layer;
};

// A snapshot: the initializers read the store of the running game at the moment of construction,
// so a Player must exist by then.
struct Balances {
    int coins = MyDB::GetRewardData(RewardType::Coin), diamonds = MyDB::GetRewardData(RewardType::Diamond);
    int candies = MyDB::GetRewardData(RewardType::CandyBooster), boosters = 0;

    Balances() {
        for (int type = 0; type < 9; type++)
            boosters += MyDB::GetRewardData(BoosterPanelHandler::rewardOf(BoosterPanelHandler::BoosterType(type)));
    }
};

/// Returns how much the player has done. Every balance must come from what the save says was taken.
int checkLedger(const Balances& initial) {
    const Balances now;
    // The first two returns have gifts of their own and later ones pay a fixed weekly gift. With 5
    // returns, firsts is 2 and weeks is 3, which makes 350 + 3 * 500 = 1850 coins.
    const int firsts = std::min(returns(), 2), weeks = returns() - firsts;
    // A box that is full but not yet opened has been counted without having paid, so it is taken
    // off again.
    const int boxes = SPrefs::GetInt(FullBoxes) - MysteryBoxStaticData::isFull();
    // Each of the first two return gifts and each update gift holds one booster; what remains must
    // have been bought.
    const int bought = now.boosters - initial.boosters - firsts - updates();
    const int coins[] = {0, 100, 350}, diamonds[] = {0, 2, 7};
    EXPECT_EQ(now.candies - initial.candies, boxes);
    EXPECT_EQ(now.coins - initial.coins, coins[firsts] + 500 * weeks + 300 * updates() + 9 * boxes);
    // A remainder would mean that a purchase was saved in part. It would also spoil the division
    // in the next check.
    EXPECT_EQ(bought % BoosterPanelHandler::HowMuchUserGet, 0);
    EXPECT_EQ(now.diamonds - initial.diamonds,
              diamonds[firsts] + 10 * weeks + 5 * updates() - Price * bought / BoosterPanelHandler::HowMuchUserGet);
    // These counts only grow for one player, so a smaller sum after a kill means that something
    // saved was lost.
    return returns() + updates() + boxes + bought;
}

}  // namespace

TEST(KilledGifts, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("gifts-" + std::to_string(getpid()));
    std::mt19937 random(7);
    std::optional<Balances> initial;
    int done = 0, runsThatPlayed = 0;
    const int kills = killCount(30);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        if (!initial) {
            // This player is gone before the next process opens the same folder. The diamonds are
            // added ahead of the snapshot, so the ledger needn't know about them.
            const Player player(folder);
            SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 40);
            MyDB::SaveRewardData(RewardType::Diamond, 100000);
            initial.emplace();
            done = 0;
        }
        const bool wasKilled = killWhilePlaying(random, [&](const auto& beginFrame) {
            Player player(folder);
            // Starting at the run's number shifts the cycle of four actions, so even runs that are
            // killed early reach different ones.
            for (int frame = run; player.game.errors() == 0; frame++) {
                beginFrame();
                player.act(frame);
                player.game.step(1. / 60);
            }
        });
        const int before = done;
        {
            const Player player(folder);
            done = checkLedger(*initial);
        }
        EXPECT_GE(done, before) << "run " << run;
        // Counts the runs that left something new in the save. Without the check at the end, the
        // test would also pass if every kill came before the first action.
        runsThatPlayed += done > before;
        if (wasKilled) continue;
        std::filesystem::remove_all(folder);  // start a new player
        initial.reset();
    }
    EXPECT_GT(runsThatPlayed, kills / 2);
    std::filesystem::remove_all(folder);
}
