// From the start of the process to the first scene that is played.
#include <gtest/gtest.h>

#include "app/boot/main_scene.h"
#include "connection/cloud.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/services/ads_service.h"
#include "core/services/boot.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "leveldata/remote/remote_config_controller.h"
#include "support/whole_game_test.h"
#include "ui/language/language_panel.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/preference_keys.h"
#include "ui/sound/sound_manager.h"

using namespace vantorel;

namespace {

struct Boot : WholeGameTest {
    // False both when the popup has not been built and when it is built but off, so a test can ask
    // right after any boot.
    static bool asksLanguage() {
        const auto* popup = builtPopup<MultiLangPanelController>();
        return popup && popup->isPopupOn;
    }
};

}  // namespace

TEST_F(Boot, ANewPlayerChoosesTheLanguageFirst) {
    // The boot may not succeed while the language question is open. Closing the panel and one more
    // step are enough to bring up the title.
    EXPECT_FALSE(boot());
    ASSERT_TRUE(asksLanguage());
    MultiLangPanelController::instance->ClosePanel();
    steps(1);
    EXPECT_TRUE(titleShown());
    EXPECT_EQ(sounds().currentMusic(), std::string(SoundManager::MainScreenMusic));
}

TEST_F(Boot, PlayersOfReleasesWithoutTheQuestionAreAskedOnce) {
    MyDB::installWhenFresh();
    // Set after the installation and before the boot, so the boot meets a save in which FirstMulti
    // is already 1 and still has to ask.
    SPrefs::SetInt(PreferenceKeys::FirstMulti, 1);
    EXPECT_FALSE(boot());
    EXPECT_TRUE(asksLanguage());
}

TEST_F(Boot, NobodyIsKeptWaitingByWhatIsSlowOrBroken) {
    struct Silent : CloudBackEnd {
        // The callback is dropped, so whoever waits for the connection hears neither success nor
        // failure.
        void connect(Connected) override {}
    };
    struct UnreachableAds : AdsService {
        bool IsInitilized() const override { return false; }
    };
    struct AdWithoutEnd : AdsService {
        bool isAppOpenAdLoaded() const override { return true; }
        // The function that reports the end of the ad is never called, although the ad claims to
        // be loaded.
        void ShowAppOpenAd(std::function<void()>) override {}
    };
    skipFirstStart();
    // A cut-off text takes the place of the saved data of level 1, so this one boot meets broken
    // data, a silent cloud, ads that never initialise and no network together.
    SPrefs::SetString(GameDataSave::keyOf(GameDataSave::Level, 1), "{broken");
    provide<CloudBackEnd>(std::make_unique<Silent>());
    provide<AdsService>(std::make_unique<UnreachableAds>());
    state<InternetConnection>().setOnline(false);
    EXPECT_TRUE(boot());

    state<InternetConnection>().setOnline(true);
    state<RemoteConfigController>().IsAppOpenAdDisplayStart_Value = true;
    provide<AdsService>(std::make_unique<AdWithoutEnd>());
    Sceneloader::instance->LoadFirstScene();
    // The title has to be missing after 5 and present after 5 + 11 = 16, so the wait for the
    // endless ad must give up by itself in between.
    steps(5);
    EXPECT_FALSE(titleShown());
    steps(11);
    EXPECT_TRUE(titleShown()) << "every wait has an end";
}

TEST_F(Boot, WhereStartLeads) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    MainScene::instance->PlayButtonClicked();  // a double tap costs one life
    // The second of two starts in a row. A player begins with 5 lives, so the 4 expected below
    // means that only one of them was paid for.
    tapStart();
    EXPECT_EQ(scene(), Sceneloader::instance->gameplayScene);
    EXPECT_EQ(AlwaysAliveScript::instance->ThiscurrentLevel, 1);
    EXPECT_EQ(SPrefs::GetInt(DBKeys::LifeStorage), 4);

    Sceneloader::instance->LoadFirstScene();
    steps(4);
    ASSERT_TRUE(titleShown());
    // With level 2 unlocked, start leads to LevelScene instead of straight into level 1. No life
    // is taken on this way, so the 4 from above remain.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 2);
    tapStart();
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_EQ(SPrefs::GetInt(DBKeys::LifeStorage), 4);
}

TEST_F(Boot, ALevelThatCannotBeOpenedCostsNothing) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    // The name matches no scene, so opening it fails. The player must land in LevelScene with all
    // 5 lives, and one logged error is accepted for the failure.
    Sceneloader::instance->gameplayScene = "not_there";
    tapStart();
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_EQ(SPrefs::GetInt(DBKeys::LifeStorage), 5);
    expectedErrors = 1;
}

TEST_F(Boot, ANewInstallationFindsItsSaveOnce) {
    struct Account : DeviceAccount {
        int asked = 0;
        std::string synced;
        void CheckUniqueID_WithDeivce(std::function<void(const std::string&)> answer) override {
            asked++;
            answer("guest-7");
        }
        void DoFullSyncOnSignIn(const std::string& id) override { synced = id; }
    };
    auto made = std::make_unique<Account>();
    // Taken before the pointer is moved away. The move hands over ownership but leaves the object
    // where it is, so its fields can still be read below.
    Account& account = *made;
    startGame();
    // Provided before the first step, because the account is asked during that step. Loading the
    // first scene again later must not ask a second time.
    provide<DeviceAccount>(std::move(made));
    steps(1);
    EXPECT_EQ(account.synced, "guest-7");
    Sceneloader::instance->LoadFirstScene();
    steps(4);
    EXPECT_EQ(account.asked, 1);
}

// Fails for a popup that is declared with <object> instead of <popup>, or that code builds without opening it.
TEST_F(Boot, NoSceneBuildsAPopupThatIsNotOpen) {
    // Without skipFirstStart() the boot stops at the language question, so its result is not
    // checked. That popup is open and therefore passes the loop.
    boot();
    for (const char* name : {"MainScene", "LevelScene", "gameplay"}) {
        if (scene() != name) state<Scenes>().open(name);
        steps(1);
        for (const PopOpenCloseAnim* popup : world().scene().allInChildren<PopOpenCloseAnim>(true))
            EXPECT_TRUE(popup->isOpen()) << name << " has built " << pathOf(*popup);
    }
}
