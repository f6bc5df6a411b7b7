// What the player does on a simulated device. Each action changes the save as the game's screens do, and asks for the
// same write. The device must be in use.
#pragma once
#include "accounts/simulation/device.h"

namespace simulation {

class Player {
public:
    Player(Referee& referee, engine::Random& random) : referee_(referee), random_(random) {}

    /// Starts a level, or ends the one that is running. Most are won.
    void playLevel(Device&);
    /// Collects the keys that were won, and unlocks the next truck when it has all of them.
    void visitMap(Device&);
    void upgrade(Device&);
    void earn(Device&);
    void spend(Device&);
    void purchase(Device&);
    void claimDailyReward(Device&);

private:
    void win(int truck, int level);
    void add(const Balance&, int amount);
    /// Runs the action in a popup, which writes when it closes if the player is signed in.
    static void inPopup(Device&, const std::function<void()>& action, std::optional<int> truck = {});

    Referee& referee_;
    engine::Random& random_;
    int day_ = 0;
};

}  // namespace simulation
