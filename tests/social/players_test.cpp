/*
 * Checks how a player's profile and progress travel between the save of a device, reached through
 * SPrefs, the player's document in the shared store and the records that other players see. A test
 * changes the save or the document; then publish() sends what has changed, or restart() reads the
 * document and merges it into the save. Many tests write the document by hand to play another
 * device of the same account. SPrefs and state<> refer to the device in use, so use() has to come
 * before a test returns to the values of an earlier device.
 */
#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "events/framework/calendar.h"
#include "progression/ending/leaderboard_scores.h"
#include "records/documents/document_paths.h"
#include "records/players/published_field.h"
#include "social/data/all_users.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/own_progress_listener.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

struct Players : SocialTest {
    Data document(const std::string& id) { return stored(FirebaseDocumentPaths::GetLBUserData(id)); }
};

TEST_F(Players, SeeEachOthersProgress) {
    SocialDevice ann(*this, "Ann"), bob(*this, "Bob");
    bob.use();
    // Bob loads the list once, and Ann's later change must reach it without a second load.
    ASSERT_TRUE(await(state<APIHandler>().load()));
    ASSERT_TRUE(AllUsers::GetUserDetail(ann.id));
    EXPECT_EQ(AllUsers::GetUserDetail(ann.id)->DisplayName, "Ann");

    ann.use();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
    UserManager::UpdatedUserIfRequire();
    steps(1);
    EXPECT_EQ(document(ann.id)["ReachLevel"], 13);
    bob.use();
    EXPECT_EQ(AllUsers::GetUserDetail(ann.id)->ReachLevel, 13);
    EXPECT_EQ(AllUsers::GetGlobalUsersListIds().front(), ann.id);
}

/// A value that differs from the default, in the type that the save has for this field.
void storeSample(const PublishedField& field, int number) {
    // The type held in empty decides how the save stores the field; whatever is neither bool nor
    // int is stored as text. A bool can't carry the number and becomes true.
    if (std::holds_alternative<bool>(field.empty))
        SPrefs::SetBool(field.saveKey, true);
    else if (std::holds_alternative<int>(field.empty))
        SPrefs::SetInt(field.saveKey, number);
    else
        SPrefs::SetString(field.saveKey, std::to_string(number));
}

struct Publishing : Players {
    SocialDevice phone{*this, "Ann"};

    void publish(TestDevice& device) {
        device.use();
        UserManager::UpdatedUserIfRequire();
        // Gives the write time to arrive in the store before a test reads the document.
        steps(.3);
    }
    /// A new start of the game reads the document again.
    void restart(TestDevice& device) {
        device.use();
        // The id is Ann's for whichever device is passed, since these belong to her account or
        // have signed in to it.
        EXPECT_TRUE(await(UserManager::CreateOrUpdateCurrentUserDetails(phone.id)));
        steps(.3);
    }
};

TEST_F(Publishing, ANewDeviceGetsTheProfileAndTheProgressBackAndWipesNothing) {
    int number = 10;
    // Distinct numbers from 11 upwards reveal a value that ends up under another field's key.
    for (const PublishedField* field : PublishedField::all())
        if (field->rules.publishes != never) storeSample(*field, ++number);
    SPrefs::SetString("Gender", "Female");
    SPrefs::SetInt("AllLevelCompleted", 1);
    publish(phone);
    const Data published = document(phone.id);

    // The last argument is read while the phone's save is still in use, so the tablet starts at
    // the phone's level.
    SocialDevice tablet(*this, "Ann", SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked));
    ASSERT_EQ(tablet.id, phone.id);
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, int(published["ReachTruck"].asInt()));  // from the cloud save
    SPrefs::SetInt("AllLevelCompleted", 1);
    restart(tablet);
    publish(tablet);
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Ann");

    EXPECT_EQ(document(phone.id)["Slogan"], published["Slogan"]);
    for (const PublishedField* field : PublishedField::all()) {
        const std::string& key = field->key;
        if (!field->isWritten()) continue;
        // A field that is published unconditionally, yet neither taken from the document nor
        // merged, carries whatever the new device has, so it may differ from the phone's value.
        // The other written fields must be unchanged after the tablet has published.
        const bool beginsAnew = !field->isMerged() && field->rules.takes == never && field->rules.publishes == always;
        if (!beginsAnew) EXPECT_EQ(document(phone.id)[key].toJson(), published[key].toJson()) << key;
        if (field->rules.takes != never) EXPECT_TRUE(SPrefs::HasKey(field->saveKey)) << key;
    }
}

TEST_F(Publishing, AFeaturesValueReachesOtherPlayersAndDevices) {
    // The two keys differ: LongestStreak in the save becomes MaxWinStreak in the document. A
    // document key belongs to one field, so declaring MaxWinStreak again throws.
    const Published<int> longestStreak("LongestStreak", {.key = "MaxWinStreak", .merges = greater});
    EXPECT_THROW(Published<bool>("MaxWinStreak"), std::logic_error);
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{"FieldOfALaterVersion", "kept"}}));
    restart(phone);
    SPrefs::SetInt("LongestStreak", 12);
    publish(phone);
    EXPECT_EQ(document(phone.id)["FieldOfALaterVersion"], "kept");

    SocialDevice tablet(*this, "Ann");
    EXPECT_EQ(SPrefs::GetInt("LongestStreak"), 12);
    SocialDevice bob(*this, "Bob");
    const Player ann = await(UserManager::GetUserFromServerByID(phone.id));
    ASSERT_TRUE(ann);
    EXPECT_EQ(longestStreak.of(*ann), 12);
    EXPECT_EQ(longestStreak.of(*CurrentUser::User()), 0);
}

TEST_F(Publishing, ANewDeviceShowsTheChosenNameAndNotTheAccounts) {
    SPrefs::SetString(DBKeys::Login_UserName, "Annie");
    publish(phone);
    SocialDevice tablet(*this, "Ann");
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annie");
    EXPECT_EQ(document(phone.id)["DisplayName"], "Annie");
}

TEST_F(Publishing, WhoHasABlankNameKeepsTheInventedOne) {
    const DocumentPath stranger = FirebaseDocumentPaths::GetLBUserData("991");
    write(Batch().set(stranger, {{"DisplayName", " "}}));
    // The name is made here from the document and then again on three reads from the server. It
    // has to come out the same, or the player would appear under a new name after each read.
    const std::string name = UserManager::recordOf({stranger, stored(stranger), 1})->DisplayName;
    EXPECT_TRUE(name.starts_with("User")) << name;
    for (int reading = 0; reading < 3; reading++)
        EXPECT_EQ(await(UserManager::GetUserFromServerByID("991"))->DisplayName, name);
}

TEST_F(Publishing, FriendsFindAPlayerByTheNameThatScreensShow) {
    restart(phone);
    SPrefs::SetString(DBKeys::Login_UserName, "Annabelle Stone");
    restart(phone);
    EXPECT_EQ(document(phone.id)["DisplayName"], "Annabelle St");
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annabelle Stone");
}

TEST_F(Publishing, ASecondDeviceGoesOnWithThePointsOfTheDayAndTheWeek) {
    const auto win = [] {
        LeaderboardScores::IncreaseDailyLeaderBoardScore();
        LeaderboardScores::IncreaseWeeklyLeaderBoardScore();
    };
    const auto expectPublished = [&](int points) {
        EXPECT_EQ(document(phone.id)["DailyLeaderBoardScore"], points);
        EXPECT_EQ(document(phone.id)["WeeklyLeaderBoardScore"], points);
    };
    win();
    win();
    publish(phone);
    SocialDevice tablet(*this, "Ann");
    // Publishing before a win on the tablet must leave the 2 points. If the tablet began at zero,
    // it would write 0, and the next win would make 1 instead of 3.
    publish(tablet);
    expectPublished(2);
    win();
    publish(tablet);
    expectPublished(3);
}

TEST_F(Publishing, SigningInOnAnotherPlayersDeviceKeepsTheOwnProfile) {
    const auto choose = [](const char* slogan, const char* gender, int sign) {
        SPrefs::SetString(ProfileKeys::SloganKey, slogan);
        SPrefs::SetString(ProfileKeys::Gender, gender);
        SPrefs::SetInt(ProfileKeys::ZodiacSigns, sign);
    };
    choose("Soup!", "Female", 3);
    publish(phone);
    SocialDevice bob(*this, "Bob");
    choose("Pie!", "Male", 5);
    publish(bob);
    // Bob's slogan, gender and sign were chosen on this device, so they have to give way to Ann's
    // before it publishes under her id.
    state<SignInFlow>().signOut(SignInPlatform::Google);
    bob.signIn(*this, "Ann");
    restart(bob);
    publish(bob);
    const Data ann = document(phone.id);
    EXPECT_EQ(ann["Slogan"], "Soup!");
    EXPECT_EQ(ann["Gender"], "Female");
    EXPECT_EQ(ann["ZodiacSigns"], 3);
    EXPECT_EQ(SPrefs::GetString(ProfileKeys::SloganKey), "Soup!");
}

TEST_F(Publishing, AnotherDeviceKeepsAChangeOfTheProfile) {
    SocialDevice tablet(*this, "Ann");
    publish(tablet);
    // profileEdited() comes after the new values and before publish(), so that they count as a
    // choice that outranks the profile known to the other device.
    const auto choose = [&](TestDevice& device, const char* name, int avatar) {
        device.use();
        SPrefs::SetString(DBKeys::Login_UserName, name);
        SPrefs::SetString(ProfileKeys::SloganKey, name);
        SPrefs::SetInt(ProfileKeys::AvtarKey, avatar);
        CurrentUserDataManager::profileEdited();
        publish(device);
    };
    const auto expectOn = [&](TestDevice& device, const char* name, int avatar) {
        publish(device);
        EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), name);
        EXPECT_EQ(document(phone.id)["DisplayName"], name);
        EXPECT_EQ(document(phone.id)["Slogan"], name);
        EXPECT_EQ(document(phone.id)["AvtarPic"], avatar);
    };
    choose(phone, "Annie", 4);
    restart(tablet);
    expectOn(tablet, "Annie", 4);
    choose(tablet, "Anna", 5);
    restart(phone);
    expectOn(phone, "Anna", 5);
    tablet.use();
    // From here on the tablet follows the document, so the phone's next change arrives without a
    // restart. follow() acts for the device in use, hence the tablet.use() before it.
    state<OwnProgressListener>().follow();
    choose(phone, "Ann", 6);
    expectOn(tablet, "Ann", 6);

    // An earlier version writes its own profile back.
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{"DisplayName", "Old"}, {"AvtarPic", 1}}));
    // That write changed the values without being an edit, so the phone keeps its own profile and
    // puts it back into the document.
    restart(phone);
    expectOn(phone, "Ann", 6);
}

TEST_F(Publishing, AnEditThatWasntPublishedStaysUntilALaterOne) {
    SocialDevice tablet(*this, "Ann");
    const auto edit = [&](TestDevice& device, const char* name) {
        device.use();
        SPrefs::SetString(DBKeys::Login_UserName, name);
        CurrentUserDataManager::profileEdited();
        publish(device);
    };
    const auto expectOn = [&](TestDevice& device, const char* name) {
        restart(device);
        publish(device);
        EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), name);
        EXPECT_EQ(document(phone.id)["DisplayName"].text(), name);
    };
    // One failure on the phone's connection keeps the edit from being published. The restart must
    // not replace it by the older document, and the publish() after that sends it.
    phone.connection->failures = 1;
    edit(phone, "Annie");
    expectOn(phone, "Annie");
    expectOn(tablet, "Annie");

    phone.connection->failures = 1;
    edit(phone, "Anna");
    edit(tablet, "Anne");  // doesn't know of the last one
    // Two rounds on both devices show that the unpublished Anna doesn't return once Anne has been
    // taken over.
    for (int i = 0; i < 2; i++) {
        expectOn(phone, "Anne");
        expectOn(tablet, "Anne");
    }
}

TEST_F(Publishing, EditsOfDifferentPartsLeaveTheLaterProfile) {
    SocialDevice tablet(*this, "Ann");
    publish(tablet);
    SPrefs::SetString(DBKeys::Login_UserName, "Annie");
    CurrentUserDataManager::profileEdited();
    publish(tablet);
    phone.use();  // has been offline
    // The phone hasn't read Annie. Its edit of the avatar is the later one and brings its whole
    // profile along, so the name that wins is the phone's earlier one and not a mix of the two
    // edits.
    const std::string name = SPrefs::GetString(DBKeys::Login_UserName);
    SPrefs::SetInt(ProfileKeys::AvtarKey, 3);
    CurrentUserDataManager::profileEdited();
    publish(phone);
    for (SocialDevice* device : {&tablet, &phone}) {
        restart(*device);
        publish(*device);
        EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), name);
        EXPECT_EQ(document(phone.id)["DisplayName"], name);
        EXPECT_EQ(document(phone.id)["AvtarPic"], 3);
    }
}

TEST_F(Publishing, ADeviceWithoutAGenderDeletesNone) {
    SocialDevice tablet(*this, "Ann");
    publish(tablet);
    phone.use();
    SPrefs::SetString(ProfileKeys::Gender, "Female");
    publish(phone);
    restart(tablet);
    publish(tablet);
    EXPECT_EQ(document(phone.id)["Gender"], "Female");
}

TEST_F(Publishing, ANewRecordShowsTheAccountsPhoto) {
    EXPECT_EQ(document(phone.id)["AvtarPic"], 0);
    restart(phone);
    EXPECT_EQ(document(phone.id)["AvtarPic"], 0);
}

TEST_F(Publishing, AnOlderDocumentNeverReplacesWhatTheSaveHasSince) {
    constexpr const char *Round = "BonusLevelEndOnRound", *Rewards = "seasonPassCollectedRewardsIDsZQSP";
    SPrefs::SetInt(Round, 1);
    SPrefs::SetString(Rewards, "1");
    publish(phone);
    SPrefs::SetInt(Round, 2);
    SPrefs::SetString(Rewards, "1$2");
    // The save has moved on from 1 to 2 while the document still has 1, and rereading it must not
    // turn the save back.
    restart(phone);  // before the change was published
    EXPECT_EQ(SPrefs::GetInt(Round), 2);
    EXPECT_EQ(SPrefs::GetString(Rewards), "1$2");

    // A write whose answer was lost has reached the store all the same.
    publish(phone);
    // Now both sides differ from the 2 that was published last. The document's number, 9, is
    // taken, and the reward ids are joined: 1$2 and 9 give 1$2$9.
    SPrefs::SetInt(Round, 3);
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id),
                         {{Round, 9}, {"seasonPassCollectedRewardsIDs", "9"}}));
    restart(phone);
    EXPECT_EQ(SPrefs::GetInt(Round), 9) << "another device has written since";
    EXPECT_EQ(SPrefs::GetString(Rewards), "1$2$9");
}

TEST_F(Publishing, TwoDevicesNeverMixTheSeasonsOfAPass) {
    const auto active = [](int month) { return "ZQSP#0" + std::to_string(month) + "/01/2027 00:00:00#"; };
    // The saved values go into the save and the read ones into the document, whose reward id is b
    // throughout. Stars and rewards follow the newer season: with 2 here and 3 there the result is
    // 10 and b, although 150 is more. Within one season the larger count, 12, stays and the ids
    // are joined to a$b.
    struct Case {
        const char* what;
        int savedSeason, savedStars;
        const char* savedRewards;
        int readSeason, readStars;
        int season, stars;
        const char* rewards;
    } cases[] = {{"the other device is in the next season", 2, 150, "a", 3, 10, 3, 10, "b"},
                 {"the other device is still in the last one", 3, 10, "a", 2, 150, 3, 10, "a"},
                 {"both are in the same season", 3, 10, "a", 3, 12, 3, 12, "a$b"}};
    publish(phone);
    for (const Case& c : cases) {
        SPrefs::SetString("seasonPassActiveIDZQSP", active(c.savedSeason));
        SPrefs::SetInt("seasonPassCollectedKeyCountZQSP", c.savedStars);
        SPrefs::SetString("seasonPassCollectedRewardsIDsZQSP", c.savedRewards);
        // Purchases don't depend on the current season, so those of both sides are joined in all
        // three cases.
        SPrefs::SetString("seasonPassPurchaseIDsZQSP", active(3));
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id),
                             {{"seasonPassActiveID", active(c.readSeason)},
                              {"seasonPassCollectedKeyCount", c.readStars},
                              {"seasonPassCollectedRewardsIDs", "b"},
                              {"seasonPassPurchaseIDs", active(2)}}));
        restart(phone);
        EXPECT_EQ(SPrefs::GetString("seasonPassActiveIDZQSP"), active(c.season)) << c.what;
        EXPECT_EQ(SPrefs::GetInt("seasonPassCollectedKeyCountZQSP"), c.stars) << c.what;
        EXPECT_EQ(SPrefs::GetString("seasonPassCollectedRewardsIDsZQSP"), c.rewards) << c.what;
        EXPECT_EQ(SPrefs::GetString("seasonPassPurchaseIDsZQSP"), active(2) + "$" + active(3)) << c.what;
        // Removes what the device has remembered of the document, so that the next case doesn't
        // build on this one.
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, TheEndOfAnOlderFortuneOnAnotherDeviceLeavesThisOneRunning) {
    constexpr const char *End = "StartDateForVaruFortuneEvent", *Status = "IsCurretlyRunningVaruFortuneEvent";
    // Equal days have to give equal texts, so the cases rely on Now() standing still while they
    // are built.
    const auto inDays = [](int days) { return std::to_string((GameUtilities::Now() + Span::days(days)).ticks); };
    // The later end wins and brings its status along. An empty end, or one 28 days ago, loses to
    // the one in 3 days whichever side has it, so the status beside it has no effect.
    struct Case {
        const char* what;
        std::string savedEnd, readEnd, readStatus, end, status;
    } cases[] = {
        {"it has ended there", inDays(3), "", "No", inDays(3), "Yes"},
        {"its last run was never closed there", inDays(3), inDays(-28), "Yes", inDays(3), "Yes"},
        {"the run here is over, and the next one runs there", inDays(-28), inDays(3), "Yes", inDays(3), "Yes"}};
    publish(phone);
    for (const Case& c : cases) {
        SPrefs::SetString(End, c.savedEnd);
        SPrefs::SetString(Status, "Yes");
        write(
            Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{End, c.readEnd}, {Status, c.readStatus}}));
        restart(phone);
        EXPECT_EQ(SPrefs::GetString(End), c.end) << c.what;
        EXPECT_EQ(SPrefs::GetString(Status), c.status) << c.what;
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, ADeviceWithAnOlderVipPassNeverEndsTheNewerOne) {
    constexpr const char* Key = "vipOfferPlayerDataKeyNew";
    const auto pass = [](const std::string& bought, const std::string& collected) {
        return R"({"OfferType":"Monthly","VIPOfferPurchaseDay":")" + bought +
               R"(","lastDailyRewardCollectedDayTime":")" + collected + "\"}";
    };
    // Three stages of a pass: without dates it is over, then it is bought, then a reward is
    // collected six days later. Thus used is newer than bought although both have the same
    // purchase day.
    const std::string over = pass("", ""), bought = pass("12/20/2026 00:00:00", "12/20/2026 00:00:00"),
                      used = pass("12/20/2026 00:00:00", "12/26/2026 10:00:00");
    publish(phone);
    for (const auto& [saved, read] : {std::pair{bought, over}, {over, bought}, {used, bought}, {bought, used}}) {
        // The document wins in the second and the fourth pair. One side of each pair has a running
        // pass, so IsVIP must be true after all four.
        const bool isReadNewer = saved == over || read == used;
        SPrefs::SetString(Key, saved);
        SPrefs::SetBool("IsVIP", saved != over);
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{Key, read}, {"IsVIP", read != over}}));
        restart(phone);
        EXPECT_EQ(SPrefs::GetString(Key), isReadNewer ? read : saved);
        EXPECT_TRUE(SPrefs::GetBool("IsVIP"));
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, TheCardsOfAnEarlierTreasureRoundDontCountInTheOneOfAnotherDevice) {
    constexpr const char *End = "VaruEndlessTreasureEventTimerKey", *Cards = "totalSaleOfferCollectedRewardCount";
    const auto inDays = [now = GameUtilities::Now()](int days) {
        return std::to_string((now + Span::days(days)).ticks);
    };
    publish(phone);
    // A count belongs to the round with its end. If the document's round ends later, its 3
    // replaces the 12 here; in the same round the larger 12 stays; if the round there is over, its
    // 20 is ignored.
    struct Case {
        const char* what;
        int savedEnd, readEnd, read, end, cards;
    } cases[] = {{"the round here is over", -2, 4, 3, 4, 3},
                 {"both are in the same round", 4, 4, 3, 4, 12},
                 {"the round there is over", 4, -2, 20, 4, 12}};
    for (const Case& c : cases) {
        SPrefs::SetString(End, inDays(c.savedEnd));
        SPrefs::SetInt(Cards, 12);
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id),
                             {{End, inDays(c.readEnd)}, {Cards, c.read}}));
        restart(phone);
        EXPECT_EQ(SPrefs::GetString(End), inDays(c.end)) << c.what;
        EXPECT_EQ(SPrefs::GetInt(Cards), c.cards) << c.what;
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, ScoresOfTwoWindowsOfATeamEventDontMix) {
    constexpr const char *Score = "TeamTrmScore", *SavedDate = "TeamTreasureScore_Date", *ReadDate = "TeamTrmScoreDate";
    // january and later are different days of one window and february lies in another, so it is
    // the window that decides and not the exact date.
    const int64_t january = Date::of(2027, 1, 2).ticks, later = Date::of(2027, 1, 5).ticks,
                  february = Date::of(2027, 2, 2).ticks;
    // The save has 3 and the document 8. In the first case the device neither takes the 8 nor
    // overwrites it. In the second its 3 replaces the larger 8, which belongs to an older window.
    // Within one window both sides end at 8.
    struct Case {
        const char* what;
        int64_t savedDate, readDate;
        int saved, published;
    } cases[] = {{"the other device is in the next window", january, february, 3, 8},
                 {"the other device is still in the last one", february, january, 3, 3},
                 {"both are in the same window", later, january, 8, 8}};
    publish(phone);
    state<GameCalendar>().load("calendar");  // the hunt lasts from the 1st to the 7th
    for (const Case& c : cases) {
        SPrefs::SetInt(Score, 3);
        SPrefs::SetString(SavedDate, std::to_string(c.savedDate));
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{Score, 8}, {ReadDate, c.readDate}}));
        restart(phone);
        publish(phone);
        EXPECT_EQ(SPrefs::GetInt(Score), c.saved) << c.what;
        EXPECT_EQ(document(phone.id)[Score], c.published) << c.what;
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, AHarvestTrackThatWasBoughtOnOneDeviceIsOpenOnBoth) {
    // The dates themselves have to be compared: as text, 12/28/2026 would sort behind 01/18/2027
    // and the older purchase would win.
    constexpr const char *Track = "SpoonDishHarvestPurchaseDate", *Old = "12/28/2026 00:00:00",
                         *New = "01/18/2027 00:00:00";
    publish(phone);
    for (const auto& [saved, read] : {std::pair{Old, New}, {New, Old}}) {
        SPrefs::SetString(Track, saved);
        write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{Track, read}}));
        restart(phone);
        EXPECT_EQ(SPrefs::GetString(Track), New);
        EXPECT_EQ(document(phone.id)[Track], New);
        SPrefs::DeleteKey("UserDocumentHistory_" + phone.id);
    }
}

TEST_F(Publishing, UnreadableValuesAndBlankNamesStopNoWrite) {
    // The document has text where a number belongs, and the save gets a timer and a date that
    // can't be read. CardFound must be published in spite of them, the blank name falls back to
    // Ann, and the unreadable timer leaves the save.
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{"Help", "many"}}));
    restart(phone);
    SPrefs::SetString("AskHeart_Timer", "soon");
    SPrefs::SetString("DailyLeaderBoardDate", "today");
    SPrefs::SetString(DBKeys::Login_UserName, " ");
    SPrefs::SetInt("CardFound", 4);
    publish(phone);
    EXPECT_EQ(document(phone.id)["CardFound"], 4);
    EXPECT_EQ(document(phone.id)["DisplayName"], "Ann");
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Ann");
    EXPECT_FALSE(SPrefs::HasKey("AskHeart_Timer"));
}

/// The game finds it a moment after it has made a new player's record.
TEST_F(Publishing, TheNextStartCorrectsTheCountry) {
    EXPECT_EQ(document(phone.id)["Country"], "India");
    SPrefs::SetString(DBKeys::Country, "Japan");
    restart(phone);
    EXPECT_EQ(document(phone.id)["Country"], "Japan");
}

TEST_F(Publishing, AFailedReadReplacesNoDocument) {
    phone.use();
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{"Help", 7}, {"TeamID", "t"}}));
    // The failed read has to be reported and not be taken for a missing document, or a new record
    // would replace the one with Help 7.
    phone.connection->failures = 1;
    EXPECT_FALSE(await(UserManager::CreateOrUpdateCurrentUserDetails(phone.id)));
    EXPECT_EQ(document(phone.id)["Help"], 7);

    const auto updated = UserManager::CreateOrUpdateCurrentUserDetails(phone.id);
    // The .02 s have to let the player's document through but not yet the team's, so that the two
    // failures hit the latter. A team that couldn't be read must not cost the player the TeamID.
    steps(.02);
    phone.connection->failures = 2;  // of the team's document
    EXPECT_TRUE(await(updated));
    steps(.3);
    EXPECT_EQ(document(phone.id)["TeamID"], "t");
}

/// The connection may break after the deletion has emptied the record, and the player go on before it returns.
TEST_F(Publishing, AnInterruptedDeletionLeavesTheWholePlayer) {
    SPrefs::SetString(ProfileKeys::FBProfilePicURL, "https://graph.facebook.com/ann");
    SPrefs::SetInt(ProfileKeys::AvtarKey, 5);
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(phone.id);
    ASSERT_TRUE(await(state<APIHandler>().load()));
    const FieldValues empty{{"TeamID", ""}}, wonLevel{{"TeamID", ""}, {"ReachLevel", 13}};
    for (const FieldValues& left : {empty, wonLevel}) {
        // set() replaces the whole record, so nothing but an empty TeamID is left, in the second
        // round along with a level. The device doesn't take this for its player's record until
        // restart() has filled it again.
        write(Batch().set(record, left));
        steps(1);
        EXPECT_FALSE(CurrentUser::isMe(phone.id));
        restart(phone);
        EXPECT_EQ(CurrentUser::User()->DisplayName, "Ann");
        // It is 12 in both rounds, so the 13 that stood beside the missing profile isn't kept.
        EXPECT_EQ(document(phone.id)["ReachLevel"], 12);
        EXPECT_EQ(document(phone.id)["AvtarPic"], 5);
        EXPECT_EQ(document(phone.id)["FBProfilePicUrl"], "https://graph.facebook.com/ann");
    }
}

TEST_F(Publishing, ChangesOfSeveralFailedWritesAreSentAgain) {
    phone.use();
    // With this delay the second update begins while the first is still under way. After failures
    // the changes of both, the slogan and the level, have to be sent again.
    phone.connection->delay = .2;
    for (const int failures : {1, 3}) {
        SCOPED_TRACE(failures);
        phone.connection->failures = failures;
        const std::string slogan = std::to_string(failures);
        SPrefs::SetString(ProfileKeys::SloganKey, slogan);
        UserManager::UpdatedUserIfRequire();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 70 + failures);
        UserManager::UpdatedUserIfRequire();
        steps(1);
        // Clears failures that weren't used up, so that the publish() after it gets through.
        phone.connection->failures = 0;
        publish(phone);
        steps(1);
        EXPECT_EQ(document(phone.id)["Slogan"], slogan);
        EXPECT_EQ(document(phone.id)["ReachLevel"], 70 + failures);
    }
}

TEST_F(Publishing, AFailedWriteLosesOrDoublesNoCount) {
    const auto help = [&] {
        CurrentUser::User()->Help++;
        UserManager::UpdateUserToServer(CurrentUser::User());
    };
    phone.use();
    phone.connection->delay = .2;
    for (const int failures : {1, 2}) {
        phone.connection->failures = failures;
        help();
        help();
        steps(1);
        publish(phone);
        steps(1);
        // failures equals the number of the round, so two calls of help() per round make 2 and
        // then 4. A lower count means a lost addition, a higher one an addition that was sent
        // twice.
        EXPECT_EQ(document(phone.id)["Help"], 2 * failures) << failures;
    }
}

TEST_F(Publishing, CountersKeepWhatOthersAddMeanwhile) {
    const Player me = CurrentUser::User();
    // Somebody else adds 1 in the store while me still has the old count. Sending the new total
    // would write 1; the expected 2 needs a write that adds the difference.
    write(Batch().update(FirebaseDocumentPaths::GetLBUserData(phone.id), {{"Request", increment(1)}}));
    me->Request++;
    me->Slogan = "Hi";
    EXPECT_TRUE(await(UserManager::UpdateUserToServer(me)));
    EXPECT_EQ(document(phone.id)["Request"], 2);
    EXPECT_EQ(document(phone.id)["Slogan"], "Hi");
}

}  // namespace
