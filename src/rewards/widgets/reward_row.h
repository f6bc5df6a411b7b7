// A row of reward cards: <object id="Rewards" template="rewards/row" at="64 300 872 216"/>
//
//     rewardRow->show({{RewardType::Coin, 500}, {RewardType::NoBurnInfinite, 30}});
#pragma once
#include <string>
#include <vector>

#include "rewards/catalogue/reward_view.h"

namespace vantorel {

/// Centres the cards in its object's rectangle. Cards that don't fit get narrower, then smaller, and they wrap onto
/// more lines when that keeps them larger. A tap on a card with a Button explains the reward.
class RewardRow : public Component {
    COMPONENT(RewardRow, cardTemplate, gap, narrowest)

    std::string cardTemplate = "rewards/card";  // its root has a RewardView
    float gap = 20;
    float narrowest = 0;  // the least width that a card's contents need; 0: cards keep their proportions

    /// Replaces the rewards on show.
    void show(const std::vector<RewardDataType>&);
    /// Returns a card for each reward, in order. Callers may animate them; their scale at rest is 1.
    std::vector<Ref<RewardView>> cards() const;

private:
    void addCard();
    void arrange();
    void explain(size_t index) const;

    std::vector<RewardDataType> rewards_;
    std::vector<Ref<RewardView>> cards_;  // those beyond the rewards are switched off, for later use
    Vec2 cardSize_;                       // as in the template
};

}  // namespace vantorel
