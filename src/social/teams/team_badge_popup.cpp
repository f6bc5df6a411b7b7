/*
 * Lists the team badges with a preview of the selected one, and hands the selection to a callback.
 * choose() sets both before opening, since onOpening() fills the list from them. Taps go through
 * SelectClick(), and ChangeClick() reports the result and closes.
 */
#include "social/teams/team_badge_popup.h"

#include <algorithm>
#include <utility>

#include "core/online/internet.h"
#include "engine/ui/button.h"
#include "social/data/team_module_scriptable.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TeamBadgePopup)

void TeamBadgePopup::choose(int badge, std::function<void(int)> chosen) {
    // Zero or less keeps the earlier selection, which is 1 at first.
    if (badge > 0) SelectedIndex = badge;
    chosen_ = std::move(chosen);
    OpenPanel();
}

/// The blank badge, which is the first picture, can't be chosen.
void TeamBadgePopup::onOpening() {
    const auto& badges = socialScreens().TeamIconList;
    // Ten pictures give nine cells, and cell 0 stands for badge 1.
    BadgeList->show(int(badges.size()) - 1, [this, &badges](Object& cell, int index) {
        const int badge = index + 1;
        cell.need<Image>().picture = badge == SelectedIndex ? "panel_card#selected" : "panel_card#normal";
        cell.child(0).need<Image>().picture = badges[size_t(badge)];
        cell.need<Button>().click.set([this, badge] { SelectClick(badge); });
    });
    SelectClick(SelectedIndex);
    BadgeList->scrollTo(0);
}

void TeamBadgePopup::SelectClick(int badge) {
    SelectedIndex = badge;
    preview->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, badge);
    BadgeList->refresh();
}

void TeamBadgePopup::ChangeClick() {
    // The popup stays open with its selection, so the player can try again.
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    if (chosen_) chosen_(SelectedIndex);
    ClosePanel();
}

}  // namespace vantorel
