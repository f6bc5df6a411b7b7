// The spoons that the player has bought for the dice event. They are spent last, last until they are spent, and are
// there on all the player's devices. DiceSpoonCount, the spoons in hand, includes those that are left.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

struct BoughtSpoons {
    static int left();
    static void add(const std::string& transaction, int spoons);
    /// Spends those that are no longer in hand.
    static void spendDownTo(int inHand);
    /// Returns how many more are left than at the last call, since one was bought or another device has spent some.
    static int takeChange();
};

}  // namespace vantorel
