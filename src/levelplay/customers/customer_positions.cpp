/*
 * Decides the order in which the counter's spots are filled, finds free ones and fits them to the
 * window in each frame. onWake stores the designed height before the first fit, which moves the
 * spots relative to it. FindEmptySpot reserves nothing: the caller takes a spot by changing its
 * tag.
 */
#include "levelplay/customers/customer_positions.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "levelplay/customers/level_view.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerPositions)

/// The middle spots are filled first, starting from a random side.
void CustomerPositions::onWake() {
    firstWins(instance, *this);
    height_ = customerPos.front()->position.y;
    fit();
    if (game().random.chance(.5f)) std::ranges::reverse(customerPos);
    // Spots A B C D become B C A D, or C B A D after the reversal.
    if (customerPos.size() > 2) std::rotate(customerPos.begin(), customerPos.begin() + 1, customerPos.begin() + 3);
}

Object* CustomerPositions::FindEmptySpot(int amongTheFirst) const {
    for (size_t i = 0; i < customerPos.size() && int(i) < amongTheFirst; i++)
        if (customerPos[i]->tag == "EmptySpot") return customerPos[i].get();
    return nullptr;
}

void CustomerPositions::fit() {
    constexpr float HandsBelowMiddle = 1.16f;  // hands stay on the counter's edge
    const LevelView view = levelView();
    for (const auto& spot : customerPos) {
        spot->scale = {view.customers, view.customers};
        spot->position.y = height_ - view.counterDrop + HandsBelowMiddle * (view.customers - 1);
    }
}

}  // namespace vantorel
