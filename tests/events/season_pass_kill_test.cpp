// Kills the process while the player climbs a season pass. For a long run: KILLS=200 ./test KilledSeasonPass
#include <unistd.h>

#include <filesystem>
#include <map>
#include <random>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;
using enum SeasonPassState;

namespace {

constexpr const char* Wins = "test_wins";  // counted in the same frame as the star
// The ladder ends at 150 stars, so 175 leaves 25 over to raise what the chest pays.
constexpr int StarsForThePurchase = 40, StarsForTheChest = 175;

GameOptions inJanuary(GameOptions options) {
    options.date = Date::of(2027, 1, 5);
    return options;
}

// The level is stored before the controllers are initialised, because no season begins for a
// player below its start level, and then there would be no stars to lose.
SeasonPassController& startedPass() {
    startCore();
    state<GameCalendar>().load("calendar");
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 20);
    state<SeasonPassControllerHandler>().InitializeAllController();
    return state<SeasonPassControllerHandler>().GetDefaultController();
}

struct PassGame {
    explicit PassGame(const std::filesystem::path& folder) : game(inJanuary(keptIn(folder))), pass(startedPass()) {}

    // Must stay declared before pass: members are initialised in this order, and startedPass()
    // needs the running game.
    Game game;
    SeasonPassController& pass;
};

/// The next thing that a player would do.
void play(SeasonPassController& pass, int frame) {
    // Each call does one thing, so a kill can fall between any two steps of the climb. All
    // decisions come from saved state, which lets a new process go on where the killed one
    // stopped.
    const int stars = pass.GetTotalCollectedKeys();
    // Ends the process from inside, without destructors. The test takes a run that wasn't killed
    // as a completed season.
    if (pass.chestState() == SeasonPassCoinsChestState::REWARDS_CLAIMED) _exit(0);
    // Stars come one at a time and none is added here until the pass is bought, so the count can't
    // step over 40.
    if (stars == StarsForThePurchase && !pass.IsSeasonPassPurchased()) {
        state<SeasonPassControllerHandler>().grant(pass);
        return;
    }
    // Every third frame pays at most one reward, the first that can be claimed. If there is none,
    // the frame goes on to the chest or a star.
    if (frame % 3 == 0)
        for (int step = 0; step <= pass.progress().reachedStep; step++)
            for (SeasonPassState track : {NORMAL, PURCHASED})
                if (pass.OnClaimSeasonPassReward(step, track, world().scene())) return;
    if (stars >= StarsForTheChest) {
        pass.collectAllRewards();
        return;
    }
    state<SeasonPassControllerHandler>().addStar();
    SPrefs::SetInt(Wins, SPrefs::GetInt(Wins) + 1);
}

std::map<RewardType, int> balances() {
    std::map<RewardType, int> all;
    for (RewardType type : {RewardType::Coin, RewardType::Diamond, RewardType::NoBurn, RewardType::InstaCook,
                            RewardType::TwoXCoin, RewardType::MagicBooster, RewardType::CandyBooster})
        all[type] = MyDB::GetRewardData(type);
    return all;
}

/// Every balance must come from what the pass has marked as paid.
void checkLedger(SeasonPassController& pass, std::map<RewardType, int> expected) {
    // Works on a copy of the first balances. Rewards of a type that balances() doesn't read are
    // skipped, as they couldn't be compared.
    const auto add = [&](const std::vector<RewardDataType>& rewards) {
        for (const RewardDataType& reward : rewards)
            if (expected.contains(reward.rewardType)) expected[reward.rewardType] += reward.Amount;
    };
    for (int step = 0; step <= pass.data.lastStep(); step++)
        for (SeasonPassState track : {NORMAL, PURCHASED})
            if (pass.IsRewardClaimed(step, track)) add(pass.data.rewards(step, track));
    if (pass.IsSeasonPassPurchased()) add(pass.data.purchaseRewards);
    // play() adds no star after the chest is claimed, so chestRewards() still gives the amount
    // that was paid.
    if (pass.chestState() == SeasonPassCoinsChestState::REWARDS_CLAIMED) add(pass.chestRewards());
    EXPECT_EQ(balances(), expected);
    EXPECT_EQ(pass.GetTotalCollectedKeys(), SPrefs::GetInt(Wins));
}

}  // namespace

TEST(KilledSeasonPass, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("season-pass-" + std::to_string(getpid()));
    // Also serves for the players after a completed season, since each new folder starts with the
    // same balances.
    std::map<RewardType, int> initial;
    {
        const PassGame player(folder);
        initial = balances();
    }
    std::mt19937 random(7);
    int stars = 0, runsThatPlayed = 0;
    const int kills = killCount(30);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        const bool wasKilled = killWhilePlaying(random, [&](const auto& beginFrame) {
            PassGame player(folder);
            // Has no end of its own: a kill, the _exit() in play() or an error stops it.
            for (int frame = 0; player.game.errors() == 0; frame++) {
                beginFrame();
                play(player.pass, frame);
                player.game.step(1. / 60);
            }
        });
        const int before = stars;
        {
            // Opens the same folder once the playing process is gone, so it sees only what was
            // saved. The block closes the game before the folder is removed or played again.
            const PassGame player(folder);
            checkLedger(player.pass, initial);
            stars = player.pass.GetTotalCollectedKeys();
        }
        EXPECT_GE(stars, before) << "run " << run;
        runsThatPlayed += stars > before;
        if (wasKilled) continue;
        std::filesystem::remove_all(folder);  // this season is complete, so start a new player
        stars = 0;
    }
    // Guards against kills that come too early to test anything: of 30 runs, at least 4 must have
    // added stars.
    EXPECT_GT(runsThatPlayed, kills / 10);
    std::filesystem::remove_all(folder);
}
