/*
 * Plays several players in one process, each on a simulated device with a connection of its own to
 * a common store, and checks what friendships, requests, private chats and their popups do. A test
 * chooses a device with use(), since state(), documents() and CurrentUser mean the device in use,
 * then starts an operation and waits for its answer. Calls of steps() let time pass, so that the
 * other devices receive the change, and many tests choose their device again after them. The
 * results are read from the managers, from the popups or from the stored documents. Connections
 * can fail, lag or go offline to bring about the rare orders of events.
 */
#include <array>
#include <set>

#include "accounts/sign_in/social_login.h"
#include "connection/cloud.h"
#include "core/platform.h"
#include "core/session/player_state.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/friends/friend_chat_popup.h"
#include "social/friends/friend_search_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/helper_functions.h"
#include "social/friends/playmates_popup.h"
#include "social/friends/request_notice.h"
#include "social/friends/team_invite_popup.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/chat/shown_messages.h"
#include "social/teams/lives_mail.h"
#include "social/teams/team_membership.h"
#include "support/shown_words.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

struct Friends : SocialTest {
    SocialDevice ann{*this, "Ann"}, bob{*this, "Bob"};

    // Chooses the device, starts its manager and gives the first snapshots time to arrive. Tests
    // also call it only to change devices, so starting the manager again has to do no harm.
    GameFriendsManager& friendsOf(SocialDevice& device) {
        device.use();
        auto& friends = state<GameFriendsManager>();
        friends.InitializeGameFriendsManagerData();
        steps(.2);
        return friends;
    }
    // These are initialised after the devices, which friendsOf needs. Each stays bound to the
    // manager of its player whichever device is in use, so reading through them needs no use(),
    // but operations do.
    GameFriendsManager &anns = friendsOf(ann), &bobs = friendsOf(bob);

    // Returns whether the request was sent. The short wait lets the other player's game hear of
    // it, so that an answer can follow at once.
    bool ask(SocialDevice& from, const std::string& to) {
        const bool sent = await(friendsOf(from).SendFriendRequest(to));
        steps(.2);
        return sent;
    }
    // Ann asks and Bob accepts. The result is the ID of Bob's first friendship, so it belongs to
    // Ann only if he had no other friend before.
    std::string befriend() {
        EXPECT_TRUE(ask(ann, bob.id));
        EXPECT_TRUE(await(friendsOf(bob).AcceptGameFriendRequest(ann.id)));
        steps(.2);
        return bobs.userGameFriendsData.gameFriends.at(0).friendshipUniqueID;
    }
    // Needs a friendship with at least one message: at() throws without the first, and back() is
    // undefined on an empty chat.
    std::string lastText(GameFriendsManager& friends) {
        return friends.myGameFriendshipsData.at(0).gameFriendChatDatas.back().chatMessage;
    }
};

TEST_F(Friends, ARequestIsAcceptedOnceAndForBoth) {
    std::vector<std::string> received;
    bobs.onRequestReceived.listen([&](const GameFriendRequest& request) { received.push_back(request.sentFromUser); });
    EXPECT_TRUE(ask(ann, bob.id));
    EXPECT_FALSE(ask(ann, bob.id));
    EXPECT_FALSE(ask(bob, ann.id)) << "Ann has already asked";
    // Of the three attempts above only the first has reached Bob, so his game announces one
    // request.
    EXPECT_EQ(received, std::vector{ann.id});
    EXPECT_TRUE(anns.IsAlreadyRequestSent(bob.id));
    EXPECT_TRUE(bobs.HasPendingRequest());

    EXPECT_TRUE(await(friendsOf(bob).AcceptGameFriendRequest(ann.id)));
    // The first acceptance has used up the request, so a second tap finds nothing and must not
    // found a second chat.
    EXPECT_FALSE(await(friendsOf(bob).AcceptGameFriendRequest(ann.id)));
    steps(.2);
    for (auto* friends : {&anns, &bobs}) {
        EXPECT_TRUE(friends->userGameFriendsData.gameFriendRequests.empty());
        ASSERT_EQ(friends->myGameFriendshipsData.size(), 1u);
        // Whoever asked comes first, and whoever accepted second. The marks of read messages have
        // the same order, so in chats from befriend() Bob's mark is at index 1.
        EXPECT_EQ(friends->myGameFriendshipsData[0].friendIds, (std::vector{ann.id, bob.id}));
        EXPECT_EQ(friends->myGameFriendshipsData[0].friendshipUniqueID.size(), 19u);
    }
}

TEST_F(Friends, ARejectedRequestAndAnEndedFriendshipLeaveNothing) {
    int announced = 0;
    bobs.onRequestReceived.listen([&](const GameFriendRequest&) { announced++; });
    // Each round has to leave both lists as they were, or the next request would be refused as a
    // repeated one.
    for (int i = 0; i < 3; i++) {
        EXPECT_TRUE(ask(ann, bob.id));
        EXPECT_TRUE(bobs.HasPendingRequest());
        EXPECT_TRUE(await(friendsOf(bob).DeleteGameFriendRequest(ann.id)));
        steps(.2);
        EXPECT_FALSE(anns.IsAlreadyRequestSent(bob.id));
    }
    EXPECT_EQ(announced, 1) << "a stranger could open one card after the other";

    const std::string chat = befriend();
    int ended = 0;
    anns.onGameFriendshipDataRemoved.listen([&] { ended++; });
    EXPECT_TRUE(await(friendsOf(bob).RemoveFriend(ann.id)));
    steps(.2);
    EXPECT_FALSE(anns.IsUserFriend(bob.id));
    EXPECT_TRUE(anns.myGameFriendshipsData.empty());
    EXPECT_GT(ended, 0);
    EXPECT_TRUE(stored(FriendDocuments::UserGameFriendshipDataBase() / chat).isNull());
}

/// Ann's game writes Bob's list without seeing what others have asked him.
TEST_F(Friends, OthersKeepTheirPlacesInTheList) {
    SocialDevice cy{*this, "Cy"}, dee{*this, "Dee"};
    EXPECT_TRUE(ask(cy, bob.id));
    EXPECT_TRUE(await(friendsOf(bob).AcceptGameFriendRequest(cy.id)));
    EXPECT_TRUE(ask(dee, bob.id));
    // Comparing the whole list as text also finds a changed order, time or ID, not only a lost
    // entry.
    const std::string before = toJson(friendsOf(bob).userGameFriendsData);
    EXPECT_NE(before.find(cy.id), std::string::npos);
    EXPECT_NE(before.find(dee.id), std::string::npos);

    EXPECT_TRUE(ask(ann, bob.id));
    // The same call serves both sides: here the sender withdraws the request, while in the test
    // above the receiver rejects it.
    EXPECT_TRUE(await(friendsOf(ann).DeleteGameFriendRequest(bob.id)));
    befriend();
    EXPECT_TRUE(anns.IsUserFriend(bob.id));
    EXPECT_TRUE(await(friendsOf(ann).RemoveFriend(bob.id)));
    // The roles are exchanged now, so Bob's list also goes through a request that he has sent
    // himself.
    EXPECT_TRUE(ask(bob, ann.id));
    EXPECT_TRUE(await(friendsOf(ann).AcceptGameFriendRequest(bob.id)));
    EXPECT_TRUE(await(friendsOf(ann).RemoveFriend(bob.id)));
    steps(.2);
    EXPECT_EQ(toJson(bobs.userGameFriendsData), before);
}

TEST_F(Friends, AFriendWithoutARecordIsNoFriend) {
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(bob.id);
    const FieldValues whole{{"DisplayName", "Bob"}, {"ReachLevel", 12}};
    // Three ways of having no usable record: it is gone, it is empty, or it lacks a name. Each
    // round gives Bob his whole record back at the end, as befriend() needs it again.
    for (const Batch& hiding :
         {Batch().remove(record), Batch().set(record, {}), Batch().set(record, {{"TeamID", ""}})}) {
        const std::string chat = befriend();
        bob.use();
        // Bob's own game commits this, and the friendship has to end with it, on Ann's side and in
        // the stored chat.
        EXPECT_TRUE(await(documents()->commit(hiding)));
        steps(.2);
        EXPECT_FALSE(anns.IsUserFriend(bob.id)) << "no list shows Bob, so Ann could never remove him";
        EXPECT_TRUE(stored(FriendDocuments::UserGameFriendshipDataBase() / chat).isNull());
        EXPECT_FALSE(ask(bob, ann.id)) << "Ann's game may still show what it has loaded of Bob";
        EXPECT_TRUE(await(documents()->commit(Batch().set(record, whole))));
        steps(.2);
    }
}

TEST_F(Friends, AFriendWhoseRecordIsGoneCanBeRemoved) {
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(bob.id);
    for (const Batch& hiding : {Batch().remove(record), Batch().set(record, {})}) {
        const Data before = stored(record);
        befriend();
        // Unlike the commit in the test above, this leaves the friendship standing, so Ann now has
        // a friend without a record.
        write(hiding);
        steps(1);
        ann.use();
        ASSERT_TRUE(AllUsers::Users().has(bob.id)) << "the list would no longer show him";
        anns.ClearManagerData();  // as after a restart
        // Otherwise Bob would still be known from before, and the test could not show that loading
        // Ann's friends brings him back by itself.
        AllUsers::Users().remove(bob.id);
        friendsOf(ann);
        steps(1);
        EXPECT_TRUE(AllUsers::Users().has(bob.id));
        EXPECT_TRUE(await(anns.RemoveFriend(bob.id)));
        steps(1);
        // Only the friendship kept him among the users. With it gone and no record stored, nothing
        // is left to show.
        EXPECT_FALSE(AllUsers::Users().has(bob.id));
        // The next round needs Bob's record, and befriend() would fail without it.
        write(Batch().set(record, {before.map().begin(), before.map().end()}));
        steps(1);
    }
}

TEST_F(Friends, AFriendWhoWritesAllTheTimeCanBeRemoved) {
    // Removing a friend touches the chat and the lists of both. First the chat is the busy
    // document, and then Bob's list, to which any player's request can write.
    const DocumentPath chat = FriendDocuments::UserGameFriendshipDataBase() / befriend();
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, chat, [&] { return anns.RemoveFriend(bob.id); }));

    const DocumentPath list = FriendDocuments::UserGameFriendDataBase() / bob.id;
    const DocumentPath next = FriendDocuments::UserGameFriendshipDataBase() / befriend();
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, list, [&] { return anns.RemoveFriend(bob.id); }));
    steps(.3);
    EXPECT_TRUE(bobs.userGameFriendsData.gameFriends.empty());
    EXPECT_TRUE(stored(next).isNull());

    EXPECT_TRUE(ask(bob, ann.id));
    EXPECT_TRUE(succeedsWhileOthersWrite(ann, list, [&] { return anns.DeleteGameFriendRequest(bob.id); }));
    // The rejection has to clear the request on Bob's side too, although his list is the one that
    // keeps changing.
    EXPECT_FALSE(bobs.IsAlreadyRequestSent(ann.id));
}

TEST_F(Friends, MessagesOfOneSecondAllArriveAndStayRead) {
    const std::string chat = befriend();
    ann.use();
    // Neither answer is awaited before both messages are on their way, so the two commits meet in
    // the same chat. If one overwrote the other, only one message would be left.
    const auto first = anns.SendChatToGameFriend(chat, MessageType::ChatType, "one");
    bob.use();
    const auto second = bobs.SendChatToGameFriend(chat, MessageType::EmojiType, "2");
    EXPECT_TRUE(await(first));
    EXPECT_TRUE(await(second));
    steps(.2);
    EXPECT_EQ(anns.myGameFriendshipsData.at(0).gameFriendChatDatas.size(), 2u);

    // Two messages are there, but Ann's own doesn't count as new to her.
    EXPECT_EQ(anns.unreadMessages(), 1);
    ann.use();
    EXPECT_TRUE(await(anns.markChatRead(chat)));
    steps(.2);
    EXPECT_EQ(anns.unreadMessages(), 0);
    anns.ClearManagerData();  // as after a restart
    // The manager has forgotten everything, so the 0 can come only from the mark that was stored.
    EXPECT_EQ(friendsOf(ann).unreadMessages(), 0);
}

/// Two playmates share a device.
TEST_F(Friends, WordsOfOnePlayerAreNotSentByTheNext) {
    // Both players belong to this chat, so its ID would be valid for the next player as well. Only
    // the sender noted in the message tells whose words they are.
    const std::string chat = befriend();
    ann.use();
    UnsentMessage words{chat, true, {"", ann.id, "", UserManager::unixNow(), MessageType::ChatType, "hi"}};
    words.playmate = bob.id;
    // Enough failures to keep the message waiting in the outbox until the player changes. The line
    // works again before that, so a message sent by mistake would really arrive.
    ann.connection->failures = 100;
    const Answer<bool> said = playerState<ChatOutbox>().send(words, {});
    steps(.1);
    ann.connection->failures = 0;
    state<SignInFlow>().signOut(SignInPlatform::Google);
    ann.signIn(*this, "Bob");
    ann.connection->hasLateSnapshots = true;  // so his playmates aren't known yet
    friendsOf(ann);
    // Whoever waits for the message gets an answer, although its sender has left.
    EXPECT_FALSE(await(said));
    EXPECT_TRUE(bobs.GetGameFriendshipDataWithFriendShipId(chat)->gameFriendChatDatas.empty());
}

// The outbox can't tell from a failure whether the message got through, so it looks for an equal
// one in the chat. These cases check when an equal one counts.
TEST_F(Friends, AnOlderEqualMessageOfAnotherDeviceDoesntCountAsThisOne) {
    const std::string chat = befriend();
    EXPECT_TRUE(await(bobs.SendChatToGameFriend(chat, MessageType::ChatType, "Hello!")));
    steps(.2);
    const auto messages = [&] { return bobs.GetGameFriendshipDataWithFriendShipId(chat)->gameFriendChatDatas; };
    struct Case {
        MessageType type;
        const char* text;
        int minutes;
        size_t added;
    } cases[] = {{MessageType::RequestingHeartType, "0/1/", 31, 1},
                 {MessageType::ChatType, "ok", 31, 1},
                 {MessageType::ChatType, "ok", 0, 0}};  // it may be this one, whose answer got lost
    // In each case Ann's equal message is sent first, after the shown messages were noted, so the
    // outbox finds it as a new one. With 31 minutes between them it is another message, and the
    // chat grows by one. With 0 minutes it counts as the unsent one, and nothing is added.
    for (const Case& c : cases) {
        std::vector<ChatMessage> shown;
        for (const GameFriendChatData& each : messages()) shown.push_back(messageOf(each));
        ann.use();
        EXPECT_TRUE(await(anns.SendChatToGameFriend(chat, c.type, c.text)));
        steps(.2);
        // Counted after the first message has arrived, so the difference below is only what the
        // outbox adds.
        const size_t before = messages().size();
        // Both clocks move on by the same time, so the devices still agree on how old a message
        // is.
        for (SocialDevice* device : {&bob, &ann}) {
            device->use();
            game().clock.utc = game().clock.utc + Span::minutes(c.minutes);
            platform().synchronisedTime = true;
        }
        UnsentMessage unsent{chat, true, {"", ann.id, "", UserManager::unixNow(), c.type, c.text}};
        unsent.playmate = bob.id;
        // The first attempts fail, so the outbox has to try again and to consider what the chat
        // holds by then.
        ann.connection->failures = 2;
        EXPECT_TRUE(await(playerState<ChatOutbox>().send(unsent, shown)));
        steps(.2);
        EXPECT_EQ(messages().size(), before + c.added) << c.text << " after " << c.minutes << " minutes";
    }
}

TEST_F(Friends, ARequestedLifeIsSentOnce) {
    const std::string chat = befriend();
    ann.use();
    LifeRequest request;
    request.total = 1;
    EXPECT_TRUE(await(anns.SendChatToGameFriend(chat, MessageType::RequestingHeartType, request.text())));
    state<LifeDocListener>().ListenLivesMails();
    steps(.2);

    bob.use();
    // A copy from before the first answer. Both calls below pass the same open request, as two
    // quick taps would, so the second has to be refused by what is stored.
    const GameFriendChatData asked = bobs.myGameFriendshipsData.at(0).gameFriendChatDatas.back();
    EXPECT_TRUE(await(bobs.helpFriend(chat, asked)));
    EXPECT_FALSE(await(bobs.helpFriend(chat, asked)));
    steps(.2);
    EXPECT_TRUE(LifeRequest::read(lastText(anns)).isHelpedBy(bob.id));
    ann.use();
    const auto lives = state<LifeDocListener>().lives();
    // One life for two attempts, and it names Bob as the giver.
    ASSERT_EQ(lives.size(), 1u);
    EXPECT_EQ(lives.begin()->second.userId, bob.id);
}

TEST_F(Friends, WhoChangesARequestDuringItsAnswerMakesNoLaterMessageLong) {
    const std::string chat = befriend();
    ann.use();
    EXPECT_TRUE(await(anns.SendChatToGameFriend(chat, MessageType::RequestingHeartType, "0/1/")));
    steps(.2);
    // Bob's game goes on showing "0/1/" while the store already has "0/2/", so his answer starts
    // from an outdated request.
    bob.connection->hasLateSnapshots = true;
    GameFriendshipData changed = bobs.myGameFriendshipsData.at(0);
    const GameFriendChatData asked = changed.gameFriendChatDatas.back();
    changed.gameFriendChatDatas.back().chatMessage = "0/2/";
    write(Batch().set(FriendDocuments::UserGameFriendshipDataBase() / chat, FriendDocuments::fields(changed)));
    bob.use();
    EXPECT_TRUE(await(bobs.helpFriend(chat, asked)));

    std::vector<LoggedCommit> log;
    // The log is a local variable, so the pointer has to be reset before the test ends.
    commitLog = &log;
    EXPECT_TRUE(await(bobs.SendChatToGameFriend(chat, MessageType::ChatType, "Enjoy!")));
    commitLog = nullptr;
    // One commit also means that nothing was refused and sent again after the confusion about the
    // request.
    ASSERT_EQ(log.size(), 1u);
    EXPECT_TRUE(log[0].batch.writes.at(0).fields.contains(FriendDocuments::AddedMessage)) << "not the whole chat";
}

TEST_F(Friends, ACardOnTheMapAnswersANewRequest) {
    bob.use();
    Object& notice = create("social/friends/request_notice", world().scene());
    EXPECT_FALSE(notice.find("Card")->active());
    bob.connection->failures = 1;  // the line breaks before Ann's record has come
    ask(ann, bob.id);
    // Time enough to load Ann's record again after the failure. Without it the card has no name to
    // show.
    steps(4);
    bob.use();
    EXPECT_TRUE(notice.find("Card")->active());
    EXPECT_EQ(shownWords(*notice.find("Card/Words")), "Ann wants to be your playmate!");
    steps(1);
    notice.need<PlaymateFriendsNotificationPopUp>().OnButtonClick_Accept();
    steps(.3);
    EXPECT_FALSE(notice.find("Card")->active());
    EXPECT_TRUE(anns.IsUserFriend(bob.id));
}

// The card holds one request at a time. When Ann's is withdrawn, Cy's takes its place under the
// player's finger.
TEST_F(Friends, ARequestThatArrivesDuringAnotherGetsTheNextCard) {
    SocialDevice cy{*this, "Cy"};
    bob.use();
    Object& notice = create("social/friends/request_notice", world().scene());
    Object& card = *notice.find("Card");
    ask(ann, bob.id);
    ask(cy, bob.id);
    EXPECT_EQ(shownWords(*card.find("Words")), "Ann wants to be your playmate!");
    ann.use();
    EXPECT_TRUE(await(anns.DeleteGameFriendRequest(bob.id)));
    steps(.4);
    bob.use();
    // This tap comes soon after the change and was meant for Ann's card. If it counted, Bob would
    // have accepted Cy unread, and the card would be closed below.
    notice.need<PlaymateFriendsNotificationPopUp>().OnButtonClick_Accept();  // a second tap
    steps(1);
    EXPECT_TRUE(card.active());
    EXPECT_EQ(shownWords(*card.find("Words")), "Cy wants to be your playmate!");
}

TEST_F(Friends, ARequestThatArrivesInALevelWaitsForTheMap) {
    // No notice exists yet when the request arrives, so the card can't rely on hearing the event
    // and has to ask for waiting requests when it is created.
    ask(ann, bob.id);
    bob.use();
    Object& map = create("social/friends/request_notice", world().scene());
    EXPECT_TRUE(map.find("Card")->active());
    // A new object on a new map still knows what was shown, so this must be kept outside the
    // notice.
    Object& nextMap = create("social/friends/request_notice", world().scene());
    EXPECT_FALSE(nextMap.find("Card")->active()) << "it was shown once";
}

TEST_F(Friends, WhomNobodyAnswersCanAskOthers) {
    SocialDevice cy{*this, "Cy"};
    EXPECT_TRUE(ask(ann, cy.id));
    // Cy's request stays in front and invented ones follow until the list is full. Bob's is then
    // one too many, and Cy's has to make room for it.
    UserGameFriendsData open = anns.userGameFriendsData;
    while (open.gameFriendRequests.size() < UserGameFriendsData::MostSent)
        open.gameFriendRequests.push_back({ann.id, std::to_string(1000 + open.gameFriendRequests.size()), 1});
    write(Batch().merge(FriendDocuments::UserGameFriendDataBase() / ann.id, FriendDocuments::fields(open)));
    steps(.2);
    EXPECT_TRUE(ask(ann, bob.id));
    EXPECT_TRUE(bobs.IsUserRequested(ann.id));
    // The list stays at its limit: one request has gone and one has come.
    EXPECT_EQ(anns.userGameFriendsData.gameFriendRequests.size(), UserGameFriendsData::MostSent);
    EXPECT_TRUE(friendsOf(cy).userGameFriendsData.gameFriendRequests.empty()) << "the oldest is withdrawn";
}

TEST_F(Friends, ManyWithASimilarNameHideNobodyFromTheSearch) {
    Batch players;
    // These two aren't loaded.
    players.set(FirebaseDocumentPaths::GetLBUserData("7000"), {{"DisplayName", "Dee"}});
    players.set(FirebaseDocumentPaths::GetLBUserData("7001"), {{"DisplayName", "8001"}});
    // Odd numbers are called Deena and even ones 7000, thirty of each. So 8001 is the ID of a
    // Deena and also the name of player 7001, and thirty players have the ID of Dee as their name.
    for (int i = 0; i < 60; i++)
        players.set(FirebaseDocumentPaths::GetLBUserData(std::to_string(i + 8000)),
                    {{"DisplayName", i % 2 ? "Deena" : "7000"}, {"ReachLevel", 50}});
    write(players);
    ann.use();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& search = create("social/friends/search", canvas).need<FriendsRequestPopupController>();
    search.OpenPanel();
    steps(.5);
    // Each call is a whole new search. It scrolls first, because the list may have no object for a
    // row out of sight; the result is then an empty text.
    const auto shownAt = [&](int row, const char* typed) -> std::string {
        ann.use();
        search.inputField->set(typed);
        search.FindClick();
        steps(.5);
        search.list->scrollTo(row);
        steps(.1);
        const Object* shown = search.list->rowOf(row);
        return shown ? shown->need<FriendsRequest_LbUserDetails>().UserName->text : "";
    };
    // Thirty players match with "Deena", yet the one whose name is exactly what was typed has to
    // be within the first twenty rows.
    EXPECT_EQ(shownAt(19, "Dee"), "Dee");
    EXPECT_EQ(shownAt(0, "8001"), "Deena") << "the player with this id";
    EXPECT_EQ(shownAt(1, "8001"), "8001") << "and then whoever has it as the name";
    // Player 7000 has to be fetched again and come before the thirty who are only called 7000.
    AllUsers::Users().remove("7000");
    EXPECT_EQ(shownAt(0, "7000"), "Dee");
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData("7000"), {{"DisplayName", "Dora"}}));
    EXPECT_EQ(shownAt(0, "7000"), "Dora") << "although she is loaded";
}

TEST_F(Friends, AStrangersRequestDoesNotChangeWhoCanBeInvited) {
    befriend();
    SocialDevice cy{*this, "Cy"};
    EXPECT_TRUE(ask(cy, ann.id));
    EXPECT_TRUE(await(friendsOf(ann).AcceptGameFriendRequest(cy.id)));
    steps(.2);
    write(Batch()
              .set(FirebaseDocumentPaths::GetLBTeamData("7"), {{"TeamUserIDs", ann.id}})
              .update(FirebaseDocumentPaths::GetLBUserData(ann.id), {{"TeamID", "7"}}));
    ann.use();
    // The write above changes what is stored. The player's own data is set directly, so the popup
    // finds the team at once.
    CurrentUser::User()->TeamID = "7";
    auto& popup = create("social/friends/team_invite", create("ui/popup_layer", world().scene()))
                      .need<FriendsInviteToTeamPopUpController>();
    popup.OpenPanel();
    popup.inputField->set("Cy");
    popup.FindClick();
    steps(.2);
    // Looks the row up anew each time, as the list may give it another object when it fills its
    // rows again.
    const auto row = [&]() -> auto& { return popup.list->rowOf(0)->need<FriendsRequest_LbUserDetails>(); };
    row().InviteClick();
    // Dan's request changes Ann's list of requests while the popup is open. Neither the search for
    // Cy nor the mark on the invitation may get lost when the popup hears of it.
    SocialDevice dan{*this, "Dan"};
    EXPECT_TRUE(ask(dan, ann.id));
    steps(.5);
    EXPECT_EQ(popup.list->count(), 1);
    EXPECT_EQ(row().UserName->text, "Cy");
    EXPECT_TRUE(row().InvitedBtn->active());
}

TEST_F(Friends, QuickTapsAcceptAllWhoHaveAskedOnASlowLine) {
    std::vector<std::unique_ptr<SocialDevice>> others;
    for (int i = 0; i < 12; i++) {
        others.push_back(std::make_unique<SocialDevice>(*this, "Friend " + std::to_string(i)));
        EXPECT_TRUE(ask(*others.back(), bob.id));
    }
    steps(.5);
    bob.use();
    bob.connection->delay = .6;
    std::vector<Answer<bool>> accepted;
    // Twelve acceptances start at once, and each of them changes Bob's list. Done carelessly, they
    // would keep invalidating one another on a line this slow.
    for (const auto& other : others) accepted.push_back(bobs.AcceptGameFriendRequest(other->id));
    for (const Answer<bool>& each : accepted) EXPECT_TRUE(await(each));
    // The devices die with the vector, so their pointers leave the fixture's list first.
    for (const auto& other : others) std::erase(devices, other.get());
}

TEST_F(Friends, WhoAsksAgainAllTheTimeHoldsUpNoOtherAcceptance) {
    std::vector<std::unique_ptr<SocialDevice>> others;
    for (int i = 0; i < 4; i++) {
        others.push_back(std::make_unique<SocialDevice>(*this, "Friend " + std::to_string(i)));
        EXPECT_TRUE(ask(*others.back(), bob.id));
    }
    steps(.5);
    bob.use();
    bob.connection->delay = .3;
    std::vector<Answer<bool>> accepted;
    for (const auto& other : others) accepted.push_back(bobs.AcceptGameFriendRequest(other->id));
    // Serves as the time of the repeated requests, so that each write differs from the last one,
    // and as the count of rounds, so that the test ends even without an answer.
    int64_t time = 1;
    for (; time < 150 && !accepted.back().given(); time++) {
        // All but the last friend keep writing. The last acceptance waits behind theirs and must
        // not pay for them.
        for (size_t i = 0; i + 1 < others.size(); i++)
            write(Batch().set(FriendDocuments::UserGameFriendDataBase() / others[i]->id,
                              FriendDocuments::fields({{{others[i]->id, bob.id, time}}, {}})));
        steps(.1);
    }
    // A round takes a tenth of a second, so this allows about nine seconds.
    EXPECT_LT(time, 90);
    EXPECT_TRUE(await(accepted.back()));
    for (const auto& other : others) std::erase(devices, other.get());
}

TEST_F(Friends, ManyWhoAskInARowAreShownSoon) {
    bob.use();
    bob.connection->delay = .6;
    UserGameFriendsData data;
    // Each write holds the earlier requests too, so Bob's list changes twelve times in a row.
    // Handling one change after the other at .6 seconds each would take 7.2 seconds, but only 2
    // are given.
    for (int i = 0; i < 12; i++) {
        const std::string id = "s" + std::to_string(i);
        data.gameFriendRequests.push_back({id, bob.id});
        write(Batch()
                  .set(FirebaseDocumentPaths::GetLBUserData(id), {{"DisplayName", "S"}, {"ReachLevel", 9}})
                  .set(FriendDocuments::UserGameFriendDataBase() / bob.id, FriendDocuments::fields(data)));
    }
    steps(2);
    EXPECT_EQ(bobs.GetRequestToRespondCount(), 12);
}

TEST_F(Friends, ALivelyChatIsMarkedAsReadWithEachWord) {
    const std::string id = befriend();
    bob.use();
    auto& chat = create("social/friends/chat", world().scene()).need<GameFriendChatPopUpController>();
    chat.OnOpenPopUp(bobs.myGameFriendshipsData.at(0));
    // Ten answers of Bob need ten commits, which leaves two for marks of their own. So the mark
    // that he has read Ann's message has to travel with his answer.
    const int commits = bob.connection->commits;
    for (int i = 0; i < 10; i++) {
        friendsOf(ann);
        EXPECT_TRUE(await(anns.SendChatToGameFriend(id, MessageType::ChatType, "And now?")));
        steps(1);
        bob.use();
        chat.inputField->set("Yes");
        chat.OnSend_ChatMessage();
        steps(1);
        EXPECT_EQ(bobs.unreadMessages(), 0);
    }
    bob.use();
    EXPECT_LE(bob.connection->commits, commits + 12) << "a server holds up whoever changes a chat too often";
}

TEST_F(Friends, AnOpenChatShowsWhatTheOtherSends) {
    befriend();
    bob.use();
    Object& object = create("social/friends/chat", world().scene());
    auto& chat = object.need<GameFriendChatPopUpController>();
    chat.OnOpenPopUp(bobs.myGameFriendshipsData.at(0));
    steps(.5);
    EXPECT_TRUE(object.find("Nothing")->active());

    const std::string id = bobs.myGameFriendshipsData.at(0).friendshipUniqueID;
    friendsOf(ann);
    EXPECT_TRUE(await(anns.SendChatToGameFriend(id, MessageType::RequestingHeartType, "0/1/")));
    EXPECT_TRUE(await(anns.SendChatToGameFriend(id, MessageType::ChatType, "Hello Bob!")));
    steps(.5);
    bob.use();
    EXPECT_FALSE(object.find("Nothing")->active());
    EXPECT_EQ(chat.chat->count(), 2);
    // The first message is the request for a life. Answering it from the open chat must not take
    // the row away while Bob is looking at it.
    EXPECT_TRUE(await(chat.chat->help(*messageOf(bobs.myGameFriendshipsData.at(0).gameFriendChatDatas.at(0)), {})));
    steps(.5);
    bob.use();
    EXPECT_EQ(chat.chat->count(), 2) << "the answered request stays while the chat is open";

    // Collects the different values of Bob's mark as Ann's game sees them. A mark for each of the
    // ten messages below would give about ten values, and fewer than five are allowed.
    std::set<int64_t> marks;
    anns.onGameFriendshipDataChanged.listen(
        [&] { marks.insert(anns.myGameFriendshipsData.at(0).lastSeenMessageTime.at(1)); });
    for (int i = 0; i < 10; i++) {
        friendsOf(ann);
        EXPECT_TRUE(await(anns.SendChatToGameFriend(id, MessageType::ChatType, "Hello?")));
        steps(1);
    }
    EXPECT_LT(marks.size(), 5u) << "they would hold up what Bob writes";
    bob.use();
    // The marks lag behind while the chat is open, so closing it has to store the last one.
    chat.ClosePanel();
    steps(.5);
    EXPECT_EQ(bobs.unreadMessages(), 0) << "Bob has seen them all";
    bob.use();
    chat.OnOpenPopUp(bobs.myGameFriendshipsData.at(0));
    steps(.5);
    // "Hello Bob!" and ten times "Hello?" make eleven.
    EXPECT_EQ(chat.chat->count(), 11) << "without the request";

    SocialDevice cy{*this, "Cy"};
    EXPECT_TRUE(ask(cy, bob.id));
    EXPECT_TRUE(await(friendsOf(bob).AcceptGameFriendRequest(cy.id)));
    // The chat hears that some friendship has ended and has to check whether it was its own. Only
    // the removal by Ann further down may close it.
    EXPECT_TRUE(await(friendsOf(cy).RemoveFriend(bob.id)));
    steps(.5);
    bob.use();
    EXPECT_TRUE(chat.isOpen()) << "another friendship has ended";
    friendsOf(ann);
    EXPECT_TRUE(await(anns.RemoveFriend(bob.id)));
    steps(.5);
    bob.use();
    EXPECT_FALSE(chat.isOpen());
}

TEST_F(Friends, OpenListsCountNewMessagesAndKeepWhatIsUnderWay) {
    const std::string chat = befriend();
    Batch others;
    for (int i = 0; i < 110; i++)
        others.set(FirebaseDocumentPaths::GetLBUserData(std::to_string(i + 8000)),
                   {{"DisplayName", "Dee"}, {"ReachLevel", 50}});
    write(others);
    ann.use();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& search = create("social/friends/search", canvas).need<FriendsRequestPopupController>();
    auto& playmates = create("social/friends/playmates", canvas).need<GamePlayMatesPopupController>();
    search.OpenPanel();
    steps(.5);
    ann.use();
    search.inputField->set("Bob");
    search.FindClick();
    playmates.OpenPanel();
    steps(1);
    ann.use();
    // Finds a row by the name it shows. Rows without an object or of another kind are passed over,
    // and the result is null if nobody has this name.
    const auto rowOf = [](const LongList& list, const std::string& name) -> FriendsRequest_LbUserDetails* {
        for (int i = 0; i < list.count(); i++)
            if (auto* row = list.rowOf(i) ? list.rowOf(i)->get<FriendsRequest_LbUserDetails>() : nullptr)
                if (row->UserName->text == name) return row;
        return nullptr;
    };
    // The same row objects are checked after each message, so the lists have to update them in
    // place and not hand them to others.
    const std::array bobsRows{rowOf(*search.list, "Bob"), rowOf(*playmates.list, "Bob")};
    auto* const suggested = rowOf(*playmates.list, "Dee");
    ASSERT_TRUE(bobsRows[0]);
    ASSERT_TRUE(bobsRows[1]);
    ASSERT_TRUE(suggested);
    // Longer than both rounds below take, so the request to the suggested player is still without
    // an answer when the rows change.
    ann.connection->delay = 2;
    suggested->requestClick();
    for (const char* count : {"1", "2"}) {
        friendsOf(bob);
        EXPECT_TRUE(await(bobs.SendChatToGameFriend(chat, MessageType::ChatType, "Hello")));
        steps(.3);
        ann.use();
        for (const auto* row : bobsRows) EXPECT_TRUE(row->Notification->active() && row->MsgCount->text == count);
        EXPECT_TRUE(suggested->RequestSentBtn->active()) << "a second tap would ask again";
    }
    // Noted now because the row object may stand for somebody else once Cy's request has filled
    // the rows again.
    const std::string asked = suggested->userDetail->ID;
    SocialDevice cy{*this, "Cy"};
    EXPECT_TRUE(ask(cy, ann.id));  // which fills all rows again
    steps(.3);
    ann.use();
    EXPECT_TRUE(rowOf(*playmates.list, "Cy"));
    // The mark has to follow the player and not the row object: it must be on the one who was
    // asked and on nobody else.
    for (int i = 0; i < playmates.list->count(); i++)
        if (auto* row =
                playmates.list->rowOf(i) ? playmates.list->rowOf(i)->get<FriendsRequest_LbUserDetails>() : nullptr)
            EXPECT_EQ(row->RequestSentBtn->active(), row->userDetail->ID == asked) << row->UserName->text;
}

TEST_F(Friends, RequestsThatComeAndGoLeaveTimeForATap) {
    befriend();
    SocialDevice cy{*this, "Cy"};
    bob.use();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& playmates = create("social/friends/playmates", canvas).need<GamePlayMatesPopupController>();
    playmates.OpenPanel();
    steps(3);
    const UserGameFriendsData before = bobs.userGameFriendsData;
    std::set<int> places;
    int moves = 0;
    // Cy's request comes in the even rounds and goes in the odd ones, 24 changes in six seconds.
    // The list may follow only a few of them, or a row would slip away under the finger.
    for (int i = 0; i < 24; i++) {
        UserGameFriendsData changed = before;
        if (i % 2 == 0) changed.gameFriendRequests.push_back({cy.id, bob.id, 5});
        write(Batch().set(FriendDocuments::UserGameFriendDataBase() / bob.id, FriendDocuments::fields(changed)));
        const int rows = playmates.list->count();
        steps(.25);
        bob.use();
        moves += playmates.list->count() != rows;
        places.insert(playmates.list->count());
    }
    // Both states have been shown, with the request and without it. A list that simply stood still
    // would fail here.
    EXPECT_EQ(places.size(), 2u);
    EXPECT_LE(moves, 4) << "in six seconds";
}

TEST_F(Friends, InvitationsToMissingTeamsKeepNoLineBusy) {
    GameFriendshipData talk{befriend(), {ann.id, bob.id}, 1, {}, {0, 0}};
    // 300 invitations, of which only the seventh names a team that exists. The other 299 can't be
    // shown and must not count as new messages either.
    for (int i = 1; i <= 300; i++)
        talk.gameFriendChatDatas.push_back(
            {ann.id, i, int(MessageType::RequestInviteToJoinTeam), i == 7 ? "small" : "gone" + std::to_string(i)});
    write(Batch()
              .set(FirebaseDocumentPaths::GetLBTeamData("small"), {{"TeamName", "Small"}, {"TeamUserIDs", "1"}})
              .set(FriendDocuments::UserGameFriendshipDataBase() / talk.friendshipUniqueID,
                   FriendDocuments::fields(talk)));
    bob.use();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    steps(.5);
    bob.use();
    AllTeams::Teams().remove("small");  // as if a hundred others were better
    const int before = bob.connection->reads;
    Object& canvas = world().scene().add("Canvas");
    canvas.add<Canvas>();
    auto& playmates = create("social/friends/playmates", canvas).need<GamePlayMatesPopupController>();
    playmates.OpenPanel();
    for (int i = 0; i < 60; i++) {
        // True becomes one failure in each of the first 30 rounds, and after that the line works.
        // The game has to get over this without asking again in each round.
        bob.connection->failures = i < 30;
        bobs.unreadMessages();  // as the badge on the map asks
        steps(.25);
        bob.use();
    }
    EXPECT_EQ(bobs.unreadMessages(), 1) << "the chat shows no other";
    EXPECT_EQ(playmates.list->rowOf(1)->need<FriendsRequest_LbUserDetails>().MsgCount->text, "1");

    auto& chat = create("social/friends/chat", canvas).need<GameFriendChatPopUpController>();
    // Opening the chat again must not ask for the missing teams again.
    for (int opened = 0; opened < 3; opened++) {
        chat.OnOpenPopUp(bobs.myGameFriendshipsData.at(0));
        steps(1);
        bob.use();
        EXPECT_EQ(chat.chat->count(), 1);
        chat.ClosePanel();
        steps(.5);
        bob.use();
    }
    // Covers the sixty rounds and the three openings together, so a read for each of the 299
    // missing teams is out of the question.
    EXPECT_LT(bob.connection->reads - before, 10);
}

TEST_F(Friends, AnInvitationNamesTheTeamOnlyWhileItsSenderIsIn) {
    befriend();
    SocialDevice cy{*this, "Cy"};
    // The new device is the one in use, so Cy founds the team and can rename it later, when Bob
    // has left.
    EXPECT_TRUE(await(TeamMembership::create(teamForm("Cooks"))));
    const std::string team = CurrentUser::User()->TeamID;
    bob.use();
    // Only the ID is given here, without any data of the team.
    EXPECT_TRUE(await(TeamMembership::join(std::make_shared<TeamDetail>(Data::Map(), team))));
    EXPECT_TRUE(await(bobs.SendTeamInviteToFriend(ann.id)));

    // Loads the teams again and opens a new chat, so the words come from the present state and not
    // from an earlier view.
    const auto shown = [&] {
        ann.use();
        EXPECT_TRUE(await(state<APIHandler>().load()));
        Object& object = create("social/friends/chat", world().scene());
        object.need<GameFriendChatPopUpController>().OnOpenPopUp(anns.myGameFriendshipsData.at(0));
        steps(.5);
        ann.use();
        return shownWords(*object.find("List/Content/Row/Bubble/Team/Words"));
    };
    EXPECT_TRUE(shown().starts_with("Team Cooks is looking for members."));

    bob.use();
    EXPECT_TRUE(await(TeamMembership::leave()));
    // The invitation still names this team, but Bob no longer belongs to it. Whatever its leader
    // now calls it must not reach Ann as Bob's words.
    cy.use();
    EXPECT_TRUE(await(TeamMembership::edit(teamForm("Ann is ugly"))));
    EXPECT_EQ(shown(), "Please join a team!");
}

TEST_F(Friends, NobodyElseTakesThePlaceOfAFriendInAnOpenChat) {
    const std::string id = befriend();
    SocialDevice cy{*this, "Cy"};
    bob.use();
    Object& object = create("social/friends/chat", world().scene());
    auto& chat = object.need<GameFriendChatPopUpController>();
    chat.OnOpenPopUp(bobs.myGameFriendshipsData.at(0));
    steps(.5);

    bob.connection->hasLateSnapshots = true;
    // The chat keeps its ID but now belongs to Bob and Cy. Bob's game hasn't heard of it, because
    // its snapshots are late.
    write(Batch()
              .merge(FriendDocuments::UserGameFriendDataBase() / bob.id,
                     FriendDocuments::fields(UserGameFriendsData{{}, {{cy.id, id}}}))
              .set(FriendDocuments::UserGameFriendshipDataBase() / id,
                   FriendDocuments::fields(GameFriendshipData{id, {bob.id, cy.id}, 1, {}, {0, 0}})));
    bob.use();
    // The last argument says for whom the words are. The ID alone would still fit, and Cy would
    // read them.
    EXPECT_FALSE(await(bobs.SendChatToGameFriend(id, MessageType::ChatType, "Only for Ann", ann.id)));
    EXPECT_TRUE(chat.isOpen());
    bob.connection->hasLateSnapshots = false;
    steps(.5);
    bob.use();
    // Once the snapshot arrives, the same ID with another friend has to close the chat.
    EXPECT_FALSE(chat.isOpen());
    EXPECT_EQ(bobs.GetGameFriendshipDataWithUser(ann.id), nullptr);
    EXPECT_NE(bobs.GetGameFriendshipDataWithUser(cy.id), nullptr);
}

TEST_F(Friends, WhoHasDeletedTheirDataWaitsForNoAnswer) {
    const std::string chat = befriend();
    EXPECT_TRUE(await(friendsOf(ann).SendChatToGameFriend(chat, MessageType::ChatType, "Bye!")));
    SocialDevice cy{*this, "Cy"};
    EXPECT_TRUE(ask(cy, bob.id));
    bob.use();
    EXPECT_EQ(bobs.unreadMessages(), 1);
    EXPECT_TRUE(bobs.HasPendingRequest());

    bobs.ClearManagerData();  // as after a restart
    // The stored lists of Bob stay as they are; only the records of the two others and what his
    // game has loaded of them are gone.
    for (const std::string& id : {ann.id, cy.id}) {
        write(Batch().remove(FirebaseDocumentPaths::GetLBUserData(id)));
        AllUsers::Users().remove(id);
    }
    friendsOf(bob);
    EXPECT_EQ(bobs.userGameFriendsData.gameFriendRequests.size(), 1u);
    EXPECT_EQ(bobs.unreadMessages(), 1) << "he can still read this chat, and remove her";
    EXPECT_FALSE(bobs.HasPendingRequest()) << "no list shows this request";
}

TEST_F(Friends, WhoDeletesTheAccountLeavesNoFriendshipBehind) {
    SocialDevice cy{*this, "Cy"};
    const std::string chat = befriend();
    EXPECT_TRUE(ask(cy, ann.id));
    const DocumentPath list = FriendDocuments::UserGameFriendDataBase() / ann.id;
    auto many = friendsOf(ann).userGameFriendsData;
    // With these, Ann has 50 friends and 99 requests, 50 of them received and 49 sent. The IDs,
    // from 1000, 2000 and 3000 on, don't overlap, so each entry is a different player.
    for (int i = 1000; i < 1049; i++) {
        many.gameFriends.push_back({std::to_string(i), std::to_string(i)});
        many.gameFriendRequests.push_back({std::to_string(2 * i), ann.id, 1});
        many.gameFriendRequests.push_back({ann.id, std::to_string(3 * i), 1});
    }
    write(Batch().merge(list, FriendDocuments::fields(many)));
    steps(.2);
    int changes = 0;
    // The listening object has to stay alive, as it keeps the count going while the friendships
    // end.
    const Listening listening = documents()->listen(Query(list), [&](const Snapshot&) { changes++; });
    steps(.2);
    const Routine ending = GameFriendsManager::endAllFriendships(ann.id);
    steps(5);
    EXPECT_FALSE(ending.running());
    EXPECT_TRUE(friendsOf(ann).userGameFriendsData.gameFriendRequests.empty());
    // 149 entries in so few changes means that many of them leave Ann's list in one commit.
    EXPECT_LT(changes, 12) << "a server allows 60 changes at once, and then one in two seconds";
    // Ending them on Ann's side alone isn't enough: Bob and Cy must not keep an entry for an
    // account that is gone.
    EXPECT_TRUE(friendsOf(bob).userGameFriendsData.gameFriends.empty());
    EXPECT_TRUE(friendsOf(cy).userGameFriendsData.gameFriendRequests.empty());
    EXPECT_TRUE(stored(FriendDocuments::UserGameFriendshipDataBase() / chat).isNull());
}

TEST_F(Friends, WhatAnEarlierServerLetOthersWriteHoldsNobody) {
    const std::string chat = befriend();
    SocialDevice cy{*this, "Cy"}, dan{*this, "Dan"};
    EXPECT_TRUE(ask(cy, dan.id));
    EXPECT_TRUE(await(friendsOf(dan).AcceptGameFriendRequest(cy.id)));
    steps(.2);
    const std::string strangers = friendsOf(cy).userGameFriendsData.gameFriends.at(0).friendshipUniqueID;
    // In this test the name means the path of Ann's list and hides the manager of the fixture,
    // which is why friendsOf(ann) is used below.
    const DocumentPath anns = FriendDocuments::UserGameFriendDataBase() / ann.id;
    // Bob has put himself into Ann's chat with another, or her entry for him names a chat of strangers.
    write(Batch().merge(
        FriendDocuments::UserGameFriendshipDataBase() / chat,
        FriendDocuments::fields(GameFriendshipData{chat, {cy.id, ann.id, bob.id}, 1, {{cy.id, 9, 2, "Hi"}}, {0, 0}})));
    // Loads the chat afresh. Bob is its third member now, and a chat of three must not pass as the
    // one between Ann and him.
    friendsOf(ann).ClearManagerData();
    EXPECT_EQ(friendsOf(ann).GetGameFriendshipDataWithUser(bob.id), nullptr);
    write(Batch().merge(anns, FriendDocuments::fields(UserGameFriendsData{{}, {{bob.id, strangers}}})));
    steps(.2);
    // Removing Bob has to succeed although the entry leads to the chat of Cy and Dan, and it has
    // to take away the entry without touching that chat.
    EXPECT_TRUE(await(friendsOf(ann).RemoveFriend(bob.id)));
    steps(.2);
    EXPECT_FALSE(friendsOf(ann).IsUserFriend(bob.id));
    EXPECT_FALSE(stored(FriendDocuments::UserGameFriendshipDataBase() / strangers).isNull());
}

TEST_F(Friends, FriendsOfTheSocialNetworkNeedNoRequest) {
    // Stands in for the profiles of the social network and derives each ID from the player's, so
    // it fits the records written below.
    struct Profiles : SocialProfiles {
        std::string fbUserIDOf(const std::string& id) const override { return "fb" + id; }
    };
    write(Batch()
              .update(FirebaseDocumentPaths::GetLBUserData(ann.id), {{"FBUserID", "fb" + ann.id}})
              .update(FirebaseDocumentPaths::GetLBUserData(bob.id), {{"FBUserID", "fb" + bob.id}}));
    ann.use();
    provide<SocialProfiles>(std::make_unique<Profiles>());
    // Ann's connection now also carries her identity in the network. With that and the list of
    // friends below, she can add Bob without a request.
    documents()->actAs({"Ann's device", {{"Facebook", "fb" + ann.id, ""}}, ann.id});
    state<facebookLoginScript>().fbFriendsDataList = {{"fb" + bob.id}};
    EXPECT_TRUE(await(anns.AddNewGameFriend(bob.id)));
    steps(.2);
    EXPECT_TRUE(bobs.IsUserFriend(ann.id));
    ann.use();
    ASSERT_EQ(HelperFunctions::getFacebookFriends().size(), 1) << "the other isn't loaded";
    EXPECT_EQ(HelperFunctions::getFacebookFriends()[0]->ID, bob.id);
}

TEST_F(Friends, AFailureAnswersAndChangesNothing) {
    ann.use();
    const auto sent = anns.SendFriendRequest(bob.id);
    // Set only after the request has begun, so the failure hits a later step than one set before
    // it would.
    ann.connection->failures = 1;  // the commit
    EXPECT_FALSE(await(sent));
    ann.connection->offline = true;
    EXPECT_FALSE(await(anns.SendFriendRequest(bob.id)));
    ann.connection->offline = false;
    // Time for anything left over to be sent after all. A request that was answered with false
    // must not reach Bob later.
    steps(1);
    EXPECT_FALSE(bobs.HasPendingRequest());
}

}  // namespace
