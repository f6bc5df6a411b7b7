#include "levelplay/customers/customer_positions.h"

#include "engine/game.h"
#include "engine/world.h"

namespace vantorel {

void CustomerPositions::onWake() {
    firstWins(instance, *this);
    game().random.shuffle(customerPos);
}

Object* CustomerPositions::FindEmptySpot(int amongTheFirst) const {
    for (size_t i = 0; i < customerPos.size() && int(i) < amongTheFirst; i++)
        if (customerPos[i]->tag == "EmptySpot") return customerPos[i].get();
    return nullptr;
}

}  // namespace vantorel
