// Tests the rules of the Team Treasure with three players of one team, each on a device of their own.
#include <filesystem>
#include <random>

#include <unistd.h>

#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/receipts.h"
#include "engine/scene/world.h"
#include "events/framework/save_common_event_data.h"
#include "events/team/treasure/team_treasure.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "social/data/all_users_listener.h"
#include "social/data/current_team.h"
#include "social/data/own_progress_listener.h"
#include "social/start.h"
#include "support/kill_count.h"
#include "support/killed_process.h"
#include "support/team_event_test.h"

using namespace vantorel;

namespace {

using Keys = TeamEventKeys;

// One player's copy of the game. Several devices share the test process, so the methods call use()
// before they touch global state such as TreasureStars or MyDB, total() by way of open(). A test
// that uses such globals directly has to make sure that the right device is in use.
struct Hunter : SocialDevice {
    Hunter(SocialTest& test, const std::string& name) : SocialDevice(test, name, 100), test(&test) { start(); }
    void start() {
        use();
        state<GameCalendar>().load("calendar");
        // The event is added anew at each start, so the pointer from before a restart must not be
        // kept.
        event = &state<StartChecks>().add<TeamTreasure>();
    }
    // Brings the device back as a fresh start of the game would: start() must come first, because
    // it loads the calendar that is updated next and sets the event.
    void restart() {
        TestDevice::restart();
        start();
        state<GameCalendar>().update();
        startTeamTreasure();
    }
    /// Returns the page that the player sees after "Play" on the info popup.
    TeamPage open() {
        use();
        // The page depends on the team, so it has to be loaded before a page is chosen.
        EXPECT_TRUE(test->await(TeamEvent::loadTeam(false)));
        const TeamPage page = event->choosePage();
        // Info means that a hunt can be announced, and the second call stands for the tap on
        // "Play". A page other than Info is returned from the first call, so choosePage() isn't
        // run twice for it.
        return page == TeamPage::Info ? event->choosePage() : page;
    }
    void win(int stars) {
        use();
        TreasureStars.add(stars);
        UserManager::UpdatedUserIfRequire();
        // Gives the write time to reach the other devices. The steps can leave another device in
        // use, hence the second use() for whatever the test does next.
        test->steps(.3);
        use();
    }
    int owned(RewardType type) {
        use();
        return MyDB::GetRewardData(type);
    }
    // A null result from OpenBox() means that the box was refused, because it isn't reached, is
    // already paid, or the player hasn't helped.
    bool openBox(size_t box) {
        use();
        return event->OpenBox(box, &world().scene()) != nullptr;
    }
    // Collects what is waiting and publishes the result. Returns false if there was nothing to
    // pay, which the tests use to show that a second call pays nothing.
    bool close() {
        use();
        const bool isPaid = event->collect() != nullptr;
        UserManager::UpdatedUserIfRequire();
        test->steps(.3);
        use();
        return isPaid;
    }
    // Opens the event first, so the score comes from a newly loaded team. Another page than the
    // board fails the test, but the score is still returned.
    int total() {
        EXPECT_EQ(open(), TeamPage::Board);
        return event->GetTeamScore();
    }
    SocialTest* test;
    TeamTreasure* event = nullptr;
};

// Three members of one team on the second day of a window. Each of them opens the event here, so
// each has a hunt before the first star is won; the tests then only add stars and changes of the
// team.
struct TeamTreasureTest : TeamEventTest<Hunter> {
    TeamTreasureTest() : TeamEventTest("2027-01-02T10:00") {
        // With fewer than 10 members, the board may be shown but the players aren't admitted.
        countMembers(10);
        for (Hunter* player : {&ann, &bob, &cy}) EXPECT_EQ(player->open(), TeamPage::Board);
        steps(.5);
    }
};

}  // namespace

TEST_F(TeamTreasureTest, TheTeamsStarsOpenBoxesForThoseWhoHaveHelped) {
    ann.win(35);
    bob.win(4);
    EXPECT_EQ(cy.total(), 39);
    // 35 + 4 = 39, and the first box opens at 40.
    EXPECT_FALSE(ann.openBox(0)) << "one star is missing";
    bob.win(1);
    EXPECT_EQ(cy.total(), 40);
    EXPECT_FALSE(cy.openBox(0)) << "she has no star";
    EXPECT_FALSE(cy.close());

    // Ann's own device has to load the new total before it can open the box.
    EXPECT_EQ(ann.total(), 40);
    EXPECT_TRUE(ann.event->hasPrize());
    const int coins = ann.owned(RewardType::Coin);
    EXPECT_TRUE(ann.openBox(0));
    EXPECT_FALSE(ann.openBox(0));
    // The second box needs more than the 40 stars of the team.
    EXPECT_FALSE(ann.openBox(1));
    EXPECT_FALSE(ann.close()) << "nothing is left, and the ranks are paid after the window";
    EXPECT_EQ(ann.owned(RewardType::Coin), coins + 500);

    // Has to be read while Ann's device is in use, as the next line switches to Bob's. Her receipt
    // is then added to his, and he can still open the box: a receipt for one player doesn't count
    // as paid for another.
    const std::string paidToAnn = SPrefs::GetString(Receipts::PaidReceipts);
    EXPECT_EQ(bob.total(), 40);
    Receipts::add(paidToAnn);  // as if she had opened it on this device
    EXPECT_FALSE(bob.event->hasPrize());
    EXPECT_FALSE(bob.close()) << "closing collects only from 10 stars on";
    EXPECT_TRUE(bob.openBox(0)) << "by hand, one star is enough";

    ann.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    steps(.5);
    // The number is set again after a change of members, so that the team still admits its
    // players.
    countMembers(10);
    EXPECT_EQ(bob.total(), 5) << "Ann has left with her stars";
    ann.use();
    EXPECT_FALSE(ann.event->record());

    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    steps(.5);
    countMembers(10);
    EXPECT_EQ(ann.open(), TeamPage::Board);
    // Her 35 stars and Bob's 5 make 40 again. The stars count for the team once more, but the
    // receipt for the box is still there.
    EXPECT_EQ(ann.total(), 40) << "she has brought them back";
    EXPECT_FALSE(ann.openBox(0)) << "whoever changes teams doesn't get the same box again";
}

// Bob leaves by himself and Cy is removed by Ann. Both have fewer than the 10 stars that closing
// asks for, and still get the first box without opening it, since they can't come back for it.
TEST_F(TeamTreasureTest, WhoeverLeavesOrIsRemovedGetsTheBoxesThatTheTeamHasReached) {
    ann.win(40);
    bob.win(3);
    cy.win(1);
    for (Hunter* player : {&bob, &cy}) {
        countMembers(10);
        // 40 + 3 + 1 = 44 for Bob, and 41 for Cy, as Bob has taken his 3 along by then. The call
        // also puts the player's device in use for the lines that follow.
        EXPECT_GE(player->total(), 40);
        startTeamTreasure();  // listens to the end of the team
        const int coins = player->owned(RewardType::Coin);
        if (player == &bob) {
            EXPECT_TRUE(await(TeamMembership::leave()));
        } else {
            ann.use();
            EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
        }
        steps(.5);
        // owned() switches back to the player's device, on which the next two checks depend after
        // Ann's use() and the steps.
        EXPECT_EQ(player->owned(RewardType::Coin), coins + 500);
        EXPECT_FALSE(player->event->record());
        EXPECT_EQ(TreasureStars.own(), 0) << "the stars were won for the last team";
        EXPECT_EQ(stored(FirebaseDocumentPaths::GetLBUserData(player->id))["TeamTrmScore"].asInt(), 0);
    }
}

// Bob's first device is closed when he is removed, so it can't reset his stars. The new device has
// to begin at 0 for the new team, not at the 45 that were won for the old one.
TEST_F(TeamTreasureTest, WhoeverIsRemovedTakesNoStarsAlongOnAnotherDevice) {
    bob.win(45);
    std::erase(devices, &bob);  // his game is closed
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    // The same name makes this a second device of the same player. Its constructor puts it in use,
    // so setClock() applies to it.
    Hunter tablet(*this, "Bob");
    setClock("2027-01-02T10:00");
    tablet.restart();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    // The helpers work on the team in this field, so countMembers() needs the new one.
    team = CurrentUser::User()->TeamID;
    countMembers(10);
    tablet.win(1);
    // 1 and not 46: the 45 stars stay with the old team.
    EXPECT_EQ(stored(FirebaseDocumentPaths::GetLBUserData(bob.id))["TeamTrmScore"].asInt(), 1);
    EXPECT_LE(tablet.total(), 1);
    // The list holds plain pointers, so the tablet has to be taken out before it goes out of
    // scope.
    std::erase(devices, &tablet);
}

/// On a slow line, a player can learn of the removal before the game has read who has joined.
TEST_F(TeamTreasureTest, WhoHasJustJoinedCountsForWhoeverIsRemoved) {
    cy.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    countMembers(10);
    bob.win(3);
    startTeamTreasure();
    const int coins = bob.owned(RewardType::Coin);
    // From here on, Bob's device gets the news of the team late. It knows of his 3 stars, but not
    // of Cy's return or her 40.
    bob.connection->hasLateSnapshots = true;
    cy.use();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    countMembers(10);
    cy.win(40);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    bob.use();
    const Document record = await(documents()->get(FirebaseDocumentPaths::GetLBUserData(bob.id))).value;
    // Hands Bob his own record directly, so he learns of the removal first. The box is paid only
    // if the 40 stars he hasn't heard of are counted: 3 + 40 = 43.
    state<AllUsersListener>().takeOwn(record);
    steps(.5);
    EXPECT_EQ(bob.owned(RewardType::Coin), coins + 500);
}

// The team reaches 35 + 10 = 45, then falls back to 10 when Ann leaves. Bob's device last showed
// 35, but the box counts as reached and is paid when the loss is noticed, so opening it by hand is
// refused afterwards.
TEST_F(TeamTreasureTest, WhoLeavesTakesNoBoxAlong) {
    ann.win(35);
    EXPECT_EQ(bob.total(), 35);
    bob.win(10);  // the team has reached the box, and he hasn't looked yet
    const int coins = bob.owned(RewardType::Coin);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    countMembers(10);
    EXPECT_EQ(bob.total(), 10);
    EXPECT_EQ(bob.owned(RewardType::Coin), coins + 500);
    EXPECT_FALSE(bob.openBox(0));
}

namespace {

// One case of who is removed while Bob's game is closed. Cy's 40 stars still count for his box if
// she has no team now, even if he was removed as well, but not if she plays for another team.
struct Removal {
    const char* name;
    bool isBobRemoved;
    // Empty if she has no team.
    const char* teamOfCy;  // where she plays now
    int coins;             // that Bob gets
};
struct TeamTreasureRemoval : TeamTreasureTest, testing::WithParamInterface<Removal> {};

INSTANTIATE_TEST_SUITE_P(, TeamTreasureRemoval,
                         testing::Values(Removal{"OfAnother", false, "", 500}, Removal{"OfBoth", true, "", 500},
                                         Removal{"OfWhoPlaysElsewhere", false, "Bakers", 0}),
                         [](const auto& removal) { return removal.param.name; });

}  // namespace

// Bob closes his game before Cy wins, so his device has never seen the 43 stars of the team. After
// the restart it has to work out from the stored documents whether the box was reached.
TEST_P(TeamTreasureRemoval, TakesNoBoxFromWhoIsAway) {
    bob.win(3);
    std::erase(devices, &bob);  // his game is closed
    cy.win(40);
    std::erase(devices, &cy);
    ann.use();
    // Both removals go into one write, so there is no moment at which just one of them has
    // happened.
    Batch removal;
    changeTeam(removal, cy.id, {{"TeamID", GetParam().teamOfCy}});
    if (GetParam().isBobRemoved) changeTeam(removal, bob.id, {{"TeamID", ""}});
    write(removal);

    devices.push_back(&bob);
    const int coins = bob.owned(RewardType::Coin);
    bob.restart();
    EXPECT_TRUE(await(TeamEvent::loadTeam(false)));
    bob.event->refresh();
    EXPECT_EQ(bob.owned(RewardType::Coin), coins + GetParam().coins);
    EXPECT_EQ(bob.event->record() == nullptr, GetParam().isBobRemoved);
    // Bob's own 3 stars are left if he is still a member, whether or not Cy's had counted for the
    // box.
    EXPECT_EQ(bob.event->GetTeamScore(), GetParam().isBobRemoved ? 0 : 3);
}

namespace {

// Absence takes the fixture as an argument and the fixture takes Absence as its parameter, so one
// of them has to be declared ahead.
struct TeamTreasureReturn;
struct Absence {
    const char* name;
    void (*happens)(TeamTreasureReturn&);  // after the removal
};

/// The leader removes Cy, who has won 30 stars.
struct TeamTreasureReturn : TeamTreasureTest, testing::WithParamInterface<Absence> {
    // 5 + 30 = 35 stars stay below the first box, so no payment mixes with what the tests check.
    // The listeners run on all three devices before the first star.
    TeamTreasureReturn() {
        for (Hunter* player : {&ann, &bob, &cy}) startWholeGame(*player);
        ann.win(5);
        cy.win(30);
    }
    // The tablet is destroyed before the base class with its list of devices, so it has to leave
    // the list first.
    ~TeamTreasureReturn() override {
        if (tablet) std::erase(devices, tablet.get());
    }
    static void startWholeGame(Hunter& player) {
        player.use();
        startSocial();
        startTeamTreasure();
    }
    // A second device of Cy, with the same name but no local data of its own. What it knows of her
    // stars has to come from the stored documents.
    void useTablet() {
        tablet = std::make_unique<Hunter>(*this, "Cy");
        setClock("2027-01-02T10:00");
        startWholeGame(*tablet);
        EXPECT_TRUE(await(state<APIHandler>().load()));
    }
    // Reads the stored document, not what a device believes.
    int published() { return stored(FirebaseDocumentPaths::GetLBUserData(cy.id))["TeamTrmScore"].asInt(); }
    std::unique_ptr<Hunter> tablet;
};

// What happens between the removal and the return. Whatever it is, the test expects the same 30
// stars afterwards.
const Absence Absences[] = {
    {"AtOnce", [](TeamTreasureReturn&) {}},
    {"Later", [](TeamTreasureReturn& test) { test.steps(3); }},
    {"AfterTheWindow", [](TeamTreasureReturn& test) { test.itIs("2027-01-08T10:00"); }},
    {"AfterWinsWithoutATeam",
     [](TeamTreasureReturn& test) {
         test.steps(1);
         // Stars won without a team belong to no hunt, so 30 are published after the return and
         // not 34.
         test.cy.win(4);
     }},
    {"FromAnotherTeam",
     [](TeamTreasureReturn& test) {
         test.steps(1);
         test.cy.use();
         EXPECT_TRUE(test.await(TeamMembership::create(teamForm("Bakers"))));
         test.cy.win(7);
         EXPECT_EQ(test.published(), 7) << "nothing comes along into another team";
     }},
    {"ByTheLeader",
     [](TeamTreasureReturn& test) {
         test.steps(1);
         const std::string others = test.stored(FirebaseDocumentPaths::GetLBTeamData(test.team))["TeamUserIDs"].text();
         // Team and player are changed in one batch, and no device of Cy calls join(). The test
         // finds her in the team already and skips its own join.
         test.write(
             Batch()
                 .update(FirebaseDocumentPaths::GetLBTeamData(test.team), {{"TeamUserIDs", others + "," + test.cy.id}})
                 .update(FirebaseDocumentPaths::GetLBUserData(test.cy.id), {{"TeamID", test.team}}));
         test.steps(1);
     }},
    {"WithTwoDevices", [](TeamTreasureReturn& test) { test.useTablet(); }},
    {"WithANewDevice",
     [](TeamTreasureReturn& test) {
         // Her first device no longer runs, so the tablet alone has to bring the stars back.
         std::erase(test.devices, &test.cy);
         test.useTablet();
     }},
    {"WithAnEarlierVersionThatPublishesTheStarsAgain",
     [](TeamTreasureReturn& test) {
         test.steps(1);
         // The 30 stars stand in her document again before she returns. They must not be added to
         // the ones that are kept for her, which would make 60.
         test.write(Batch().update(FirebaseDocumentPaths::GetLBUserData(test.cy.id),
                                   {{"TeamTrmScore", 30}, {"TeamTrmScoreDate", Date::of(2027, 1, 1).ticks}}));
     }},
};
INSTANTIATE_TEST_SUITE_P(, TeamTreasureReturn, testing::ValuesIn(Absences),
                         [](const auto& absence) { return absence.param.name; });

}  // namespace

TEST_P(TeamTreasureReturn, BringsBackTheStarsThatWereWonForTheTeam) {
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    GetParam().happens(*this);
    Hunter& player = tablet ? *tablet : cy;
    player.use();
    // The leader may have put her back already.
    if (stored(FirebaseDocumentPaths::GetLBUserData(cy.id))["TeamID"] != team)
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    countMembers(10);
    EXPECT_EQ(published(), 30);
    EXPECT_EQ(ann.total(), 35);
    // After the window there is no hunt to go on with; the 30 stars and the total of 35 are all
    // there is to check.
    if (!ann.event->isRunning()) return;
    // One more star shows that the device counts on from 30 and doesn't begin anew: 31 for her and
    // 5 + 31 = 36 for the team.
    player.win(1);
    EXPECT_EQ(player.total(), 36) << "the first visit since goes on with them";
    EXPECT_EQ(player.event->GetUserScore(), 31);
}

// When Cy has played for another team: not at all, before she won her stars for this one, or after
// her removal from it.
enum class Elsewhere { Never, Before, Since };
struct RemovalFromAHunt : TeamTreasureTest, testing::WithParamInterface<Elsewhere> {
    // Joins with the device in use, which has to be Cy's. Both callers see to that with a call on
    // cy just before.
    void joinCooks() {
        EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
        steps(1);
    }
    void playFor(const char* otherTeam, int stars) {
        cy.use();
        EXPECT_TRUE(await(TeamMembership::create(teamForm(otherTeam))));
        cy.win(stars);
    }
};
INSTANTIATE_TEST_SUITE_P(, RemovalFromAHunt, testing::Values(Elsewhere::Never, Elsewhere::Before, Elsewhere::Since));

TEST_P(RemovalFromAHunt, JustBeforeTheEndCostsNoRankUnlessThePlayerHasWonAsMuchElsewhereSince) {
    // Her 30 stars are the most in the team, so she is first as long as they count. The 40 for
    // "Diner" came earlier and change nothing; 30 for "Bakers" after the removal are as many as
    // she had here, and take the rank.
    const bool keepsRank = GetParam() != Elsewhere::Since;
    for (Hunter* player : {&ann, &bob, &cy}) {
        player->use();
        startSocial();
        startTeamTreasure();
    }
    if (GetParam() == Elsewhere::Before) {
        cy.use();
        EXPECT_TRUE(await(TeamMembership::leave()));
        playFor("Diner", 40);
        joinCooks();
    }
    bob.win(20);
    cy.win(30);
    // One minute before the end, so the removal still falls into the window and the return after
    // it.
    itIs("2027-01-07T23:59");
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(1);
    if (GetParam() == Elsewhere::Since) playFor("Bakers", 30);
    itIs("2027-01-08T00:01");
    steps(1);
    const int diamonds = cy.owned(RewardType::Diamond);
    joinCooks();
    // The prize for the first rank is 25 diamonds. The second visit shows that it isn't paid
    // again.
    for (int visit = 0; visit < 2; visit++) {
        cy.open();
        cy.close();
        EXPECT_EQ(cy.owned(RewardType::Diamond), diamonds + (keepsRank ? 25 : 0)) << "visit " << visit;
    }
    bob.open();
    // 20 + 30 = 50 on Bob's device too, so both agree on whether Cy's stars count.
    EXPECT_EQ(bob.event->GetTeamScore() >= 50, keepsRank);
}

/// An earlier version of the game on her other device goes on with the visit only if the document has it.
TEST_F(TeamTreasureTest, AVisitWithoutAStarIsPublishedAgainAfterAReturn) {
    for (Hunter* player : {&ann, &cy}) {
        player->use();
        startSocial();
        startTeamTreasure();
        state<OwnProgressListener>().follow();
    }
    const auto published = [&] { return stored(FirebaseDocumentPaths::GetLBUserData(cy.id))["TeamTrmScoreDate"]; };
    // Cy has visited but won nothing, so the date is the one trace of her hunt in the document.
    const Data visited = published();
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(1);
    EXPECT_EQ(published(), 0);
    const std::string others = stored(FirebaseDocumentPaths::GetLBTeamData(team))["TeamUserIDs"].text();
    write(Batch()
              .update(FirebaseDocumentPaths::GetLBTeamData(team), {{"TeamUserIDs", others + "," + cy.id}})
              .update(FirebaseDocumentPaths::GetLBUserData(cy.id), {{"TeamID", team}}));
    steps(1);
    // The date of the first visit has to come back, not the time of the return.
    EXPECT_EQ(published(), visited);
}

// The parameter is how many requests succeed before the failures begin, from 0 to 6, so that the
// loading is interrupted at a different point in each case.
struct FailedRequests : TeamTreasureTest, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, FailedRequests, testing::Range(0, 7));

TEST_P(FailedRequests, CostNoBoxOfATeamThatHasRemovedThePlayer) {
    bob.win(12);
    std::erase(devices, &bob);  // his game is closed
    cy.win(40);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    devices.push_back(&bob);
    const int coins = bob.owned(RewardType::Coin);
    // The first start meets two failures and late news, the second one none. However far the first
    // one came, both together have to pay the box exactly once: 500 coins, neither 0 nor 1000.
    for (const int failures : {2, 0}) {
        bob.restart();
        bob.connection->hasLateSnapshots = failures > 0;
        bob.connection->successes = GetParam();
        bob.connection->failures = failures;
        // Not awaited, since its requests may fail. The steps give it time instead.
        state<APIHandler>().load();
        steps(3);
    }
    EXPECT_EQ(bob.owned(RewardType::Coin), coins + 500);
}

// Bob's device last saw Cy ahead with 31 to his 30. She is removed while both games are closed.
// Her stars still count for the total, but she no longer holds a rank, so Bob is first.
TEST_F(TeamTreasureTest, WhoWasRemovedTakesNoRankFromWhoWasAway) {
    cy.win(31);
    bob.win(30);
    EXPECT_EQ(bob.total(), 61);
    std::erase(devices, &bob);
    std::erase(devices, &cy);
    ann.use();
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(cy.id), {{"TeamID", ""}, {"TeamTrmScore", 32}}));
    itIs("2027-01-08T00:00");
    devices.push_back(&bob);
    bob.restart();
    // At least 30 + 31; her document has 32 by now.
    EXPECT_GE(bob.total(), 61);
    EXPECT_EQ(bob.event->GetRank(), 0);
}

// The tablet has 60 stars for the old team and was closed when Bob changed teams. When it starts
// again, it must not publish them over the 50 for the new team, but take over those 50 and go on
// from there.
TEST_F(TeamTreasureTest, ADeviceThatStillKnowsTheLastTeamKeepsTheStarsOfTheNext) {
    Hunter tablet(*this, "Bob");
    setClock("2027-01-02T10:00");
    EXPECT_EQ(tablet.open(), TeamPage::Board);
    tablet.win(60);
    std::erase(devices, &tablet);

    bob.restart();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    team = CurrentUser::User()->TeamID;
    countMembers(10);
    EXPECT_EQ(bob.open(), TeamPage::Board);
    EXPECT_EQ(bob.event->GetUserScore(), 0);
    bob.win(50);

    devices.push_back(&tablet);
    tablet.restart();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    steps(.5);
    EXPECT_EQ(stored(FirebaseDocumentPaths::GetLBUserData(bob.id))["TeamTrmScore"], 50);
    tablet.win(1);
    EXPECT_EQ(tablet.open(), TeamPage::Board);
    EXPECT_EQ(tablet.event->GetUserScore(), 51);
}

// Two devices of Ann add to the same count: 3 on the first, 50 on the tablet and 1 more on the
// first make 54.
TEST_F(TeamTreasureTest, ADeviceThatIsOpenMeanwhileAddsItsStars) {
    ann.use();
    startTeamTreasure();
    ann.win(3);
    Hunter tablet(*this, "Ann");
    setClock("2027-01-02T10:00");
    EXPECT_EQ(tablet.open(), TeamPage::Board);
    ann.use();
    state<OwnProgressListener>().follow();
    tablet.win(50);
    ann.win(1);
    const auto published = [&] { return stored(FirebaseDocumentPaths::GetLBUserData(ann.id))["TeamTrmScore"].asInt(); };
    EXPECT_EQ(published(), 54);

    ann.connection->hasLateSnapshots = true;
    tablet.win(7);
    ann.use();
    // A receipt gives the device something to write without a new star. It still believes in 54
    // stars, which must not replace the 60 that the tablet has published: 3 + 50 + 7.
    Receipts::add("Gift");
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    EXPECT_EQ(published(), 60) << "this device hasn't learned of the last ones";
    std::erase(devices, &tablet);
}

// The tablet was constructed last and is in use, so it is the one that joins again, while Bob's
// first device gets the news late. The star won there can't be assigned to the new membership and
// must leave the tablet's 9 as they are.
TEST_F(TeamTreasureTest, ADeviceThatHasNotReadOfTheNextTeamLeavesItsStarsAlone) {
    bob.use();
    startTeamTreasure();
    EXPECT_TRUE(await(TeamMembership::leave()));
    Hunter tablet(*this, "Bob");
    setClock("2027-01-02T10:00");
    bob.connection->hasLateSnapshots = true;
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    countMembers(10);
    EXPECT_EQ(tablet.open(), TeamPage::Board);
    tablet.win(9);
    bob.win(1);
    EXPECT_EQ(stored(FirebaseDocumentPaths::GetLBUserData(bob.id))["TeamTrmScore"].asInt(), 9);
    std::erase(devices, &tablet);
}

/// The player's record arrives later than the sign-in.
TEST_F(TeamTreasureTest, WhoSignsInAgainGoesOnWithTheHunt) {
    bob.use();
    startSocial();
    startTeamTreasure();
    bob.win(30);
    state<SignInFlow>().signOut(SignInPlatform::Google);
    bob.signIn(*this, "Bob");
    EXPECT_TRUE(await(TeamEvent::loadTeam(false)));
    // Signing out must not cost the hunt: once the team is loaded, it has to be there again.
    EXPECT_TRUE(bob.event->record());
}

TEST_F(TeamTreasureTest, ANewAccountOnASharedDeviceBeginsWithoutStars) {
    bob.use();
    startSocial();
    startTeamTreasure();
    bob.win(45);
    state<SignInFlow>().signOut(SignInPlatform::Google);
    steps(.5);
    // Two writes, so that the second one meets a record that exists already. Neither may carry
    // Bob's 45 stars into the guest's record, from which Dora's account would get them.
    for (const char* receipt : {"Gift", "Next gift"}) {  // the first write makes the guest's record
        bob.use();
        Receipts::add(receipt);
        UserManager::UpdatedUserIfRequire();
        steps(.5);
    }
    bob.signIn(*this, "Dora");
    steps(.5);
    bob.use();
    EXPECT_EQ(TreasureStars.own(), 0);
}

// Stars and record belong to a player, not to the device: they vanish while Bob is signed in and
// are back with Ann, whose box can still be opened.
TEST_F(TeamTreasureTest, TheBoxesWaitWhileAnotherPlayerUsesTheDevice) {
    ann.win(40);
    EXPECT_EQ(ann.total(), 40);
    startTeamTreasure();
    CurrentTeam::changePlayer();
    for (const std::string& player : {bob.id, ann.id}) {
        // The id has to be stored before changePlayer(), so that the change finds the new player.
        SPrefs::SetString(DBKeys::Login_UserID, player);
        CurrentTeam::changePlayer();
        EXPECT_EQ(TreasureStars.own(), player == ann.id ? 40 : 0);
        EXPECT_EQ(ann.event->record() != nullptr, player == ann.id);
    }
    EXPECT_TRUE(ann.openBox(0));
}

TEST_F(TeamTreasureTest, AfterTheWindowAllSettleWithTheSameTotalAndRankInAnyOrder) {
    ann.win(100);
    bob.win(60);
    cy.win(12);
    EXPECT_EQ(ann.total(), 172);
    itIs("2027-01-08T00:00");
    // Won after the end, so these 300 must not show up in the total of 172.
    ann.win(300);
    // Checks one player's result and collects it. Ranks begin at 0. The 172 stars reach two boxes,
    // worth 500 coins and 15 diamonds, and the rank adds its own prize: Ann gets 15 + 25 = 40
    // diamonds.
    const auto settle = [&](Hunter& player, int rank, int diamonds) {
        EXPECT_EQ(player.total(), 172);
        EXPECT_EQ(player.event->GetRank(), rank);
        EXPECT_TRUE(player.event->isOver() && player.event->hasPrize());
        const int coins = player.owned(RewardType::Coin), before = player.owned(RewardType::Diamond);
        EXPECT_TRUE(player.close());
        EXPECT_FALSE(player.close());
        EXPECT_EQ(player.owned(RewardType::Coin), coins + 500);
        EXPECT_EQ(player.owned(RewardType::Diamond), before + 15 + diamonds);
        EXPECT_FALSE(player.event->hasPrize());
    };
    settle(cy, 2, 10);
    settle(bob, 1, 15);
    EXPECT_EQ(bob.open(), TeamPage::Info) << "the event is over";

    // Ann returns in the next window, in which Bob has begun anew.
    itIs("2027-02-02T10:00");
    EXPECT_EQ(bob.total(), 0);
    bob.win(2);
    // Bob's document already has the 2 stars of the new window. Ann's old hunt still has to settle
    // with 172 and the first rank, as it did for the others a month before.
    settle(ann, 0, 25);
    // Her next hunt begins without the 300 stars that she won between the windows.
    EXPECT_EQ(ann.total(), 2);
    EXPECT_EQ(ann.event->GetUserScore(), 0);
    ann.win(3);
    EXPECT_EQ(bob.total(), 5);
}

/// After an interruption, the listeners bring the news late. A box is lost when the hunt is settled without them.
TEST_F(TeamTreasureTest, AResultCountsWhatTheTeamHasWonDuringAnInterruption) {
    cy.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    countMembers(10);
    ann.win(12);
    // 12 + 20 = 32 stay below the first box. Only Cy's 20, won while Ann is offline, bring the
    // team to 52.
    bob.win(20);
    EXPECT_EQ(ann.total(), 32);
    ann.connection->offline = true;
    state<InternetConnection>().setOnline(false);
    cy.use();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    cy.win(20);
    itIs("2027-01-08T08:00");
    // The connection belongs to the device in use, so Ann's has to be chosen before it goes
    // online.
    ann.use();
    ann.connection->offline = false;
    ann.connection->hasLateSnapshots = true;
    state<InternetConnection>().setOnline(true);

    // The answers take longer than a visit waits, and are there for the next one.
    ann.connection->delay = 6;
    // The first visit gives up waiting and shows the old 32. The 12 seconds are enough for the
    // answers to arrive, so the second one shows 52. Until then the hunt must not be settled, or
    // the box would be lost.
    for (const int total : {32, 52}) {
        ann.use();
        ann.event->open();
        steps(12);
        ann.use();
        EXPECT_FALSE(ann.event->isVisited());
        EXPECT_EQ(ann.event->GetTeamScore(), total);
    }
    const int coins = ann.owned(RewardType::Coin);
    EXPECT_TRUE(ann.close());
    EXPECT_EQ(ann.owned(RewardType::Coin), coins + 500);
}

// Each device works out the ranks by itself, so a tie has to be broken the same way on both.
// Otherwise two players could claim the same prize; the sum of 1 allows only ranks 0 and 1.
TEST_F(TeamTreasureTest, EqualMembersHaveTheSameRanksOnEveryDevice) {
    const auto rankOf = [](Hunter& player) {
        player.total();
        return player.event->GetRank();
    };
    ann.win(60);
    bob.win(60);
    EXPECT_EQ(rankOf(ann) + rankOf(bob), 1) << "one is the first, the other the second";
}

TEST_F(TeamTreasureTest, AHuntBelongsToTheWindowInWhichItBegan) {
    struct Case {
        const char *begun, *now;
        bool isOver;
    };
    // A window runs from the first of a month to the end of the seventh. The cases cover both
    // edges, the following month, a later month, the turn of the year, and the same day a year
    // later, which is another window.
    for (const auto& [begun, now, isOver] :
         {Case{"2027-01-01T00:00", "2027-01-07T23:59:59", false}, Case{"2027-02-07T23:59:59", "2027-02-08T00:00", true},
          Case{"2027-03-02T10:00", "2027-04-02T10:00", true}, Case{"2027-04-02T10:00", "2027-06-02T10:00", true},
          Case{"2026-12-02T10:00", "2027-01-01T00:00", true}, Case{"2026-01-02T10:00", "2027-01-02T10:00", true}}) {
        itIs(begun);
        cy.use();
        // Without a record, the next visit begins a hunt at the time that was just set.
        SPrefs::DeleteKey(Keys::TeamTreasureDataKey);
        EXPECT_EQ(cy.open(), TeamPage::Board) << begun;
        cy.win(45);
        itIs(now);
        EXPECT_EQ(cy.total(), 45) << now;
        EXPECT_EQ(cy.event->isOver(), isOver) << now;
        // The first box alone while the hunt runs, and the rank's prize with it once it is over.
        EXPECT_EQ(cy.event->waitingRewards().size(), isOver ? 2u : 1u) << now;
        EXPECT_TRUE(cy.close()) << now;
        // Collecting during the window keeps the hunt; collecting after it ends it.
        EXPECT_EQ(cy.event->record() == nullptr, isOver) << now;
    }
}

TEST_F(TeamTreasureTest, TheTeamsSizeDecidesWhoCanPlay) {
    // Below 5 members there is no page, from 5 the board is shown, and from 10 the player can take
    // part.
    for (const auto& [members, page, canPlay] : {std::tuple{4, TeamPage::None, false},
                                                 {5, TeamPage::Board, false},
                                                 {9, TeamPage::Board, false},
                                                 {10, TeamPage::Board, true}}) {
        countMembers(members);
        EXPECT_EQ(ann.open(), page) << members;
        EXPECT_EQ(ann.event->admitsPlayer(), canPlay) << members;
    }
    countMembers(4);
    ann.win(50);
    itIs("2027-01-08T00:00");
    EXPECT_EQ(ann.open(), TeamPage::Board) << "a prize doesn't wait for new members";
    EXPECT_TRUE(ann.close());
    itIs("2027-02-02T00:00");
    ann.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    steps(.5);
    ann.use();
    // Called directly, since open() would pass over the first Info page. Without a team, "Play"
    // leads back to it.
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info);
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info) << "it helps to find a team";
}

// The box is paid by hand while offline, so closing after the end pays just the prize for the
// rank. Settling removes the hunt on Ann's device, but her 41 stars still have to reach the team
// once she is online.
TEST_F(TeamTreasureTest, WhatIsClaimedWithoutAConnectionIsPaidOnceAndStillCounts) {
    ann.win(41);
    EXPECT_EQ(ann.total(), 41);
    state<InternetConnection>().setOnline(false);
    EXPECT_TRUE(ann.openBox(0));
    itIs("2027-01-08T00:00");
    EXPECT_TRUE(ann.close());
    EXPECT_FALSE(ann.close());
    ann.use();
    state<InternetConnection>().setOnline(true);
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    bob.use();
    EXPECT_TRUE(await(TeamEvent::loadTeam(false)));
    bob.event->refresh();
    EXPECT_EQ(bob.event->GetTeamScore(), 41);
}

TEST_F(TeamTreasureTest, ADownloadedTableReplacesBoxesAndPrizes) {
    ann.use();
    const auto supply = [](const char* rows) {
        state<ABTestingEventsManager>().supply("TeamTreasure", Data::fromJson(rows));
        return teamTreasureData();
    };
    // The rows are out of order, as Rank decides which box each one fills: rank 1 is the first.
    // The third box and the prizes have no row here and keep their built-in values, 400 stars and
    // 25 diamonds.
    TeamTreasureData data = supply(R"([{"Rank":2,"Target":70,"RewardType":"Coin","RewardAmount":7},
        {"Rank":1,"Target":30,"RewardType":"Coin","RewardAmount":3}])");
    EXPECT_EQ(data.boxes[0].GoalScore, 30);
    EXPECT_EQ(data.boxes[1].ContainsRewards.at(0).Amount, 7);
    EXPECT_EQ(data.boxes[2].GoalScore, 400);
    EXPECT_EQ(data.givenRewards.at(0).Amount, 25);
}

TEST_F(TeamTreasureTest, TestersCanEndAHuntAndBeginTheNextInTheSameWindow) {
    ann.use();
    // Four times 10 stars reach the first box, so there is something to collect.
    for (int i = 0; i < 4; i++) ann.event->TestAdd10Score();
    EXPECT_EQ(ann.event->GetTeamScore(), 40);
    ann.event->IsTestFinished = true;
    EXPECT_TRUE(ann.close());
    EXPECT_FALSE(ann.event->record());
    // The same window would normally go on with the old hunt. Here a new one begins at 0, and the
    // tester's flag no longer ends it.
    EXPECT_EQ(ann.total(), 0);
    EXPECT_FALSE(ann.event->isOver());
}

TEST_F(TeamTreasureTest, ForeignScoresAndBrokenRecordsDoNoHarm) {
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(bob.id), {{"TeamTrmScore", -50}}));
    // Adding Ann's star to the largest int would overflow, so the sum has to be limited to the 400
    // of the last box.
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(cy.id),
                         {{"TeamTrmScore", std::numeric_limits<int>::max()}}));
    steps(.3);
    ann.win(1);
    EXPECT_EQ(ann.total(), 400) << "the last box ends the count";
    // An empty record, one with an early date and a single claim, and one of another player.
    for (const char* text : {"{}", R"({"StartDate":5,"claims":[true]})", R"({"CurrentUserID":"somebody"})"}) {
        ann.use();
        SPrefs::SetString(Keys::TeamTreasureDataKey, text);
        // Checked before open(), which replaces the broken record with a new hunt.
        EXPECT_FALSE(ann.event->hasPrize()) << text;
        EXPECT_FALSE(ann.close()) << text;
        EXPECT_EQ(ann.open(), TeamPage::Board) << text;
        EXPECT_EQ(ann.event->GetUserScore(), 0) << text;
    }
}

// ---- kills

namespace {

// Counts the hunts in the same storage as the records, so the number outlasts a killed process.
constexpr const char* Hunts = "test_hunts";
// The first two boxes give 500 coins and 15 diamonds and the first prize 25 diamonds, which leaves
// 3000 coins and 30 diamonds for the third box.
constexpr int CoinsOfHunt = 3500, DiamondsOfHunt = 70;  // all boxes and the first prize

/// Ends one hunt after the other. Each box is opened by hand or collected at the end.
struct LuckyHunter : RestartedPlayer<TeamTreasure> {
    // The date is after the window of the hunts made in play(), so collecting also pays the rank
    // and ends the hunt.
    explicit LuckyHunter(const std::filesystem::path& folder) : RestartedPlayer(folder, Date::of(2027, 1, 9)) {}
    void play(int step) {
        if (event->record() && step % 3 != 0) {
            // The index runs from 0 to 3 but there are three boxes, so some calls ask for one that
            // doesn't exist. Starting at step 0: a hunt begins, steps 1 and 2 open the second and
            // third box, step 3 collects the rest, and step 4 begins the next hunt.
            event->OpenBox(size_t(step) % 4, &world().scene());
            return;
        }
        if (event->record()) {
            event->collect();
            return;
        }
        TeamTreasureUsersClass record;
        record.StartDate = Date::of(2027, 1, 2).ticks;
        record.CurrentUserID = "Me";
        record.TeamId = "Cooks";
        record.claims.resize(3);
        record.eventGrpUsers.emplace_back().UserID = "Me";
        // Enough for all three boxes, and as the single player of the team she is first.
        record.eventGrpUsers.front().ReachScore = 400;
        // Counter, receipts and record change together. If a kill could come between them, a hunt
        // might be counted without existing, or meet the receipts of the last one and not be paid.
        SPrefs::transaction([&] {
            SPrefs::SetInt(Hunts, SPrefs::GetInt(Hunts) + 1);
            SPrefs::DeleteKey(Receipts::PaidReceipts);  // the next one is in the same window
            SaveCommonEventData::SaveData(Keys::TeamTreasureDataKey, record);
        });
    }
};

}  // namespace

TEST(KilledTreasure, EachBoxAndPrizeIsPaidOnce) {
    // The process id keeps test runs at the same time out of each other's folders.
    const auto folder = std::filesystem::temp_directory_path() / ("treasure-" + std::to_string(getpid()));
    int coins = 0, diamonds = 0;
    {
        // Notes the amounts before the first hunt, and is gone before the first run opens the same
        // folder.
        LuckyHunter player(folder);
        coins = MyDB::GetRewardData(RewardType::Coin);
        diamonds = MyDB::GetRewardData(RewardType::Diamond);
        player.game.step(1. / 60);
    }
    // A fixed seed, so a failure can be repeated.
    std::mt19937 random(7);
    for (int run = killCount(30); run > 0 && !testing::Test::HasFailure(); run--) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            LuckyHunter player(folder);
            // Has no end of its own except an error; the kill is what normally stops it.
            for (int step = 0; player.game.errors() == 0; step++) {
                player.game.step(1. / 60);
                beginFrame();
                player.play(step);
            }
        });
        LuckyHunter player(folder);
        // Finishes a hunt that the kill has interrupted, so each counted hunt is now fully paid.
        // After 3 hunts, for example, exactly 10500 coins and 210 diamonds must have been added:
        // less means a lost reward, more a double one.
        player.event->collect();
        const int hunts = SPrefs::GetInt(Hunts);
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin) - coins, hunts * CoinsOfHunt);
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond) - diamonds, hunts * DiamondsOfHunt);
        player.game.step(1. / 60);
    }
    std::filesystem::remove_all(folder);
}
