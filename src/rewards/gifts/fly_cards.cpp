/*
 * Animates reward cards between a point and their places. popOut() starts all cards at once and
 * returns, while flyCards() sends them off one by one and passes each reward to the balance panel
 * if there is one.
 */
#include "rewards/gifts/fly_cards.h"

#include "engine/motion/tween.h"
#include "levelplay/boosters/booster_sounds.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

void popOut(const std::vector<Ref<RewardView>>& cards, Vec2 from) {
    constexpr float Seconds = .45f;
    for (const auto& view : cards) {
        Object& card = view->object();
        // Read before the card is moved, or it would jump to its own starting point.
        const Vec2 place = card.worldPosition();
        card.setWorldPosition(from);
        card.scale = {};
        scaleTo(card, 1, Seconds).ease(Ease::OutBack).realTime();
        jumpTo(card, place, .5f, Seconds).realTime();
    }
}

// The payout and the cards are taken by value, so the routine keeps its own copies across its
// waits.
Routine flyCards(const Mortal& /*host*/, std::shared_ptr<Payout> gifts, std::vector<Ref<RewardView>> cards) {
    constexpr double Stagger = .2;
    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    for (size_t i = 0; i < cards.size(); i++) {
        Object& card = cards[i]->object();
        if (const auto& panel = SideDiamondCoinPanel::instance)
            panel->Move(gifts, gifts->rewards()[i], cards[i]->picture->object().worldPosition());
        scaleTo(card, 0, .25f).delay(.12f).realTime();
        co_await realSeconds(Stagger);
    }
}

}  // namespace vantorel
