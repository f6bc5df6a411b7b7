// The race of the players who have won every level: who wins the most bonus rounds?
#pragma once
#include "events/rivals/rival_event.h"

namespace vantorel {

struct LBUserDetail;

class BonusLevel : public RivalEvent {
public:
    BonusLevel();
    std::string popup() const override { return "events/rivals/bonus_level"; }
    bool canRun() const override;
    bool IsEventAvailable() override { return canRun() && RivalEvent::IsEventAvailable(); }
    /// The prize waits while there are new levels to win, as the bonus rounds are closed then.
    bool hasPrize() const override { return canRun() && RivalEvent::hasPrize(); }
    bool hasButton() const override { return false; }  // the bonus rounds lead to it
    bool wantsToOpen() const override { return false; }
    /// Opens the standings, or says why the player can't see them yet.
    void tap() override;
    /// Opens the standings, and begins a race if there is none.
    void open() override;
    /// Explains the race to a player who is new to the bonus rounds.
    void openIntroduction() { RivalEvent::open(); }

    /// After a finished race the next one can begin only when another round was won.
    bool canStart() const;
    /// Returns the player's rank from 1 among the rivals of the last look, or nothing before a race.
    std::optional<int> rank() const;
    /// Ends a race without a prize when the player has seen its result.
    void resultSeen();
    /// Forgets the race and all won rounds. It works only on a tester's device.
    void beginAnew();
    int standing(const Rival& row) const override { return std::max(0, row.ReachScore); }

protected:
    std::string playerId() const override;
    RivalGroup made() const override;
    int scoreFor(const Rival&, int points, Random&) const override;
    void takeOverPlayer(Rival&) const override;
    void settle(RivalGroup&) const override;
    /// The rounds go on counting from race to race, until new levels have been added and won.
    void resetScore() override;
    void collected() override { end(); }
    bool endsWithWindow() const override { return false; }  // the rounds count until the result was seen

private:
    void takeOver(const LBUserDetail& published) const;
    void end();
    void forgetRounds();
};

}  // namespace vantorel
