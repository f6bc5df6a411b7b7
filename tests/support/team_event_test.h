// Three players of one team, each on a device of their own, for the tests of team events:
//
//     struct Hunter : SocialDevice { Hunter(SocialTest&, const std::string& name); };
//     struct TreasureTest : TeamEventTest<Hunter> {
//         TreasureTest() : TeamEventTest("2027-01-02T10:00") {}
//     };
#pragma once
#include <filesystem>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/framework/my_events_initializer.h"
#include "records/documents/document_paths.h"
#include "social/teams/team_membership.h"
#include "support/social_test.h"

template <class Player>
struct TeamEventTest : SocialTest {
    Player ann{*this, "Ann"}, bob{*this, "Bob"}, cy{*this, "Cy"};
    std::string team;

    explicit TeamEventTest(const std::string& date) {
        using namespace vantorel;
        itIs(date);
        for (Player* player : {&ann, &bob, &cy}) {
            player->use();
            EXPECT_TRUE(await(state<APIHandler>().load()));
        }
        ann.use();
        EXPECT_TRUE(await(TeamMembership::create(teamForm("Cooks"))));
        team = CurrentUser::User()->TeamID;
        for (Player* player : {&bob, &cy}) {
            player->use();
            EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
        }
        steps(.5);
    }
    void itIs(const std::string& date) {
        for (Player* player : {&ann, &bob, &cy}) {
            player->use();
            setClock(date);
        }
    }
    /// Sets the clock of the device in use.
    static void setClock(const std::string& date) {
        engine::game().clock.utc = *engine::Date::parse(date);
        engine::state<vantorel::GameCalendar>().update();
    }
    /// Lets the team's document count so many members.
    void countMembers(int members) {
        using namespace vantorel;
        write(Batch().update(FirebaseDocumentPaths::GetLBTeamData(team), {{"Member", members}}));
        steps(.5);
    }
};

/// A player of the team "Cooks" whose save is in the folder, for tests that kill the game and start it again.
template <class Event>
struct RestartedPlayer {
    engine::Game game;
    Event* event;

    RestartedPlayer(const std::filesystem::path& folder, engine::Date date) : game(optionsFor(folder)) {
        using namespace vantorel;
        startCore();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetString(DBKeys::Login_UserID, "Me");
        SPrefs::SetString("CurrentUser_TeamID", "Cooks");
        event = &state<StartChecks>().add<Event>();
        game.clock.utc = date;
        state<GameCalendar>().update();
    }

private:
    static engine::GameOptions optionsFor(const std::filesystem::path& folder) {
        engine::GameOptions options;
        options.data = folder;
        return options;
    }
};
