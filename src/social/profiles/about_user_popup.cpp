/*
 * Fills a card with another player's details and then, if they have a team, with the team's. The
 * opening call keeps the player, shows the popup and fills in what the player's record holds. The
 * team comes later from a routine that may have to fetch it, so the card starts out teamless. The
 * kept player also tells a late answer whether the card is still theirs.
 */
#include "social/profiles/about_user_popup.h"

#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/popup_manager.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(AboutUserPopup)

namespace {

constexpr const char* NoTeam = "---";

/// Others see only the beginning of a long id.
std::string masked(const std::string& id) {
    // An id of 5 characters stays whole, and "abcdefgh" becomes "abcde*******". The stars are
    // always seven, so they don't give away the length.
    constexpr size_t shown = 5;
    return id.size() > shown ? id.substr(0, shown) + "*******" : id;
}

}  // namespace

void AboutUserPopup::open(const Player& player) {
    if (!player) return;
    userDetail_ = player;
    openInFront();
    SetData();
}

void AboutUserPopup::SetData() {
    const LBUserDetail& player = *userDetail_;
    avatar->SetData(userDetail_);
    ID->text = GetLocalizedString("UserID", masked(player.ID));
    DisplayName->text = player.DisplayName;
    Country->text = shownCountry(player.Country);
    ReachLevel->text = std::to_string(player.ReachLevel);
    Help->text = std::to_string(player.Help);
    RequestHeart->text = std::to_string(player.Request);
    // Clears the team of the player shown before, which would otherwise stay during the fetch, or
    // for good if this player has none.
    showTeam(nullptr);
    if (!trimmed(player.TeamID).empty()) loadTeam();
}

/// A team that isn't among the loaded ones is fetched.
Routine AboutUserPopup::loadTeam() {
    const Player player = userDetail_;
    const Team team = co_await TeamManager::GetTeamFromServerByTeamID(player->TeamID);
    // The card may have been opened for someone else during the wait, and their team must not be
    // overwritten.
    if (player == userDetail_) showTeam(team);
}

void AboutUserPopup::showTeam(const Team& team) {
    const TeamModuleScriptable& pictures = socialScreens();
    Parent->setActive(bool(team));
    noTeam->setActive(!team);
    TeamID->text = team ? team->TeamID : NoTeam;
    if (!team) return;
    teamName->text = team->TeamName;
    teamDescription->text = team->TeamDESC;
    teamIcon->picture = pictures.pick(pictures.TeamIconList, team->TeamIcon);
}

void AboutUserPopup::ShowTeamDetail() {
    if (CurrentUser::User()->TeamID == userDetail_->TeamID)
        ToastMessageController::ShowToastMessage("It's Your Team!");
    else
        PopupManager::openTeam(userDetail_->TeamID);
}

}  // namespace vantorel
