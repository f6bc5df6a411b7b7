/*
 * Runs two devices against one document store and checks which save each of them ends up with as
 * players sign in, sign out, fail or ask at the same moment. A test starts a request on one
 * device, and await or settle then steps both until it is answered. Preferences and state belong
 * to the device in use, so the helpers choose one before they touch either. Save ids are handed
 * out in order from 1, and the expected numbers follow from who asked first. Failures are set on a
 * device's own connection or on its internet state. The last test checks the parsing of addresses
 * without any device.
 */
#include "accounts/account_keys.h"
#include "accounts/identity/registered_accounts.h"
#include "accounts/identity/save_ids.h"
#include "accounts/sign_in/google_sign_in.h"
#include "accounts/sign_in/local_accounts.h"
#include "accounts/sign_in/social_login.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/access/save_access.h"
#include "support/temp_folder.h"
#include "support/test_device.h"

using namespace vantorel;
using enum SignInPlatform;

namespace {

const std::string Ann = "ann@example.com", Bob = "bob@example.com";

struct SignIn : testing::Test {
    std::shared_ptr<DocumentStore> store = openDocumentStore();
    // Both join the same store but have different keys, from which the store tells the devices
    // apart. The store is declared first because it has to exist before them.
    TestDevice tablet{store, "tablet-key"}, phone{store, "phone-key"};

    /// Runs both devices until the answer is given, and a little longer. Leaves `device` in use.
    template <class T>
    T await(TestDevice& device, const Answer<T>& answer) {
        device.use();
        std::optional<T> result;
        // The routine writes to the local result above, so it has to be stopped before this
        // function returns, even when no answer came.
        Routine waiting = run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        // 400 frames of .05 seconds make 20 seconds of game time. Both devices move, so that a
        // request of the other one can go on meanwhile.
        for (int frame = 0; frame < 20 * 20 && !result; frame++) stepBoth();
        EXPECT_TRUE(result) << "no answer within 20 seconds";
        for (int frame = 0; frame < 3; frame++) stepBoth();
        // stepBoth ends with the tablet, so the device that was asked for is chosen again for the
        // checks that follow.
        device.use();
        waiting.stop();
        // Without an answer the caller gets an empty value and the test goes on, already marked as
        // failed.
        return result.value_or(T());
    }
    void stepBoth() {
        phone.step(.05);
        tablet.step(.05);
    }
    // Two seconds of game time for both devices, for work that has no answer to wait for.
    void settle(TestDevice& device) {
        for (int frame = 0; frame < 40; frame++) stepBoth();
        device.use();
    }

    // Starts a sign-in without stepping, so that a test can have two under way at once. It
    // replaces the queue, which leaves no answer over from an earlier attempt.
    static Answer<SignInResult> begin(TestDevice& device, const std::string& account, SignInPlatform with = Google) {
        device.use();
        state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {account, "Ann the Magnificent", "", "t0ken"}}};
        return state<SignInFlow>().signIn(with);
    }
    bool signIn(TestDevice& device, const std::string& account, SignInPlatform with = Google) {
        return bool(await(device, begin(device, account, with)));
    }
    std::string becomeGuest(TestDevice& device) {
        device.use();
        return await(device, state<SignInFlow>().fetchGuestId());
    }
    // Asks with the reader's own rights. The result is null when the mapping does not exist and
    // also when this device may not read it, and the tests use it for both.
    Data mapping(TestDevice& reader, const std::string& saveId) {
        reader.use();
        return await(reader, documents()->get(saveMappings() / saveId)).value.fields;
    }
    // Looks at the device in use, so call it after that device has been chosen.
    static void expectNoAccountKeys() {
        EXPECT_FALSE(Identity::isSignedIn());
        for (const char* key : {"Google", "Login_UserID", "UserUniqueIDForDataSave", "Login_UserName", "LoggedInDate"})
            EXPECT_FALSE(SPrefs::HasKey(key)) << key;
    }
};

TEST_F(SignIn, GuestsWhoAskAtOnceGetDifferentIdsAndKeepThem) {
    tablet.use();
    // The tablet's request is left open while the phone asks for its own, so the two compete.
    // Either may get 1, hence the comparison as a set.
    const auto tabletsId = state<SignInFlow>().fetchGuestId();
    const std::set<std::string> ids{becomeGuest(phone), await(tablet, tabletsId)};
    EXPECT_EQ(ids, (std::set<std::string>{"1", "2"}));

    const std::string first = Identity::saveId();
    EXPECT_FALSE(Identity::isSignedIn());
    // Emptied preferences are like a new installation. The id comes back all the same, because the
    // store finds it by the device.
    SPrefs::DeleteAll();
    EXPECT_EQ(becomeGuest(tablet), first);
}

TEST_F(SignIn, AGuestIdThatCouldNotBeDrawnIsAskedForAgain) {
    phone.use();
    // The first request fails and is answered with an empty id. The offline half minute makes the
    // later attempts fail too, and once the connection is back an id has to come within a minute,
    // without anybody asking.
    phone.connection->failures = 1;
    EXPECT_EQ(await(phone, state<SignInFlow>().fetchGuestId()), "");
    phone.connection->offline = true;
    for (int second = 0; second < 30; second++) phone.step(1);
    EXPECT_EQ(Identity::saveId(), "");
    phone.connection->offline = false;
    for (int second = 0; second < 60 && Identity::saveId().empty(); second++) phone.step(1);
    EXPECT_EQ(Identity::saveId(), "1");
    // Once there is an id the repeated asking has to end: the count stays the same for 15 minutes.
    const int queries = phone.connection->queries;
    for (int second = 0; second < 900; second++) phone.step(1);
    EXPECT_EQ(phone.connection->queries, queries);
}

TEST_F(SignIn, AnAccountTakesOverTheGuestsSaveAndAnotherDeviceFindsIt) {
    becomeGuest(phone);
    ASSERT_TRUE(signIn(phone, Ann));
    EXPECT_TRUE(Identity::isSignedIn());
    // The name is cut to its first 12 characters.
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Ann the Magn");
    EXPECT_EQ(phone.synced, std::vector<std::string>{"1"});

    // The tablet has a guest save of its own, number 2, and changes to Ann's on signing in. The
    // mapping of save 1 keeps the phone as its device, and the tablet lets go of save 2.
    EXPECT_EQ(becomeGuest(tablet), "2");
    ASSERT_TRUE(signIn(tablet, Ann));
    EXPECT_EQ(Identity::saveId(), "1");
    EXPECT_EQ(mapping(tablet, "1"), Data(Data::Map{{"Device", deviceIdOf("phone-key")}, {"Google", Data::List{Ann}}}));
    EXPECT_TRUE(mapping(tablet, "2").isNull()) << "the tablet is still bound to its guest save";
}

TEST_F(SignIn, TwoDevicesThatRegisterOneAccountAtOnceShareASave) {
    becomeGuest(tablet);
    // Begun but not awaited, so the tablet registers Ann during the steps that the phone's sign-in
    // takes. Whichever comes second has to adopt the save of the first.
    const auto onTablet = begin(tablet, Ann);
    ASSERT_TRUE(signIn(phone, Ann));
    const std::string phonesId = Identity::saveId();
    ASSERT_TRUE(await(tablet, onTablet));
    EXPECT_EQ(Identity::saveId(), phonesId);
}

TEST_F(SignIn, TheNextAccountOnADeviceGetsItsOwnSave) {
    // Bob gets save 1 on the tablet and Ann save 2 on the phone, so the next new account must get
    // 3. Signing in again later has to find 1 and 2 and draw no new number.
    signIn(tablet, Bob);
    signIn(phone, Ann);
    GoogleSignInDemo::SignOutFromGoogle();
    EXPECT_FALSE(SPrefs::HasKey(AccountKeys::UserUniqueIDForDataSave));

    signIn(phone, "cat@example.com");
    EXPECT_EQ(Identity::saveId(), "3");
    EXPECT_EQ(mapping(phone, "3"),
              Data(Data::Map{{"Device", deviceIdOf("phone-key")}, {"Google", Data::List{"cat@example.com"}}}));
    // The phone is now bound to Cat's save, and with that it loses its right to Ann's.
    EXPECT_TRUE(mapping(phone, "2").isNull()) << "Cat may read Ann's save";
    GoogleSignInDemo::SignOutFromGoogle();
    signIn(phone, Bob);
    EXPECT_EQ(Identity::saveId(), "1");
    GoogleSignInDemo::SignOutFromGoogle();
    signIn(phone, Ann);
    EXPECT_EQ(Identity::saveId(), "2");
}

TEST_F(SignIn, AfterASignOutTheNextPlayerHasAnotherSave) {
    const std::string anns = becomeGuest(phone);
    ASSERT_TRUE(signIn(phone, Ann));
    phone.connection->offline = true;  // the lookup of a guest id fails at first
    GoogleSignInDemo::SignOutFromGoogle();
    // The id is gone at once, before any request is answered, so nothing can be written to Ann's
    // save in between.
    EXPECT_EQ(Identity::saveId(), "");
    settle(phone);
    phone.connection->offline = false;
    for (int second = 0; second < 60 && Identity::saveId().empty(); second++) phone.step(1);
    // The phone must not be recognised as the holder of save 1 any more, or the next guest would
    // be given Ann's save.
    EXPECT_EQ(Identity::saveId(), "2");
    EXPECT_TRUE(mapping(phone, anns).isNull()) << "a guest could read Ann's save, and delete it";

    // The guest's save goes, and the phone finds Ann's again when the game is newly installed.
    ASSERT_TRUE(signIn(phone, Ann));
    EXPECT_EQ(Identity::saveId(), anns);
    EXPECT_TRUE(mapping(phone, "2").isNull());
    SPrefs::DeleteAll();
    // Makes Identity notice the emptied preferences, as a fresh start would.
    state<Identity>().refresh();
    EXPECT_EQ(becomeGuest(phone), anns);
}

TEST_F(SignIn, AGuestLeavesTheSaveOfTheAccountThatSignedOutInAnEarlierVersion) {
    const std::string anns = becomeGuest(phone);
    signIn(phone, Ann);
    // Builds what such a version left behind: no account, but the account's save remembered as the
    // device's own. After the restart the guest has to get a new number and not this one.
    SPrefs::DeleteKey("Google");
    SPrefs::SetString(DBKeys::Device_UserID, anns);
    phone.restart();
    for (int second = 0; second < 60 && Identity::saveId().empty(); second++) phone.step(1);
    EXPECT_EQ(Identity::saveId(), "2");
}

TEST_F(SignIn, AFailureIsAnsweredInTimeAndLeavesAGuestWithoutANewSave) {
    signIn(tablet, Ann);
    const std::map<std::string, std::function<void()>> troubles{
        {"the lookup fails", [&] { phone.connection->failures = 1; }},
        {"the store never answers", [&] { phone.connection->delay = 60; }},
        {"the device is offline", [] { state<InternetConnection>().setOnline(false); }},
    };
    for (const auto& [name, cause] : troubles) {
        SCOPED_TRACE(name);
        phone.use();
        cause();
        EXPECT_EQ(await(phone, begin(phone, Ann)).status, SignInStatus::Failed);
        expectNoAccountKeys();
        phone.connection->delay = 0;
        state<InternetConnection>().setOnline(true);
    }
    EXPECT_TRUE(phone.synced.empty());
    // Lets the requests that were held back for a minute run out. Ann has save 1 from the tablet,
    // so a guest id of 2 shows that none of the failed attempts used up a number.
    phone.step(60);
    EXPECT_EQ(becomeGuest(phone), "2");
}

TEST_F(SignIn, NothingIsStoredOrAnsweredBeforeTheSaveIdIsSettled) {
    phone.connection->delay = 1;
    state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {Ann}}};
    std::vector<std::string> idsAtCallback;
    // The callback notes the save id of the very moment it is called, which shows whether the id
    // was there before the answer.
    GoogleSignInDemo::GoogleSignWithCallback(
        [&](bool success) { idsAtCallback.push_back(success ? Identity::saveId() : "failed"); });
    // While one sign-in is running, another is turned away at once and does not disturb the first.
    EXPECT_EQ(await(phone, state<SignInFlow>().signIn(Google)).status, SignInStatus::Cancelled);  // a second tap
    settle(phone);
    expectNoAccountKeys();
    EXPECT_TRUE(idsAtCallback.empty());

    // Four more seconds let the slow requests finish. A single entry shows that the callback ran
    // once.
    for (int i = 0; i < 2; i++) settle(phone);
    EXPECT_EQ(idsAtCallback, std::vector<std::string>{"1"});
}

TEST_F(SignIn, ACancelledSignInAndAUserWithoutAnIdSignNobodyIn) {
    // Nothing is queued for the provider here, and that counts as cancelled. A user with an empty
    // id is a failure instead.
    EXPECT_EQ(await(phone, state<SignInFlow>().signIn(Google)).status, SignInStatus::Cancelled);
    EXPECT_EQ(await(phone, begin(phone, "")).status, SignInStatus::Failed);
    expectNoAccountKeys();
}

TEST_F(SignIn, ADeniedSaveIdIsReplacedByANewGuestId) {
    becomeGuest(phone);
    signIn(phone, Ann);
    signIn(tablet, Ann);
    // Removes the id on the tablet while the phone still uses it, so number 1 is taken out of use
    // for good.
    EXPECT_TRUE(await(tablet, state<FirebaseUniqueIDManager>().Delete("1")));

    phone.use();
    // A denial may arrive late and concern an id the phone no longer has. It must not sign the
    // player out. The denial of the current id drops both account and id at once, and a new guest
    // id follows.
    state<Identity>().onSaveIdDenied.raise("7");  // an id that is no longer in use
    EXPECT_TRUE(Identity::isSignedIn());
    state<Identity>().onSaveIdDenied.raise("1");
    EXPECT_FALSE(Identity::isSignedIn());
    EXPECT_EQ(Identity::saveId(), "");
    settle(phone);
    EXPECT_EQ(Identity::saveId(), "2");
}

TEST_F(SignIn, ASilentSignInKeepsTheSaveWithoutASyncOrSignsOut) {
    EXPECT_FALSE(GoogleSignInDemo::SilentlySigninIfLastLoggedInAsGoogleUser());
    signIn(phone, Ann);
    SPrefs::SetInt("AvtarKey", 3);
    // Two answers for the two silent attempts below, a changed name first and then a failure.
    state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {Ann, "Annie"}}, {SignInStatus::Failed}};
    EXPECT_TRUE(GoogleSignInDemo::SilentlySigninIfLastLoggedInAsGoogleUser());
    settle(phone);
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annie");
    EXPECT_EQ(SPrefs::GetInt("AvtarKey"), 3);
    // The one sync is that of the first sign-in. The silent one took over the new name but kept
    // the avatar and asked for no sync.
    EXPECT_EQ(phone.synced.size(), 1u);

    GoogleSignInDemo::SilentlySigninIfLastLoggedInAsGoogleUser();
    settle(phone);
    EXPECT_FALSE(Identity::isSignedIn());
}

TEST_F(SignIn, AppleNeedsIos) {
    EXPECT_FALSE(signIn(phone, "apple-1", Apple));
    // Applies to the phone, which signIn has left in use. The first attempt failed on the system
    // alone, as the second has the same answer queued.
    platform().system = Platform::System::iOS;
    EXPECT_TRUE(signIn(phone, "apple-1", Apple));
    EXPECT_TRUE(Identity::isSignedIn());
    EXPECT_EQ(SPrefs::GetString(AccountKeys::AppleUserId), "apple-1");
    state<SignInFlow>().signOut(Apple);
    EXPECT_FALSE(SPrefs::HasKey(AccountKeys::UserUniqueIDForDataSave));
}

TEST_F(SignIn, TheSocialNetworkOnlyLinksAProfile) {
    EXPECT_FALSE(signIn(tablet, "fb-bob", Facebook));  // it has no provider
    UseSocialProvider.set(true);
    EXPECT_TRUE(signIn(tablet, "fb-bob", Facebook));
    EXPECT_FALSE(Identity::isSignedIn());
    EXPECT_TRUE(tablet.synced.empty());

    signIn(phone, Ann);
    // Turns a player id into a social id. Player 6 becomes fb-6, which is among the test friends,
    // while fb-7 is not.
    struct Profiles : SocialProfiles {
        std::string fbUserIDOf(const std::string& playerId) const override { return "fb-" + playerId; }
    };
    provide<SocialProfiles>(std::make_unique<Profiles>());
    UseSocialProvider.set(true);
    UseTestAccounts.set(true);
    applySettings({"accounts.testFriends=fb-5 fb-6"});
    auto& social = state<facebookLoginScript>();
    // The friends are known only after the login, so the same question is answered with yes
    // further down.
    EXPECT_FALSE(social.IsFbFriend("6"));
    // Copies of an Answer share one result, so what the callback gives to its copy reaches the one
    // that is awaited.
    const Answer<FBUserData> user;
    social.ModifyFBLogin([user](const FBUserData& data) { user.give(data); });
    EXPECT_TRUE(await(phone, user).UserName.starts_with("PUser"));
    EXPECT_EQ(mapping(phone, "2")["Facebook"], Data(Data::List{"0000000000000"}));
    EXPECT_TRUE(social.IsFbFriend("6"));
    EXPECT_FALSE(social.IsFbFriend("7"));

    int unlinked = 0;
    state<SignInFlow>().onSocialProfileUnlinked.listen([&] { unlinked++; });
    // Logging out of the network announces the unlinking once and leaves the Google account signed
    // in.
    social.LogOut();
    EXPECT_EQ(unlinked, 1);
    EXPECT_TRUE(Identity::isSignedIn());
}

TEST_F(SignIn, ATestersLogShowsNoKeyTokenOrAddress) {
    // Declared outside the block of the game, so that the folder outlives the game that logs into
    // it.
    const TempFolder testerFolder;
    // Puts the two test devices aside, as this test runs a game of its own.
    makeCurrent(nullptr);
    testing::internal::CaptureStderr();
    {
        Game game;
        platform().testerFolders = {testerFolder.path};
        UseScriptedProvider.set(true);
        state<Identity>().start("s3cret");
        state<SignInFlow>().start([](const std::string&, const std::function<void()>& done) { done(); });
        // The list breaks off in the middle, so reading it fails. Bob's address must not reach the
        // log on that path either.
        SPrefs::SetString(AccountKeys::EmailEntrysForDBDocument, "[\"" + Bob);
        state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {Ann, "", "", "t0ken"}}};
        state<SignInFlow>().signIn(Google);
        for (int frame = 0; frame < 30; frame++) game.step(.05);
        EXPECT_FALSE(EmailIDsEntriesInLocal().IsNeedToDoEntryInServer(Ann));
        state<FirebaseUniqueIDManager>().AddPlatformEntryInUniqueID("1", {Google, Ann});
        for (int frame = 0; frame < 30; frame++) game.step(.05);
    }
    // Read after the game has ended, so that its last words are included.
    const std::string log = testing::internal::GetCapturedStderr();
    // These two lines prove that the sign-in was logged at all. With an empty log the search for
    // secrets would succeed and show nothing.
    EXPECT_NE(log.find("GenerateAndGetUniqueId"), log.npos);
    EXPECT_NE(log.find("It exits....1"), log.npos);
    for (const char* secret : {"s3cret", "t0ken", "@example.com"}) EXPECT_EQ(log.find(secret), log.npos) << log;
}

TEST_F(SignIn, AccountKeysOfAnEarlyReleaseAreDropped) {
    signIn(phone, Ann);
    // Without this mark the account keys count as those of an early release, and the next refresh
    // removes them.
    SPrefs::DeleteKey(DBKeys::IsNewFormat);
    state<Identity>().refresh();
    EXPECT_FALSE(Identity::isSignedIn());
    EXPECT_FALSE(SPrefs::HasKey("Google"));
}

TEST(LocalAccounts, AnAddressIsCheckedAndNormalised) {
    // Spaces around the address go and capitals become small, so that one address typed in two
    // ways names the same account.
    EXPECT_EQ(parseAddress(" Ann.Lee@Example.COM "), "ann.lee@example.com");
    for (const char* invalid :
         {"", "ann", "ann.lee@example", "@example.com", "ann@.com", "ann@example.", "a@b@c.de", "a n@b.de"})
        EXPECT_EQ(parseAddress(invalid), std::nullopt) << invalid;
}

}  // namespace
