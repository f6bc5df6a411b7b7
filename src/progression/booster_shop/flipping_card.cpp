/*
 * Squeezes the card to zero width, switches its back on or off while nothing can be seen, and
 * widens it again, both for a tap and for the timed return.
 */
#include "progression/booster_shop/flipping_card.h"

namespace vantorel {

DEFINE_COMPONENT(FlippingCard)

void FlippingCard::onEnable() {
    object().scale = {1, 1};
    InfoCard->setActive(false);
}

void FlippingCard::onDisable() { flipping_.kill(); }

void FlippingCard::flip(bool toBack) {
    constexpr float HalfTurn = .3f;
    constexpr double TimeToRead = 4;
    if (flipping_.running() || InfoCard->active() == toBack) return;
    turningBack_.stop();
    flipping_ = Sequence(object())
                    .append(scaleTo(object(), {0, 1}, HalfTurn))
                    .call([this, toBack] { InfoCard->setActive(toBack); })
                    .append(scaleTo(object(), {1, 1}, HalfTurn))
                    .realTime();
    // The delay counts from the start of the flip: .6 s of turning plus 4 s, so the back stands
    // open for 4 s.
    if (toBack) turningBack_ = afterReal(*this, 2 * HalfTurn + TimeToRead, [this] { flip(false); });
}

}  // namespace vantorel
