// The Team Treasure: each won level is a star, and the stars of all members open three boxes. After the window, the
// best members also get a prize.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "events/team/team_event.h"
#include "events/team/team_event_keys.h"
#include "events/team/team_scores.h"
#include "rewards/claim.h"

namespace vantorel {

struct TeamTreasureGiftBox {
    int GoalScore = 0;  // the team's stars
    std::vector<RewardDataType> ContainsRewards;
    RECORD(TeamTreasureGiftBox, GoalScore, ContainsRewards)
};

struct TeamTreasureData {
    std::vector<TeamTreasureGiftBox> boxes;    // with rising goals
    std::vector<RewardDataType> givenRewards;  // for the best members
    RECORD(TeamTreasureData, boxes, givenRewards)
};

/// Returns the table, with the boxes and prizes of a downloaded settings sheet.
TeamTreasureData teamTreasureData();

/// What the save keeps.
struct TeamTreasureUsersClass : TeamRecord {
    std::vector<bool> claims;  // for each box, whether the player has it
    RECORD(TeamTreasureUsersClass, StartDate, CurrentUserID, TeamId, claims, eventGrpUsers)
};

/// The members' scores: one star for each won level.
inline const TeamScores TreasureStars{
    .event = "TeamTreasure",
    .score = {TeamEventKeys::TeamTreasureScore, &LBUserDetail::TeamTreasureScore},
    .date = {TeamEventKeys::TeamTreasureScore_Date, &LBUserDetail::TeamTreasureScore_Date}};

class TeamTreasure : public TeamEvent {
public:
    static constexpr int RequiredMembers = 5;
    static constexpr int RequiredScoreForClaimReward = TeamEventKeys::TeamTreasureRequiredScore;

    TeamTreasure();
    /// Returns the event, or null when the game doesn't have it.
    static TeamTreasure* Instance() { return state<StartChecks>().find<TeamTreasure>(); }

    std::string popup() const override { return "events/team/treasure/board"; }
    bool hasPrize() const override { return HasClaimAvailable() || rankReward(); }
    std::optional<Date> runEnd() const override;
    TeamPage choosePage() override;
    bool isResultDue() const override { return isOver(); }
    void started() const override;
    void completed() override { rules().reports.completed(); }
    bool takesPart() const override { return record(); }
    void notePrizes() override { refresh(); }

    // ---- the hunt in which the player takes part

    /// Returns null before the player has opened the event, and after the hunt was settled.
    const TeamTreasureUsersClass* record() const;
    /// True when its window has ended. What the player can still collect waits until it is settled.
    bool isOver() const;
    /// Takes over what the team-mates have published. All members must be loaded.
    void refresh();

    int GetTeamScore() const;          // at most the goal of the last box
    int GetUserScore() const;          // the player's own stars
    int GetRank() const;               // from 0, or -1 without a record
    bool isClaimed(size_t box) const;  // on any of the player's devices, and in any team
    /// True when the team has reached the box, and the player has helped.
    bool isUnlocked(size_t box) const;

    // ---- rewards

    /// Pays a box, which flies from the object if there is one. Returns null when it is locked or already open.
    Shown OpenBox(size_t box, Object* flyFrom);
    /// True when closing the board collects a box. That takes more stars than opening it by hand.
    bool HasClaimAvailable() const;
    /// Returns the prize of the player's rank, which is paid after the window.
    std::optional<RewardDataType> rankReward() const;
    /// Returns what closing the board pays.
    std::vector<RewardDataType> waitingRewards() const;
    /// Pays that, and settles a hunt that is over. Returns null when there is nothing to pay.
    Shown collect();
    /// Pays all that the player could open or collect now.
    void payBeforeLeaving();

    // ---- for testers
    void TestAdd10Score();
    bool IsTestFinished = false;  // the hunt counts as over

private:
    void ActivateTeamTreasure();
    void openBoxes();  // all that the player could open now
    void saveAfterOpening(TeamTreasureUsersClass withFormer, TeamTreasureUsersClass next);
    bool isCollected(size_t box) const;

    bool IsOpenOnce_ = false;  // the info popup was shown since the last hunt
    // The button asks every second, so the stored text is parsed only when it has changed.
    mutable std::string text_;
    mutable TeamTreasureUsersClass parsed_;
};

/// Counts won levels.
void startTeamTreasure();

}  // namespace vantorel
