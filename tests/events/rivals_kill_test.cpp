// Kills the process while the player starts races and collects their prizes. For a long run: KILLS=200 ./test
// KilledRivals
#include <unistd.h>

#include <array>
#include <filesystem>
#include <random>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/rivals/lightning_clash.h"
#include "events/rivals/races.h"
#include "events/rivals/rival_keys.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

// Links the killed processes with the test. A new process reads here which step comes next, and
// check adds up the coins of as many steps. A kill must therefore leave both the number and the
// step's changes, or neither: a prize without its step would be paid again, and a step without its
// prize would leave too few coins.
constexpr const char* StepsDone = "test_steps";  // stored in the same frame as what the steps change
constexpr int StartMinutes = 15;

// One life of the process: it opens the kept folder and registers the four events that the steps
// play.
struct Player {
    Game game;
    LikeTizzo* likes;
    CarRace* cars;
    LightningClash* duel;
    KeyLeague* league;

    explicit Player(const std::filesystem::path& folder) : game(keptIn(folder)) {
        startCore();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        likes = &state<StartChecks>().add<LikeTizzo>();
        cars = &state<StartChecks>().add<CarRace>();
        duel = &state<StartChecks>().add<LightningClash>();
        league = &state<StartChecks>().add<KeyLeague>();
    }

    /// Wins the race, lets its window end and collects the prize.
    void win(RivalEvent& race, Date later) {
        race.standingsClosed();
        SPrefs::SetInt(race.rules().scoreKey, 9999);
        // The score has to be read while the window is open, since what is earned later doesn't
        // count.
        race.Update();
        game.clock.utc = later;
        race.collect({});
    }
    void winDuel() {
        SPrefs::SetInt(RivalKeys::LightningClashScore, 99);
        game.clock.utc = game.clock.utc + Span::minutes(31);
        duel->collect({});
    }
};

struct Step {
    int day, coins;  // the day of the week, from Monday, and what the player earns
    void (*play)(Player&, Date);
};
// The order matters, as steps build on the state left by those before: a race is started, won and
// then cleared for the next week. The second duel costs its price, unlike the first, so a full
// round of the 13 steps brings 5300 coins less that price.
constexpr std::array Week{
    Step{0, 0, [](Player& player, Date) { player.likes->Start({}); }},
    Step{0, 1000, [](Player& player, Date now) { player.win(*player.likes, now + Span::days(2)); }},
    Step{2, 0, [](Player& player, Date) { player.likes->ClearDataKey(); }},
    Step{2, 0, [](Player& player, Date) { player.cars->Start({}); }},
    Step{2, 800, [](Player& player, Date now) { player.win(*player.cars, now); }},
    Step{4, 0, [](Player& player, Date) { player.cars->trackClosed(); }},
    Step{4, 0, [](Player& player, Date) { player.duel->start(); }},
    Step{4, 1000, [](Player& player, Date) { player.winDuel(); }},
    Step{4, -LightningClash::Price, [](Player& player, Date) { player.duel->start(); }},
    Step{4, 1000, [](Player& player, Date) { player.winDuel(); }},
    Step{5, 0, [](Player& player, Date) { player.league->Start({}); }},
    Step{5, 1500, [](Player& player, Date now) { player.win(*player.league, now + Span::days(2)); }},
    Step{6, 0, [](Player& player, Date) { player.league->ClearDataKey(); }},
};

void playNext(Player& player) {
    const int done = SPrefs::GetInt(StepsDone), week = done / int(Week.size());
    const Step& next = Week[size_t(done) % Week.size()];
    // The date follows from the counter alone, so a step that was lost in a kill is repeated on
    // the same day. After 15 steps it is week 1 and the step with index 2, which gives January 13,
    // a Wednesday.
    player.game.clock.utc = Date::of(2027, 1, 4) + Span::days(7 * week + next.day);
    state<GameCalendar>().update();
    next.play(player, player.game.clock.utc);
    SPrefs::SetInt(StepsDone, done + 1);
}

void check(const Player& player, int coins) {
    const int done = SPrefs::GetInt(StepsDone);
    for (int i = 0; i < done; i++) coins += Week[size_t(i) % Week.size()].coins;
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins) << "after " << done << " steps";
    // After 1, 14 or 27 steps the likes race has just begun, and its 15 minutes must be there
    // exactly once, counted from the stored start.
    if (done % int(Week.size()) != 1) return;
    const Date start{player.likes->group()->StartDate};
    EXPECT_EQ(MyDB::getTimerEnd(nameOf(TimerKeys::UnlimitedPlayTimeTimer)), start + Span::minutes(StartMinutes));
}

}  // namespace

TEST(KilledRivals, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("rivals-" + std::to_string(getpid()));
    int firstCoins = 0;
    {
        const Player player(folder);
        firstCoins = MyDB::GetRewardData(RewardType::Coin);
    }
    std::mt19937 random(7);
    const int kills = killCount(30);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Player player(folder);
            // Ends only on a reported error; otherwise the process plays until it is killed.
            while (player.game.errors() == 0) {
                player.game.step(1. / 60);
                beginFrame();
                playNext(player);
            }
        });
        check(Player(folder), firstCoins);
    }
    {
        const Player player(folder);
        // Shows that the processes got on between the kills. Without new steps the checks above
        // would prove little.
        EXPECT_GT(SPrefs::GetInt(StepsDone), kills);
    }
    std::filesystem::remove_all(folder);
}
