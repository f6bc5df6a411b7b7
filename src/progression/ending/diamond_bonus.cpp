/*
 * Draws a few bonus diamonds when the object wakes, shows the number, such as "X3", and pays it
 * out on the first tap.
 */
#include "progression/ending/diamond_bonus.h"

#include <utility>

#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "rewards/claim.h"

namespace vantorel {

DEFINE_COMPONENT(DiamondBonus)

namespace {

constexpr int Least = 2, Most = 4;

const Setting<bool> OffersDiamonds("progression.diamondBonus", false,
                                   "Offers a few extra diamonds when a level is complete.");

}  // namespace

void DiamondBonus::onWake() {
    RandomValue = game().random.range(Least, Most + 1);
    RewardTxt->text = "X" + std::to_string(RandomValue);
    object().setActive(OffersDiamonds.get());
}

void DiamondBonus::ClickToClaim() {
    // Reading the amount and zeroing it in one step, before the claim, makes a second tap find 0
    // and return without paying.
    const int diamonds = std::exchange(RandomValue, 0);
    if (diamonds == 0) return;
    claim({.header = "Diamond bonus", .flyFrom = &RewardOBJ->object()}, {{RewardType::Diamond, diamonds}}, NoMark);
    RewardOBJ->play("AfterRewardClaimAnim");
}

}  // namespace vantorel
