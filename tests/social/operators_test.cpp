/*
 * Checks the commands that maintain the community's documents: moving old player records, deleting
 * players without a holder, repairing and wiping teams, exporting saves and filling in samples.
 * Most tests write documents through client, await a command and read the same store back, so what
 * counts is the resulting documents and the number that a command returns. Commands advance as the
 * game is stepped, and answer() does that until a result is there. Tests about simultaneous
 * changes keep the pending Answer instead, step some frames, write as a player would and await it
 * afterwards.
 */
#include "connection/cloud.h"
#include "core/service.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/teams/team_detail.h"
#include "social/data/sample_community.h"
#include "social/operators/global_data_extractor.h"
#include "social/operators/repairs.h"
#include "support/social_test.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

struct OperatorTest : SocialTest {
    engine::Game game;
    std::unique_ptr<Documents> client = operatorOf(store);
    // Borrows client by reference, so client has to be declared before it.
    FirebaseTeamChatAdmin admin{*client};

    // A routine awaits the answer while the loop steps the game, up to 600 frames of 1/60 s, which
    // is 10 s of game time. An answer that doesn't come by then yields T(), so a stuck command
    // shows up as 0, false or an empty value.
    template <class T>
    T answer(const Answer<T>& answer) {
        std::optional<T> result;
        run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        for (int frame = 0; frame < 600 && !result; frame++) game.step(1. / 60);
        return result.value_or(T());
    }
    Data read(const DocumentPath& path) { return answer(client->get(path)).value.fields; }
    bool has(const DocumentPath& path) { return read(path).isMap(); }
};

TEST_F(OperatorTest, AMigrationMovesEachPlayerOnceAndReplacesNothing) {
    const CollectionPath oldMappings("UniqueIDPlatformRoot");
    Batch old;
    // The ids differ in kind: two addresses of Ann, one address without a mapping, 7 with an old
    // mapping, 333 with its own FBUserID, and guest-a, which has none of these and gets no save
    // id.
    for (const std::string id : {"ann@x.com", "ann.b@x.com", "bob@x.com", "7", "333", "guest-a"})
        old.set(Paths::GetOldLBUser(id), {{"DisplayName", id}, {"FBUserID", id == "333" ? "333" : ""}, {"ID", id}});
    const Data::Map anns{{"Google", Data::List{"ann@x.com", "ann.b@x.com"}}, {"Device", "phone"}};
    old.set(oldMappings / "4", anns);
    old.set(oldMappings / "7", {{"Device", "tablet"}});
    old.set(Paths::GetLBUserData("7"), {{"DisplayName", "Newer"}});
    old.set(saveMappings() / "9", {{"Device", "new"}}).set(saveIdCounter(), {{SaveIdCounterField, 12}});
    ASSERT_TRUE(answer(client->commit(old)));

    // Migrating one player first shows that the full run after it finds Ann done and draws no
    // further id for either address.
    EXPECT_EQ(answer(admin.migrate("4")), 2) << "only Ann's two documents";
    EXPECT_EQ(read(Paths::GetLBUserData("4"))["DisplayName"], "ann@x.com");
    EXPECT_GT(answer(admin.migrate()), 0);
    EXPECT_EQ(read(saveMappings() / "4"), Data(anns));
    EXPECT_EQ(read(Paths::GetLBUserData("7"))["DisplayName"], "Newer");
    EXPECT_EQ(read(saveIdCounter())[SaveIdCounterField], 14) << "two players had no save id";
    std::set<std::string> names;
    // Which of the two gets 13 isn't fixed, so the names are compared as a set.
    for (const char* id : {"13", "14"}) names.insert(read(Paths::GetLBUserData(id))["DisplayName"].text());
    EXPECT_EQ(names, (std::set<std::string>{"bob@x.com", "333"}));
    EXPECT_EQ(answer(admin.migrate()), 0);
}

TEST_F(OperatorTest, WhoStartsDuringAMigrationKeepsTheOwnSaveId) {
    // Each round lets a new player draw an id after 0 to 7 frames of the running migration, so
    // that the draw falls between different steps of it. The store is kept between rounds, and the
    // answer stays 2 because players who were moved earlier aren't counted again.
    for (int frames = 0; frames < 8; frames++) {
        const std::string id = std::to_string(frames);
        ASSERT_TRUE(answer(client->set(Paths::GetOldLBUser(id + "@x.com"), {{"DisplayName", "Ann"}})));
        const Answer<int> migration = admin.migrate();
        for (int i = 0; i < frames; i++) game.step(1. / 60);
        std::string drawn;
        // Plays the starting player: the counter is read, and written together with the new
        // mapping, in one transaction. If the function runs more than once, drawn ends up with the
        // number of the last run.
        ASSERT_TRUE(answer(client->transact({saveIdCounter()}, [&drawn](const std::vector<Document>& counter) {
            const int64_t next = lastSaveId(counter[0]) + 1;
            drawn = std::to_string(next);
            return Batch()
                .set(saveIdCounter(), {{SaveIdCounterField, next}})
                .set(saveMappings() / drawn, {{"Device", "phone"}});
        })));
        EXPECT_EQ(answer(migration), 2);
        EXPECT_EQ(read(saveMappings() / drawn)["Device"], "phone") << frames;
        // Two ids are drawn per round, one by the migration and one here: 2 after round 0, 8 after
        // round 3.
        EXPECT_EQ(read(saveIdCounter())[SaveIdCounterField], 2 * frames + 2);
    }
}

/// With many players to move, it takes minutes from reading the counter until drawing their ids.
TEST_F(OperatorTest, AMigrationEndsAlthoughPlayersStartAllTheTime) {
    ASSERT_TRUE(answer(client->set(Paths::GetOldLBUser("ann@x.com"), {{"DisplayName", "Ann"}})));
    UnsteadyDocuments busy(operatorOf(store));
    busy.delay = .2;
    FirebaseTeamChatAdmin operators(busy);
    const Answer<int> migration = operators.migrate();
    int started = 0;
    // Whenever the migration has begun another read, one more player takes an id, so the counter
    // keeps changing under it. A migration that just tried again each time would reach the limit
    // of 20, which ends the loop.
    while (started < 20 && !migration.given()) {
        if (busy.reads > started)  // before each reading
            ASSERT_TRUE(answer(client->set(saveIdCounter(), {{SaveIdCounterField, ++started}})));
        game.step(1. / 60);
    }
    EXPECT_LT(started, 20);
    EXPECT_EQ(answer(migration), 2);
    EXPECT_TRUE(has(saveMappings() / std::to_string(started + 1)));
    EXPECT_EQ(read(saveIdCounter())[SaveIdCounterField], started + 1);
}

// A mapping without an account or device means that nobody holds the save: 1 has an empty mapping
// and is deleted, while 2 has a device and 3 an account. Id 9 has neither mapping nor record and
// leaves the list of 3 together with 1.
TEST_F(OperatorTest, OnlyPlayersWhomNobodyHoldsAreDeleted) {
    const DocumentPath playmates = FriendDocuments::UserGameFriendDataBase() / "3";
    const UserGameFriendsData listed{{}, {{"1", "chat1"}, {"2", "chat2"}, {"9", "chat9"}}}, left{{}, {{"2", "chat2"}}};
    ASSERT_TRUE(
        answer(client->commit(Batch()
                                  .set(playmates, FriendDocuments::fields(listed))
                                  .set(saveMappings() / "1", Data::Map())
                                  .set(saveMappings() / "2", {{"Device", "phone"}})
                                  .set(saveMappings() / "3", {{"Google", Data::List{"ann@x.com"}}})
                                  .set(Paths::GetLBUserData("1"), {{"DisplayName", "Ghost"}})
                                  .set(Paths::GetLBUserData("2"), {{"DisplayName", "Guest"}})
                                  .set(Paths::GetLBUserData("3"), {{"DisplayName", "Ann"}, {"a", Data::List{1}}}))));
    EXPECT_EQ(answer(admin.deleteLostPlayers()), 3);
    EXPECT_EQ(read(playmates)[FriendDocuments::DocumentGameFriendsData], toJson(left));
    EXPECT_EQ(read(Paths::GetLBUserData("3")), Data(Data::Map{{"DisplayName", "Ann"}}));
    EXPECT_FALSE(has(Paths::GetLBUserData("1")));
    ASSERT_TRUE(answer(client->remove(saveMappings() / "2")));
    EXPECT_TRUE(has(Paths::GetLBUserData("2"))) << "an operator only takes the save away from its holder";
    EXPECT_TRUE(has(Paths::GetLBUserData("3")));
}

TEST_F(OperatorTest, RepairsKeepPlayersAndTeamsInStep) {
    // The id of a team that repairTeams() later deletes, leaving its player without a team but
    // with the same name.
    const std::string longId(1400, '7');
    ASSERT_TRUE(answer(client->commit(
        Batch()
            .set(Paths::GetLBUserData("1"), {{"TeamID", "t"}})
            .set(Paths::GetLBUserData("2"), {{"TeamID", ""}})
            .set(Paths::GetLBTeamData("t"), {{"TeamID", "t"}, {"Leader", "1"}, {"Member", 1}, {"TeamUserIDs", "1"}})
            .set(Paths::GetLBTeamData("bad"), {{"TeamID", "t2"}, {"Member", 0}})
            .set(Paths::GetLBTeamChatHistoryRoot("bad"), {{"NewestMessage", 5}})
            .set(Paths::GetLBTeamChatHistoryRoot("t"), {{"NewestMessage", 5}})
            .set(Paths::GetLBUserData("3"), {{"TeamID", longId}, {"DisplayName", "Ann"}})
            .set(Paths::GetLBTeamData(longId), {{"Leader", "3"}, {"Member", 30}, {"TeamUserIDs", "3"}}))));
    // Player 2 isn't in the team yet. Becoming leader also makes 2 a member, so adding 2
    // afterwards returns false.
    EXPECT_TRUE(answer(admin.changeTeamLeader("2", "t")));
    EXPECT_FALSE(answer(admin.addUserInTeam("2", "t")));
    EXPECT_EQ(read(Paths::GetLBUserData("2"))["TeamID"], "t");
    EXPECT_EQ(read(Paths::GetLBTeamData("t"))["Leader"], "2");
    // Removing the leader hands the team to the remaining member and takes 2 out of the id list.
    EXPECT_TRUE(answer(admin.removeUserFromTeam("2", "t")));
    EXPECT_EQ(read(Paths::GetLBTeamData("t"))["Leader"], "1");
    EXPECT_EQ(read(Paths::GetLBTeamData("t"))["TeamUserIDs"], "1");
    // The sole member is the leader too, so nobody can succeed and the team's document goes.
    ASSERT_TRUE(answer(client->commit(Batch()
                                          .set(Paths::GetLBUserData("4"), {{"TeamID", "4"}})
                                          .set(Paths::GetLBTeamData("4"), {{"Leader", "4"}, {"TeamUserIDs", "4"}}))));
    EXPECT_TRUE(answer(admin.removeUserFromTeam("4", "4")));
    EXPECT_FALSE(has(Paths::GetLBTeamData("4"))) << "nobody is left";
    EXPECT_FALSE(answer(admin.addUserInTeam("nobody", "t")));
    EXPECT_GT(answer(admin.repairTeams()), 0);
    EXPECT_FALSE(has(Paths::GetLBTeamData("bad")));
    EXPECT_FALSE(has(Paths::GetLBTeamData(longId)));
    EXPECT_EQ(read(Paths::GetLBUserData("3"))["TeamID"], "");
    EXPECT_EQ(read(Paths::GetLBUserData("3"))["DisplayName"], "Ann");
    EXPECT_EQ(answer(admin.repairTeams()), 0);
    ASSERT_TRUE(answer(client->commit(Batch().set(Paths::GetChatUserDoc("t", "1"), {{"5", "ChatType:hello"}}))));
    EXPECT_EQ(answer(admin.wipeChats()), 1);
    EXPECT_TRUE(has(Paths::GetLBTeamData("t")));
    // Just t is left to wipe: bad and the long id went in the repair, 4 with its last member.
    EXPECT_EQ(answer(admin.wipeTeams()), 1);
    EXPECT_FALSE(has(Paths::GetLBTeamData("t")));
    for (const char* ended : {"bad", "t"})
        EXPECT_TRUE(has(Paths::GetLBTeamChatHistoryRoot(ended))) << "somebody could found a team with its id";
}

TEST_F(OperatorTest, WhoIsRemovedOrReplacedIsNoLongerCoLeader) {
    // Writes the team of 1, 2 and 3 anew, applies one command and returns the co-leader left
    // afterwards. set() replaces the document, so the cases don't influence each other, and the
    // players are in the same batch so that they agree with the team beforehand.
    const auto coLeaderAfter = [&](const std::string& before, auto change, const std::string& player) {
        Batch team = Batch().set(Paths::GetLBTeamData("t"),
                                 {{"Leader", "1"}, {"CoLeader", before}, {"Member", 3}, {"TeamUserIDs", "1,2,3"}});
        for (const char* id : {"1", "2", "3"}) team.set(Paths::GetLBUserData(id), {{"TeamID", "t"}});
        EXPECT_TRUE(answer(client->commit(team)));
        EXPECT_TRUE(answer((admin.*change)(player, "t")));
        return read(Paths::GetLBTeamData("t"))["CoLeader"];
    };
    // Both names share one auto, so the two methods need the same signature.
    const auto remove = &FirebaseTeamChatAdmin::removeUserFromTeam, lead = &FirebaseTeamChatAdmin::changeTeamLeader;
    EXPECT_EQ(coLeaderAfter("2", remove, "2"), "");
    EXPECT_EQ(coLeaderAfter("2", remove, "3"), "2");
    EXPECT_EQ(coLeaderAfter("1", lead, "2"), "") << "the old leader was both";
    EXPECT_EQ(coLeaderAfter("2", lead, "2"), "");
    EXPECT_EQ(coLeaderAfter("3", lead, "2"), "3");
}

TEST_F(OperatorTest, WhoJoinsATeamWhileAllAreRepairedStaysInIt) {
    const auto member = [](const char* id) {
        return Batch().set(Paths::GetLBUserData(id), {{"TeamID", "t"}}).writes[0];
    };
    for (int frames = 0; frames < 8; frames++) {  // the commands read and write one after the other
        // Puts the team back to player 1 alone and deletes the record of 2, so that the rounds
        // start alike.
        Batch before = Batch().set(Paths::GetLBTeamData("t"), {{"Leader", "1"}, {"Member", 1}, {"TeamUserIDs", "1"}});
        before.remove(Paths::GetLBUserData("2")).writes.push_back(member("1"));
        ASSERT_TRUE(answer(client->commit(before)));
        const Answer<int> sweep = admin.repairTeams();
        for (int i = 0; i < frames; i++) game.step(1. / 60);
        // The list and the player's record change in one commit, which may fall between the
        // sweep's reads or before its write. The sweep must not write back a list without 2 in
        // either case.
        Batch joins = Batch().update(Paths::GetLBTeamData("t"), {{"Member", 2}, {"TeamUserIDs", "1,2"}});
        joins.writes.push_back(member("2"));
        ASSERT_TRUE(answer(client->commit(joins)));
        EXPECT_GE(answer(sweep), 0);
        EXPECT_EQ(read(Paths::GetLBTeamData("t"))["TeamUserIDs"], "1,2") << frames;
    }
}

TEST_F(OperatorTest, AnExportListsTheSavesOfPlayersThatSpreadsheetsCanRead) {
    // In formulas, = or - stands at the start and after a semicolon, a quote, a line break and a
    // tab, where a spreadsheet could take it for a formula. The = in 5=6 follows a digit and must
    // stay as it is.
    const std::string keys = R"([{"name": "a\"b"}])", formulas = "=HYPERLINK(A1);=2;\"=3\"\n-4;5=6\t=7";
    Batch players;
    for (const char* id : {"1", "2", "3", "4"}) players.set(Paths::GetLBUserData(id), {{"DisplayName", "Cook"}});
    players
        .set(saveDocuments("1") / "GlobalData",
             {{"LastTruckUnlocked", 2}, {"KeysOfLevels", keys}, {"LifeStorage", Data::List{"5;=8"}}, {"Other", 1}})
        .set(saveDocuments("2") / "GlobalData", {{"GameTotalCoins", 5}})
        .set(saveDocuments("4") / "GlobalData",
             {{"LastTruckUnlocked", 1}, {"KeysOfLevels", formulas}, {"GameTotalCoins", "-5"}});
    ASSERT_TRUE(answer(client->commit(players)));

    const CsvRows rows = answer(GlobalDataExtractor::GetAllUsersGlobalData(*client));
    // The header and players 1 and 4. Player 3 has no save, and that of 2 has nothing but
    // GameTotalCoins, which earns no row.
    ASSERT_EQ(rows.size(), 3u);
    const auto cell = [&](size_t row, const char* header) {
        return rows[row].at(size_t(std::ranges::find(rows[0], header) - rows[0].begin()));
    };
    EXPECT_EQ(cell(1, "UserID") + cell(1, "LastTruckUnlocked") + cell(1, "GameTotalCoins"), "12");
    EXPECT_EQ(cell(1, "KeysOfLevels"), keys);
    EXPECT_EQ(cell(1, "LifeStorage"), R"(["5;'=8"])");
    // A plain negative number stays without the apostrophe that -4 gets inside the longer text.
    EXPECT_EQ(cell(2, "UserID") + cell(2, "GameTotalCoins"), "4-5");
    EXPECT_EQ(cell(2, "KeysOfLevels"), "'=HYPERLINK(A1);'=2;\"'=3\"\n'-4;5=6\t'=7");
    EXPECT_EQ(answer(GlobalDataExtractor::GetAllUsersGlobalData(*client, 3)).size(), 2u);
    EXPECT_EQ(CSVParser::writeCSV({{"7", keys}}), "7,\"[{\"\"name\"\": \"\"a\\\"\"b\"\"}]\"\n");
}

TEST_F(OperatorTest, TheSampleCommunityIsAlwaysTheSameAndItsTeamsListTheirMembers) {
    const Batch samples = sampleCommunity();
    ASSERT_TRUE(answer(client->commit(samples)));
    const auto teams = answer(client->find(Query(Paths::GetLBTeamPath()))).value;
    EXPECT_EQ(answer(client->find(Query(Paths::GetLBDataPath()))).value.size(), 200u);
    ASSERT_EQ(teams.size(), 10u);
    int large = 0;
    for (const Document& document : teams) {
        const TeamDetail team(document.fields, document.id());
        // Finds the members from the players' side, so the comparison with the team's list and
        // count shows a player who is missing from either.
        const auto members = answer(client->find(Query(Paths::GetLBDataPath()).equal("TeamID", team.TeamID))).value;
        EXPECT_EQ(members.size(), team.memberIds().size());
        EXPECT_EQ(int(members.size()), team.Member);
        EXPECT_TRUE(team.Member >= 5 && team.Member <= 24) << team.Member;
        for (const Document& member : members) {
            EXPECT_TRUE(team.lists(member.id()));
            EXPECT_GE(member["ReachLevel"].asInt(), team.RequiredLevel);
        }
        large += team.Member >= 10 && team.RequiredLevel == 10;
    }
    EXPECT_EQ(large, 5);
    EXPECT_EQ(sampleCommunity().writes.front().document, samples.writes.front().document);
}

TEST_F(OperatorTest, SamplesOfEarlierReleasesMoveToTheCountryOfRealPlayers) {
    // addSampleCommunity() is given no client, so the service has to be connected first.
    service<CloudBackEnd>().connect([](auto&&...) {});
    ASSERT_TRUE(answer(addSampleCommunity()));
    const auto device = service<CloudBackEnd>().operatorClient();
    const auto americans = [&] {
        return answer(device->find(Query(Paths::GetLBDataPath()).equal("Country", "United States"))).value;
    };
    Batch old;
    // Imitates the earlier samples by renaming the country. After this commit none of them matches
    // the query, so the 40 at the end must come from the second call.
    for (const Document& player : americans()) old.update(player.path, {{"Country", "USA"}});
    ASSERT_EQ(old.writes.size(), 40u);
    ASSERT_TRUE(answer(device->commit(old)));
    ASSERT_TRUE(answer(addSampleCommunity()));
    EXPECT_EQ(americans().size(), 40u);
}

}  // namespace
