/*
 * Checks that players, teams and leaderboards load completely, in a useful order and in spite of
 * failures, slow lines and malformed records. Tests write documents to the store, start a load on
 * Ann's device and compare the lists in AllUsers and AllTeams with what was written. Changes
 * written after a load must reach the same lists without a second one, once steps has let time
 * pass. The device's connection sets how many requests fail, how long answers take and which of
 * them are held back.
 */
#include "core/online/internet.h"
#include "engine/scene/world.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/friends/helper_functions.h"
#include "social/teams/loader_controller.h"
#include "support/social_test.h"
#include "ui/popups/common_loading_object.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

struct SocialLoading : SocialTest {
    SocialDevice ann{*this, "Ann"};

    /// Adds players with these levels, all of one country.
    void addPlayers(int count, int lowestLevel, const std::string& country = "India", const Data::Map& more = {}) {
        // Ids are the country followed by the level, so 100 players from level 20 in Japan are
        // Japan20 to Japan119. Calls with the same country and overlapping levels write to the
        // same documents.
        Batch batch;
        for (int i = 0; i < count; i++) {
            FieldValues fields{{"ReachLevel", lowestLevel + i}, {"Country", country}, {"DisplayName", "P"}};
            for (const auto& [field, value] : more) fields.insert({field, value});
            batch.set(Paths::GetLBUserData(country + std::to_string(lowestLevel + i)), fields);
        }
        write(batch);
    }
    // Waits for the answer. Tests that have to act while a load is under way call APIHandler::load
    // themselves and keep the pending result.
    bool load(bool spinner = false) {
        ann.use();
        return await(state<APIHandler>().load(spinner));
    }
};

TEST_F(SocialLoading, EveryFailureIsAnsweredAndTheNextAttemptSucceeds) {
    addPlayers(5, 20);
    for (int failures = 1; failures < 6; failures++) {
        ann.use();
        const auto loading = state<APIHandler>().load(true);
        ann.connection->failures = failures;
        // The answer may be yes or no, depending on how many failures the load can bear. What
        // counts is that one comes and that the loader is off afterwards.
        await(loading);
        EXPECT_FALSE(state<LoaderController>().isActive) << failures;
    }
    state<InternetConnection>().setOnline(false);
    // Offline, a load may still say yes, but only if an earlier attempt has already brought
    // everything.
    EXPECT_FALSE(load(true) && !APIHandler::IsLoadedUsersAndTeams());
    state<InternetConnection>().setOnline(true);
    steps(2);
    // The last round of the loop allowed five failures, and those not used up would spoil this
    // attempt.
    ann.connection->failures = 0;
    EXPECT_TRUE(load(true));
    EXPECT_FALSE(state<LoaderController>().isActive);
    EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["DisplayName"], "Ann");
}

/// A member would look like a player without a team until the next attempt.
TEST_F(SocialLoading, ASlowLineIsNoFailure) {
    ann.restart();
    ann.connection->delay = 12;
    const auto loading = state<APIHandler>().load();
    // Long enough for eight answers in a row at 12 each, which make 96. A load that took one slow
    // answer for a failure would return false below.
    steps(100);
    ASSERT_TRUE(loading.given());
    EXPECT_TRUE(await(loading));
}

TEST_F(SocialLoading, TheSpinnerStaysUntilALateAnswer) {
    ann.use();
    Object& panel = world().scene().add("Loading");
    auto& spinner = panel.add<CommonLoadingObject>();
    spinner.loadingObj = &panel.add("Donuts");
    // The second round shows that the time counts from the latest On: the two waits make 30
    // together, more than the 21 after which the spinner gives up below.
    for (int request = 0; request < 2; request++) {
        state<LoaderController>().On();
        steps(15);
        EXPECT_TRUE(spinner.IsLoadingActivate()) << request;
        state<LoaderController>().Off();
        EXPECT_FALSE(spinner.IsLoadingActivate());
    }
    state<LoaderController>().On();
    steps(21);
    EXPECT_FALSE(spinner.IsLoadingActivate()) << "no answer may come at all";
}

TEST_F(SocialLoading, MalformedDocumentsStopNothing) {
    write(Batch()
              .set(Paths::GetLBUserData("odd"),
                   {{"ReachLevel", 1}, {"TeamID", 5}, {"Country", false}, {"Help", Data::List{}}})
              .set(Paths::GetLBTeamData("odd"), {{"Member", "many"}, {"TeamUserIDs", 7}, {"TeamScore", 9}})
              .set(Paths::GetLBTeamData("fine"), {{"Member", 1}, {"TeamUserIDs", "odd"}, {"TeamScore", 3}}));
    EXPECT_TRUE(load());
    EXPECT_TRUE(AllUsers::GetUserDetail("odd"));
    // With its score of 9 the team "odd" would stand before "fine", but its unreadable members
    // keep it out of the list.
    EXPECT_EQ(AllTeams::GetTopGlobalTeam(), std::vector<std::string>{"fine"});
}

TEST_F(SocialLoading, WhoFallsOutOfTheBestStaysLoadedAndWhoIsDeletedGoes) {
    addPlayers(100, 20, "Japan");
    ASSERT_TRUE(load());
    EXPECT_TRUE(AllUsers::GetUserDetail("Japan20"));
    addPlayers(1, 500, "Canada");  // Japan20 is now the 101st
    steps(1);
    EXPECT_TRUE(AllUsers::GetUserDetail("Canada500"));
    EXPECT_TRUE(AllUsers::GetUserDetail("Japan20"));
    EXPECT_EQ(AllUsers::GetGlobalUsersListIds().front(), "Canada500");
    write(Batch().remove(Paths::GetLBUserData("Japan21")));
    steps(1);
    EXPECT_FALSE(AllUsers::GetUserDetail("Japan21"));

    // The second argument names players to leave out. They must not cost a place either, so five
    // others are still returned.
    const auto suggested = HelperFunctions::GetNearerUsers(5, {"Canada500"});
    EXPECT_EQ(suggested.size(), 5u);
    EXPECT_EQ(std::ranges::count(suggested, "Canada500"), 0);

    // Unlike merge, set replaces the record, so only a TeamID remains, without level, name or
    // country. Such a remnant must count as a deleted player.
    write(Batch().set(Paths::GetLBUserData("Japan22"), {{"TeamID", ""}}));  // while the deletion is under way
    steps(1);
    EXPECT_FALSE(AllUsers::GetUserDetail("Japan22"));
}

TEST_F(SocialLoading, TheBestAndTheOwnTeamComeBeforeTheOtherLists) {
    addPlayers(100, 20, "Japan");
    write(Batch()
              .set(Paths::GetLBTeamData("7"), {{"TeamUserIDs", ann.id}, {"Member", 1}})
              .merge(Paths::GetLBUserData(ann.id), {{"TeamID", "7"}}));
    ann.restart();
    const auto loading = state<APIHandler>().load();
    // Small steps, 10 in total at most, stop the load soon after its first lists are in. Larger
    // ones could let the other lists arrive too, and the check that loading is unfinished would
    // fail.
    for (int frame = 0; frame < 500 && !state<APIHandler>().hasFirstLists; frame++) steps(.02);
    ann.connection->hasLateSnapshots = true;
    steps(1);
    EXPECT_FALSE(loading.given());
    EXPECT_EQ(AllUsers::GetGlobalUsersListIds().front(), "Japan119");
    EXPECT_TRUE(AllTeams::Teams().has(CurrentUser::User()->TeamID));
    ann.connection->hasLateSnapshots = false;
    EXPECT_TRUE(await(loading));
}

TEST_F(SocialLoading, WhoLeavesOneListButNotAnotherIsNotReadAgain) {
    addPlayers(100, 20, "India");
    ASSERT_TRUE(load());
    steps(1);
    // Counted after a pause, so that reads still due from the load itself are not blamed on the
    // change below.
    const int reads = ann.connection->reads;
    // India20 to India69 drop out of the global best but remain among the best of their country,
    // so their records are still followed and need no separate read.
    addPlayers(50, 500, "Japan");  // above half of those from the player's country
    steps(1);
    EXPECT_TRUE(AllUsers::GetUserDetail("Japan549"));
    EXPECT_EQ(ann.connection->reads, reads);
}

TEST_F(SocialLoading, WhoLeavesTheTeamIsGoneBeforeTheLeaderboardsCome) {
    const auto isMember = [](const std::string& id) {
        return std::ranges::count(AllUsers::GetMyTeamMembersListIds(), id) > 0;
    };
    write(Batch()
              .set(Paths::GetLBTeamData("7"), {{"TeamUserIDs", ann.id + ",India20"}, {"Member", 2}})
              .merge(Paths::GetLBUserData(ann.id), {{"TeamID", "7"}}));
    // Both players name team 7 in their own records, but the team lists only India20. A member
    // needs both sides to agree.
    addPlayers(2, 20, "India", {{"TeamID", "7"}});
    ASSERT_TRUE(load());
    EXPECT_TRUE(isMember("India20"));
    EXPECT_FALSE(isMember("India21")) << "the record is older than the team's list";

    ann.connection->hasLateLeaderboards = true;
    // The team's list still names India20, so the empty TeamID in the player's own record must be
    // enough. With the leaderboards held back, the news can't depend on them.
    write(Batch().merge(Paths::GetLBUserData("India20"), {{"TeamID", ""}}));
    steps(1);
    EXPECT_FALSE(isMember("India20"));
}

/// On a busy server they do so all the time, and each question takes a while on a slow line.
TEST_F(SocialLoading, PlayersWhoComeAndGoKeepNobodyWaiting) {
    constexpr int Players = 150;
    addPlayers(Players, 20, "Japan");
    int round = 0;
    // Each round moves ten players, so 15 rounds pass through all 150 and the next 15 reverse it.
    // Round 0 lifts Japan20 to Japan29 to level 1000, round 14 Japan160 to Japan169, and round 15
    // drops the first ten to level 1.
    const auto comeAndGo = [&] {
        Batch changes;
        for (int j = 0; j < 10; j++)
            changes.update(Paths::GetLBUserData("Japan" + std::to_string(20 + (10 * round + j) % Players)),
                           {{"ReachLevel", round / 15 % 2 == 0 ? 1000 : 1}});
        write(changes);
        steps(.1);
        round++;
    };
    // An answer takes as long as two rounds, so the lists have changed again before it arrives. A
    // load that started over at each change would never finish.
    ann.connection->delay = .2;
    ann.use();
    const auto loading = state<APIHandler>().load();
    while (round < 50 && !loading.given()) comeAndGo();
    EXPECT_TRUE(loading.given());
    EXPECT_TRUE(APIHandler::IsLoadedUsersAndTeams());

    ann.connection->delay = 1;
    for (int i = 0; i < 50; i++) comeAndGo();
    write(Batch().merge(Paths::GetLBUserData(ann.id), {{"TeamID", "7"}}));  // a leader has let her in
    // One round lasts .1, a tenth of the delay, so the new TeamID must not queue behind questions
    // about other players.
    comeAndGo();
    EXPECT_EQ(CurrentUser::User()->TeamID, "7");
}

/// A slow line would be busy with them for minutes, and what the player does would wait.
TEST_F(SocialLoading, TheMembersOfTheBestTeamsComeOneTeamAfterTheOther) {
    constexpr int Teams = 5;
    addPlayers(100, 100);
    addPlayers(Teams, 1, "Japan");  // not among the best players
    Batch teams;
    // Each team has a single member who is in no list of the best, so a loaded Japan player can
    // only have come through the team.
    for (int i = 1; i <= Teams; i++) {
        const std::string id = std::to_string(i);
        teams.set(Paths::GetLBTeamData(id), {{"Member", 1}, {"TeamUserIDs", "Japan" + id}, {"TeamScore", i}});
    }
    write(teams);
    const auto loaded = [] {
        int count = 0;
        for (int i = 1; i <= Teams; i++) count += AllUsers::Users().has("Japan" + std::to_string(i));
        return count;
    };
    ann.use();
    state<LoadTeamUsersFromFirebase>().followTopTeams();
    ann.connection->delay = .5;
    ASSERT_TRUE(load());
    // Time for one answer at .5 but not for two in a row. Asking for all teams at once would bring
    // five players here.
    steps(.7);
    EXPECT_LT(loaded(), 3);
    state<InternetConnection>().setOnline(false);
    steps(1);
    ann.use();
    state<InternetConnection>().setOnline(true);
    // The break came midway, so the remaining teams must be taken up again. One after the other,
    // all five need 2.5.
    steps(.5 * Teams);
    EXPECT_EQ(loaded(), Teams);
}

TEST_F(SocialLoading, LeaderboardsOfADayAndAWeekLeaveOutOlderScores) {
    const Date now = gameClock().utc;
    addPlayers(1, 50, "Japan", {{"DailyLeaderBoardScore", 4}, {"DailyLeaderBoardDate", now.ticks}});
    addPlayers(1, 60, "India", {{"DailyLeaderBoardScore", 9}, {"DailyLeaderBoardDate", now.ticks}});
    // The highest scores, but a day and nine days old. If the dates were ignored, India70 would
    // lead the daily list and appear in the weekly one.
    addPlayers(1, 70, "India",
               {{"DailyLeaderBoardScore", 99},
                {"DailyLeaderBoardDate", (now - Span::days(1)).ticks},
                {"WeeklyLeaderBoardScore", 99},
                {"WeeklyLeaderBoardDate", (now - Span::days(9)).ticks}});
    ASSERT_TRUE(load());
    EXPECT_EQ(AllUsers::GetGlobalDailyUsersListIds(), (std::vector<std::string>{"India60", "Japan50"}));
    EXPECT_EQ(AllUsers::GetLocalDailyUsersListIds(), std::vector<std::string>{"India60"});
    EXPECT_TRUE(AllUsers::GetGlobalWeeklyUsersListIds().empty());
}

TEST_F(SocialLoading, TeamsAreFoundByPartsOfTheirName) {
    // Case is ignored beyond plain ASCII as well, as É and the Cyrillic name show. "(" is ordinary
    // text and must not be read as a pattern, and digits from the middle of a number don't match.
    const struct {
        const char *name, *search;
        bool found;
    } cases[] = {{"The Cooks", "cOO", true}, {"The Cooks", "(", false},   {"12345", "23", false},
                 {"Ab", "abc", false},       {"ÉCLAIRS", "éclair", true}, {"Кафе Москва", "МОСКВА", true}};
    for (const auto& each : cases)
        EXPECT_EQ(AllTeams::IsSubStringExist(each.name, each.search), each.found) << each.name << " " << each.search;
}

}  // namespace
