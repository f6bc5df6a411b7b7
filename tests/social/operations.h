// A community of players, and each operation that they can start there. Add new operations to the table. Some tests run
// all of them.
#pragma once
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/friends/friend_search_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/profile_popup.h"
#include "social/teams/chat/chat_answers.h"
#include "social/teams/lives_mail.h"
#include "social/teams/loader_controller.h"
#include "social/teams/team_chat_operations.h"
#include "social/teams/team_membership.h"
#include "support/social_test.h"

namespace operations_test {

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

inline constexpr const char* Stranger = "424242";  // isn't loaded, because the document has no scores
inline constexpr const char* Broken = "777";       // the id of a player and of a team

/// Ann, who starts the operations, and the leaders of two teams.
struct Community : SocialTest {
    // Ann's 12 counts as her level: CountScore expects a team score of 12 + 40, and
    // PublishProgress raises the level to 13, so it must start lower.
    SocialDevice ann{*this, "Ann", 12}, bob{*this, "Bob", 30}, cy{*this, "Cy", 20};
    std::unique_ptr<SocialDevice> newcomer;
    std::string cooks, bakers, annsTeam;
    const int64_t asked = engine::game().clock.utc.unixSeconds();  // when Dee asks to join Ann's team
    Ref<NewAboutProfilePopup> card;                                // of Ann's device
    Ref<FriendsRequestPopupController> search;

    // The order of the steps matters. Dee's document and the malformed ones are written before any
    // device loads. The teams come next, and Bob's can be spoilt only after that, because its id
    // doesn't exist before it is founded. Ann loads last, so she starts with all of this, and her
    // device is the current one when the constructor ends.
    explicit Community(bool withMalformed) {
        write(Batch().set(Paths::GetLBUserData(Stranger), {{"DisplayName", "Dee"}}));
        if (withMalformed) addMalformed();
        cooks = found(bob, "Cooks");
        bakers = found(cy, "Bakers");
        // Bob's team now lists him twice, with an empty id, an unreadable player and an id with a
        // slash in it. The chat document has a key that isn't a time, a message without a type and
        // one that isn't text.
        if (withMalformed)
            write(Batch()
                      .update(Paths::GetLBTeamData(cooks),
                              {{"TeamUserIDs", bob.id + ",," + bob.id + "," + Broken + ",a/b"}})
                      .set(Paths::GetChatUserDoc(cooks, Broken), {{"x", 3}, {"5", "no type"}, {"6", Data::List()}}));
        load(ann);
    }
    // Google Test leaves TestBody pure virtual. With this empty one, a test can create a Community
    // itself and choose whether it has malformed documents.
    void TestBody() override {}

    // Starts the social part of the game on a device and leaves that device current. The load is
    // awaited before the friends and the mail are set up, and the last steps let their first
    // answers arrive.
    void load(SocialDevice& device) {
        device.use();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        state<GameFriendsManager>().InitializeGameFriendsManagerData();
        state<LifeDocListener>().ListenLivesMails();
        steps(.3);
    }
    // The founder's device stays current afterwards. The steps before the return let the new
    // TeamID reach its own user, from which the id is read.
    std::string found(SocialDevice& founder, const std::string& name) {
        load(founder);
        EXPECT_TRUE(await(TeamMembership::create(teamForm(name))));
        steps(.3);
        return CurrentUser::User()->TeamID;
    }
    /// Documents whose fields all have the wrong type, and friends whose documents can't be read.
    void addMalformed() {
        // Gives each field a wrong type: a text becomes the list [7], and a number or another
        // value becomes the text "?".
        const auto spoilt = [](Data::Map fields) {
            for (auto& [field, value] : fields) value = value.isText() ? Data(Data::List{7}) : Data("?");
            return fields;
        };
        UserGameFriendsData friends;
        friends.gameFriends = {{Broken, "a/b"}, {"", ""}, {"a/b", Broken}};
        // The entries fail in different ways. Ann's mail has a key that isn't a time, a life
        // without a giver and one that isn't text. One friend document is JSON that breaks off,
        // and the other is whole but a list. Ann's own document can be read and names ids that
        // lead nowhere.
        write(Batch()
                  .set(Paths::GetLBUserData(Broken), spoilt(LBUserDetail().ToDictionary()))
                  .set(Paths::GetLBTeamData(Broken), spoilt(TeamDetail().ToDictionary()))
                  .set(Paths::GetLBLifeUserData(ann.id), {{"x", "1:Ann"}, {"7", "no giver"}, {"8", 8}})
                  .set(FriendDocuments::UserGameFriendDataBase() / Broken, {{"UserGameFriendsData", "{"}})
                  .set(FriendDocuments::UserGameFriendshipDataBase() / Broken, {{"UserGameFriendShipData", "[1]"}})
                  .set(FriendDocuments::UserGameFriendDataBase() / ann.id, FriendDocuments::fields(friends)));
    }

    // Makes the device current as well, and that outlasts the call. Whatever uses chat() therefore
    // ends on Ann's device.
    GameFriendsManager& friendsOf(SocialDevice& device) {
        device.use();
        return state<GameFriendsManager>();
    }
    void ask(SocialDevice& from, SocialDevice& to) {
        EXPECT_TRUE(await(friendsOf(from).SendFriendRequest(to.id)));
        steps(.3);
    }
    void befriend() {
        ask(bob, ann);
        EXPECT_TRUE(await(friendsOf(ann).AcceptGameFriendRequest(bob.id)));
        steps(.3);
    }
    // The id is taken from Ann's loaded friends without a check for null, so befriend() has to
    // come first.
    std::string chat() { return friendsOf(ann).GetGameFriendshipDataWithUser(bob.id)->friendshipUniqueID; }
    void joinCooks() {
        ann.use();
        EXPECT_TRUE(await(TeamMembership::join(AllTeams::Teams().find(cooks))));
        steps(.3);
    }
    /// Makes Ann the leader of a private team that Dee wants to join.
    void leadPrivateTeam() {
        ann.use();
        EXPECT_TRUE(await(TeamMembership::create(teamForm("Chefs", SelectTeamType::Private))));
        steps(.3);
        // The id is known only now. request(), hasDeesRequest() and teamOfAnn() use it, so this
        // method has to run before them.
        annsTeam = CurrentUser::User()->TeamID;
        write(Batch().set(Paths::GetChatUserDoc(annsTeam, Stranger),
                          {{std::to_string(asked), "RequestToJoinTeamType:Dee"}}));
    }
    // Has to match the entry that leadPrivateTeam() writes: the same chat, player and time.
    MessageTypesClass request() const {
        return {annsTeam, Stranger, "Dee", asked, MessageType::RequestToJoinTeamType, ""};
    }
    bool hasDeesRequest() { return stored(Paths::GetChatUserDoc(annsTeam, Stranger)).has(std::to_string(asked)); }
    void letDeeIn() {
        leadPrivateTeam();
        EXPECT_TRUE(await(TeamMembership::accept(request())));
        steps(.3);
    }
    /// Another team's leader has removed Ann, and her game hasn't given up her stars yet.
    void removeAnn() {
        // The score of 16 is the mark that hasStarsOfLastTeam() looks for. AskToJoin and
        // ForgetRemoval expect it to go exactly when they succeed.
        write(Batch().update(Paths::GetLBUserData(ann.id),
                             {{"IsUserRemovedBytheLeader", "7:Chefs"}, {"TeamTrmScore", 16}}));
        steps(.3);
    }
    bool hasStarsOfLastTeam() { return stored(Paths::GetLBUserData(ann.id))["TeamTrmScore"] == 16; }
    /// Ann is in Bob's team, and his message asks for her answer.
    void letBobAskAnn(const std::string& time, const std::string& message) {
        joinCooks();
        // The merge adds one message and keeps what the document already holds. A plain set would
        // replace the document.
        write(Batch().merge(Paths::GetChatUserDoc(cooks, bob.id), {{time, message}}));
        ann.use();
        // The rows count from these coins: help brings the 500 to 600, and a gift of 250 brings
        // them to 750.
        SPrefs::SetInt("LifeStorage", 3);
        SPrefs::SetInt(DBKeys::GameTotalCoins, 500);
    }
    /// Dee becomes a member of a team, which may be Ann's or Bob's.
    void addDee(const std::string& team) {
        // Takes the list from the store and counts it again, so that Member fits it: if Ann is
        // alone in the team, her id and Dee's give 2.
        const std::string ids = stored(Paths::GetLBTeamData(team))["TeamUserIDs"].text() + "," + Stranger;
        write(Batch()
                  .update(Paths::GetLBTeamData(team), {{"TeamUserIDs", ids}, {"Member", int(splitIds(ids).size())}})
                  .update(Paths::GetLBUserData(Stranger), {{"TeamID", team}, {"ReachLevel", 7}}));
        steps(.3);
    }
    Data cooksField(const char* field) { return stored(Paths::GetLBTeamData(cooks))[field]; }
    TeamDetail teamOfAnn() { return {stored(Paths::GetLBTeamData(annsTeam)), annsTeam}; }
    void post(SocialDevice& sender, MessageType type, const std::string& text) {
        // The id is read first because chat() switches to Ann's device. Read within the call
        // below, it could leave Ann current while the sender's manager posts.
        const std::string id = chat();
        EXPECT_TRUE(await(friendsOf(sender).SendChatToGameFriend(id, type, text)));
        steps(.3);
    }

    // ---- what is stored

    std::vector<Document> all() {
        const auto reader = operatorOf(store);
        std::vector<Document> documents;
        // Only these collections are compared and marked, so an operation that writes elsewhere
        // needs its collection here. The id 1 serves only to get from a document's path to its
        // collection.
        for (const CollectionPath& collection :
             {Paths::GetLBDataPath(), Paths::GetLBTeamPath(), Paths::GetLBTeamChatHistory(cooks),
              Paths::GetLBTeamChatHistory(bakers), Paths::GetLBLifeUserData("1").collection(),
              FriendDocuments::UserGameFriendDataBase(), FriendDocuments::UserGameFriendshipDataBase()})
            for (const Document& document : await(reader->find(Query(collection))).value) documents.push_back(document);
        return documents;
    }
    /// The documents without the times of their updates, and the player's lives and diamonds.
    std::map<std::string, std::string> contents() {
        std::map<std::string, std::string> texts;
        for (Document& document : all()) {
            // This time can differ between two runs with the same outcome. Without it, two of
            // these maps can be compared as a whole, whatever order the documents were read in.
            document.fields.map().erase("LastUpdateTime");
            texts[document.path.text()] = document.fields.toJson();
        }
        ann.use();
        texts["lives"] = std::to_string(SPrefs::GetInt("LifeStorage"));
        texts["diamonds"] = std::to_string(SPrefs::GetInt(DBKeys::GameTotalDiamonds));
        return texts;
    }
    /// Adds a field to each document, as a later version of the game might. Those of teams have a fixed form.
    void markAll() {
        Batch batch;
        for (const Document& document : all())
            if (document.path.collection() != Paths::GetLBTeamPath()) batch.update(document.path, {{"Later", 1}});
        write(batch);
        steps(.3);
    }
    // Reads the store and not what a device has loaded. value() is called without a check, so the
    // document must be readable.
    UserGameFriendsData friendsIn(const std::string& player) {
        const DocumentPath path = FriendDocuments::UserGameFriendDataBase() / player;
        return FriendDocuments::friends({path, stored(path)}).value();
    }
    // Only the newest message counts. If the chat is empty or ends with a message of another type,
    // the result is empty.
    std::string lastMessage(MessageType type) {
        const DocumentPath path = FriendDocuments::UserGameFriendshipDataBase() / chat();
        const auto messages = FriendDocuments::friendship({path, stored(path)}).value().gameFriendChatDatas;
        return messages.empty() || messages.back().type() != type ? "" : messages.back().chatMessage;
    }
    // Membership is stored twice, in the team's list and in the player's document. Both must
    // agree, so a half-finished change doesn't count as being in the team.
    bool isIn(const std::string& team) {
        return TeamDetail(stored(Paths::GetLBTeamData(team)), team).lists(ann.id) &&
               stored(Paths::GetLBUserData(ann.id))["TeamID"] == team;
    }
};

// The functions belong in this order: prepare, start, hasHappened. Ann's device must be current at
// the start, but some preparations end on another one, as AcceptRequest's does on Bob's.
// hasHappened can also be asked after a failure: where it has expectations of its own, they
// compare the side effects with the outcome. They hold for a complete success and for no change,
// and fail for half of one.
struct SocialOperation {
    const char* name;
    std::function<void(Community&)> prepare;
    std::function<std::optional<Answer<bool>>(Community&)> start;  // by Ann; a screen gives no answer
    std::function<bool(Community&)> hasHappened;
};

// Google Test finds this through the namespace of the argument and shows the operation's name in
// its messages instead of its bytes.
inline void PrintTo(const SocialOperation& operation, std::ostream* out) { *out << operation.name; }

// A check has to be false after its preparation, or it shows nothing. For RejectRequest, the list
// in Bob's document is empty at first, holds his request after ask(), and is empty again once Ann
// has refused.
inline const SocialOperation operations[] = {
    {"SendRequest", [](Community&) {},
     [](Community& c) { return state<GameFriendsManager>().SendFriendRequest(c.bob.id); },
     [](Community& c) { return c.friendsIn(c.bob.id).hasRequest({c.ann.id, c.bob.id}); }},
    {"AcceptRequest", [](Community& c) { c.ask(c.bob, c.ann); },
     [](Community& c) { return state<GameFriendsManager>().AcceptGameFriendRequest(c.bob.id); },
     [](Community& c) { return c.friendsIn(c.bob.id).friendOf(c.ann.id) && c.friendsIn(c.ann.id).friendOf(c.bob.id); }},
    {"RejectRequest", [](Community& c) { c.ask(c.bob, c.ann); },
     [](Community& c) { return state<GameFriendsManager>().DeleteGameFriendRequest(c.bob.id); },
     [](Community& c) { return c.friendsIn(c.bob.id).gameFriendRequests.empty(); }},
    {"WithdrawRequest", [](Community& c) { c.ask(c.ann, c.bob); },
     [](Community& c) { return state<GameFriendsManager>().DeleteGameFriendRequest(c.bob.id); },
     [](Community& c) { return c.friendsIn(c.bob.id).gameFriendRequests.empty(); }},
    {"RemoveFriend", [](Community& c) { c.befriend(); },
     [](Community& c) { return state<GameFriendsManager>().RemoveFriend(c.bob.id); },
     [](Community& c) { return !c.friendsIn(c.bob.id).friendOf(c.ann.id); }},
    {"PostMessage",
     [](Community& c) {
         c.befriend();
         c.post(c.bob, MessageType::ChatType, "Hello!");
         c.post(c.bob, MessageType::ChatType, "How are you?");
     },
     [](Community& c) {
         return state<GameFriendsManager>().SendChatToGameFriend(c.chat(), MessageType::ChatType, "hi");
     },
     [](Community& c) { return c.lastMessage(MessageType::ChatType) == "hi"; }},
    {"PostSticker", [](Community& c) { c.befriend(); },
     [](Community& c) {
         return state<GameFriendsManager>().SendChatToGameFriend(c.chat(), MessageType::EmojiType, "2");
     },
     [](Community& c) { return c.lastMessage(MessageType::EmojiType) == "2"; }},
    {"PostToTeam", [](Community& c) { c.joinCooks(); },
     [](Community& c) {
         auto message = MessageSendHalper::notice(MessageType::ChatType, *CurrentUser::User(), c.cooks);
         message.Message = "hello team";
         return Team_Chat_Operations::PostMessage(message);
     },
     [](Community& c) {
         // The message is kept under its time, which this row doesn't know, so the text of the
         // whole document is searched.
         return c.stored(Paths::GetChatUserDoc(c.cooks, c.ann.id)).toJson().find("hello team") != std::string::npos;
     }},
    {"AskForLife", [](Community& c) { c.befriend(); },
     [](Community& c) {
         return state<GameFriendsManager>().SendChatToGameFriend(c.chat(), MessageType::RequestingHeartType, "0/1/");
     },
     [](Community& c) { return c.lastMessage(MessageType::RequestingHeartType) == "0/1/"; }},
    {"GiveLife",
     [](Community& c) {
         c.befriend();
         c.post(c.bob, MessageType::RequestingHeartType, "0/1/");
     },
     [](Community& c) {
         // The request is taken from the chat that Ann's device has loaded, so Bob's message must
         // have reached it. post() leaves time for that, and his request is then the last message.
         const auto& chat = *state<GameFriendsManager>().GetGameFriendshipDataWithUser(c.bob.id);
         return state<GameFriendsManager>().helpFriend(chat.friendshipUniqueID, chat.gameFriendChatDatas.back());
     },
     [](Community& c) {
         // A life counts as given only if the request names Ann as a helper and Bob has mail.
         return LifeRequest::read(c.lastMessage(MessageType::RequestingHeartType)).isHelpedBy(c.ann.id) &&
                !c.stored(Paths::GetLBLifeUserData(c.bob.id)).isNull();
     }},
    {"TakeLife",
     [](Community& c) {
         // The merge keeps other entries of the mail, such as the malformed ones. With 2 lives
         // before, exactly one accepted life gives the expected 3.
         c.write(Batch().merge(Paths::GetLBLifeUserData(c.ann.id), {{"1767000000", c.bob.id + ":Bob"}}));
         c.ann.use();
         SPrefs::SetInt("LifeStorage", 2);
         c.steps(.3);
     },
     [](Community&) {
         state<LifeDocListener>().accept(1767000000);
         return std::nullopt;
     },
     [](Community& c) {
         c.ann.use();
         return SPrefs::GetInt("LifeStorage") == 3 && !state<LifeDocListener>().lives().contains(1767000000);
     }},
    {"JoinTeam", [](Community&) {}, [](Community& c) { return TeamMembership::join(AllTeams::Teams().find(c.cooks)); },
     [](Community& c) { return c.isIn(c.cooks); }},
    {"SwitchTeam", [](Community& c) { c.joinCooks(); },
     [](Community& c) { return TeamMembership::join(AllTeams::Teams().find(c.bakers)); },
     [](Community& c) {
         return c.isIn(c.bakers) && !TeamDetail(c.stored(Paths::GetLBTeamData(c.cooks)), "").lists(c.ann.id);
     }},
    {"CreateTeam", [](Community&) {}, [](Community&) { return TeamMembership::create(teamForm("Chefs")); },
     [](Community& c) {
         const Data team = c.stored(Paths::GetLBUserData(c.ann.id))["TeamID"];
         c.ann.use();
         // Ann starts with 50 diamonds. The fee must be gone if she has a team, and nothing may be
         // missing if she hasn't.
         const int paid = 50 - SPrefs::GetInt(DBKeys::GameTotalDiamonds);
         EXPECT_EQ(paid, team == "" ? 0 : TeamMembership::FoundingFee);
         return team != "" && c.isIn(team.text());
     }},
    {"AskToJoin",
     [](Community& c) {
         // The team becomes private before removeAnn(), whose steps let both changes reach Ann's
         // device.
         c.write(Batch().update(Paths::GetLBTeamData(c.cooks), {{"TeamType", "Private"}}));
         c.removeAnn();
     },
     [](Community& c) { return TeamMembership::ask(AllTeams::Teams().find(c.cooks)); },
     [](Community& c) {
         c.ann.use();
         // The stars of the last team go together with the request: still there without it, and
         // gone with it.
         const bool asked = c.hasAsked(c.cooks);
         EXPECT_EQ(c.hasStarsOfLastTeam(), !asked);
         return asked;
     }},
    {"ForgetRemoval", [](Community& c) { c.removeAnn(); }, [](Community&) { return TeamMembership::forgetRemoval(); },
     [](Community& c) {
         const bool forgotten = c.stored(Paths::GetLBUserData(c.ann.id))["IsUserRemovedBytheLeader"] == "";
         EXPECT_EQ(c.hasStarsOfLastTeam(), !forgotten);
         return forgotten;
     }},
    {"AcceptMember", [](Community& c) { c.leadPrivateTeam(); },
     [](Community& c) { return TeamMembership::accept(c.request()); },
     [](Community& c) {
         return c.teamOfAnn().lists(Stranger) && c.stored(Paths::GetLBUserData(Stranger))["TeamID"] == c.annsTeam;
     }},
    {"RefuseMember", [](Community& c) { c.leadPrivateTeam(); },
     [](Community& c) { return TeamMembership::refuse(c.request()); },
     [](Community& c) { return !c.hasDeesRequest(); }},
    {"PromoteMember", [](Community& c) { c.letDeeIn(); }, [](Community&) { return TeamMembership::promote(Stranger); },
     [](Community& c) { return c.teamOfAnn().CoLeader == Stranger; }},
    {"RemoveMember", [](Community& c) { c.letDeeIn(); }, [](Community&) { return TeamMembership::remove(Stranger); },
     [](Community& c) {
         return !c.teamOfAnn().lists(Stranger) && c.stored(Paths::GetLBUserData(Stranger))["TeamID"] == "";
     }},
    {"EditTeam", [](Community& c) { c.leadPrivateTeam(); },
     [](Community&) { return TeamMembership::edit(teamForm("Bakers")); },
     [](Community& c) { return c.teamOfAnn().TeamName == "Bakers" && !c.hasDeesRequest(); }},
    {"HelpTeamMate", [](Community& c) { c.letBobAskAnn("5", "RequestingHeartType:0/5/"); },
     [](Community& c) {
         // The message is named by its chat, sender, time and type. The sender's name and the text
         // are left empty.
         return ChatAnswers::help({c.cooks, c.bob.id, "", 5, MessageType::RequestingHeartType, ""}, {});
     },
     [](Community& c) {
         // Four effects belong together. With help, Bob has mail, Ann's Help and Bob's Request are
         // 1, and her coins grow from 500 to 600. Without it, both counts are 0 and the coins
         // stay.
         const bool helped = !c.stored(Paths::GetLBLifeUserData(c.bob.id)).isNull();
         EXPECT_EQ(c.stored(Paths::GetLBUserData(c.ann.id))["Help"], int(helped));
         EXPECT_EQ(c.stored(Paths::GetLBUserData(c.bob.id))["Request"], int(helped));
         c.ann.use();
         EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), helped ? 600 : 500);
         return helped;
     }},
    {"ClaimGift", [](Community& c) { c.letBobAskAnn("5", "CookPassType:Coin/250/" + c.bob.id); },
     [](Community& c) { return ChatAnswers::claimGift({c.cooks, c.bob.id, "", 5, MessageType::CookPassType, ""}, {}); },
     [](Community& c) {
         const Data gift = c.stored(Paths::GetChatUserDoc(c.cooks, c.bob.id))["5"];
         // Ann's id is added after Bob's. The exact text also rules out a second entry for her,
         // and the coins go from 500 to 750 only with it.
         const bool claimed = gift == "CookPassType:Coin/250/" + c.bob.id + "," + c.ann.id;
         c.ann.use();
         EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), claimed ? 750 : 500);
         return claimed;
     }},
    {"LeaveTeam", [](Community& c) { c.joinCooks(); }, [](Community&) { return TeamMembership::leave(); },
     [](Community& c) { return !TeamDetail(c.stored(Paths::GetLBTeamData(c.cooks)), "").lists(c.ann.id); }},
    {"PublishProgress", [](Community&) {},
     [](Community&) {
         SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
         UserManager::UpdatedUserIfRequire();
         return std::nullopt;
     },
     [](Community& c) { return c.stored(Paths::GetLBUserData(c.ann.id))["ReachLevel"] == 13; }},
    {"ReadOwnDocument", [](Community& c) { c.joinCooks(); },
     [](Community& c) {
         SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
         UserManager::CreateOrUpdateCurrentUserDetails(c.ann.id);  // as at a start; publishes the level too
         return std::nullopt;
     },
     [](Community& c) {
         c.ann.use();
         // The team from the document has to survive the publication of the device's own progress.
         EXPECT_EQ(CurrentUser::User()->TeamID, c.cooks);
         return c.isIn(c.cooks) && c.stored(Paths::GetLBUserData(c.ann.id))["ReachLevel"] == 13;
     }},
    {"AskTeamForLives", [](Community& c) { c.joinCooks(); },
     [](Community& c) {
         auto message = MessageSendHalper::notice(MessageType::RequestingHeartType, *CurrentUser::User(), c.cooks);
         // A new LifeRequest reads 0/5/, so it asks the team for five lives, where the requests to
         // a friend above ask for one.
         message.Message = LifeRequest().text();
         return Team_Chat_Operations::PostMessage(message);
     },
     [](Community& c) {
         return c.stored(Paths::GetChatUserDoc(c.cooks, c.ann.id)).toJson().find("0/5/") != std::string::npos;
     }},
    {"LeaveAndEndTeam", [](Community& c) { c.leadPrivateTeam(); }, [](Community&) { return TeamMembership::leave(); },
     [](Community& c) { return c.stored(Paths::GetLBTeamData(c.annsTeam)).isNull(); }},
    {"LeaveAndPassOnTheLead",
     [](Community& c) {
         c.leadPrivateTeam();
         // Dee has to be a member, or the team would end when Ann leaves, as in LeaveAndEndTeam.
         c.addDee(c.annsTeam);
     },
     [](Community&) { return TeamMembership::leave(); },
     [](Community& c) { return c.teamOfAnn().Leader == Stranger && !c.teamOfAnn().lists(c.ann.id); }},
    {"DemoteMember",
     [](Community& c) {
         c.letDeeIn();
         EXPECT_TRUE(c.await(TeamMembership::promote(Stranger)));
         c.steps(.3);
     },
     [](Community&) { return TeamMembership::demote(Stranger); },
     [](Community& c) { return c.teamOfAnn().CoLeader.empty(); }},
    {"RemoveMemberAsCoLeader",
     [](Community& c) {
         c.joinCooks();
         c.addDee(c.cooks);
         // Ann is made co-leader directly in the store, and the steps let her device learn of it
         // before she removes Dee.
         c.write(Batch().update(Paths::GetLBTeamData(c.cooks), {{"CoLeader", c.ann.id}}));
         c.steps(.3);
         c.ann.use();
     },
     [](Community&) { return TeamMembership::remove(Stranger); },
     [](Community& c) { return c.stored(Paths::GetLBUserData(Stranger))["TeamID"] == ""; }},
    {"RepairTeam",
     [](Community& c) {
         c.joinCooks();
         c.addDee(c.cooks);
         // Without his document, Bob is a leader who doesn't exist. The check asks only that he no
         // longer leads.
         c.write(Batch().remove(Paths::GetLBUserData(c.bob.id)));
         c.ann.use();
     },
     [](Community& c) { return TeamMembership::repair(c.cooks); },
     [](Community& c) { return c.cooksField("Leader") != Data(c.bob.id); }},
    {"CountScore",
     [](Community& c) {
         c.joinCooks();
         // This changes only Bob's document, from 30 to 40, so the team's score has to be counted
         // again: Ann's 12 and his 40 give 52.
         c.write(Batch().update(Paths::GetLBUserData(c.bob.id), {{"ReachLevel", 40}}));
         c.ann.use();
     },
     [](Community& c) { return TeamMembership::repair(c.cooks); },
     [](Community& c) { return c.cooksField("TeamScore") == 12 + 40; }},
    {"ClearChat",
     [](Community& c) {
         c.letDeeIn();
         c.write(Batch().merge(Paths::GetChatUserDoc(c.annsTeam, Stranger), {{"9", "ChatType:hi"}}));
         c.ann.use();
     },
     [](Community& c) { return Team_Chat_Operations::DeleteAllChatTypeMessages(c.annsTeam); },
     [](Community& c) { return !c.stored(Paths::GetChatUserDoc(c.annsTeam, Stranger)).has("9"); }},
    {"RemoveAnsweredRequest",
     [](Community& c) { c.letBobAskAnn("5", "RequestingHeartType:1/1/{1_" + std::string(Stranger) + ":1},"); },
     [](Community& c) { return ChatAnswers::removeObsolete(c.cooks, c.bob.id); },
     [](Community& c) { return !c.stored(Paths::GetChatUserDoc(c.cooks, c.bob.id)).has("5"); }},
    {"InviteToTeam",
     [](Community& c) {
         c.befriend();
         // Ann needs a team to invite Bob to. Its id is the text of the invitation.
         c.joinCooks();
     },
     [](Community& c) { return state<GameFriendsManager>().SendTeamInviteToFriend(c.bob.id); },
     [](Community& c) { return c.lastMessage(MessageType::RequestInviteToJoinTeam) == c.cooks; }},
    {"MarkChatRead",
     [](Community& c) {
         c.befriend();
         c.post(c.bob, MessageType::ChatType, "hi");
         c.ann.use();
     },
     [](Community& c) { return state<GameFriendsManager>().markChatRead(c.chat()); },
     [](Community& c) { return c.friendsOf(c.ann).unreadMessages() == 0; }},
    {"Visit",
     [](Community& c) {
         c.ann.use();
         // The popup is kept in the Community because preparing, starting and checking are
         // separate functions that share only this object.
         c.card = Ref(&create("social/friends/profile", world().scene()).need<NewAboutProfilePopup>());
     },
     [](Community& c) {
         c.card->OpenPopup(AllUsers::GetUserDetail(c.bob.id));
         return std::nullopt;
     },
     [](Community& c) { return c.stored(Paths::getLBVisitors(c.bob.id)).has(c.ann.id); }},
    {"Search",
     [](Community& c) {
         c.ann.use();
         c.search = Ref(&create("social/friends/search", world().scene()).need<FriendsRequestPopupController>());
         c.search->OpenPanel();
         c.steps(1);
     },
     [](Community& c) {
         c.search->inputField->set(Stranger);
         c.search->FindClick();
         return std::nullopt;
     },
     [](Community& c) {
         c.ann.use();
         // Dee isn't among the loaded players before, so finding her there shows that the search
         // has read her document.
         return c.search->list->count() == 1 && AllUsers::Users().has(Stranger);
     }},
};

}  // namespace operations_test
