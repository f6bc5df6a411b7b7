/*
 * Opens and closes the team popups by their SelectPopup name, after the checks that suit the way
 * in. classOf() turns the name into a component type, built() finds a popup that exists already,
 * and WhichPopupOn() gets it through getPopup() and brings it to the front. openTeam() first loads
 * the team and its members behind the spinner, while the mailbox and the profile go through
 * openSignedIn(), which checks the clock, the connection and the sign-in.
 */
#include "social/teams/popup_manager.h"

#include "accounts/identity/identity.h"
#include "core/online/internet.h"
#include "core/time/server_time_check_controller.h"
#include "core/waiting.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/team_manager.h"
#include "social/teams/loader_controller.h"
#include "social/teams/team_detail_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/time/time_mismatch_popup_ui.h"

namespace vantorel {
namespace {

constexpr double LongestWait = 10;
const char* const Failed = "Something Went Wrong ! Please Try Again Later !";

/// Returns null for a popup that the scene doesn't have.
const ComponentType* classOf(SelectPopup popup) {
    const auto* type = ComponentType::find(popup == SelectPopup::InboxPopup ? "LifeSendGetManager" : nameOf(popup));
    return type && hasPopup(*type) ? type : nullptr;
}

/// Returns null while the popup isn't built, and so can't be open either.
PopOpenCloseAnim* built(SelectPopup popup) {
    // Looks only for what exists, so that asking or closing doesn't build a popup.
    const ComponentType* type = classOf(popup);
    Component* found = type ? builtPopup(*type) : nullptr;
    return found ? found->object().get<PopOpenCloseAnim>() : nullptr;
}

/// The popup that it covers returns when it closes.
void openSignedIn(SelectPopup popup) {
    // A wrong clock is dealt with first. IsValidOperation() shows its own toasts, so its refusal
    // needs no other.
    const auto& clock = ServerTimeCheckController::instance;
    if (clock && clock->CheckTimeMisMatched() && hasPopup<TimeMismatchPopUpUI>())
        return TimeMismatchPopUpUI::Instance->OnOpenPopup();
    if (!PopupManager::IsValidOperation()) return;
    if (isSocialOff())
        ToastMessageController::ShowToastMessage("Please wait for sometime...");
    else
        PopupManager::WhichPopupOn(popup);
}

/// Loads a team and its members. Answers with what is wrong, or with an empty text.
Answer<std::string> loadTeam(const std::string& teamId, const char* gone) {
    // The routine gives the answer through its own copy of `problem`, and the caller waits on the
    // returned one, so the copies must share one result.
    Answer<std::string> problem;
    run(lastingHost(), [=]() -> Routine {
        const auto [reply, team] = co_await TeamManager::fetch(teamId);
        if (!reply)
            problem.give(Failed);
        else if (!team || team->memberIds().empty())
            problem.give(gone);
        else if (co_await LoadTeamUsersFromFirebase::LoadUsersOfTeam(teamId))
            problem.give("");
        else
            problem.give(Failed);
    });
    return problem;
}

}  // namespace

void PopupManager::WhichPopupOn(SelectPopup popup, bool IsoffOtherPopup) {
    if (IsoffOtherPopup) {
        // The covered popups are forgotten first, since closing the ones above would bring them
        // back.
        state<CommonPopUpOpener>().RemoveAll();
        closeAllBut(popup);
    }
    if (const ComponentType* type = classOf(popup)) getPopup(*type).object().need<PopOpenCloseAnim>().openInFront();
}

void PopupManager::closeAllBut(SelectPopup popup) {
    // The loop ends before None, so with None as the exception every popup closes.
    for (int other = 0; other < int(SelectPopup::None); other++)
        if (SelectPopup(other) != popup) WhichPopupOff(SelectPopup(other));
}

void PopupManager::WhichPopupOff(SelectPopup popup) {
    // An open popup is surely built, so the pointer can't be null here.
    if (CheckIsPopupOn(popup)) built(popup)->ClosePanel();
}

bool PopupManager::CheckIsPopupOn(SelectPopup popup) {
    const PopOpenCloseAnim* found = built(popup);
    return found && found->isOpen();
}

void PopupManager::openTeam(const std::string& teamId, const char* gone) {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    // The spinner doubles as a lock: taps are ignored while any request shows it.
    if (state<LoaderController>().isActive) return;
    if (!gone) gone = translatable("Team Is Deleted And All User of Team Left!");
    run(lastingHost(), [teamId, gone]() -> Routine {
        state<LoaderController>().On();
        const Answer<std::string> problem = loadTeam(teamId, gone);
        // Waits at most 10 seconds, less than the 20 after which the spinner hides itself. If
        // there is no answer by then, `problem` isn't awaited, as that could take longer, and the
        // text is Failed. With an answer, an empty text means success.
        co_await untilOrAtMost(LongestWait, [problem] { return problem.given(); });
        state<LoaderController>().Off();
        std::string text = problem.given() ? co_await problem : Failed;
        const Team team = AllTeams::Teams().find(teamId);
        if (text.empty() && !team) text = gone;  // its last member has left meanwhile
        if (!text.empty())
            ToastMessageController::ShowToastMessage(text);
        else if (hasPopup<AboutJoinTeamPopup>())
            getPopup<AboutJoinTeamPopup>().open(team);
    });
}

void PopupManager::TeamIconClick() {
    if (TeamManager::IsJoinedTheTeam())  // known before all the lists are
        WhichPopupOn(SelectPopup::AboutLeaveTeamPopup);
    else
        ToastMessageController::ShowToastMessage(APIHandler::IsLoadedUsersAndTeams() ? "Please create or join the team!"
                                                                                     : "Please wait!");
}

void PopupManager::MailBoxPanelOn() { openSignedIn(SelectPopup::InboxPopup); }
void PopupManager::EditProfileOn() { openSignedIn(SelectPopup::EditProfilePopup); }

bool PopupManager::IsValidOperation() {
    // This refusal is silent; the ones below each show a toast.
    if (IsCommingSoon.get()) return false;
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check your Internet Connection");
    else if (!Identity::isSignedIn() || trimmed(Identity::saveId()).empty())
        ToastMessageController::ShowToastMessage("Please Log-In first!");
    else
        return true;
    return false;
}

}  // namespace vantorel
