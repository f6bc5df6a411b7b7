#include "ui/loading/scene_loader.h"

#include <utility>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "core/static_game_variables.h"
#include "engine/scene.h"
#include "engine/tween.h"
#include "ui/arrival/events_generator.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

namespace {

constexpr float FadeSeconds = .15f;
constexpr double SecondsForDownload = 5, SecondsForEvents = 3;

Until untilOrAtMost(double seconds, std::function<bool()> condition) {
    double latest = gameClock().realTime + seconds;
    return until([=] { return condition() || gameClock().realTime > latest; });
}

}  // namespace

Signal<bool>& Sceneloader::ScreenShown() {
    struct Told : Signal<bool> {};
    return state<Told>();
}

void Sceneloader::onWake() {
    if (!firstStays(instance, *this)) return;
    keep(object());
    LoadingCanvas->object().setActive(false);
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

void Sceneloader::ShowScreen(bool shown) {
    Object& screen = LoadingCanvas->object();
    if (screen.active() == shown) return;
    screen.setActive(shown);
    if (shown)
        OpenPopupContainer::BackKeyLocks().take(*this);
    else
        OpenPopupContainer::BackKeyLocks().drop(*this);
    ScreenShown().raise(shown);
}

void Sceneloader::SetTip(const std::string& tip) {
    if (TipText) TipText->text = GetLocalizedString("Tips") + " : " + GetLocalizedString(tip);
}
void Sceneloader::OnclickTip() { SetTip(GetTipsLevelWise(currentTipType_)); }

// ---- loading

void Sceneloader::begin(TypesForTip tips) {
    isSceneLoading = true;
    running_.stop();  // the last scene may still be getting ready behind the screen
    currentTipType_ = tips;
    OnclickTip();
    bar->set(0);
}

/// By way of an empty scene, so that two large ones never share the memory.
Routine Sceneloader::change(std::string scene) {
    if (!LoadingCanvas->object().active()) {
        LoadingCanvas->alpha = 0;
        ShowScreen(true);
        co_await fadeTo(*LoadingCanvas, 1, FadeSeconds).realTime();
    }
    if (state<Scenes>().name() == "gameplay") SoundManager::StopAllAudio(false);
    SoundManager::StopTruckMusic();
    for (const std::string& next : {std::string("Empty"), scene}) {
        co_await until([&] { return state<Scenes>().load(next); });
        co_await until([] { return !state<Scenes>().loading(); });
    }
}

bool Sceneloader::LoadLevelScene() {
    if (isBusy()) return false;
    begin(TypesForTip::LevelComplete);
    running_ = loadLevelScene();
    return true;
}

Routine Sceneloader::loadLevelScene() {
    bar->riseTo(.2f);
    co_await untilOrAtMost(SecondsForDownload, [this] { return autoDownloadTruck == 0; });
    bar->riseTo(.8f);
    gameClock().speed = 1;
    co_await change("LevelScene");
    isSceneLoading = false;

    auto& levels = service<LevelScreen>();
    co_await until([&] { return levels.IsInitDone(); });
    levels.ShowStartingView();
    bool& upgradesFirst = state<StaticGameVariables>().ForceOpenUpgrade;
    if (service<TutorialState>().IsTutorialAvailable()) upgradesFirst = false;
    if (upgradesFirst) {
        auto& upgrades = service<UpgradeScreen>();
        upgrades.ChangeToUpgradeScene();
        co_await until([&] { return upgrades.IsInitDone(); });
        upgrades.OnUpgradeSceneLoadComplete();
    } else {
        co_await until([&] { return levels.IsViewShown(); });
    }

    bar->riseTo(1);
    co_await until([this] { return bar->hasArrived(); });
    co_await untilOrAtMost(SecondsForEvents, [] { return service<EventsGenerator>().areEventsInitialized(); });
    ShowScreen(false);
    GameDelegates::RaiseOnSceneLoaderDeActivateCallback();
}

bool Sceneloader::LoadGamePlay() {
    if (isBusy()) return false;
    begin(TypesForTip::LevelEnter);
    running_ = loadGamePlay();
    return true;
}

Routine Sceneloader::loadGamePlay() {
    state<StaticGameVariables>().IsLevelExited = state<StaticGameVariables>().IsLevelFailed = false;
    bar->riseTo(1);
    co_await change(gameplayScene);
    co_await until([this] { return bar->hasArrived(); });
    co_await until([] { return service<KitchenScreen>().IsTruckCreated(); });
    isSceneLoading = false;
    ShowScreen(false);
    SoundManager::ResumeGameplayAudioAndMusic();
}

bool Sceneloader::LoadMinigame() {
    if (isBusy()) return false;
    begin(currentTipType_);
    running_ = loadMinigame();
    return true;
}

Routine Sceneloader::loadMinigame() {
    bar->riseTo(1);
    co_await change(minigameScene);
    co_await until([this] { return bar->hasArrived(); });
    isSceneLoading = false;
    ShowScreen(false);
}

void Sceneloader::LoadFirstScene() {
    if (!std::exchange(startsAnew_, true)) loadFirstScene();
}

Routine Sceneloader::loadFirstScene() {
    co_await until([this] { return !isSceneLoading; });
    begin(TypesForTip::MainScreen);
    CurrentScene = PreviouseScene = MainScene;
    bar->riseTo(1);
    co_await change("MainScene");
    co_await until([this] { return bar->hasArrived(); });
    startsAnew_ = isSceneLoading = false;
    ShowScreen(false);
    MyInputController::EnableInputs();
}

// ---- a change inside a scene

void Sceneloader::FakeLoadingScreen(Routine change, std::function<void()> done) { cover(change, std::move(done)); }

Routine Sceneloader::cover(Routine change, std::function<void()> done) {
    LoadingCanvas->alpha = 1;
    ShowScreen(true);
    bar->set(0);
    bar->riseTo(.95f);
    co_await change;
    co_await until([this] { return bar->hasArrived(); });
    co_await until([] { return service<UpgradeScreen>().IsInitDone(); });
    bar->set(1);
    ShowScreen(false);
    if (done) done();
}

}  // namespace vantorel
