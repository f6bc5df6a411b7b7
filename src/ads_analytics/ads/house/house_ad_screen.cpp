#include "ads_analytics/ads/house/house_ad_screen.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/view/hidden.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(HouseAdScreen)

namespace {

// In seconds from the start of the ad.
constexpr double RewardAt = 6, RewardedEndsAt = 7;
constexpr double ClosableAt = 2, OthersEndAt = 10;

}  // namespace

void HouseAdScreen::play(std::shared_ptr<FullScreenAd> ad, AdFormat format) {
    ad_ = std::move(ad);
    isRewarded_ = format == AdFormat::Rewarded;
    refresh();
    ad_->opened.raise();
    appear();
}

/// The ad's pictures fill the window, so a frame that had to rasterise them would take long.
Routine HouseAdScreen::appear() {
    setHidden(object(), true);
    state<Input>().locks.take(*this);
    co_await untilPrepared(object());
    state<Input>().locks.drop(*this);
    setHidden(object(), false);
}

bool HouseAdScreen::hasEarnedReward() const { return isRewarded_ && watched_ >= RewardAt; }

void HouseAdScreen::refresh() {
    const double countdown = isRewarded_ ? RewardAt : ClosableAt;
    const int left = int(std::ceil(countdown - watched_));
    if (isRewarded_)
        status->text = left > 0 ? GetLocalizedString("Reward in {0}", left) : GetLocalizedString("Reward earned!");
    else
        status->text = GetLocalizedString("Skip in {0}", left);
    status->object().parent()->setActive(isRewarded_ || left > 0);
    earnedMark->setActive(hasEarnedReward());
    closeButton->setActive(isRewarded_ || left <= 0);
    progress->amount = float(std::min(1., watched_ / (isRewarded_ ? RewardAt : OthersEndAt)));
}

/// The game beneath may have locked the input, which disables every button. The ad must stay closable.
bool HouseAdScreen::playerWantsToLeave() const {
    const Input& input = state<Input>();
    const auto tapsClose = [this](const Touch& touch) {
        return touch.released && closeButton->box().contains(closeButton->world().inverse(touch.position));
    };
    return input.pressed("back") || (input.locks.held() && std::ranges::any_of(input.touches(), tapsClose));
}

/// This runs late in the frame, so that the back key which closes the ad doesn't also close the popup beneath it.
void HouseAdScreen::onLateUpdate(float) {
    if (!ad_ || !isShown(object())) return;
    watched_ += gameClock().realDelta;
    refresh();
    const bool isOver = watched_ >= (isRewarded_ ? RewardedEndsAt : OthersEndAt);
    if (isOver || (closeButton->active() && playerWantsToLeave())) close();
}

void HouseAdScreen::close() {
    const auto ad = std::exchange(ad_, nullptr);
    if (!ad) return;
    destroy(object());
    if (hasEarnedReward()) ad->earnedReward.raise();
    ad->closed.raise();
}

}  // namespace vantorel
