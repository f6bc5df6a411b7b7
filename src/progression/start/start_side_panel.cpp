#include "progression/start/start_side_panel.h"

#include <utility>

#include "core/game_delegates.h"
#include "progression/start/new_level_panel.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(StartSidePanel)

namespace {

constexpr float SlideSeconds = .15f;

}  // namespace

void StartSidePanel::onWake() {
    GameDelegates::onLevelPanelOpen().listen(*this, [this] { Open(); });
    GameDelegates::onLevelPanelClose().listen(*this, [this] { Close(); });
    // When the start popup comes back from being covered, it puts its veil in front of everything else.
    state<PopupEvents>().opened.listen(*this, [this](PopOpenCloseAnim& popup) {
        if (isPanelOn && popup.object().get<NewLevelPanel>()) Panel->setIndex(-1);
    });
}

void StartSidePanel::Open() {
    if (isPanelOn || NewLevelPanel::numberOfOpenSidePanels() > 0 || !canOpen()) return;
    isPanelOn = true;
    NewLevelPanel::numberOfOpenSidePanels()++;
    Panel->setParent(*OpenPopupContainer::instance->popupParent, false);
    Panel->setIndex(-1);
    Panel->setActive(true);
    fill();
    slideTo(1);
}

void StartSidePanel::Close() {
    if (!std::exchange(isPanelOn, false)) return;
    slideTo(0).then([this] {
        Panel->setActive(false);
        Panel->setParent(object(), false);
    });
}

/// At pivot 0 the panel lies just outside the screen, and at 1 just inside.
Tween StartSidePanel::slideTo(float pivot) {
    slide_.kill();
    slide_ = change(*InnerParent, InnerParent->pivot.x, pivot, SlideSeconds).ease(Ease::Linear).realTime();
    return slide_;
}

}  // namespace vantorel
