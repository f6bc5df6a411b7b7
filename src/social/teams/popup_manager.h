// The ways into the popups of teams, from any other screen:
//
//     PopupManager::openTeam(player->TeamID);
//     PopupManager::WhichPopupOn(SelectPopup::InfoPopup);
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Each is the popup whose class has this name. InboxPopup is the exception: it is LifeSendGetManager.
ENUM(SelectPopup, ChangeTeamPopup, EditProfilePopup, InfoPopup, ChooseStickerPopup, AboutJoinTeamPopup,
     AboutLeaveTeamPopup, TeamBadgePopup, LeaveTeamPopup, AboutUserPopup, InboxPopup, ClearChatPopup, FindTeamPopup,
     None)

class PopupManager {
public:
    static void WhichPopupOn(SelectPopup, bool IsoffOtherPopup = false);
    static void WhichPopupOff(SelectPopup);
    static void OffAllPopups() { WhichPopupOn(SelectPopup::None, true); }  // also forgets the popups that they cover
    static void closeAllBut(SelectPopup);                                  // and returns to the popups that they cover
    static bool CheckIsPopupOn(SelectPopup);

    /// Loads the team and its members behind the spinner, and then opens the team's popup. A toast says why it can't.
    /// `gone` replaces its text for a team that doesn't exist any more.
    static void openTeam(const std::string& teamId, const char* gone = nullptr);
    static void TeamIconClick();  // opens the summary of the player's own team

    // These open a popup for a signed-in player who is online. Otherwise a toast says what is missing.
    static void MailBoxPanelOn();
    static void EditProfileOn();
    static bool IsValidOperation();
};

}  // namespace vantorel
