/*
 * Plays the life of teams with several simulated devices that share one store: founding, joining,
 * leaving, chat, gifts, payments and the team's screens. A test puts a device in use, starts an
 * operation that returns an Answer, and either awaits it or lets time pass with steps(). It then
 * compares the store's documents with what the devices show. CurrentUser, SPrefs and the chat
 * belong to the device in use, and several helpers switch it, so the order of calls matters. Each
 * connection can be delayed, cut, or told to fail after a number of successes, which stages slow
 * lines and killed games.
 */
#include "accounts/identity/save_ids.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/session/player_state.h"
#include "engine/input/input.h"
#include "engine/input/text_input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "records/documents/messages.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/current_team.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/sent_time.h"
#include "social/data/social_signals.h"
#include "social/data/team_manager.h"
#include "social/start.h"
#include "social/teams/chat/chat_answers.h"
#include "social/teams/chat/chat_list.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/chat/life_request_pause.h"
#include "social/teams/chat/shown_messages.h"
#include "social/teams/chat/team_chat_panel.h"
#include "social/teams/community_popup.h"
#include "social/teams/create_team_panel.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/find_team_popup.h"
#include "social/teams/leaderboard_scroller.h"
#include "social/teams/season_pass_gifts.h"
#include "social/teams/shared_payments.h"
#include "social/teams/team_chat_operations.h"
#include "social/teams/team_detail_popup.h"
#include "social/teams/team_membership.h"
#include "social/teams/team_questions.h"
#include "support/shown_words.h"
#include "support/social_test.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

// Three players on three devices. Their levels 12, 30 and 20 matter: they add up to the team's
// score, and they decide who leads after the leader has left. Two devices with the same name
// belong to the same player.
struct TeamTest : SocialTest {
    SocialDevice ann{*this, "Ann", 12}, bob{*this, "Bob", 30}, cy{*this, "Cy", 20};

    TeamTest() {
        // Each device loads its own handler before the test starts, and a test that restarts a
        // device or adds one usually does this again. Cy's device is the one in use when the test
        // begins.
        for (SocialDevice* device : {&ann, &bob, &cy}) {
            device->use();
            EXPECT_TRUE(await(state<APIHandler>().load()));
        }
    }
    std::string found(SocialDevice& founder, const std::string& name, SelectTeamType type = SelectTeamType::Public) {
        founder.use();
        EXPECT_TRUE(await(TeamMembership::create(teamForm(name, type))));
        // The pause lets the live queries report the change to the devices before the id is read.
        // The founder's device stays in use afterwards.
        steps(.3);
        return CurrentUser::User()->TeamID;
    }
    bool join(SocialDevice& player, const std::string& team) {
        player.use();
        // The team that is passed has an id and no fields, so the operation has to find out from
        // the store whether the team is public, full or gone. The result is false for a refusal.
        const bool joined = await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team)));
        steps(.3);
        return joined;
    }
    bool leave(SocialDevice& player) {
        player.use();
        const bool left = await(TeamMembership::leave());
        steps(.3);
        return left;
    }
    TeamDetail team(const std::string& id) { return {stored(Paths::GetLBTeamData(id)), id}; }
    std::vector<std::string> chatOf(SocialDevice& reader) {
        // The reader's device stays in use after the call. Several tests rely on this and call
        // this function just to switch devices and to bring the shown chat up to date.
        reader.use();
        state<CurrentTeam_ChatManager>().ListenMyTeamChat();
        steps(.3);
        std::vector<std::string> texts;
        for (const ChatMessage& message : state<CurrentTeam_ChatManager>().GetChatMessageData())
            texts.push_back(message->Message);
        return texts;
    }
    MessageTypesClass message(SocialDevice& sender, MessageType type, const std::string& text) {
        sender.use();
        // Builds the message for the team that the sender is in now, without sending it. Its time
        // is the sender's present one. The sender's device stays in use.
        MessageTypesClass result = MessageSendHalper::notice(type, *CurrentUser::User(), CurrentUser::User()->TeamID);
        result.Message = text;
        return result;
    }
    /// Kills Bob's game some frames after `act`. Another one goes on with its save, and then has the returned amount.
    int killBob(int frames, SocialDevice& restarted, const std::string& money, int amount,
                const std::function<void()>& act) {
        // The life is needed for a test in which Bob helps. A gift or a founding ignores it.
        bob.use();
        SPrefs::SetInt("LifeStorage", 3);
        SPrefs::SetInt(money, amount);
        act();
        for (int i = 0; i < frames; i++) bob.step();
        // Taking the device off the list is what kills the game: steps() no longer runs it, so
        // whatever it had begun stays where these frames left it.
        std::erase(devices, &bob);
        // Of the killed game's save, just the open notes and the money are carried over. These two
        // decide whether the next game pays again, pays for the first time, or leaves things
        // alone.
        const std::string notes = SPrefs::GetString("OpenSharedPayments");
        const int left = SPrefs::GetInt(money);
        restarted.use();
        SPrefs::SetString("OpenSharedPayments", notes);
        SPrefs::SetInt(money, left);
        // The second run must change nothing, because a note that has been settled is gone. A
        // payment made twice would show in the returned amount.
        for (int i = 0; i < 2; i++) {
            SharedPayments::settle();
            steps(.3);
        }
        return SPrefs::GetInt(money);
    }
    /// Ends what the killed game had begun, so that the next one starts afresh.
    void letBobFinish() {
        // The killed game goes on where it stopped. Without this, its half-done operation would
        // still be under way in the next round.
        devices.push_back(&bob);
        steps(.5);
    }
    /// Shows the team's chat on the device in use.
    static Object& openChat() {
        Object& canvas = world().scene().add("Canvas");
        canvas.add<Canvas>();
        return create("social/teams/chat", canvas);
    }
    static std::string stranger(int number) { return "x" + std::to_string(number); }
    /// Founds a team of Ann with a long chat, which 30 strangers ask to join.
    std::string foundBusyTeam() {
        // The requests have times from 1,000,000 and the talk from 2,000,000, so each request is
        // older than each message. That lets tests check that requests stand at the end of the
        // list whatever their age.
        std::string team = found(ann, "Cooks", SelectTeamType::Private);
        FieldValues talk;
        for (int i = 0; i < 1500; i++) talk.emplace(std::to_string(2'000'000 + i), "ChatType:Hello");
        Batch chat;
        chat.merge(Paths::GetChatUserDoc(team, ann.id), talk);
        for (int i = 0; i < 30; i++) {
            // Each stranger gets a record with a name, because the row of a request shows the name
            // of whoever asks.
            chat.set(Paths::GetLBUserData(stranger(i)), {{"DisplayName", stranger(i)}});
            chat.merge(Paths::GetChatUserDoc(team, stranger(i)),
                       {{std::to_string(1'000'000 + i), "RequestToJoinTeamType:"}});
        }
        write(chat);
        ann.use();
        return team;
    }
    /// Returns the message as the chat then has it.
    MessageTypesClass post(SocialDevice& sender, MessageType type, const std::string& text) {
        EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(sender, type, text))));
        // The chat is read again because the store may change a message's time. Tests need the
        // stored time, since it names the field under which the message can be found.
        chatOf(sender);
        return *state<CurrentTeam_ChatManager>().GetChatMessageData().back();
    }
};

/// Otherwise the form for a new team would open with the old one, and lose what the player has typed meanwhile.
TEST_F(TeamTest, WhoeverHasLeftIsInNoTeamBeforeTheLiveQueriesSaySo) {
    const std::string cooks = found(ann, "Cooks");
    ASSERT_TRUE(join(bob, cooks));
    ann.use();
    // The live queries are held back from here on. An empty team can therefore come only from the
    // operation itself and not from the store's report.
    ann.connection->hasLateSnapshots = true;
    EXPECT_TRUE(leave(ann));
    EXPECT_EQ(CurrentUser::User()->TeamID, "");
    // Now the reports that were held back arrive. None of them may put Ann back into the team.
    ann.connection->hasLateSnapshots = false;
    steps(.3);
    EXPECT_EQ(CurrentUser::User()->TeamID, "");
}

TEST_F(TeamTest, MembersJoinAndLeaveAndTheLeadIsPassedOn) {
    const std::string cooks = found(ann, "Cooks");
    EXPECT_TRUE(CurrentTeam::I_Am_TeamLeader());
    EXPECT_TRUE(join(bob, cooks));
    EXPECT_TRUE(join(cy, cooks));
    // Joining the own team again is refused, and the next lines show that it counts neither the
    // member nor the level twice.
    EXPECT_FALSE(join(cy, cooks));
    EXPECT_EQ(team(cooks).Member, 3);
    EXPECT_EQ(team(cooks).TeamScore, 12 + 30 + 20);

    EXPECT_TRUE(leave(ann));
    EXPECT_EQ(team(cooks).Leader, bob.id) << "the highest level";
    // The list keeps the order in which the members joined. Ann's id has gone from its start.
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id + "," + cy.id);
    EXPECT_TRUE(CurrentTeam::Team()->TeamID.empty());
    EXPECT_EQ(chatOf(bob), (std::vector<std::string>{"Ann has started a new Team", "Bob joined the Team",
                                                     "Cy joined the Team", "Ann has left the Team"}));
    EXPECT_TRUE(leave(bob));
    EXPECT_TRUE(leave(cy));
    // The last member who leaves takes the team's document along.
    EXPECT_TRUE(stored(Paths::GetLBTeamData(cooks)).isNull());
}

TEST_F(TeamTest, AnnFoundsAPrivateTeamAndBobInheritsIt) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    const auto act = [&](SocialDevice& player, const auto& operation) {
        // The player's device is put in use before the operation is built, because an operation
        // reads the current user when it starts.
        player.use();
        const bool done = await(operation());
        steps(.3);
        return done;
    };
    const Team shown = std::make_shared<TeamDetail>(Data::Map(), cooks);
    /// Each player's document, the team's and what the players' devices know must agree.
    const auto expectMembers = [&](const std::vector<SocialDevice*>& members, const std::string& leader) {
        std::vector<std::string> ids;
        for (const SocialDevice* member : members) ids.push_back(member->id);
        EXPECT_EQ(team(cooks).memberIds(), ids);
        EXPECT_EQ(team(cooks).Member, int(ids.size()));
        EXPECT_EQ(team(cooks).Leader, leader);
        for (SocialDevice* device : {&ann, &bob, &cy}) {
            // A member must have the team's id in all four places, and everybody else an empty
            // text. A difference between the document and a device would make the game offer what
            // the server refuses.
            const std::string expected = std::ranges::count(ids, device->id) ? cooks : "";
            EXPECT_EQ(stored(Paths::GetLBUserData(device->id))["TeamID"], expected);
            device->use();
            EXPECT_EQ(CurrentUser::User()->TeamID, expected);
            EXPECT_EQ(CurrentTeam::Team()->TeamID, expected);
            EXPECT_EQ(SPrefs::GetString("CurrentUser_TeamID"), expected);
        }
    };
    expectMembers({&ann}, ann.id);

    EXPECT_FALSE(join(bob, cooks)) << "it is private";
    for (SocialDevice* player : {&bob, &cy}) {
        EXPECT_TRUE(act(*player, [&] { return TeamMembership::ask(shown); }));
        EXPECT_TRUE(hasAsked(cooks));
    }
    const auto request = [&](SocialDevice& player) {
        // The request is built by hand with time 0 and no name, so accepting and refusing have to
        // find it by team and player.
        return MessageTypesClass(cooks, player.id, "", 0, MessageType::RequestToJoinTeamType, "");
    };
    EXPECT_FALSE(act(cy, [&] { return TeamMembership::accept(request(cy)); })) << "nobody accepts themselves";
    // Accepting puts Bob into the team. Refusing Cy just takes the request away, after which a
    // late acceptance fails, because nobody can be taken in without an open request.
    EXPECT_TRUE(act(ann, [&] { return TeamMembership::accept(request(bob)); }));
    EXPECT_TRUE(act(ann, [&] { return TeamMembership::refuse(request(cy)); }));
    cy.use();
    EXPECT_FALSE(hasAsked(cooks));
    EXPECT_FALSE(act(ann, [&] { return TeamMembership::accept(request(cy)); })) << "the request is gone";
    expectMembers({&ann, &bob}, ann.id);

    TeamForm form = teamForm("Chefs");
    form.requiredLevel = 15;
    EXPECT_FALSE(act(bob, [&] { return TeamMembership::edit(form); })) << "only the leader may";
    const int queries = ann.connection->queries;
    EXPECT_TRUE(act(ann, [&] { return TeamMembership::edit(form); }));
    EXPECT_EQ(ann.connection->queries, queries) << "the whole chat would take a slow line half a minute";
    EXPECT_EQ(team(cooks).TeamName, "Chefs");
    // The edited team is public, and Cy's level 20 is above the 15 that it now requires, so no
    // request is needed.
    EXPECT_TRUE(join(cy, cooks));
    expectMembers({&ann, &bob, &cy}, ann.id);

    EXPECT_FALSE(act(cy, [&] { return TeamMembership::remove(bob.id); }));
    EXPECT_FALSE(act(bob, [&] { return TeamMembership::promote(bob.id); }));
    // The promotion makes Bob co-leader. He may then remove ordinary members, but not Ann, and
    // when she leaves he follows her as leader.
    EXPECT_TRUE(act(ann, [&] { return TeamMembership::promote(bob.id); }));
    EXPECT_FALSE(act(bob, [&] { return TeamMembership::remove(ann.id); })) << "she leads";
    EXPECT_TRUE(act(bob, [&] { return TeamMembership::remove(cy.id); }));
    // The removed player's own record names the team by id and name, since the device can no
    // longer read the team it was removed from.
    EXPECT_EQ(stored(Paths::GetLBUserData(cy.id))["IsUserRemovedBytheLeader"], cooks + ":Chefs");
    expectMembers({&ann, &bob}, ann.id);

    EXPECT_TRUE(leave(ann));
    expectMembers({&bob}, bob.id);
    EXPECT_EQ(chatOf(bob),
              (std::vector<std::string>{"Ann has started a new Team", "Bob joined the Team", "Ann has modify the Team",
                                        "Cy joined the Team", "Bob has been promoted by the Leader",
                                        "Cy has left the Team", "Ann has left the Team"}));
    EXPECT_TRUE(leave(bob));
    EXPECT_TRUE(stored(Paths::GetLBTeamData(cooks)).isNull());
    expectMembers({}, "");
}

TEST_F(TeamTest, OnlyOneGetsTheThirtiethPlace) {
    const std::string cooks = found(ann, "Cooks");
    // The invented ids have no user records. That doesn't matter here, since joining looks at the
    // number of members.
    const auto fillTo = [&](int members) {
        std::vector<std::string> ids{ann.id};
        for (int i = 1; i < members; i++) ids.push_back("99" + std::to_string(i));
        write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", joinIds(ids)}, {"Member", members}}));
    };
    fillTo(29);
    const Team shown = std::make_shared<TeamDetail>(Data::Map(), cooks);
    bob.use();
    // Both joins are started before either is awaited, so both see 29 members. The results must
    // differ: exactly one of the two gets the last place.
    const auto bobs = TeamMembership::join(shown);
    cy.use();
    const auto cys = TeamMembership::join(shown);
    EXPECT_NE(await(bobs), await(cys));
    EXPECT_EQ(team(cooks).Member, 30);
    bob.use();
    // Bob's device is in use, so an empty team here means that he lost. Writing 31 ids then
    // replaces the list, with the winner in it, and the loser becomes number 32.
    SocialDevice& late = CurrentUser::User()->TeamID.empty() ? bob : cy;
    fillTo(31);
    EXPECT_TRUE(join(late, cooks)) << "a larger team has room for 50";
    EXPECT_EQ(team(cooks).Member, 32);
}

TEST_F(TeamTest, TheFoundingFeeIsPaidOnceHoweverTheGameEnds) {
    const auto diamonds = [] { return SPrefs::GetInt(DBKeys::GameTotalDiamonds); };
    const std::string cooks = found(ann, "Cooks");
    EXPECT_EQ(diamonds(), 45);

    // The game was killed after the note. Only the first of these teams was stored.
    const std::string note = R"({"kind": "TeamFee", "player": ")" + ann.id + R"(", "amount": 5, "team": ")";
    // Two notes with a fee of 5 each: one for the team that exists, one for an id that was never
    // stored. Settling charges for a team that the store has and drops the other note, so 45
    // becomes 40 and not 35.
    SPrefs::SetString("OpenSharedPayments", R"({"payments": [)" + note + cooks + "\"}, " + note + "31415\"}]}");
    // While the store can't be asked, the notes stay and nothing is paid. Deciding without an
    // answer would charge for a team that doesn't exist, or forget one that does.
    ann.connection->offline = true;
    SharedPayments::settle();
    steps(.3);
    EXPECT_EQ(diamonds(), 45) << "the store can't tell";
    ann.connection->offline = false;
    // The second call comes while the first still waits for its answers. Both see the same notes,
    // and the fee is still taken once.
    SharedPayments::settle();
    SharedPayments::settle();
    steps(.3);
    EXPECT_EQ(diamonds(), 40);
    SharedPayments::settle();
    steps(.3);
    EXPECT_EQ(diamonds(), 40);
}

TEST_F(TeamTest, AnotherPlayerLeadsWhenTheLeaderIsGone) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    cy.use();
    // Cy isn't a member, but may look. False means that there was nothing to repair, and Ann stays
    // leader.
    EXPECT_FALSE(await(TeamMembership::repair(cooks)));
    EXPECT_EQ(team(cooks).Leader, ann.id);
    // Her record is gone although the team still lists her, as after a deleted account. Any player
    // who looks at the team can now have the lead passed on, and the repair also takes her id off
    // the list.
    write(Batch().remove(Paths::GetLBUserData(ann.id)));
    cy.use();
    EXPECT_TRUE(await(TeamMembership::repair(cooks)));
    EXPECT_EQ(team(cooks).Leader, bob.id);
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id);

    write(Batch().update(Paths::GetLBTeamData(cooks), {{"Leader", "31415"}}));  // isn't even listed
    cy.use();
    EXPECT_TRUE(await(TeamMembership::repair(cooks)));
    EXPECT_EQ(team(cooks).Leader, bob.id);
}

TEST_F(TeamTest, WhatAnEarlierServerLetOthersWriteHoldsNobody) {
    // The text is long enough to bring a document close to the size limit, so an operation that
    // adds to such a document without clearing it would be refused.
    const std::string longText(63'000, 'x');
    const struct {
        const char* what;
        FieldValues team, bob;
    } cases[] = {
        {"a long text", {{"TrmScore", longText}}, {}},
        {"a long list", {{"TeamUserIDs", ann.id + "," + bob.id + "," + std::string(4000, '7')}}, {}},
        {"another team's id", {{"TeamID", "31415"}}, {}},
        {"a co-leader from outside", {{"CoLeader", "31415"}}, {}},
        {"a number for a text", {}, {{"TeamID", 0}}},  // filled in below
        {"a full record", {}, {{"a", longText + std::string(500, 'x')}}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const std::string cooks = found(ann, "Cooks");
        EXPECT_TRUE(join(bob, cooks));
        FieldValues record = each.bob;
        // The table above is built before the team exists, so its entry holds 0. Here it gets the
        // team's real id, as a number where the game expects a text.
        if (record.contains("TeamID")) record.insert_or_assign("TeamID", numberIn<int64_t>(cooks).value());
        FieldValues team = each.team;
        // Fifty fields that the game doesn't know come on top of each case. The edit has to drop
        // them: afterwards the document has its 16 known fields and no others.
        for (int i = 0; i < 50; i++) team.insert({"A" + std::to_string(i), i});
        write(Batch().update(Paths::GetLBTeamData(cooks), team).update(Paths::GetLBUserData(bob.id), record));
        steps(.3);
        ann.use();
        EXPECT_TRUE(await(TeamMembership::edit(teamForm("Chefs"))));
        EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
        EXPECT_EQ(stored(Paths::GetLBTeamData(cooks)).map().size(), 16u);
        EXPECT_TRUE(leave(ann));
        // The long field is taken out of Bob's record, since he joins again in the next round and
        // after the loop.
        write(Batch().update(Paths::GetLBUserData(bob.id), {{"a", removed()}}));
        steps(.3);
    }

    // The leader has taken Bob off the list, but not out of the team.
    const std::string cooks = found(ann, "Cooks");
    // Bob's record still names the team, but its list no longer has him. In the first round he
    // gets out by leaving, in the second by a repair. Both must empty the field in his record.
    for (const bool looks : {false, true}) {
        EXPECT_TRUE(join(bob, cooks));
        write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", ann.id}, {"Member", 1}}));
        steps(.3);
        bob.use();
        EXPECT_TRUE(looks ? await(TeamMembership::repair(cooks)) : leave(bob));
        steps(.3);
        EXPECT_EQ(stored(Paths::GetLBUserData(bob.id))["TeamID"], "");
    }

    // Guests fill the team without being in it.
    std::vector<std::string> ids{ann.id};
    while (ids.size() < 30) ids.push_back("99" + std::to_string(ids.size()));
    write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", joinIds(ids)}, {"Member", 30}}));
    steps(.3);
    EXPECT_FALSE(join(bob, cooks));
    EXPECT_TRUE(await(TeamMembership::repair(cooks)));
    EXPECT_TRUE(join(bob, cooks));
}

TEST_F(TeamTest, TheLeaderRemovesWhoeverExceedsFiftyMembers) {
    const std::string cooks = found(ann, "Cooks");
    std::vector<std::string> ids{ann.id};
    Batch batch;
    for (int i = 1; i < 52; i++) {
        ids.push_back("99" + std::to_string(i));
        // The levels fall from 99 to 49, all above Ann's 12. If the level alone decided, she would
        // be the first to go.
        batch.set(Paths::GetLBUserData(ids.back()), {{"TeamID", cooks}, {"ReachLevel", 100 - i}});
    }
    write(batch.update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", joinIds(ids)}, {"Member", 52}}));
    bob.use();
    // Bob isn't in the team, and an outsider can't remove anybody, so his repair changes nothing.
    // Ann's own repair removes 9951, the weakest of the others, which leaves 52 - 1 = 51.
    EXPECT_FALSE(await(TeamMembership::repair(cooks)));
    ann.use();
    EXPECT_TRUE(await(TeamMembership::repair(cooks)));
    EXPECT_EQ(team(cooks).Member, 51) << "the weakest of the first 50 is the leader, who stays";
    EXPECT_TRUE(team(cooks).lists(ann.id));
    EXPECT_EQ(stored(Paths::GetLBUserData("9951"))["TeamID"], "");
}

TEST_F(TeamTest, TheScoreRisesWithTheLevelsOfTheMembers) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    // This changes Bob's record and not the team, whose score stays at 12 + 30 until a member
    // repairs it. A second repair finds 52 already stored and reports that it did nothing.
    write(Batch().update(Paths::GetLBUserData(bob.id), {{"ReachLevel", 40}}));
    cy.use();
    EXPECT_FALSE(await(TeamMembership::repair(cooks))) << "only for members";
    bob.use();
    EXPECT_TRUE(await(TeamMembership::repair(cooks)));
    EXPECT_EQ(team(cooks).TeamScore, 12 + 40);
    EXPECT_FALSE(await(TeamMembership::repair(cooks)));
}

TEST_F(TeamTest, TheSearchFindsAllTeamsWithTheTypedNameOrId) {
    // One team is named "Nan", another has the first one's id as its name, and a third is named
    // "Nan" too. So both a name and an id can match two teams.
    const std::string id = found(bob, "Nan"), other = found(cy, id), loadedTwin = found(ann, "Nan");
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& search = create("social/teams/find", canvas).need<FindTeamPopup>();
    search.OpenPanel();
    steps(1);
    for (const auto& [typed, teams] :
         {std::pair("Nan", std::vector{loadedTwin, id}), std::pair(id.c_str(), std::vector{id, other})}) {
        // The first team is dropped from those that the device has loaded, so the search has to
        // get it from the store. The expected order puts the loaded twin first for a name, and the
        // team with the id first for an id.
        AllTeams::Teams().remove(id);
        search.inpField->set(typed);
        search.SearchClick();
        steps(.3);
        EXPECT_EQ(search.results->foundTeams, teams) << typed;
    }
}

// The expected problem is just the start of the message, because the rest may contain limits. An
// empty one stands for a form that is accepted.
struct FormCase {
    const char* what;
    std::function<void(TeamForm&)> change;
    const char* problem;
};

TEST_F(TeamTest, ATeamThatIsNotAmongTheBestIsFetchedAndShownAsItIsNow) {
    Batch teams;
    // These 101 teams have a score and the small one has none, so it isn't among the best that a
    // device loads by itself, and has to be fetched.
    for (int i = 0; i <= 100; i++)
        teams.set(Paths::GetLBTeamData("best" + std::to_string(i)),
                  {{"TeamScore", 1000}, {"Member", 29}, {"TeamUserIDs", "1"}, {"TrmScore", 9}});
    teams.set(Paths::GetLBTeamData("small"), {{"TeamName", "Small"}, {"Member", 30}, {"TeamUserIDs", "1"}});
    write(teams);
    steps(1);
    int updates = 0;
    ann.use();
    GameDelegates::onUpdateLeaderBoardTeams().listen(lastingHost(), [&] { updates++; });
    // In the first round each search returns null and asks for the team. In the second the small
    // team is there, while the others are known to be gone. The number of updates stays at 1, so
    // the whole crowd causes one redraw and no endless loop of redraws and searches.
    for (const bool isFetched : {false, true}) {
        for (int i = 0; i < 600; i++)  // playmates can send invitations to more teams than a server finds at once
            EXPECT_EQ(TeamManager::findOrFetch("gone" + std::to_string(i)), nullptr);
        const Team small = TeamManager::findOrFetch("small");
        EXPECT_EQ(small ? small->TeamName : "", isFetched ? "Small" : "");
        steps(.3);
        EXPECT_EQ(updates, 1) << "so that the row is shown again";
    }

    const std::string cooks = found(bob, "Cooks");
    ann.use();
    // Ann isn't in this team, so no live query tells her device about it. After each change she
    // learns the new number of members from the repair, which reads the team again.
    EXPECT_EQ(await(TeamManager::GetTeamFromServerByTeamID(cooks))->Member, 1);
    for (const bool joins : {true, false}) {
        EXPECT_TRUE(joins ? join(cy, cooks) : leave(cy));
        ann.use();
        EXPECT_FALSE(await(TeamMembership::repair(cooks))) << "she looks at it again, and nothing is wrong";
        EXPECT_EQ(AllTeams::Teams().find(cooks)->Member, joins ? 2 : 1);
    }
}

TEST_F(TeamTest, AFormIsRefusedForTheFirstProblem) {
    // Lengths count letters and not bytes: "Zwölf Köche!" has 12 letters in 14 bytes and is
    // accepted. An emoji counts as one letter in a name, where it is allowed, but is refused in a
    // description.
    const FormCase cases[] = {
        {"valid", [](TeamForm&) {}, ""},
        {"12 letters", [](TeamForm& form) { form.name = "Zw\u00f6lf K\u00f6che!"; }, ""},
        {"13 letters", [](TeamForm& form) { form.name = "Zw\u00f6lf K\u00f6che!!"; }, "Please keep the team name"},
        {"2 letters", [](TeamForm& form) { form.name = "ab"; }, "Please enter a team name of at least"},
        {"blanks", [](TeamForm& form) { form.name = "    "; }, "Invalid characters in the team name"},
        {"an emoji in the name", [](TeamForm& form) { form.name = "ab\U0001F355"; }, ""},
        {"an emoji in the description", [](TeamForm& form) { form.description = "Pizza \U0001F355"; }, "Invalid char"},
        {"30 letters", [](TeamForm& form) { form.description = std::string(30, 'x'); }, ""},
        {"31 letters", [](TeamForm& form) { form.description = std::string(31, 'x'); },
         "Please keep the team description"},
        {"no badge", [](TeamForm& form) { form.icon = 0; }, "Please select a team badge"},
    };
    ann.use();
    for (const FormCase& each : cases) {
        TeamForm form = teamForm("Cooks");
        each.change(form);
        const std::string problem = form.problem();
        // Checking that both are empty or neither is comes first, because each text starts with an
        // empty one, and a valid form would otherwise pass with any problem.
        EXPECT_EQ(problem.empty(), !*each.problem) << each.what << ": " << problem;
        EXPECT_TRUE(problem.starts_with(each.problem)) << each.what << ": " << problem;
    }
}

TEST_F(TeamTest, ALeaderWhoDeletesTheAccountKeepsNobodyInTheTeam) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    // The record is removed directly, so Ann never leaves the team. When Bob leaves, the lead must
    // pass over her to Cy, the only one left with a record.
    write(Batch().remove(Paths::GetLBUserData(ann.id)));
    EXPECT_TRUE(leave(bob));
    EXPECT_EQ(team(cooks).Leader, cy.id);
    EXPECT_EQ(team(cooks).TeamUserIDs, cy.id);
    join(bob, cooks);
    write(Batch().remove(Paths::GetLBUserData(cy.id)));
    // Now nobody with a record would be left, so the team itself has to go. A list with just the
    // id of a deleted player would keep an empty team alive.
    EXPECT_TRUE(leave(bob));
    EXPECT_TRUE(stored(Paths::GetLBTeamData(cooks)).isNull());
}

TEST_F(TeamTest, WhoDeletesTheAccountLeavesFirst) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    // This gives Ann a document in the team's chat. Deleting the account must take it along, and
    // for that it needs to know the team that she has left before.
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(ann, MessageType::ChatType, "my number is 5550199"))));
    // The routine runs while time passes. The account is deleted only after it has ended, because
    // her record is needed to leave and to pass on the lead.
    const Routine leaving = TeamMembership::leaveForGood(ann.id);
    steps(1);
    EXPECT_FALSE(leaving.running());
    EXPECT_EQ(team(cooks).Leader, bob.id);
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id);
    EXPECT_TRUE(await(state<FirebaseUniqueIDManager>().Delete(ann.id)));
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, ann.id)).isNull());
}

TEST_F(TeamTest, ASwitchChangesBothTeamsOrNone) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(bob, "Bakers");
    join(cy, cooks);
    cy.use();
    // Cy is still in the first team, so this one operation has to take him out of it and put him
    // into the other.
    const auto joined = TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), bakers));
    cy.connection->failures = 2;  // it tries two ways
    EXPECT_FALSE(await(joined));
    // Both attempts have failed, and the first team still has two members. A switch that stored
    // just one half would leave him in no team or in two.
    EXPECT_EQ(team(cooks).Member, 2);
    EXPECT_TRUE(join(cy, bakers));
    EXPECT_EQ(team(cooks).TeamUserIDs, ann.id);
    EXPECT_EQ(team(bakers).TeamUserIDs, bob.id + "," + cy.id);
}

// A move that is still under way on the phone, and what happens to the same player elsewhere
// before it ends.
struct SlowMove {
    const char* what;
    bool leaves;                            // the Cooks; otherwise the player joins them
    std::function<bool()> entersMeanwhile;  // another team
};

TEST_F(TeamTest, ASlowMoveEndsNoTeamThatThePlayerHasEnteredMeanwhile) {
    // The tablet is signed in as Ann too. It can change her team without the phone's knowledge.
    SocialDevice dee{*this, "Dee"}, tablet{*this, "Ann"};
    for (SocialDevice* device : {&dee, &tablet}) {
        device->use();
        EXPECT_TRUE(await(state<APIHandler>().load()));
    }
    const std::string cooks = found(bob, "Cooks"), bakers = found(cy, "Bakers"),
                      grill = found(dee, "Grill", SelectTeamType::Private);
    const auto founds = [&] {
        tablet.use();
        // Founding costs diamonds and is repeated in many rounds, so the tablet gets enough for
        // each.
        SPrefs::SetInt(DBKeys::GameTotalDiamonds, 50);
        return await(TeamMembership::create(teamForm("Chefs")));
    };
    const auto isAccepted = [&] {
        dee.use();
        // Acceptance needs an open request from Ann, which the loop below makes before each of
        // these moves.
        return await(TeamMembership::accept({grill, ann.id, "Ann", 5, MessageType::RequestToJoinTeamType, ""}));
    };
    const SlowMove moves[] = {{"leaves, and joins with the tablet", true, [&] { return join(tablet, bakers); }},
                              {"joins, and founds with the tablet", false, founds},
                              {"joins, and another leader accepts her", false, isAccepted}};
    for (const SlowMove& move : moves) {
        int entered = 0;
        // 99 successes mean that no request fails. With 2 or 3 the next one does, in the middle of
        // the move. The four pauses with a delay of .3 seconds put the other entry before, between
        // and after the move's own requests.
        for (const int successes : {99, 2, 3})  // until a request fails, and the game tries another way
            for (const double pause : {.1, .4, .7, 1.}) {
                SCOPED_TRACE(move.what + (" after " + std::to_string(pause)) + " s, " + std::to_string(successes));
                if (move.leaves) EXPECT_TRUE(join(ann, cooks));
                ann.use();
                if (!move.leaves) EXPECT_TRUE(await(TeamMembership::ask(AllTeams::Teams().find(grill))));
                ann.connection->delay = .3;
                ann.connection->successes = successes;
                ann.connection->failures = 1;
                const Answer<bool> moved =
                    move.leaves ? TeamMembership::leave() : TeamMembership::join(AllTeams::Teams().find(cooks));
                steps(pause);
                const bool enters = move.entersMeanwhile();
                // What the store holds now counts, whether the other entry succeeded or not. When
                // the slow move ends, it must find this team unchanged and Ann on its list.
                const std::string next = stored(Paths::GetLBUserData(ann.id))["TeamID"].text();
                await(moved);
                steps(1);
                EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["TeamID"].text(), next);
                EXPECT_TRUE(team(next).lists(ann.id));
                entered += enters;
                // The settings go back to normal before she leaves, or the leaving would be slow
                // or fail as well and spoil the next round.
                ann.connection->delay = ann.connection->successes = ann.connection->failures = 0;
                steps(.5);
                EXPECT_TRUE(leave(ann));
            }
        // Each move has 3 x 4 = 12 rounds. If the other entry succeeded in fewer than 6, the
        // rounds would hardly test the overlap.
        EXPECT_GE(entered, 6) << move.what;
    }
}

TEST_F(TeamTest, WhoseGameHasHeardOfNoChangeCanStillJoinAndLeave) {
    const std::string cooks = found(bob, "Cooks"), bakers = found(cy, "Bakers");
    SocialDevice tablet{*this, "Ann"};
    EXPECT_TRUE(await(state<APIHandler>().load()));
    join(ann, cooks);
    // From now on the phone's live queries are silent, so it goes on showing the Cooks while the
    // tablet moves Ann to the Bakers.
    ann.connection->hasLateSnapshots = true;
    EXPECT_TRUE(join(tablet, bakers));
    // The first attempt fails but corrects what the phone shows. The second then leaves the team
    // that the player sees.
    EXPECT_FALSE(leave(ann)) << "it would be another team than the phone shows";
    EXPECT_EQ(CurrentUser::User()->TeamID, bakers) << "now it shows this one";
    EXPECT_TRUE(leave(ann));

    EXPECT_TRUE(join(ann, cooks));
    bob.use();
    EXPECT_TRUE(await(TeamMembership::remove(ann.id)));
    EXPECT_TRUE(join(ann, bakers)) << "the phone still shows the Cooks";
    // The team is deleted under her, and her record still names it. Joining another one must work
    // although there is no old team to take her out of.
    write(Batch().remove(Paths::GetLBTeamData(bakers)));
    EXPECT_TRUE(join(ann, cooks));
}

TEST_F(TeamTest, TwoWhoLeaveAtOnceLoseNobody) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    bob.use();
    // Both start from the same list of three. If the second one wrote its list without noticing
    // the first, either Bob or Cy would come back.
    const auto bobLeaves = TeamMembership::leave();
    cy.use();
    const auto cyLeaves = TeamMembership::leave();
    EXPECT_TRUE(await(bobLeaves));
    EXPECT_TRUE(await(cyLeaves));
    EXPECT_EQ(team(cooks).TeamUserIDs, ann.id);
    EXPECT_EQ(team(cooks).Member, 1);
}

TEST_F(TeamTest, MembersWhoWriteAllTheTimeHoldNobody) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    // Each of these calls runs a change while the named document is written over and over. A
    // change that demanded an unchanged document would be refused each time, so members could
    // block the leader just by talking.
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, Paths::GetChatUserDoc(cooks, bob.id), [] {
        return TeamMembership::edit(teamForm("Bakers", SelectTeamType::Private));
    }));
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, Paths::GetLBTeamData(cooks),  // as strangers who join and leave
                                         [] { return TeamMembership::edit(teamForm("Chefs")); }));
    EXPECT_EQ(team(cooks).TeamType, "Public");
    ann.use();
    EXPECT_TRUE(await(TeamMembership::promote(bob.id)));
    EXPECT_TRUE(
        succeedsWhileOthersWrite(ann, Paths::GetLBUserData(bob.id), [&] { return TeamMembership::demote(bob.id); }));
    EXPECT_EQ(team(cooks).CoLeader, "");
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, Paths::GetChatUserDoc(cooks, cy.id),
                                         [&] { return TeamMembership::remove(cy.id); }));
    EXPECT_FALSE(team(cooks).lists(cy.id));
    EXPECT_EQ(team(cooks).Leader, ann.id);
    // Bob's record changes all the time while Ann leaves and he is to become leader. The lead must
    // still pass to him.
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, Paths::GetLBUserData(bob.id), [] { return TeamMembership::leave(); }));
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id);
    EXPECT_EQ(team(cooks).Leader, bob.id);

    join(ann, cooks);
    const std::string bakers = found(cy, "Bakers");
    // Joining while in another team touches both. The document under fire is that of the team she
    // leaves, and afterwards both lists have to be right.
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, Paths::GetLBTeamData(cooks),
                                         [&] { return TeamMembership::join(AllTeams::Teams().find(bakers)); }));
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id);
    EXPECT_EQ(team(bakers).TeamUserIDs, cy.id + "," + ann.id);
}

TEST_F(TeamTest, WhoChangesATeamAllTheTimeKeepsNobodyFromEnteringOrLeaving) {
    const std::string cooks = found(cy, "Cooks");
    join(bob, cooks);
    ann.use();
    ann.connection->delay = .3;
    // The first round joins the team and the second, with an empty id, leaves it.
    for (const std::string& next : {cooks, std::string()}) {
        ann.use();
        const Answer<bool> moving = next.empty()
                                        ? TeamMembership::leave()
                                        : TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), next));
        int changes = 0;
        for (; changes < 100 && !moving.given(); changes++) {
            // The first change takes Bob out, the next puts him back as co-leader, and so on. The
            // list is read anew each time, so that Ann's id stays in it once she has entered.
            const bool isBobIn = changes % 2 == 1;
            std::vector<std::string> members = team(cooks).memberIds();
            std::erase(members, bob.id);
            if (isBobIn) members.push_back(bob.id);
            write(Batch()
                      .update(Paths::GetLBUserData(bob.id), {{"TeamID", isBobIn ? cooks : ""}})
                      .update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", joinIds(members)},
                                                            {"Member", int(members.size())},
                                                            {"CoLeader", isBobIn ? bob.id : ""}}));
            steps(.2);
        }
        // Each change takes .2 seconds, so fewer than 20 of them mean less than 4 seconds. The
        // limit of 100 just ends the loop if the move never succeeds.
        EXPECT_LT(changes, 20) << "after 4 seconds";
        EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["TeamID"].text(), next);
        EXPECT_EQ(team(cooks).lists(ann.id), !next.empty());
        // Bob's record and the list have to agree as well: Ann's move mustn't bring back an older
        // list.
        EXPECT_EQ(team(cooks).lists(bob.id), stored(Paths::GetLBUserData(bob.id))["TeamID"] == cooks);
    }
}

TEST_F(TeamTest, MembersWhoAnswerAtOnceAreAllCounted) {
    join(bob, found(ann, "Cooks"));
    join(cy, CurrentUser::User()->TeamID);
    EXPECT_TRUE(
        await(Team_Chat_Operations::PostMessage(message(ann, MessageType::RequestingHeartType, LifeRequest().text()))));
    chatOf(ann);
    // A copy, so that both helpers answer the same state of the request, in which nobody has
    // helped yet.
    const MessageTypesClass request = *state<CurrentTeam_ChatManager>().GetChatMessageData().back();
    const auto help = [&](SocialDevice& helper) {
        helper.use();
        SPrefs::SetInt("LifeStorage", 3);
        return ChatAnswers::help(request, {});
    };
    // The helps overlap. Each adds its own entry to the text of the same message, and neither may
    // overwrite the other's, so the count must be 2.
    const auto bobs = help(bob), cys = help(cy);
    EXPECT_TRUE(await(bobs));
    EXPECT_TRUE(await(cys));
    EXPECT_EQ(LifeRequest::read(chatOf(ann).back()).count(), 2);
}

TEST_F(TeamTest, OnlyOneGivesTheLastLife) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    const auto request = post(ann, MessageType::RequestingHeartType, LifeRequest().text());
    // Four of the five lives have been given, so one place is left for two helpers.
    const LifeRequest almostFull{5, {{"1_x", 1}, {"2_x", 2}, {"3_x", 3}, {"4_x", 4}}};
    write(Batch().update(Paths::GetChatUserDoc(cooks, ann.id),
                         {{request.field(), nameOf(request.type()) + ":" + almostFull.text()}}));
    std::map<SocialDevice*, Answer<bool>> helps;
    for (SocialDevice* helper : {&bob, &cy}) {
        helper->use();
        SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
        SPrefs::SetInt("LifeStorage", 3);
        helps[helper] = ChatAnswers::help(request, {});
    }
    int helped = 0;
    for (auto& [helper, answer] : helps) {
        const bool done = await(answer);
        helped += done;
        helper->use();
        // Whoever gives the life gets 100 coins, the other nothing. The coins and the help count
        // in the record must follow the same answer, or a refused helper would be paid.
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), done ? 600 : 500);
        EXPECT_EQ(SPrefs::GetInt("LifeStorage"), 3) << "helping is free";
        EXPECT_EQ(stored(Paths::GetLBUserData(helper->id))["Help"], int(done));
    }
    EXPECT_EQ(helped, 1);
    // One life is in Ann's mail, one is counted in her record and one in the team's. The loser's
    // attempt may leave no trace in any of them.
    EXPECT_EQ(stored(Paths::GetLBLifeUserData(ann.id)).map().size(), 1);
    EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["Request"], 1);
    EXPECT_EQ(team(cooks).Help, 1);

    // The answered request disappears from the chat, and nobody can revive it.
    const ChatMessage shown = (chatOf(bob), state<CurrentTeam_ChatManager>().GetChatMessageData().back());
    EXPECT_TRUE(ChatAnswers::isObsolete(*shown));
    EXPECT_TRUE(await(ChatAnswers::removeObsolete(cooks, ann.id)));
    // The request is gone from the store by now. Helping with the old copy must fail instead of
    // writing the message anew.
    EXPECT_FALSE(await(ChatAnswers::help(request, {})));
}

TEST_F(TeamTest, TwoHelpsOnABadLineArePaidOnlyWithTheirLives) {
    const std::string cooks = found(ann, "Cooks");
    for (SocialDevice* member : {&bob, &cy}) join(*member, cooks);
    const auto countLives = [&](const SocialDevice& player) {
        // A player who has never got a life has no such document, which counts as none.
        const Data mail = stored(Paths::GetLBLifeUserData(player.id));
        return mail.isNull() ? 0 : int(mail.map().size());
    };
    struct Case {
        double delay;
        int successes;  // until one request fails
    };
    // The first two cases are slow lines on which nothing fails. In the others the line is quick
    // and one request fails after 3 to 6 successes, so the break falls in different stages of the
    // two helps.
    for (const auto& [delay, successes] : {Case{4, 99}, {6, 99}, {.1, 3}, {.1, 4}, {.1, 5}, {.1, 6}}) {
        SCOPED_TRACE(std::to_string(delay) + " s, " + std::to_string(successes) + " successes");
        for (SocialDevice* device : {&ann, &bob, &cy}) {
            device->use();
            // Two days pass on each device before each case, because a member may ask for lives,
            // and help the same player, only once a day or so.
            gameClock().utc.ticks += Span::days(2).ticks;
        }
        const int before = countLives(ann) + countLives(cy);
        const std::vector requests{post(ann, MessageType::RequestingHeartType, LifeRequest().text()),
                                   post(cy, MessageType::RequestingHeartType, LifeRequest().text())};
        bob.use();
        bob.connection->delay = delay;
        bob.connection->successes = successes;
        bob.connection->failures = 1;
        SPrefs::SetInt("LifeStorage", 3);
        SPrefs::SetInt(DBKeys::GameTotalCoins, 0);
        std::vector<Answer<bool>> answers;
        // Both helps are under way together on one device, so they share its coins and its notes
        // of open payments.
        for (const MessageTypesClass& request : requests) answers.push_back(ChatAnswers::help(request, {}));
        int helped = 0;
        for (const Answer<bool>& answer : answers) helped += await(answer);
        bob.connection->delay = 0;
        bob.connection->failures = 0;
        steps(1);
        // However the line breaks, three numbers have to agree: the lives that arrived, the helps
        // that reported success, and the coins at 100 each.
        EXPECT_EQ(countLives(ann) + countLives(cy) - before, helped);
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 100 * helped);
    }
}

TEST_F(TeamTest, KilledMembersArePaidExactlyOnce) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    // This second device is signed in as Bob too and takes over his save after each kill.
    SocialDevice restarted(*this, "Bob", 30);
    for (const MessageType type : {MessageType::RequestingHeartType, MessageType::CookPassType}) {
        const bool isGift = type == MessageType::CookPassType;
        int answered = 0;
        for (int frames = 1; frames < 12; frames++) {
            SCOPED_TRACE(nameOf(type) + " after " + std::to_string(frames) + " frames");
            ann.use();
            gameClock().utc.ticks += Span::days(7).ticks;  // nobody may post gifts more often
            const auto message = post(ann, type, isGift ? "Coin/250/" + ann.id : LifeRequest().text());
            const auto isAnswered = [&] {
                // Any answer changes the stored text of the message, so a difference from what was
                // posted shows that the store has got Bob's.
                return stored(Paths::GetChatUserDoc(cooks, ann.id))[message.field()] !=
                       Data(nameOf(type) + ":" + message.Message);
            };
            EXPECT_FALSE(isAnswered());
            const int coins = killBob(frames, restarted, DBKeys::GameTotalCoins, 500, [&] {
                isGift ? ChatAnswers::claimGift(message, {}) : ChatAnswers::help(message, {});
            });
            // The payment depends on the store alone. Without a stored answer the 500 coins stay;
            // with one they become 600 for a help or 750 for a gift, whether or not the killed
            // game had paid already.
            EXPECT_EQ(coins, !isAnswered() ? 500 : isGift ? 750 : 600);
            answered += isAnswered();
            letBobFinish();
        }
        // Of the 11 moments, some must lie before the answer and some after it. Otherwise the loop
        // would have missed the moment that matters.
        EXPECT_GT(answered, 0);
        EXPECT_LT(answered, 11);
    }
}

TEST_F(TeamTest, AGiftIsPaidThoughASecondTapFailsBeforeAKill) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    SocialDevice restarted(*this, "Bob", 30);
    const auto gift = post(ann, MessageType::CookPassType, "Coin/250/" + ann.id);
    bob.connection->successes = 3;  // the second tap can't read the gift again, and the first one claims it
    bob.connection->failures = 1;
    // From here on answers are lost as well, so the game can't tell a stored claim from a failed
    // one and has to rely on its note.
    bob.connection->losesAnswers = true;
    EXPECT_EQ(killBob(30, restarted, DBKeys::GameTotalCoins, 500,
                      [&] {
                          // Two taps on the same gift share one note. When the second fails, it
                          // must not delete the note that the first still needs; the next game
                          // turns it into 500 + 250.
                          for (int tap = 0; tap < 2; tap++) ChatAnswers::claimGift(gift, {});
                      }),
              750);
}

TEST_F(TeamTest, AClaimedGiftStaysNotedWhileTheServerTakesThePlayerForAnother) {
    join(bob, found(ann, "Cooks"));
    const auto gift = post(ann, MessageType::CookPassType, "Coin/250/" + ann.id);
    bob.use();
    SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
    bob.connection->losesAnswers = true;
    ChatAnswers::claimGift(gift, {});
    // The claim is stored, but its answer is lost. The note is now the only sign on this device
    // that 250 coins are due.
    steps(.5);
    for (const bool isKnown : {false, true}) {
        bob.restart();
        // In the first round the store takes this device for another one, so it can't confirm the
        // claim. The note has to outlive that, and the coins come in the second round.
        if (!isKnown) documents()->actAs({"another device", {}, bob.id});
        SharedPayments::settle();
        steps(.3);
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), isKnown ? 750 : 500);
    }
}

TEST_F(TeamTest, OnlyTheDeviceThatHasAnsweredAMessageIsPaid) {
    join(bob, found(ann, "Cooks"));
    SocialDevice tablet(*this, "Bob", 30);
    for (const MessageType type : {MessageType::RequestingHeartType, MessageType::CookPassType}) {
        const bool isGift = type == MessageType::CookPassType;
        const auto message = post(ann, type, isGift ? "Coin/250/" + ann.id : LifeRequest().text());
        // The phone tries first and fails, the tablet then answers the same message as the same
        // player and is paid.
        for (SocialDevice* device : {&bob, &tablet}) {
            device->use();
            EXPECT_TRUE(await(state<APIHandler>().load()));
            SPrefs::SetInt("LifeStorage", 3);
            SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
            device->connection->successes = 2;  // the phone's answer doesn't arrive, and it can't find out
            device->connection->failures = device == &bob ? 2 : 0;
            const bool isPaid = await(isGift ? ChatAnswers::claimGift(message, {}) : ChatAnswers::help(message, {}));
            EXPECT_EQ(isPaid, device == &tablet);
        }
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), isGift ? 750 : 600);
        bob.use();
        // The phone now sees that the message has been answered, but not by itself. It must drop
        // its note without paying, or one answer would be paid on two devices.
        SharedPayments::settle();
        steps(.3);
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 500) << nameOf(type);
        EXPECT_FALSE(SPrefs::HasKey("OpenSharedPayments"));
    }
}

TEST_F(TeamTest, AKilledFounderPaysExactlyOnce) {
    SocialDevice restarted(*this, "Bob", 30);
    int founded = 0;
    for (int frames = 1; frames < 12; frames++) {
        SCOPED_TRACE(std::to_string(frames) + " frames");
        // The founding is started and not awaited, and the game is stopped after so many frames.
        // The next game has 45 diamonds if the team was stored and all 50 if not.
        const int diamonds = killBob(frames, restarted, DBKeys::GameTotalDiamonds, 50,
                                     [] { TeamMembership::create(teamForm("Bakers")); });
        const bool isFounded = stored(Paths::GetLBUserData(bob.id))["TeamID"] != Data("");
        EXPECT_EQ(diamonds, isFounded ? 45 : 50);
        founded += isFounded;
        letBobFinish();
        // Bob leaves so that the next round founds a team again. This also works when he is in
        // none.
        EXPECT_TRUE(leave(bob));
    }
    EXPECT_GT(founded, 0);
    EXPECT_LT(founded, 11);
}

TEST_F(TeamTest, AMemberMayHelpAgainOnAnotherDay) {
    join(bob, found(ann, "Cooks"));
    const auto request = post(ann, MessageType::RequestingHeartType, LifeRequest().text());
    bob.use();
    // Without a life of his own Bob can't help. One life is then enough for both helps below,
    // since helping doesn't use it up.
    SPrefs::SetInt("LifeStorage", 0);
    EXPECT_FALSE(await(ChatAnswers::help(request, {}))) << "the helper has no life";
    SPrefs::SetInt("LifeStorage", 1);
    EXPECT_TRUE(await(ChatAnswers::help(request, {})));
    EXPECT_FALSE(await(ChatAnswers::help(request, {})));
    // The second help fails because he has already helped today. After a day has passed, the same
    // request takes another life from him.
    gameClock().utc.ticks += Span::days(1).ticks;
    EXPECT_TRUE(await(ChatAnswers::help(request, {})));
}

TEST_F(TeamTest, AGiftPaysEachMemberOnceAndNeverMoreThanTheGamePosts) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    // The amount in the message isn't believed: 9999 pays no more than the 250 that the game
    // posts, and a negative amount pays nothing instead of taking coins.
    for (const auto& [posted, paid] :
         std::map<std::string, int>{{"Coin/250/", 250}, {"Coin/9999/", 250}, {"Coin/-5/", 0}}) {
        auto gift = post(ann, MessageType::CookPassType, "Coin/250/" + ann.id);
        gift.Message = posted + ann.id;  // as earlier servers accepted it
        write(Batch().merge(Paths::GetChatUserDoc(cooks, ann.id), {{gift.field(), gift.storedText()}}));
        bob.use();
        SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
        // The claim succeeds even if it pays 0, and the second one is refused in each case. So the
        // gift counts as taken whatever it was worth.
        EXPECT_TRUE(await(ChatAnswers::claimGift(gift, {})));
        EXPECT_FALSE(await(ChatAnswers::claimGift(gift, {})));
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 500 + paid) << posted;
    }
}

TEST_F(TeamTest, APlayerOnASlowLineCanClaimAllGiftsAtOnce) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    std::vector<MessageTypesClass> gifts;
    for (int i = 0; i < 5; i++) gifts.push_back(post(ann, MessageType::CookPassType, "Coin/250/" + ann.id));
    bob.use();
    SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
    // With two seconds for each answer, the five claims are all open together. They change the
    // same document and the same coins, and none may be lost: 500 + 5 x 250 = 1750.
    bob.connection->delay = 2;
    std::vector<Answer<bool>> claims;
    for (const auto& gift : gifts) claims.push_back(ChatAnswers::claimGift(gift, {}));
    for (const auto& claim : claims) EXPECT_TRUE(await(claim));
    EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 500 + 5 * 250);
}

TEST_F(TeamTest, WhoeverClaimsAGiftAllTheTimeHoldsUpNoOtherMember) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    const auto gift = post(ann, MessageType::CookPassType, "Coin/250/" + ann.id);
    bob.use();
    SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
    bob.connection->delay = .3;
    const Answer<bool> claim = ChatAnswers::claimGift(gift, {});
    std::string claimers = gift.storedText();
    for (int i = 0; i < 50 && !claim.given(); i++) {
        // Someone new joins the list of claimers each .1 seconds, while Bob's requests take .3. A
        // claim that demanded an unchanged message would never get through.
        claimers += ",s" + std::to_string(i);
        write(Batch().merge(Paths::GetChatUserDoc(cooks, ann.id), {{gift.field(), claimers}}));
        steps(.1);
    }
    EXPECT_TRUE(claim.given() && await(claim));
    EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 750);
}

TEST_F(TeamTest, AGiftIsPaidOnceToWhoeverCanNoLongerReadTheChat) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    const auto gift = post(ann, MessageType::CookPassType, "Coin/250/" + ann.id);
    EXPECT_TRUE(leave(bob));
    SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
    // The game was killed after the note. In the worst case, it hadn't claimed the gift yet.
    const SharedPayment note{SharedPaymentKind::PassGift, bob.id, 250, 0, cooks, ann.id, gift.Messagetime};
    // The same note comes back three times, as after restoring an old save. The first settling
    // pays 250, the others find it paid and just remove the note.
    for (int start = 0; start < 3; start++) {
        SPrefs::SetString("OpenSharedPayments", R"({"payments": [)" + toData(note).toJson() + "]}");
        SharedPayments::settle();
        steps(.3);
        EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 750);
        EXPECT_FALSE(SPrefs::HasKey("OpenSharedPayments"));
    }
    join(bob, cooks);
    // The payment through the note counts as the claim, also after he has joined again.
    EXPECT_FALSE(await(ChatAnswers::claimGift(gift, {})));
    EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), 750);

    // Dee plays on the device that was Bob's. What he has claimed must not keep her from her own
    // gift.
    bob.signIn(*this, "Dee");  // on the same device
    ASSERT_TRUE(await(UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId())));
    join(bob, cooks);
    EXPECT_TRUE(await(ChatAnswers::claimGift(gift, {})));
}

// One message and the chats in which it may appear. An empty list of letters means that it is
// shown nowhere.
struct ShownCase {
    MessageType type;
    const char* text;
    const char* chats;  // T, P and G for those that show it
};

TEST_F(TeamTest, EachChatShowsWhatConcernsThePlayer) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    // Five helpers of five: nothing is left to give, so no chat shows the request. With room for a
    // sixth, private and global chats still do, but the team's chat stops at five.
    const std::string full = "5/5/{1_7:1},{2_7:1},{3_7:1},{4_7:1},{5_7:1},";
    const ShownCase cases[] = {
        {MessageType::ChatType, "hi", "TPG"},
        {MessageType::LeaveType, "", "TPG"},
        {MessageType::CookPassType, "Coin/250/7", "TPG"},
        {MessageType::RequestingHeartType, "1/5/{1_7:1},", "TPG"},
        {MessageType::RequestingHeartType, full.c_str(), ""},
        {MessageType::RequestingHeartType, "5/6/{1_7:1},{2_7:1},{3_7:1},{4_7:1},{5_7:1},", "PG"},
        {MessageType::RequestingHeartType, "0/0/", ""},
        {MessageType::RequestingHeartType, "x/y", ""},
        {MessageType::RequestToJoinTeamType, "", "TPG"},
        {MessageType::RequestInviteToJoinTeam, cooks.c_str(), "PG"},
        {MessageType::RequestInviteToJoinTeam, "31415", ""},  // the team isn't loaded, or is gone
        {MessageType::HelpType, "7", ""},
        {MessageType::Typing, "", ""},
    };
    const std::pair<ChatKind, char> kinds[] = {
        {ChatKind::Team, 'T'}, {ChatKind::Private, 'P'}, {ChatKind::Global, 'G'}};
    for (const ShownCase& each : cases) {
        // The messages come from Ann, whose device is in use and who leads the team. That is why
        // the request to join is shown in the team's chat.
        const ChatMessage message = messageOf(GlobalChatData{ann.id, 5, int(each.type), each.text});
        std::string chats;
        for (const auto& [kind, letter] : kinds)
            if (canShowMessage(*message, kind)) chats += letter;
        EXPECT_EQ(chats, each.chats) << nameOf(each.type) << " " << each.text;
    }
    bob.use();
    const ChatMessage request = messageOf({ann.id, 5, int(MessageType::RequestToJoinTeamType), ""});
    EXPECT_FALSE(canShowMessage(*request, ChatKind::Team)) << "only the leader decides";
}

TEST_F(TeamTest, TheOpenChatFollowsOnlyAReaderNearTheEnd) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    FieldValues talk;
    // Three hundred messages make the list much longer than the view, so that a reader can be in
    // the middle of it.
    for (int i = 0; i < 300; i++) talk.emplace(std::to_string(1'000'000 + i), "ChatType:Message " + std::to_string(i));
    write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id), talk));
    ann.use();
    Object& object = openChat();
    auto& list = object.find("List")->need<LongList>();
    auto& view = list.object().need<ScrollView>();
    steps(.2);
    EXPECT_FLOAT_EQ(view.scrollPosition().y, 1) << "the newest message";
    steps(1.5);
    EXPECT_EQ(list.count(), 302) << "with those that founded and joined the team";
    EXPECT_NEAR(view.scrollPosition().y, 1, 1e-4);
    // The first row that exists is the one at the top of the view. Its text shows whether the
    // reader has been moved.
    const auto topText = [&] {
        for (int i = 0; i < list.count(); i++)
            if (const Object* row = list.rowOf(i)) return row->find("Bubble/Words")->need<Text>().text;
        return std::string();
    };

    post(bob, MessageType::ChatType, "near the end");
    ann.use();
    EXPECT_NEAR(view.scrollPosition().y, 1, 1e-4);
    // A little above the end, and then the team's score changes. The list is refreshed for that
    // too, but without a new message it must stay where it is.
    view.scrollTo({0, .997f});
    write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamScore", 50}}));
    steps(1.5);
    EXPECT_NEAR(view.scrollPosition().y, .997f, 1e-4) << "nobody has written";
    view.scrollTo({0, .5f});
    // The scroll to the end takes a while. A message that arrives on the way moves the end, and
    // the list has to go on to the new one.
    list.object().need<ChatList>().GoToBottom();
    steps(.1);
    post(bob, MessageType::ChatType, "comes on the way to the end");
    ann.use();
    steps(1);
    EXPECT_NEAR(view.scrollPosition().y, 1, 1e-4);
    view.scrollTo({0, .5f});
    steps(.1);
    const std::string read = topText();
    post(bob, MessageType::ChatType, "disturbs nobody");
    ann.use();
    // 302 rows and the three new messages. The reader in the middle still sees the same text at
    // the top.
    EXPECT_EQ(list.count(), 305);
    EXPECT_EQ(topText(), read);

    // A removed message leaves at once, although another one arrives.
    write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id),
                        {{"1000001", removed()}, {"2000000", "ChatType:<size=400>a:b :)"}}));
    steps(.3);
    ann.use();
    EXPECT_EQ(list.count(), 305);
    EXPECT_EQ(topText(), read);
}

/// Otherwise members who write all the time would stop the games of the others.
TEST_F(TeamTest, ALongChatHasRowsOnlyForWhatIsRead) {
    constexpr int Count = 1500;
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    FieldValues talk;
    for (int i = 0; i < Count; i++) talk.emplace(std::to_string(1'000'000 + i), "ChatType:" + std::to_string(i));
    const DocumentPath bobs = Paths::GetChatUserDoc(cooks, bob.id);
    write(Batch().merge(bobs, talk));
    ann.use();
    Object& object = openChat();
    auto& list = object.find("List")->need<LongList>();
    auto& view = list.object().need<ScrollView>();
    // A row exists only near the view. For any other index the text is empty.
    const auto textOf = [&](int index) {
        const Object* const row = list.rowOf(index);
        return row ? row->find("Bubble/Words")->need<Text>().text : "";
    };
    const auto top = [&] {
        int index = 0;
        while (index < list.count() && !list.rowOf(index)) index++;
        return index;
    };
    steps(4);
    const int first = list.count();
    // The chat has loaded fewer than half of its messages, which is the point of the test: the
    // older ones come only when somebody scrolls to them.
    EXPECT_LT(first, Count / 2);

    view.scrollTo({0, 0}, 4);
    // The view glides to the top for four seconds. The loop ends as soon as older messages are
    // added, and the glide must still be under way, not stopped by them.
    for (int i = 0; i < 200 && list.count() == first; i++) steps(.02);
    EXPECT_GT(list.count(), first);
    EXPECT_TRUE(view.moving()) << "when older messages arrive";
    EXPECT_TRUE(object.find("Newest")->active());

    view.scrollTo({0, .5f});
    steps(.1);
    const std::string read = textOf(top());
    // Ten times 50 new messages arrive below. The list must not drop the rows that the reader is
    // looking at to make room for them.
    for (int i = 0; i < 10; i++) {  // more than the list had at first
        FieldValues more;
        for (int j = 0; j < 50; j++) more.emplace(std::to_string(2'000'000 + i * 50 + j), "ChatType:new");
        write(Batch().merge(bobs, more));
        steps(.5);
    }
    EXPECT_EQ(textOf(top()), read);

    int last = Count;
    // Each jump to the top brings a further part of older messages, until the 1500, the 500 new
    // ones and the two notices are loaded.
    for (int i = 0; i < 100 && list.count() < Count + 502; i++) {
        view.scrollTo({0, 0});
        steps(.2);
        // The messages are numbered, so the number near the top may only fall. A rise would mean
        // that a part was skipped or put in the wrong place. Rows without a number keep the last
        // value.
        const int next = numberIn<int>(textOf(top() + 1)).value_or(last);
        EXPECT_LE(next, last);
        last = next;
    }
    view.scrollTo({0, 0});
    steps(.2);
    EXPECT_EQ(list.count(), Count + 502) << "with those that founded and joined the team";
    // The founding is in row 0, so rows 1 to 3 hold the messages "0" to "2".
    for (int i = 1; i < 4; i++) EXPECT_EQ(textOf(i), std::to_string(i - 1));
    write(Batch().remove(Paths::GetChatUserDoc(cooks, ann.id)));  // the founding
    steps(2);
    EXPECT_EQ(textOf(0), "0");
    // Back at the end, the list lets go of the older messages: when the next one arrives, it has
    // as many rows as at the start.
    view.scrollTo({0, 1});
    post(bob, MessageType::ChatType, "last");
    ann.use();
    steps(1);
    EXPECT_EQ(list.count(), first);
}

/// The list has requests to join after the newest messages, however old they are. It needn't load the others for them.
TEST_F(TeamTest, AnOldRequestLeavesALongChatAtOnceAndTheReaderStays) {
    const std::string cooks = foundBusyTeam();
    auto& list = openChat().find("List")->need<LongList>();
    auto& view = list.object().need<ScrollView>();
    steps(4);
    const int count = list.count();
    // Finds the first row in view and returns the first word of its text, which is the name of the
    // stranger who asks. It is empty if there is no such row.
    const auto first = [&] {
        int index = 0;
        while (index < count && !list.rowOf(index)) index++;
        const std::string text = index < count ? shownWords(*list.rowOf(index)->find("Join/Words")) : "";
        return text.substr(0, text.find(' '));
    };
    // The last 30 rows are the requests x0 to x29, so the row 20 from the end belongs to x10.
    list.scrollTo(count - 20);
    view.scrollTo({0, view.scrollPosition().y + .001f});  // a part of the first row is above
    steps(.1);
    EXPECT_EQ(first(), stranger(10));
    // Removing x11, below the top row, must leave x10 at the top. Removing x10 itself brings up
    // x12. The number of rows stays the same, so the list fills up from the rest of the chat.
    for (const int gone : {11, 10}) {
        write(Batch().merge(Paths::GetChatUserDoc(cooks, stranger(gone)),
                            {{std::to_string(1'000'000 + gone), removed()}}));
        steps(.3);
        EXPECT_EQ(list.count(), count);
        EXPECT_EQ(first(), stranger(gone == 11 ? 10 : 12));
    }
}

TEST_F(TeamTest, TheLeaderCanAnswerWhileStrangersAskAndWithdraw) {
    const std::string cooks = foundBusyTeam();
    auto& list = openChat().find("List")->need<LongList>();
    const DocumentPath another = Paths::GetChatUserDoc(cooks, stranger(0));
    int changes = 0;
    const auto change = [&] {  // the last row comes or goes
        // An even count adds the request and an odd one removes it again, so each call changes the
        // number of rows at the end of the list.
        write(Batch().merge(another, {{"3000000", changes++ % 2 ? removed() : "RequestToJoinTeamType:"}}));
        steps(.06);
    };
    const auto refuse = [&](int number, const std::function<void()>& whilePressed) {
        Vec2 button;
        // The button's place is taken once, before the press. If rows move while the finger is
        // down, the release happens at the old place, as with a real finger.
        for (int i = 0; i < list.count(); i++)
            if (Object* const row = list.rowOf(i);
                row && shownWords(*row->find("Join/Words")).starts_with(stranger(number) + " "))
                button = aimAt(*row->find("Join/No")).point;
        state<Input>().press(0, button);
        whilePressed();
        state<Input>().release(0);
        steps(.1);
        // The refusal counts only if the stranger's request has left the store. A tap that hit
        // another row or nothing gives false.
        return !stored(Paths::GetChatUserDoc(cooks, stranger(number))).has(std::to_string(1'000'000 + number));
    };

    steps(.7);
    const int first = list.count();
    // The press lasts two seconds, during which the list would add its earlier rows. The
    // comparison below shows that they came after the release.
    EXPECT_TRUE(refuse(1, [&] { steps(2); })) << "the list is about to get its earlier rows";
    steps(2);
    EXPECT_GT(list.count(), first);

    list.scrollTo(list.count() - 20);
    steps(.5);
    EXPECT_TRUE(refuse(12, change)) << "a row comes while the finger is down";

    list.scrollTo(list.count());
    for (int i = 0; i < 10; i++) change();
    bool refused = false;
    // With a change every .06 seconds a tap may be lost, so there are up to three. What mustn't
    // happen is that the button can never be hit.
    for (int taps = 0; taps < 3 && !refused; taps++) {
        refused = refuse(28, change);
        for (int i = 0; i < 3; i++) change();
    }
    EXPECT_TRUE(refused) << "rows come and go all the time";
}

TEST_F(TeamTest, WhoInheritsAPrivateTeamSeesAtOnceWhoAsksToJoin) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::edit(teamForm("Cooks", SelectTeamType::Private))));
    cy.use();
    // Cy asks while Ann leads, so Bob's chat doesn't show the request: it is for the leader.
    EXPECT_TRUE(await(TeamMembership::ask(std::make_shared<TeamDetail>(Data::Map(), cooks))));
    bob.use();
    auto& list = openChat().find("List")->need<LongList>();
    steps(1.5);
    const int before = list.count();
    // Only the field with the leader changes, and no message arrives. The open chat has to look at
    // its messages again, and the request appears as one more row.
    write(Batch().update(Paths::GetLBTeamData(cooks), {{"Leader", bob.id}}));  // later than the notice that Ann leaves
    steps(1.5);
    EXPECT_EQ(list.count(), before + 1);
}

TEST_F(TeamTest, ARequestToJoinEndsAfterAWeek) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    const Team shown = std::make_shared<TeamDetail>(Data::Map(), cooks);
    // Unlike the helper in other tests, this returns whether the request was taken, since a player
    // may ask again after a week.
    const auto asks = [&](SocialDevice& player) {
        player.use();
        return await(TeamMembership::ask(shown));
    };
    const auto hasAskedNow = [&](SocialDevice& player) {
        player.use();
        return hasAsked(cooks);
    };
    const auto accepts = [&](SocialDevice& player) {
        ann.use();
        return await(TeamMembership::accept({cooks, player.id, "", 0, MessageType::RequestToJoinTeamType, ""}));
    };
    // Each device has its own clock, so all three are put forward together. The time also has to
    // count as synchronised, or the age of a request couldn't be trusted.
    const auto pass = [&](Span time) {
        for (SocialDevice* device : {&ann, &bob, &cy}) {
            device->use();
            game().clock.utc = game().clock.utc + time;
            platform().synchronisedTime = true;
        }
        steps(.3);
    };
    EXPECT_TRUE(asks(bob) && asks(cy));
    // 167 hours are an hour less than a week, and the two after them an hour more. The request is
    // open at the first moment and has ended at the second.
    pass(Span::hours(7 * 24 - 1));
    EXPECT_TRUE(hasAskedNow(bob) && hasAskedNow(cy));
    pass(Span::hours(2));
    EXPECT_FALSE(hasAskedNow(bob) || hasAskedNow(cy));
    EXPECT_FALSE(accepts(bob)) << "an earlier game still shows the request";

    EXPECT_TRUE(asks(bob));
    EXPECT_TRUE(hasAskedNow(bob));
    ann.use();
    const auto& list = openChat().find("List")->need<LongList>();
    steps(1.5);
    EXPECT_EQ(list.count(), 2) << "the founding and Bob's request";
    // Cy hasn't asked again. His old request is removed from the store when the leader looks at
    // the chat, not just hidden.
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, cy.id)).map().empty()) << "so an earlier game can ask again";
    EXPECT_TRUE(accepts(bob));
}

/// Four requests would fill the view. Their buttons stay in place while members write.
TEST_F(TeamTest, TheLeaderSeesTheNewestMessageAboveTheRequestsToJoin) {
    const std::string cooks = foundBusyTeam();
    // Later than the talk at 2,000,000 and the requests at 1,000,000, so what Bob writes is the
    // newest message.
    int64_t time = 3'000'000;
    const auto bobWrites = [&](const std::string& text) {
        write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id), {{std::to_string(time++), "ChatType:" + text}}));
        steps(1.2);
    };
    bobWrites("Hello Ann!");
    Object& object = openChat();
    auto& list = object.find("List")->need<LongList>();
    auto& view = list.object().need<ScrollView>();
    /// Returns how far the message is above the view's lower edge, or -1 unless all of it is in view.
    const auto heightOf = [&](const std::string& start) {
        const auto edge = [](const Object& part, Vec2 Box::* corner) { return part.world()(part.box().*corner).y; };
        for (int i = 0; i < list.count(); i++) {
            const Object* const row = list.rowOf(i);
            if (!row) continue;
            const Object& part = *row->find(row->find("Join")->active() ? "Join" : "Bubble");
            // Measured in the coordinates of the world, from the list's lower edge to that of the
            // bubble or the request. The part has to lie wholly between the list's edges to count
            // as seen.
            const float height = edge(part, &Box::min) - edge(list.object(), &Box::min);
            if (height >= 0 && edge(part, &Box::max) <= edge(list.object(), &Box::max) &&
                shownWords(*part.find("Words")).starts_with(start))
                return height;
        }
        return -1.f;
    };
    const auto request = [&](int number) { return heightOf(stranger(number) + " "); };
    steps(.2);
    EXPECT_GE(heightOf("Hello Ann!"), 0);
    // The height of the second request is the measure for the rest of the test. If a new message
    // moved it, the leader would tap the wrong button.
    const float second = request(1);
    EXPECT_GE(second, 0);
    steps(2);
    EXPECT_GE(heightOf("Hello Ann!"), 0) << "with all rows";

    std::string letters;
    while (letters.size() < 500) letters += "Potato soup ";
    // First a text of several lines and then a short one. Bubbles of different heights have to
    // find room above the requests without pushing them.
    for (const std::string& text : {letters, std::string("Are you there?")}) {
        bobWrites(text);
        EXPECT_NEAR(request(1), second, 1) << text;
    }
    EXPECT_GE(heightOf("Are you there?"), 0);

    // She has scrolled a little and is going through the requests. A new message may then neither
    // jump to the end nor move the request that she is looking at.
    view.moveBy({0, 150});  // the newest message is still in view
    steps(.1);
    const float third = request(2);
    EXPECT_GE(third, 0);
    bobWrites("Thank you!");
    EXPECT_NEAR(request(2), third, 1) << "she goes through the requests";

    view.scrollTo({0, 1});
    // Her own message follows the same rule as Bob's: it is shown in full, and the second request
    // is back at its first height.
    auto& panel = object.need<ChatTeamPanel>();
    panel.ChatBtnClick();
    state<Input>().type("I am here.");
    steps(.1);
    panel.SendBtnClick();
    steps(.5);
    EXPECT_GE(heightOf("I am here."), 0);
    EXPECT_NEAR(request(1), second, 1);
}

TEST_F(TeamTest, WhatIsTypedIsShownAsItIsAndMessagesStayApart) {
    found(bob, "Cooks");
    Object& object = openChat();
    auto& panel = object.need<ChatTeamPanel>();
    auto& list = object.find("List")->need<LongList>();
    steps(.5);
    std::string letters;
    while (letters.size() < 520) letters += "Potato soup ";
    const std::pair<std::string, std::string> messages[] = {{"<size=400>Big", "<size=400>Big"},
                                                            {":a:b :) ChatType:", ":a:b :) ChatType:"},
                                                            {"مرحبا! كيف حالكم اليوم؟", "مرحبا! كيف حالكم اليوم؟"},
                                                            {letters, letters.substr(0, 500)},
                                                            {std::string(60, 'W'), std::string(60, 'W')}};
    for (const auto& [typed, shown] : messages) {
        panel.ChatBtnClick();
        state<Input>().type(typed);
        steps(.1);
        panel.SendBtnClick();
        steps(.5);
        const Object* row = list.rowOf(list.count() - 1);
        ASSERT_TRUE(row);
        auto& words = row->find("Bubble/Words")->need<Text>();
        EXPECT_EQ(words.text, trimmed(shown));
        // The text is shown without markup, so "<size=400>" appears as it was typed and can't blow
        // up the chat.
        EXPECT_FALSE(words.markup);
        // The height that the text needs at its present width has to fit its box, with one unit
        // for rounding.
        EXPECT_LE(words.wantedSize(words.object().box().size().x).y, words.object().box().size().y + 1) << typed;
    }
    panel.ChatBtnClick();
    // An emoji is removed from what is typed. As nothing is left then, no message is sent, and the
    // count is the founding and the five above.
    state<Input>().type("\U0001F355");
    panel.SendBtnClick();
    steps(.5);
    EXPECT_EQ(list.count(), 1 + int(std::size(messages))) << "nothing is left of an emoji";
    for (int i = 1; i < list.count(); i++) {
        const Object *above = list.rowOf(i - 1), *below = list.rowOf(i);
        // Each row hangs from its upper edge: its position less the height of its bubble is the
        // lower edge, which has to stay above the next row. Rows without a bubble are passed over.
        if (above && below && above->find("Bubble")->active())
            EXPECT_GE(above->position.y - above->find("Bubble")->size.y, below->position.y) << i;
    }
}

/// A phone's keyboard composes each word.
TEST_F(TeamTest, ANewTeamGetsNothingThatWasTypedForTheLast) {
    found(bob, "Cooks");
    Object& object = openChat();
    object.need<ChatTeamPanel>().ChatBtnClick();
    // The first words are in the field already, while "place" is still being composed by the
    // keyboard. Both belong to the old team, so emptying the field alone wouldn't be enough.
    state<TextInput>().type("We meet at my ");
    state<TextInput>().compose("place");
    steps(.1);
    // The player's record is changed from outside, as when another leader takes him in. No step of
    // his own tells the panel about it.
    write(Batch().update(Paths::GetLBUserData(bob.id), {{"TeamID", "strangers"}}));
    steps(.5);
    EXPECT_EQ(object.need<ChatTeamPanel>().ChatMessage_inp->text, "");
}

/// The leader removes Bob while he types, and that of another team lets him in. The bar with the buttons then returns.
TEST_F(TeamTest, ATapOnSendDoesNotAskTheNextTeamForLives) {
    found(bob, "Cooks");
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    Object& community = create("social/teams/community", canvas);
    community.need<NewComunityPopup>().setEnabled(false);  // which hides it until it is opened
    community.setActive(true);
    Object& chat = community.need("Chat");
    chat.setActive(true);
    steps(.5);
    chat.need<ChatTeamPanel>().ChatBtnClick();
    steps(3);
    // The place of the button is kept for the taps below. An empty problem means that a tap there
    // really reaches it.
    const Aim send = aimAt(chat.need("Writing/Send"));
    ASSERT_EQ(send.problem, "");
    const auto tap = [&] {
        state<Input>().press(0, send.point);
        steps(.1);
        state<Input>().release(0);
        steps(.02);
    };
    write(Batch().update(Paths::GetLBUserData(bob.id), {{"TeamID", "strangers"}}));
    // Waits for the frame in which the bar with the buttons takes the place of the one for
    // writing. The finger that was aiming at "Send" now hits another button.
    for (int frame = 0; frame < 100 && !chat.need("Buttons").active(); frame++) steps(.02);
    tap();
    // A request for lives starts a pause. As there is none, the tap was ignored. The same tap .6
    // seconds later counts and starts one.
    EXPECT_LE(restOfPause(ChatKind::Team).ticks, 0);
    steps(.6);
    tap();
    EXPECT_GT(restOfPause(ChatKind::Team).ticks, 0) << "by now, he has seen the button";
}

TEST_F(TeamTest, AQuestionAboutOneTeamDoesNotEndTheNext) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(bob, "Bakers");
    auto& question = create("social/teams/leave", create("ui/popup_layer", world().scene())).need<LeaveTeamPopup>();
    // The round in which Bob has moved comes first, because the other one really ends his team.
    for (const bool hasMoved : {true, false}) {
        bob.use();
        question.OpenPanel();
        steps(.5);
        // The question was opened for the Bakers. For the moment of the answer, Bob is in another
        // team, so "Yes" no longer fits and must do nothing except close the popup.
        if (hasMoved) CurrentUser::User()->TeamID = cooks;
        question.YesClick();
        CurrentUser::User()->TeamID = bakers;
        steps(1);
        EXPECT_FALSE(question.isOpen());
        EXPECT_EQ(!stored(Paths::GetLBTeamData(bakers)).isNull(), hasMoved);
    }
}

TEST_F(TeamTest, WhoeverJoinsAppearsInTheOpenListOfMembers) {
    const std::string cooks = found(ann, "Cooks");
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    popup.open(CurrentTeam::Team());
    steps(1);
    ASSERT_EQ(popup.list->count(), 1);
    const auto dee = std::make_shared<LBUserDetail>();
    dee->ID = "dee";
    dee->TeamID = cooks;
    // The team lists Dee before her record is known. The popup can't show her yet, and has to wait
    // for the record instead of forgetting her.
    AllTeams::Teams().find(cooks)->TeamUserIDs += ",dee";
    steps(1);
    AllUsers::AddOrUpdateUserToAllUser(dee);  // later than the team
    // The list is refreshed by this signal. Adding the record alone is not taken as enough here.
    GameDelegates::RaiseOnUpdateLeaderBoardUsers();
    steps(1);
    EXPECT_EQ(popup.list->count(), 2);
}

/// Bob's finger is on its way to "Leave team" when Ann makes him the leader, and when she removes him.
TEST_F(TeamTest, ButtonsThatOthersReplaceInAnOpenTeamIgnoreTheTap) {
    const std::string cooks = found(ann, "Cooks");
    ASSERT_TRUE(join(bob, cooks));
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& popup = create("social/teams/detail", canvas).need<AboutJoinTeamPopup>();
    popup.open(CurrentTeam::Team());
    steps(1);
    const Aim leave = aimAt(popup.object().need("Buttons/Leave"));
    ASSERT_EQ(leave.problem, "");
    // Presses where "Leave" was and asks whether the touch was refused. The finger then moves away
    // before it is lifted, so that checking has no effect of its own.
    const auto isIgnored = [&] {
        state<Input>().press(0, leave.point);
        steps(.02);
        const bool isRefused = state<Input>().touches().front().refused;
        state<Input>().move(0, {});  // so that it taps nothing
        state<Input>().release(0);
        steps(.02);
        return isRefused;
    };
    const auto expectToWait = [&](const Batch& act, const char* button) {
        const Object& next = popup.object().need(button);
        ASSERT_FALSE(next.active());
        write(act);
        for (int frame = 0; frame < 100 && !next.active(); frame++) steps(.02);
        // Some .4 seconds after the new button has appeared, the tap is still refused. After .8
        // more it is accepted, since by then the player can have seen what is there.
        steps(.4);
        EXPECT_TRUE(isIgnored()) << button;
        steps(.8);
        EXPECT_FALSE(isIgnored()) << button;
        steps(1);
    };
    expectToWait(Batch().update(Paths::GetLBTeamData(cooks), {{"Leader", bob.id}}), "Buttons/Edit");
    // Ann takes the lead back and Bob is out of the team, so the popup offers to join instead of
    // to edit.
    expectToWait(Batch()
                     .update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", ann.id}, {"Member", 1}, {"Leader", ann.id}})
                     .update(Paths::GetLBUserData(bob.id), {{"TeamID", ""}}),
                 "Join");
}

/// The bubble of a member stays open until the next touch, which may be meant for any other row.
TEST_F(TeamTest, ATapOnAnotherMemberDoesNotRemoveOrPromoteTheLast) {
    // Their levels lie between Bob's 30 and Cy's 20, which puts the five others in the first five
    // rows and Ann, with 12, in the last.
    SocialDevice dee{*this, "Dee", 26}, eve{*this, "Eve", 24}, flo{*this, "Flo", 22};
    const std::string cooks = found(ann, "Cooks");
    for (SocialDevice* each : {&bob, &dee, &eve, &flo, &cy}) ASSERT_TRUE(join(*each, cooks));
    ann.use();
    EXPECT_TRUE(await(LoadTeamUsersFromFirebase::LoadUsersOfTeam(cooks)));
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& popup = create("social/teams/detail", canvas).need<AboutJoinTeamPopup>();
    Object& actions = create("rewards/user_actions", canvas);
    // The layer with the bubble covers the whole canvas, so that the bubble can be placed beside
    // any row.
    actions.anchorMin = {0, 0};
    actions.anchorMax = {1, 1};
    Object& bubble = actions.need("Bubble");
    popup.open(CurrentTeam::Team());
    steps(1);
    ASSERT_EQ(popup.list->count(), 6);
    const auto tap = [&](const Object& object) {
        state<Input>().press(0, object.worldPosition());
        steps(.1);
        state<Input>().release(0);
        steps(.02);
    };
    // Each of the 25 pairs is tried, since the bubble of one row covers different neighbours, and
    // its buttons may lie just where the next tap goes.
    for (int first = 0; first < 5; first++)
        for (int next = 0; next < 5; next++) {
            SCOPED_TRACE(std::to_string(first) + " " + std::to_string(next));
            tap(*popup.list->rowOf(first));
            ASSERT_TRUE(bubble.active());
            steps(.8);
            tap(*popup.list->rowOf(next));
            steps(1);
            // Six members and no co-leader: the second tap has neither removed nor promoted
            // anybody. It has just closed the bubble.
            ASSERT_EQ(team(cooks).memberIds().size(), 6u);
            ASSERT_EQ(team(cooks).CoLeader, "");
            ASSERT_FALSE(bubble.active());
        }

    tap(*popup.list->rowOf(0));
    // Less than half a second after the bubble has opened, its button does nothing and the bubble
    // stays. The same tap a second later removes Bob.
    steps(.4);
    tap(bubble.need("Kick"));
    steps(1);
    EXPECT_TRUE(team(cooks).lists(bob.id)) << "the button has just appeared";
    ASSERT_TRUE(bubble.active());
    tap(bubble.need("Kick"));
    steps(1);
    EXPECT_FALSE(team(cooks).lists(bob.id));
}

/// The record names the team that the player has just entered, on another device for example. The team itself follows
/// a request later, or with the lists after a lost request.
TEST_F(TeamTest, JoinAsksBeforeThePlayerLeavesATeamThatIsNotLoaded) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(cy, "Bakers");
    ASSERT_TRUE(join(bob, cooks));
    bob.use();
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    auto& question = create("social/teams/change", create("ui/popup_layer", world().scene())).need<ChangeTeamPopup>();
    popup.open(AllTeams::Teams().find(bakers));
    steps(1);
    // The round with the lost request comes first, because the other ends with the question open.
    for (const bool isLost : {true, false}) {
        // The device no longer knows Bob's own team, so it has to fetch it before it can ask
        // whether he wants to leave it.
        AllTeams::Teams().remove(cooks);
        bob.connection->successes = 1;  // the other team is read
        bob.connection->failures = isLost;
        popup.AboutJoinClick();
        steps(1);
        EXPECT_TRUE(team(cooks).lists(bob.id));
        // If the old team can't be read, neither the question nor the switch follows. Joining at
        // once would take him out of a team without asking.
        ASSERT_EQ(question.isOpen(), !isLost);
    }
    EXPECT_EQ(question.oldName->text, "Cooks");
    question.YesClick();
    steps(1);
    EXPECT_TRUE(team(bakers).lists(bob.id));

    // Neither team exists, and the second name isn't even possible as the id of a document. There
    // is nothing to leave, so Bob joins without a question.
    for (const char* former : {"ended", "can't/exist"}) {
        write(Batch().update(Paths::GetLBUserData(bob.id), {{"TeamID", former}}));
        steps(1);
        popup.open(AllTeams::Teams().find(cooks));
        steps(1);
        popup.AboutJoinClick();
        steps(1);
        EXPECT_TRUE(team(cooks).lists(bob.id)) << former;
        EXPECT_TRUE(leave(bob));
    }
}

/// "Yes" opens over the button that the player has just tapped.
TEST_F(TeamTest, ASecondTapOnJoinDoesNotAnswerItsQuestion) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(cy, "Bakers");
    ASSERT_TRUE(join(bob, cooks));
    bob.use();
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& popup = create("social/teams/detail", canvas).need<AboutJoinTeamPopup>();
    auto& question = create("social/teams/change", create("ui/popup_layer", canvas)).need<ChangeTeamPopup>();
    popup.open(AllTeams::Teams().find(bakers));
    steps(1);
    popup.AboutJoinClick();
    // The first tap on "Yes" comes .45 seconds after the question and is ignored. The second,
    // nearly a second later, is meant and makes the switch.
    for (const bool hasRead : {false, true}) {
        steps(.45);
        ASSERT_TRUE(question.isOpen());
        state<Input>().press(0, question.object().need("Yes").worldPosition());
        steps(.1);
        state<Input>().release(0);
        steps(.3);
        EXPECT_EQ(team(bakers).lists(bob.id), hasRead);
    }
}

/// Nothing follows the team of an open popup that is on no list.
TEST_F(TeamTest, TheJoinButtonDoesWhatTheTeamAsksForNow) {
    using enum SelectTeamType;
    bob.use();
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    for (const auto& [seen, now, joins] : {std::tuple(Public, Private, false), {Private, Public, true}}) {
        const std::string cooks = found(ann, "Cooks", seen);
        bob.use();
        popup.open(AllTeams::Teams().find(cooks));
        steps(1);
        // Bob's device hears nothing of the edit that follows. His popup still shows the button
        // for the old type of the team.
        bob.connection->hasLateSnapshots = true;
        ann.use();
        EXPECT_TRUE(await(TeamMembership::edit(teamForm("Cooks", now))));
        bob.use();
        popup.AboutJoinClick();
        steps(2);
        // The tap follows the type that the store has now: a team that has become private gets a
        // request, and one that has become public takes him in at once.
        EXPECT_EQ(team(cooks).lists(bob.id), joins);
        EXPECT_EQ(popup.RequestingBtn->active(), !joins);
        bob.connection->hasLateSnapshots = false;
        // Ann leaves so that she can found the team of the next round. If Bob has joined, he stays
        // in the old one.
        EXPECT_TRUE(leave(ann));
    }
}

TEST_F(TeamTest, AnOpenTeamShowsWhetherThePlayerHasAskedToJoin) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    // A second device of Cy's. It can ask while the popup is open on the first.
    SocialDevice tablet{*this, "Cy", 20};
    EXPECT_TRUE(await(state<APIHandler>().load()));
    cy.use();
    const Team shown = AllTeams::Teams().find(cooks);
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    // Without a connection the popup can't know whether a request is open, so the button is there
    // but can't be pressed. It becomes usable by itself when the line is back.
    cy.connection->offline = true;
    popup.open(shown);
    steps(1);
    EXPECT_FALSE(popup.JoinBtn->interactable) << "nobody knows yet";
    cy.connection->offline = false;
    steps(1);
    const auto expect = [&](bool hasAsked) {
        steps(1);
        EXPECT_TRUE(popup.JoinBtn->interactable);
        EXPECT_EQ(popup.RequestingBtn->active(), hasAsked);
        EXPECT_EQ(popup.JoinBtn->object().active(), !hasAsked);
    };
    expect(false);
    // First the tablet asks and then the phone. The open popup has to follow in both cases, and
    // also when the leader refuses.
    for (SocialDevice* asking : {&tablet, &cy}) {
        asking->use();
        EXPECT_TRUE(await(TeamMembership::ask(shown)));
        expect(true);
        ann.use();
        EXPECT_TRUE(await(TeamMembership::refuse({cooks, cy.id, "", 0, MessageType::RequestToJoinTeamType, ""})));
        expect(false);
    }
}

/// Before the last team's prizes are paid, its members are read anew, with those who are about to follow.
TEST_F(TeamTest, AMemberWhoFollowsAtOnceIsListedInTheNextTeam) {
    const std::string bakers = found(cy, "Bakers"), cooks = found(ann, "Cooks");
    ASSERT_TRUE(join(bob, cooks));
    ann.use();
    ann.connection->delay = .1;
    const auto joined = TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), bakers));
    // The move has been stored, but the events of the old team aren't finished. The loop waits for
    // just this stage.
    for (int frame = 0; frame < 100 && !CurrentTeam::isLeaving(); frame++) steps(.02);
    ASSERT_TRUE(CurrentTeam::isLeaving());
    const int before = ann.connection->reads;
    // The next read has begun and its answer is .1 seconds away. Bob follows in this gap, so the
    // members that are read may be out of date.
    for (int frame = 0; frame < 100 && ann.connection->reads == before; frame++) steps(.02);
    write(Batch().update(Paths::GetLBUserData(bob.id), {{"TeamID", bakers}}));
    steps(2);
    EXPECT_TRUE(await(joined) && !CurrentTeam::isLeaving());
    // An old answer mustn't overwrite the newer record, or Ann's game would show Bob in the team
    // that both have left.
    EXPECT_EQ(AllUsers::GetUserDetail(bob.id)->TeamID, bakers);
}

TEST_F(TeamTest, TheNewTeamOfAFormerMemberCanBeLookedAt) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    ann.use();
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    popup.open(CurrentTeam::Team());
    steps(1);
    ASSERT_EQ(popup.list->count(), 2);
    EXPECT_TRUE(leave(bob));
    steps(2);
    const std::string bakers = found(bob, "Bakers");
    steps(1);

    ann.use();
    const Team team = await(TeamManager::fetch(bakers)).value;
    ASSERT_TRUE(team);
    const auto forget = [&] { AllUsers::GetUserDetail(bob.id)->TeamID = cooks; };  // as if he were on no leaderboard
    forget();
    popup.open(team);
    // The device believes that Bob is still with the Cooks, so the list of the Bakers is empty at
    // first and has to be filled from the store.
    EXPECT_EQ(popup.list->count(), 0);
    EXPECT_TRUE(join(cy, bakers));
    steps(1);
    ann.use();
    const Player cysRecord = AllUsers::GetUserDetail(cy.id);
    forget();
    EXPECT_TRUE(await(LoadTeamUsersFromFirebase::LoadUsersOfTeam(bakers)));
    // The same object and not just an equal one: the record that was already there hasn't been
    // loaded again.
    EXPECT_EQ(AllUsers::GetUserDetail(cy.id), cysRecord) << "whoever joins a top team makes all games read its members";
    popup.open(AllTeams::Teams().find(bakers));
    EXPECT_EQ(popup.list->count(), 2);
}

/// Each message gets a later time than the last, so those of a busy chat are ahead of the clock. On a slow line, the
/// older parts of a long chat arrive last.
TEST_F(TeamTest, ABusyChatKeepsItsOrder) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    const int64_t now = UserManager::unixNow();
    // The latest time is written first and the earliest last. The order of the chat has to follow
    // the times and not the arrival, so "4000" stays at the end.
    for (const int ahead : {4000, 120, 0}) {
        const std::string time = std::to_string(now + ahead);
        write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id), {{time, "ChatType:" + std::to_string(ahead)}}));
        EXPECT_EQ(chatOf(ann).back(), "4000");
        steps(2);
    }
    // A time ahead of the clock can't be shown as an age. The device puts it no later than now,
    // and has to keep that value, or the message would look new for as long as it is ahead.
    const int64_t sent = sentTime(bob.id, now + 4000);
    steps(2);
    EXPECT_EQ(sentTime(bob.id, now + 4000), sent) << "its age grows";
    EXPECT_LE(sent, UserManager::unixNow());
    // A clock before 1970 would give a negative time. The result is 0 instead.
    game().clock.utc = Date::of(1960, 1, 1);  // a server may send any date
    EXPECT_EQ(sentTime(bob.id, now), 0);
}

/// It shows at once, and waits for the player if it can't be stored.
TEST_F(TeamTest, AMessageIsNeitherLostNorStoredTwice) {
    using State = ChatOutbox::State;
    const std::string cooks = found(ann, "Cooks");
    const auto send = [&](const std::string& text) {
        // What the chat shows at the moment is passed along. The outbox needs it to tell the new
        // message from equal ones that were there before.
        return playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, text)},
                                              state<CurrentTeam_ChatManager>().GetChatMessageData());
    };
    const auto newest = [] { return state<CurrentTeam_ChatManager>().GetChatMessageData().back(); };
    const auto stateOfNewest = [&] { return playerState<ChatOutbox>().stateOf(newest()); };
    chatOf(ann);
    for (int i = 0; i < 2; i++) {  // equal ones don't hide each other
        const Answer<bool> sent = send("hi");
        EXPECT_EQ(newest()->Message, "hi");
        EXPECT_EQ(stateOfNewest(), State::Sending);
        EXPECT_TRUE(await(sent));
    }
    ann.connection->offline = true;
    EXPECT_FALSE(await(send("hi")));
    EXPECT_EQ(stateOfNewest(), State::Failed);
    // The failed message has to survive the end of the game. Afterwards it is shown again and
    // waits for the player to send it.
    ann.restart();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    EXPECT_EQ(chatOf(ann).size(), 4u) << "the founding, two that are stored, and one that waits";
    playerState<ChatOutbox>().sendAgain(newest());
    steps(.5);
    EXPECT_EQ(stateOfNewest(), State::Stored);
    EXPECT_EQ(chatOf(bob).size(), 0u);
    const DocumentPath mine = Paths::GetChatUserDoc(cooks, ann.id);
    EXPECT_EQ(stored(mine).map().size(), 4u);

    // The store has got the next one, although no answer has arrived, and the chat doesn't show it yet.
    ann.use();
    ann.connection->offline = true;
    EXPECT_FALSE(await(send("late")));
    const ChatMessage late = newest();
    // The message gets into the store under its own time and with its own id, though the device
    // still counts it as failed. Sending it again must find it there and not add it a second time:
    // 4 + 1 = 5.
    write(Batch().merge(mine, {{late->field(), late->storedText()}}));
    ann.connection->offline = false;
    playerState<ChatOutbox>().sendAgain(late);
    steps(.5);
    EXPECT_EQ(stored(mine).map().size(), 5u);

    // An equal one that was sent later isn't this one.
    ann.connection->offline = true;
    EXPECT_FALSE(await(send("again")));
    const ChatMessage again = newest();
    // The same words, but four seconds later and without the id. Here the waiting message is a
    // different one and has to be stored as well: 5 + 2 = 7.
    write(Batch().merge(mine, {{std::to_string(again->Messagetime + 4), "ChatType:again"}}));
    ann.connection->offline = false;
    playerState<ChatOutbox>().sendAgain(again);
    steps(.5);
    EXPECT_EQ(stored(mine).map().size(), 7u);

    // A server takes them more slowly than a child sends stickers.
    ann.connection->delay = .5;
    // Ten messages wait at half a second or more each. Up to the tenth the outbox still takes
    // them, then it refuses more until some have been stored.
    for (int i = 0; i < 10; i++) {
        EXPECT_FALSE(playerState<ChatOutbox>().refusesMore());
        static_cast<void>(send("quick"));
    }
    EXPECT_TRUE(playerState<ChatOutbox>().refusesMore());
    steps(15);
    EXPECT_FALSE(playerState<ChatOutbox>().refusesMore());
    EXPECT_EQ(stored(mine).map().size(), 17u);
}

/// The store gives words a later time if others have written meanwhile. No answer arrives, and perhaps the player says
/// the same with another device.
TEST_F(TeamTest, WordsAreRecognisedAmongThoseThatAreSentMeanwhile) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    SocialDevice tablet(*this, "Ann");
    const auto shown = [] { return state<CurrentTeam_ChatManager>().GetChatMessageData(); };
    const auto say = [&](SocialDevice& device, const std::string& text) {
        chatOf(device);
        return playerState<ChatOutbox>().send({cooks, false, message(device, MessageType::ChatType, text)}, shown());
    };
    // Whether the store has got the words, and whether the tablet has said the same again, are
    // independent, so there are four cases.
    for (const auto& [isStored, isRepeated] : {std::pair(true, false), {false, true}, {true, true}, {false, false}}) {
        const std::string words = "ok" + std::to_string(isStored) + std::to_string(isRepeated);
        const auto expect = [&](int count) { EXPECT_EQ(std::ranges::count(chatOf(ann), words), count) << words; };
        chatOf(ann);
        ann.connection->offline = true;
        EXPECT_FALSE(await(say(ann, words)));
        const ChatMessage sent = shown().back();
        // Bob's five messages move the times forward. What the store keeps of Ann's words then has
        // another time than her device noted, and the time alone can't identify them.
        for (int i = 0; i < 5; i++) EXPECT_TRUE(await(say(bob, "hi")));
        tablet.use();
        if (isStored) EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(*sent)));
        if (isRepeated) EXPECT_TRUE(await(say(tablet, words)));
        ann.restart();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        // Her words must appear once, and once more if the tablet has really repeated them. This
        // holds both before and after sending again.
        expect(1 + isRepeated);
        // Words that were recognised in the store are no longer noted as unsent. Those that never
        // arrived still are.
        EXPECT_EQ(SPrefs::HasKey("UnsentChatMessages"), !isStored);
        for (const ChatMessage& each : shown()) playerState<ChatOutbox>().sendAgain(each);
        steps(1);
        expect(1 + isRepeated);
        EXPECT_FALSE(SPrefs::HasKey("UnsentChatMessages"));
        EXPECT_FALSE(await(Team_Chat_Operations::PostMessage(*sent))) << "what the killed game has sent arrives late";
    }
}

/// The servers of some earlier versions refuse all ids, and later ones refuse only words that they have.
TEST_F(TeamTest, WordsWhoseIdIsRefusedArriveOnce) {
    const std::string cooks = found(ann, "Cooks");
    const DocumentPath mine = Paths::GetChatUserDoc(cooks, ann.id);
    const auto shown = [] { return state<CurrentTeam_ChatManager>().GetChatMessageData(); };
    const auto say = [&](const std::string& text) {
        return playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, text)}, shown());
    };
    const auto hasId = [](const Batch& batch) {
        // In a batch, an id follows the type of the message after a "#". Words without one have a
        // colon there.
        return toMessage(batch).toJson().find("ChatType#") != std::string::npos;
    };
    const auto restartAndSendAgain = [&] {
        ann.restart();
        // Set again after each restart, so that the new game meets the same server.
        ann.connection->refuses = hasId;
        EXPECT_TRUE(await(state<APIHandler>().load()));
        chatOf(ann);
        for (const ChatMessage& each : shown()) playerState<ChatOutbox>().sendAgain(each);
        steps(1);
    };
    chatOf(ann);
    ann.connection->refuses = hasId;
    // Both are sent at once, and both are refused with their ids. Each has to be sent again
    // without one, and still arrive once and in time.
    const Answer<bool> first = say("hi"), second = say("hi");
    steps(1);
    EXPECT_TRUE(first.given() && second.given()) << "whoever talks a lot waits for each message";
    EXPECT_TRUE(await(first) && await(second));

    ann.connection->offline = true;
    EXPECT_FALSE(await(say("offline")));
    restartAndSendAgain();

    // One assignment does both: a batch with an id is refused, and the answer that says so is
    // lost. Without an id it goes through and is answered.
    ann.connection->refuses = [&](const Batch& batch) { return ann.connection->losesAnswers = hasId(batch); };
    say("no answer");
    steps(1);
    restartAndSendAgain();

    // What a killed game has sent arrives just before the same words.
    const auto killed = operatorOf(store);
    ann.connection->refuses = [&, isFirst = true](const Batch& batch) mutable {
        // The first batch is stored by the other connection just before it is stored by this one.
        // The lambda keeps the flag between calls, so later batches pass once.
        if (std::exchange(isFirst, false)) killed->commit(batch);
        return false;
    };
    EXPECT_TRUE(await(say("late")));

    std::vector<std::string> words;
    const Data messages = stored(mine);
    for (const auto& [time, text] : messages.map())
        if (const auto each = StoredMessage::read(text); each->type == MessageType::ChatType)
            words.push_back(each->text + (each->id == 0 ? "" : " with an id"));
    // Each text appears once. Only the last has an id, since the server refused the ids of the
    // others.
    EXPECT_EQ(words, (std::vector<std::string>{"hi", "hi", "offline", "no answer", "late with an id"}));
    EXPECT_FALSE(SPrefs::HasKey("UnsentChatMessages"));
}

/// A playmate can give a new private chat the id of the player's team, or of a chat that has ended.
TEST_F(TeamTest, UnsentWordsShowOnlyToWhomTheyAreFor) {
    auto& outbox = playerState<ChatOutbox>();
    // The chat's id alone isn't enough here: private chats and teams may share one, so the message
    // also names the playmate.
    UnsentMessage words{"7", true, {"", CurrentUser::User()->ID, "", 5, MessageType::ChatType, "hi"}};
    for (const char* reader : {"", "bob"}) {  // an earlier version has saved no reader
        words.playmate = reader;
        outbox.send(words, {});
        // With a noted reader, just that reader's chat shows the words. Without one, any private
        // chat with this id does, since the note can't tell them apart. A team's chat, which has
        // no playmate, never shows them.
        for (const auto& [playmate, isShown] : {std::pair("bob", true), {"cy", !*reader}, {"", false}}) {
            std::vector<ChatMessage> shown;
            outbox.addTo(shown, "7", playmate);
            EXPECT_EQ(shown.size(), size_t(isShown)) << "'" << reader << "' '" << playmate << "'";
        }
        outbox.forget(CurrentUser::User()->ID);
    }
}

/// The store removes the oldest message as it adds the new one.
TEST_F(TeamTest, AMessageHasArrivedInAFullChatThatLosesAnEqualOne) {
    struct WrongTime : TimeSource {
        Date Now() const override { return game().clock.utc + Span::hours(1); }
    };
    provide<TimeSource>(std::make_unique<WrongTime>());  // otherwise the time of a sticker for the team is enough
    auto& outbox = playerState<ChatOutbox>();
    const int64_t now = UserManager::unixNow();
    const auto said = [&](int64_t time, const char* text) {
        return std::make_shared<MessageTypesClass>("7", CurrentUser::User()->ID, "", time, MessageType::EmojiType,
                                                   text);
    };
    for (const char* playmate : {"bob", ""}) {
        const auto shownWith = [&](std::vector<ChatMessage> stored) {
            outbox.addTo(stored, "7", playmate);
            return stored;
        };
        // Two messages are in the chat already, and one of them has the same text as those that
        // are sent next.
        const std::vector<ChatMessage> chat{said(now - 9, "3"), said(now - 8, "4")};
        for (int i = 0; i < 2; i++)
            outbox.send({.chat = "7", .isPrivate = *playmate != 0, .message = *said(now, "3"), .playmate = playmate},
                        shownWith(chat));
        // Nothing has arrived yet, so both unsent ones are added: 2 + 2 = 4.
        EXPECT_EQ(shownWith(chat).size(), 4U) << playmate;
        // The store has dropped the old "3" and has a new one. The number of equal messages is the
        // same as before, so it proves nothing; the later time shows that one has arrived, and one
        // is still added: 2 + 1 = 3.
        EXPECT_EQ(shownWith({chat[1], said(now + 1, "3")}).size(), 3U) << playmate;
        EXPECT_EQ(shownWith({said(now + 1, "3"), said(now + 2, "3")}).size(), 2U) << playmate;
        // Otherwise the unsent messages of this round would also be kept for the next one.
        outbox.forget(CurrentUser::User()->ID);
    }
}

/// Bob's clock is ahead, and what Ann writes later gets a later time.
TEST_F(TeamTest, AMessageWhoseTimeTheStoreChangesShowsOnce) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    MessageTypesClass early = message(bob, MessageType::ChatType, "hi");
    // The store never puts a message before one that it already has. With this one 30 seconds
    // ahead, Ann's next message has to get a time that she didn't choose.
    early.Messagetime += 30;
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(early)));
    chatOf(ann);
    EXPECT_TRUE(await(playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, "ho")}, {})));
    steps(.5);
    const std::vector<std::string> chat = chatOf(ann);
    // The last two rows are Bob's and hers. If the device didn't recognise its own words under the
    // new time, "ho" would stand there twice.
    EXPECT_EQ(std::vector(chat.end() - 2, chat.end()), (std::vector<std::string>{"hi", "ho"}));
}

/// Her game is killed when the store has her words, but before the answer.
TEST_F(TeamTest, WordsInAChatThatIsAheadOfTheClockAreRecognisedAfterAKill) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    MessageTypesClass early = message(bob, MessageType::ChatType, "hi");
    early.Messagetime += 50;
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(early)));
    // This one is more than an hour ahead and comes from a version that didn't limit the time. It
    // must stay at the end without drawing newer messages after it.
    write(Batch().merge(Paths::GetChatUserDoc(cooks, cy.id),
                        {{std::to_string(early.Messagetime + 4000), "ChatType:by an earlier version"}}));
    SocialDevice tablet(*this, "Ann");
    const auto killAfter = [&](const std::vector<ChatMessage>& sent) {
        tablet.use();
        // The tablet stands in for the killed phone: it stores exactly the messages that the phone
        // has noted, ids included, while the phone has heard of none.
        for (const ChatMessage& each : sent) EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(*each)));
        ann.restart();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        std::vector<std::string> chat = chatOf(ann);
        EXPECT_EQ(chat.back(), "by an earlier version");
        // Leaves out the last message and takes as many as were sent from those before it. With
        // four sent, these are the fifth to the second from the end.
        return std::vector(chat.end() - 1 - ptrdiff_t(sent.size()), chat.end() - 1);
    };
    const auto shown = [] { return state<CurrentTeam_ChatManager>().GetChatMessageData(); };
    chatOf(ann);
    ann.connection->offline = true;
    std::vector<ChatMessage> quick;
    for (const char* text : {"1", "2", "3", "4"}) {
        // Four messages wait without a connection. After the restart each has to be matched with
        // its own stored copy, in order and without doubles.
        playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, text)}, shown());
        quick.push_back(shown().back());
    }
    EXPECT_EQ(killAfter(quick), (std::vector<std::string>{"1", "2", "3", "4"}));

    bob.use();
    // Bob is ahead again, so the message that follows gets a changed time as well.
    early.Messagetime += 8;
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(early)));
    chatOf(ann);
    ann.connection->offline = true;
    EXPECT_FALSE(await(playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, "5")}, {})));
    ann.connection->offline = false;
    ann.connection->successes = 1;  // the store says that it doesn't have it
    ann.connection->failures = 100;
    playerState<ChatOutbox>().sendAgain(shown().back());
    steps(1);
    ann.use();
    EXPECT_EQ(killAfter({shown().back()}), std::vector<std::string>{"5"});
}

TEST_F(TeamTest, WordsOfADeviceWhoseClockIsBehindAreRecognisedAfterAKill) {
    struct RightTime : TimeSource {
        // The synchronised time is 100 seconds later than the device's own clock. Just the phone's
        // clock is put back here, after Bob has written with the right time.
        Date Now() const override { return game().clock.utc + Span::seconds(100); }
    };
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    SocialDevice tablet(*this, "Ann");
    bob.use();
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(bob, MessageType::ChatType, "hi"))));
    chatOf(ann);
    game().clock.utc = game().clock.utc - Span::seconds(100);
    provide<TimeSource>(std::make_unique<RightTime>());
    ann.connection->offline = true;
    playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, "ho")}, {});
    const ChatMessage sent = state<CurrentTeam_ChatManager>().GetChatMessageData().back();
    tablet.use();
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(*sent)));  // the store has it, but no answer has arrived
    ann.restart();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    const std::vector<std::string> chat = chatOf(ann);
    // The noted time of "ho" can be earlier than that of "hi", but the stored copy comes after it.
    // The device has to recognise it and show it once, in the place that the store gave it.
    EXPECT_EQ(std::vector(chat.end() - 2, chat.end()), (std::vector<std::string>{"hi", "ho"}));
}

TEST_F(TeamTest, WhatWasWrittenDuringAnOutageIsSentAfterIt) {
    const std::string cooks = found(ann, "Cooks");
    const auto send = [&](MessageType type, const std::string& text) {
        return playerState<ChatOutbox>().send({cooks, false, message(ann, type, text)}, {});
    };
    chatOf(ann);
    state<InternetConnection>().setOnline(false);
    const std::vector sent{send(MessageType::ChatType, "hi"),
                           send(MessageType::RequestingHeartType, LifeRequest().text())};
    // A minute without a connection is still an outage: both messages wait, and are sent without
    // the player's help once the line is back.
    steps(60);
    for (const Answer<bool>& each : sent) EXPECT_FALSE(each.given());
    state<InternetConnection>().setOnline(true);
    for (const Answer<bool>& each : sent) EXPECT_TRUE(await(each));

    // What the player sends again much later counts as sent then, or nobody would see it among the old messages.
    state<InternetConnection>().setOnline(false);
    const Answer<bool> late = send(MessageType::ChatType, "late");
    // After more than three minutes the outbox gives up, and the player has to send the message
    // again.
    steps(200);
    EXPECT_TRUE(late.given());
    state<InternetConnection>().setOnline(true);
    EXPECT_TRUE(await(state<APIHandler>().load()));
    playerState<ChatOutbox>().sendAgain(state<CurrentTeam_ChatManager>().GetChatMessageData().back());
    steps(3);
    // The keys are times, and the last one is the newest. They are compared as text, which works
    // because both have the same number of digits.
    const auto sentAgain = stored(Paths::GetChatUserDoc(cooks, ann.id)).map().rbegin()->first;
    EXPECT_GT(sentAgain, std::to_string(UserManager::unixNow() - 10));
}

TEST_F(TeamTest, AllDevicesWaitAfterARequestForLivesUnlessItHasFailed) {
    const std::string cooks = found(ann, "Cooks");
    const auto ask = [&] {
        return playerState<ChatOutbox>().send(
            {cooks, false, message(ann, MessageType::RequestingHeartType, LifeRequest().text())},
            state<CurrentTeam_ChatManager>().GetChatMessageData());
    };
    const Span almost = Span::hours(23.9);
    ann.connection->offline = true;
    const Answer<bool> asked = ask();
    // After 20 seconds the request may have been stored or not. The pause has to run meanwhile, or
    // the player could ask twice.
    steps(20);
    EXPECT_FALSE(asked.given()) << "nobody knows yet whether it is stored";
    EXPECT_GT(restOfPause(ChatKind::Team), almost);
    ann.restart();
    EXPECT_GT(restOfPause(ChatKind::Team), almost);
    // Now the store can be asked, and it doesn't have the request. The pause ends, so a lost
    // request costs the player nothing.
    steps(3);
    EXPECT_LE(restOfPause(ChatKind::Team), Span());

    EXPECT_TRUE(await(state<APIHandler>().load()));
    EXPECT_TRUE(await(ask()));
    steps(.3);
    SocialDevice tablet(*this, "Ann");
    // The tablet has never sent a request. It learns of the pause from the player's record.
    EXPECT_GT(restOfPause(ChatKind::Team), almost);
    // A time so far ahead can't be right. If it were believed, the player could never ask again.
    write(Batch().update(Paths::GetLBUserData(ann.id), {{"TeamLifeTime", Date::of(2999, 1, 1).ticks}}));
    const SocialDevice phone(*this, "Ann");
    EXPECT_LE(restOfPause(ChatKind::Team), Span()) << "the clock of another device was wrong";
}

/// The next team can help at once. Whoever leaves on purpose, or has got a life, waits.
TEST_F(TeamTest, OnlyARemovalThatTakesAnOpenRequestEndsThePause) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(cy, "Bakers");
    const auto ask = [&](const std::string& team) {
        return await(playerState<ChatOutbox>().send(
            {team, false, message(bob, MessageType::RequestingHeartType, LifeRequest().text())}, {}));
    };
    bob.use();
    startSocial();
    Answer<bool> results;
    // The test keeps the answer itself, so reading the last results ends when it says so. Until
    // then the old team isn't quite left.
    state<SocialSignals>().readingLastResults.listen([&](auto& answers) { answers.push_back(results = {}); });
    // Whether the leader removes Bob, how many lives he has got by then, and whether the pause
    // goes on. It ends only if he was removed and the request was still open.
    for (const auto& [isRemoved, lives, waits] :
         {std::tuple(true, 0, false), {false, 0, true}, {true, 1, false}, {true, 5, true}}) {
        EXPECT_TRUE(join(bob, cooks) && ask(cooks));
        results.give(true);
        steps(.5);
        EXPECT_GT(restOfPause(ChatKind::Team), Span::hours(23.9));
        chatOf(ann);
        SPrefs::SetInt(DBKeys::LifeStorage, 3);
        if (lives > 0)
            EXPECT_TRUE(await(ChatAnswers::help(*state<CurrentTeam_ChatManager>().GetChatMessageData().back(), {})));
        // One life comes from Ann's help, and the others are just counted in Bob's record. With
        // five the request has been fulfilled.
        if (lives > 1) write(Batch().update(Paths::GetLBUserData(bob.id), {{"Request", increment(lives - 1)}}));
        EXPECT_TRUE(isRemoved ? await(TeamMembership::remove(bob.id)) : leave(bob));
        steps(.5);
        // He enters the next team before the results are given, so the pause has to be judged by
        // the old request although his team has already changed.
        EXPECT_TRUE(join(bob, bakers)) << "while his game still reads the last results";
        results.give(true);
        steps(.5);
        EXPECT_EQ(restOfPause(ChatKind::Team) > Span(), waits) << isRemoved << lives;
        if (!waits) EXPECT_TRUE(ask(bakers));
        for (TestDevice* device : devices) {
            // More than two days pass on each device, so no pause of this round reaches the next
            // one.
            device->use();
            gameClock().utc.ticks += Span::days(2.1).ticks;
        }
    }
    EXPECT_TRUE(join(bob, cooks));
    results.give(true);
    steps(.5);
    chatOf(ann);
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    steps(.5);
    bob.use();
    EXPECT_TRUE(CurrentTeam::isLeaving());
    // He returns to the team that he was about to leave. The results are never given this time, so
    // the leaving has to be called off and not just finished.
    EXPECT_TRUE(join(bob, cooks));
    steps(.5);
    EXPECT_FALSE(CurrentTeam::isLeaving()) << "the events go on at once";
}

/// The leader changes it with another device, while the form is open here. The last change is still on its way.
TEST_F(TeamTest, AnOpenFormChangesOnlyWhatTheLeaderHasChangedInIt) {
    const std::string cooks = found(ann, "Cooks");
    auto& panel = create("social/teams/form", world().scene().add("Form")).need<CreateTeamPanel>();
    steps(.1);
    // The player hasn't touched the description, so the open form takes over the new text.
    write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamDESC", "Written there"}}));
    steps(.5);
    EXPECT_EQ(panel.TeamDescription->text, "Written there");
    ann.connection->hasLateSnapshots = true;
    write(Batch().update(Paths::GetLBTeamData(cooks), {{"TeamType", "Private"}}));
    // The form still shows "Public", since the last change is held back. Saving it whole would
    // open the team again; just the name may be written.
    panel.TeamName->set("Chefs");
    panel.ModifyBtnClick();
    steps(3);
    EXPECT_EQ(team(cooks).TeamName, "Chefs");
    EXPECT_EQ(team(cooks).TeamType, "Private");
    EXPECT_EQ(team(cooks).TeamDESC, "Written there");

    // On a very slow line, the game saves the form without reading the team again.
    ann.use();
    // Each answer takes 11 seconds, too long to read the team first. The type must stay private
    // all the same.
    ann.connection->delay = 11;
    panel.TeamName->set("Bakers");
    panel.ModifyBtnClick();
    steps(60);
    EXPECT_EQ(team(cooks).TeamName, "Bakers");
    EXPECT_EQ(team(cooks).TeamType, "Private");
}

TEST_F(TeamTest, MembersWhoLoadLateStandInTheirPlaces) {
    const std::string cooks = found(bob, "Cooks");
    ann.connection->hasLateSnapshots = true;
    // Dee has a record and is on the list, but Ann's device hears of neither until the late
    // reports arrive.
    write(Batch()
              .set(Paths::GetLBUserData("dee"), {{"DisplayName", "Dee"}, {"TeamID", cooks}, {"ReachLevel", 99}})
              .update(Paths::GetLBTeamData(cooks), {{"TeamUserIDs", bob.id + ",dee"}, {"Member", 2}}));
    EXPECT_TRUE(join(ann, cooks));
    auto& members = create("social/teams/list", world().scene()).need<LeaderBoardScroller>();
    members.followsNewcomers = true;
    members.show(LeaderBoardType::MyTeamMembers, true);
    // Just one of the three members is known at first. The list is shown anyway and filled later.
    EXPECT_EQ(members.list->count(), 1);
    ann.connection->hasLateSnapshots = false;
    steps(1);
    ASSERT_EQ(members.list->count(), 3);
    // Dee has the highest level, 99, and belongs at the top. Newcomers are sorted in and not added
    // at the end.
    EXPECT_EQ(members.list->rowOf(0)->need<PlayerCell>().Name->text, "Dee");
}

/// The tablet has read the player's record, and asks for the team that has ended meanwhile.
TEST_F(TeamTest, ADeviceThatStartsTakesNobodyOutOfTheNextTeam) {
    found(ann, "Alone");
    const std::string bakers = found(cy, "Bakers");
    SocialDevice tablet(*this, "Ann");
    steps(.5);
    const auto joinAfterStart = [&](double seconds) {
        tablet.restart();
        tablet.connection->delay = 1;
        tablet.use();
        UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId());
        // The pause decides what the tablet knows when Ann moves. After 1.3 seconds with a delay
        // of 1 it has her record, but no answer about the old team.
        steps(seconds);
        EXPECT_TRUE(join(ann, bakers));
        steps(3);
        tablet.use();
        EXPECT_EQ(CurrentUser::User()->TeamID, bakers);
        // A new level makes the tablet write her record. If it had kept the old team or an empty
        // one, this would overwrite the team that she entered with the phone.
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) + 1);
        UserManager::UpdatedUserIfRequire();
        steps(3);
        EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["TeamID"], bakers);
    };
    joinAfterStart(1.3);

    // An earlier server has left her in a team that is gone. The tablet forgets it before she enters the next one.
    EXPECT_TRUE(leave(ann));
    write(Batch().update(Paths::GetLBUserData(ann.id), {{"TeamID", "31415"}}));
    // Eight seconds are enough for the tablet to learn that the team is gone and to clear it. Her
    // move comes after that and must not be cleared too.
    joinAfterStart(8);
}

/// The store has the request of a player whose game was offline before the answer came. Then another one signs in.
TEST_F(TeamTest, WhatWasNotSentStaysWithItsSender) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    SocialDevice tablet(*this, "Ann");
    // The same device changes its player. What is noted on it has to be kept by player and not by
    // device.
    const auto signIn = [&](const std::string& name) {
        state<SignInFlow>().signOut(SignInPlatform::Google);
        steps(.3);
        tablet.signIn(*this, name);
        EXPECT_TRUE(await(UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId())));
    };
    const auto send = [&](const MessageTypesClass& sent) {
        return playerState<ChatOutbox>().send({cooks, false, sent}, {});
    };
    const MessageTypesClass request = message(tablet, MessageType::RequestingHeartType, LifeRequest().text());
    tablet.connection->offline = true;
    const Answer<bool> asked = send(request), said = send(message(tablet, MessageType::ChatType, "hi"));
    steps(1);
    // The request is in the store, but the tablet has heard nothing about it. The greeting that
    // was sent with it never arrived.
    write(Batch().merge(Paths::GetChatUserDoc(cooks, ann.id), {{request.field(), request.storedText()}}));
    tablet.connection->offline = false;
    signIn("Bob");
    // Bob has asked for nothing. Neither the pause nor the waiting messages of Ann may hold him
    // up.
    EXPECT_LE(restOfPause(ChatKind::Team), Span());
    EXPECT_TRUE(await(send(message(tablet, MessageType::ChatType, "ho")))) << "doesn't wait for Ann's";
    EXPECT_FALSE(await(said)) << "Ann may send it again";
    steps(5);
    EXPECT_LE(restOfPause(ChatKind::Team), Span());

    signIn("Ann");
    // When she returns, her device finds the request in the store. It counts as sent, and her
    // pause goes on.
    EXPECT_TRUE(await(asked));
    EXPECT_GT(restOfPause(ChatKind::Team), Span::hours(23.9));
}

TEST_F(TeamTest, AnOldMessageThatArrivesLateIsNotTakenForAnEqualNewOne) {
    const std::string cooks = found(ann, "Cooks");
    // The same words, but an hour old. They can't be what she has just written, so both have to be
    // shown.
    const MessageTypesClass old{cooks, ann.id, "Ann", UserManager::unixNow() - 3600, MessageType::ChatType, "hi"};
    ann.connection->offline = true;
    EXPECT_FALSE(await(playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, "hi")}, {})));
    std::vector<ChatMessage> chat{std::make_shared<MessageTypesClass>(old)};
    playerState<ChatOutbox>().addTo(chat, cooks);
    EXPECT_EQ(chat.size(), 2U);
}

TEST_F(TeamTest, QuickMessagesAreStoredInTurn) {
    const std::string cooks = found(ann, "Cooks");
    const std::vector<std::string> said{"one", "two", "three"};
    steps(2);  // each second has one message of a player
    std::vector<Answer<bool>> answers;
    // The three are sent without waiting. Each has to wait for the one before it, or a quick
    // answer could put them in another order.
    for (const std::string& text : said)
        answers.push_back(
            playerState<ChatOutbox>().send({cooks, false, message(ann, MessageType::ChatType, text)}, {}));
    for (const Answer<bool>& answer : answers) EXPECT_TRUE(await(answer));
    std::vector<std::string> stored = chatOf(ann);
    stored.erase(stored.begin());  // the notice of the founding
    EXPECT_EQ(stored, said);
}

TEST_F(TeamTest, TheOpenChatChangesWithTheTeam) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(cy, "Bakers");
    join(bob, cooks);
    // In this test nothing else connects the loss of the team with the chat, so the listener is
    // added by hand. It empties the old chat.
    state<AllUsersListener>().onRemoveCurrentTeam.listen([] { state<CurrentTeam_ChatManager>().FlusOldChatPanel(); });
    Object& object = openChat();
    auto& list = object.find("List")->need<LongList>();
    steps(.3);
    EXPECT_EQ(list.count(), 2);
    ann.use();
    EXPECT_TRUE(await(TeamMembership::remove(bob.id)));
    steps(.3);
    bob.use();
    EXPECT_EQ(list.count(), 0) << "Bob may not read it any more";
    EXPECT_TRUE(object.find("Nothing")->active());
    // The same open list now has to show the other team's chat: its founding and Bob's joining.
    join(bob, bakers);
    EXPECT_EQ(list.count(), 2);
    ASSERT_TRUE(list.rowOf(0));
    EXPECT_NE(list.rowOf(0)->find("Notice/Words")->need<Text>().text.find("Cy"), std::string::npos);
    // He changes teams in one step. The open chat goes straight from one to the other, with no
    // moment in between in which he has no team.
    EXPECT_TRUE(join(bob, cooks)) << "without leaving first";
    EXPECT_EQ(list.count(), 4) << "Ann founded it; Bob joined, left and joined again";
}

/// Ann buys season passes, while requests fail and her game ends.
struct PassGiftTest : TeamTest {
    const std::string cooks = found(ann, "Cooks");

    // Bob joins so that somebody else is in the team. Ann's own notices are removed before each
    // purchase, and his remain.
    void SetUp() override { join(bob, cooks); }
    int gifts(const std::string& team) {
        int count = 0;
        const Data messages = stored(Paths::GetChatUserDoc(team, ann.id));
        if (messages.isMap())
            for (const auto& [time, text] : messages.map()) count += text == "CookPassType:Coin/250/" + ann.id;
        return count;
    }
    /// The store has no gift of Ann's yet, and counts none.
    void buy() {
        // Puts back everything that a purchase changes: the gift in the chat, the list of messages
        // that pay, and the pass itself. Each round then starts as if she had never bought one.
        write(Batch()
                  .remove(Paths::GetChatUserDoc(cooks, ann.id))
                  .remove(Paths::getPayingMessages(ann.id))
                  .update(Paths::GetLBUserData(ann.id), {{"IsPurchasedCookPass", false}}));
        ann.use();
        ChatHandler::SendCookPassMessage(RewardType::Coin, 250);
    }
    void restart() {
        ann.restart();
        // The waiting gift is sent when the game starts, and a second time right after it. The
        // second call must find nothing to do.
        for (int i = 0; i < 2; i++) {
            ChatHandler::sendWaitingGifts();
            steps(.5);
        }
    }
};

TEST_F(PassGiftTest, TheTeamGetsItOnceWhicheverRequestFails) {
    bool broke = true;
    // Each round lets one more request succeed before one fails. The loop ends with the first
    // purchase that needs no more requests than were allowed, which shows as an unused failure.
    for (int request = 0; broke; request++) {
        ann.connection->successes = request;
        ann.connection->failures = 1;
        buy();
        steps(.5);
        broke = ann.connection->failures == 0;
        // A broken purchase leaves no gift until the game starts again, and an unbroken one leaves
        // exactly one at once.
        EXPECT_EQ(gifts(cooks), int(!broke)) << "request " << request;
        ann.connection->successes = ann.connection->failures = 0;
        restart();
        EXPECT_EQ(gifts(cooks), 1) << "request " << request;
        EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["IsPurchasedCookPass"], true);
    }
}

TEST_F(PassGiftTest, TheTeamGetsItOnceWheneverTheGameIsKilled) {
    // From a kill before the first frame to one after the purchase is surely done. Whatever had
    // been stored by then, there is one gift after the restart.
    for (int frames = 0; frames < 20; frames++) {
        buy();
        for (int i = 0; i < frames; i++) ann.step();
        restart();
        EXPECT_EQ(gifts(cooks), 1) << frames << " frames";
    }
}

TEST_F(PassGiftTest, TheTeamGetsOneForEachPassThatSheBuysOnTwoDevices) {
    SocialDevice tablet(*this, "Ann");
    for (int frames = 0; frames < 20; frames++) {
        buy();
        for (int i = 0; i < frames; i++) ann.step();
        ann.restart();
        tablet.use();
        // The tablet buys a pass of its own while the phone's gift is still waiting. The two have
        // the same text, and neither may be taken for the other.
        EXPECT_TRUE(await(ChatHandler::SendCookPassMessage(RewardType::Coin, 250)));
        restart();
        EXPECT_EQ(gifts(cooks), 2) << frames << " frames";
    }
}

TEST_F(PassGiftTest, ItWaitsForHerReturnWhenTheLeaderRemovesHer) {
    leave(ann);  // Bob leads now
    join(ann, cooks);
    SocialDevice phone(*this, "Ann");
    for (const int answers : {0, 3}) {  // before the connection breaks; after three, the gift is on its way
        SCOPED_TRACE(answers);
        ann.connection->successes = answers;
        ann.connection->failures = 1;
        buy();
        steps(.5);
        bob.use();
        EXPECT_TRUE(await(TeamMembership::remove(ann.id)));
        restart();
        // Ann is in no team after the removal, so the gift can't be posted. It has to stay noted
        // without being lost or sent to a chat that she may not use.
        EXPECT_EQ(gifts(cooks), 0);
        EXPECT_EQ(stored(Paths::GetLBUserData(ann.id))["IsPurchasedCookPass"], true) << "others see a golden name";
        // Her return makes up for the removal, and the gift from before it is posted once.
        join(phone, cooks);
        restart();
        EXPECT_EQ(gifts(cooks), 1);
    }
}

TEST_F(PassGiftTest, NobodyGetsItWhomSheHasLeft) {
    const std::string bakers = found(cy, "Bakers");
    SocialDevice phone(*this, "Ann");
    ann.connection->successes = 3;  // the gift is on its way to the Cooks
    ann.connection->failures = 1;
    buy();
    steps(.5);
    // She has left on her own with her other device. The gift was for the Cooks, so neither they
    // nor the Bakers get it, and returning later doesn't bring it back.
    join(phone, bakers);
    restart();
    EXPECT_EQ(gifts(cooks) + gifts(bakers), 0);
    join(phone, cooks);
    restart();
    EXPECT_EQ(gifts(cooks), 0) << "it doesn't wait for her return";

    EXPECT_TRUE(await(state<APIHandler>().load()));
    // The same again, but this time nothing at all has reached the store before she changes teams.
    // The device has to notice the move by itself.
    ann.connection->offline = true;
    buy();
    steps(.5);
    ann.connection->offline = false;
    join(phone, bakers);
    restart();
    join(phone, cooks);
    restart();
    EXPECT_EQ(gifts(cooks) + gifts(bakers), 0);
}

TEST_F(PassGiftTest, ItWaitsWhileAnotherPlayerUsesTheDevice) {
    ann.connection->offline = true;
    buy();
    steps(.5);
    ann.connection->offline = false;
    // Bob signs in on Ann's phone. Her gift may not be posted in his name, although both are in
    // the same team.
    ann.signIn(*this, "Bob");
    restart();
    EXPECT_EQ(gifts(cooks), 0);
    EXPECT_EQ(stored(Paths::GetChatUserDoc(cooks, bob.id)).map().size(), 1U) << "his notice of joining";
    ann.signIn(*this, "Ann");
    restart();
    EXPECT_EQ(gifts(cooks), 1);
}

TEST_F(TeamTest, ClearingTheChatKeepsRequestsAndGifts) {
    join(bob, found(ann, "Cooks"));
    // Talk and a sticker are to go, while the request for lives stays. The same text serves for
    // each, and it is the type that decides.
    for (const MessageType type : {MessageType::ChatType, MessageType::EmojiType, MessageType::RequestingHeartType})
        EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(bob, type, "0/5/"))));
    EXPECT_TRUE(await(ChatHandler::SendCookPassMessage(RewardType::Coin, 250)));
    // An empty message is refused, so it can't show up in the lists below.
    EXPECT_FALSE(await(Team_Chat_Operations::PostMessage(message(bob, MessageType::ChatType, ""))));
    ann.use();
    EXPECT_TRUE(await(Team_Chat_Operations::DeleteAllChatTypeMessages(CurrentUser::User()->TeamID)));
    EXPECT_EQ(chatOf(bob), (std::vector<std::string>{"Ann has started a new Team", "0/5/", "Coin/250/" + bob.id}));

    ann.use();
    EXPECT_TRUE(await(ChatHandler::SendCookPassMessage(RewardType::Coin, 250)));
    // After Ann has left, her notice and her gift count as leftovers of a former member and go
    // too. Bob's request and gift stay.
    EXPECT_TRUE(leave(ann));
    bob.use();
    EXPECT_TRUE(await(Team_Chat_Operations::DeleteAllChatTypeMessages(CurrentUser::User()->TeamID)));
    EXPECT_EQ(chatOf(bob), (std::vector<std::string>{"0/5/", "Coin/250/" + bob.id})) << "Ann isn't in the team";
}

TEST_F(TeamTest, AFormerMemberWhoReturnsKeepsNoTalkFromBeingCleared) {
    const std::string cooks = found(ann, "Cooks");
    for (SocialDevice* former : {&bob, &cy}) {
        // Each of them leaves a gift and some talk behind. Bob will return while the chat is being
        // cleared, and Cy won't.
        join(*former, cooks);
        EXPECT_TRUE(await(ChatHandler::SendCookPassMessage(RewardType::Coin, 250)));
        EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(*former, MessageType::ChatType, "hi"))));
        EXPECT_TRUE(leave(*former));
    }
    ann.use();
    ann.connection->delay = .5;
    const Answer<bool> cleared = Team_Chat_Operations::DeleteAllChatTypeMessages(cooks);
    steps(.8);  // the chat is read
    // When the chat was read, Bob was a former member whose whole document could go. Now he is in
    // the team again, so his gift has to stay and just his talk may go.
    EXPECT_TRUE(join(bob, cooks));
    EXPECT_TRUE(await(cleared));
    EXPECT_EQ(chatOf(bob),
              (std::vector<std::string>{"Ann has started a new Team", "Coin/250/" + bob.id, "Bob joined the Team"}));
}

/// A server shows only a part of what hundreds have left behind.
TEST_F(TeamTest, ClearingTheChatGoesOnWhileFormerMembersHaveMore) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    const auto shows = [&](const std::string& sender) {
        write(Batch().merge(Paths::GetChatUserDoc(cooks, sender), {{"5", "ChatType:hi"}}));
    };
    shows("cy");
    ann.use();
    ann.connection->delay = .2;
    const Answer<bool> cleared = Team_Chat_Operations::DeleteAllChatTypeMessages(cooks);
    // What follows wasn't in the part that has been read. The clearing has to look again until no
    // former member has anything left.
    steps(.3);  // the first part is read
    shows("dee");
    shows(bob.id);
    EXPECT_TRUE(await(cleared));
    for (const char* former : {"cy", "dee"})
        EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, former)).map().empty()) << former;
    // Bob is a member, and his message came after the clearing had begun. It isn't part of what
    // the leader wanted to remove.
    EXPECT_EQ(stored(Paths::GetChatUserDoc(cooks, bob.id)).map().size(), 1U) << "a member has sent it meanwhile";
}

/// Likewise with hundreds who ask to join.
TEST_F(TeamTest, APublicTeamKeepsNoRequestThatShowsLater) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    const auto ask = [&](int first, int last) {
        Batch requests;
        for (int i = first; i <= last; i++)
            requests.merge(Paths::GetChatUserDoc(cooks, "x" + std::to_string(i)),
                           {{"5", "RequestToJoinTeamType: wants to join the Team"}});
        write(requests);
    };
    // A hundred requests are there when the team opens. A public team has no use for them, and
    // nobody would answer them.
    ask(1, 100);
    chatOf(ann);
    ann.connection->delay = .2;
    EXPECT_TRUE(await(TeamMembership::edit(teamForm("Cooks"))));
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, "x1")).map().empty());
    // These turn up after the edit has succeeded, as when the server hadn't shown them before. The
    // leader's game has to go on removing them.
    ask(101, 200);
    steps(3);
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, "x101")).map().empty());
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, "x200")).map().empty());
}

/// The first part of the chat comes before the answer to the change.
TEST_F(TeamTest, APublicTeamKeepsNoRequestThatArrivesWhileItOpens) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    const DocumentPath messages = Paths::GetChatUserDoc(cooks, "x1");
    write(Batch().merge(messages, {{"5", "RequestToJoinTeamType: wants to join the Team"}}));
    ann.use();
    // The chat is forgotten, so the edit has to read it from the start and can't use what was
    // already shown.
    state<CurrentTeam_ChatManager>().FlusOldChatPanel();
    ann.connection->delay = 1;
    // The snapshots are held back and the edit can't finish. After 5.5 seconds it is still waiting
    // for them and hasn't given up.
    ann.connection->hasLateSnapshots = true;
    const Answer<bool> edited = TeamMembership::edit(teamForm("Cooks"));
    steps(5.5);
    EXPECT_FALSE(edited.given());
    ann.connection->hasLateSnapshots = false;
    EXPECT_TRUE(await(edited));
    // The request arrived before the team was public. It is removed afterwards, though nothing new
    // has happened in the chat.
    steps(30);
    EXPECT_TRUE(stored(messages).map().empty());
}

/// On a slow line, reading what those who ask have written there takes longer than a change may take.
TEST_F(TeamTest, APrivateTeamOpensOnASlowLine) {
    const std::string cooks = found(ann, "Cooks", SelectTeamType::Private);
    ann.use();
    // With 11 seconds for each answer, the requests to join can't be read in time. The team must
    // open without them, because the leader would otherwise never get it changed.
    ann.connection->delay = 11;
    const Answer<bool> edited = TeamMembership::edit(teamForm("Cooks"));
    steps(60);
    EXPECT_TRUE(await(edited));
    EXPECT_EQ(team(cooks).TeamType, "Public");
}

TEST_F(TeamTest, WhoeverChangesTheTeamOrTheOwnRecordAllTheTimeHoldsUpNoHelp) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    const MessageTypesClass request = post(bob, MessageType::RequestingHeartType, LifeRequest().text());
    const auto isHelped = [&](SocialDevice& helper, const DocumentPath& changed) {
        helper.use();
        SPrefs::SetInt(DBKeys::LifeStorage, 3);
        return succeedsWhileOthersWrite(helper, changed, [&] { return ChatAnswers::help(request, {}); });
    };
    // A help is counted in the team's document, which is written all the time here. In the next
    // line the same happens to the record of the player who gets the life.
    EXPECT_TRUE(isHelped(cy, Paths::GetLBTeamData(cooks)));
    EXPECT_TRUE(isHelped(ann, Paths::GetLBUserData(bob.id)));
}

TEST_F(TeamTest, ALeaderWhoEditsTheTeamAllTheTimeHoldsUpNobodyWhoLeaves) {
    const std::string cooks = found(bob, "Cooks"), bakers = found(cy, "Bakers");
    join(ann, cooks);
    ann.connection->delay = .3;
    // Both teams get a new name each .1 seconds, and the one that is left also a new level. The
    // move has 40 rounds, which is 4 seconds, to get through between them.
    const auto isQuick = [&](const std::string& left, const Answer<bool>& moved) {
        for (int i = 0; i < 40 && !moved.given(); i++) {
            for (const std::string& id : {cooks, bakers})
                write(Batch().update(Paths::GetLBTeamData(id), {{"TeamName", std::to_string(i)}}));
            write(Batch().update(Paths::GetLBTeamData(left), {{"RequiredLevel", 100 + i}}));
            steps(.1);
        }
        return moved.given() && await(moved);
    };
    EXPECT_TRUE(isQuick(cooks, TeamMembership::join(AllTeams::Teams().find(bakers))));
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id);
    EXPECT_TRUE(isQuick(bakers, TeamMembership::leave()));
    EXPECT_EQ(team(bakers).TeamUserIDs, cy.id);
}

/// A full document loses its oldest message with each new one.
TEST_F(TeamTest, WhoeverWritesAllTheTimeKeepsNobodyFromClearingTheChat) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    const DocumentPath bobs = Paths::GetChatUserDoc(cooks, bob.id);
    FieldValues messages;
    // The messages have the times 100 to 299. One of them disappears each .1 seconds, which is
    // quicker than an answer at .3 seconds.
    for (int i = 100; i < 300; i++) messages.insert({std::to_string(i), "ChatType:advert"});
    write(Batch().set(bobs, messages));
    ann.use();
    ann.connection->delay = .3;
    const Answer<bool> cleared = Team_Chat_Operations::DeleteAllChatTypeMessages(cooks);
    for (int i = 100; i < 250 && !cleared.given(); i++) {
        write(Batch().update(bobs, {{std::to_string(i), removed()}}));
        steps(.1);
    }
    // The clearing names messages that may be gone by the time it is stored. That must neither
    // make it fail nor bring them back.
    EXPECT_TRUE(cleared.given() && await(cleared));
    EXPECT_TRUE(stored(bobs).map().empty());
}

TEST_F(TeamTest, ClearingTheChatSucceedsIfSomebodyElseHasJustDeletedTheMessages) {
    const std::string cooks = found(ann, "Cooks");
    // A member's document is cleared message by message, but that of a former member goes as a
    // whole. Both have to cope with a document that no longer exists.
    for (const bool isMember : {true, false}) {
        join(bob, cooks);
        if (!isMember) EXPECT_TRUE(leave(bob));
        ann.use();
        ann.connection->delay = .2;
        const Answer<bool> cleared = Team_Chat_Operations::DeleteAllChatTypeMessages(cooks);
        // By now the chat has been read and the removal is about to be sent. The document
        // disappears just before that.
        steps(.45);  // the chat is read
        write(Batch().remove(Paths::GetChatUserDoc(cooks, bob.id)));
        EXPECT_TRUE(await(cleared)) << isMember;
        ann.connection->delay = 0;
    }
}

TEST_F(TeamTest, AMessageThatBecomesAGiftDoesNotKeepOthersFromBeingCleared) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    const auto bobWrites = [&](const char* text) {
        // The same field gets a new text. To the clearing it is the message that it has read, but
        // its type has changed.
        write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id), {{"5", text}}));
    };
    bobWrites("ChatType:hi");
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(cy, MessageType::ChatType, "hello"))));
    ann.use();
    ann.connection->delay = .2;
    const Answer<bool> cleared = Team_Chat_Operations::DeleteAllChatTypeMessages(cooks);
    steps(.3);  // the chat is read
    bobWrites("CookPassType:Coin/250/");
    // The result isn't checked, since it may be either. What counts is that Cy's talk is gone and
    // that the gift is still there.
    await(cleared);
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, cy.id)).map().empty());
    EXPECT_TRUE(stored(Paths::GetChatUserDoc(cooks, bob.id)).has("5"));
}

}  // namespace

/// The answer takes longer than the spinner, so the player looks at another team.
TEST_F(TeamTest, JoinOnAVerySlowLineEntersOnlyTheTappedTeam) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(cy, "Bakers");
    bob.use();
    auto& popup = create("social/teams/detail", world().scene()).need<AboutJoinTeamPopup>();
    popup.open(AllTeams::Teams().find(cooks));
    steps(1);
    // The answer comes after 23 seconds. By then the popup has been closed and opened for another
    // team, which happens at about 21.
    bob.connection->delay = 23;
    popup.AboutJoinClick();
    steps(20.5);
    bob.connection->delay = 0;
    popup.ClosePanel();
    steps(.5);
    popup.open(AllTeams::Teams().find(bakers));
    // This goes past the moment at which the late answer arrives. It belongs to the team that was
    // tapped, and must not be used for the one that the popup shows now.
    steps(6);
    EXPECT_FALSE(team(bakers).lists(bob.id));
}
