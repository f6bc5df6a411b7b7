// Tests the rules of the Team Quest with three players of one team, each on a device of their own.
#include <algorithm>
#include <functional>
#include <set>

#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "events/framework/calendar.h"
#include "events/framework/event_open_time_controller.h"
#include "events/team/quest/team_quest_detail_popup.h"
#include "events/team/quest/team_quest_event.h"
#include "events/team/quest/team_quest_popup.h"
#include "events/team/team_event_info_popup.h"
#include "progression/progress_keys.h"
#include "records/documents/document_paths.h"
#include "rewards/payout.h"
#include "social/data/current_team.h"
#include "social/data/own_progress_listener.h"
#include "social/teams/team_membership.h"
#include "support/team_event_test.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

using namespace vantorel;

namespace {

// The number in an ID is one more than the quest's place in totals().quests and the number given
// to ShowPanel: Likes is "TeamQuest_9", so tests read it with at(8). A claimed Customers brings
// the team 1 star, Likes 3 and Both 3. The totals expected below are sums of these.
constexpr const char *Customers = "TeamQuest_1", *Streak = "TeamQuest_5", *Likes = "TeamQuest_9",
                     *Both = "TeamQuest_10";

// A player together with the Team Quest of his device. The helpers below call use() first, because
// state<>(), SPrefs and MyDB work on the device in use. A test that calls `event` directly has to
// select the device itself.
struct QuestPlayer : SocialDevice {
    QuestPlayer(SocialTest& test, const std::string& name) : SocialDevice(test, name, 100) { start(); }
    // Also runs after a restart. It replaces `event`, so a reference to the event must not be kept
    // across restart().
    void start() {
        use();
        state<GameCalendar>().load("calendar");
        event = &state<StartChecks>().add<TeamQuestEvent>();
    }
    // The calendar is updated after start() because start() loads it anew and adds a new event. A
    // test uses this to show that something survives in the saved state and not just in memory.
    void restart() {
        TestDevice::restart();
        start();
        state<GameCalendar>().update();
    }
    /// Completes and claims a quest.
    void finish(const char* quest) {
        // The steps depend on each other: progress counts for the running quest alone, and the
        // claim needs a completed one. The 10'000 lies above every goal needed here, such as the
        // 80 customers and 160 dishes of Both, and is cut off at the goal.
        use();
        event->OnChooseQuest(quest);
        event->ForceAddProgress(10'000);
        EXPECT_TRUE(event->OnQuestEventDataClaim(quest, &world().scene())) << quest;
    }
    // The index begins at 0 for the first chest. A null result means that nothing was paid, which
    // tests use both for chests out of reach and for a second claim.
    bool claimChest(size_t index = 0) {
        use();
        return event->OnQuestChestDataClaim(index, &world().scene()) != nullptr;
    }
    int coins() {
        use();
        return MyDB::GetRewardData(RewardType::Coin);
    }
    // Counts what this device knows of the whole team, not this player's own stars. Claims of
    // others appear after their records have been delivered, so tests call arrive() or steps()
    // before they read it.
    int stars() {
        use();
        return event->totals().totalStarsCollected;
    }
    // The best player has rank 1. A player who has completed no quest has 0.
    int rank() {
        use();
        return event->totals().rankOf(id);
    }
    // Not owned here. It points to the event that start() has added to the device's StartChecks.
    TeamQuestEvent* event = nullptr;
};

// Ann, Bob and Cy begin inside a window that ends at 2027-01-29T00:00. The next one begins at
// 2027-02-22T00:00. The dates in the tests are chosen around these two limits.
struct TeamQuestTest : TeamEventTest<QuestPlayer> {
    TeamQuestTest() : TeamEventTest("2027-01-23T10:00") { arrive(); }
    /// Everybody receives what the others have published, and arrives on the map.
    void arrive() {
        // Time passes twice: first to deliver what was written before the call, then to deliver
        // what the three events write while they start. Without the second step a test could read
        // totals that lack these writes. The loop ends on Cy's device, so a test that goes on with
        // another player selects that device again.
        steps(.5);
        for (QuestPlayer* player : {&ann, &bob, &cy}) {
            player->use();
            player->event->InitializeBasicEvent();
            player->event->StartThisEvent();
            player->event->updateOnMap();
        }
        steps(.5);
    }
    /// Lets these other members run the quest, and nobody else of Dan, Eve, Fay, Gus and Hal.
    void letRun(const char* quest, const std::set<std::string>& runners) {
        // Cy's state serves as the pattern, so the invented members get a state of the same
        // window. `running` is a copy, and Cy's own quest stays as it is. Cy must therefore still
        // have a state when this is called.
        cy.use();
        TeamQuestPlayerPrefs running = *cy.event->prefs();
        running.myActiveTask = quest;
        // The list is written as a whole, so Ann, Bob and Cy have to be in it too. Otherwise they
        // would drop out of the team, since a member whom the list lacks does not count.
        std::vector<std::string> members{ann.id, bob.id, cy.id};
        Batch batch;
        for (const std::string name : {"Dan", "Eve", "Fay", "Gus", "Hal"}) {
            members.push_back(name);
            batch.merge(FirebaseDocumentPaths::GetLBUserData(name),
                        {{"DisplayName", name},
                         {"TeamID", team},
                         {"TeamQuestPrefsDatastring", runners.contains(name) ? toJson(running) : ""}});
        }
        // The member list goes into the same batch as the records, so that no device sees new
        // members without their quests.
        write(batch.update(FirebaseDocumentPaths::GetLBTeamData(team), {{"TeamUserIDs", joinIds(members)}}));
        steps(.5);
        cy.use();
    }
    /// Builds one of the event's popups on the device in use.
    template <class Popup>
    static Popup& build(const std::string& file) {
        // The layer is created first, because declaring the popup already dereferences
        // OpenPopupContainer::instance.
        create("ui/popup_layer", world().scene());
        state<Scenes>().declarePopup("events/team/quest/" + file, OpenPopupContainer::instance->object(), file);
        return getPopup<Popup>();
    }
    /// Ann claims a quest on her phone while the same one waits on her tablet, which has loaded what `load` loads.
    void claimBesideTablet(const std::function<void()>& load) {
        // The quest is completed but not claimed, and time passes, so that the tablet finds it in
        // Ann's published record.
        ann.use();
        ann.event->OnChooseQuest(Likes);
        ann.event->ForceAddProgress(1000);
        steps(.5);
        // The constructor selects the new device, so the clock set next is the tablet's. Without
        // that date the tablet might not be in the window of the test.
        QuestPlayer tablet(*this, "Ann");
        setClock("2027-01-23T10:00");
        load();
        steps(.5);
        tablet.event->InitializeBasicEvent();
        // Makes sure that the tablet really holds the unclaimed prize. Otherwise the refusals
        // further down would prove nothing.
        EXPECT_TRUE(tablet.event->hasPrize());

        ann.use();
        EXPECT_TRUE(ann.event->OnQuestEventDataClaim(Likes, &world().scene()));
        steps(.5);
        tablet.use();
        tablet.event->addProgress(EventGoalTarget::CustomerServed, 1);  // writes the tablet's state
        EXPECT_FALSE(tablet.event->hasPrize());
        EXPECT_FALSE(tablet.event->OnQuestEventDataClaim(Likes, &world().scene()));
        // The tablet has written its state after the phone's claim. The 3 stars show that this
        // write has neither removed the claim nor counted it twice.
        arrive();
        EXPECT_EQ(cy.stars(), 3);
    }
};

}  // namespace

// Ann completes Likes while Bob runs it, and Cy looks on. That separates three cases: who has
// completed a quest, who holds a place in it, and who has done nothing and so gets no chest
// although the team has the stars.
TEST_F(TeamQuestTest, EverybodySeesPlacesAndStarsAndOnlyHelpersGetChests) {
    ann.finish(Likes);
    bob.use();
    bob.event->OnChooseQuest(Likes);
    arrive();
    cy.use();
    const auto likes = cy.event->totals().quests.at(8);
    EXPECT_EQ(likes.completedQuestByParticipants, std::vector{ann.id});
    EXPECT_EQ(likes.runningQuestByParticipants, std::vector{bob.id});
    EXPECT_EQ(cy.stars(), 3);

    bob.use();
    // The same quest can be completed by several members, and each completion counts: 3 stars of
    // Ann and 3 of Bob make 6. The 350 coins come once, since the second claim is refused.
    bob.event->ForceAddProgress(1000);
    const int before = bob.coins();
    EXPECT_TRUE(bob.event->OnQuestEventDataClaim(Likes, &world().scene()));
    EXPECT_FALSE(bob.event->OnQuestEventDataClaim(Likes, &world().scene()));
    EXPECT_EQ(bob.coins(), before + 350);
    arrive();
    EXPECT_EQ(cy.stars(), 6);
    EXPECT_FALSE(cy.claimChest()) << "she has completed no quest";
    EXPECT_TRUE(ann.claimChest());
    EXPECT_FALSE(ann.claimChest());
    EXPECT_FALSE(ann.claimChest(1)) << "the team has 6 of 15 stars";
    EXPECT_EQ(ann.rank(), 1);
    EXPECT_EQ(cy.rank(), 0);

    bob.use();
    // Bob's 3 stars go with him, so 6 becomes 3.
    EXPECT_TRUE(await(TeamMembership::leave()));
    arrive();
    EXPECT_EQ(cy.stars(), 3) << "Bob has left with his stars";
}

/// Earlier servers let players put any team into their records.
TEST_F(TeamQuestTest, WhomTheTeamDoesNotListTakesNoPlaceAndAddsNoStars) {
    // Bob's own record still names the team, with a claimed Likes and a running Both, but the
    // team's list has only Ann and Cy. So the total is Ann's 1 star without Bob's 3, and nobody
    // holds a place in Both. Cy counts as a participant although she has done nothing.
    ann.finish(Customers);
    bob.finish(Likes);
    bob.event->OnChooseQuest(Both);
    write(Batch().update(FirebaseDocumentPaths::GetLBTeamData(team), {{"TeamUserIDs", joinIds({ann.id, cy.id})}}));
    arrive();
    cy.use();
    const auto totals = cy.event->totals();
    EXPECT_EQ(totals.totalStarsCollected, 1);
    EXPECT_EQ(totals.eventAllParticipants.size(), 2U);
    EXPECT_EQ(totals.quests.at(9).taken(), 0);
}

TEST_F(TeamQuestTest, WhoeverIsRemovedGetsWhatWaits) {
    // Customers is claimed and Likes is completed but unclaimed when Ann removes Bob. He makes no
    // claim himself: the end of the membership pays the 350 coins. The team has 1 star, so no
    // chest adds to that sum.
    bob.finish(Customers);
    bob.event->OnChooseQuest(Likes);
    bob.event->ForceAddProgress(1000);
    arrive();
    bob.use();
    startTeamQuest();  // listens to the end of the team
    const int before = bob.coins();
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    arrive();
    EXPECT_EQ(bob.coins(), before + 350);
}

/// The order in which Ann, Bob and Cy claim, by their initials.
struct TeamQuestClaims : TeamQuestTest, testing::WithParamInterface<std::string> {};

// All six orders of three players. The order itself becomes the name of the test case, so a
// failure shows at once which one it was.
INSTANTIATE_TEST_SUITE_P(, TeamQuestClaims, testing::Values("ABC", "ACB", "BAC", "BCA", "CAB", "CBA"),
                         [](const auto& order) { return order.param; });

TEST_P(TeamQuestClaims, AfterTheWindowAllFindTheSameTotalAndRanks) {
    // 3 + 3 + 1 stars make 7. Ann and Bob are level, so the ranks 1, 2, 3 also check that each
    // device settles the tie in the same way.
    ann.finish(Likes);
    bob.finish(Both);  // as many stars as Ann
    cy.finish(Customers);
    itIs("2027-01-29T00:00");
    arrive();
    for (const char initial : GetParam()) {
        QuestPlayer& player = initial == 'A' ? ann : initial == 'B' ? bob : cy;
        // Each player comes back with a restarted device and loads everything again. The later
        // ones do so after the earlier ones have taken their chest and finished the event, which
        // must not remove the earlier ones' stars: the third still has to find 7.
        player.restart();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        arrive();
        player.use();
        const auto totals = player.event->totals();
        EXPECT_EQ(totals.totalStarsCollected, 7) << initial;
        EXPECT_EQ((std::vector{totals.rankOf(ann.id), totals.rankOf(bob.id), totals.rankOf(cy.id)}),
                  (std::vector{1, 2, 3}))
            << initial;
        EXPECT_EQ(player.event->currentTeamQuestEventState(), TeamQuestEventState::QUEST_RESULT);
        // The chest is taken before OnCheckForEventOver(), because the state stays at QUEST_RESULT
        // as long as there is something to collect.
        EXPECT_TRUE(player.claimChest());
        player.event->OnCheckForEventOver();
        EXPECT_EQ(player.event->currentTeamQuestEventState(), TeamQuestEventState::EVENT_FINISHED);
        player.event->infoClosed();
        arrive();
    }
}

TEST_F(TeamQuestTest, WhoHasSeenTheResultStillGetsTheChestsOfLaterClaims) {
    // At the end of the window the team has 3 + 1 = 4 stars, too few for the first chest, so Ann
    // sees the info page and closes it. Bob's late claim raises the total to 7, and Ann's finished
    // event has to return to its result.
    ann.finish(Likes);
    cy.finish(Customers);
    bob.use();
    bob.event->OnChooseQuest(Both);
    bob.event->ForceAddProgress(10'000);
    itIs("2027-01-29T00:00");
    arrive();
    ann.use();
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info);
    ann.event->infoClosed();
    EXPECT_FALSE(ann.event->hasResult());
    bob.use();
    EXPECT_TRUE(bob.event->OnQuestEventDataClaim(Both, &world().scene()));
    arrive();

    ann.use();
    EXPECT_EQ(ann.event->currentTeamQuestEventState(), TeamQuestEventState::QUEST_RESULT);
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Board);
    // Saved while the chest is still open. Writing this text back later makes the phone act as a
    // second device that has not heard of the claim.
    const std::string onTablet = SPrefs::GetString("TeamQuestPrefsDatastring");
    EXPECT_TRUE(ann.claimChest());
    ann.event->OnCheckForEventOver();
    // Arrives again before it looks, so the event first has the chance to take in the published
    // state. It reports a new result as well as a second payout.
    const auto isPaidAgain = [&] {
        arrive();
        return ann.event->hasResult() || ann.claimChest();
    };
    EXPECT_FALSE(isPaidAgain());
    SPrefs::SetString("TeamQuestPrefsDatastring", onTablet);
    EXPECT_FALSE(isPaidAgain()) << "on her tablet";
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_FALSE(isPaidAgain()) << "without a team";
    // The chest has to stay claimed through the change of membership too, not just while Ann is in
    // the same team.
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    EXPECT_FALSE(isPaidAgain()) << "back in the team";
}

TEST_F(TeamQuestTest, ALookWithAWrongDateDoesNotEndTheEvent) {
    ann.finish(Likes);
    // Sets Ann's clock alone, to a day after the end of the window. She even closes the result
    // page, so her event says EVENT_FINISHED while the window is still running.
    setClock("2027-01-30T10:00");
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Info);
    ann.event->infoClosed();
    EXPECT_EQ(ann.event->currentTeamQuestEventState(), TeamQuestEventState::EVENT_FINISHED);
    steps(.5);
    ann.use();
    // With the right date the same window must be open again, with Likes still counted. Both then
    // brings the team to 3 + 3 = 6 stars, which is enough for the chest after the real end.
    setClock("2027-01-23T11:00");
    arrive();
    ann.finish(Both);
    steps(1);
    EXPECT_TRUE(ann.event->canPlay()) << "also after the next write";
    itIs("2027-01-29T00:00");
    arrive();
    ann.use();
    EXPECT_TRUE(ann.event->hasResult());
    EXPECT_TRUE(ann.claimChest());
}

TEST_F(TeamQuestTest, WhoReturnsInTheNextWindowIsPaidFirst) {
    // The team reaches 3 + 3 = 6 stars. Ann collects in time, but Bob does not come back before
    // the next window.
    ann.finish(Likes);
    bob.finish(Both);
    itIs("2027-01-29T00:00");
    arrive();
    EXPECT_TRUE(ann.claimChest());
    ann.event->OnCheckForEventOver();
    itIs("2027-02-23T10:00");
    arrive();
    // Ann has nothing left to collect, so her device has begun the new window with 0 stars. Bob's
    // keeps the old state until he has taken his chest, and OnCheckForEventOver() then moves him
    // on as well.
    EXPECT_EQ(ann.stars(), 0);
    EXPECT_EQ(ann.event->currentTeamQuestEventState(), TeamQuestEventState::ACTIVE_AND_RUNNING);
    EXPECT_TRUE(bob.claimChest());
    EXPECT_FALSE(bob.claimChest());
    bob.event->OnCheckForEventOver();
    EXPECT_EQ(bob.stars(), 0);
    EXPECT_TRUE(bob.event->canPlay());
}

TEST_F(TeamQuestTest, AStateBelongsToTheWindowInWhichItBegan) {
    struct Case {
        const char* now;
        bool isKept;
    };
    ann.finish(Customers);
    // The window is over at 01-29, but its state stays so that results can be collected. It goes
    // when the next window begins: still there at 02-21T23:59:59, gone one second later.
    for (const auto& [now, isKept] : {Case{"2027-01-28T23:59:59", true}, Case{"2027-01-29T00:00", true},
                                      Case{"2027-02-21T23:59:59", true}, Case{"2027-02-22T00:00", false}}) {
        itIs(now);
        arrive();
        ann.use();
        EXPECT_EQ(ann.event->prefs()->isDone(Customers), isKept) << now;
        EXPECT_EQ(ann.stars(), isKept ? 1 : 0) << now;
    }
    // A claim made in the February window must not be taken for one of April either.
    ann.finish(Customers);
    itIs("2027-04-23T10:00");
    arrive();
    EXPECT_EQ(ann.stars(), 0) << "two windows later";

    const Date start = *Date::parse("2027-01-01");
    TeamQuestPlayerPrefs prefs;
    // A start that differs by 25 hours still belongs to the window, one that differs by 27 does
    // not, in both directions. Counted from January 1, 25 hours back is December 30 at 23:00, so
    // the comparison must not rest on the month or the year.
    for (const auto& [hours, isOfWindow] : {std::pair{25, true}, {27, false}, {-25, true}, {-27, false}}) {
        prefs.EventStartDate = (start + Span::seconds(hours * 3600.)).ticks;  // across the year's end
        EXPECT_EQ(prefs.isOfWindow(start.ticks), isOfWindow) << hours;
    }
    // A state without a start date belongs to no window.
    prefs.EventStartDate = 0;
    EXPECT_FALSE(prefs.isOfWindow(start.ticks));
}

TEST_F(TeamQuestTest, ProgressCountsOnlyForTheRunningQuestAndIsClamped) {
    using enum EventGoalTarget;
    ann.use();
    TeamQuestEvent& quest = *ann.event;
    // No quest has been chosen yet, so the 40 customers are lost and are not credited to a quest
    // chosen later.
    quest.addProgress(CustomerServed, 40);
    EXPECT_FALSE(quest.takeProgressAnimation());
    quest.OnChooseQuest(Both);  // 80 customers and 160 dishes
    EXPECT_EQ(quest.GetTaskScore(Both), 0);
    quest.addProgress(CustomerServed, 78);
    // 78 + 5 would be 83, but the goal is 80. The animation therefore shows a gain of 2 from 78.
    quest.addProgress(CustomerServed, 5);
    const auto gain = quest.takeProgressAnimation();
    ASSERT_TRUE(gain);
    EXPECT_EQ(gain->totalAddedProgress, 2);
    EXPECT_EQ(gain->previousScoreValue, 78);
    // A negative amount changes nothing. The customers are complete with 80, but the dishes are
    // still at 0, so there is no prize until both goals are reached.
    quest.addProgress(DishServed, -7);
    EXPECT_EQ(quest.progressOf(Both), (std::vector{80, 0}));
    EXPECT_FALSE(quest.hasPrize());
    quest.addProgress(DishServed, 160);
    EXPECT_TRUE(quest.hasPrize());

    // Choosing another quest gives up the running one, even if it is completed and not yet
    // claimed.
    quest.OnChooseQuest(Streak);
    EXPECT_FALSE(quest.hasPrize()) << "the coins are lost with the quest";
    quest.ForceAddProgress(3);
    // The rows build on each other. From the forced 3, a streak of 1 throws the progress back to
    // 0, then 4 and 7 are taken over as they are. With 7 the quest is completed, so a broken
    // streak of 0 no longer lowers it.
    for (const auto& [streak, progress] : {std::pair{1, 0}, {4, 4}, {7, 7}, {0, 7}}) {
        SPrefs::SetInt(ProgressKeys::StreakCount, streak);
        quest.readStreak();
        EXPECT_EQ(quest.GetTaskScore(Streak), progress) << "after " << streak << " levels in a row";
    }
    EXPECT_TRUE(quest.hasPrize()) << "no other goal was needed";
    quest.OnLeaveQuest(Streak);
    EXPECT_EQ(quest.GetActiveTaskID(), "");
}

TEST_F(TeamQuestTest, ASecondDeviceNeitherRepeatsNorLosesAClaim) {
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->ForceAddProgress(1000);
    steps(.5);
    // Her tablet has the same save. The phone claims while the tablet is offline.
    const std::string onTablet = SPrefs::GetString("TeamQuestPrefsDatastring");
    EXPECT_TRUE(ann.event->OnQuestEventDataClaim(Likes, &world().scene()));
    // The old text still has Likes completed and unclaimed. InitializeBasicEvent() has to combine
    // it with the published record, where the claim already stands, and the claim must win.
    SPrefs::SetString("TeamQuestPrefsDatastring", onTablet);
    ann.event->InitializeBasicEvent();
    EXPECT_FALSE(ann.event->OnQuestEventDataClaim(Likes, &world().scene()));
    EXPECT_TRUE(ann.event->prefs()->isDone(Likes));
    EXPECT_EQ(ann.event->GetActiveTaskID(), "");
}

TEST_F(TeamQuestTest, ADeviceThatIsOpenMeanwhileNeitherRepeatsNorDeletesAClaim) {
    // The tablet loads everything once and does not follow the record afterwards, so it has to
    // notice the claim when it next writes its own state.
    claimBesideTablet([&] { EXPECT_TRUE(await(state<APIHandler>().load())); });
}

TEST_F(TeamQuestTest, ADeviceThatStaysOnTheMapLearnsOfAClaim) {
    claimBesideTablet([&] {
        // Here the tablet loads the current user and then follows his record, as a device does
        // that stays on the map.
        EXPECT_TRUE(await(UserManager::loadCurrentUser()));
        state<OwnProgressListener>().follow();
    });
}

// Bob plays on a phone and on a tablet at the same time. Both devices follow his record and have
// visited the event before a test begins.
struct TeamQuestTablet : TeamQuestTest {
    // Built after the base class, so the team and its three players already exist.
    QuestPlayer tablet{*this, "Bob"};
    TeamQuestTablet() {
        setClock("2027-01-23T10:00");
        for (QuestPlayer* device : {&bob, &tablet}) {
            device->use();
            startTeamQuest();
            EXPECT_TRUE(await(state<APIHandler>().load()));
            state<OwnProgressListener>().follow();
            visit(*device);
        }
    }
    // Opens the event as a player would. The page it returns does not matter here: the call is
    // made so that the event looks at the current record. Time passes before it to receive and
    // after it to send.
    void visit(QuestPlayer& device) {
        steps(.5);
        device.use();
        device.event->choosePage();
        steps(.5);
    }
    /// Bob gets something else on the device, which lies open on the map.
    void publishOn(QuestPlayer& device) {
        // UpdatedUserIfRequire() makes the device write Bob's record for a reason that has nothing
        // to do with the quest. If it sent an outdated quest state along, the newer one of the
        // other device would be lost, and the tests below would see it in Cy's totals.
        steps(.5);
        device.use();
        UserManager::UpdatedUserIfRequire();
        arrive();
    }
    // The number of places taken as Cy sees it, with the quest's index from 0. It leaves Cy's
    // device in use.
    int runners(size_t quest) {
        cy.use();
        return cy.event->totals().quests.at(quest).taken();
    }
};

TEST_F(TeamQuestTablet, AnIdleDeviceDoesNotTakeAPlaceBack) {
    bob.use();
    bob.event->OnChooseQuest(Both);
    publishOn(tablet);
    EXPECT_EQ(runners(9), 1);
    // The visit lets the tablet take over Both, so that it holds an outdated state as soon as the
    // phone changes to Likes. Its next write must leave the place in Both free, and new progress
    // on it has to continue with Likes.
    visit(tablet);
    EXPECT_EQ(tablet.event->GetActiveTaskID(), Both);
    bob.use();
    bob.event->OnChooseQuest(Likes);
    publishOn(tablet);
    EXPECT_EQ(runners(9), 0);
    EXPECT_EQ(runners(8), 1);
    tablet.use();
    tablet.event->addProgress(EventGoalTarget::CustomerServed, 7);
    EXPECT_EQ(tablet.event->GetActiveTaskID(), Likes);
}

TEST_F(TeamQuestTablet, AnIdleDeviceOfTheLastWindowDoesNotTakeStars) {
    // Both devices know the claimed Customers of the January window. After the phone has won Likes
    // in February, the tablet's write must not put the old state back: 3 stars are expected, not
    // 1.
    bob.finish(Customers);
    visit(tablet);
    itIs("2027-02-22T18:00");
    tablet.use();
    setClock("2027-02-22T18:00");
    arrive();
    bob.finish(Likes);
    publishOn(tablet);
    EXPECT_EQ(cy.stars(), 3);
}

TEST_F(TeamQuestTablet, AnIdleDeviceOfTheLastTeamDoesNotTakeStars) {
    bob.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    // Both devices visit while Bob is in the other team, so the tablet keeps a state that belongs
    // to Bakers. He then returns and wins 3 stars with the phone, which the tablet's write must
    // not replace.
    visit(bob);
    visit(tablet);
    bob.use();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    visit(bob);
    bob.finish(Likes);
    publishOn(tablet);
    EXPECT_EQ(cy.stars(), 3);
}

TEST_F(TeamQuestTablet, WhatIsWonWithoutAConnectionJoinsWhatTheOtherDeviceHasWon) {
    tablet.use();
    // Takes just the tablet offline. It wins Likes while the phone wins Customers and starts Both,
    // so neither state contains the other.
    state<InternetConnection>().setOnline(false);
    tablet.finish(Likes);
    bob.finish(Customers);
    bob.event->OnChooseQuest(Both);
    steps(.5);
    tablet.use();
    state<InternetConnection>().setOnline(true);
    publishOn(tablet);
    // Joining the two states gives 3 + 1 = 4 stars and keeps the phone's running quest. Taking
    // either state as a whole would lose something.
    EXPECT_EQ(cy.stars(), 4);
    EXPECT_EQ(runners(9), 1);
}

TEST_F(TeamQuestTablet, AChestOnOneDeviceReplacesNoQuestOfTheOther) {
    bob.finish(Likes);
    bob.event->OnChooseQuest(Both);
    // The tablet takes over the running Both first. Its chest is then noted offline on top of that
    // state, while the phone goes on to Customers.
    publishOn(tablet);
    tablet.use();
    state<InternetConnection>().setOnline(false);
    tablet.event->SetRewardChestIDToCollect(0);
    bob.use();
    bob.event->OnChooseQuest(Customers);
    bob.event->addProgress(EventGoalTarget::CustomerServed, 7);
    steps(.5);
    tablet.use();
    state<InternetConnection>().setOnline(true);
    // The tablet's write arrives last but knows just the old quest. It may add the chest, yet the
    // 7 customers on the phone have to remain.
    publishOn(tablet);
    visit(bob);
    EXPECT_EQ(bob.event->GetTaskScore(Customers), 7);
}

TEST_F(TeamQuestTablet, AnOlderStateOfAnotherVersionOrAWrongDateIsReplaced) {
    // The state before Bob has played. It is read back in the next line without a check, so the
    // visits of the fixture must already have published one.
    const std::string before = publishedQuest.of(*CurrentUser::User());
    TeamQuestPlayerPrefs later = *TeamQuestPlayerPrefs::read(before);
    // A start that lies months after the current window, as a device with a wrong date would write
    // it.
    later.EventStartDate = Date::parse("2027-05-22")->ticks;
    bob.finish(Likes);
    bob.event->OnChooseQuest(Both);
    for (const std::string& text : {before, toJson(later)}) {
        steps(.5);
        // Writes past the event, straight into Bob's record. His phone then has to replace both
        // texts with its own state, in which Likes is won and Both is running.
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(bob.id), {{"TeamQuestPrefsDatastring", text}}));
        publishOn(bob);
        EXPECT_EQ(cy.stars(), 3) << text;
        EXPECT_EQ(runners(9), 1) << text;
    }
}

TEST_F(TeamQuestTest, AQuestGoesOnWhereTheOtherDeviceHasLeftIt) {
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->ForceAddProgress(3);
    const std::string onTablet = SPrefs::GetString("TeamQuestPrefsDatastring");
    // Puts the older save back and starts the event again, which stands for opening the tablet.
    // The published record is the same for both, so the event has to choose between an older local
    // state and a newer published one.
    const auto openTablet = [&] {
        SPrefs::SetString("TeamQuestPrefsDatastring", onTablet);
        ann.event->InitializeBasicEvent();
    };
    ann.event->ForceAddProgress(4);
    const int onPhone = ann.event->GetTaskScore(Likes);
    EXPECT_GT(onPhone, 3);
    openTablet();
    EXPECT_EQ(ann.event->GetTaskScore(Likes), onPhone);

    // Now the old save has a running Likes that has since been claimed. The newer quest must win,
    // and Likes must not run again.
    ann.finish(Likes);
    ann.event->OnChooseQuest(Both);
    openTablet();
    EXPECT_EQ(ann.event->GetActiveTaskID(), Both);
}

TEST_F(TeamQuestTest, ALateAnswerDoesNotBringBackAQuestThatWasLeft) {
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->OnChooseQuest(Both);
    const std::string before = publishedQuest.of(*CurrentUser::User());
    ann.event->OnLeaveQuest(Both);
    // Puts the record back to the time when Both was running, like an answer that was sent before
    // the quest was left. The event has to remember that it was left, but not so strictly that the
    // player cannot choose it again.
    publishedQuest.set(*CurrentUser::User(), before);
    ann.event->InitializeBasicEvent();
    EXPECT_EQ(ann.event->GetActiveTaskID(), "");
    ann.event->OnChooseQuest(Both);
    EXPECT_EQ(ann.event->GetActiveTaskID(), Both) << "it may be chosen again";
}

TEST_F(TeamQuestTest, AQuestOfAnotherDeviceGoesOnAtOnce) {
    ann.use();
    ann.event->OnChooseQuest(Likes);
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());  // where the event still waits for its turn
    EXPECT_FALSE(ann.event->canPlay());
    // The new controller has not opened the event, so it cannot be played yet. The quest that is
    // already running opens it without waiting for its turn.
    ann.event->InitializeBasicEvent();
    EXPECT_TRUE(ann.event->canPlay());
    ann.event->OnCheckForEventOver();
    EXPECT_EQ(ann.event->GetActiveTaskID(), Likes);
    EXPECT_EQ(ann.event->currentTeamQuestEventState(), TeamQuestEventState::ACTIVE_AND_RUNNING);
}

TEST_F(TeamQuestTest, AClaimWithoutAConnectionIsKeptAndPublishedLater) {
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->ForceAddProgress(1000);
    // Publishes the completed but unclaimed quest first. When the event starts again after the
    // offline claim, the published state is thus the older one and must not undo the claim.
    steps(.5);
    ann.use();
    state<InternetConnection>().setOnline(false);
    EXPECT_TRUE(ann.event->OnQuestEventDataClaim(Likes, &world().scene()));
    ann.event->InitializeBasicEvent();
    EXPECT_TRUE(ann.event->prefs()->isDone(Likes));
    arrive();
    EXPECT_EQ(cy.stars(), 0);
    ann.use();
    state<InternetConnection>().setOnline(true);
    // The connection alone is not relied on here: this call makes the device send Bob's mates the
    // claim it has kept, and Cy's total goes from 0 to 3.
    UserManager::UpdatedUserIfRequire();
    arrive();
    EXPECT_EQ(cy.stars(), 3);
}

TEST_F(TeamQuestTest, AChestPaysOnceAlsoAfterAChangeOfTeams) {
    ann.finish(Likes);
    ann.finish(Both);
    bob.finish(Customers);
    // 3 + 3 + 1 = 7 stars open the first chest, and Bob takes it before he changes teams.
    arrive();
    EXPECT_TRUE(bob.claimChest());
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    // Lets the event see each team before the next change, so that his quests are really dropped
    // with the first one.
    bob.event->choosePage();
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    bob.event->choosePage();
    EXPECT_TRUE(bob.event->prefs()->myDoneTasks.empty()) << "his quests counted for the team that he has left";
    bob.finish(Customers);
    arrive();
    // Bob has to win Customers again for the total to return to 7. His quests have begun anew, but
    // the chest stays claimed for this window.
    EXPECT_EQ(bob.stars(), 7);
    EXPECT_FALSE(bob.claimChest());
}

TEST_F(TeamQuestTest, WhoIsTakenBackGoesOnWithTheSameQuests) {
    bob.finish(Likes);
    bob.finish(Customers);
    bob.event->OnChooseQuest(Both);
    bob.event->timer().IsOpenOnceCalled();
    arrive();
    ann.use();
    // Unlike a player who has joined another team in between, Bob comes back to the same one. His
    // 3 + 1 stars therefore stay in his state, even though progress was added while he had no
    // team.
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    steps(.5);
    bob.use();
    bob.event->addProgress(EventGoalTarget::CustomerServed, 1);
    EXPECT_EQ(bob.event->choosePage(), TeamPage::None) << "it asks him to join a team";
    EXPECT_FALSE(bob.event->wantsToOpen()) << "it would ask at each arrival on the map";
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    arrive();
    EXPECT_EQ(cy.stars(), 4);
}

TEST_F(TeamQuestTest, ADeviceThatLearnsLateOfTheNextTeamDoesNotPayAgain) {
    ann.finish(Likes);
    ann.finish(Both);
    bob.finish(Customers);
    arrive();
    bob.use();
    startTeamQuest();
    // Saved while the chest is reached but unclaimed. Leaving the team then pays its 300 coins.
    const std::string onTablet = SPrefs::GetString("TeamQuestPrefsDatastring");
    const int before = bob.coins();
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_EQ(bob.coins(), before + 300);
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    bob.event->choosePage();

    // These lines set the device back to a time when it still knew the old team and the unclaimed
    // chest. storeTeamId() then tells it of the new team, which is the moment at which waiting
    // rewards are paid. The coins must stay at 300 above the start.
    SPrefs::SetString("TeamQuestPrefsDatastring", onTablet);
    SPrefs::SetString("TeamEventsMember", bob.id + "/" + team);
    SPrefs::SetString("CurrentUser_TeamID", team);
    CurrentTeam::storeTeamId(CurrentUser::User()->TeamID);
    steps(.5);
    EXPECT_EQ(bob.coins(), before + 300);
}

TEST_F(TeamQuestTest, ADeviceThatStillKnowsTheLastTeamKeepsTheQuestOfTheNext) {
    bob.use();
    bob.event->OnChooseQuest(Likes);
    steps(.5);
    QuestPlayer tablet(*this, "Bob");
    setClock("2027-01-23T10:00");
    EXPECT_TRUE(await(state<APIHandler>().load()));
    tablet.event->InitializeBasicEvent();
    EXPECT_EQ(tablet.event->GetActiveTaskID(), Likes);
    steps(.1);
    // Off the list, the tablet no longer takes part in the steps. It misses the change of teams
    // and keeps the state of the old one until it is put back below.
    std::erase(devices, &tablet);

    bob.use();
    startTeamQuest();
    EXPECT_TRUE(await(TeamMembership::leave()));
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Bakers"))));
    bob.event->choosePage();
    bob.event->OnChooseQuest(Both);
    bob.event->addProgress(EventGoalTarget::CustomerServed, 7);
    steps(.5);

    devices.push_back(&tablet);
    tablet.restart();
    startTeamQuest();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    tablet.event->InitializeBasicEvent();
    // The tablet is made to write at once, while its saved state may still be that of the last
    // team. The final check reads the published text as well, because a correct display alone
    // would not show that Both was kept there.
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    tablet.use();
    tablet.event->choosePage();
    EXPECT_EQ(tablet.event->GetTaskScore(Both), 7);
    EXPECT_EQ(TeamQuestPlayerPrefs::read(publishedQuest.of(*CurrentUser::User()))->myActiveTask, Both);
}

TEST_F(TeamQuestTest, AChestStaysWhenItsStarsHaveLeft) {
    ann.finish(Likes);
    ann.finish(Both);
    bob.finish(Customers);
    // Bob's device must see the 7 stars before Ann leaves, because that is when the chest becomes
    // his.
    arrive();
    ann.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    arrive();
    EXPECT_EQ(bob.stars(), 1);
    // Choosing and leaving a quest changes Bob's state twice while the team has just 1 star. The
    // chest he has reached must survive these changes.
    bob.event->OnChooseQuest(Likes);
    bob.event->OnLeaveQuest(Likes);
    EXPECT_TRUE(bob.claimChest());
}

TEST_F(TeamQuestTest, TheNextPlayerOfTheDeviceKeepsAQuestThatTheLastOneHasLeft) {
    bob.use();
    bob.event->OnChooseQuest(Likes);
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->OnLeaveQuest(Likes);
    steps(.5);
    ann.use();
    // From here on the variable `ann` stands for her device with Bob signed in. That Ann has left
    // Likes is remembered on the device, but it must not end the Likes that Bob is running on his
    // own phone.
    state<SignInFlow>().signOut(SignInPlatform::Google);
    ann.signIn(*this, "Bob");
    EXPECT_TRUE(await(UserManager::CreateOrUpdateCurrentUserDetails(bob.id)));
    UserManager::UpdatedUserIfRequire();
    steps(.5);
    ann.event->InitializeBasicEvent();
    EXPECT_EQ(ann.event->GetActiveTaskID(), Likes);
}

TEST_F(TeamQuestTest, WhoIsRemovedWhileTheBoardIsOpenSeesNoStrangers) {
    bob.finish(Customers);
    arrive();
    ann.use();
    // Cy is removed too, so that besides Bob there is another player without a team. The two must
    // not be counted as each other's team mates.
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    steps(.5);
    bob.use();
    EXPECT_TRUE(bob.event->totals().eventAllParticipants.empty());
}

TEST_F(TeamQuestTest, AnOpenQuestFollowsTheTeam) {
    using Names = std::vector<std::string>;
    // Four of the five places are taken, so the open popup shows a last one that is free and still
    // offers the quest.
    letRun(Likes, {"Dan", "Eve", "Fay", "Gus"});
    auto& popup = build<TeamQuestEventQuestInfoPopUp>("detail");
    const auto places = [&] {
        Names names;
        for (const auto& place : popup.places) names.push_back(place->name->text);
        return names;
    };
    popup.ShowPanel(8);
    steps(1);
    EXPECT_EQ(places(), (Names{"Dan", "Eve", "Fay", "Gus", "Free"}));
    EXPECT_TRUE(popup.select->active());
    letRun(Likes, {"Dan", "Eve", "Fay", "Gus", "Hal"});
    EXPECT_EQ(places(), (Names{"Dan", "Eve", "Fay", "Gus", "Hal"}));
    EXPECT_FALSE(popup.select->active());
    // Dan's place becomes free where it is, and the others do not move up.
    letRun(Likes, {"Eve", "Fay", "Gus", "Hal"});
    EXPECT_EQ(places(), (Names{"Free", "Eve", "Fay", "Gus", "Hal"})) << "nobody moves under a finger";
    EXPECT_TRUE(popup.select->active());

    // While a finger is down the popup keeps its button, even though the fifth place has just been
    // taken. The tap therefore still arrives, and choosing has to check the places once more: Cy
    // gets the message and no quest.
    state<Input>().press(0, {});
    letRun(Likes, {"Dan", "Eve", "Fay", "Gus", "Hal"});
    EXPECT_TRUE(popup.select->active()) << "a tap on it has begun";
    popup.OnButtonClick_SelectTask();
    EXPECT_EQ(ToastMessageController::THIS->message->text, "5/5 taken");
    EXPECT_EQ(cy.event->GetActiveTaskID(), "");
    state<Input>().release(0);
    steps(1);
    EXPECT_FALSE(popup.isOpen());
}

TEST_F(TeamQuestTest, AnOpenQuestClosesWithTheWindowAndTheMembership) {
    cy.use();
    startTeamQuest();
    auto& popup = build<TeamQuestEventQuestInfoPopUp>("detail");
    // Opens the popup anew for each case and makes sure that it is open, so that a closed one at
    // the end is the effect of the change. A change may select another device, which is why Cy's
    // is selected at the beginning each time.
    const auto isOpenAfter = [&](const std::function<void()>& change) {
        cy.use();
        popup.ShowPanel(8);
        steps(1);
        EXPECT_TRUE(popup.isOpen());
        change();
        steps(1);
        return popup.isOpen();
    };
    // The counterexample: a mere change among the runners leaves the popup open. The removal comes
    // last, since Cy has no team after it.
    EXPECT_TRUE(isOpenAfter([&] { letRun(Likes, {"Dan"}); }));
    EXPECT_FALSE(isOpenAfter([&] { itIs("2027-01-29T00:00"); }));
    EXPECT_FALSE(isOpenAfter([&] {
        ann.use();
        EXPECT_TRUE(await(TeamMembership::remove(cy.id)));
    }));
}

TEST_F(TeamQuestTest, AnOpenBoardOffersTheChestsThatTeamMatesReach) {
    // Cy needs a completed quest of her own, or no chest would be offered to her at all. Her 1
    // star leaves it locked. Ann's 3 + 3 raise the total to 7, and the open board has to follow
    // without being opened again.
    cy.finish(Customers);
    auto& board = build<TeamQuestMainPopUp>("board");
    board.OpenPanel();
    steps(1);
    EXPECT_EQ(board.chests->stateOf(0), MilestoneState::Locked);
    ann.finish(Likes);
    ann.finish(Both);
    steps(.5);
    EXPECT_EQ(board.chests->stateOf(0), MilestoneState::Claimable);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    steps(.5);
    EXPECT_EQ(cy.stars(), 1);
    EXPECT_TRUE(cy.claimChest()) << "it stays when its stars leave";
}

TEST_F(TeamQuestTest, ALateTapDoesNotRestartTheQuestOfTheOtherDevice) {
    QuestPlayer tablet(*this, "Bob");
    setClock("2027-01-23T10:00");
    EXPECT_TRUE(await(state<APIHandler>().load()));
    tablet.event->InitializeBasicEvent();
    // The tablet has loaded the record once and does not follow it, so it knows nothing of the
    // phone's quest at the moment of the tap. The first check makes sure of that.
    const auto chooseOnTablet = [&](const char* quest) {
        steps(.5);
        tablet.use();
        EXPECT_EQ(tablet.event->GetActiveTaskID(), "") << "its window still offers the quest";
        tablet.event->OnChooseQuest(quest);
    };
    // Likes is already claimed, so the tap must start nothing. Both is still running on the phone,
    // so the second tap has to take over its 7 customers instead of beginning at 0.
    bob.finish(Likes);
    chooseOnTablet(Likes);
    EXPECT_EQ(tablet.event->GetActiveTaskID(), "");

    bob.use();
    bob.event->OnChooseQuest(Both);
    bob.event->addProgress(EventGoalTarget::CustomerServed, 7);
    chooseOnTablet(Both);
    EXPECT_EQ(tablet.event->GetTaskScore(Both), 7);
}

TEST_F(TeamQuestTest, ATeamThatHasShrunkStillCollectsAfterTheWindow) {
    bob.use();
    bob.event->OnChooseQuest(Likes);
    ann.use();
    ann.event->OnChooseQuest(Likes);
    ann.event->ForceAddProgress(10'000);
    // One member fewer than the 10 that the event asks for. That keeps a team from playing, but
    // not from collecting what it has won: Ann gets the board for her completed quest, while Bob's
    // unfinished one leaves him just the info page.
    write(Batch().update(FirebaseDocumentPaths::GetLBTeamData(team), {{"Member", 9}}));
    itIs("2027-01-29T00:00");
    arrive();
    ann.use();
    EXPECT_EQ(ann.event->choosePage(), TeamPage::Board);
    EXPECT_TRUE(ann.event->OnQuestEventDataClaim(Likes, &world().scene()));
    bob.use();
    EXPECT_EQ(bob.event->choosePage(), TeamPage::Info) << "he has nothing to collect";
}

TEST_F(TeamQuestTest, EachAnswerToAVisitHandsTheTurnBackOnce) {
    cy.use();
    create("ui/popup_layer", world().scene());
    std::string& toast = ToastMessageController::THIS->message->text;
    int turns = 0;
    // Clears the message and the counter, so that each case is judged alone. The callback hands
    // the turn back to whatever waits behind this event: without a call the player would be stuck,
    // and a second call would let something else begin twice.
    const auto visit = [&] {
        cy.use();
        toast.clear();
        turns = 0;
        cy.event->InitialPanelOpenCall([&turns] { turns++; });
        steps(3);
    };
    const auto countMembers = [&](int members) {
        write(Batch().update(FirebaseDocumentPaths::GetLBTeamData(team), {{"Member", members}}));
        steps(.5);
    };
    for (const int members : {4, 5, 9}) {
        countMembers(members);
        visit();
        EXPECT_EQ(toast, "Your team needs at least 10 members for the Team Quest!") << members << " members";
        EXPECT_EQ(turns, 1) << members << " members";
    }

    // With 10 members the event opens its info page, so the turn comes back when that page is
    // closed and not before. Once it has been read, the next page is the board.
    countMembers(10);
    visit();
    ASSERT_TRUE(builtPopup<TeamEventInfoPopup>());
    EXPECT_TRUE(builtPopup<TeamEventInfoPopup>()->isOpen());
    EXPECT_EQ(turns, 0) << "the player is still reading";
    builtPopup<TeamEventInfoPopup>()->CloseClick();
    steps(3);
    EXPECT_EQ(turns, 1) << "10 members";
    EXPECT_EQ(toast, "");
    EXPECT_EQ(cy.event->choosePage(), TeamPage::Board);

    // The cases build on one another. The connection is restored afterwards, but the team and the
    // sign-in are given up for good, so these two come last and in this order.
    state<InternetConnection>().setOnline(false);
    visit();
    EXPECT_EQ(toast, "Please Check Your Internet Connection!");
    EXPECT_EQ(turns, 1) << "offline";
    state<InternetConnection>().setOnline(true);

    EXPECT_TRUE(await(TeamMembership::leave()));
    visit();
    EXPECT_EQ(toast, "Team not found. Please create or join one!");
    EXPECT_EQ(turns, 1) << "without a team";

    state<SignInFlow>().signOut(SignInPlatform::Google);
    visit();
    EXPECT_EQ(toast, "Please sign in first!");
    EXPECT_EQ(turns, 1) << "signed out";
}

TEST_F(TeamQuestTest, ARewardThatNoLongerExistsDoesNotKeepTheNextWindowFromBeginning) {
    ann.finish(Customers);
    Data state = Data::fromJson(SPrefs::GetString("TeamQuestPrefsDatastring"));
    // Two IDs that lead to no reward, and Likes, which exists but which Ann has not completed.
    // None of them may count as a prize, because a prize that cannot be collected would hold the
    // old window open for ever.
    state["myRewardsToCollectIds"] = Data::List{"TeamQuest_Chest_9", "TeamQuest_99", Likes};
    SPrefs::SetString("TeamQuestPrefsDatastring", state.toJson());
    ann.event->InitializeBasicEvent();
    EXPECT_FALSE(ann.event->hasPrize());
    EXPECT_TRUE(ann.event->prefs()->isDone(Customers));
    itIs("2027-02-23T10:00");
    arrive();
    ann.use();
    EXPECT_FALSE(ann.event->prefs()->isDone(Customers));
    EXPECT_TRUE(ann.event->canPlay());
}

TEST_F(TeamQuestTest, WhatOthersPublishIsNotTrusted) {
    ann.finish(Customers);
    arrive();
    // Broken JSON, values of the wrong type and start dates at the ends of the 64-bit range. The
    // last text also claims a completed Likes. Cy's total must stay at Ann's 1 star each time, and
    // reading must not fail.
    for (const char* text : {"{", "[]", "7", R"({"myDoneTasks":3})", R"({"EventStartDate":9223372036854775807})",
                             R"({"EventStartDate":-9223372036854775807,"myDoneTasks":["TeamQuest_9"]})"}) {
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(bob.id), {{"TeamQuestPrefsDatastring", text}}));
        steps(.5);
        EXPECT_EQ(cy.stars(), 1) << text;
    }
}
