// Lives: a level takes one, winning it gives it back, and the rest return by themselves.
#pragma once
#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<HeartRefillTimer>(). All of it is stored, and goes on while the game is closed.
class HeartRefillTimer {
public:
    static constexpr int DefaultMaxLives = 5, minutesNeededForOneLife = 15;
    static constexpr int GemAmoutForLife = 20;

    static int GetLife();
    static int maxLifeCanHold() { return StaticGameVariables::currentMaxHeartStorage(); }
    static bool IsFull() { return GetLife() >= maxLifeCanHold(); }
    static bool CanPlay() { return GetLife() > 0 || AreUnlimited(); }
    Signal<> changed;  // the lives, their limit, or that they are unlimited

    void SetLife(int);  // more than fit in are refused
    void AddLife();     // while one fits in
    /// A season pass makes room for 8.
    void SetMaxLife(int, bool refill);

    /// A level begins. False: there is none to take. Unlimited ones take none.
    bool TakeLife();
    void GiveLifeBack();  // the level that took it was won, or never began

    enum class Refill { Done, Full, NotEnoughDiamonds };
    Refill AddLifesWithGems();

    /// Until the next life. 0 when they are full.
    static Span UntilNextLife();

    // ---- without limit for some minutes: MyDB::SaveRewardData(RewardType::InfiniteHeartTime, minutes)
    static bool AreUnlimited();
    static Span UnlimitedFor();

    void Update();  // once a frame

private:
    void refill();
    bool tookLife_ = false;
};

}  // namespace vantorel
