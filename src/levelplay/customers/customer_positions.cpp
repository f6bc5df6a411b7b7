#include "levelplay/customers/customer_positions.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerPositions)

/// The middle spots are filled first, starting from a random side.
void CustomerPositions::onWake() {
    firstWins(instance, *this);
    if (game().random.chance(.5f)) std::ranges::reverse(customerPos);
    if (customerPos.size() > 2) std::rotate(customerPos.begin(), customerPos.begin() + 1, customerPos.begin() + 3);
}

Object* CustomerPositions::FindEmptySpot(int amongTheFirst) const {
    for (size_t i = 0; i < customerPos.size() && int(i) < amongTheFirst; i++)
        if (customerPos[i]->tag == "EmptySpot") return customerPos[i].get();
    return nullptr;
}

}  // namespace vantorel
