#include "rewards/box/red_chest_gifter.h"

#include <algorithm>
#include <utility>

#include "core/online/internet.h"
#include "engine/scene.h"
#include "engine/tween.h"
#include "engine/ui/layout.h"
#include "engine/world.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

void RedChestGifter::Show(std::shared_ptr<Payout> payout) {
    payout_ = std::move(payout);
    object().need<OtherPopup>().AddThisPopup(false);
    reveal();
}

Routine RedChestGifter::reveal() {
    constexpr float VeilAlpha = .78f;
    BlackPanel->colour = OpenPopupContainer::instance->veil.faded(0);
    fadeTo(*BlackPanel, VeilAlpha, .2f).realTime();
    if (!payout_->source.header.empty()) Header1Text->text = GetLocalizedString(payout_->source.header);
    Header->scale = {0, 1};
    scaleTo(*Header, 1, .3f).ease(Ease::OutBack).realTime();

    if (payout_->source.box != RewardBoxType::None) {
        co_await dropIn();
        co_await until([this] { return opened_; });
        co_await open();
    }
    layOut();
    co_await offerClaim();
    co_await flyAway();

    fadeTo(object().need<Group>(), 0, .3f).realTime();
    co_await realSeconds(.3);
    object().need<OtherPopup>().RemoveThisPopup();
    destroy(object());
}

Routine RedChestGifter::dropIn() {
    constexpr float Height = 700;
    SoundManager::PlayGameplayAudios(SoundManager::REDCHEST_BOX_IN);
    Box->setActive(true);
    const float floor = Box->position.y;
    Box->position.y += Height;
    co_await moveToY(*Box, floor, .6f).ease(Ease::OutBounce).realTime();
    TapToOpenButton->setActive(true);
    Sequence(*TapToOpenButton)
        .append(scaleTo(*TapToOpenButton, 1.06f, .1f))
        .append(scaleTo(*TapToOpenButton, 1, .1f))
        .wait(.1f)
        .append(scaleTo(*TapToOpenButton, 1.06f, .1f))
        .append(scaleTo(*TapToOpenButton, 1, .1f))
        .wait(1)
        .endless()
        .realTime();
}

Routine RedChestGifter::open() {
    SoundManager::PlayGameplayAudios(SoundManager::REDCHEST_BOK_BOUNCE);
    TapToOpenButton->setActive(false);
    co_await punch(*this, Box->scale, {.1f, -.12f}, .6f, 4).realTime();
    SoundManager::PlayGameplayAudios(SoundManager::REDCHEST_BOK_OPEN_WITH_SPARKLE);
    Closed->object().setActive(false);
    Open->object().setActive(true);
    TresureyBoom->play();
}

void RedChestGifter::layOut() {
    Rays->setActive(true);
    Rays->scale = {};
    scaleTo(*Rays, 1, .4f).realTime();
    turnBy(*Rays, 360, 30).ease(Ease::Linear).endless().realTime();

    const bool fromBox = Box->active();
    const Vec2 start = Box->worldPosition();
    for (const RewardDataType& reward : payout_->rewards()) {
        Object& shown = create("rewards/reward", *RewardParent);
        shown.need("Picture").need<Image>().picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
        shown.need("Amount").need<Text>().text = reward.GetAmountString();
        rewards_.emplace_back(&shown);
    }
    layoutNow(*RewardParent);
    for (const auto& shown : rewards_) {
        shown->scale = {};
        scaleTo(*shown, 1, .5f).ease(Ease::OutBack).realTime();
        if (!fromBox) continue;
        const Vec2 place = shown->worldPosition();
        shown->setWorldPosition(start);
        jumpTo(*shown, place, .5f, .5f).realTime();
    }
    if (fromBox) fadeTo(Box->need<Group>(), 0, .5f).delay(.5f).realTime();
}

Routine RedChestGifter::offerClaim() {
    constexpr double ToLookAtThem = 1.4;
    co_await realSeconds(.5);
    if (!payout_->canDouble() || !service<AdsService>().IsRewardedVideoAdReady()) {
        co_await realSeconds(ToLookAtThem - .5);
        co_return;
    }
    ClaimButtonParent->object().setActive(true);
    ClaimButtonParent->alpha = 0;
    fadeTo(*ClaimButtonParent, 1, .3f).realTime();
    co_await until([this] { return claimed_; });
    ClaimButtonParent->touchable = false;
    fadeTo(*ClaimButtonParent, 0, .3f).realTime();
}

void RedChestGifter::WatchAds() {
    service<AdsService>().WatchAdToGetReward(this, {}, WatchAdTypes::RedChestWatchAdReward);
}

void RedChestGifter::GiveAdWatchReward() {
    if (claimed_) return;
    payout_->Double();
    rewards_.front()->need("Amount").need<Text>().text = payout_->rewards().front().GetAmountString();
    claimed_ = true;
}

Routine RedChestGifter::flyAway() {
    constexpr double ToTheNext = .15, UntilTheLastLands = 1;
    SoundManager::PlayGameplayAudios(SoundManager::REDCHEST__SPARKLE_GO_TO_PANEL);
    scaleTo(*Rays, 0, .3f).realTime();
    scaleTo(*Header, {0, 1}, .2f).realTime();
    const std::vector<RewardDataType> rewards = payout_->rewards();
    const std::shared_ptr<Payout> payout = std::move(payout_);
    for (size_t i = 0; i < rewards.size(); i++) {
        if (SideDiamondCoinPanel::instance)
            SideDiamondCoinPanel::instance->Move(payout, rewards[i], rewards_[i]->need("Picture").worldPosition());
        rewards_[i]->need<Group>().alpha = 0;
        co_await realSeconds(ToTheNext);
    }
    co_await realSeconds(UntilTheLastLands - ToTheNext);
}

void RedChestGifter::Back() {
    if (ClaimButtonParent->object().active())
        ClaimReward();
    else if (TapToOpenButton->active())
        OpenClick();
}

}  // namespace vantorel
