#include "social/data/all_teams.h"
#include "social/data/current_team.h"
#include "social/data/document_paths.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/teams/chat_payloads.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/team_chat_operations.h"
#include "social/teams/team_membership.h"
#include "support/social_test.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

struct TeamTest : SocialTest {
    SocialDevice ann{*this, "Ann", 12}, bob{*this, "Bob", 30}, cy{*this, "Cy", 20};

    TeamTest() {
        for (SocialDevice* device : {&ann, &bob, &cy}) {
            device->use();
            EXPECT_TRUE(await(state<APIHandler>().load()));
        }
    }
    std::string found(SocialDevice& founder, const std::string& name) {
        founder.use();
        TeamDetail team;
        team.TeamName = name;
        EXPECT_TRUE(await(TeamMembership::found(team)));
        steps(.3);
        return CurrentUser::User()->TeamID;
    }
    bool join(SocialDevice& player, const std::string& team) {
        player.use();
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
        MessageTypesClass result = MessageSendHalper::notice(type, *CurrentUser::User(), CurrentUser::User()->TeamID);
        result.Message = text;
        return result;
    }
};

TEST_F(TeamTest, MembersJoinAndLeaveAndTheLeadIsPassedOn) {
    const std::string cooks = found(ann, "Cooks");
    EXPECT_TRUE(CurrentTeam::I_Am_TeamLeader());
    EXPECT_TRUE(join(bob, cooks));
    EXPECT_TRUE(join(cy, cooks));
    EXPECT_FALSE(join(cy, cooks));
    EXPECT_EQ(team(cooks).Member, 3);
    EXPECT_EQ(team(cooks).TeamScore, 12 + 30 + 20);

    EXPECT_TRUE(leave(ann));
    EXPECT_EQ(team(cooks).Leader, bob.id) << "the highest level";
    EXPECT_EQ(team(cooks).TeamUserIDs, bob.id + "," + cy.id);
    EXPECT_TRUE(CurrentTeam::Team()->TeamID.empty());
    EXPECT_EQ(chatOf(bob), (std::vector<std::string>{"Ann has started a new Team", "Bob joined the Team",
                                                     "Cy joined the Team", "Ann has left the Team"}));
    EXPECT_TRUE(leave(bob));
    EXPECT_TRUE(leave(cy));
    EXPECT_TRUE(stored(Paths::GetLBTeamData(cooks)).isNull());
}

TEST_F(TeamTest, ALeaderWhoDeletesTheAccountKeepsNobodyInTheTeam) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    write(Batch().remove(Paths::GetLBUserData(ann.id)));
    EXPECT_TRUE(leave(bob));
    EXPECT_EQ(team(cooks).Leader, cy.id);
    EXPECT_EQ(team(cooks).TeamUserIDs, cy.id);
    join(bob, cooks);
    write(Batch().remove(Paths::GetLBUserData(cy.id)));
    EXPECT_TRUE(leave(bob));
    EXPECT_TRUE(stored(Paths::GetLBTeamData(cooks)).isNull());
}

TEST_F(TeamTest, ASwitchChangesBothTeamsOrNone) {
    const std::string cooks = found(ann, "Cooks"), bakers = found(bob, "Bakers");
    join(cy, cooks);
    cy.use();
    const auto joined = TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), bakers));
    cy.connection->failures = 1;
    EXPECT_FALSE(await(joined));
    EXPECT_EQ(team(cooks).Member, 2);
    EXPECT_TRUE(join(cy, bakers));
    EXPECT_EQ(team(cooks).TeamUserIDs, ann.id);
    EXPECT_EQ(team(bakers).TeamUserIDs, bob.id + "," + cy.id);
}

TEST_F(TeamTest, TwoWhoLeaveAtOnceLoseNobody) {
    const std::string cooks = found(ann, "Cooks");
    join(bob, cooks);
    join(cy, cooks);
    bob.use();
    const auto bobLeaves = TeamMembership::leave();
    cy.use();
    const auto cyLeaves = TeamMembership::leave();
    EXPECT_TRUE(await(bobLeaves));
    EXPECT_TRUE(await(cyLeaves));
    EXPECT_EQ(team(cooks).TeamUserIDs, ann.id);
    EXPECT_EQ(team(cooks).Member, 1);
}

TEST_F(TeamTest, MembersWhoAnswerAtOnceAreAllCounted) {
    join(bob, found(ann, "Cooks"));
    join(cy, CurrentUser::User()->TeamID);
    const auto request = message(ann, MessageType::RequestingHeartType, LifeRequest().text());
    EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(request)));
    const auto help = [&](SocialDevice& helper) {
        helper.use();
        return Team_Chat_Operations::ModifiedMessage(request.TeamID, request, [&](const std::string& text) {
            LifeRequest lives = LifeRequest::read(text);
            lives.addHelp(helper.id, 5);
            return std::optional(lives.text());
        });
    };
    const auto bobs = help(bob), cys = help(cy);
    EXPECT_TRUE(await(bobs));
    EXPECT_TRUE(await(cys));
    EXPECT_EQ(LifeRequest::read(chatOf(ann).back()).count(), 2);
}

TEST_F(TeamTest, ClearingTheChatKeepsRequestsAndGifts) {
    join(bob, found(ann, "Cooks"));
    for (const MessageType type : {MessageType::ChatType, MessageType::EmojiType, MessageType::RequestingHeartType})
        EXPECT_TRUE(await(Team_Chat_Operations::PostMessage(message(bob, type, "0/5/"))));
    EXPECT_TRUE(await(ChatHandler::SendCookPassMessage(RewardType::Coin, 250)));
    EXPECT_FALSE(await(Team_Chat_Operations::PostMessage(message(bob, MessageType::ChatType, ""))));
    ann.use();
    EXPECT_TRUE(await(Team_Chat_Operations::DeleteAllChatTypeMessages(CurrentUser::User()->TeamID)));
    EXPECT_EQ(chatOf(bob), (std::vector<std::string>{"Ann has started a new Team", "0/5/", "Coin/250/" + bob.id}));
}

}  // namespace
