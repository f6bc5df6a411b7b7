/*
 * Takes the player from the opening of the boot scene to the title. onWake prepares the save, and
 * boot() then raises the bar in steps while it activates the lasting objects, waits for the cloud,
 * the remote config and the ads, and looks for a cloud save to restore. These waits have time
 * limits, so a silent service delays the title but doesn't block it. At the end the bar leaves and
 * the title appears, after the language popup if the player still has to choose.
 */
#include "app/boot/objects_loader_main_scene.h"

#include <utility>

#include "accounts/account_keys.h"
#include "app/boot/save_notice_popup.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/services/boot.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "leveldata/remote/remote_config_controller.h"
#include "ui/language/language_panel.h"
#include "ui/preference_keys.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ObjectsLoaderMainScene)

namespace {

// With the defaults, the waits add up to at most 10 + 5 + 5 + 5 + 10 = 35 seconds, not counting
// the time that an ad is open. The limit for ads applies twice, once to their start and once to
// loading one.
const Setting<float> CloudTimeout("boot.cloudTimeout", 10, "Seconds that the title waits for the cloud.");
const Setting<float> ConfigTimeout("boot.configTimeout", 5, "Seconds that the title waits for the remote config.");
const Setting<float> AdTimeout("boot.adTimeout", 5, "Seconds that the title waits for ads to start, and to load one.");
const Setting<float> AccountTimeout("boot.accountTimeout", 10,
                                    "Seconds that the title waits for the device's account.");

bool cloudIsReady() { return FirebaseCommonInitilizer::IsFirebaseInitDone(); }
// A failed start is also a decision, so the boot stops waiting as soon as the failure is known.
bool cloudIsDecided() {
    return state<FirebaseCommonInitilizer>().IsInitSuccess != FirebaseCommonInitilizer::NotInitialised;
}

}  // namespace

void ObjectsLoaderMainScene::onWake() {
    // The order matters: a wipe after the writes would delete them, and the language question
    // would be prepared again at the next boot.
    MyDB::installWhenFresh();  // this wipes a new save, so it must come before the writes below
    SAVE_KEY_NAMED(wasAsked, "ResetMultlilanguageKey")
    if (SPrefs::HasKey(wasAsked)) return;
    // Players of releases that didn't ask for the language are asked once.
    if (SPrefs::HasKey(PreferenceKeys::FirstMulti)) SPrefs::SetInt(PreferenceKeys::FirstMulti, 0);
    // The 0 stored above makes MainScreenButtonInitlized open the language popup. This key keeps
    // later boots from resetting the player's choice.
    SPrefs::SetBool(wasAsked, true);
}

/// Does nothing when the boot scene opens again, because the objects of the first boot still exist.
void ObjectsLoaderMainScene::switchOnServices() {
    struct Done {
        bool areObjectsInstantiated = false;
    };
    // The flag is in the shared state, because a reopened boot scene has a new loader whose own
    // members would start afresh.
    if (std::exchange(state<Done>().areObjectsInstantiated, true)) return;
    for (Object* service : mainSceneObjects->children()) keep(*service);
}

Routine ObjectsLoaderMainScene::showBanner() {
    // This wait has no time limit. That doesn't hold up the title, because boot() starts this
    // routine without waiting for it.
    co_await until([] { return !GameUtilities::IsStartBannerADLoadRunning(); });
    GameUtilities::ShowBannerAD(BannerAdPoss::Bottom, BannerSize::Standard, "StaringFlow");
}

Routine ObjectsLoaderMainScene::boot() {
    title->setActive(false);
    versionText->text = "V:" + platform().appVersion;
    bar->set(0);
    // The call only sets the bar moving, so it keeps rising while the steps below wait.
    bar->riseTo(.35f);
    switchOnServices();
    showBanner();
    bar->riseTo(.75f);
    co_await waitForServices();
    bar->riseTo(.9f);
    co_await CheckDataOnFreshInstalled();
    bar->riseTo(1);
    // When the services answer quickly, the code gets here before the bar does. Without this wait
    // the bar would leave before it looks full.
    co_await until([this] { return bar->hasArrived(); });
    MainScreenButtonInitlized();
}

Routine ObjectsLoaderMainScene::waitForServices() {
    state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
    if (InternetConnection::IsInternetOff()) co_return;  // no service could answer
    co_await untilOrAtMost(CloudTimeout.get(), cloudIsDecided);
    // The config isn't waited for without the cloud, which saves up to 5 seconds by default.
    if (cloudIsReady())
        co_await untilOrAtMost(ConfigTimeout.get(), [] { return state<RemoteConfigController>().IsInitlized; });
    co_await untilOrAtMost(AdTimeout.get(), GameUtilities::IsAdsIsInitDone);
    // The state of the ads is checked again, because the wait above also ends when the time is up.
    if (!GameUtilities::IsPurchasedNoAds() && GameUtilities::IsAdsIsInitDone()) co_await greetWithAd();
}

Routine ObjectsLoaderMainScene::greetWithAd() {
    // There is no greeting after the player has pressed play in this run, or while the remote
    // config has it switched off.
    if (state<BootState>().IsShowOnce || !state<RemoteConfigController>().IsAppOpenAdDisplayStart_Value) co_return;
    co_await untilOrAtMost(AdTimeout.get(), [] { return service<AdsService>().isAppOpenAdLoaded(); });
    if (!service<AdsService>().isAppOpenAdLoaded()) co_return;
    // Copies of an Answer share one result: the callback gives it through its copy, and this
    // routine waits on the original.
    Answer<bool> closed;
    service<AdsService>().ShowAppOpenAd([closed] { closed.give(true); });
    co_await GameUtilities::untilAdCloses(closed);
}

/// Restores the cloud save when the game was newly installed on a device that the server knows.
Routine ObjectsLoaderMainScene::CheckDataOnFreshInstalled() {
    int level = highestLevelUnlocked();
    // With levels 3 to 9 the lookup is skipped whatever the key says. With level 2 or 10, for
    // example, the key decides.
    bool playsFirstTruck = level >= 3 && level <= 9;
    if (playsFirstTruck || SPrefs::HasKey(AccountKeys::IsWriteDeviceIDData)) co_return;
    auto& account = service<DeviceAccount>();
    // Without a store or a cloud the question can't be answered now, so it is left to the account
    // and the boot goes on.
    if (InternetConnection::isStoreOff() || !cloudIsReady()) co_return account.keepAskingForSaveId();

    // The callback holds its own copy, so an answer that comes after the time limit is still valid
    // to give, though this routine no longer reads it.
    Answer<std::string> answer;
    account.CheckUniqueID_WithDeivce([answer](const std::string& id) { answer.give(id); });
    co_await untilOrAtMost(AccountTimeout.get(), [&] { return answer.given(); });
    // A timeout becomes an empty id, so it is handled like a device without a known save.
    const std::string id = answer.given() ? co_await answer : "";
    if (id.empty()) co_return account.keepAskingForSaveId();
    // The id and the key are stored before the sync begins, so if the sync is cut short, the next
    // boot doesn't repeat the lookup.
    SPrefs::SetString(DBKeys::Device_UserID, id);
    SPrefs::SetBool(AccountKeys::IsWriteDeviceIDData, true);
    account.DoFullSyncOnSignIn(id);
}

void ObjectsLoaderMainScene::MainScreenButtonInitlized() {
    SoundManager::ChangeMusic(SoundManager::MusicVolume());  // the scene opened before SoundManager was active
    moveToY(bar->object(), bar->object().position.y - 250, .5f).ease(Ease::InBack).realTime().then([bar = bar] {
        bar->object().setActive(false);
    });
    // This captures the title's reference instead of the loader and tests it first, because the
    // language popup may close after the scene has gone.
    const auto showTitle = [title = title] {
        if (!title) return;
        title->setActive(true);
        SaveNoticePopup::openIfNeeded();
    };
    if (SPrefs::GetInt(PreferenceKeys::FirstMulti) != 0) return showTitle();
    for (const auto& covered : hiddenByLanguages) covered->setActive(false);
    // The title waits until the popup closes, so a save notice can't open together with the choice
    // of language. The covered objects return first, and those that no longer exist are skipped.
    MultiLangPanelController::instance->OpenWithCloseCallback([showTitle, hidden = hiddenByLanguages] {
        for (const auto& covered : hidden)
            if (covered) covered->setActive(true);
        showTitle();
    });
}

}  // namespace vantorel
