/*
 * Boots the whole game as a guest and checks the account popups, the sign-in invitation, the panel
 * that replaces it and the sharing calls. A test acts on a screen or service, lets game time pass
 * with steps, and then reads preferences, the scene, a message or stored documents. The game's
 * requests go through a connection that can be slowed or made to fail, while other clients use the
 * same store directly. One of these, the auditor, shows what is really stored, whatever the game
 * believes. Document answers arrive as time passes, so the helpers that fetch documents also step
 * the game.
 */
#include "accounts/identity/identity.h"
#include "accounts/screens/account_settings.h"
#include "accounts/screens/delete_data_popup.h"
#include "accounts/screens/login_popup.h"
#include "accounts/screens/save_progress_popup.h"
#include "accounts/screens/sign_in_invitation.h"
#include "accounts/share/share_sheet.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/sign_in_toast.h"
#include "connection/cloud.h"
#include "connection/document_store.h"
#include "core/game_delegates.h"
#include "core/services/sharing.h"
#include "progression/start/new_level_panel.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "support/given_back_end.h"
#include "support/unsteady_documents.h"
#include "support/whole_game_test.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

using namespace vantorel;

namespace {

// The auditor also finds documents that have lost their holder.
bool isAuditor(const Access& access) { return !access.writes && access.caller.device == deviceIdOf("auditor"); }
// Without these rules documentsOfSave could not look into a save that has no owner left. isAuditor
// refuses writes, so the auditor cannot change what it counts.
const DocumentRule auditsSaves("SaveUserDataRoot/*/Data/*", isAuditor);
const DocumentRule auditsMappings("UniqueIDPlatformRootNewTST/*", isAuditor);
// A search has a rule of its own, judged here by who asks and not by what is found.
// documentsOfSave needs it for the save, but gets the mapping by its path.
const QueryRule searchesSaves("SaveUserDataRoot/*/Data",
                              [](const auto& request) { return request.caller.device == deviceIdOf("auditor"); });

/// A guest with save 1, on the map at level 11.
struct AccountScreens : WholeGameTest {
    // The game, the auditor and a test's tablet each get their own client of this store, so what
    // one writes the others can find.
    std::shared_ptr<DocumentStore> shared = openDocumentStore();
    std::unique_ptr<Documents> auditor = clientOf(shared);
    // Points into the game's connection, which owns the object, and is set in SetUp. Delays and
    // failures set here do not touch the auditor or a tablet.
    UnsteadyDocuments* line = nullptr;

    void SetUp() override {
        // Has to come before boot, so that the guest's save is already created in the shared
        // store.
        line = connectThrough(std::make_unique<UnsteadyDocuments>(clientOf(shared)));
        auditor->actAs({"auditor", {}, ""});
        skipFirstStart();
        applySettings({"ui.arrivalPopups=false", "accounts.scriptedProvider=true"});
        SPrefs::SetInt("LastHighestLevelUnlocked", 11);
        ASSERT_TRUE(boot());
        tapStart();
        // The first guest in an empty store gets save 1. The tests and documentsOfSave rely on
        // that number.
        ASSERT_EQ(Identity::saveId(), "1");
    }
    // Adds one answer to the end of the queue, so call it once for each sign-in that is to follow.
    static void providerAnswers(SignInStatus status, const std::string& id = "") {
        state<ScriptedProvider>().results.push_back({status, {id}});
    }
    /// Any player may read the user documents.
    Document userDocument(const std::string& saveId) {
        Document user;
        // The callback fills a local variable, so the answer has to arrive during the short step
        // below. Call this while line->delay is 0. If the request fails, the document stays empty
        // and counts as not existing.
        documents()->get(lastingHost(), FirebaseDocumentPaths::GetLBUserData(saveId),
                         [&](const Reply&, const Document& document) { user = document; });
        steps(.05);
        return user;
    }
    bool hasUserDocument(const std::string& saveId) { return userDocument(saveId).exists(); }
    // Adds the documents found under save 1 and one more if its mapping exists. Three documents
    // and a mapping give 4, and 0 means that nothing of the save is left.
    size_t documentsOfSave() {
        size_t count = 0;
        auditor->find(*auditor, Query(saveDocuments("1")),
                      [&](const Reply&, const std::vector<Document>& found) { count += found.size(); });
        auditor->get(*auditor, saveMappings() / "1",
                     [&](const Reply&, const Document& mapping) { count += mapping.exists(); });
        steps(.05);
        return count;
    }
    static std::string toast() { return ToastMessageController::THIS->message->text; }
    // Success is announced by a different object than the toast above, which is why the tests look
    // at both.
    static bool saysDeleted() {
        return SignInOutToastMessage::instance->MyMessage->object().need<Text>().text == "Data deleted!";
    }
    static Object& inPopups(const char* path) { return OpenPopupContainer::instance->object().need(path); }
};

// A tablet with the same account stands for a second device that still believes in the save after
// the phone has deleted it.
TEST_F(AccountScreens, DeletingWaitsForTheCloudAndLeavesNothingThatAnotherDeviceCouldWriteTo) {
    providerAnswers(SignInStatus::SignedIn, "ann");
    state<SignInFlow>().signIn(SignInPlatform::Google);
    steps(3);
    const auto tablet = clientOf(shared);
    tablet->actAs({"tablet", {{"Google", "ann", ""}}, "1"});
    tablet->set(saveDocuments("1") / "LogInDevice", {{"LogInDevice_Id", "tablet"}});
    ASSERT_EQ(documentsOfSave(), 4);  // with the global values, the truck and the mapping
    ASSERT_TRUE(hasUserDocument("1"));

    // With a second of delay the deletion is still under way after 2.5 seconds. The checks then
    // see its middle: no success message, input locked, and the progress on the device untouched.
    line->delay = 1;
    DeleteUserDataPop::instance->DeleteMyData();
    steps(2.5);
    EXPECT_FALSE(saysDeleted());
    EXPECT_FALSE(MyInputController::CheckInputs());
    EXPECT_EQ(SPrefs::GetInt("LastHighestLevelUnlocked"), 11);
    line->delay = 0;
    steps(1);
    EXPECT_TRUE(saysDeleted());
    // The success message comes first and the game starts afresh after it. Progress is back at
    // level 1, and the new guest gets save 2 because a deleted number is not given out again.
    steps(4);
    EXPECT_EQ(SPrefs::GetInt("LastHighestLevelUnlocked"), 1);
    EXPECT_EQ(Identity::saveId(), "2");
    EXPECT_TRUE(MyInputController::CheckInputs());
    EXPECT_FALSE(hasUserDocument("1"));

    // Either write would bring part of the save back, one a document and the other the mapping. A
    // count of 0 shows that both were refused.
    tablet->set(saveDocuments("1") / "GlobalData", {{"LifeStorage", 1}});
    tablet->set(saveMappings() / "1", {{"Google", Data::List{"ann"}}});
    EXPECT_EQ(documentsOfSave(), 0);
}

// Each round lets one more request through before one fails. With failed at 2, two requests
// succeed and the third fails. Every round also repeats a deletion that stopped halfway, so
// repeating is tested along the way.
TEST_F(AccountScreens, ADeletionThatFailsAtAnyStepSaysSoKeepsTheSaveAndCanBeRepeated) {
    // A second value beside the level, to show that a failed deletion keeps more than the
    // progress.
    SPrefs::SetString("CarRaceDataKey", "race");
    int failed = 0;
    for (;; failed++) {
        SCOPED_TRACE("request " + std::to_string(failed + 1) + " fails");
        line->successes = failed;
        line->failures = 1;
        DeleteUserDataPop::instance->DeleteMyData();
        steps(3);
        // Leaving the map is the sign that the deletion went through, because the failure then lay
        // beyond its last request. This is the loop's regular way out, and failed now holds the
        // number of requests that had to succeed.
        if (scene() != "LevelScene") break;
        ASSERT_EQ(toast(), "Your data could not be deleted. Please try again.");
        ASSERT_FALSE(SignInOutToastMessage::instance->isOpen());
        // A lock left behind by the failed attempt would keep the player from trying again.
        ASSERT_TRUE(MyInputController::CheckInputs());
        ASSERT_FALSE(OpenPopupContainer::backKeyLocks().held());
        ASSERT_EQ(SPrefs::GetInt("LastHighestLevelUnlocked"), 11);
        ASSERT_EQ(SPrefs::GetString("CarRaceDataKey"), "race");
        ASSERT_EQ(Identity::saveId(), "1");
    }
    EXPECT_GE(failed, 4);  // the user document, the search, the save and the mapping
    EXPECT_EQ(documentsOfSave(), 0);
}

TEST_F(AccountScreens, SavingReportsAFailureAndRestartsAMapThatIsOutOfDate) {
    auto& rows = engine::create("accounts/screens/settings_rows", inPopups("Shown")).need<AccountSettings>();
    line->failures = 1;
    rows.SaveProgressClick();
    steps(1.5);
    EXPECT_EQ(toast(), "Something went wrong. Please reopen the game!");
    EXPECT_FALSE(SaveProgressPopupController::instance->isOpen());

    // Puts the cloud one level ahead of the device, 12 against 11. Saving then has to load the
    // newer progress, which takes the game back to its first scene.
    documents()->merge(saveDocuments("1") / "GlobalData", {{"LastHighestLevelUnlocked", 12}});
    rows.SaveProgressClick();
    steps(3);
    EXPECT_EQ(scene(), "MainScene");
}

TEST_F(AccountScreens, OnlyASettledSignInIsRewardedAndOnlyOnceForEachPlatform) {
    UseSocialProvider.set(true);
    const Ref popup(&openPopup<LoginPopupController>());
    // Queues an answer, clicks and compares the stored timer before and after. Any change of its
    // text counts as a reward.
    const auto pays = [&](void (LoginPopupController::*click)(), SignInStatus status, const std::string& id) {
        const std::string before = SPrefs::GetString("UnlimitedPlayTimeTimer");
        providerAnswers(status, id);
        (popup.get()->*click)();
        steps(.3);
        return SPrefs::GetString("UnlimitedPlayTimeTimer") != before;
    };
    const auto google = &LoginPopupController::GmailLoginClick, social = &LoginPopupController::FacebookLoginClick;
    // Neither a cancelled sign-in nor one without a user id may pay.
    EXPECT_FALSE(pays(social, SignInStatus::Cancelled, ""));
    EXPECT_FALSE(pays(social, SignInStatus::SignedIn, ""));
    // The provider agrees here but the request to the store fails, so the sign-in is not settled.
    // The popup stays open for another try, and the later success with the same account still
    // pays.
    line->failures = 1;
    EXPECT_FALSE(pays(google, SignInStatus::SignedIn, "ann"));
    EXPECT_TRUE(popup->isOpen());

    EXPECT_TRUE(pays(social, SignInStatus::SignedIn, "fb-7"));
    EXPECT_FALSE(pays(social, SignInStatus::SignedIn, "fb-7"));
    EXPECT_TRUE(pays(google, SignInStatus::SignedIn, "ann"));
    EXPECT_FALSE(pays(google, SignInStatus::SignedIn, "ann"));
}

TEST_F(AccountScreens, TheUserDocumentHasTheSocialProfileOnlyWhileItIsLinked) {
    UseSocialProvider.set(true);
    providerAnswers(SignInStatus::SignedIn, "ann");
    // The account comes first, so that the social profile is linked to a save that already belongs
    // to somebody.
    state<SignInFlow>().signIn(SignInPlatform::Google);
    steps(3);
    state<ScriptedProvider>().results = {
        {SignInStatus::SignedIn, {"fb-7", "Ann", "https://graph.facebook.com/7/picture"}}};
    state<SignInFlow>().signIn(SignInPlatform::Facebook);
    steps(3);
    const Document linked = userDocument("1");
    EXPECT_EQ(linked["FBUserID"], "fb-7");
    EXPECT_EQ(linked["FBProfilePicUrl"], "https://graph.facebook.com/7/picture");
    EXPECT_EQ(linked["IsSelectFBPhoto"], Data(true));

    // Other players can read this document, so signing out has to blank the id and picture in the
    // cloud as well as on the device.
    state<SignInFlow>().signOut(SignInPlatform::Facebook);
    steps(1);
    const Document unlinked = userDocument("1");
    for (const char* field : {"FBUserID", "FBProfilePicUrl"}) EXPECT_EQ(unlinked[field], "") << field;
    EXPECT_EQ(unlinked["IsSelectFBPhoto"], Data(false));
}

TEST_F(AccountScreens, TheInvitationClosesDuringItsSlideAndFollowsItsHooks) {
    const auto& invitation = inPopups("SignInInvitation").need<NotLogin_LevelPanelController>();
    auto& hooks = state<SignInInvitationHooks>();
    hooks.avatars = {"icon_coin", "icon_key"};
    // Key 3 lies beyond the two pictures above. The invitation still shows one of them, the one at
    // index 1.
    SPrefs::SetInt("AvtarKey", 3);
    GameDelegates::RaiseOnLevelPanelOpen();
    steps(.05);
    EXPECT_TRUE(invitation.Panel->active());
    EXPECT_EQ(invitation.AvtarImg->picture, hooks.avatars[1]);
    // Closing comes .05 seconds after opening, while the panel is still sliding in. The slide must
    // not leave it active.
    GameDelegates::RaiseOnLevelPanelClose();
    steps(.5);
    EXPECT_FALSE(invitation.Panel->active());

    // One hook that returns true is enough to keep the invitation from opening.
    hooks.keepClosed.emplace_back([] { return true; });
    GameDelegates::RaiseOnLevelPanelOpen();
    EXPECT_FALSE(invitation.Panel->active());
}

TEST_F(AccountScreens, MoreAppsTakeTheInvitationsPlaceUpToLevelTen) {
    // Remembers the last call, so isOpen tells whether the panel would be on the screen.
    struct MoreApps : MoreAppsPanel {
        bool isOpen = false;
        void OpenMoreAppsPanel() override { isOpen = true; }
        void CloseMoreAppsPanel() override { isOpen = false; }
    };
    provide<MoreAppsPanel>(std::make_unique<MoreApps>());
    const auto& moreApps = static_cast<MoreApps&>(service<MoreAppsPanel>());
    // The two sides of the limit: at level 10 the other apps show, at level 11 they do not.
    // Closing the level panel has to take them away too.
    for (const int level : {10, 11}) {
        SPrefs::SetInt("LastHighestLevelUnlocked", level);
        NewLevelPanel::InitAndOpenPanel({.level = 1});
        steps(1);
        EXPECT_EQ(moreApps.isOpen, level == 10);
        NewLevelPanel::instance->PopAnimInstance->ClosePanel();
        steps(1);
        EXPECT_FALSE(moreApps.isOpen);
    }
}

TEST_F(AccountScreens, OnlyTheMessengerInviteIsAimedAndOnlyAtAnInstalledApp) {
    static constexpr const char* Messenger = "com.facebook.orca";
    // Records the target of each request instead of opening anything, and knows a single app that
    // can be installed.
    struct Sheet : ShareSheet {
        bool hasMessenger = false;
        std::vector<std::string> targets;
        bool isInstalled(const std::string& package) const override { return hasMessenger && package == Messenger; }
        void open(ShareRequest request) override { targets.push_back(request.targetApp); }
    };
    provide<ShareSheet>(std::make_unique<Sheet>());
    auto& sheet = static_cast<Sheet&>(service<ShareSheet>());
    service<Sharing>().InviteFriendsThroughFBMessenger();
    sheet.hasMessenger = true;
    service<Sharing>().InviteFriendsThroughFBMessenger();
    service<Sharing>().InviteFriendsThroughNativeShare();
    // The first invite finds no Messenger and goes out without a target, the second is aimed at
    // it, and the third has no target although Messenger is installed.
    EXPECT_EQ(sheet.targets, (std::vector<std::string>{"", Messenger, ""}));
}

}  // namespace
