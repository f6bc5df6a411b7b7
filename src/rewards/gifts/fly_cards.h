// Moves the cards on which a popup shows rewards: out of a box, and later to their counters.
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/routine.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/payout.h"

namespace vantorel {

/// Lets the cards jump from a world position to their places.
void popOut(const std::vector<Ref<RewardView>>& cards, Vec2 from);

/// The cards are those of the payout's rewards, in the same order. They shrink away one after another.
Routine flyCards(const Mortal& host, std::shared_ptr<Payout>, std::vector<Ref<RewardView>> cards);

}  // namespace vantorel
