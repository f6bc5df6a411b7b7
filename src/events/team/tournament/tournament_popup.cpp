/*
 * Draws the tournament board from the saved record and settles the tournament when the player
 * closes a finished one. NewSetUp rebuilds the whole board and is called on opening and after each
 * tester action. It reads once whether the tournament is over and keeps the answer in isOver_, so
 * that the list height, the trophy, the texts and the claim button agree until the next set-up.
 */
#include "events/team/tournament/tournament_popup.h"

#include "core/diagnostics/debug_class.h"
#include "social/data/all_teams.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TournamentPopupController)
DEFINE_COMPONENT(TeamTournament_TeamDetails)

namespace {

/// Returns the loaded team, or what the record knows about one that isn't loaded.
Team asTeam(const TeamTournamentTeam& entry) {
    if (const Team loaded = AllTeams::Teams().find(entry.TeamID)) return loaded;
    const auto team = std::make_shared<TeamDetail>();
    team->TeamID = entry.TeamID;
    team->TeamName = entry.TeamName;
    team->TeamIcon = entry.TeamBadge;
    team->Member = entry.Member;
    team->Leader = entry.Leader;
    return team;
}

}  // namespace

// Must be read before NewSetUp first shortens the lists. Without it, they couldn't grow back for a
// tournament that is still running.
void TournamentPopupController::onCreated() { fullHeight_ = lists->size.y; }

void TournamentPopupController::onOpening() {
    NewSetUp();
    TournamentButtonClick();
}

void TournamentPopupController::NewSetUp() {
    // The steps below dereference the record without asking again.
    if (!event().record()) return;
    isOver_ = event().isOver();
    ClaimButton->setActive(isOver_);
    lists->size.y = isOver_ ? heightAboveClaim : fullHeight_;
    members->show(TournamentPoints.memberEntries(*event().record(), TeamTournamentManager::RequiredScore));
    SetTeamTournamentTeams();
    SetRank();
    SetTeamTournamentQuote();
}

void TournamentPopupController::SetTeamTournamentTeams() {
    const std::vector<RewardDataType> prizes = tournamentPrizes();
    std::vector<RankedEntry> entries;
    for (const TeamTournamentTeam& team : GetSortedParticipantTeams(*event().record())) {
        RankedEntry entry{.id = team.TeamID, .team = asTeam(team), .score = team.gain()};
        entry.isOwn = team.TeamID == event().record()->TeamId;
        entry.isPaid = team.gain() >= TeamTournamentManager::RequiredScore;
        // Before the push, the number of entries is this team's rank from 0. With three prizes,
        // the entries at 0 to 2 get one and the fourth team gets none.
        if (entries.size() < prizes.size()) entry.prize = {prizes[entries.size()]};
        entries.push_back(entry);
    }
    teams->show(entries);
}

void TournamentPopupController::SetRank() {
    // Relies on the record's own order, in which the player's team is first, and not on the sorted
    // one. The list must not be empty.
    const TeamTournamentTeam& own = event().record()->eventGrpTeams.front();
    teamBadge->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, own.TeamBadge);
    teamName->text = own.TeamName;
    TrophyImg->picture = isOver_ ? "event_tournament_trophy#finished" : "event_tournament_trophy#running";
    TeamRankText->text = std::to_string(event().GetMyTeamRank());
    const auto prize = event().teamPrize();
    RewardAmountText->text = prize ? std::to_string(prize->Amount) : "----";
}

void TournamentPopupController::SetTeamTournamentQuote() {
    const bool hasClaim = event().HasClaimAvailable();
    RunningText->setActive(!isOver_);
    Finished->setActive(isOver_);
    FinishedText->text = hasClaim ? GetLocalizedString("The tournament is over! Your share of the prize:")
                                  : GetLocalizedString("The tournament is over!");
    std::vector<RewardDataType> own;
    if (hasClaim) own = {TeamTournamentManager::shareOf(*event().teamPrize())};
    // Called with an empty list too, so that a redraw without a claim also reaches the widget.
    share->show(own);
    ClaimText->text = hasClaim ? GetLocalizedString("Claim") : GetLocalizedString("Continue");
}

void TournamentPopupController::ClaimButtonClick() {
    // Goes by what the board shows. If the window ends while the board is open, the click just
    // closes it, and the result waits for a later visit. A null result also closes at once;
    // otherwise the panel stays until the rewards have been shown.
    const Shown shown = isOver_ ? event().settle(&TrophyImg->object()) : nullptr;
    if (shown)
        shown->listen(*this, [this] { ClosePanel(); });
    else
        ClosePanel();
}

void TeamTournament_TeamDetails::RewardImgClick() {
    ToastMessageController::ShowToastMessage(
        GetLocalizedString("Reward will be devided by {0}", TeamTournamentManager::Shares), false);
}

// ---- for testers

void TournamentPopupController::TestAdd10Score() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    event().TestAdd10Score();
    NewSetUp();
}

void TournamentPopupController::TestFinishedEvent() {
    // For anyone but a tester this stores false. NewSetUp then asks isOver again, so the board and
    // the claim button follow the new state.
    event().IsTestFinished = CheckQNL_STORE::CheckIsTester();
    NewSetUp();
}

}  // namespace vantorel
