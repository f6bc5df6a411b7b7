/*
 * Opens the leaderboards once their data is loaded, and turns two rows of tabs into one choice for
 * the list. The first row chooses players or teams, the second the world or the country, and every
 * choice reaches the list through Topbar2BtnClick.
 */
#include "social/teams/leaderboard_popup.h"

#include "core/online/internet.h"
#include "core/services/promo_button.h"
#include "social/data/api_handler.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(LeaderBoardNewPopupController)

void LeaderBoardNewPopupController::OpenPopup() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    // The popup isn't open yet, so the routine needs another host to run on.
    run(lastingHost(), []() -> Routine {
        co_await state<APIHandler>().load(true);
        if (hasPopup<LeaderBoardNewPopupController>()) openPopup<LeaderBoardNewPopupController>();
    });
}

void LeaderBoardNewPopupController::onOpening() {
    Topbar1BtnClick(0);
    service<PromoButton>().show(*promo, [this] { ClosePanel(); });
}

void LeaderBoardNewPopupController::Topbar1BtnClick(int index) {
    // Must be set before Topbar2BtnClick, which reads it.
    CurrentActivateBlock = index;
    selectTab(topbar1, index);
    Topbar2BtnClick(index);
}

void LeaderBoardNewPopupController::Topbar2BtnClick(int index) {
    selectTab(topbar2, index);
    list->show(CurrentActivateBlock == 0 ? LeaderBoardType::TopPlayers : LeaderBoardType::TopTeams, index == 0);
}

void LeaderBoardNewPopupController::onFocus(bool) {
    if (isOpen() && InternetConnection::promptIfStoreIsOff()) ClosePanel();
}

}  // namespace vantorel
