// Tests which scores count for a team, and that its members find the same total in whichever order they settle.
#include <algorithm>
#include <limits>

#include "accounts/account_keys.h"
#include "core/platform.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/framework/event_open_time_controller.h"
#include "events/framework/save_common_event_data.h"
#include "events/team/team_scores.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/own_progress_listener.h"
#include "social/data/social_signals.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

// Each pair joins a preference key with a field of the published user record. The own score is
// kept on the device under `Stars.score.key` and `Stars.date.key`, while the scores of team-mates
// are read from the two fields.
const TeamScores Stars{.event = "TeamTreasure",
                       .score = {"TeamTrmScore", &LBUserDetail::TeamTreasureScore},
                       .date = {"TeamTreasureScore_Date", &LBUserDetail::TeamTreasureScore_Date}};

/// The player "Me" with the team-mates Ann and Bob. The event runs in the first week of each month.
struct TeamScoresTest : GameTest {
    // Ann and Bob are named in the team but have no user record yet. A test that needs their
    // scores has to publish them itself. The clock starts on 2 January at 10:00, inside the
    // window.
    TeamScoresTest() {
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetString(DBKeys::Login_UserID, "Me");
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, "Cooks");
        state<AllUsers>().isUsersLoaded = state<AllTeams>().isTeamsLoaded = true;
        CurrentTeam::Team()->TeamID = "Cooks";
        CurrentTeam::Team()->TeamUserIDs = "Ann,Me,Bob";
        itIs("2027-01-02T10:00");
    }
    // The calendar is updated after the clock has moved, so that it works with the new time. The
    // text has to be a valid date, as the parsed result is dereferenced without a check.
    void itIs(const std::string& date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
    }
    // An empty `begun` leaves the date at 0, which stands for a record without a date. The
    // returned pointer shares the object that was put among the users, so a test can still change
    // its team or last win afterwards.
    static Player publish(const std::string& id, int stars, const std::string& begun = "") {
        const auto player = std::make_shared<LBUserDetail>();
        player->ID = id;
        player->TeamID = "Cooks";
        player->TeamTreasureScore = stars;
        player->TeamTreasureScore_Date = begun.empty() ? 0 : Date::parse(begun)->ticks;
        AllUsers::Users().put(id, player);
        return player;
    }
};

// `begun` is the date in Ann's record and `now` the time at which the team's record is updated.
// `lastWin` goes to `DailyLeaderBoardDate`; null leaves that field as it is.
struct DateCase {
    const char *begun, *now;
    bool counts, isOver;
    const char* lastWin = nullptr;
};

}  // namespace

TEST_F(TeamScoresTest, AScoreCountsInTheWindowThatItsDateNames) {
    // The record begins on 2 January in each case, so its window runs from 1 January 00:00 up to,
    // but not including, 8 January 00:00. At 23:59:59 on the 7th it isn't over, one second later
    // it is. A score without a date is judged by the last win: 10 January counts, 31 December
    // doesn't.
    for (const auto& [begun, now, counts, isOver, lastWin] : {
             DateCase{"2027-01-03T12:00", "2027-01-04T12:00", true, false},
             DateCase{"2027-01-01T00:00", "2027-01-07T23:59:59", true, false},
             DateCase{"2027-01-07T23:59:59", "2027-01-08T00:00", true, true},
             DateCase{"2027-01-03T12:00", "2027-01-20T12:00", true, true},    // settled late
             DateCase{"2026-12-03T12:00", "2027-01-04T12:00", false, false},  // one window ago, across the year's end
             DateCase{"2026-11-03T12:00", "2027-01-04T12:00", false, false},
             DateCase{"2027-02-01T00:00", "2027-02-02T12:00", false, true},  // a team-mate is ahead
             DateCase{"", "2027-01-04T12:00", true, false},
             DateCase{"", "2027-01-20T12:00", true, true, "2027-01-10T12:00"},
             DateCase{"", "2027-01-04T12:00", false, false, "2026-12-31T12:00"},  // nothing was won since
         }) {
        // The previous case has left the clock at its own `now`, for example on 20 January.
        // Without this step the next record would begin there and not in the first week of
        // January.
        itIs("2027-01-02T10:00");
        TeamRecord record;
        Stars.begin(record);
        const Player ann = publish("Ann", 12, begun);
        if (lastWin) ann->DailyLeaderBoardDate = Date::parse(lastWin)->ticks;
        itIs(now);
        // The update learns whether the window is over, as it does when a late player settles.
        // Ann's 12 stars therefore still count on 20 January.
        Stars.update(record, Stars.isOver(record));
        EXPECT_EQ(teamTotal(record), counts ? 12 : 0) << begun << " at " << now;
        EXPECT_EQ(Stars.isOver(record), isOver) << now;
    }
}

TEST_F(TeamScoresTest, ARecordIsNotOverWhileItsEventWaitsForItsTurn) {
    TeamRecord record;
    Stars.begin(record);
    // The controller is installed after the record has begun, so the record exists already when
    // its event has to wait for its turn.
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    EXPECT_FALSE(Stars.isOver(record));
}

TEST_F(TeamScoresTest, TheOwnScoreBeginsWithTheRecordAndEndsWithItsWindow) {
    // Nothing has been begun yet, but the 3 stars fall into the January window and are kept. The 9
    // stars of 8 January come after its end and are dropped.
    Stars.add(3);
    itIs("2027-01-08T00:00");
    Stars.add(9);
    EXPECT_EQ(Stars.own(), 3) << "a member who hasn't opened the event must not change a result either";
    itIs("2027-01-02T10:00");
    TeamRecord record;
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 0) << "what was won before the first visit doesn't count";
    // These 4 stars are in the record's window. The 5 of 8 January come after it, and the 6 of 1
    // February fall into the next window while the score still belongs to January, so 4 remains.
    Stars.add(4);
    itIs("2027-01-08T00:00");
    Stars.add(5);
    itIs("2027-02-01T10:00");
    Stars.add(6);
    EXPECT_EQ(Stars.own(), 4);
    // Settling takes the 4 stars into the total. The next `begin` then sets the own score to 0 and
    // binds it to February, after which the 7 stars count.
    Stars.update(record, true);
    EXPECT_EQ(teamTotal(record), 4);
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 0);
    Stars.add(7);
    EXPECT_EQ(Stars.own(), 7);
}

TEST_F(TeamScoresTest, WinsBeforeTheFirstVisitCountInTheirOwnWindow) {
    // The name is the preference key of the saved team record. Tests that raise a signal for
    // reading or for leaving a team call this first.
    Stars.start("TestRecord");
    // The undated 60 must not enter the result. In January 3 + 4 gives 7, and in February and
    // March the 7 of the month before is dropped in the same way.
    SPrefs::SetInt(Stars.score.key, 60);  // an earlier version has saved no date
    for (const char* month : {"2027-01", "2027-02", "2027-03"}) {
        itIs(month + std::string("-02T10:00"));
        Stars.add(3);
        state<OwnProgressListener>().onRead.raise(*publish("Me", 60));  // an earlier version has published it
        Stars.add(4);
        const Player me = publish("Me", Stars.own());
        // `publish` has left the date at 0. It has to be the device's own date here, because
        // `scoreOf` uses it to place the score in a window.
        me->TeamTreasureScore_Date = Stars.ownDate();
        const auto window = windowAround(state<GameCalendar>().row(Stars.event), game.clock.utc);
        EXPECT_EQ(Stars.scoreOf(*me, *window), 7) << month;
        // The same record is asked for the window one month later. It must give 0 there, or the
        // stars of one month would count again in the next.
        EXPECT_EQ(Stars.scoreOf(*me, {window->start.addMonths(1), window->end.addMonths(1)}), 0) << month;
    }
    struct Case {
        const char *begunThere, *what;
        int stars;
    };
    // Both dates lie in the March window. One equals its start, which marks wins before a visit,
    // so the first visit begins from 0. The other is later than the start and marks a visit
    // elsewhere, so the 5 stars go on.
    for (const auto& [begunThere, what, stars] :
         {Case{"2027-03-01", "no device has visited it", 0}, Case{"2027-03-02T09:00", "the other device has", 5}}) {
        state<OwnProgressListener>().onRead.raise(*publish("Me", 5, begunThere));
        const std::string beforeVisit = SPrefs::GetString(Stars.date.key);
        TeamRecord record;
        Stars.begin(record);
        EXPECT_EQ(Stars.own(), stars) << what;
        // The saved date and the entry for the teams return to their state before the visit.
        // Otherwise the second case would test a repeated visit instead of a first one.
        SPrefs::SetString(Stars.date.key, beforeVisit);
        SPrefs::DeleteKey("WonForTeams");
    }
}

TEST_F(TeamScoresTest, AnotherDeviceGoesOnWithTheScore) {
    // The date is half a day after the window's start, so another device has visited the event
    // already. The first `begin` here takes over its 8 stars.
    publish("Me", 8, "2027-01-01T12:00");
    TeamRecord record;
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 8);
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 0) << "only the first time, as the record may have been settled";
    itIs("2027-02-01T10:00");
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 0) << "that was in an earlier window";
}

TEST_F(TeamScoresTest, AScoreOfAnotherDeviceKeepsItsWindow) {
    Stars.start("TestRecord");
    // Stands for the player's own record arriving from the server with what another device has
    // written.
    const auto read = [](int stars, const char* begun) {
        state<OwnProgressListener>().onRead.raise(*publish("Me", stars, begun));
    };
    // The score is on the device without a date, and the record read next supplies it. That keeps
    // the 60, so one more star gives 61, whereas an undated 60 is dropped when nothing tells its
    // window.
    SPrefs::SetInt(Stars.score.key, 60);  // a new device has taken it from the document
    read(60, "2027-01-02T09:00");
    Stars.add(1);
    EXPECT_EQ(Stars.own(), 61);
    itIs("2027-02-02T10:00");
    // The score still belongs to January, so this star isn't added. It stays at 61 until the next
    // read shows that February has begun on the other device, and then falls to 0.
    Stars.add(1);
    EXPECT_EQ(Stars.own(), 61) << "the next window has begun nowhere";
    read(0, "2027-02-02T09:00");
    EXPECT_EQ(Stars.own(), 0);
    Stars.add(5);
    // Both scores have the same date, so the higher one stays: reading 3 leaves the 5 won here,
    // while the 7 read next is what the first visit continues with.
    read(3, "2027-02-02T09:00");
    EXPECT_EQ(Stars.own(), 5);

    read(7, "2027-02-02T09:00");
    TeamRecord record;
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 7) << "the first visit here goes on with it";
    // Text under the record's key means that a result still has to be settled. While it waits, the
    // 2 stars of March must not replace the 7 that belong to it.
    SPrefs::SetString("TestRecord", "waits for its result");
    itIs("2027-03-02T10:00");
    read(2, "2027-03-02T09:00");
    EXPECT_EQ(Stars.own(), 7);
}

TEST_F(TeamScoresTest, AWinOnADeviceWithAWrongDateEndsNothing) {
    Stars.start("TestRecord");
    itIs("2027-02-02T10:00");
    Stars.add(1);
    itIs("2027-01-02T10:00");
    // The star was won while the clock stood in February, so its date is ahead of the true one.
    // Once the time is synchronised, the read score of January must replace it although its date
    // is earlier.
    platform().synchronisedTime = true;
    state<OwnProgressListener>().onRead.raise(*publish("Me", 30, "2027-01-01"));
    EXPECT_EQ(Stars.own(), 30);
}

TEST_F(TeamScoresTest, ANewDeviceGoesOnWithWhatWasWonWithoutATeam) {
    Stars.start("TestRecord");
    // The device has no team and neither has the record that it reads. The 9 stars get their date
    // from that record, so 4 more make 13.
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    const Player me = publish("Me", 9, "2027-01-01");
    me->TeamID = "";
    SPrefs::SetInt(Stars.score.key, 9);  // taken from the document
    state<OwnProgressListener>().onRead.raise(*me);
    Stars.add(4);
    EXPECT_EQ(Stars.own(), 13);
}

TEST_F(TeamScoresTest, WhatWasWonWithoutATeamEndsWithItsWindow) {
    Stars.start("TestRecord");
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    platform().synchronisedTime = true;
    // Without a team the 9 stars end exactly at 00:00 on 8 January. In a record that names a team
    // they stay, and so does a score whose date is still ahead of the clock.
    for (const auto& [begun, now, team, stars] : {std::tuple{"2027-01-01", "2027-01-07T23:59", "", 9},
                                                  {"2027-01-01", "2027-01-08T00:00", "Cooks", 9},
                                                  {"2027-01-01", "2027-01-08T00:00", "", 0},
                                                  {"2027-01-01", "2027-02-02T10:00", "", 0},
                                                  {"2027-03-01", "2027-02-02T10:00", "", 9}}) {
        itIs(now);
        // The score is put back for each case, since an earlier one may have set it to 0.
        SPrefs::SetInt(Stars.score.key, 9);  // taken from the document
        const Player me = publish("Me", 9, begun);
        me->TeamID = team;
        state<OwnProgressListener>().onRead.raise(*me);
        EXPECT_EQ(Stars.own(), stars) << begun << " at " << now << " in '" << team << "'";
    }
}

/// Earlier servers leave it in the record after a removal.
TEST_F(TeamScoresTest, TheScoreOfALastTeamComesBackOnlyThere) {
    Stars.start("TestRecord");
    const Player me = publish("Me", 9, "2027-01-01");
    // The device now holds 9 stars won for the Cooks. The keys deleted next are those of the
    // present team, score and date, so what comes back later must have been remembered apart from
    // them.
    Stars.add(9);
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    SPrefs::DeleteKey(Stars.score.key);
    SPrefs::DeleteKey(Stars.date.key);
    // The first row already sets the record's score to 0, so the 9 of the last rows comes from the
    // device. It returns for the Cooks inside the January window, and publishing a second time
    // changes nothing.
    for (const auto& [team, now, stars] : {std::tuple{"", "2027-01-02", 0},
                                           {"Bakers", "2027-01-02", 0},
                                           {"Cooks", "2027-02-02", 0},
                                           {"Cooks", "2027-01-07", 9},
                                           {"Cooks", "2027-01-07", 9}}) {
        itIs(now);
        me->TeamID = team;
        CurrentUserDataManager::publishForTeam(*me);
        EXPECT_EQ(me->TeamTreasureScore, stars) << team << " at " << now;
    }
}

TEST_F(TeamScoresTest, AVisitInTheLastTeamEndsNothingThatAnotherDeviceWinsForTheNext) {
    Stars.start("TestRecord");
    TeamRecord record;
    Stars.begin(record);
    // The user's record has to show the visit with the Cooks, as `mustNotMix` compares against it
    // after the change to the Bakers.
    CurrentUser::User()->TeamID = "Cooks";
    CurrentUser::User()->TeamTreasureScore_Date = Stars.ownDate();
    state<SocialSignals>().leftTeam.raise();
    SPrefs::SetString(AccountKeys::CurrentUser_TeamID, "Bakers");
    Stars.add(1);
    EXPECT_FALSE(Stars.mustNotMix(*CurrentUser::User())) << "it would never be published";
    // The other device began at 11:00, after the visit here at 10:00. This is the first visit for
    // the Bakers, so it continues with 45 although the device has begun a record before.
    const Player me = publish("Me", 45, "2027-01-02T11:00");
    me->TeamID = "Bakers";
    state<OwnProgressListener>().onRead.raise(*me);
    Stars.begin(record);
    EXPECT_EQ(Stars.own(), 45);
}

TEST_F(TeamScoresTest, AResultThatHasWaitedForAReturnTakesNoStarsOfTheNextWindow) {
    Stars.start("TestRecord");
    TeamRecord record;
    Stars.begin(record);
    SaveCommonEventData::SaveData("TestRecord", record);
    // Both signals come in the order of a real departure. The saved record then leaves its key,
    // but it must not be lost, as the player may return.
    state<SocialSignals>().leavingTeam.raise();
    state<SocialSignals>().leftTeam.raise();
    EXPECT_FALSE(SPrefs::HasKey("TestRecord"));
    // One minute after the window's end, the record read names the Cooks again and brings the
    // waiting result back. In February it still waits, so the 2 new stars must not be mixed with
    // it.
    itIs("2027-01-08T00:01");
    state<OwnProgressListener>().onRead.raise(*publish("Me", 0));
    EXPECT_TRUE(SPrefs::HasKey("TestRecord"));
    itIs("2027-02-02T10:00");
    EXPECT_TRUE(Stars.mustNotMix(*publish("Me", 2, "2027-02-01")));
}

TEST_F(TeamScoresTest, AnUnreadableRecordEndsWithItsTeam) {
    // The record can't be parsed, and the single error that this reports has to be announced
    // beforehand. Leaving must still delete both the record and the date.
    expectedErrors = 1;
    Stars.start("TestRecord");
    SPrefs::SetString("TestRecord", "{");
    SPrefs::SetString(Stars.date.key, "5");
    state<SocialSignals>().leftTeam.raise();
    EXPECT_FALSE(SPrefs::HasKey("TestRecord"));
    EXPECT_FALSE(SPrefs::HasKey(Stars.date.key));
}

TEST_F(TeamScoresTest, PointsComeBackAfterTheWindowOnlyForTheLastTeam) {
    Stars.start("TestRecord");
    // Wins stars for a team and then deletes score and date, as leaving does. What is remembered
    // for each team has to survive that.
    const auto play = [this](const char* team, int stars, const char* date) {
        itIs(date);
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, team);
        Stars.add(stars);
        SPrefs::DeleteKey(Stars.score.key);  // the player leaves it
        SPrefs::DeleteKey(Stars.date.key);
    };
    play("Cooks", 30, "2027-01-02");
    play("Bakers", 31, "2027-01-03");
    itIs("2027-01-08T00:01");
    // After the window a result returns for the team played for last. The 30 stars for the Cooks
    // are refused because the Bakers came later, and their 31 are restored.
    EXPECT_FALSE(Stars.goOnIn("Cooks"));
    EXPECT_TRUE(Stars.goOnIn("Bakers"));
    EXPECT_EQ(Stars.own(), 31);

    // The remembered 31 replaces the 10 and isn't added to it, which would give 41.
    SPrefs::SetInt(Stars.score.key, 10);
    EXPECT_TRUE(Stars.goOnIn("Bakers")) << "a second device that still has its own score";
    EXPECT_EQ(Stars.own(), 31);

    SPrefs::DeleteKey(Stars.date.key);
    // The clock is back inside the window, where the Cooks' score may return even though the
    // player was with the Bakers in between. It is 30, neither 2 nor 32.
    play("Cooks", 2, "2027-01-04");
    EXPECT_TRUE(Stars.goOnIn("Cooks")) << "back before the end";
    EXPECT_EQ(Stars.own(), 30);
}

TEST_F(TeamScoresTest, SigningOutIsNotLeavingTheTeam) {
    // The score ends when the signed-in player's team becomes empty, or when another player comes
    // with another team. A guest without a team leaves it untouched, so that signing in again
    // finds the 8 stars.
    struct Step {
        const char *player, *team;
        int stars;
    } steps[] = {{"Me", "Cooks", 8}, {"Guest", "", 8}, {"Me", "Cooks", 8},    {"Me", "", 0},
                 {"Me", "Cooks", 8}, {"Guest", "", 8}, {"Other", "Bakers", 0}};
    state<SignInState>().IsLoggedIn = true;
    for (const auto& [player, team, stars] : steps) {
        // The player is stored before the team, so that the change of team can be told from a
        // change of player.
        SPrefs::SetString(DBKeys::Login_UserID, player);
        // A step that expects 0 has cleared the score. It is filled again so that the next step
        // has something to lose.
        if (Stars.own() == 0) SPrefs::SetInt(Stars.score.key, 8);
        CurrentTeam::storeTeamId(team);
        EXPECT_EQ(Stars.own(), stars) << player << " in " << team;
    }
}

TEST_F(TeamScoresTest, MembersComeAndGoButNobodyFallsAfterTheWindow) {
    TeamRecord record;
    Stars.begin(record);
    Stars.add(2);
    publish("Ann", 9, "2027-01-02T00:00");
    publish("Bob", 5, "2027-01-02T00:00");
    Stars.update(record, false);
    // 2 + 9 + 5 gives 16. Ranks count from 0 in falling order of stars: Ann, Bob, Me. Whoever
    // isn't in the record gets -1.
    EXPECT_EQ(teamTotal(record), 16);
    EXPECT_EQ(Stars.rankOf(record, "Ann"), 0);
    EXPECT_EQ(Stars.rankOf(record, "Me"), 2);
    EXPECT_EQ(Stars.rankOf(record, "Cy"), -1);

    itIs("2027-02-02T10:00");
    // Her published star belongs to February, so the finished January record keeps the 9 it
    // already has for her.
    publish("Ann", 1, "2027-02-02T00:00");  // she has settled, and begun the next window
    Stars.update(record, true);
    EXPECT_EQ(teamTotal(record), 16);
    EXPECT_EQ(Stars.rankOf(record, "Ann"), 0);
    EXPECT_EQ(Stars.rankOf(record, "Bob"), 1);
    // Her rank follows the new 0, behind Bob's 5 and the own 2. The total below nevertheless keeps
    // her 9 and stays at 16.
    publish("Ann", 0, "2027-01-03T00:00");  // her first visit has ended what she had won before
    EXPECT_EQ(Stars.rankOf(record, "Ann"), 2);
    publish("Bob", 0)->TeamID = "Bakers";  // he has left, or the leader has removed him
    // The copy lets the same departure be tested in a running record. There Bob is dropped and two
    // members remain, while the finished record still counts his 5 stars.
    TeamRecord running = record;
    Stars.update(record, true);
    EXPECT_EQ(teamTotal(record), 16);
    EXPECT_EQ(Stars.rankOf(record, "Bob"), -1);
    AllUsers::Users().remove("Bob");  // he has deleted his account
    EXPECT_EQ(Stars.rankOf(record, "Bob"), -1);
    Stars.update(running, false);
    EXPECT_EQ(running.eventGrpUsers.size(), 2u);
    EXPECT_TRUE(TeamScores::isUsable(record));
    // A record can be used while the stored team is the one it was begun for.
    SPrefs::SetString(AccountKeys::CurrentUser_TeamID, "Bakers");
    EXPECT_FALSE(TeamScores::isUsable(record));
}

TEST_F(TeamScoresTest, WhoWasRemovedCountsUntilAnotherTeamHasTheScore) {
    TeamRecord record;
    // Ann is published before the record begins, so the record holds her 9 stars as the value to
    // fall back on.
    publish("Ann", 9);
    Stars.begin(record);
    for (const auto& [team, stars, total] :
         {std::tuple{"", 20, 20}, {"", 0, 9}, {"Bakers", 20, 9}, {"Cooks", 20, 20}}) {
        const Player ann = publish("Ann", stars);
        ann->TeamID = team;
        // Each case works on a copy, so that the 9 stars are still there for the next one.
        TeamRecord atTheEnd = record;
        Stars.update(atTheEnd, true);
        // `*team` is the first character, so the check applies to the cases without a team. There
        // the update leaves 9, and `countFormer` then raises it to 20, or keeps 9 if the published
        // score is 0.
        EXPECT_TRUE(*team || teamTotal(atTheEnd) == 9) << "a rank doesn't fall when a removed player goes on";
        Stars.countFormer(atTheEnd);
        EXPECT_EQ(teamTotal(atTheEnd), total) << stars << " stars in the team '" << team << "'";
    }
}

TEST_F(TeamScoresTest, ForeignScoresAreNeitherNegativeNorOverflow) {
    constexpr int Most = std::numeric_limits<int>::max();
    TeamRecord record;
    Stars.begin(record);
    publish("Ann", -50);
    publish("Bob", Most);
    Stars.add(8);
    Stars.update(record, false);
    // Ann's -50 counts as 0, and the sum of Bob's stars and the own 8 stops at the largest `int`.
    EXPECT_EQ(teamTotal(record), Most);
    const std::vector<RankedEntry> rows = Stars.memberEntries(record, 8, {{RewardType::Diamond, 5}});
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0].id, "Bob");
    // One prize is passed, so the first row carries it and the second has none.
    EXPECT_EQ(rows[0].prize.size(), 1u);
    EXPECT_TRUE(rows[1].isOwn && rows[1].isPaid && rows[1].prize.empty());
    EXPECT_FALSE(rows[2].isPaid);
}
