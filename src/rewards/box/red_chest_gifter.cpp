/*
 * Presents a payout step by step: a box drops in and opens, the rewards spread out, an ad may
 * double them, and they fly to their balances. Show() stores the payout and starts run(), which
 * awaits these steps in order and finally destroys the popup. The routines pause on opened_ and
 * claimed_ until the player acts. rewards_ keeps the order of the payout's rewards, so one index
 * serves both. Once flyAway() has taken the payout, payout_ is empty.
 */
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
#include "rewards/box/reward_box_look.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/reward_sprite_controller.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(RedChestGifter)

namespace {

/// Draws attention to a button or a label.
void pulse(Object& thing) {
    Sequence(thing)
        .append(scaleTo(thing, 1.06f, .1f))
        .append(scaleTo(thing, 1, .1f))
        .wait(.1f)
        .append(scaleTo(thing, 1.06f, .1f))
        .append(scaleTo(thing, 1, .1f))
        .wait(1)
        .endless()
        .realTime();
}

}  // namespace

void RedChestGifter::Show(std::shared_ptr<Payout> payout) {
    payout_ = std::move(payout);
    object().need<OtherPopup>().AddThisPopup(false);
    stopLevelClock(*this);
    // Only coins and diamonds are shown from the start, because all balances together would cover the box.
    std::vector<RewardDataType> money = payout_->rewards();
    // Filters a copy, so the payout keeps all its rewards.
    std::erase_if(money, [](const RewardDataType& reward) {
        return !std::ranges::count(RewardSpriteController::CoinsAndDiamonds, reward.rewardType);
    });
    // The popup is the owner of the hold, so the balances are released when it is destroyed.
    if (SideDiamondCoinPanel::instance) SideDiamondCoinPanel::instance->holdBalances(money, *this);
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
    // Starts fully transparent in the colour of the usual veil, then fades in.
    BlackPanel->colour = OpenPopupContainer::instance->veil.faded(0);
    fadeTo(*BlackPanel, VeilAlpha, .2f).realTime();
    if (!payout_->source.header.empty()) Header->text = GetLocalizedString(payout_->source.header);
    Header->object().scale = {0, 1};
    scaleTo(Header->object(), 1, .3f).ease(Ease::OutBack).realTime();

    // Without a box the rewards appear at once. box_ then stays null, which layOut() checks.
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
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOX_IN);
    const RewardBoxLook look = lookOf(payout_->source.box);
    box_ = &createRewardBox(payout_->source.box, *BoxParent);
    // Waits for the length of the appearing animation, so that idling doesn't cut it short.
    co_await realSeconds(box_->length(look.appears));
    box_->play(look.idles);
    ChestTrailParticles->play();
    TapToOpenButton->setActive(true);
    pulse(TapToOpenButton->need("Label"));
}

Routine RedChestGifter::open() {
    const RewardBoxLook look = lookOf(payout_->source.box);
    const float seconds = box_->length(look.opens);
    SoundManager::PlayGameplayAudios(look.sound);
    if (payout_->source.box == RewardBoxType::VaruDelivery_Box1)
        afterReal(*this, seconds / 2, [] { SoundManager::PlayGameplayAudios(RewardSounds::VARU_DELIVERY_TAP_OPEN); });
    // Switched off before the opening animation, so the button can't be tapped during it.
    TapToOpenButton->setActive(false);
    ChestTrailParticles->stop();
    box_->play(look.opens);
    co_await realSeconds(seconds);
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOK_OPEN_WITH_SPARKLE);
    TresureyBoom->play();
}

void RedChestGifter::layOut() {
    constexpr int InRow = 6;
    const auto& rewards = payout_->rewards();
    // Rounds up to rows of at most 6, then spreads the rewards evenly: 7 rewards give 2 rows and 4
    // columns, so 4 and 3 instead of 6 and 1. The minimum of 1 prevents a division by zero when
    // there are no rewards.
    const size_t rows = std::max<size_t>(1, (rewards.size() + InRow - 1) / InRow);
    RewardParent->need<Layout>().columns = int((rewards.size() + rows - 1) / rows);
    const size_t count = rewards.size();
    const float wanted = count == 1 ? 1.4f : count <= 3 ? 1.2f : count <= 4 ? 1 : count <= 8 ? .9f : .8f;
    // More rows force a smaller size. With 13 rewards there are 3 rows, so the wanted .8 is cut to
    // about .67.
    const float size = std::min(wanted, 2.f / float(rows));
    RewardParent->scale = {size, size};
    for (const RewardDataType& reward : rewards) {
        rewards_.emplace_back(&create("rewards/reward", *RewardParent).need<RewardView>());
        rewards_.back()->Show(reward);
    }
    // The layout must be applied now, because the loop below reads the final places as the ends of
    // the jumps.
    layoutNow(*RewardParent);

    for (const auto& view : rewards_) {
        constexpr float Seconds = .5f;
        Object& shown = view->object();
        shown.scale = {};
        scaleTo(shown, 1, Seconds).ease(Ease::OutBack).realTime();
        if (!box_) continue;
        // The final place has to be read before the reward is moved to the box, from where it
        // jumps back.
        const Vec2 place = shown.worldPosition();
        shown.setWorldPosition(box_->object().worldPosition());
        jumpTo(shown, place, .5f, Seconds).realTime();
    }
    if (box_) fadeTo(box_->object().need<Group>(), 0, .5f).delay(.3f).realTime();
    Rays->setActive(true);
    Rays->scale = {};
    scaleTo(*Rays, 1, .4f).realTime();
    turnBy(*Rays, 360, 40).ease(Ease::Linear).endless().realTime();
}

Routine RedChestGifter::offerClaim() {
    constexpr double ArrivalSeconds = .5, ViewSeconds = .4;
    const auto offersAd = [this] { return payout_->canDouble() && GameUtilities::IsRewardedVideoAdReady(); };
    // Loading begins before the waits, to give the ad time to become ready.
    if (payout_->canDouble()) GameUtilities::LoadRewardedAd();
    co_await realSeconds(ArrivalSeconds);
    // The rewards are shown for .5 s, then the ad has up to .4 s more. If none is ready by then,
    // the offer is skipped and the rewards fly off.
    co_await untilOrAtMost(ViewSeconds, offersAd);
    if (!offersAd()) co_return;
    ClaimButtonParent->object().setActive(true);
    ClaimButtonParent->alpha = 0;
    fadeTo(*ClaimButtonParent, 1, .3f).realTime();
    pulse(*ClaimWithAdAmountButton);
    // Has no time limit, so the popup stays until claimed_ is set.
    co_await until([this] { return claimed_; });
    ClaimButtonParent->touchable = false;
    fadeTo(*ClaimButtonParent, 0, .3f).realTime();
}

void RedChestGifter::WatchAds() {
    // Ignores taps after the claim, or once flyAway() has emptied payout_.
    if (claimed_ || !payout_) return;
    payout_->doubleForAd(WatchAdTypes::RedChestWatchAdReward, *this, [this] {
        // Refreshes only the first reward's view. The payout is tested again because this callback
        // runs later.
        if (payout_) rewards_.front()->Show(payout_->rewards().front());
        // Lets offerClaim() continue.
        claimed_ = true;
    });
}

Routine RedChestGifter::flyAway() {
    constexpr double Stagger = .15, FlightSeconds = 1;
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST__SPARKLE_GO_TO_PANEL);
    scaleTo(*Rays, 0, .3f).realTime();
    scaleTo(Header->object(), {0, 1}, .2f).realTime();
    // Each flight gets a share of this pointer, so the payout outlives the popup if a flight is
    // still under way.
    const std::shared_ptr<Payout> payout = std::move(payout_);
    for (size_t i = 0; i < rewards_.size(); i++) {
        RewardView& view = *rewards_[i];
        if (SideDiamondCoinPanel::instance)
            SideDiamondCoinPanel::instance->Move(payout, payout->rewards()[i], view.object().worldPosition());
        // Hides the original while its flying copy takes over. It stays in the layout, so the
        // others keep their places.
        view.object().need<Group>().alpha = 0;
        co_await realSeconds(Stagger);
    }
    // The last reward has already had .15 s in the loop, so this wait completes its full second.
    // Its pop and flight take .85 s, so it lands before the popup fades.
    co_await realSeconds(FlightSeconds - Stagger);
}

// The back key follows the current step: it claims while the claim button is active, and otherwise
// acts as a tap on the box.
void RedChestGifter::Back() { ClaimButtonParent->object().active() ? ClaimReward() : OpenClick(); }

}  // namespace vantorel
