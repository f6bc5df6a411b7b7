/*
 * Keeps QueList in step with the popups on the screen and derives the side buttons, the signals
 * and the ad calls from its changes. Popups and other panels enter through AddPopup and leave
 * through remove. The back key goes from onUpdate to ClosePopup, which serves the newest entry, or
 * the screen itself when the list is empty. Static queries of the list go through instance, which
 * onWake sets.
 */
#include "ui/popups/open_popup_container.h"

#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "core/services/ads_service.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "ui/popups/exit_game_controller.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(OpenPopupContainer)
DEFINE_COMPONENT(OtherPopup)

// ---- queries

bool OpenPopupContainer::IsActiveAnyPopup() { return IsOpenAnyOtherPopup().held() || GetOpenPopupCount() > 0; }

// Destroyed popups can remain in the list as null references until remove or CheckNull drops them,
// so only live entries count.
int OpenPopupContainer::GetOpenPopupCount() {
    return instance ? int(std::ranges::count_if(instance->QueList, [](const auto& open) { return bool(open); })) : 0;
}

Object* OpenPopupContainer::GetCurrentToppopUp() {
    if (!instance) return nullptr;
    auto first = std::ranges::find_if(instance->QueList, [](const auto& open) { return bool(open); });
    return first == instance->QueList.end() ? nullptr : first->get();
}

bool OpenPopupContainer::CheckTutorialIsRunning() { return service<TutorialState>().IsTutorialRunning(); }

// The local type gives this lock a state object of its own, separate from the one in backKeyLocks.
Holds& OpenPopupContainer::IsOpenAnyOtherPopup() {
    struct Busy : Holds {};
    return state<Busy>();
}
Holds& OpenPopupContainer::backKeyLocks() {
    struct Locks : Holds {};
    return state<Locks>();
}

// ---- adding and removing popups

void OpenPopupContainer::AddPopup(PopOpenCloseAnim& popup, bool IsExitPopup) {
    Ref<Object> object = &popup.object();
    // Adding a listed popup again only moves it, without signals. With A and B listed, adding A
    // gives B, A. PopOpenCloseAnim::keepNewerInFront relies on this to restore the order.
    bool isNew = std::erase(QueList, object) == 0;
    // The exit prompt goes to the front, so the back key reaches the other popups before it.
    QueList.insert(IsExitPopup ? QueList.begin() : QueList.end(), object);
    if (!isNew) return;
    GameDelegates::RaiseOnUICurrentPanelChange(object);
    if (GetOpenPopupCount() == 1) state<PopupEvents>().anyOpen.raise(true);
    OffCanvasPanel();
}

void OpenPopupContainer::AddPopup(OtherPopup& panel, bool wantToOnLevelPanel) {
    Ref<Object> object = &panel.object();
    // Unlike a PopOpenCloseAnim, a listed panel keeps its place when it is added again.
    if (std::ranges::find(QueList, object) != QueList.end()) return;
    QueList.push_back(object);
    GameDelegates::RaiseOnUICurrentPanelChange(object);
    if (wantToOnLevelPanel)
        OnCanvasPanel(true);
    else
        OffCanvasPanel();
    if (GetOpenPopupCount() == 1) state<PopupEvents>().anyOpen.raise(true);
}

void OpenPopupContainer::RemovePopup(PopOpenCloseAnim& popup) { remove(popup.object()); }
void OpenPopupContainer::RemovePopup(OtherPopup& panel) { remove(panel.object()); }

void OpenPopupContainer::remove(Object& object) {
    if (isLevelScene) service<AdsService>().intertitialAdType = object.name;
    // Ends a repeated removal here, so that the signals below are raised once for each time an
    // object was listed.
    if (std::erase(QueList, &object) == 0) return;
    // Without this, a leftover null reference would keep the list from counting as empty, and
    // anyOpen would not turn false.
    std::erase(QueList, nullptr);
    // Taken before the signals, because a listener may open another popup and change the list.
    bool isLast = QueList.empty();
    if (isLast) {
        state<PopupEvents>().anyOpen.raise(false);
        service<MoreAppsPanel>().CloseMoreAppsPanel();
    }
    OnCanvasPanel(false);
    state<PopupEvents>().closed.raise(&object);
    if (isMainScene) {
        service<AdsService>().ShowBannerAd(BannerAdPoss::Bottom, BannerSize::Standard, "StaringFlow");
        if (isLast) service<AdsService>().ShowBannerStartAd(false, BannerAdPoss::Bottom);
    }
    if (isLevelScene && std::ranges::find(InstAdsIgnorePopups, &object) == InstAdsIgnorePopups.end())
        state<PopupEvents>().mainScreenPopupLeft.raise();
    // Reads the list afresh, so a popup that a listener has just added is the one announced.
    if (!QueList.empty()) GameDelegates::RaiseOnUICurrentPanelChange(QueList.back());
}

void OpenPopupContainer::OffCanvasPanel() { showSideButtons(false); }
void OpenPopupContainer::OnCanvasPanel(bool isForcedFully) { showSideButtons(isForcedFully || QueList.empty()); }
// The signal is raised even in a scene without a SideButtonCanvas, and also when the state hasn't
// changed.
void OpenPopupContainer::showSideButtons(bool shown) {
    if (SideButtonCanvas) SideButtonCanvas->setEnabled(shown);
    state<PopupEvents>().sideButtons.raise(shown);
}

void OpenPopupContainer::CheckNull() {
    std::erase_if(QueList, [](const auto& open) { return !open || !open->activeInTree(); });
}

void OpenPopupContainer::ResetBlackBG() {
    for (const auto& image : BlackBgList) {
        if (!image) continue;
        // A fade still running would otherwise overwrite the alpha set below. Clearing touchable
        // marks the veil as free for PopOpenCloseAnim::takeVeil.
        killTweens(*image);
        image->touchable = false;
        image->colour.a = 0;
    }
}

void OpenPopupContainer::Refresh() { GameDelegates::Raise_OnBannerAdViewRefresh(); }

// ---- the back key

void OpenPopupContainer::onUpdate(float) {
    // The delay starts even when ClosePopup ignores the key because of a lock.
    if (ctrTimer <= 0 && state<Input>().pressed("back")) {
        ClosePopup();
        ctrTimer = 1;
    }
    constexpr float StepsPerSecond = 60;
    if (ctrTimer > 0) ctrTimer -= Clock::FixedStep * StepsPerSecond * gameClock().realDelta;
}

void OpenPopupContainer::ClosePopup() {
    // Any one of these conditions swallows the key without a sound.
    if (IsOpenAnyOtherPopup().held() || backKeyLocks().held() || CheckTutorialIsRunning() ||
        !MyInputController::CheckInputs() || state<Scenes>().loading())
        return;
    auto playTapSound = [] { SoundManager::PlayGameplayAudios(SoundManager::CommonTap); };
    // Must come before the list is used: the newest entry is dereferenced below, and a destroyed
    // or switched-off popup must not catch the key.
    CheckNull();
    if (!QueList.empty()) {
        playTapSound();
        Object& newest = *QueList.back();
        if (auto* popup = newest.get<PopOpenCloseAnim>()) {
            // During an opening or closing animation the key does nothing further, but it still
            // counts as handled and doesn't reach the exit prompt.
            if (!popup->isOpenClose) popup->Back();
        } else if (auto* panel = newest.get<OtherPopup>()) {
            // Runs a copy, so that the action survives if it destroys the panel that owns it.
            Action back = panel->BackCloseEvent;
            back();
        }
        return;
    }

    ResetBlackBG();
    // Listeners hear of the key before the exit prompt or the pause is tried.
    state<PopupEvents>().backOnScreen.raise();
    if ((isMainScene || isLevelScene) && ExitGameController::instnace) {
        playTapSound();
        ExitGameController::instnace->OpenPopup();
    } else if (isGamePlayScene && service<LevelPause>().PauseGamePlay()) {
        playTapSound();
    }
}

// ---- the life of the component

void OpenPopupContainer::onWake() {
    instance = this;
    const std::string& scene = state<Scenes>().name();
    // The existing value is kept, so a flag set in the scene file stays true under any scene name.
    isMainScene |= scene == "MainScene";
    isLevelScene |= scene == "LevelScene";
    isGamePlayScene |= scene == "gameplay";
    // Veils start fully transparent. PopOpenCloseAnim::takeVeil fades only their alpha, so the
    // colour has to be set here.
    for (const auto& image : BlackBgList)
        if (image) image->colour = {veil.r, veil.g, veil.b, 0};
}

void OpenPopupContainer::onDisable() {
    if (world().scene().active()) return;  // the layer was switched off, but the scene goes on
    state<CommonPopUpOpener>().sceneEnds();
    state<PopupEvents>().sceneEnds.raise();
}

// ---- OtherPopup

OtherPopup& OtherPopup::ensureOn(Component& panel, std::function<void()> close) {
    Object& object = panel.object();
    OtherPopup& entry = object.get<OtherPopup>() ? object.need<OtherPopup>() : object.add<OtherPopup>();
    // An existing action is left alone, so calling this repeatedly doesn't add a second answer to
    // the back key.
    if (entry.BackCloseEvent.empty()) entry.BackCloseEvent.add(panel, std::move(close));
    return entry;
}

void OtherPopup::AddThisPopup(bool wantToOnLevelPanel) {
    if (auto* scene = OpenPopupContainer::instance.get()) scene->AddPopup(*this, wantToOnLevelPanel);
}
void OtherPopup::RemoveThisPopup() {
    auto* scene = OpenPopupContainer::instance.get();
    // While the scene is ending, the panel isn't removed, which avoids side buttons, signals and
    // ads for a screen that is going away.
    if (scene && world().scene().active()) scene->RemovePopup(*this);
}

}  // namespace vantorel
