/*
 * Plays the extra coins as one timed sequence: the parts grow from nothing, their common parent
 * jumps onto the total, and the total counts up. ScaleZero() is the shared reset, which runs on
 * waking, before each show and after the jump.
 */
#include "rewards/effects/two_x_coin_add_animation.h"

#include <cmath>

#include "ui/effects/counting.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TwoXCoinAddAnimation)

void TwoXCoinAddAnimation::onWake() {
    // Must be read before ScaleZero(), which moves parentHolder to this position.
    restPosition_ = parentHolder->position;
    ScaleZero();
}

void TwoXCoinAddAnimation::ScaleZero() {
    // A tween that is still running would change the position again after the reset.
    killTweens(*parentHolder);
    parentHolder->position = restPosition_;
    for (Object* part : {coinImage.get(), twoXIconWhite.get(), twoXIcon.get(), &twoXCoinCount->object()}) {
        killTweens(*part);
        part->scale = {};
    }
}

Tween TwoXCoinAddAnimation::count(Text& text, const std::string& before, double from, double to) {
    constexpr float Seconds = .7f;
    return countTo(text, from, to, Seconds,
                   [&text, before](double now) { text.text = before + std::to_string(std::lround(now)); })
        .realTime();
}

Routine TwoXCoinAddAnimation::PlayExtraCoinCollectAnimation(int coinsWithout, int extraCoins) {
    constexpr float CoinSeconds = .7f, CountSeconds = .2f, IconSeconds = .5f, JumpSeconds = .7f;
    ScaleZero();
    scaleTo(*coinImage, 1, CoinSeconds).ease(Ease::OutBack).realTime();
    scaleTo(twoXCoinCount->object(), 1, CountSeconds).ease(Ease::OutBack).realTime();
    count(*twoXCoinCount, "+", 0, extraCoins).delay(CountSeconds);
    scaleTo(*twoXIconWhite, 1, IconSeconds).ease(Ease::OutBack).delay(.3f).realTime();
    // Waiting for this tween covers the others: it ends after 0.5 + 0.5 = 1 second, the number
    // after 0.2 + 0.7 = 0.9.
    co_await scaleTo(*twoXIcon, 1, IconSeconds).ease(Ease::OutBack).delay(.5f).realTime();

    const Vec2 total = coinAmountText->object().worldPosition();
    co_await jumpTo(*parentHolder, total, 1, JumpSeconds).ease(Ease::InSine).realTime();
    ScaleZero();
    SoundManager::PlayGameplayAudios(SoundManager::DOUBLE_COIN_ADD_SINGLE);
    // The sum is made in double, because two large ints could overflow.
    co_await count(*coinAmountText, "", coinsWithout, double(coinsWithout) + extraCoins);
}

}  // namespace vantorel
