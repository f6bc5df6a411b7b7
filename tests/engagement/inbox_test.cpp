/*
 * Tests the inbox on several devices that share one store. Operators send messages into the store,
 * LoadInboxMessages lists them, and MakeUserMessageRewardClaimed records a claim and pays coins
 * into the save of the device in use. The device is chosen with use(), so the handler, the
 * preferences and coins() belong to the one chosen last. Claims whose answer got lost are noted in
 * the preferences, and payNotedClaims settles them later. Notes of the game itself join the same
 * list through AddMessage, and the popup tests check what the cards finally show.
 */
#include "connection/cloud.h"
#include "core/store/my_db.h"
#include "engagement/inbox/inbox_handler.h"
#include "engagement/inbox/inbox_panel_controller.h"
#include "engagement/inbox/operator_mail.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/current_user.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

struct InboxTest : SocialTest {
    // Two devices carry the name Ann, so one player can claim on both, while Bob is a second
    // player in the same store.
    SocialDevice ann{*this, "Ann"}, annsTablet{*this, "Ann"}, bob{*this, "Bob"};

    // Sends as an operator and waits until the store has accepted the message. The time also gives
    // the message its text and its id, so tests with several messages need different times.
    InboxMessage send(int64_t time, std::vector<InboxRewardDataType> rewards = {{int(RewardType::Coin), 50}},
                      const std::string& platform = "Android") {
        InboxMessage message{.messageSendTime = time,
                             .messageText = "Message " + std::to_string(time),
                             .messageRewardData = std::move(rewards),
                             .sendTo = {platform}};
        EXPECT_TRUE(await(SendInboxMessageTo(*operatorOf(store), message)));
        return message;
    }
    InboxClaim claim(const InboxMessage& message) {
        return await(state<InboxHandler>().MakeUserMessageRewardClaimed(message));
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
    // Looks in the player's own claims document, which has a field named after the message's id.
    bool isStored(const SocialDevice& player, const InboxMessage& message) {
        return stored(FirebaseDocumentPaths::getInboxClaims(player.id)).has(message.id());
    }
};

TEST_F(InboxTest, ListsThePlatformsMessagesNewestFirstAndSkipsBrokenOnes) {
    // Sent out of order, so that the expected order can't come from the order of arrival.
    for (int64_t time : {11, 33, 22}) send(time);
    send(44, {}, "IOS");
    const auto broken = [](const char* id) { return FirebaseDocumentPaths::GetInboxDocument(id); };
    // One has a word where the time belongs, the other names no platform to be sent to. Neither
    // may keep the valid messages from loading.
    write(Batch()
              .set(broken("55"), {{"messageSendTime", "soon"}})
              .set(broken("66"), {{"messageSendTime", 66}, {"sendTo", Data::List{}}}));
    ann.use();
    state<InboxHandler>().AddMessage({.messageText = "A note"});
    state<InboxHandler>().AddMessage({.messageText = "A note"});
    // The function tells whether the request still stands. It returns false here, so the text must
    // be missing from the list.
    state<InboxHandler>().AddMessage({.messageText = "An answered request"}, [] { return false; });
    ASSERT_TRUE(await(state<InboxHandler>().LoadInboxMessages()));
    std::string texts;
    for (const auto& message : state<InboxHandler>().messages()) texts += message.messageText + ", ";
    EXPECT_EQ(texts, "Message 33, Message 22, Message 11, A note, ");
}

TEST_F(InboxTest, TheRequestOfANamesakeWhoHasWithdrawnItHidesNoOther) {
    ann.use();
    bool hasWithdrawn = false;
    // The function reads the variable by reference, so the request can be withdrawn after it was
    // added.
    state<InboxHandler>().AddMessage({.messageText = "Ben asks"}, [&] { return !hasWithdrawn; });
    state<InboxHandler>().AddMessage({.messageText = "Ben asks"}, [] { return true; });
    EXPECT_EQ(state<InboxHandler>().messages().size(), 1U);
    // The first request now drops out and its twin takes its place. That works only if the twin
    // was kept while it was hidden, and not thrown away as a duplicate.
    hasWithdrawn = true;
    EXPECT_EQ(state<InboxHandler>().messages().size(), 1U);
}

TEST_F(InboxTest, AMessagePaysEachPlayerOnceAlsoOnTwoDevicesAtOnce) {
    const InboxMessage message = send(11);
    ann.use();
    const int before = coins();
    // Both claims begin before either is awaited, so they are under way together. The test leaves
    // open which device wins: exactly one may be Paid, and the 50 coins must arrive on that device
    // and not on the other.
    const auto first = state<InboxHandler>().MakeUserMessageRewardClaimed(message);
    annsTablet.use();
    const int beforeOnTablet = coins();
    const auto second = state<InboxHandler>().MakeUserMessageRewardClaimed(message);
    const InboxClaim one = await(first), two = await(second);
    EXPECT_NE(one, two);
    EXPECT_EQ(coins() - beforeOnTablet, two == InboxClaim::Paid ? 50 : 0);
    ann.use();
    EXPECT_EQ(coins() - before, one == InboxClaim::Paid ? 50 : 0);
    EXPECT_EQ(claim(message), InboxClaim::TakenBefore);
    bob.use();
    EXPECT_EQ(claim(message), InboxClaim::Paid);
    EXPECT_TRUE(isStored(ann, message) && isStored(bob, message));
    EXPECT_EQ(stored(message.document()), toData(message));  // however many have claimed it
}

TEST_F(InboxTest, AnotherAccountOnTheSameSaveIsNotPaidAgain) {
    const InboxMessage message = send(11);
    ann.use();
    EXPECT_FALSE(InboxHandler::isClaimed(message));
    EXPECT_EQ(claim(message), InboxClaim::Paid);
    // Signs another account in on the same device. The save stays, and with it the knowledge that
    // this message has been paid.
    ann.signIn(*this, "Bob");
    EXPECT_NE(Identity::saveId(), ann.id);
    const int before = coins();
    EXPECT_TRUE(InboxHandler::isClaimed(message));
    EXPECT_EQ(claim(message), InboxClaim::TakenBefore);
    EXPECT_EQ(coins(), before);
}

TEST_F(InboxTest, RewardsThatTheGameCannotStoreOfferNoClaim) {
    // One unusable reward spoils the whole message: in the last case the 5 coins are not offered
    // either, because the diamonds beside them are negative.
    for (const auto& rewards :
         std::vector<std::vector<InboxRewardDataType>>{{},
                                                       {{999, 5}},
                                                       {{int(RewardType::NormalHeart), 5}},  // lives refill instead
                                                       {{int(RewardType::Coin), 0}},
                                                       {{int(RewardType::Coin), 5}, {int(RewardType::Diamond), -5}}})
        EXPECT_TRUE(send(11, rewards).rewards().empty());
    ann.use();
    EXPECT_EQ(claim(send(11, {{999, 5}})), InboxClaim::Failed);
}

/// The answer to the claim is lost, so the game can't know at first whether the store has accepted it.
TEST_F(InboxTest, AClaimThatTheStoreAcceptedIsPaidLater) {
    const InboxMessage accepted = send(11), refused = send(22);
    ann.use();
    const int before = coins();
    // Writes the notes that two unanswered claims of 50 coins would leave in the preferences.
    SPrefs::SetString("InboxNotedClaims", R"([{"message":"11","player":")" + ann.id +
                                              R"(","rewards":[{"rewardType":"Coin","Amount":50}]},)" +
                                              R"({"message":"22","player":")" + ann.id +
                                              R"(","rewards":[{"rewardType":"Coin","Amount":50}]}])");
    // Marks just message 11 as claimed, through the list in the message itself. Message 22 stays
    // unclaimed in the store, so its note must pay nothing.
    write(Batch().update(accepted.document(), {{"claimedBy", Data::List{ann.id}}}));
    ann.signIn(*this, "Bob");  // another player of the device, who can't see her claim
    state<InboxHandler>().payNotedClaims();
    steps(1);
    ann.signIn(*this, "Ann");
    // The second round must find nothing left to pay: the balance rises by 50, not by 100.
    for (int times = 0; times < 2; times++) {
        state<InboxHandler>().payNotedClaims();
        steps(1);
    }
    EXPECT_EQ(coins(), before + 50);
    EXPECT_EQ(claim(refused), InboxClaim::Paid);
}

TEST_F(InboxTest, AClaimThatIsRepeatedWhileTheGameAsksForItIsPaid) {
    const InboxMessage message = send(11);
    ann.use();
    const int before = coins();
    // Makes one request fail, so that the claim ends unpaid and is left for payNotedClaims.
    ann.connection->failures = 1;
    EXPECT_NE(claim(message), InboxClaim::Paid);
    ann.connection->delay = .3;
    state<InboxHandler>().payNotedClaims();
    // 0.1 is shorter than the delay of 0.3, so the question about the claim is still open when the
    // player claims again. The result of that claim is not checked, as either way may pay; what
    // counts is that the 50 coins come once.
    steps(.1);
    claim(message);
    steps(1);
    EXPECT_EQ(coins(), before + 50);
}

TEST_F(InboxTest, ASignOutWhileTheGameAsksForAClaimLosesNoReward) {
    const InboxMessage accepted = send(11);
    ann.use();
    const int before = coins();
    SPrefs::SetString("InboxNotedClaims", R"([{"message":"11","player":")" + ann.id +
                                              R"(","rewards":[{"rewardType":"Coin","Amount":50}]}])");
    write(Batch().update(accepted.document(), {{"claimedBy", Data::List{ann.id}}}));
    ann.connection->delay = .2;
    state<InboxHandler>().payNotedClaims();
    // Stops halfway through the delay of 0.2, so the answer arrives after the sign-out. The note
    // must outlive this, since the reward is paid when Ann is back.
    steps(.1);
    state<SignInFlow>().signOut(SignInPlatform::Google);
    steps(1);
    ann.connection->delay = 0;
    ann.signIn(*this, "Ann");
    state<InboxHandler>().payNotedClaims();
    steps(1);
    EXPECT_EQ(coins(), before + 50);
}

TEST_F(InboxTest, PlayersMayOnlyAddThemselvesToTheClaims) {
    const InboxMessage message = send(11);
    ann.use();
    // Commits as the player of the device in use, here Ann, and returns whether the store accepted
    // the write.
    const auto mayWrite = [&](const Batch& batch) { return bool(await(documents()->commit(batch))); };
    const DocumentPath path = message.document();
    EXPECT_FALSE(mayWrite(Batch().set(FirebaseDocumentPaths::GetInboxDocument("12"), toData(message).map())));
    EXPECT_FALSE(mayWrite(Batch().remove(path)));
    EXPECT_FALSE(mayWrite(Batch().update(path, {{"messageText", "Free diamonds!"}})));
    EXPECT_FALSE(mayWrite(Batch().update(path, {{"claimedBy", Data::List{bob.id}}})));
    // Refused although her own id is in the list, because it would add Bob as well.
    EXPECT_FALSE(mayWrite(Batch().update(path, {{"claimedBy", Data::List{ann.id, bob.id}}})));
    EXPECT_TRUE(mayWrite(Batch().update(path, {{"claimedBy", Data::List{ann.id}}})));
    // Must come after the accepted write: now her id is in the list, so this is a real attempt to
    // take a claim back.
    EXPECT_FALSE(mayWrite(Batch().update(path, {{"claimedBy", Data::List{}}})));
}

TEST_F(InboxTest, TheCardsFollowTheEvents) {
    ann.use();
    auto& popup = create("engagement/inbox/popup", create("ui/popup_layer", world().scene()));
    popup.need<InboxPanelController>().OpenPanel();
    steps(1);
    // Reports a state of an event, lets the popup catch up and returns how many reward cards it
    // then has.
    const auto cardsAfter = [&](const char* event, EventStatus status) {
        state<InboxEventCards>().OnEventDataUpdate({.eventName = event, .status = status, .eventAction = [] {}});
        steps(1);
        return popup.allInChildren<RewardCollectCard>(true).size();
    };
    EXPECT_EQ(cardsAfter("Lava Quest", EventStatus::active), 1u);
    EXPECT_EQ(cardsAfter("Dice", EventStatus::active), 2u);
    // A new state of an event that already has a card changes no count. Adding a card per report
    // would give 3.
    EXPECT_EQ(cardsAfter("Lava Quest", EventStatus::canCollect), 2u);
    EXPECT_EQ(cardsAfter("Lava Quest", EventStatus::completed), 1u);
    EXPECT_EQ(cardsAfter("Dice", EventStatus::completed), 0u);
}

/// Strangers could write adverts into the player's mail with their names and those of teams.
TEST_F(InboxTest, OnlyTheLettersOfOperatorsHaveLineBreaks) {
    // In a raw string this is a backslash followed by an n, not a line break. The operator's
    // letter must turn the pair into a real break.
    const InboxMessage letter{.messageSendTime = 11, .messageText = R"(One\nTwo)", .sendTo = {"Android"}};
    ASSERT_TRUE(await(SendInboxMessageTo(*operatorOf(store), letter)));
    ann.use();
    // The team's id stands before the first colon and its name after it. This name has a colon of
    // its own, which must survive the split.
    CurrentUser::User()->IsUserRemovedBytheLeader = R"(7:Three\nFour: Five)";
    state<InboxHandler>().AddMessage({.messageText = R"(Six\nSeven has sent you a friend request)"});
    auto& popup = create("engagement/inbox/popup", create("ui/popup_layer", world().scene()));
    popup.need<InboxPanelController>().OpenPanel();
    popup.need<InboxPanelController>().OnPanelButtonClick(2);
    steps(1);
    std::string texts;
    for (const InboxMessageCard* card : popup.allInChildren<InboxMessageCard>()) texts += card->messageText->text;
    // The first text has a real line break, while the raw ones still have the backslash and the n,
    // as names from players are shown unchanged.
    for (const char* text : {"One\nTwo", R"(Three\nFour: Five)", R"(Six\nSeven)"})
        EXPECT_NE(texts.find(text), texts.npos) << text;
}

TEST_F(InboxTest, TheNoteOfARemovalHasTheNameThatTheTeamHadThen) {
    ann.use();
    EXPECT_TRUE(await(state<APIHandler>().load()));
    // The team with id 7 is known under a newer name, so a card that looked the name up by id
    // would show the wrong one.
    const auto team = std::make_shared<TeamDetail>(Data::Map{{"TeamName", "Now"}}, "7");
    AllTeams::AddOrUpdateTeamToAllTeam(team);
    CurrentUser::User()->IsUserRemovedBytheLeader = "7:Then";
    auto& popup = create("engagement/inbox/popup", create("ui/popup_layer", world().scene()));
    popup.need<InboxPanelController>().OpenPanel();
    popup.need<InboxPanelController>().OnPanelButtonClick(2);
    steps(1);
    const auto cards = popup.allInChildren<InboxMessageCard>();
    ASSERT_EQ(cards.size(), 1U);
    EXPECT_NE(cards.front()->messageText->text.find("Then"), std::string::npos);
}

TEST_F(InboxTest, ALateClaimHasNotFailed) {
    const InboxMessage message = send(11);
    ann.use();
    ann.connection->delay = 7;
    const auto claimed = state<InboxHandler>().MakeUserMessageRewardClaimed(message);
    // 11 is longer than one delay of 7, and still the claim must be open and not Failed. It is
    // Paid once the answers are in.
    steps(11);
    EXPECT_FALSE(claimed.given());
    EXPECT_EQ(await(claimed), InboxClaim::Paid);
}

TEST_F(InboxTest, AnswersWithoutAConnection) {
    ann.use();
    ann.connection->offline = true;
    // Built by hand, not sent: without a connection the claim has to end in Failed rather than
    // wait, whatever the message offers.
    const InboxMessage message{.messageSendTime = 11, .messageRewardData = {{int(RewardType::Coin), 5}}};
    EXPECT_FALSE(await(state<InboxHandler>().LoadInboxMessages()));
    EXPECT_EQ(claim(message), InboxClaim::Failed);
}

}  // namespace
