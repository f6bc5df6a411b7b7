/*
 * Runs the popup that holds the boards: it shows the introduction or the boards, switches between
 * them and leads through the opening of chests. A tap on collect reaches collect(), which lets the
 * event store and pay first. Then showOpened plays the chests and the rewards, and leadOn moves
 * the balloon and either stays or closes. isCollecting_ spans that whole path and blocks closing,
 * switching and a second collect.
 */
#include "events/solo/fortune/varu_fortune_panel_handler.h"

#include <utility>

#include "ads_analytics/ads/ad_placements.h"
#include "core/diagnostics/debug_class.h"
#include "core/services/ads_service.h"
#include "core/services/panel_snapshots.h"
#include "core/session/always_alive_script.h"
#include "engine/input/input.h"
#include "events/framework/event_reward_box_manager.h"
#include "events/framework/event_ui_button.h"
#include "progression/map/auto_open_level_panel.h"
#include "social/data/user_manager.h"

namespace vantorel {

DEFINE_COMPONENT(VaruFortunePanelHandler)

void VaruFortunePanelHandler::onCreated() {
    // The boards share one handler, which acts on CurrentPanel.
    for (const auto& data : AllDatas) data.controller->collectTapped.listen(*this, [this] { collect(); });
    event().changed.listen(*this, [this] {
        // A closed popup needs no redraw, because onOpening draws it again.
        if (isOpen()) OpenMainPanel();
    });
}

// ---- opening and closing

void VaruFortunePanelHandler::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Without a run the caller gets its callback at once, so that whatever waits for the popup to
    // close can go on.
    if (!event().isOn()) return closeCallback();
    CloseAction = std::move(closeCallback);
    event().open();
}

void VaruFortunePanelHandler::onOpening() {
    // The flag is only read here. It stays set until CloseStartPanel, so a popup that closes
    // during the introduction shows it again next time.
    const bool isFirst = VaruFortuneEvent::isIntroductionDue();
    if (isFirst) VaruFortuneEvent::CompletEvent(SidePanels::MainPanel);
    VaruFortuneEvent::StartEvent();
    UserManager::UpdatedUserIfRequire();
    service<PanelSnapshots>().InitPanelOpenBalance();
    startPanel->setActive(isFirst);
    boards->setActive(!isFirst);
    OpenMainPanel();
}

void VaruFortunePanelHandler::onClosed() {
    // The popup may close while chests or rewards are still being shown, and then leadOn is not
    // reached. Without this reset, collect() would refuse to work at the next opening, and the
    // input lock would stay.
    isCollecting_ = false;
    state<Input>().locks.drop(*this);
    UserManager::UpdatedUserIfRequire();
    service<PanelSnapshots>().InitPanelCloseBalance("VaruFortunePanel", false);
    service<AdsService>().intertitialAdType = nameOf(IntertitialAdType::VaruFortune);
    service<AdsService>().OnLevelWin(AlwaysAliveScript::instance->ThiscurrentLevel, false);
}

void VaruFortunePanelHandler::CloseStartPanel() {
    VaruFortuneEvent::introduce();
    startPanel->setActive(false);
    boards->setActive(true);
    OpenMainPanel();
}

void VaruFortunePanelHandler::CloseMainPanel() {
    if (isCollecting_) return;
    // With chests due, a tap on close collects them instead. The boards must be visible, because
    // their collect button is also set while the introduction covers them.
    if (boards->active() && board().IsMainClaimAvailableOnClosed()) return collect();
    ClosePanel();
}

// ---- the boards

void VaruFortunePanelHandler::OpenMainPanel() {
    // The chosen board is switched on before OnInitialized fills it.
    for (const auto& data : AllDatas) select(data, data.Is(CurrentPanel));
    board().OnInitialized();
    SetSideNotification();
}

void VaruFortunePanelHandler::select(const PanelDatas<VaruFortuneEventController>& data, bool isSelected) {
    data.controller->object().setActive(isSelected);
    data.GlowImg->object().setActive(isSelected);
    for (const auto& look : data.themeChangers) look->SetTheme(isSelected ? 1 : 0);
}

void VaruFortunePanelHandler::SetCurrentPanel(SidePanels panel) {
    if (panel == CurrentPanel || isCollecting_ || event().leaveWhenOver(*this)) return;
    CurrentPanel = panel;
    OpenMainPanel();
    Object& shown = board().object();
    // Quick changes of board would otherwise leave several bounces working on the same scale. The
    // steps end at exactly 1.
    killTweens(shown);
    Sequence(shown)
        .append(scaleTo(shown, 1.03f, .25f).ease(Ease::Linear))
        .append(scaleTo(shown, .99f, .24f).ease(Ease::Linear))
        .append(scaleTo(shown, 1.01f, .23f).ease(Ease::Linear))
        .append(scaleTo(shown, 1, .22f).ease(Ease::Linear))
        .realTime();
}

/// A board with a dot is behind the others.
void VaruFortunePanelHandler::SetSideNotification() {
    const VaruFortuneData now = VaruFortuneEvent::record();
    for (const auto& data : AllDatas) {
        const int opened = now.opened(data.panel);
        DebugClass::DebugNormalMessage("|=>| Varu Fortune: " + std::to_string(opened) + " < " +
                                       std::to_string(now.front()) + " | " + nameOf(data.panel) + " name");
        // With a front of 3, a board with 1 open chest gets the dot. Locked boards get it too.
        data.Notification->setActive(opened < now.front());
    }
}

// ---- opening chests

void VaruFortunePanelHandler::collect() {
    if (isCollecting_ || event().leaveWhenOver(*this)) return;
    if (auto opened = event().openChests(CurrentPanel)) showOpened(std::move(*opened));
}

/// Shows what is already stored.
Routine VaruFortunePanelHandler::showOpened(VaruFortuneEvent::Opened opened) {
    // Set before the first wait, so that a second tap finds it.
    isCollecting_ = true;
    state<Input>().locks.take(*this);
    co_await board().openChests(opened.first, opened.last);
    // Input returns for the reward display, while isCollecting_ still holds back the popup's own
    // buttons.
    state<Input>().locks.drop(*this);
    Payout::show(std::exchange(opened.rewards, nullptr))->listen(*this, [this] {
        if (isOpen()) leadOn();
    });
}

/// The balloon flies on. Without further chests to open, the player goes on to the next level.
Routine VaruFortunePanelHandler::leadOn() {
    if (event().button()) event().button()->InitMe();
    // Opening the last chest ended the run, so there is no next chest to fly to.
    const bool isOver = !event().isOn();
    if (!isOver) {
        // Without animation the collect button is up to date at once, and the test after the
        // flight relies on it.
        board().UpdateProgress(false);
        SetSideNotification();
        co_await board().flyOn();
    }
    isCollecting_ = false;
    if (!isOver && board().IsMainClaimAvailableOnClosed()) co_return;
    ClosePanel();
    // The next level is offered only while the run goes on, and only if its panel exists.
    if (!isOver && AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

// ---- for testers

void VaruFortunePanelHandler::TestButton(int increaseValue) {
    VaruFortuneEvent::TestButton(increaseValue);
    board().UpdateProgress(true);
}

void VaruFortunePanelHandler::testRewardBox() { EventRewardBoxManager::TestCall(); }

}  // namespace vantorel
