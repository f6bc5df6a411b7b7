// The members' scores in a tournament or a treasure hunt. Each player publishes their own in their user document, and
// every device adds up those of the team:
//
//     const TeamScores Stars{.event = "TeamTreasure", .score = {"TeamTrmScore", &LBUserDetail::TeamTreasureScore},
//                            .date = {"TeamTreasureScore_Date", &LBUserDetail::TeamTreasureScore_Date}};
//     Stars.add(1);                    // a won level
//     Stars.begin(record);             // the player opens the event for the first time in its window
//     Stars.update(record, isOver);    // at each further opening
//     show(teamTotal(record));
//
// A score belongs to the record that its date names. It stays published when the record is settled, so that team-mates
// who settle later find the same total, and wins after the window add nothing to it. When the player leaves the team or
// is removed, it counts for the team's prizes until she has another one: see won_for_teams.h.
//
// Players who have never opened the event help their team too, with what they win in each window. Their first win in
// the next one replaces that, and their first visit begins from 0.
#pragma once
#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "events/framework/ranked_list.h"
#include "leveldata/sheets/event_calender.h"
#include "records/players/lb_user_detail.h"
#include "records/players/won_for_teams.h"
#include "social/data/former_members.h"

namespace vantorel {

/// Returns what was earned since the start, and never less than 0.
int gainedScore(int start, int reached);

/// A member's row in the stored record.
struct TeamEventUser {
    std::string UserID, DisplayName;
    int Avtar = 0, Frame = 0;  // indexes into the lists of socialScreens()
    int StartScore = 0, ReachScore = 0;
    int Rank = 0;
    RECORD(TeamEventUser, UserID, DisplayName, Avtar, Frame, StartScore, ReachScore, Rank)

    int gain() const { return gainedScore(StartScore, ReachScore); }
};

/// What the stored records of both events have.
struct TeamRecord {
    int64_t StartDate = 0;                     // when it was made, in ticks
    std::string CurrentUserID, TeamId;         // whose it is
    std::vector<TeamEventUser> eventGrpUsers;  // the player and the team-mates
    RECORD(TeamRecord, StartDate, CurrentUserID, TeamId, eventGrpUsers)
};

struct TeamScores {
    template <class Value>
    struct Field {
        std::string key;  // in the save
        Value LBUserDetail::* field;
    };
    std::string event;  // the id of its row in the calendar
    Field<int> score;
    Field<int64_t> date;  // the StartDate of the score's record, or the window's start before the first visit

    /// Connects the scores to the player's other devices, and to changes of the team and of the player. `recordKey` is
    /// that of the stored record.
    void start(const std::string& recordKey) const;

    // ---- the player's own score

    int own() const;
    int64_t ownDate() const;  // 0 without one
    /// Adds points for a won level, unless the window of the player's last record is over or the event doesn't run.
    void add(int points = 1) const;

    /// Gives back what the player had won for this team in the same window before she left it or was removed. Returns
    /// whether the save has changed.
    bool goOnIn(const std::string& team) const;

    // ---- the stored record

    /// False for a record of another player or another team, and for one without members.
    static bool isUsable(const TeamRecord&);
    /// True when the record's window is over, or the event no longer runs. The player then settles the record.
    bool isOver(const TeamRecord&) const;
    /// Fills a new record with the team's members. The player starts from 0, or from the score of another device.
    void begin(TeamRecord&) const;
    /// Takes over who is in the team now, and what they have published. After the window, no member's score is lost any
    /// more: its owner may have begun the next window, or have left.
    void update(TeamRecord&, bool isOver) const;
    /// Takes over what the members of a team that the player is leaving have published. No score is lost here either.
    void updateLast(TeamRecord&) const;
    /// Takes over what former members have won who have no other team yet. Use it for the team's total only: they could
    /// go on raising their scores, and take the others' ranks.
    void countFormer(TeamRecord&) const;
    /// Returns the window in which the record was made.
    EventWindow windowOf(const TeamRecord&) const;
    /// Returns the receipt (core/store/receipts.h) of a prize that a player gets once in this window, in any team.
    std::string receipt(const TeamRecord&, const std::string& prize) const;

    /// Returns whether a score with this date counts in the window. One without a date counts in every window.
    static bool IsCurrentInterval(int64_t date, const EventWindow&);
    /// Returns whether the own score and the published one must not mix: they are of two windows, or only one of them
    /// is from before the first visit. A published one without a date comes from an earlier version of the game, which
    /// has counted it in all windows.
    bool mustNotMix(const LBUserDetail& published) const;
    /// Returns whether the player's record still has a score of a team that has removed her. Only earlier servers leave
    /// it there.
    bool isOfFormerTeam(const LBUserDetail& published) const;
    /// Returns a player's score, or 0 if it doesn't count in this window.
    int scoreOf(const LBUserDetail&, const EventWindow&) const;
    std::set<std::string> fieldsOfScore() const;  // of a player's document, which scoreOf() needs

    // ---- the ranks

    /// Returns the members, the best first. Members with the same score keep their order, and the player is the first.
    std::vector<TeamEventUser> ranked(const TeamRecord&) const;
    /// Returns the place from 0, or -1 for somebody who has none.
    int rankOf(const TeamRecord&, const std::string& userId) const;
    /// Returns the rows of the members' list. Those below `leastScore` stand below the line "No reward".
    std::vector<RankedEntry> memberEntries(const TeamRecord&, int leastScore,
                                           const std::vector<RewardDataType>& rankRewards = {}) const;

private:
    void bringBack(const std::string& recordKey, const std::string& formerKey, const std::string& team) const;
    std::optional<EventWindow> windowAt(Date) const;
    TeamEventUser row(const std::string& id, const EventWindow&) const;
    void takeOver(const LBUserDetail& published, bool hasRecord) const;
    /// What was won without a team ends with its window. In a team that the player joins later, it would take ranks
    /// from those who haven't looked at the result yet.
    bool endsWithoutTeam(const LBUserDetail& published) const;
    FormerMembers::Search searchFor(const TeamRecord&) const;
    std::vector<WonForTeam> ownScores() const;  // for all teams
    /// Notes for which team the own score was won.
    void note(int64_t last = 0) const;
    void fill(TeamEventUser&, const EventWindow&) const;
    void renew(TeamRecord&, const std::vector<std::string>& ids, bool keepsScores) const;
};

/// Adds scores without an overflow.
int addScores(int a, int b);
int teamTotal(const TeamRecord&);

}  // namespace vantorel
