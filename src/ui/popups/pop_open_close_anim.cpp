#include "ui/popups/pop_open_close_anim.h"

#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "engine/base/guard.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(PopupOpenCloseManager)
DEFINE_COMPONENT(PopOpenCloseAnim)
DEFINE_COMPONENT(PopupCloseButton)

namespace {

constexpr float VeilFades = .3f;

/// One that fails is kept for the next time.
void runOnce(std::function<void()>& action) {
    auto now = std::exchange(action, nullptr);
    if (now && !guard("a popup's action", now) && !action) action = std::move(now);
}

}  // namespace

// ---- places

Object* PopupOpenCloseManager::PopupParent() {
    if (auto* scene = OpenPopupContainer::instance.get(); scene && !popupParent) popupParent = scene->popupParent;
    return popupParent.get();
}

void PopupOpenCloseManager::ParentToCanvas(Object& panel) {
    if (!UnsusedParentTransform) {
        auto* scene = OpenPopupContainer::instance.get();
        // What outlives scenes must not be left in one.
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

// ---- what is asked for

void PopOpenCloseAnim::OpenPanel() {
    awaited_ = true;
    if (IsAutoClose)
        state<CommonPopUpOpener>().AddPopUpInOpenQueue(*this);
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
    if (isPopupOn) tellClosed();  // its closing was asked for, and never began
    bool isThere = wanted_ && shown_ && !isOpenClose;
    awaited_ = wanted_ = true;
    if (!isThere) return settle();
    bringToFront();
    if (auto* scene = OpenPopupContainer::instance.get()) scene->AddPopup(*this, IsExitPopup);
    if (!bounce_.running()) runOnce(OpenAction);
}

void PopOpenCloseAnim::ClosePanelOutAnimation() {
    wanted_ = false;
    if (awaited_ && !state<CommonPopUpOpener>().Has(*this)) {  // else it is only covered and comes back
        awaited_ = false;
        takeActions();
    }
    settle();
}

/// Does what was asked for last, as soon as nothing moves.
void PopOpenCloseAnim::settle() {
    if (isOpenClose) return;
    if (wanted_ && !shown_)
        open();
    else if (!wanted_ && shown_)
        close();
    else if (!shown_)
        tellClosed();
}

/// They belong to this closing, whatever is set from now on. One that closes before it could open tells both.
void PopOpenCloseAnim::takeActions() {
    if (OpenAction && !isPopupOn) closeActions_.push_back(std::exchange(OpenAction, nullptr));
    if (CloseAction) closeActions_.push_back(std::exchange(CloseAction, nullptr));
}

void PopOpenCloseAnim::tellClosed() {
    for (auto& action : std::exchange(closeActions_, {})) {
        runOnce(action);
        if (action && !CloseAction) CloseAction = std::move(action);
    }
}

// ---- how it moves. Killed tweens count as ended, so that nothing can leave a popup half open.

void PopOpenCloseAnim::open() {
    isOpenClose = shown_ = isPopupOn = true;
    if (!MyPanel) MyPanel = &object();
    Object& panel = *MyPanel;
    if (!MyCanvasGroup) MyCanvasGroup = panel.get<Group>();
    if (!MyCanvasGroup) MyCanvasGroup = &panel.add<Group>();
    if (playOnOffSound) SoundManager::PlayGameplayAudios(SoundManager::POPUP_OPEN);

    fade_.kill();
    MyCanvasGroup->alpha = 0;
    MyCanvasGroup->touchable = false;
    TurnOnPanel();
    if (m_setBoundsToZero) panel.size = {};
    if (auto* scene = OpenPopupContainer::instance.get()) scene->AddPopup(*this, IsExitPopup);

    float o = offsetTest;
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
        bounce.append(scaleTo(panel, 1.03f, .25f * o).ease(CustomEase))
            .append(scaleTo(panel, .99f, .15f * o).ease(CustomEase))
            .append(scaleTo(panel, 1, .1f * o).ease(CustomEase));
    }
    bounce_ = bounce.realTime().finally(*this, [this] {
        MyPanel->scale = {1, 1};
        runOnce(OpenAction);
    });
    popInside();
    takeVeil();
    if (auto action = actionToCallToOpen) guard("a popup's open action", action);
    for (const auto& decoration : SkeletonObjects)
        if (decoration) decoration->scale = {1, 1};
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
    bounce_.kill();  // closed so soon, it has opened all the same
    MyCanvasGroup->touchable = false;
    if (!IsAutoClose && playOnOffSound) SoundManager::PlayGameplayAudios(SoundManager::POPUP_CLOSE);

    float o = offsetTest;
    Object& panel = *MyPanel;
    fade_ = fadeTo(*MyCanvasGroup, 0, .1f * o).realTime();
    bounce_ = Sequence(panel)
                  .append(scaleTo(panel, 1.03f, .1f * o).ease(CustomEase))
                  .append(scaleTo(panel, 1.05f, .05f * o).ease(CustomEase))
                  .append(scaleTo(panel, .3f, .1f * o).ease(CustomEase))
                  .realTime()
                  .finally(*this, [this] {
                      if (shown_) closed();
                  });
    fadeVeil();
    for (const auto& decoration : SkeletonObjects)
        if (decoration) decoration->scale = {};
}

void PopOpenCloseAnim::closed() {
    shown_ = false;
    dropVeil();
    if (auto* scene = OpenPopupContainer::instance.get()) scene->RemovePopup(*this);
    TurnOffPanel();
    isOpenClose = false;
    if (!awaited_ && CloseAction) closeActions_.push_back(std::exchange(CloseAction, nullptr));  // set while it closed
    tellClosed();
    settle();
}

// ---- the veil behind it

void PopOpenCloseAnim::takeVeil() {
    std::vector<Ref<Image>> veils = BlackBG;
    if (auto* scene = OpenPopupContainer::instance.get())
        veils.insert(veils.end(), scene->BlackBgList.begin(), scene->BlackBgList.end());
    std::erase(veils, nullptr);
    if (veils.empty()) return;
    auto free = std::ranges::find_if(veils, [](const auto& veil) { return !veil->touchable; });
    bool shared = free == veils.end();  // more popups than veils share the last one
    BlackBGUsed = shared ? veils.back() : *free;

    killTweens(*BlackBGUsed);
    BlackBGUsed->touchable = true;
    fadeTo(*BlackBGUsed, BGEndAplhaValuew, VeilFades).realTime();
    if (!shared) bringToFront();
}

/// With the veil right behind it.
void PopOpenCloseAnim::bringToFront() {
    if (BlackBGUsed) BlackBGUsed->object().setIndex(-1);
    MyPanel->setIndex(-1);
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
    // Late, so that it doesn't flicker when another popup follows.
    fadeTo(*BlackBGUsed, 0, VeilFades).ease(Ease::InQuint).realTime().then([veil = BlackBGUsed] {
        veil->object().setIndex(0);
    });
}

void PopOpenCloseAnim::dropVeil() {
    if (BlackBGUsed && !othersNeedVeil()) BlackBGUsed->touchable = false;
    BlackBGUsed = nullptr;
}

// ---- ends that nobody asked for

void PopOpenCloseAnim::onWake() {
    state<PopupEvents>().sceneEnds.listen(*this, [this] { sceneEnds(); });
}

void PopOpenCloseAnim::onEnable() {
    if (!MyPanel) MyPanel = &object();
    if (!shown_) MyPanel->setActive(false);
}

/// The screen beneath is going. What outlives it is saved from it, and tells that it closed when the next one stands.
void PopOpenCloseAnim::sceneEnds() {
    bool outlives = UnsusedParentTransform && UnsusedParentTransform->isInside(world().kept());
    if (!outlives || !(shown_ || awaited_)) return;
    shown_ = wanted_ = awaited_ = isPopupOn = false;
    takeActions();
    isOpenClose = true;
    fade_.kill();
    bounce_.kill();
    TurnOffPanel();
    Sequence(*this).realTime().finally(*this, [this] {
        isOpenClose = false;
        tellClosed();
        settle();
    });
}

/// Destroyed while it is open: what it covered comes back.
void PopOpenCloseAnim::onDestroy() {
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
