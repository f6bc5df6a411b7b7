// The Team Tournament: each key that a player wins is a point for the team, and the members of the best teams share
// their prize. Every device adds up the points of all teams, from what their members have published.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "events/team/team_event.h"
#include "events/team/tournament/team_tournament_record.h"
#include "rewards/claim.h"

namespace vantorel {

class TeamTournamentManager : public TeamEvent {
public:
    static constexpr int RequiredScore = 5;  // for a share of the prize
    static constexpr int Shares = 30;        // of each prize

    TeamTournamentManager();
    /// Returns the event, or null when the game doesn't have it.
    static TeamTournamentManager* Instance() { return state<StartChecks>().find<TeamTournamentManager>(); }

    std::string popup() const override { return "events/team/tournament/board"; }
    bool hasPrize() const override { return HasClaimAvailable(); }
    bool hasResult() const override { return isOver(); }
    bool isResultDue() const override { return isOver(); }
    bool wantsToOpen() const override;
    TeamPage choosePage() override;
    Answer<bool> loadBoard() override;
    bool admitsPlayer() const override;

    // ---- the tournament in which the player takes part

    /// Returns null before the player has opened the event, and after the result was settled.
    const TeamTournamentUsersClass* record() const;
    /// True when its window has ended. The player's result waits until it is settled.
    bool isOver() const;
    int GetMyTeamRank() const;  // from 1, or 0 when the team takes no part

    /// Returns what the player gets of a prize.
    static RewardDataType shareOf(const RewardDataType& prize);
    /// Returns the prize of the team's rank, or nothing for the other teams.
    std::optional<RewardDataType> teamPrize() const;
    bool HasClaimAvailable() const;

    /// Ends the player's part in a tournament that is over, and pays the share. Returns null when there is none.
    Shown settle(Object* flyFrom);
    /// Takes over what the members of the other teams have published.
    Answer<bool> updateOpponents();
    /// The leader may remove a player who hasn't seen the result yet. The record may know no points of hers. If the
    /// window is still open, the record keeps them in case she returns after it.
    void payBeforeLeaving();

    // ---- for testers
    void TestAdd10Score();
    bool IsTestFinished = false;  // the tournament counts as over

private:
    std::string receipt() const;
    using Opponents = std::vector<TeamTournamentTeam>;
    enum class Purpose { Board, Prize };
    /// Answers whether they were read and the player takes part.
    Answer<bool> readOpponents(Purpose, std::function<void(const Opponents&)> use);
    Routine read(Purpose, Opponents&, bool& isRead);
    void refresh(const Opponents&);

    bool IsOpenOnce_ = false;  // the info popup was shown since the last tournament
    // The button asks every second, so the stored text is parsed only when it has changed.
    mutable std::string text_;
    mutable TeamTournamentUsersClass parsed_;
};

void startTeamTournament();

}  // namespace vantorel
