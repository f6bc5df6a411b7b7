// Which balances stand at the edge of the screen, and why.
#pragma once
#include "core/vantorel.h"
#include "engine/base/holds.h"

namespace vantorel {

/// state<BalancesInView>(). Each slides in while somebody holds it, and out when the last one lets go. Flights hold
/// what they need themselves.
struct BalancesInView {
    Holds coins, boosters, hearts;
    Holds hidden;  // nothing is shown, whoever wants it: a scene is being left
};

}  // namespace vantorel
