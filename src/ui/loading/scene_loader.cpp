/*
 * Changes scenes behind a canvas with a tip and a bar. The loads for the map, a level and the
 * minigame refuse while isBusy(); otherwise begin() marks the load and shows the screen, and a
 * routine kept in running_ waits for the fade, goes through change() and hides the screen again. A
 * scene counts as failed when the open scene's name isn't the requested one: a level or the
 * minigame then falls back to the map, and the map to the title. FakeLoadingScreen() borrows the
 * same canvas and bar, and covers_ keeps the two uses from hiding the screen too early.
 */
#include "ui/loading/scene_loader.h"

#include <utility>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "core/session/static_game_variables.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "engine/platform/computer.h"
#include "ui/arrival/events_generator.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(Sceneloader)

namespace {

constexpr float FadeSeconds = .15f;
// The longest waits. After them, loading goes on without the download, the events or the pictures.
constexpr double SecondsForDownload = 5, SecondsForEvents = 3, SecondsForPictures = 3;

}  // namespace

// The local type gives the signal a state of its own, apart from any other Signal<> kept by type.
Signal<>& Sceneloader::gamePlayRefused() {
    struct Refused : Signal<> {};
    return state<Refused>();
}

// The canvas starts untouchable and transparent, so the first showScreen(true) isn't taken for a
// repeat and fades in from nothing.
void Sceneloader::onWake() {
    if (!firstStays(instance, *this)) return;
    keep(object());
    LoadingCanvas->object().setActive(false);
    LoadingCanvas->touchable = false;
    LoadingCanvas->alpha = 0;
}

void Sceneloader::onPause(bool paused) {
    if (paused && state<Scenes>().name() != "gameplay")
        GameUtilities::ShowBannerAD(BannerAdPoss::Bottom, BannerSize::Standard, "LoadingScene");
}

void Sceneloader::SetCurrentAndTargetScenes(AllScenes current, AllScenes target) {
    if (isBusy()) return;
    PreviouseScene = current;
    CurrentScene = target;
}

// ---- the screen

void Sceneloader::showScreen(bool shown) {
    // touchable doubles as the record of whether the screen is shown. It flips at once, before the
    // fade, so a repeated call neither takes the back key lock again nor restarts the fade.
    if (LoadingCanvas->touchable == shown) return;
    LoadingCanvas->touchable = shown;
    if (shown) {
        LoadingCanvas->object().setActive(true);
        OpenPopupContainer::backKeyLocks().take(*this);
    } else {
        OpenPopupContainer::backKeyLocks().drop(*this);
    }
    // A fade out that is still running would otherwise deactivate the canvas after it was asked to
    // show again.
    fading_.kill();
    fading_ = fadeTo(*LoadingCanvas, shown ? 1 : 0, FadeSeconds).realTime().then([this, shown] {
        LoadingCanvas->object().setActive(shown);
    });
    // The flag outlives a fallback that fails in turn, from level to map to title, so the player
    // gets one message, when the screen finally hides.
    if (!shown && std::exchange(sendsBack_, false))
        ToastMessageController::ShowToastMessage("That didn't work. Please try again!");
}

void Sceneloader::SetTip(const std::string& tip) {
    if (TipText) TipText->text = GetLocalizedString("Tips : {0}", GetLocalizedString(tip));
}
void Sceneloader::OnclickTip() {
    std::string tip = GetTipsLevelWise(currentTipType_);
    // Each of the first levels has only one tip of its own.
    if (TipText && TipText->text.find(GetLocalizedString(tip)) != std::string::npos)
        tip = GetTipsLevelWise(TypesForTip::MainScreen);
    SetTip(tip);
}

// ---- loading

void Sceneloader::begin(TypesForTip tips) {
    isSceneLoading = true;
    running_.stop();  // the last scene may still be getting ready behind the screen
    currentTipType_ = tips;
    SetTip(GetTipsLevelWise(tips));
    bar->set(0);
    showScreen(true);
}

/// Loads an empty scene first, so that two large scenes are never in memory together.
Routine Sceneloader::change(std::string scene) {
    co_await until([] { return !service<AdsService>().IsShowingAds(); });  // the next scene must not start behind it
    if (state<Scenes>().name() == "gameplay") SoundManager::StopAllAudio(false);
    SoundManager::StopTruckMusic();
    SoundManager::ResumeGameplayAudioAndMusic();  // a level may be left while it is paused
    co_await open("Empty");
    co_await open(scene);
    returnFreedMemory();  // of the last scene, and of what this one's pictures needed while they were drawn
}

Routine Sceneloader::open(std::string scene) {
    // Repeats the request until load() accepts it, then waits for the end. It doesn't tell whether
    // the scene could be built, so the callers compare the scene's name.
    co_await until([&] { return state<Scenes>().load(scene); });
    co_await until([] { return !state<Scenes>().loading(); });
}

bool Sceneloader::LoadLevelScene() {
    if (isBusy()) return false;
    begin(TypesForTip::LevelComplete);
    running_ = loadLevelScene();
    return true;
}

// The bar stands for the stages: up to .2 while a download is awaited, up to .8 during the change
// of scene, and the rest once the map is open.
Routine Sceneloader::loadLevelScene() {
    bar->riseTo(.2f);
    co_await fading_;
    co_await untilOrAtMost(SecondsForDownload, [this] { return autoDownloadTruck == 0; });
    bar->riseTo(.8f);
    // A speed set in the last scene would otherwise carry over into the map.
    gameClock().speed = 1;
    co_await change("LevelScene");
    // Must come before the fallback, because loadFirstScene() waits for this flag to clear. From
    // here on another load may also begin while the screen is still up; begin() then stops this
    // routine.
    isSceneLoading = false;
    if (state<Scenes>().name() != "LevelScene") {
        sendsBack_ = true;
        LoadFirstScene();
        co_return;
    }

    // A reference, so a tutorial withdraws the request in the shared state and not just for this
    // load.
    bool& upgradesFirst = state<StaticGameVariables>().ForceOpenUpgrade;
    if (service<TutorialState>().IsTutorialAvailable()) upgradesFirst = false;
    if (upgradesFirst) {
        auto& upgrades = service<UpgradeScreen>();
        upgrades.ChangeToUpgradeScene();
        upgrades.OnUpgradeSceneLoadComplete();
    }

    bar->riseTo(1);
    co_await until([this] { return bar->hasArrived(); });
    co_await untilOrAtMost(SecondsForEvents, [] { return service<EventsGenerator>().areEventsInitialized(); });
    co_await until([this] { return !covers_.held(); });
    co_await untilPrepared(world().scene(), SecondsForPictures);  // components have chosen some since it was loaded
    showScreen(false);
    GameDelegates::RaiseOnSceneLoaderDeActivateCallback();
}

/// The fallback when a scene cannot be built.
Routine Sceneloader::backToMap() {
    // Runs inside the routine that failed, with isSceneLoading still set and without a new
    // begin(). loadLevelScene() clears the flag, and its riseTo(.2f) pulls back a bar that is
    // already further.
    sendsBack_ = true;
    CurrentScene = LevelScene;
    co_await loadLevelScene();
}

bool Sceneloader::LoadGamePlay() {
    if (isBusy()) return false;
    begin(TypesForTip::LevelEnter);
    running_ = loadGamePlay();
    return true;
}

bool Sceneloader::isInLevel() const {
    // The kind of tip marks a level's load before its scene is open.
    return state<Scenes>().name() == gameplayScene || (isSceneLoading && currentTipType_ == TypesForTip::LevelEnter);
}

Routine Sceneloader::loadGamePlay() {
    state<StaticGameVariables>().IsLevelExited = state<StaticGameVariables>().IsLevelFailed = false;
    bar->riseTo(1);
    co_await fading_;
    co_await change(gameplayScene);
    if (state<Scenes>().name() != gameplayScene) {
        gamePlayRefused().raise();
        co_await backToMap();
        co_return;
    }
    co_await until([this] { return bar->hasArrived(); });
    // This wait has no time limit, unlike the one for the pictures.
    co_await until([] { return service<KitchenScreen>().isTruckCreated(); });
    co_await untilPrepared(world().scene(), SecondsForPictures);
    // Cleared after the waits, unlike in loadLevelScene(), so no other load can begin until the
    // level is ready.
    isSceneLoading = false;
    showScreen(false);
}

bool Sceneloader::LoadMinigame() {
    if (isBusy()) return false;
    begin(currentTipType_);
    running_ = loadMinigame();
    return true;
}

Routine Sceneloader::loadMinigame() {
    bar->riseTo(1);
    co_await fading_;
    co_await change(minigameScene);
    if (state<Scenes>().name() != minigameScene) {
        co_await backToMap();
        co_return;
    }
    co_await until([this] { return bar->hasArrived(); });
    co_await untilPrepared(world().scene(), SecondsForPictures);
    isSceneLoading = false;
    showScreen(false);
}

void Sceneloader::LoadFirstScene() {
    // Further calls do nothing until the title is open. The flag also makes isBusy() true, so no
    // other load slips in while this one waits for its turn.
    if (!std::exchange(startsAnew_, true)) loadFirstScene();
}

Routine Sceneloader::loadFirstScene() {
    co_await until([this] { return !isSceneLoading; });
    begin(TypesForTip::MainScreen);
    CurrentScene = PreviouseScene = MainScene;
    bar->riseTo(1);
    co_await fading_;
    co_await change("MainScene");
    co_await until([this] { return bar->hasArrived(); });
    startsAnew_ = isSceneLoading = false;
    showScreen(false);
    GameUtilities::HideBannerAD();
    MyInputController::EnableInputs();
}

// ---- a change inside a scene

void Sceneloader::FakeLoadingScreen(Routine inside, std::function<void()> done) { coverWhile(inside, std::move(done)); }

Routine Sceneloader::coverWhile(Routine inside, std::function<void()> done) {
    const Mortal cover;
    covers_.take(cover);
    if (!isScreenShown()) {
        // A screen that is already up belongs to a load in progress, whose bar must not be reset.
        showScreen(true);
        bar->set(0);
        bar->riseTo(.95f);
    }
    co_await inside;
    co_await until([this] { return bar->hasArrived(); });
    co_await untilPrepared(world().scene(), SecondsForPictures);
    // Dropped before the check below, because loadLevelScene() waits for the covers to go and then
    // hides the screen itself.
    covers_.drop(cover);
    if (!isBusy()) {
        bar->set(1);
        showScreen(false);
    }
    // Without a load in progress, the fade out has just begun here and isScreenShown() is already
    // false.
    if (done) done();
}

}  // namespace vantorel
