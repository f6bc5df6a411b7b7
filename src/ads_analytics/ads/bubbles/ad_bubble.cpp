#include "ads_analytics/ads/bubbles/ad_bubble.h"

#include <cmath>
#include <string>

#include "core/diagnostics/debug_class.h"
#include "core/services/rewarded_ad.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(AdBubble)

namespace {

constexpr double LatestReward = 1;  // real seconds after an ad has closed within which it may still pay
constexpr double RemovalDelay = .5;

}  // namespace

/// Returns the distance from the parent's centre at which the bubble is just out of sight.
float AdBubble::reach() const { return (object().parent()->box().size().x + object().size.x) / 2; }

void AdBubble::onWake() {
    amount->text = "+" + std::to_string(giveRewards.at(0).Amount);
    object().position = {reach(), 0};
}

void AdBubble::onUpdate(float seconds) {
    if (isStopped_) return;
    age_ += seconds;
    Vec2& position = object().position;
    position.x -= speed * PixelsPerUnit * seconds;
    position.y = amplitude * PixelsPerUnit * float(std::sin(age_ * frequency));
    if (position.x < -reach()) destroy(object());
}

void AdBubble::WatchAds() {
    const bool isCovered = OpenPopupContainer::IsActiveAnyPopup();
    DebugClass::DebugNormalMessage("AdBubble ===>  " + std::to_string(isStopped_) + " || " +
                                   std::to_string(isCollected_) + " || " + std::to_string(isCovered));
    if (isStopped_ || isCovered) return;
    watchAdFor(WatchAdTypes::Bubble, [self = Ref(this), rewards = giveRewards] {
        const Shown shown =
            claim({.header = translatable("Bubble Ad Rewards!"), .box = RewardBoxType::None}, rewards, NoMark);
        if (!self) return;
        self->collected();
        shown->listen(*self, [self] { afterReal(*self, RemovalDelay, [self] { destroy(self->object()); }); });
    });
    if (service<AdsService>().IsShowingAds()) waitForAd();
}

/// The bubble stands still until its ad has paid or can no longer pay, so that it doesn't leave the screen meanwhile.
Routine AdBubble::waitForAd() {
    isStopped_ = true;
    co_await until([] { return !service<AdsService>().IsShowingAds(); });
    co_await realSeconds(LatestReward);
    isStopped_ = isCollected_;
}

void AdBubble::collected() {
    isStopped_ = isCollected_ = true;
    Sequence(object()).append(scaleTo(object(), 1.3f, .08f)).append(scaleTo(object(), 0, .08f)).realTime();
}

}  // namespace vantorel
