#include "rewards/box/red_chest_gifter.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/view/layout.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_sounds.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(RedChestGifter)

namespace {

struct Opening {
    float seconds;
    SoundClip sound;
};
Opening openingOf(RewardBoxType box) {
    switch (box) {
        case RewardBoxType::VaruDelivery_Box1:
            return {1.6f, RewardSounds::VARU_DELIVERY_BOX_ROUND_MOVEMENT};
        case RewardBoxType::VaruDelivery_Red:
            return {1.35f, RewardSounds::REDCHEST_BOK_BOUNCE};
        case RewardBoxType::VaruDelivery_Yellow:
        case RewardBoxType::VaruDelivery_Blue:
            return {.75f, RewardSounds::REDCHEST_BOK_BOUNCE};
        default:
            return {.7f, RewardSounds::REDCHEST_BOK_BOUNCE};
    }
}

}  // namespace

void RedChestGifter::Show(std::shared_ptr<Payout> payout) {
    payout_ = std::move(payout);
    object().need<OtherPopup>().AddThisPopup(false);
    run();
}

/// The box is removed even if the reveal fails, so that it never blocks the player.
Routine RedChestGifter::run() {
    constexpr float FadeSeconds = .3f;
    co_await reveal();
    service<PanelSnapshots>().InitPanelCloseBalance("RedChestGifter", true);
    co_await fadeTo(object().need<Group>(), 0, FadeSeconds).realTime();
    object().need<OtherPopup>().RemoveThisPopup();
    destroy(object());
}

Routine RedChestGifter::reveal() {
    constexpr float VeilAlpha = .78f;
    BlackPanel->colour = OpenPopupContainer::instance->veil.faded(0);
    fadeTo(*BlackPanel, VeilAlpha, .2f).realTime();
    if (!payout_->source.header.empty()) Header->text = GetLocalizedString(payout_->source.header);
    Header->object().scale = {0, 1};
    scaleTo(Header->object(), 1, .3f).ease(Ease::OutBack).realTime();

    if (payout_->source.box != RewardBoxType::None) {
        co_await dropIn();
        co_await until([this] { return opened_; });
        co_await open();
    }
    layOut();
    co_await offerClaim();
    co_await flyAway();
}

Routine RedChestGifter::dropIn() {
    constexpr float Height = 800;
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOX_IN);
    Object& box = Box->object();
    Box->picture = looks.at(size_t(payout_->source.box)).in("closed");
    box.setActive(true);
    const float floor = box.position.y;
    box.position.y += Height;
    co_await moveToY(box, floor, .6f).ease(Ease::OutBounce).realTime();

    TapToOpenButton->setActive(true);
    Object& label = TapToOpenButton->need("Label");
    Sequence(label)
        .append(scaleTo(label, 1.06f, .1f))
        .append(scaleTo(label, 1, .1f))
        .wait(.1f)
        .append(scaleTo(label, 1.06f, .1f))
        .append(scaleTo(label, 1, .1f))
        .wait(1)
        .endless()
        .realTime();
}

Routine RedChestGifter::open() {
    const auto [seconds, sound] = openingOf(payout_->source.box);
    SoundManager::PlayGameplayAudios(sound);
    if (payout_->source.box == RewardBoxType::VaruDelivery_Box1)
        afterReal(*this, seconds / 2, [] { SoundManager::PlayGameplayAudios(RewardSounds::VARU_DELIVERY_TAP_OPEN); });
    TapToOpenButton->setActive(false);
    constexpr float SwingSeconds = .24f;
    Object& box = Box->object();
    Sequence swinging(box);
    for (float t = 0; t + SwingSeconds < seconds; t += SwingSeconds)
        swinging.append(turnTo(box, 4, SwingSeconds / 4))
            .append(turnTo(box, -4, SwingSeconds / 2))
            .append(turnTo(box, 0, SwingSeconds / 4));
    swinging.realTime();
    co_await punch(*this, box.scale, {.08f, -.1f}, seconds, int(seconds / SwingSeconds)).realTime();
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOK_OPEN_WITH_SPARKLE);
    Box->picture = Box->picture.in("open");
    TresureyBoom->play();
}

void RedChestGifter::layOut() {
    constexpr int InRow = 6;
    const auto& rewards = payout_->rewards();
    const size_t rows = std::max<size_t>(1, (rewards.size() + InRow - 1) / InRow);
    RewardParent->need<Layout>().columns = int((rewards.size() + rows - 1) / rows);
    const float size = rewards.size() == 1 ? 1.4f : rewards.size() <= 3 ? 1.2f : rows <= 2 ? 1 : 2.f / float(rows);
    RewardParent->scale = {size, size};
    for (const RewardDataType& reward : rewards) {
        rewards_.emplace_back(&create("rewards/reward", *RewardParent).need<RewardView>());
        rewards_.back()->Show(reward);
    }
    layoutNow(*RewardParent);

    Object& box = Box->object();
    for (const auto& view : rewards_) {
        constexpr float Seconds = .5f;
        Object& shown = view->object();
        shown.scale = {};
        scaleTo(shown, 1, Seconds).ease(Ease::OutBack).realTime();
        if (!box.active()) continue;
        const Vec2 place = shown.worldPosition();
        shown.setWorldPosition(box.worldPosition());
        jumpTo(shown, place, .5f, Seconds).realTime();
    }
    if (box.active()) fadeTo(box.need<Group>(), 0, .5f).delay(.3f).realTime();
    Rays->setActive(true);
    Rays->scale = {};
    scaleTo(*Rays, 1, .4f).realTime();
    turnBy(*Rays, 360, 40).ease(Ease::Linear).endless().realTime();
}

Routine RedChestGifter::offerClaim() {
    constexpr double ArrivalSeconds = .5, ViewSeconds = .9;
    const auto offersAd = [this] { return payout_->canDouble() && GameUtilities::IsRewardedVideoAdReady(); };
    if (payout_->canDouble()) GameUtilities::LoadRewardedAd();
    co_await realSeconds(ArrivalSeconds);
    co_await untilOrAtMost(ViewSeconds, offersAd);
    if (!offersAd()) co_return;
    ClaimButtonParent->object().setActive(true);
    ClaimButtonParent->alpha = 0;
    fadeTo(*ClaimButtonParent, 1, .3f).realTime();
    co_await until([this] { return claimed_; });
    ClaimButtonParent->touchable = false;
    fadeTo(*ClaimButtonParent, 0, .3f).realTime();
}

void RedChestGifter::WatchAds() {
    if (claimed_ || !payout_) return;
    payout_->doubleForAd(WatchAdTypes::RedChestWatchAdReward, *this, [this] {
        if (payout_) rewards_.front()->Show(payout_->rewards().front());
        claimed_ = true;
    });
}

Routine RedChestGifter::flyAway() {
    constexpr double Stagger = .15, FlightSeconds = 1;
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST__SPARKLE_GO_TO_PANEL);
    scaleTo(*Rays, 0, .3f).realTime();
    scaleTo(Header->object(), {0, 1}, .2f).realTime();
    const std::shared_ptr<Payout> payout = std::move(payout_);
    for (size_t i = 0; i < rewards_.size(); i++) {
        RewardView& view = *rewards_[i];
        if (SideDiamondCoinPanel::instance)
            SideDiamondCoinPanel::instance->Move(payout, payout->rewards()[i], view.object().worldPosition());
        view.object().need<Group>().alpha = 0;
        co_await realSeconds(Stagger);
    }
    co_await realSeconds(FlightSeconds - Stagger);
}

void RedChestGifter::Back() { ClaimButtonParent->object().active() ? ClaimReward() : OpenClick(); }

}  // namespace vantorel
