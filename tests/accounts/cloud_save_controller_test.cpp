/*
 * Plays the whole game against a document store that two clients share, and checks when the game's
 * progress reaches the cloud save and when changes in the cloud reach the game. A test changes
 * local values or cloud fields, triggers a start, a popup, a purchase or a sign-in, lets game time
 * pass, and then looks at the stored documents. The fixture prepares both the cloud and the local
 * sign-in in its constructor, because the start of the game already syncs with them.
 */
#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/device_key.h"
#include "accounts/identity/identity.h"
#include "ads_analytics/ads/ads_master.h"
#include "connection/cloud.h"
#include "connection/document_store.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/services/launch_intent.h"
#include "core/services/panel_snapshots.h"
#include "core/services/purchases.h"
#include "engine/scene/setting.h"
#include "levelplay/driver/game_controller.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/map/level_status.h"
#include "progression/start/new_level_panel.h"
#include "progression/upgrades/upgrade_controller.h"
#include "records/access/save_access.h"
#include "rewards/claim.h"
#include "social/friends/invite_popup.h"
#include "social/teams/community_popup.h"
#include "support/given_back_end.h"
#include "support/unsteady_documents.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

/// The player is signed in to save 1, which `other` reads and writes as a second device.
struct CloudSaveControllerTest : WholeGameTest {
    // Comes before the two clients because their initialisers use it, and members are initialised
    // in the order of their declaration.
    std::shared_ptr<DocumentStore> shared = openDocumentStore();
    std::unique_ptr<Documents> other = clientOf(shared);
    // The game's own connection. It is handed over as a unique_ptr, so this pointer owns nothing
    // and only lets a test make requests fail.
    UnsteadyDocuments* line = connectThrough(std::make_unique<UnsteadyDocuments>(clientOf(shared)));

    CloudSaveControllerTest() {
        const std::string deviceKey = loadDeviceKey(game.options.data);
        // Acts with the game's own device key, so the single mapping below fits both clients.
        other->actAs({deviceKey, {{"Google", "ann", ""}}, "1"});
        other->commit(
            Batch()
                .set(saveIdCounter(), {{SaveIdCounterField, 1}})
                .set(saveMappings() / "1", {{"Device", deviceIdOf(deviceKey)}, {"Google", Data::List{"ann"}}}));
        skipFirstStart();
        applySettings({"ui.arrivalPopups=false"});
        SPrefs::SetInt("IsNewFormatKey4", 1);
        SPrefs::SetBool("IsWriteDeviceIDData", true);
        // Both ids have to name the save that the mapping in the cloud gives to this device and to
        // "ann".
        for (const char* key : {"Login_UserID", "Device_UserID"}) SPrefs::SetString(key, "1");
        SPrefs::SetString("Google", "ann");
    }
    static LoginServerReadWriteController& controller() { return state<LoginServerReadWriteController>(); }
    // Merges, so the fields that aren't named keep their values in the cloud.
    void otherWrites(const FieldValues& fields, const std::string& document = "GlobalData") {
        other->merge(saveDocuments("1") / document, fields);
    }
    // The answer comes through the callback while the game steps, so the step has to stand before
    // the return. The callback writes to a local variable and must not run later than that. If no
    // document is found, the result has no fields.
    Document stored(const std::string& document = "GlobalData") {
        Document result;
        other->get(*other, saveDocuments("1") / document, [&](const Reply&, const Document& found) { result = found; });
        steps(.02);
        return result;
    }
    // A failed ASSERT leaves only this function, and the calling test goes on.
    void goToMap() {
        SPrefs::SetInt("LastHighestLevelUnlocked", 4);
        ASSERT_TRUE(boot());
        tapStart();
        ASSERT_EQ(scene(), "LevelScene");
    }
    // Compares the version of GlobalData before and after the action, so a write that touches only
    // a truck's document doesn't count. The seconds must cover the time until the write is sent:
    // tests that close an animated popup pass 1.
    bool writes(const std::function<void()>& action, double seconds = .2) {
        const int64_t before = stored().version;
        action();
        steps(seconds);
        return stored().version != before;
    }
};

TEST_F(CloudSaveControllerTest, TheStartMergesTheCloudAndReloadsWhatIsCached) {
    otherWrites({{"LastTruckUnlocked", 1}, {"KeysOfLevels", R"([{"Item1":1,"Item2":2}])"}});
    otherWrites({{"TruckLevels_1", R"({"levelsInfo":{"1":3}})"}}, "TruckDoc_1");
    // Creates the keys before the start, so that they hold what was known without the cloud. The
    // check below fails if the merge doesn't make them load again.
    state<KeysOfActiveTruck>();
    std::string userDocument;
    // Listens before the start because the signal comes during it.
    controller().userDocumentDue.listen([&](const std::string& id) { userDocument = id; });
    ASSERT_TRUE(boot());
    EXPECT_EQ(state<GameDataSave>().GetTotalStars(), 3);
    EXPECT_FALSE(state<KeysOfActiveTruck>().IsKeyAvailableOnLevel(1, 1));
    // The other device wrote no coins, so the 800 come from this one: the start writes as well as
    // reads.
    EXPECT_EQ(stored()["GameTotalCoins"], 800);
    EXPECT_EQ(userDocument, "1");
}

TEST_F(CloudSaveControllerTest, AGuestsWonLevelIsWrittenButNothingIsMergedDuringIt) {
    // Without the Google id the player is a guest, who has save 1 by the device key alone.
    SPrefs::DeleteKey("Google");
    ASSERT_TRUE(boot());
    // Written after the start has merged, so only a later sync could bring the 999 into the game.
    otherWrites({{"GameTotalDiamonds", 999}});
    std::vector<bool> answers;
    const auto sync = [&] { controller().DoFullSyncWriteAll([&](bool done) { answers.push_back(done); }); };
    sync();  // its answer arrives while the level loads
    tapStart();
    sync();
    steps(1);
    // Both calls are answered, and with false: the level comes in the way of the first while it
    // waits, and of the second from the beginning.
    EXPECT_EQ(answers, (std::vector{false, false}));
    EXPECT_EQ(SPrefs::GetInt("GameTotalDiamonds"), 50);
    EXPECT_FALSE(writes([] { service<PanelSnapshots>().InitPanelCloseBalance("StartPanel", true); }));

    // Ends the level by hand instead of playing it. Winning level 1 unlocks level 2, and these are
    // the values expected in the cloud.
    GameController::instance->IsGameCompleted = true;
    service<LevelEnd>().GameCompleted(true);
    steps(5);
    EXPECT_EQ(stored()["LastHighestLevelUnlocked"], 2);
    EXPECT_EQ(fromJson<TruckData>(stored("TruckDoc_1")["TruckLevels_1"].text()).GetLevelStatus(1), 1);
}

TEST_F(CloudSaveControllerTest, APopupWritesWhenItChangedSomethingOrIsForced) {
    ASSERT_TRUE(boot());
    // Lives alone don't count as a change, but coins and the daily reward do. Force makes up for a
    // missing change, though not for a missing connection, as the last case shows.
    const struct {
        const char* changedKey;
        bool force, online, expected;
    } cases[] = {{"LifeStorage", false, true, false},
                 {"LifeStorage", true, true, true},
                 {"GameTotalCoins", false, true, true},
                 {"DailyFirst6DaySaved", false, true, true},
                 {"GameTotalCoins", true, false, false}};
    for (const auto& each : cases) {
        state<InternetConnection>().setOnline(each.online);
        // Takes the snapshot that closing compares with, so it has to come before the value
        // changes.
        service<PanelSnapshots>().InitPanelOpenBalance();
        SPrefs::SetInt(each.changedKey, SPrefs::GetInt(each.changedKey) - 1);
        EXPECT_EQ(writes([&] { service<PanelSnapshots>().InitPanelCloseBalance("PurchasePanel", each.force); }),
                  each.expected)
            << each.changedKey;
    }
}

TEST_F(CloudSaveControllerTest, AGrantedPurchaseIsWrittenWhileTheShopIsOpen) {
    goToMap();
    service<PanelSnapshots>().InitPanelOpenBalance();
    state<Purchases>().add("test_pack", {.grant = [](const Purchase&) {
                               // The grant saves its reward itself and returns an empty list. No
                               // popup closes in this test, so the write has to come from the
                               // delivery: 50 + 480 = 530 diamonds.
                               MyDB::SaveRewardData(RewardType::Diamond, 480);
                               return std::vector<RewardDataType>{};
                           }});
    service<Store>().delivered.raise({.id = "1", .product = "test_pack"});
    steps(1);
    EXPECT_EQ(stored()["GameTotalDiamonds"], 530);
}

TEST_F(CloudSaveControllerTest, TheMapsPopupsWriteWhenTheyClose) {
    goToMap();
    // The first round changes nothing and must not write. The second spends one diamond and must.
    for (const int spent : {0, 1}) {
        NewLevelPanel::InitAndOpenPanel(toStart(nextLevelToPlay()));
        steps(1);
        MyDB::SaveRewardData(RewardType::Diamond, -spent);
        EXPECT_EQ(writes([] { NewLevelPanel::instance->PopAnimInstance->ClosePanel(); }, 1), spent > 0);
    }
    const auto writesAfterAPayment = [&](PopOpenCloseAnim& popup) {
        // Lets the popup finish opening before the coins change, so that the payment falls between
        // opening and closing.
        steps(1);
        MyDB::SaveRewardData(RewardType::Coin, 100);
        return writes([&] { popup.ClosePanel(); }, 1);
    };
    EXPECT_TRUE(writesAfterAPayment(openPopup<NewComunityPopup>()));
    EXPECT_TRUE(writesAfterAPayment(openPopup<InvitePopupController>()));

    UpgradeController::instance->ChangeToUpgradeScene();
    state<GameDataSave>().SaveItemUpgrade(1, "DonutFryer");
    MyDB::SaveRewardData(RewardType::Coin, -110);
    steps(1);
    UpgradeController::instance->ContinueButtonClicked();
    steps(2);
    // Upgrades are stored in the truck's document, which the helper that compares versions doesn't
    // look at.
    EXPECT_EQ(fromJson<UpgradeData>(stored("TruckDoc_1")["TruckUpgrades_1"].text()).GetUpgradeStatus("DonutFryer"), 1);

    claim({.header = "Gift", .box = RewardBoxType::None}, {{RewardType::Coin, 500}}, NoMark);
    steps(5);
    // 800 at the start, 100 for each of two popups, less 110 for the upgrade, plus the gift of
    // 500: 1390.
    EXPECT_EQ(stored()["GameTotalCoins"], 1390);
}

TEST_F(CloudSaveControllerTest, AnExtraChanceBoughtWithDiamondsIsWrittenAtOnce) {
    ASSERT_TRUE(boot());
    tapStart();
    ExtraChanceScript::instance->OpenExtraChancePanel(ExtraChanceType::Constraint);
    steps(1);
    ExtraChanceScript::instance->PurchaseByDiamonds();
    steps(.2);
    // The purchase takes the 50 diamonds of a new player, and the level is still open when the 0
    // arrives in the cloud.
    EXPECT_EQ(stored()["GameTotalDiamonds"], 0);
}

TEST_F(CloudSaveControllerTest, ASignInOnTheMapRestartsTheGameOnceForEachHighestLevel) {
    goToMap();
    // Expects the loading screen to go away whether or not the game restarts. After a restart it
    // goes back to the map, so that the next call begins in the same place.
    const auto restarts = [&] {
        AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
        controller().DoFullSyncReadAllWriteAll("1");
        steps(3);
        EXPECT_FALSE(AdsMaster::instance->IsLoadingScreenActive());
        const bool restarted = scene() == "MainScene";
        if (restarted) tapStart();
        return restarted;
    };
    // The first sync fails and must not restart the game, nor use up the restart for level 4. The
    // second one restarts it, and the third finds the same highest level and leaves the player
    // alone.
    line->failures = 1;
    EXPECT_FALSE(restarts());
    EXPECT_TRUE(restarts());
    EXPECT_FALSE(restarts());
    otherWrites({{"LastHighestLevelUnlocked", 6}});
    EXPECT_TRUE(restarts());

    otherWrites({{"LastHighestLevelUnlocked", 7}});
    const Mortal plates;
    state<LaunchIntent>().isPlaying.take(plates);
    EXPECT_FALSE(restarts()) << "The player is in the middle of a game on the map.";
    // No further sync is asked for here: the restart that was held back for level 7 has to follow
    // by itself once the player is free.
    state<LaunchIntent>().isPlaying.drop(plates);
    steps(3);
    EXPECT_EQ(scene(), "MainScene");
}

TEST_F(CloudSaveControllerTest, TheOneDeviceCheckStopsASyncUntilThisDeviceClaimsTheSave) {
    applySettings({"accounts.oneDeviceCheck=true"});
    otherWrites({{"LogInDevice_Id", "another"}}, "LogInDevice");
    otherWrites({{"GameTotalCoins", 900}});
    std::string claimed;
    controller().claimedByOtherDevice.listen([&](const std::string& id) { claimed = id; });
    ASSERT_TRUE(boot());
    EXPECT_EQ(claimed, "1");
    // The check comes before the merge, so the 900 coins in the cloud haven't reached the game
    // yet.
    EXPECT_EQ(SPrefs::GetInt("GameTotalCoins"), 800);

    controller().WriteDeviceId_And_DoFullSyncOnSignIn(claimed);
    steps(1);
    EXPECT_EQ(SPrefs::GetInt("GameTotalCoins"), 900);
    EXPECT_NE(stored("LogInDevice")["LogInDevice_Id"], "another");
}

TEST_F(CloudSaveControllerTest, AfterADeletionTheStoreDeniesTheSaveId) {
    ASSERT_TRUE(boot());
    bool deleted = false;
    std::string denied;
    state<Identity>().onSaveIdDenied.listen([&](const std::string& id) { denied = id; });
    controller().DeleteMyDataCall([&](bool done) { deleted = done; });
    // Asked for right behind the deletion with no step between them, so this write meets a save
    // that is gone. The refusal has to be reported with the id.
    controller().LevelComplete_WriteToServerCall();
    steps(1);
    EXPECT_TRUE(deleted);
    EXPECT_EQ(denied, "1");
}

}  // namespace
