#include "ui/popups/pop_open_close_anim.h"

#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "core/waiting.h"
#include "engine/base/guard.h"
#include "engine/loading/scenes.h"
#include "engine/view/hidden.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/popup_size.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(PopupOpenCloseManager)
DEFINE_COMPONENT(PopOpenCloseAnim)
DEFINE_COMPONENT(PopupCloseButton)

namespace {

constexpr float VeilFades = .3f;

struct OpenRequests {
    int count = 0;
};

/// Runs the callback and clears it. A callback that throws is kept for the next time.
void runOnce(std::function<void()>& action) {
    auto now = std::exchange(action, nullptr);
    if (now && !guard("a popup's action", now) && !action) action = std::move(now);
}

}  // namespace

// ---- parents

Object* PopupOpenCloseManager::PopupParent() {
    if (auto* scene = OpenPopupContainer::instance.get(); scene && !popupParent) popupParent = scene->popupParent;
    return popupParent.get();
}

void PopupOpenCloseManager::ParentToCanvas(Object& panel) {
    if (!UnsusedParentTransform) {
        auto* scene = OpenPopupContainer::instance.get();
        // A popup that outlives scenes must not get a parent in a scene.
        bool stays = !scene || panel.isInside(world().kept());
        UnsusedParentTransform = stays ? panel.parent() : scene->UnusedParent.get();
    }
    if (Object* parent = PopupParent()) panel.setParent(*parent, false);
    panel.scale = {1, 1};
    panel.position = {};
    panel.setActive(true);
    OpenPopupContainer::Refresh();
}

void PopupOpenCloseManager::RemoveParent(Object& panel) {
    panel.setActive(false);
    if (UnsusedParentTransform) panel.setParent(*UnsusedParentTransform, false);
}

// ---- requests

int PopOpenCloseAnim::openedPopups() { return state<OpenRequests>().count; }

void PopOpenCloseAnim::OpenPanel() { request(false); }
bool PopOpenCloseAnim::openInFront() {
    const bool isNew = !awaited_;
    request(true);
    return isNew;
}

void PopOpenCloseAnim::request(bool othersStay) {
    noteOpenRequest();
    place_ = ++state<OpenRequests>().count;
    if (IsAutoClose)
        state<CommonPopUpOpener>().AddPopUpInOpenQueue(*this, othersStay);
    else
        OpenPanelInAnimation();
}

void PopOpenCloseAnim::ClosePanel() {
    auto& turns = state<CommonPopUpOpener>();
    if (IsAutoClose || turns.Has(*this))
        turns.ClosePopUp(*this);
    else
        ClosePanelOutAnimation();
}

void PopOpenCloseAnim::Back() {
    Action back = BackCloseEvent;
    if (back.empty())
        ClosePanel();
    else
        back();
}

void PopOpenCloseAnim::OpenPanelInAnimation() {
    noteOpenRequest();
    if (isPopupOn) reportClosed();  // a closing may have been requested that never began
    if (isPopupOn) beginOpening();
    bool isThere = wanted_ && shown_ && !isOpenClose;
    noteOpenRequest();  // a listener may have closed it
    wanted_ = true;
    if (isPopupOn) {
        bringToFront();
        if (auto* scene = OpenPopupContainer::instance.get()) scene->AddPopup(*this, IsExitPopup);
        keepNewerInFront();
    }
    if (!isThere) return settle();
    if (!bounce_.running()) finishOpening();
}

void PopOpenCloseAnim::ClosePanelOutAnimation() {
    wanted_ = false;
    bool onlyCovered = state<CommonPopUpOpener>().Has(*this);
    if (awaited_ && !onlyCovered) noteCloseRequest();
    settle();
}

/// Carries out the last request, unless an animation is still running.
void PopOpenCloseAnim::settle() {
    if (isOpenClose) return;
    if (wanted_ && !shown_)
        open();
    else if (!wanted_ && shown_)
        close();
    else if (!shown_ && closings_ < closeRequests_)
        switchOffAndReportClosed();
}

void PopOpenCloseAnim::noteOpenRequest() {
    if (!std::exchange(awaited_, true)) openings_++;
}

/// Takes the callbacks that belong to this closing, so that later assignments don't replace them. A popup that closes
/// before it could open runs both.
void PopOpenCloseAnim::noteCloseRequest() {
    awaited_ = false;
    closeRequests_ = openings_;
    if (OpenAction && !isPopupOn) closeActions_.push_back(std::exchange(OpenAction, nullptr));
    if (CloseAction) closeActions_.push_back(std::exchange(CloseAction, nullptr));
}

// ---- hooks and signals

Until PopOpenCloseAnim::untilClosed() const {
    return until([self = Ref<const Self>(this), opening = openings_] { return !self || self->closings_ >= opening; });
}

/// A hook that throws must not leave the popup half open.
void PopOpenCloseAnim::callHook(void (PopOpenCloseAnim::*hook)()) {
    guard(type().name + " of '" + pathOf(*this) + "'", [&] { (this->*hook)(); });
}

void PopOpenCloseAnim::setShownHook(bool shown) {
    if (std::exchange(shownHookCalled_, shown) != shown) callHook(shown ? &Self::onShown : &Self::onHidden);
}

void PopOpenCloseAnim::beginOpening() {
    if (stage_ == Stage::Closed) {
        stage_ = Stage::Opening;
        callHook(&Self::onOpening);
    }
    setShownHook(true);
}

void PopOpenCloseAnim::finishOpening() {
    if (stage_ == Stage::Opening) {
        stage_ = Stage::Opened;
        callHook(&Self::onOpened);
    }
    runOnce(OpenAction);
    if (isPopupOn) state<PopupEvents>().opened.raise(*this);
}

void PopOpenCloseAnim::switchOffAndReportClosed() {
    covered_ = false;
    if (stage_ != Stage::Closed) TurnOffPanel();
    reportClosed();
}

/// Does nothing unless a closing was requested.
void PopOpenCloseAnim::reportClosed() {
    int count = closeRequests_ - std::exchange(closings_, closeRequests_);
    if (count == 0) return;
    setShownHook(false);
    if (std::exchange(stage_, Stage::Closed) != Stage::Closed) callHook(&Self::onClosed);
    for (auto& action : std::exchange(closeActions_, {})) {
        runOnce(action);
        if (action && !CloseAction) CloseAction = std::move(action);
    }
    for (; count > 0; count--) closed.raise();
}

// ---- animations. A killed tween counts as ended, so that nothing can leave a popup half open.

void PopOpenCloseAnim::open() {
    isOpenClose = shown_ = isPopupOn = true;
    covered_ = false;
    if (!MyPanel) MyPanel = &object();
    Object& panel = *MyPanel;
    if (!MyCanvasGroup) MyCanvasGroup = panel.get<Group>();
    if (!MyCanvasGroup) MyCanvasGroup = &panel.add<Group>();
    if (playOnOffSound) SoundManager::PlayGameplayAudios(SoundManager::POPUP_OPEN);

    fade_.kill();
    MyCanvasGroup->alpha = 0;
    MyCanvasGroup->touchable = false;
    setHidden(panel, false);
    TurnOnPanel();
    beginOpening();
    if (m_setBoundsToZero) panel.size = {};
    if (auto* scene = OpenPopupContainer::instance.get()) scene->AddPopup(*this, IsExitPopup);
    takeVeil();
    keepNewerInFront();
    state<Scenes>().prepareTree(panel);
    if (state<Scenes>().isPreparing())
        animateInWhenPrepared();
    else
        animateIn();
    if (auto action = actionToCallToOpen) guard("a popup's open action", action);
    for (const auto& decoration : SkeletonObjects)
        if (decoration) decoration->scale = {1, 1};
}

/// Other threads rasterise the popup's pictures. A frame that drew them sooner would have to wait, and stutter.
Routine PopOpenCloseAnim::animateInWhenPrepared() {
    co_await nextFrame();  // lists and layouts give their objects the final sizes
    co_await untilPrepared(*MyPanel);
    animateIn();
}

void PopOpenCloseAnim::animateIn() {
    Object& panel = *MyPanel;
    float o = offsetTest;
    const float size = popupSize(panel);
    fade_ = fadeTo(*MyCanvasGroup, 1, .22f * o).realTime().finally(*this, [this] {
        if (!isPopupOn) return;
        MyCanvasGroup->alpha = 1;
        MyCanvasGroup->touchable = true;
        isOpenClose = false;
        settle();
    });
    Sequence bounce(panel);
    if (!byPassAnimaiton) {
        panel.scale = {};
        bounce.append(scaleTo(panel, 1.03f * size, .25f * o).ease(CustomEase))
            .append(scaleTo(panel, .99f * size, .15f * o).ease(CustomEase))
            .append(scaleTo(panel, size, .1f * o).ease(CustomEase));
    }
    bounce_ = bounce.realTime().finally(*this, [this] {
        MyPanel->scale = Vec2{1, 1} * popupSize(*MyPanel);
        finishOpening();
    });
    popInside();
}

void PopOpenCloseAnim::popInside() {
    float o = offsetTest, wait = 0;
    for (const auto& inner : PanelObjectsForAnimation) {
        if (inner) {
            killTweens(*inner);
            inner->scale = {};
            Sequence(*inner)
                .wait(wait)
                .append(scaleTo(*inner, 1.03f, .15f * o + .1f).ease(CustomEase))
                .append(scaleTo(*inner, .98f, .09f * o + .1f).ease(CustomEase))
                .append(scaleTo(*inner, 1, .08f * o + .1f).ease(CustomEase))
                .realTime();
        }
        wait += .02f;
    }
}

void PopOpenCloseAnim::close() {
    isOpenClose = true;
    isPopupOn = false;
    bounce_.kill();  // a popup that closes this early still counts as opened
    MyCanvasGroup->touchable = false;
    if (!IsAutoClose && playOnOffSound) SoundManager::PlayGameplayAudios(SoundManager::POPUP_CLOSE);

    float o = offsetTest;
    Object& panel = *MyPanel;
    const float size = panel.scale.x;
    fade_ = fadeTo(*MyCanvasGroup, 0, .1f * o).realTime();
    bounce_ = Sequence(panel)
                  .append(scaleTo(panel, 1.03f * size, .1f * o).ease(CustomEase))
                  .append(scaleTo(panel, 1.05f * size, .05f * o).ease(CustomEase))
                  .append(scaleTo(panel, .3f, .1f * o).ease(CustomEase))
                  .realTime()
                  .finally(*this, [this] {
                      if (shown_) leaveScreen();
                  });
    fadeVeil();
    for (const auto& decoration : SkeletonObjects)
        if (decoration) decoration->scale = {};
}

/// The closing animation has ended: the popup has either closed or been covered.
void PopOpenCloseAnim::leaveScreen() {
    shown_ = false;
    dropVeil();
    if (auto* scene = OpenPopupContainer::instance.get()) scene->RemovePopup(*this);
    setShownHook(false);
    isOpenClose = false;
    if (closings_ < closeRequests_) {
        // CloseAction may have been set during the animation.
        if (!awaited_ && CloseAction) closeActions_.push_back(std::exchange(CloseAction, nullptr));
        switchOffAndReportClosed();
    } else {
        covered_ = true;
        setHidden(*MyPanel, true);
        if (UnsusedParentTransform) MyPanel->setParent(*UnsusedParentTransform, false);
    }
    settle();
}

// ---- the veil

void PopOpenCloseAnim::takeVeil() {
    std::vector<Ref<Image>> veils = BlackBG;
    if (auto* scene = OpenPopupContainer::instance.get())
        veils.insert(veils.end(), scene->BlackBgList.begin(), scene->BlackBgList.end());
    std::erase(veils, nullptr);
    if (veils.empty()) return;
    auto free = std::ranges::find_if(veils, [](const auto& veil) { return !veil->touchable; });
    bool shared = free == veils.end();  // when all veils are in use, popups share the last one
    BlackBGUsed = shared ? veils.back() : *free;

    killTweens(*BlackBGUsed);
    BlackBGUsed->touchable = true;
    fadeTo(*BlackBGUsed, BGEndAplhaValuew, VeilFades).realTime();
    if (!shared) bringToFront();
}

/// Also moves the veil right behind the popup.
void PopOpenCloseAnim::bringToFront() {
    if (BlackBGUsed) BlackBGUsed->object().setIndex(-1);
    MyPanel->setIndex(-1);
}

/// A popup that returns from being covered stays below those that were opened after it.
void PopOpenCloseAnim::keepNewerInFront() {
    auto* scene = OpenPopupContainer::instance.get();
    if (!scene) return;
    for (const Ref<Object>& open : std::vector(scene->QueList)) {
        auto* other = open ? open->get<PopOpenCloseAnim>() : nullptr;
        if (!other || !other->isPopupOn || other->place_ <= place_) continue;
        other->bringToFront();
        scene->AddPopup(*other, other->IsExitPopup);
    }
}

bool PopOpenCloseAnim::othersNeedVeil() const {
    auto* scene = OpenPopupContainer::instance.get();
    return scene && std::ranges::any_of(scene->QueList, [&](const auto& open) {
               auto* other = open ? open->template get<PopOpenCloseAnim>() : nullptr;
               return other && other != this && other->isPopupOn && other->BlackBGUsed == BlackBGUsed;
           });
}

void PopOpenCloseAnim::fadeVeil() {
    if (!BlackBGUsed || othersNeedVeil()) return;
    // The fade starts slowly, so that the veil doesn't flicker when another popup follows.
    fadeTo(*BlackBGUsed, 0, VeilFades).ease(Ease::InQuint).realTime().then([veil = BlackBGUsed] {
        veil->object().setIndex(0);
    });
}

void PopOpenCloseAnim::dropVeil() {
    if (BlackBGUsed && !othersNeedVeil()) BlackBGUsed->touchable = false;
    BlackBGUsed = nullptr;
}

// ---- the life of the component

void PopOpenCloseAnim::onWake() {
    registerPopup(*this);
    state<PopupEvents>().sceneEnds.listen(*this, [this] { sceneEnds(); });
    onCreated();
}

void PopOpenCloseAnim::onEnable() {
    if (!MyPanel) MyPanel = &object();
    if (!shown_ && !covered_) MyPanel->setActive(false);
}

void PopOpenCloseAnim::onDisable() { setShownHook(false); }

/// A popup that outlives scenes leaves the ending scene at once, and reports its closing when the next scene is up.
void PopOpenCloseAnim::sceneEnds() {
    bool outlives = UnsusedParentTransform && UnsusedParentTransform->isInside(world().kept());
    if (!outlives || !(shown_ || awaited_)) return;
    shown_ = covered_ = wanted_ = isPopupOn = false;
    noteCloseRequest();
    isOpenClose = true;
    fade_.kill();
    bounce_.kill();
    TurnOffPanel();
    Sequence(*this).realTime().finally(*this, [this] {
        isOpenClose = false;
        reportClosed();
        settle();
    });
}

/// When an open popup is destroyed, the one that it covered comes back.
void PopOpenCloseAnim::onDestroy() {
    if (std::exchange(stage_, Stage::Closed) != Stage::Closed) callHook(&Self::onClosed);
    callHook(&Self::onDestroyed);
    auto* scene = OpenPopupContainer::instance.get();
    if (!scene || !scene->running() || !(shown_ || awaited_)) return;
    if (std::exchange(shown_, false)) {
        fadeVeil();
        dropVeil();
        scene->RemovePopup(*this);
    }
    isOpenClose = false;
    state<CommonPopUpOpener>().ClosePopUp(*this);
}

void PopupCloseButton::tapped() {
    Button::tapped();
    if (auto* popup = object().getInParents<PopOpenCloseAnim>()) popup->Back();
}

}  // namespace vantorel
