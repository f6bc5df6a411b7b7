/*
 * Plays the reveal of an event's rewards as one coroutine, from the box's entrance to the flight
 * to the coins. SetRewardInformation checks the rewards, replaces any earlier reveal and starts
 * run, which registers the popup around reveal. The steps of reveal meet the player's taps through
 * screenButtonStatus: waitForTap sets it, ScreenButtonAction resets it to None. popOut and flyAway
 * work on the first rewardCount_ entries of eventRewards, so reveal fills both before either runs.
 * Waits and animations use real time.
 */
#include "events/framework/event_reward_box_manager.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "core/diagnostics/debug_class.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_box_look.h"
#include "rewards/box/reward_sounds.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(EventRewardBoxManager)

namespace {

/// Where the rewards come to rest around the open box.
std::vector<Vec2> openPositions(size_t count) {
    // Two rewards stand 230 units apart on one line. The other layout has three places, and its
    // size is also the limit that SetRewardInformation checks.
    if (count == 2) return {{-115, 0}, {115, 0}};
    return {{-150, 0}, {0, 100}, {150, 0}};
}

}  // namespace

void EventRewardBoxManager::SetRewardInformation(RewardBoxType box, const std::vector<RewardDataType>& rewards) {
    // This check comes before the old reveal is destroyed, so a call with no rewards or with four
    // throws and leaves the current reveal running.
    if (rewards.empty() || rewards.size() > openPositions(0).size())
        throw std::invalid_argument("an event's reward box can't show " + std::to_string(rewards.size()) + " rewards");
    if (instance) destroy(instance->object());
    // The coroutine takes its own copy of the rewards, because it goes on long after this call has
    // returned.
    create("events/reward_box", *OpenPopupContainer::instance->popupParent)
        .need<EventRewardBoxManager>()
        .run(box, rewards);
}

void EventRewardBoxManager::TestCall() {
    if (CheckQNL_STORE::CheckIsTester())
        SetRewardInformation(RewardBoxType::VaruDelivery_Red, {{RewardType::BronzeCard, 1}, {RewardType::Diamond, 5}});
}

void EventRewardBoxManager::onWake() { instance = this; }

void EventRewardBoxManager::ScreenButtonAction() { screenButtonStatus = ScreenButton::None; }

/// The reveal is removed even if it fails, so that it never blocks the player.
Routine EventRewardBoxManager::run(RewardBoxType type, std::vector<RewardDataType> rewards) {
    object().need<OtherPopup>().AddThisPopup(false);
    co_await reveal(type, std::move(rewards));
    object().need<OtherPopup>().RemoveThisPopup();
    destroy(object());
}

Routine EventRewardBoxManager::waitForTap(ScreenButton next) {
    constexpr double Seconds = 3;
    // The button and its label appear only after this wait. The status is set after it too, so a
    // back key pressed during the three seconds doesn't count as the tap.
    co_await realSeconds(Seconds);
    screenButtonStatus = next;
    label->text = GetLocalizedString(next == ScreenButton::TapToOpen ? translatable("Tap to open")
                                                                     : translatable("Tap to Claim!"));
    screenButton->setActive(true);
    co_await until([this] { return screenButtonStatus == ScreenButton::None; });
    screenButton->setActive(false);
}

Routine EventRewardBoxManager::reveal(RewardBoxType type, std::vector<RewardDataType> rewards) {
    constexpr float VeilAlpha = .75f, FadeSeconds = .5f;
    constexpr double FlightSeconds = 1;
    // Starts fully transparent, so that the fade to .75 has no visible jump.
    blackBG->colour = OpenPopupContainer::instance->veil.faded(0);
    fadeTo(*blackBG, VeilAlpha, FadeSeconds).realTime();
    rewardCount_ = rewards.size();
    for (size_t i = 0; i < rewardCount_; i++) eventRewards[i]->Show(rewards[i]);
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOX_IN);
    box_ = &createRewardBox(type, *boxParent);
    co_await waitForTap(ScreenButton::TapToOpen);

    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOK_BOUNCE);
    box_->play("Box Open");
    // This runs beside the wait below. With the default of 1.5 seconds and .5 for the movement,
    // the rewards are in place after 2 seconds, before the 3 seconds of waitForTap are over. A
    // longer WaitTimeTillBoxOpen needs a longer wait there.
    afterReal(*this, WaitTimeTillBoxOpen, [this] { popOut(); });
    co_await waitForTap(ScreenButton::TapToClaim);

    flyAway();
    // flyAway only starts the flight, so this wait must last at least as long as its Seconds. Both
    // are 1 now.
    co_await realSeconds(FlightSeconds);
    co_await fadeTo(box_->object().need<Group>(), 0, FadeSeconds).realTime();
    co_await fadeTo(*blackBG, 0, FadeSeconds).realTime();
}

void EventRewardBoxManager::popOut() {
    constexpr float Seconds = .5f, OpenSize = 1.5f;
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOK_OPEN_WITH_SPARKLE);
    const std::vector<Vec2> places = openPositions(rewardCount_);
    for (size_t i = 0; i < rewardCount_; i++) {
        Object& token = eventRewards[i]->object();
        // Each token starts at the box and then moves to its own place, so it seems to come out of
        // it.
        token.setWorldPosition(box_->object().worldPosition());
        token.setActive(true);
        moveTo(token, places[i], Seconds).realTime();
        scaleTo(token, token.scale * OpenSize, Seconds).ease(Ease::OutBack).realTime();
    }
}

/// All rewards fly to the coins, which slide in for them.
void EventRewardBoxManager::flyAway() {
    constexpr float Seconds = 1, SizeOnArrival = .3f;
    const auto& balances = SideDiamondCoinPanel::instance;
    Ref<RewardTarget> coins = balances ? balances->targetOf(RewardType::Coin) : nullptr;
    // Without a target for coins nothing flies, and reveal still goes on to its fades.
    if (!coins) return;
    coins->wanted.take(*this);
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST__SPARKLE_GO_TO_PANEL);
    for (size_t i = 0; i < rewardCount_; i++) {
        Object& token = eventRewards[i]->object();
        scaleTo(token, SizeOnArrival, Seconds).realTime();
        // The target's position is read at every step, because the panel is still sliding in: at
        // part .5 the token is halfway between its start and where the picture is at that moment.
        // The target is checked again each time, since it may disappear during the flight.
        change(token, 0, 1, Seconds,
               [&token, coins, from = token.worldPosition()](float part) {
                   if (coins) token.setWorldPosition(lerp(from, coins->picture->worldPosition(), part));
               })
            .ease(Ease::InOutSine)
            .realTime()
            .then([&token] { token.setActive(false); });
    }
}

}  // namespace vantorel
