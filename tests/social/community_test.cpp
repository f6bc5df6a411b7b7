/*
 * Tests what the community screens show and when their popups open. The tests put teams and
 * players straight into the shared AllTeams and AllUsers, raise the update delegates where a list
 * has to notice, let time pass with steps, and then read widget texts or popup states. Tests that
 * create rows or lists through Scenes call skipFirstStart and boot first; those that open popups
 * also tap start and load the level scene, in this order.
 */
#include <map>

#include "core/game_delegates.h"
#include "core/store/db_keys.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/teams/community_popup.h"
#include "social/teams/leaderboard_scroller.h"
#include "social/teams/popup_manager.h"
#include "social/teams/random_team.h"
#include "social/teams/view_team_button.h"
#include "support/whole_game_test.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/get_popup.h"

using namespace vantorel;

namespace {

struct CommunityTest : WholeGameTest {
    static Team addTeam(const std::string& id, int members, int level = 1, const std::string& type = "Public") {
        const auto team = std::make_shared<TeamDetail>();
        team->TeamID = id;
        team->Member = members;
        team->RequiredLevel = level;
        team->TeamType = type;
        AllTeams::AddOrUpdateTeamToAllTeam(team);
        return team;
    }
    // An empty string stands for no suggestion, so the ids in these tests must not be empty.
    // Repeated calls move on through the fitting teams.
    static std::string suggested() {
        const Team team = state<RandomTeam>().choose();
        return team ? team->TeamID : "";
    }
};

TEST_F(CommunityTest, TheMemberCountShowsTheRoomThatATeamHas) {
    // The pairs sit at the edges: no members still count as 1, the room is 30 up to 30 members and
    // 50 from 31 on, and more than 50 show as 50.
    for (const auto& [members, shown] : std::vector<std::pair<int, std::string>>{
             {0, "1/30"}, {12, "12/30"}, {30, "30/30"}, {31, "31/50"}, {60, "50/50"}})
        EXPECT_EQ(memberCount(members), shown);
}

TEST_F(CommunityTest, OnlyTeamsThatAdmitThePlayerAreSuggestedTheFullestFirst) {
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    addTeam("full", 30);
    addTeam("very full", 50);
    addTeam("private", 20, 1, "Private");
    addTeam("strong", 20, 500);
    addTeam("empty", 0);
    // None qualifies at level 12: the teams have 30 of 30 or 50 of 50 places taken, are private,
    // ask for level 500 or have no member.
    EXPECT_EQ(suggested(), "");
    addTeam("small", 2);
    addTeam("large", 31);
    addTeam("middle", 12);
    // With 31 members the room is 50, so this team admits players although a team of 30 doesn't.
    EXPECT_EQ(suggested(), "large");
    // These are the second and third suggestions, after "large" above. Only three teams fit, with
    // 31, 12 and 2 members, so the fourth suggestion falls back to the last of them, "small".
    for (int i = 0; i < 2; i++) EXPECT_NE(suggested(), "");
    EXPECT_EQ(suggested(), "small") << "the fourth suggestion takes the fourth team, or else the last one";
}

TEST_F(CommunityTest, OnlyTheLeaderboardPrefersTheSloganToTheTeamsName) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    addTeam("7", 3)->TeamName = "Cooks";
    const auto player = std::make_shared<LBUserDetail>();
    player->TeamID = "7";
    auto& row = state<Scenes>().create("social/teams/player_row", world().scene()).need<PlayerCell>();
    const auto shown = [&](bool prefersSlogan, const std::string& slogan) {
        row.prefersSlogan = prefersSlogan;
        player->Slogan = slogan;
        row.SetData(player, 0, LeaderBoardType::TopPlayers);
        return row.Slogan->text;
    };
    EXPECT_EQ(shown(false, "Salt!"), "Cooks");
    EXPECT_EQ(shown(true, "Salt!"), "Salt!");
    // A slogan of blanks counts as none, so the team's name comes back even where slogans are
    // preferred.
    EXPECT_EQ(shown(true, " "), "Cooks");
}

TEST_F(CommunityTest, EachLeaderboardShowsItsOwnScore) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    const auto player = std::make_shared<LBUserDetail>();
    player->DailyLeaderBoardScore = 3;
    player->WeeklyLeaderBoardScore = 40;
    auto& row = state<Scenes>().create("social/teams/player_row", world().scene()).need<PlayerCell>();
    row.SetData(player, 0, LeaderBoardType::DailyLeaderBoard);
    EXPECT_EQ(row.ScoreText->text, "3");
    row.SetData(player, 0, LeaderBoardType::WeeklyLeaderBoard);
    EXPECT_EQ(row.ScoreText->text, "40");
}

TEST_F(CommunityTest, RowsKeepTheirPlacesUntilTheNextShowing) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    Object& list = state<Scenes>().create("social/teams/list", world().scene());
    auto& scroller = list.need<LeaderBoardScroller>();
    const auto notice = [&] { return scroller.NoRecordFound->words->object().need<Text>().text; };
    scroller.show(LeaderBoardType::JoinTeams, true);
    EXPECT_TRUE(scroller.NoRecordFound->object().active());
    EXPECT_EQ(notice(), "The list is loading.") << "a slow line doesn't mean that there is no team";
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    addTeam("7", 3);
    GameDelegates::RaiseOnUpdateLeaderBoardTeams();
    steps(.6);
    EXPECT_EQ(scroller.list->count(), 0) << "better teams may be on their way";
    // The team goes again, so that the loaded but empty list gets to show its other notice.
    AllTeams::RemoveTeam(*AllTeams::Teams().find("7"));
    state<AllUsers>().isUsersLoaded = state<AllTeams>().isTeamsLoaded = true;
    GameDelegates::RaiseOnUpdateLeaderBoardTeams();
    steps(.6);
    EXPECT_EQ(notice(), "There is no team here yet. Create one!");
    addTeam("7", 3);
    GameDelegates::RaiseOnUpdateLeaderBoardTeams();
    steps(.6);
    EXPECT_EQ(scroller.list->count(), 1) << "an empty list fills at once";

    std::map<std::string, Player> players;
    const auto join = [&](const std::string& id, int level) {
        players[id] = std::make_shared<LBUserDetail>();
        players[id]->ID = players[id]->DisplayName = id;
        players[id]->ReachLevel = level;
        AllUsers::AddOrUpdateUserToAllUser(players[id]);
    };
    for (const auto& [id, level] : {std::pair("ann", 30), {"bob", 20}, {"cy", 10}}) join(id, level);
    // Announces a change, gives the list .6 seconds to take it up and reads the top row as name
    // and level.
    const auto first = [&] {
        GameDelegates::RaiseOnUpdateLeaderBoardUsers();
        steps(.6);
        const auto& row = scroller.list->rowOf(0)->need<PlayerCell>();
        return row.Name->text + " " + row.level->text;
    };
    // The flag asks for a new order, yet a list that is showing must hold its places despite it.
    const auto rise = [&](const std::string& id, int level) {
        players[id]->ReachLevel = level;
        state<AllUsers>().IsUsersNeedToRearrange = true;
    };
    state<AllUsers>().IsUsersNeedToRearrange = true;
    scroller.show(LeaderBoardType::TopPlayers, true);
    EXPECT_EQ(first(), "ann 30");
    rise("ann", 31);
    rise("cy", 99);
    // By level the order would now be cy 99, ann 31, bob 20, but sorting has to wait until the
    // list is switched off and on.
    EXPECT_EQ(first(), "ann 31") << "the row shows the new level";
    list.setActive(false);
    list.setActive(true);
    EXPECT_EQ(first(), "cy 99");
    scroller.followsNewcomers = true;
    // With 100, dee and bob would both pass cy's 99. Nobody moves while the list shows; dee, who
    // is new, goes to the end.
    join("dee", 100);
    rise("bob", 100);
    EXPECT_EQ(first(), "cy 99");
    EXPECT_EQ(scroller.list->rowOf(scroller.list->count() - 1)->need<PlayerCell>().Name->text, "dee");
}

TEST_F(CommunityTest, ATeamThatEndsWhileItsMembersLoadDoesNotOpen) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    tapStart();
    Sceneloader::instance->LoadLevelScene();
    steps(3);
    state<APIHandler>().load();
    steps(3);
    ASSERT_TRUE(APIHandler::IsLoadedUsersAndTeams()) << scene();
    const Team team = addTeam("7", 1);
    team->TeamUserIDs = "cy";
    PopupManager::openTeam("7");
    // No time passes between the two calls, so opening the team is still waiting for its member
    // when the team goes.
    AllTeams::RemoveTeam(*team);
    steps(1);
    EXPECT_FALSE(PopupManager::CheckIsPopupOn(SelectPopup::AboutJoinTeamPopup));
}

TEST_F(CommunityTest, TheOwnTeamOpensBeforeAllListsAreLoaded) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    tapStart();
    Sceneloader::instance->LoadLevelScene();
    steps(3);
    addTeam("7", 1);
    CurrentUser::User()->TeamID = "7";
    // Makes sure that the test really meets the state before loading; load() isn't called here.
    ASSERT_FALSE(APIHandler::IsLoadedUsersAndTeams());
    PopupManager::TeamIconClick();
    EXPECT_TRUE(PopupManager::CheckIsPopupOn(SelectPopup::AboutLeaveTeamPopup));
}

TEST_F(CommunityTest, APopupThatOpensWhileTheTeamChangesStaysOpen) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    tapStart();
    Sceneloader::instance->LoadLevelScene();
    steps(3);
    openPopup<NewComunityPopup>();
    steps(1);
    // In the first round the player stays on the popup, so it closes when the change succeeds. In
    // the second the player opens the badges meanwhile, and both popups must stay.
    for (const bool opensBadges : {false, true}) {
        PopupManager::WhichPopupOn(SelectPopup::InfoPopup);
        const Answer<bool> change;
        NewComunityPopup::showTabAfter(change, CommunityTab::Create);
        steps(1);
        if (opensBadges) PopupManager::WhichPopupOn(SelectPopup::TeamBadgePopup);
        steps(1);
        change.give(true);
        steps(1);
        EXPECT_EQ(PopupManager::CheckIsPopupOn(SelectPopup::TeamBadgePopup), opensBadges);
        EXPECT_EQ(PopupManager::CheckIsPopupOn(SelectPopup::InfoPopup), opensBadges);
    }
}

TEST_F(CommunityTest, TheViewTeamButtonShowsOneTeamForASecond) {
    Object& row = world().scene().add("Row");
    Object& badge = row.add("Badge");
    const Team team = addTeam("7", 3);
    const auto buttons = [&] { return row.allInChildren<ViewButtonScript>().size(); };
    state<ViewTeamButtonController>().ViewTeamClick(*team, badge);
    steps(.5);
    state<ViewTeamButtonController>().ViewTeamClick(*team, badge);
    EXPECT_EQ(buttons(), 1u);
    // This is 1.3 seconds after the first click but only .8 after the second. The button is gone,
    // so the second click doesn't prolong its showing.
    steps(.8);
    EXPECT_EQ(buttons(), 0u);
    state<ViewTeamButtonController>().ViewTeamClick(*team, badge);
    EXPECT_EQ(buttons(), 1u);
}

}  // namespace
