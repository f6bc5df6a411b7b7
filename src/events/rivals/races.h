// The races that last as long as their windows, and the car race, of which a window can have several.
#pragma once
#include <algorithm>

#include "events/rivals/rival_event.h"
#include "events/rivals/rival_keys.h"

namespace vantorel {

/// Who collects the most likes.
class LikeTizzo : public RivalEvent {
public:
    LikeTizzo();
    std::string popup() const override { return "events/rivals/like_tizzo"; }

protected:
    int scoreFor(const Rival&, int points, Random&) const override;
    void applySheet(RivalRewards& rewards) const override { applyWinnerAndStart(rewards); }
};

/// Who finds the most spring flowers, which boosters bring.
class SpringSeason : public RivalEvent {
public:
    SpringSeason();
    std::string popup() const override { return "events/rivals/spring_season"; }

protected:
    int scoreFor(const Rival&, int points, Random&) const override;
    void applySheet(RivalRewards& rewards) const override { applyWinnerAndStart(rewards); }
};

/// Who wins the most keys. Each rank of a larger group has its own prize.
class KeyLeague : public RivalEvent {
public:
    KeyLeague();
    std::string popup() const override { return "events/rivals/key_league"; }
    bool canRun() const override { return hasLevelsLeft(); }
    void introduced() override;
    std::string badgeText() const override;  // the player's rank

protected:
    int scoreFor(const Rival&, int points, Random&) const override;
    int groupSize() const override;
    void ranked(int rank) override;
    void applySheet(RivalRewards&) const override;
};

/// Who wins 15 levels first. The first three get a prize at once, and the next race can begin.
class CarRace : public RivalEvent {
public:
    static constexpr int Finish = RivalKeys::CarRaceEvent_GoalInterval;

    CarRace();
    std::string popup() const override { return "events/rivals/car_race"; }
    bool canRun() const override { return hasLevelsLeft(); }

    /// Finished cars come in the order of their finish. Others with the same score share a rank.
    int GetRank(const RivalGroup&, const std::string& userId) const override;
    static int GetFinishedUsersCount(const RivalGroup&);
    /// Returns whether the race ends when the track closes. Its prize can't be collected any more then.
    bool endsWithTrack() const;
    /// Call it when the track closes.
    void trackClosed();
    int standing(const Rival& row) const override { return std::min(row.gain(), Finish); }
    std::string scoreText(const Rival& row) const override;
    /// Also shows how the player does.
    void explain() override;

protected:
    int scoreFor(const Rival&, int points, Random&) const override;
    int baseTime() const override;
    void settle(RivalGroup&) const override;
    void resetScore() override;
    bool canClaim(const RivalGroup& group) const override { return group.player().gain() >= Finish; }
    void applySheet(RivalRewards&) const override;
    void collected() override;

private:
    static bool IsWinToday();
};

}  // namespace vantorel
