// The base of the events in which the player races made-up rivals. An event sets its values and overrides the few rules
// that are its own:
//
//     class SpringSeason : public RivalEvent {
//     public:
//         SpringSeason();
//         std::string popup() const override { return "events/rivals/spring_season"; }
//         int scoreFor(const Rival&, int points, Random&) const override;
//     };
//
// The race begins when the player starts it, not when the event's window begins. Its group lasts until its result was
// seen, even if the window has long been over.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "events/framework/event_reports.h"
#include "events/framework/timed_event.h"
#include "events/rivals/rival_group.h"
#include "events/rivals/rival_rewards.h"
#include "rewards/payout.h"

namespace vantorel {

ENUM(OnlineEventState, NotActivate, Running, Win, Loss)

struct RivalRules {
    std::string event;              // the id of its row in the calendar
    std::string dataKey, scoreKey;  // where the save has the group and the player's score
    std::string formerDataKey{};    // of earlier releases, which is deleted
    RivalFields fields;
    int minRange = 0, maxRange = 0;  // the rivals' seconds for a point, besides the player's usual time for a level
    int maxSpendTime = 0;            // the seconds after which the rivals earn nothing more
    EventReports reports;
    int groupSize = 5;
    bool canBeLarger = false;     // a group may have more participants
    bool rivalsRest = false;      // until the standings, which show the new group, have closed
    bool ranksEverybody = false;  // also those who have earned nothing, though they get no prize
    RewardSource prize{};         // how the prize is shown
};

class RivalEvent : public TimedEvent {
public:
    explicit RivalEvent(RivalRules);

    // ---- the group
    /// Returns the group as it was last stored, or nothing if the player has not started a race. A group that can't be
    /// used is deleted.
    std::optional<RivalGroup> group() const;
    /// Makes a new group if there is none. `reward` is paid in the same write, and only with a new group.
    void Activate(const std::vector<RewardDataType>& reward = {});
    /// What a player gets for starting the race: minutes of unlimited lives, or nothing.
    std::vector<RewardDataType> startReward() const;
    /// Starts a race and pays for it. Returns null when there is nothing to show.
    Shown Start(const RewardSource&);
    /// Moves the rivals on, takes over the player's score and profile, ranks everybody and stores the result. Where
    /// luck plays a part, each rival keeps the best of so many `draws`.
    std::optional<RivalGroup> Update(int draws = 1);
    virtual void ClearDataKey();
    OnlineEventState eventState() const;
    /// True until the window in which the race began is over.
    bool GetIsNewRecord(const RivalGroup&) const;
    void standingsClosed() { isResting_ = false; }

    // ---- the result
    /// The best come first, and the player comes before rivals with the same result.
    std::vector<const Rival*> GetSortedParticipantDatas(const RivalGroup&) const;
    /// Returns the place from 0, or -1 for somebody without one.
    virtual int GetRank(const RivalGroup&, const std::string& userId) const;
    bool HasClaimAvailable() const;
    /// Pays the player's prize once. Returns null when there is nothing to claim.
    Shown collect(const RewardSource&);
    /// The same for a popup that shows the prize later.
    std::shared_ptr<Payout> take(RewardSource);
    /// Reports a race that ends without a prize.
    void reportResult(const RivalGroup&) const;
    /// The number that ranks a participant and is shown in the standings. Nobody is paid for 0.
    virtual int standing(const Rival& row) const { return row.gain(); }
    virtual std::string scoreText(const Rival& row) const { return std::to_string(standing(row)); }

    RivalRewards rewards() const;  // those of the downloaded sheet, if there is one
    const RivalRules& rules() const { return rules_; }

    bool hasPrize() const override { return HasClaimAvailable(); }
    bool hasResult() const override;
    void begun() override;
    void ended() override;
    void completed() override;
    /// Called when the player is shown how the race works.
    virtual void introduced() {}

    /// Ends the race at once. It works only on a tester's device.
    void TestFinishedEvent();

protected:
    /// Returns the score of a rival who has earned so many points by now.
    virtual int scoreFor(const Rival&, int points, Random&) const = 0;
    virtual std::string playerId() const;
    virtual RivalGroup made() const;  // a new group
    virtual void resetScore();        // called with the writes that begin and end a race
    virtual int groupSize() const { return rules_.groupSize; }
    virtual int baseTime() const;                         // the player's usual seconds for a level
    virtual void takeOverPlayer(Rival&) const;            // from the save
    virtual void settle(RivalGroup&) const {}             // called when everybody's score is up to date
    virtual bool canClaim(const RivalGroup&) const;       // whether the result is final for the player
    virtual bool endsWithWindow() const { return true; }  // nobody earns anything afterwards
    virtual void applySheet(RivalRewards&) const {}
    virtual void collected() {}  // called in the write that pays the prize
    virtual void ranked(int) {}  // called when the player is shown their rank, from 1

    /// False for who has won every level and isn't in a race. Bonus rounds bring neither keys nor won levels.
    bool hasLevelsLeft() const;
    void store(const RivalGroup&) const;
    /// Replaces the rewards for winning and starting by those of a sheet with exactly two rows.
    void applyWinnerAndStart(RivalRewards&) const;

private:
    /// Returns the stored group with the rivals' present scores.
    std::optional<RivalGroup> present(int draws = 1) const;
    void advance(RivalGroup&, Random&) const;

    RivalRules rules_;
    bool isResting_ = false, isEndedByTester_ = false;
};

}  // namespace vantorel
