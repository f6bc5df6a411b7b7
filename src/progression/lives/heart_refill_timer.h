// The player's lives. Starting a level takes one, winning gives it back, and lost lives refill over time.
#pragma once
#include <source_location>

#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"

namespace vantorel {

/// Use state<HeartRefillTimer>(). Its state is saved, and lives also refill while the game is closed.
class HeartRefillTimer {
public:
    using Caller = std::source_location;  // is passed on to MyDB::rewardChanged

    static constexpr int DefaultMaxLives = 5, minutesNeededForOneLife = 15;
    static constexpr int GemAmoutForLife = 20;

    static int GetLife();
    static int maxLifeCanHold() { return StaticGameVariables::currentMaxHeartStorage(); }
    static bool isFull() { return GetLife() >= maxLifeCanHold(); }
    static bool canPlay() { return GetLife() > 0 || areUnlimited(); }
    Signal<> changed;  // raised when the number or the limit changes, or when unlimited lives start or end

    void SetLife(int, const Caller& = Caller::current());  // refuses a number above the limit
    void addLife(const Caller& = Caller::current());       // does nothing at the limit
    /// Changes the limit. A season pass raises it to 8.
    void SetMaxLife(int, bool refill, const Caller& = Caller::current());

    /// Takes a life for a level, unless lives are unlimited. Returns false if the player has none.
    bool takeLife(const Caller& = Caller::current());
    /// Call it when the level was won or never started.
    void giveLifeBack(const Caller& = Caller::current());

    enum class Refill { Done, Full, NotEnoughDiamonds };
    Refill AddLifesWithGems(const Caller& = Caller::current());

    /// Returns the time until the next life, or 0 if lives are full.
    static Span untilNextLife();

    // ---- unlimited lives, which MyDB::SaveRewardData(RewardType::InfiniteHeartTime, minutes) grants
    static bool areUnlimited();
    static Span unlimitedFor();

    void Update();  // call it once per frame

private:
    void refill();
    void store(int lives, const Caller&);
    bool tookLife_ = false;
};

}  // namespace vantorel
