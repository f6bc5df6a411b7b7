// Controls which balances are shown at the edge of the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/base/holds.h"

namespace vantorel {

/// Get it with state<BalancesInView>(). A group of balances stays on the screen while any owner holds it. Flying
/// rewards bring in their own balance, so they need no hold. SideDiamondCoinPanel::holdBalances brings it in earlier.
struct BalancesInView {
    Holds coins, hearts;
    Holds plusButtons;  // shows the buttons that lead to the shop, beside coins and diamonds
    Holds hidden;       // overrides the other holds, for example during a scene change
};

}  // namespace vantorel
