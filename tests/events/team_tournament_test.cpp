// Tests the rules of the Team Tournament with three players of one team, each on a device of their own.
#include <filesystem>
#include <random>
#include <set>

#include <unistd.h>

#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/receipts.h"
#include "engine/scene/world.h"
#include "events/framework/calendar.h"
#include "events/framework/save_common_event_data.h"
#include "events/team/tournament/team_tournament.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_paths.h"
#include "rewards/payout.h"
#include "social/data/all_teams.h"
#include "social/data/current_team.h"
#include "social/data/own_progress_listener.h"
#include "social/start.h"
#include "social/teams/team_membership.h"
#include "support/kill_count.h"
#include "support/killed_process.h"
#include "support/team_event_test.h"

using namespace vantorel;

namespace {

using Keys = TeamEventKeys;
using Paths = FirebaseDocumentPaths;

// Many calls in the tests go to whichever device is the current one, such as state<...>(),
// TournamentPoints and MyDB. So the helpers here make their own device current first, and it stays
// current after they return. Several tests rely on that and go on with unqualified calls right
// after open() or win().
struct TournamentPlayer : SocialDevice {
    TournamentPlayer(SocialTest& test, const std::string& name) : SocialDevice(test, name, 100), test(&test) {
        use();
        state<GameCalendar>().load("calendar");
        event = &state<StartChecks>().add<TeamTournamentManager>();
    }
    // Waits for the board and returns its answer. It also brings the record up to date, so total()
    // and rank() show new scores of the others only after another open().
    bool open() {
        use();
        return test->await(event->loadBoard());
    }
    // The keys are sent with the user's update, and the steps give them time to reach the other
    // devices. The last use() is needed because the steps may leave another device as the current
    // one.
    void win(int keys) {
        use();
        TournamentPoints.add(keys);
        UserManager::UpdatedUserIfRequire();
        test->steps(.3);
        use();
    }
    int coins() {
        use();
        return MyDB::GetRewardData(RewardType::Coin);
    }
    /// Returns the coins that the player gets at the end.
    int settle() {
        // coins() makes this device the current one, so the settlement runs on the right game. The
        // result is the difference in the player's coins, hence 0 when nothing was paid.
        const int before = coins();
        event->settle(&world().scene());
        return coins() - before;
    }
    // The first entry of eventGrpTeams is the player's own team, and the rivals follow from index
    // 1. There must be a record with at least that one team, so a test opens the event before it
    // asks.
    int total() {
        use();
        return event->record()->eventGrpTeams.front().ReachScore;
    }
    int rank() {
        use();
        return event->GetMyTeamRank();
    }
    SocialTest* test;
    TeamTournamentManager* event = nullptr;
};

// The clock starts on 16 January at 10:00, within the January window, which runs from the 15th at
// 00:00 until just before the 22nd at 00:00. Most dates in the tests lie on one side or the other
// of these borders. Ann, Bob and Cy belong to the same team.
struct TeamTournamentTest : TeamEventTest<TournamentPlayer> {
    TeamTournamentTest() : TeamEventTest("2027-01-16T10:00") {}
    // Adds a team and its members to a batch without writing it, so that tests with many teams
    // need a single write. Members are named after the team: "Bakers" with 5 members has
    // "Bakers-0" to "Bakers-4", and tests change single players through these names.
    static void addRivals(Batch& batch, const std::string& id, int members, int points, int64_t date = 0) {
        TeamDetail rivals;
        rivals.TeamID = rivals.TeamName = id;
        rivals.Member = members;
        std::vector<std::string> ids;
        for (int i = 0; i < members; i++) {
            LBUserDetail player;
            player.ID = ids.emplace_back(id + "-" + std::to_string(i));
            player.TeamID = id;
            // The first member holds all points and the others none, so the sum of the members
            // equals the team's TrmScore. A test can then change what a team has reached by
            // updating one or two players.
            player.TeamTournamentScore = i == 0 ? points : 0;
            // A date of 0 stands for a score without a date. Such a score can still count, as for
            // the Grillers in the first test, but not if the player's DailyLeaderBoardDate lies
            // before the window.
            player.TeamTournamentScore_Date = date;
            batch.set(Paths::GetLBUserData(player.ID), player.ToDictionary());
        }
        rivals.TeamUserIDs = joinIds(ids);
        rivals.Leader = ids.front();
        rivals.TrmScore = points;
        batch.set(Paths::GetLBTeamData(id), rivals.ToDictionary());
    }
    // Writes one team at once and gives the devices half a second to learn of it. Calling it again
    // with the same id replaces the scores, as the first test does for the next window.
    void rivals(const std::string& id, int members, int points, const char* date = nullptr) {
        Batch batch;
        addRivals(batch, id, members, points, date ? Date::parse(date)->ticks : 0);
        write(batch);
        steps(.5);
    }
    // Starts the social part and the tournament as well, which a removal or a return needs in
    // order to act without a visit to the board. The clock is set before anything starts, so that
    // nothing begins at another time.
    void startWholeGame(TournamentPlayer& player) {
        player.use();
        setClock("2027-01-16T10:00");
        startSocial();
        startTeamTournament();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        state<OwnProgressListener>().follow();
        steps(.3);
    }
    /// They play against a team with 20 points.
    void visitWithWholeGame(std::initializer_list<TournamentPlayer*> players) {
        // With 20 points for the Bakers, the prize tells whose keys were counted. Bob's 6 alone
        // are second and bring 600 coins, while 36 together with Cy's 30 are first and bring 1000.
        rivals("Bakers", 5, 20, "2027-01-15T00:00");
        for (TournamentPlayer* player : players) {
            startWholeGame(*player);
            EXPECT_TRUE(player->open());
        }
    }
};

}  // namespace

TEST_F(TeamTournamentTest, AfterTheWindowAllSettleWithTheSameTotalAndRankInAnyOrder) {
    rivals("Bakers", 5, 20, "2027-01-15T00:00");
    rivals("Grillers", 6, 9);
    rivals("Small", 4, 99);
    for (TournamentPlayer* player : {&ann, &bob, &cy}) EXPECT_TRUE(player->open());
    // Without any keys the team is behind the Bakers with 20 and the Grillers with 9. The Small
    // team would be ahead too with its 99 points, but it has only four members and doesn't take
    // part.
    EXPECT_EQ(ann.rank(), 3);
    ann.win(8);
    bob.win(4);
    cy.win(5);
    // Ann's record still has the scores of her first visit. This one adds up 8 + 4 + 5 = 17 and
    // also writes the sum to the team's document, which is checked below.
    EXPECT_TRUE(ann.open());
    steps(.3);
    EXPECT_EQ(ann.total(), 17);
    EXPECT_EQ(stored(Paths::GetLBTeamData(team))["TrmScore"].asInt(), 17);
    EXPECT_EQ(ann.event->record()->eventGrpTeams.size(), 3u) << "four members are too few";
    EXPECT_EQ(ann.settle(), 0) << "the window is still open";

    itIs("2027-01-22T00:00");
    // Keys won after the end must not raise the total, so everybody below still expects 17.
    ann.win(3);
    // Visits the ended tournament, takes the share and tries to take it again. 17 points are
    // second behind the Bakers' 20, which is worth 600 coins to whoever has won at least 5 keys.
    // The update at the end sends the player's changes before the next one settles, so that a
    // settlement which altered the total would show.
    const auto settle = [&](TournamentPlayer& player, int coins) {
        EXPECT_TRUE(player.open());
        EXPECT_EQ(player.total(), 17);
        EXPECT_EQ(player.rank(), 2);
        EXPECT_EQ(player.event->hasPrize(), coins > 0);
        EXPECT_EQ(player.settle(), coins);
        EXPECT_EQ(player.settle(), 0);
        EXPECT_FALSE(player.event->hasResult());
        UserManager::UpdatedUserIfRequire();
        steps(.3);
    };
    settle(cy, 600);
    settle(bob, 0);  // with 4 points

    // Ann returns in the next window, in which the others have begun anew.
    itIs("2027-02-15T10:00");
    for (TournamentPlayer* player : {&bob, &cy}) EXPECT_TRUE(player->open());
    // By now the Bakers have only 1 point and Cy begins with 2. If Ann's result were made from
    // these scores, neither the 17 points nor the second rank would remain.
    rivals("Bakers", 5, 1, "2027-02-15T00:00");
    cy.win(2);
    settle(ann, 600);
    EXPECT_TRUE(ann.open());
    EXPECT_FALSE(ann.event->isOver());
    EXPECT_EQ(TournamentPoints.own(), 0);
    // Ann's new tournament starts with the 2 keys that Cy has won in February, and with none of
    // January's 17.
    EXPECT_EQ(ann.total(), 2);
}

TEST_F(TeamTournamentTest, WhoIsRemovedAfterTheWindowTakesNoPointsFromWhoWasAway) {
    rivals("Bakers", 5, 20, "2027-01-15T00:00");
    EXPECT_TRUE(bob.open());
    bob.win(6);
    // A device that isn't in the list takes no part in the steps but keeps its data. Bob's game
    // therefore knows nothing of Cy's 30 keys, nor of her removal, until he is put back into the
    // list.
    std::erase(devices, &bob);  // his game is closed
    cy.win(30);
    itIs("2027-01-22T00:00");
    std::erase(devices, &cy);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    devices.push_back(&bob);
    steps(.5);
    EXPECT_TRUE(bob.open());
    // 6 + 30 = 36, although Cy is no longer a member when Bob looks. Without her keys he would be
    // second behind the Bakers' 20.
    EXPECT_EQ(bob.total(), 36);
    EXPECT_EQ(bob.settle(), 1000);
}

struct RemovalFromATournament : TeamTournamentTest, testing::WithParamInterface<const char*> {};
// Cy is removed in the last minute of the window or nine hours after its end. She returns after
// the end in both cases.
INSTANTIATE_TEST_SUITE_P(, RemovalFromATournament, testing::Values("2027-01-21T23:59", "2027-01-22T09:00"));

TEST_P(RemovalFromATournament, WhoComesBackAfterTheWindowStillCountsForWhoWasAway) {
    visitWithWholeGame({&bob, &cy});
    bob.win(6);
    std::erase(devices, &bob);  // his game is closed
    cy.win(30);
    // Read before the removal, because Cy's share may be paid then or at any later step. The last
    // check compares with this amount, so it holds only if she is paid exactly once.
    const int coins = cy.coins();
    itIs(GetParam());
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(1);
    itIs("2027-01-22T09:00");
    cy.use();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    steps(1);
    devices.push_back(&bob);
    steps(.5);
    EXPECT_TRUE(bob.open());
    EXPECT_EQ(bob.total(), 36);
    EXPECT_EQ(bob.settle(), 1000);
    itIs("2027-02-15T10:00");
    cy.win(2);
    // Her stored score begins anew with the 2 keys of February. If the 30 of January were still in
    // it, it would be 32.
    EXPECT_EQ(stored(Paths::GetLBUserData(cy.id))["TrmScrore"].asInt(), 2) << "she needn't visit the next one first";
    cy.open();
    cy.settle();
    EXPECT_EQ(cy.coins(), coins + 1000) << "her own share, now or when she was removed";
}

struct AcceptedWithAClosedGame : TeamTournamentTest, testing::WithParamInterface<bool> {};
// With true, Cy joins the Bakers and wins a key for them before she asks to return. That key must
// not be added to the 36 of her old team.
INSTANTIATE_TEST_SUITE_P(, AcceptedWithAClosedGame, testing::Bool());

/// Also after a time in another team.
TEST_P(AcceptedWithAClosedGame, ThePlayerCountsAtOnce) {
    visitWithWholeGame({&bob, &cy});
    bob.win(6);
    cy.win(30);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    // From here on the team is private, so Cy comes back with a request that Ann accepts instead
    // of a plain join.
    write(Batch().update(Paths::GetLBTeamData(team), {{"TeamType", "Private"}}));
    steps(1);
    cy.use();
    if (GetParam()) {
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), "Bakers"))));
        cy.win(1);
        EXPECT_TRUE(await(TeamMembership::leave()));
        steps(1);
    }
    EXPECT_TRUE(await(TeamMembership::ask(std::make_shared<TeamDetail>(Data::Map(), team))));
    steps(1);
    // The stored score is empty before the acceptance. As Cy's game is closed next, her 30 keys
    // must come back through what Ann's game does, without any help from Cy's.
    EXPECT_EQ(stored(Paths::GetLBUserData(cy.id))["TrmScrore"], 0);
    std::erase(devices, &cy);
    ann.use();
    MessageTypesClass request(team, cy.id, "", 0, MessageType::RequestToJoinTeamType, "");
    const Data messages = stored(Paths::GetChatUserDoc(team, cy.id));
    // Builds the request as Ann's game would see it: the messages are keyed by their time, and the
    // time of the request is needed to accept it. If there were several requests, the last one in
    // the order of the map would be taken.
    for (const auto& [time, text] : messages.map())
        if (text.text().starts_with("RequestToJoinTeamType")) request.Messagetime = std::stoll(time);
    EXPECT_TRUE(await(TeamMembership::accept(request)));
    itIs("2027-01-22T09:00");
    steps(.5);
    EXPECT_TRUE(bob.open());
    EXPECT_EQ(bob.total(), 36);
    EXPECT_EQ(bob.settle(), 1000);
    devices.push_back(&cy);
    // Cy's game returns only after Bob has been paid. It has to load the user first to learn that
    // she is in the team again, and then finds her own share.
    cy.use();
    EXPECT_TRUE(await(UserManager::loadCurrentUser()));
    steps(2);
    EXPECT_TRUE(cy.open());
    EXPECT_EQ(cy.settle(), 1000);
}

/// Cy's game reads the old team once more when it learns of the removal.
TEST_F(TeamTournamentTest, WhatATeamMateWinsWhileTheTeamIsReadIsKnownAfterAReturn) {
    visitWithWholeGame({&bob, &cy});
    cy.win(10);
    // Slow answers stretch the reading of the old team, so that Bob's 25 keys arrive in the middle
    // of it. The expected total is 10 + 25 = 35, and a state from before Bob's win would give 10.
    cy.connection->delay = .6;
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(.9);
    bob.win(25);
    steps(4);
    cy.use();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    steps(5);
    EXPECT_TRUE(cy.open());
    EXPECT_EQ(cy.total(), 35);
}

TEST_F(TeamTournamentTest, WhoIsRemovedAfterABetterMemberGetsTheWholeShare) {
    visitWithWholeGame({&bob, &cy});
    bob.win(6);
    cy.win(30);
    itIs("2027-01-22T09:00");
    const int coins = bob.coins();
    // Cy goes first, so Bob is removed from a team that no longer contains her. He is still paid
    // for 36 points and the first rank, without opening the event. With his 6 alone he would get
    // 600.
    for (const TournamentPlayer* player : {&cy, &bob}) {
        ann.use();
        EXPECT_TRUE(await(TeamMembership::remove(player->id)));
        steps(1);
    }
    EXPECT_EQ(bob.coins(), coins + 1000);
}

// What Bob does around his removal. The share must be the same in all three cases, as the points
// are settled by then and only the way to the payment differs.
enum class Meanwhile { Nothing, JoinsAnotherTeam, WasSignedOut };
struct RemovalBehindTheRivals : TeamTournamentTest, testing::WithParamInterface<Meanwhile> {};
INSTANTIATE_TEST_SUITE_P(, RemovalBehindTheRivals,
                         testing::Values(Meanwhile::Nothing, Meanwhile::JoinsAnotherTeam, Meanwhile::WasSignedOut));

TEST_P(RemovalBehindTheRivals, PaysByWhatTheyHaveReachedByThen) {
    rivals("Others", 4, 0);
    visitWithWholeGame({&bob});
    bob.win(25);
    // After Bob's last look the Bakers rise from 20 to 29, past his 25. His record still shows him
    // as first with 1000 coins, so the expected 600 proves that the rivals are read again before
    // the payment.
    write(Batch().update(Paths::GetLBUserData("Bakers-1"),
                         {{"TrmScrore", 9}, {"TrmScoreDate", Date::parse("2027-01-15T00:00")->ticks}}));
    itIs("2027-01-22T09:00");
    const int coins = bob.coins();
    const bool isSignedOut = GetParam() == Meanwhile::WasSignedOut;
    // The removal then happens while a guest uses Bob's device. The coins were counted before the
    // sign-out, and Bob signs in again only after the removal.
    if (isSignedOut) {
        state<SignInFlow>().signOut(SignInPlatform::Google);
        steps(1);
        for (const char* receipt : {"Gift", "Next gift"}) {  // the guest gets a record
            bob.use();
            Receipts::add(receipt);
            UserManager::UpdatedUserIfRequire();
            steps(.5);
        }
    }
    bob.connection->delay = .25;
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    if (isSignedOut) bob.signIn(*this, "Bob");
    bob.use();
    const Answer<bool> visit = TeamEvent::loadTeam(false);
    // Waits in small steps, at most 2 seconds, for the moment in which the game is busy leaving
    // the team. The delay of the connection makes that phase long enough to be caught, and the
    // join below must fall into it. If it never comes, the test stops instead of passing without
    // having tested anything.
    for (int i = 0; i < 100 && !CurrentTeam::isLeaving(); i++) steps(.02);
    ASSERT_TRUE(CurrentTeam::isLeaving());
    if (GetParam() == Meanwhile::JoinsAnotherTeam)
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), "Others"))));
    steps(5);
    EXPECT_EQ(bob.coins(), coins + 600);
}

struct RemovalsInARow : TeamTournamentTest, testing::WithParamInterface<double> {};
// The seconds between the two removals, so that Cy's falls into different moments of the work that
// Bob's game does after his own.
INSTANTIATE_TEST_SUITE_P(, RemovalsInARow, testing::Values(.1, .9, 1.5));

/// The better member follows while the game reads the rivals.
TEST_P(RemovalsInARow, TakeNoPointsFromTheFirst) {
    // Sixty teams and a slow connection make the reading of the rivals last. They have 1 point
    // each and don't affect the rank; it is the Bakers' 20 that Bob beats only together with Cy's
    // 30.
    for (int i = 0; i < 60; i++) rivals("Rivals" + std::to_string(i), 5, 1, "2027-01-15T00:00");
    visitWithWholeGame({&bob});
    bob.win(6);
    cy.win(30);
    itIs("2027-01-22T09:00");
    const int coins = bob.coins();
    bob.connection->delay = .25;
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    steps(GetParam());
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(5);
    EXPECT_EQ(bob.coins(), coins + 1000);
}

/// The player may be joining another team meanwhile, and play a tournament there before the reading has ended.
TEST_F(TeamTournamentTest, ReadingTheLastRivalsDisturbsNothingElse) {
    Batch teams;
    for (int i = 0; i < 40; i++) addRivals(teams, "Rivals" + std::to_string(i), 6, i);
    write(teams);
    steps(.5);
    EXPECT_TRUE(bob.open());
    itIs("2027-01-22T09:00");
    bob.use();
    bob.connection->delay = .1;
    // The reading starts here and is awaited only after the record has been replaced.
    const Answer<bool> read = bob.event->updateOpponents();
    TeamTournamentUsersClass next = *bob.event->record();
    // One tick is enough to make it another tournament. Only the own team is kept, so rivals that
    // the old reading still added would show in the size. The reading has to notice the change,
    // answer false and leave the new record alone.
    next.StartDate++;
    next.eventGrpTeams.resize(1);
    SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, next);
    EXPECT_FALSE(await(read));
    EXPECT_EQ(bob.event->record()->eventGrpTeams.size(), 1u);
}

TEST_F(TeamTournamentTest, AnOldScoreWithoutADateDoesNotCountForARival) {
    rivals("Bakers", 5, 40);
    // The 40 points have no date of their own, and this other date lies one day before the window.
    // They must be left over from an earlier tournament and count as 0.
    write(Batch().update(Paths::GetLBUserData("Bakers-0"),
                         {{"DailyLeaderBoardDate", Date::parse("2027-01-14T00:00")->ticks}}));
    steps(.5);
    EXPECT_TRUE(ann.open());
    EXPECT_EQ(ann.event->record()->eventGrpTeams.at(1).ReachScore, 0);
}

// Two devices on which the same player, Cy, is signed in. They share her account, but each has its
// own record of the event.
struct PlayerWithTwoDevices : TeamTournamentTest {
    TournamentPlayer phone{*this, "Cy"}, tablet{*this, "Cy"};
    // The two devices are destroyed before the list in the base class, which must not keep
    // pointers to them. Erasing does nothing for a device that a test has already taken out.
    ~PlayerWithTwoDevices() override {
        for (TournamentPlayer* device : {&phone, &tablet}) std::erase(devices, device);
    }
    void removeCy() {
        ann.use();
        EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
        steps(1);
    }
    // Brings a closed device back after the window. Its clock is set before the user is loaded, so
    // that the game already knows that the tournament is over when it learns what has happened to
    // the player.
    void wake(TournamentPlayer& device) {
        devices.push_back(&device);
        device.use();
        setClock("2027-01-22T09:00");
        EXPECT_TRUE(await(UserManager::loadCurrentUser()));
        steps(2);
    }
};
struct RemovalWithTwoDevices : PlayerWithTwoDevices, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, RemovalWithTwoDevices, testing::Bool());

/// The phone has seen the event before the tablet won the keys. It wakes up after the window, before the return, which
/// pays at once, or after it.
TEST_P(RemovalWithTwoDevices, LeavesTheShareToEither) {
    visitWithWholeGame({&phone, &tablet});
    std::erase(devices, &phone);
    tablet.win(30);
    removeCy();
    // coins() makes the phone the current device, so the tablet must be chosen again before its
    // clock is set and it joins.
    const int coins = phone.coins();
    if (GetParam()) wake(phone);
    tablet.use();
    setClock("2027-01-22T09:00");
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    steps(2);
    if (!GetParam()) wake(phone);
    // The order decides whether there is still a board to open on the phone, but not the amount:
    // in both cases the player ends up with 1000 coins more, counted from before the return.
    EXPECT_EQ(phone.open(), !GetParam());
    phone.settle();
    EXPECT_EQ(phone.coins(), coins + 1000);
    UserManager::UpdatedUserIfRequire();
    steps(1);
    tablet.use();
    EXPECT_FALSE(tablet.event->hasPrize()) << "it was paid on the phone";
}

/// The tablet has won most of the keys, but has never seen the event.
TEST_F(PlayerWithTwoDevices, GetsTheShareAfterARemovalWithoutAReturn) {
    visitWithWholeGame({&phone});
    phone.win(21);
    // The phone is closed before the tablet wins its 20 keys, so its record knows only its own 21.
    // The player's points are the sum of both, 41.
    std::erase(devices, &phone);
    startWholeGame(tablet);
    tablet.win(20);
    EXPECT_EQ(TournamentPoints.own(), 41);
    setClock("2027-01-22T08:00");
    removeCy();
    const int coins = phone.coins();
    wake(phone);
    // Waking up is enough: the phone neither opens the event nor settles it, and the share is
    // still paid.
    EXPECT_EQ(phone.coins(), coins + 1000);
}

struct TournamentReturn : TeamTournamentTest, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, TournamentReturn, testing::Bool());

/// Also after a visit in another team.
TEST_P(TournamentReturn, NeedsNoFurtherVisitForTheShare) {
    visitWithWholeGame({&cy});
    cy.win(30);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(1);
    cy.use();
    const auto join = [&](const std::string& id) {
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), id))));
        steps(1);
    };
    // Opening the event with the Bakers gives Cy's game a record for that team. After the return
    // it must not stand in the way of the result for her first team.
    if (GetParam()) {
        join("Bakers");
        EXPECT_TRUE(cy.open());
    }
    join(team);
    itIs("2027-01-22T09:00");
    cy.use();
    // Checked before the event is opened, because open() could fetch what is missing and hide that
    // the return had not restored the result.
    EXPECT_TRUE(cy.event->hasResult());
    EXPECT_TRUE(cy.open());
    EXPECT_EQ(cy.settle(), 1000);
}

TEST_F(TeamTournamentTest, WhoReturnsToARivalTeamAfterTheWindowTakesNoRank) {
    for (const char* id : {"Bakers", "Grillers"}) rivals(id, 5, 9, "2027-01-15T00:00");
    cy.use();
    startSocial();
    startTeamTournament();
    const auto join = [&](const char* id) {
        cy.use();
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), id))));
        steps(1);
    };
    for (const char* id : {"Bakers", "Grillers"}) {
        join(id);
        // Cy wins 40 keys in each team. With its own 9 points a team would have 49 if her keys
        // counted for it at the end, and would push Bob with his 45 to the second rank. The 1000
        // coins show that neither does.
        cy.win(40);
    }
    EXPECT_TRUE(bob.open());
    bob.win(45);
    itIs("2027-01-22T09:00");
    join("Bakers");
    EXPECT_TRUE(bob.open());
    EXPECT_EQ(bob.settle(), 1000);
}

TEST_F(TeamTournamentTest, WhoHasLeftARivalTeamAddsNothingToIt) {
    const Data begun = Date::parse("2027-01-15T00:00")->ticks, next = Date::parse("2027-02-15T00:00")->ticks;
    rivals("Bakers", 6, 500, "2027-01-15T00:00");  // all from the first member, a cheater
    // The Bakers have 500 + 20 = 520 points in January, so Ann is second with 30.
    write(Batch().update(Paths::GetLBUserData("Bakers-1"), {{"TrmScrore", 20}, {"TrmScoreDate", begun}}));
    EXPECT_TRUE(ann.open());
    ann.win(30);
    EXPECT_TRUE(ann.open());
    EXPECT_EQ(ann.rank(), 2);

    itIs("2027-02-15T10:00");
    write(Batch()
              .update(Paths::GetLBUserData("Bakers-0"), {{"TeamID", ""}})
              .update(Paths::GetLBUserData("Bakers-1"), {{"TrmScrore", 1}, {"TrmScoreDate", next}})
              .update(Paths::GetLBTeamData("Bakers"),
                      {{"TeamUserIDs", "Bakers-1,Bakers-2,Bakers-3,Bakers-4,Bakers-5"}, {"Member", 5}}));
    steps(.5);
    EXPECT_TRUE(ann.open());
    // The 500 are gone with the member who left. The other 20 remain, although the same player's
    // document already shows 1 point for February: a score of the next window must not replace the
    // one of the window being settled.
    EXPECT_EQ(ann.event->record()->eventGrpTeams[1].ReachScore, 20);
    EXPECT_EQ(ann.settle(), 1000);
}

TEST_F(TeamTournamentTest, NobodyGetsLessForAnEarlierLookAtTheRivals) {
    rivals("Bakers", 5, 40);
    rivals("Grillers", 5, 30, "2027-01-15T00:00");
    for (TournamentPlayer* player : {&ann, &bob}) EXPECT_TRUE(player->open());
    // 9 + 9 = 18 points are third behind 40 and 30, which is what Ann's record keeps. The changes
    // below come after her look and before Bob's.
    ann.win(9);
    bob.win(9);
    EXPECT_TRUE(ann.open());
    EXPECT_EQ(ann.rank(), 3);
    write(Batch()  // somebody leaves, and another one begins anew with the first visit
              .update(Paths::GetLBUserData("Bakers-4"), {{"TeamID", ""}})
              .update(Paths::GetLBTeamData("Bakers"),
                      {{"TeamUserIDs", "Bakers-0,Bakers-1,Bakers-2,Bakers-3"}, {"Member", 4}})
              .update(Paths::GetLBUserData("Grillers-0"), {{"TrmScrore", 0}}));
    rivals("Roasters", 4, 99, "2027-01-15T00:00");
    // Bob now sees the Bakers with too few members, the Grillers without points and the Roasters
    // not yet taking part. Both players must later arrive at the same first rank, whatever they
    // saw before. The Roasters' 99 points don't count, as the team was too small until the window
    // had ended.
    EXPECT_TRUE(bob.open());

    itIs("2027-01-22T10:00");
    write(Batch()  // the Roasters take part only from now on
              .set(Paths::GetLBUserData("Roasters-4"), {{"DisplayName", "New"}, {"TeamID", "Roasters"}})
              .update(Paths::GetLBTeamData("Roasters"),
                      {{"TeamUserIDs", "Roasters-0,Roasters-1,Roasters-2,Roasters-3,Roasters-4"}, {"Member", 5}}));
    steps(.5);
    for (TournamentPlayer* player : {&ann, &bob}) {
        EXPECT_TRUE(player->open());
        EXPECT_EQ(player->settle(), 1000);
    }
}

// Each case begins a tournament at one time and looks at it again at another. The first two test
// both sides of the midnight that ends the window. The last has the same day and month a year
// apart, which a comparison without the year would take for the same window.
TEST_F(TeamTournamentTest, ATournamentBelongsToTheWindowInWhichItBegan) {
    struct Case {
        const char *begun, *now;
        bool isOver;
    };
    for (const auto& [begun, now, isOver] :
         {Case{"2027-01-15T00:00", "2027-01-21T23:59:59", false}, Case{"2027-01-21T23:59:59", "2027-01-22T00:00", true},
          Case{"2027-02-16T10:00", "2027-03-16T10:00", true}, Case{"2027-03-16T10:00", "2027-05-16T10:00", true},
          Case{"2026-12-20T10:00", "2027-01-15T00:00", true}, Case{"2026-01-16T10:00", "2027-01-16T10:00", true}}) {
        itIs(begun);
        // Without the old record the next case begins a tournament of its own, again with 6 keys.
        // There are no rivals, so an ended one is worth 1000 coins.
        SPrefs::DeleteKey(Keys::TeamTournamentDataKey);
        EXPECT_TRUE(cy.open()) << begun;
        cy.win(6);
        itIs(now);
        EXPECT_TRUE(cy.open()) << now;
        EXPECT_EQ(cy.event->isOver(), isOver) << now;
        EXPECT_EQ(cy.total(), 6) << now;
        EXPECT_EQ(cy.settle(), isOver ? 1000 : 0) << now;
    }
}

TEST_F(TeamTournamentTest, ATeamNeedsFiveMembersToPlayButNotForItsResult) {
    ann.use();
    // The first call answers with the explanation and the later ones don't, so this check has to
    // come before the loop.
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info) << "at the first visit";
    for (const auto& [members, page] : {std::pair{1, TeamPage::None},
                                        {4, TeamPage::None},
                                        {5, TeamPage::Board},
                                        {9, TeamPage::Board},
                                        {10, TeamPage::Board}}) {
        CurrentTeam::Team()->Member = members;
        EXPECT_TRUE(ann.event->admitsPlayer());
        EXPECT_EQ(ann.event->choosePage(), page) << members << " members";
    }
    EXPECT_TRUE(ann.open());
    itIs("2027-01-22T00:00");
    ann.use();
    // A team that has become too small after the end still sees the board, because a result is
    // waiting. Once it is settled, the explanation of the event comes up again.
    CurrentTeam::Team()->Member = 4;
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Board);
    ann.settle();
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info) << "the event is over";
}

TEST_F(TeamTournamentTest, ABoardThatLoadsLongerThanAVisitIsReadyForTheNextOne) {
    // Hands out answers that stay open until the test gives them, and keeps them in a list. The
    // number of entries is the number of times the board was asked for.
    struct SlowTournament : TeamTournamentManager {
        TeamPage choosePage() override { return TeamPage::Board; }
        Answer<bool> loadBoard() override { return asked.emplace_back(); }
        std::vector<Answer<bool>> asked;
    };
    ann.use();
    auto& slow = state<StartChecks>().add<SlowTournament>();
    const auto visit = [&](double seconds) {
        ann.use();
        slow.open();
        steps(seconds);
        EXPECT_FALSE(slow.isVisited());
        return slow.asked.size();
    };
    // Twelve seconds pass without an answer, and the visit ends without the board. The answer
    // given afterwards serves the second visit, so the count stays at 1. Having been used, it
    // isn't kept for the third, which loads anew.
    EXPECT_EQ(visit(12), 1u);
    slow.asked.front().give(true);
    EXPECT_EQ(visit(1), 1u) << "it isn't loaded again";
    ann.use();
    slow.open();
    steps(1);
    EXPECT_EQ(slow.asked.size(), 2u) << "a later visit shows today's scores";
}

/// The listeners bring the last scores late.
TEST_F(TeamTournamentTest, AWindowThatEndsWhileTheBoardLoadsHasAllScoresInItsResult) {
    countMembers(5);
    rivals("Bakers", 5, 20);
    EXPECT_TRUE(ann.open());
    ann.win(7);
    // Bob's 20 keys are won before the end, but Ann's listeners tell her late. The clock passes
    // the end half a second into a slow opening, and the result must still be 7 + 20 = 27 rather
    // than the 7 known so far.
    ann.connection->hasLateSnapshots = true;
    bob.win(20);
    ann.use();
    ann.connection->delay = 1;
    ann.event->open();
    steps(.5);
    itIs("2027-01-22T00:00");
    steps(5);
    EXPECT_EQ(ann.total(), 27);
}

/// A leader or another device may bring the player into a team that the board has just chosen as a rival.
TEST_F(TeamTournamentTest, WhoseTeamChangesWhileTheBoardLoadsSeesEachTeamOnce) {
    Batch teams;
    for (int i = 0; i < 99; i++) addRivals(teams, "Rivals" + std::to_string(i), 6, i);
    write(teams);
    // The new device is the current one after its construction, so the clock and the load apply to
    // the tablet. Cy's first device is prepared after cy.use().
    TournamentPlayer tablet(*this, "Cy");
    setClock("2027-01-16T10:00");
    EXPECT_TRUE(await(state<APIHandler>().load()));
    cy.use();
    startSocial();
    startTeamTournament();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    const auto join = [&](const std::string& id) {
        tablet.use();
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), id))));
    };
    const auto visit = [&](double seconds) {
        cy.use();
        cy.event->open();
        steps(seconds);
    };
    join("Rivals0");
    steps(1);
    visit(1);  // the first one explains the event
    for (int i = 1; i <= 4; i++) {
        cy.connection->delay = .5;
        // With answers that take half a second, the visits of 0.5 to 2 seconds let the change of
        // team fall into a later stage of the loading each time.
        visit(.5 * i);
        const std::string last = "Rivals" + std::to_string(i - 1), next = "Rivals" + std::to_string(i);
        join(next);
        steps(8);
        cy.use();
        cy.connection->delay = 0;
        ASSERT_TRUE(cy.event->record()) << i;
        // A multiset keeps duplicates, which a set would hide. The new team must be there once, as
        // the own one and not as a rival too, and the team just left must have become a rival.
        std::multiset<std::string> ids;
        for (const TeamTournamentTeam& each : cy.event->record()->eventGrpTeams) ids.insert(each.TeamID);
        EXPECT_EQ(cy.event->record()->TeamId, next);
        EXPECT_EQ(ids.count(next), 1u) << i;
        EXPECT_EQ(ids.count(last), 1u) << i;
    }
}

TEST_F(TeamTournamentTest, PrizesGoToTheFirstRanksOnly) {
    struct Case {
        int points, ahead, coins;
    };
    ann.use();
    EXPECT_TRUE(ann.open());
    const TeamTournamentUsersClass begun = *ann.event->record();
    itIs("2027-01-22T00:00");
    int tournaments = 0;  // each needs a month of its own, because its share is paid once
    // Builds an ended tournament from the one begun above, with the given points of the player and
    // 50 for the team. Of the eight rivals, the first ones are ahead with 60 and the others level
    // with 50. A tie costs no rank, so the rank is ahead + 1.
    const auto result = [&](int points, int ahead) {
        TeamTournamentUsersClass record = begun;
        // The first call uses the month of the record itself, the second the month before, and so
        // on.
        record.StartDate = Date{begun.StartDate}.addMonths(-tournaments++).ticks;
        record.eventGrpUsers.front().ReachScore = points;
        record.eventGrpTeams.front().ReachScore = 50;
        for (int i = 0; i < 8; i++) {
            TeamTournamentTeam rivals;
            rivals.TeamID = std::to_string(i);
            rivals.ReachScore = i < ahead ? 60 : 50;
            record.eventGrpTeams.push_back(rivals);
        }
        ann.use();
        SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, record);
        return ann.settle();
    };
    // The ranks 1 to 5 bring 1000, 600, 400, 200 and 100 coins, and the sixth nothing. Four points
    // are too few even for the first rank.
    for (const auto& [points, ahead, coins] :
         {Case{5, 0, 1000}, {4, 0, 0}, {5, 1, 600}, {5, 2, 400}, {5, 3, 200}, {5, 4, 100}, {5, 5, 0}})
        EXPECT_EQ(result(points, ahead), coins) << points << " points, " << ahead << " teams ahead";

    // Each reward of a downloaded table is the prize of one rank.
    state<ABTestingEventsManager>().supply("TeamTournamnet",
                                           Data::fromJson(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":900},
            {"Rank":1,"RewardType":"Diamond","RewardAmount":45},{"Rank":2,"RewardType":"Coin","RewardAmount":20}])"));
    // The place in the table decides, not its "Rank": the second entry goes to the second rank
    // although it says 1. A player gets a thirtieth, rounded down: 900 coins become 30, 45
    // diamonds become 1, and 20 coins become 0.
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);
    EXPECT_EQ(result(5, 0), 30);
    EXPECT_EQ(result(5, 1), 0);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 1);
    EXPECT_EQ(result(5, 2), 0) << "a thirtieth of 20 coins";
}

TEST_F(TeamTournamentTest, TestersCanEndATournamentAndBeginTheNextInTheSameWindow) {
    EXPECT_TRUE(ann.open());
    ann.event->TestAdd10Score();
    EXPECT_EQ(ann.total(), 10);
    ann.event->IsTestFinished = true;
    EXPECT_EQ(ann.settle(), 1000);
    // The share has been paid, so this visit begins a new tournament in the same window. The 10
    // points of the ended one must not be carried over.
    EXPECT_TRUE(ann.open());
    EXPECT_EQ(ann.total(), 0);
    EXPECT_FALSE(ann.event->hasResult());
}

TEST_F(TeamTournamentTest, AShareClaimedWithoutAConnectionIsPaidOnce) {
    for (TournamentPlayer* player : {&ann, &bob}) EXPECT_TRUE(player->open());
    ann.win(7);
    itIs("2027-01-22T00:00");
    EXPECT_TRUE(ann.open());
    // Ann's device is the current one after her visit, so only she loses the connection. The share
    // is paid at once nevertheless, and a second attempt brings nothing. What is still to be sent
    // goes out with the update after the reconnection.
    state<InternetConnection>().setOnline(false);
    EXPECT_EQ(ann.settle(), 1000);
    EXPECT_EQ(ann.settle(), 0);
    state<InternetConnection>().setOnline(true);
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    EXPECT_TRUE(bob.open());
    EXPECT_EQ(bob.total(), 7) << "her points still count for the team";
}

TEST_F(TeamTournamentTest, ForeignScoresAndBrokenRecordsDoNoHarm) {
    rivals("Bakers", 5, -50);
    // The largest int leaves no room for any addition. If the sum wrapped around to a negative
    // number, Ann would be first instead of second. The Bakers with their negative score stay
    // behind her 0 points.
    rivals("Grillers", 5, std::numeric_limits<int>::max());
    write(Batch().update(Paths::GetLBTeamData("Bakers"), {{"LastUpdateTime", std::numeric_limits<int64_t>::max()}}));
    steps(.3);
    EXPECT_TRUE(ann.open());
    EXPECT_EQ(ann.rank(), 2);
    // An empty record, one without teams and one of another user. None may count as a result, and
    // the next visit must replace it with a proper one, in which Ann is second again.
    for (const char* text : {"{}", R"({"StartDate":5,"eventGrpTeams":[]})", R"({"CurrentUserID":"somebody"})"}) {
        ann.use();
        SPrefs::SetString(Keys::TeamTournamentDataKey, text);
        EXPECT_FALSE(ann.event->hasResult()) << text;
        EXPECT_TRUE(ann.open()) << text;
        EXPECT_EQ(ann.rank(), 2) << text;
    }
}

/// An opening must not grow with the world.
TEST_F(TeamTournamentTest, AmongAThousandTeamsAnOpeningReadsAHundredAndWritesOne) {
    ann.use();
    const std::string ownCountry = APIHandler::GetCurrentCountry();
    Batch world;
    for (int i = 0; i < 1000; i++) {
        const std::string id = "T" + std::to_string(i);
        addRivals(world, id, 1, i % 50);  // one member is enough to be found
        // This has to follow addRivals() in the batch, because it raises the member count from 1
        // to 5 on the document set there. A thousand teams that may take part then need only a
        // thousand players. Every other one is from Ann's country.
        world.update(Paths::GetLBTeamData(id), {{"Member", 5}, {"Country", i % 2 == 0 ? ownCountry : "Atlantis"}});
    }
    write(world);
    steps(1);
    ann.use();
    EXPECT_GT(AllTeams::Teams().all().size(), 100u);
    EXPECT_TRUE(ann.open());
    EXPECT_TRUE(ann.open());
    ann.win(3);
    UnsteadyDocuments& connection = *ann.connection;
    // Counted from here, so that neither the earlier visits nor the update of the 3 new keys is
    // included. This visit knows its rivals already and has a changed total to write: 100 queries
    // for 100 rivals and one commit.
    connection.queries = connection.commits = 0;
    EXPECT_TRUE(ann.open());
    steps(.3);
    EXPECT_EQ(ann.event->record()->eventGrpTeams.size(), 101u);
    EXPECT_EQ(connection.queries, 100);
    EXPECT_EQ(connection.commits, 1);
}

// ---- kills

namespace {

/// Ends one tournament after the other, each with a share of 1000 coins.
struct Winner : RestartedPlayer<TeamTournamentManager> {
    explicit Winner(const std::filesystem::path& folder) : RestartedPlayer(folder, Date::of(2027, 1, 23)) {}
    void play() {
        if (event->hasResult()) {
            event->settle(&world().scene());
            return;
        }
        TeamTournamentUsersClass record;
        record.StartDate = Date::of(2027, 1, 16).ticks;
        record.CurrentUserID = "Me";
        record.TeamId = "Cooks";
        record.eventGrpUsers.emplace_back().UserID = "Me";
        record.eventGrpUsers.front().ReachScore = 9;
        record.eventGrpTeams.emplace_back().TeamID = "Cooks";
        // The counter, the receipts and the record must change together. A kill in between could
        // otherwise leave a counted tournament that was never begun, or an old result without its
        // receipt, which would be paid again.
        SPrefs::transaction([&] {
            SPrefs::SetInt("test_tournaments", SPrefs::GetInt("test_tournaments") + 1);
            SPrefs::DeleteKey(Receipts::PaidReceipts);  // the next one is in the same window
            SaveCommonEventData::SaveData(Keys::TeamTournamentDataKey, record);
        });
    }
};

}  // namespace

TEST(KilledTournament, EachShareIsPaidOnce) {
    // The process id keeps runs at the same time apart. All players below use this folder one
    // after the other, and each is gone before the next one opens it.
    const auto folder = std::filesystem::temp_directory_path() / ("tournament-" + std::to_string(getpid()));
    int firstCoins = 0;
    {
        const Winner player(folder);
        firstCoins = MyDB::GetRewardData(RewardType::Coin);
    }
    // The fixed seed gives the same random numbers in each run of the test.
    std::mt19937 random(11);
    const int kills = killCount(30);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Winner player(folder);
            // Only an error of the game ends this loop by itself. Otherwise it goes on, one action
            // per frame, until the process is killed.
            while (player.game.errors() == 0) {
                player.game.step(1. / 60);
                beginFrame();
                player.play();
            }
        });
        const Winner player(folder);
        // The last tournament may have been begun but not yet paid, and then it still has a
        // result. With 5 begun and a result waiting, 4 are paid and the player must have 4000
        // coins more than at first. More coins mean a double payment, fewer a lost one.
        const int ended = SPrefs::GetInt("test_tournaments") - int(player.event->hasResult());
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), firstCoins + 1000 * ended);
    }
    {
        const Winner player(folder);
        // Makes sure that tournaments were really played between the kills. Without any, the sums
        // above would agree as well.
        EXPECT_GT(SPrefs::GetInt("test_tournaments"), kills);
    }
    std::filesystem::remove_all(folder);
}
