// What a player does who has won every level: bonus rounds on random trucks, and a race for the most rounds.
#pragma once
#include "engine/base/signal.h"
#include "events/rivals/rival_event.h"

namespace vantorel {

/// The bonus rounds. They are on while StaticGameVariables::BonusLevelOn is set.
class BonusLevelStaticVariables {
public:
    static int GetCurrentScore();  // the rounds won
    static void SetCurrentLevel(int score);
    static int GetCurrentLevel() { return GetCurrentScore() + 1; }  // the number of the round to play
    static void ResetBonusLevel() { SetCurrentLevel(1); }

    /// Raised when the bonus rounds are turned on or off, for everything that then looks different.
    static Signal<bool>& onBonusLevelDesignChange();

    struct Round {
        int truck, level, subLevel;
    };
    static int randomTruck();  // one whose pack is on the device
    static Round randomRound(int truck);
};

class BonusLevel : public RivalEvent {
public:
    BonusLevel();
    std::string popup() const override { return "events/rivals/bonus_level"; }
    bool canRun() const override;

    /// After a finished race the next one can begin only when another round was won.
    bool canStart() const;
    /// Call it when the player has seen the result.
    void resultSeen();
    int standing(const Rival& row) const override { return std::max(0, row.ReachScore); }

protected:
    std::string playerId() const override;
    RivalGroup made() const override;
    int scoreFor(const Rival&, int points, Random&) const override;
    void takeOverPlayer(Rival&) const override;
    /// The rounds go on counting from race to race, until new levels have been added and won.
    void resetScore() override;
};

}  // namespace vantorel
