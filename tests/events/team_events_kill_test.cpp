// Kills the process while a player claims quests and chests of the Team Quest.
// For a long run: KILLS=200 ./test KilledTeamEvents
#include <unistd.h>

#include <filesystem>
#include <random>

#include "accounts/account_keys.h"
#include "core/session/static_game_variables.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "events/team/quest/team_quest_event.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

// Run and Before are written anew by each arrival, while AllClaims grows over the whole test.
constexpr const char *Run = "test_run", *Before = "test_coins_before", *AllClaims = "test_claims";

/// The only member of a team who plays. Each run is a month later than the one before.
struct Quester {
    Game game;
    const int run;
    TeamQuestEvent* quest;

    // Signs the player in without a server. The IDs are set both in the store and in the user
    // object, and the two must agree.
    Quester(const std::filesystem::path& folder, int run) : game(keptIn(folder)), run(run) {
        startCore();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetString(DBKeys::Login_UserID, "Me");
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, "Cooks");
        state<SignInState>().IsLoggedIn = true;
        CurrentUser::User()->ID = "Me";
        CurrentUser::User()->TeamID = "Cooks";
        AllUsers::Users().put("Me", CurrentUser::User());
        // Run 14 gives year 2028 and month 3, so it plays on 24 March 2028.
        game.clock.utc = Date::of(2027 + run / 12, run % 12 + 1, 24);
        state<GameCalendar>().update();
        quest = &state<StartChecks>().add<TeamQuestEvent>();
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }

    /// What an earlier run has left comes first, and then the new window begins.
    void arrive() const {
        quest->InitializeBasicEvent();
        // Claims until a round brings nothing. These coins belong to an earlier run, so they must
        // be paid before the balance is stored below.
        while (claim()) {
        }
        // The second call comes after the old claims, so that the new window doesn't begin while
        // something is still to be paid.
        quest->InitializeBasicEvent();
        SPrefs::SetInt(Run, run);
        SPrefs::SetInt(Before, coins());
    }
    bool claim() const {
        Object& place = world().scene();
        bool claimed = bool(quest->OnQuestEventDataClaim(quest->GetActiveTaskID(), &place));
        // The |= keeps the loop going after a success, so each chest is tried in every round.
        for (size_t chest = 0; chest < teamQuestData().chests.size(); chest++)
            claimed |= bool(quest->OnQuestChestDataClaim(chest, &place));
        return claimed;
    }
    // Does one thing per frame: claim, or make progress in the active quest, or choose a new one.
    // A finished quest is thus claimed before another is chosen.
    void play() const {
        if (claim()) return SPrefs::SetInt(AllClaims, SPrefs::GetInt(AllClaims) + 1);
        if (!quest->GetActiveTaskID().empty()) return quest->ForceAddProgress(30);
        // Stops as soon as a choice has made a quest active. If a choice is refused, the next
        // unfinished quest is tried.
        for (size_t i = 0; i < teamQuestData().quests.size() && quest->GetActiveTaskID().empty(); i++)
            if (const std::string id = TeamQuestData::GetQuestIDOf(i); !quest->prefs()->isDone(id))
                quest->OnChooseQuest(id);
    }

    void check() const {
        if (SPrefs::GetInt(Run, -1) != run) return;  // the first frame didn't reach the disk
        // The Quester that checks hasn't arrived, so the event is set up here before its records
        // are read.
        quest->InitializeBasicEvent();
        const TeamQuestData data = teamQuestData();
        int earned = 0;
        // Quest rewards are added without a look at their type, so this sum holds only while
        // quests pay coins.
        for (size_t i = 0; i < data.quests.size(); i++)
            if (quest->prefs()->isDone(TeamQuestData::GetQuestIDOf(i))) earned += data.quests[i].questReward.Amount;
        // Chests can hold other rewards too, so only the coins of collected ones count.
        for (size_t i = 0; i < data.chests.size(); i++)
            for (const RewardDataType& reward : data.chests[i].rewards)
                if (reward.rewardType == RewardType::Coin &&
                    quest->IsRewardCollected(TeamQuestData::GetChestRewardIDOf(i)))
                    earned += reward.Amount;
        EXPECT_EQ(coins() - SPrefs::GetInt(Before), earned) << "run " << run;
    }
};

}  // namespace

TEST(KilledTeamEvents, QuestsAndChestsArePaidOnce) {
    const auto folder = std::filesystem::temp_directory_path() / ("team-events-" + std::to_string(getpid()));
    std::mt19937 random(5);
    const int kills = killCount(30);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Quester player(folder, run);
            // One frame passes before the arrival, which claims on the current scene.
            player.game.step(1. / 60);
            player.arrive();
            while (player.game.errors() == 0) {
                player.game.step(1. / 60);
                beginFrame();
                player.play();
            }
        });
        // Built with the same run number, so that the date and the stored Run match the killed
        // process.
        Quester(folder, run).check();
    }
    {
        const Quester player(folder, kills);
        // With 30 kills, more than 60 frames must have claimed something, or the checks above
        // would have had little to compare.
        EXPECT_GT(SPrefs::GetInt(AllClaims), kills * 2);
    }
    // The block above closes the last game before its folder is removed.
    std::filesystem::remove_all(folder);
}
