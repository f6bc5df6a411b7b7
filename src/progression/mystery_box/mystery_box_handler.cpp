/*
 * Shows the state of the mystery box and lets the player empty it. The keys and rewards live in
 * MysteryBoxStaticData; this popup redraws itself from there on opening and whenever keysChanged
 * is raised. Claim and WatchAds both end in give, which pays first and closes the popup through
 * the Shown it gets back.
 */
#include "progression/mystery_box/mystery_box_handler.h"

#include "core/services/rewarded_ad.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/map/auto_open_level_panel.h"
#include "progression/mystery_box/mystery_box_static_data.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MysteryBoxHandler)

namespace {

using MysteryBox = MysteryBoxStaticData;

const Setting<bool> OpensOnArrival("progression.mysteryBoxOpens", false,
                                   "Opens a full mystery box when the player arrives on the map.");

}  // namespace

void MysteryBoxHandler::start() {
    MysteryBox::start();
    // The setting is tested first, because CheckMysteryBoxAvailability resets the count of started
    // levels when it returns true. While the setting is off, that count is left alone.
    state<ArrivalPanels>().addPopup<MysteryBoxHandler>(
        ArrivalPlace::DailyHour, [] { return OpensOnArrival.get() && MysteryBox::CheckMysteryBoxAvailability(); });
}

void MysteryBoxHandler::onCreated() {
    MysteryBox::keysChanged().listen(*this, [this] { SetProgress(); });
}

void MysteryBoxHandler::onOpening() {
    MysteryBox::noteOpened();
    fixedRewards->show(MysteryBox::FixedRewardList());
    SetProgress();
    showSurprises();
    offerAd();
}

void MysteryBoxHandler::SetProgress() {
    const int count = MysteryBox::GetKeyCount();
    // With 2 keys, keys[0] and keys[1] are lit, the bar is at 2/3 and the text reads 2 / 3.
    for (size_t i = 0; i < keys.size(); i++) keys[i]->setActive(int(i) < count);
    progressBar->amount = float(count) / float(MysteryBox::totalKeyStorageValue);
    progressText->text = std::to_string(count) + " / " + std::to_string(MysteryBox::totalKeyStorageValue);
    progressTextInPanel->text = MysteryBox::textInPanel();
    box->play(MysteryBox::isFull() ? "Full" : "Locked");
    claimButton->setActive(MysteryBox::isFull());
    playButton->setActive(!MysteryBox::isFull());
    // Only offerAd turns this button on, so onOpening has to call SetProgress before it.
    watchAdButton->setActive(false);
}

// Loops without an end of its own. The index wraps around, so with three rewards the fifth turn (i
// = 4) shows rewards[1]. The list must not be empty, as its size is the divisor.
Routine MysteryBoxHandler::showSurprises() {
    constexpr double Seconds = 1.1;
    for (size_t i = 0;; i++) {
        const auto& rewards = MysteryBox::RandomRewardList();  // a downloaded table may replace it meanwhile
        surprise->picture = service<RewardCatalogue>().GetRewardSprite(rewards[i % rewards.size()].rewardType);
        surprise->object().scale = {.7f, .7f};
        scaleTo(surprise->object(), 1, .25f).ease(Ease::OutBack).realTime();
        co_await realSeconds(Seconds);
    }
}

Routine MysteryBoxHandler::offerAd() {
    // An ad is offered with 1 or 2 keys, not for an empty or a full box. The test is repeated
    // after the wait, since the count may have changed meanwhile.
    const auto misses = [] { return MysteryBox::GetKeyCount() > 0 && !MysteryBox::isFull(); };
    if (!misses()) co_return;
    co_await untilRewardedAdIsReady();
    if (misses()) watchAdButton->setActive(true);
}

void MysteryBoxHandler::Claim() {
    if (MysteryBox::isFull()) give(this);
}

void MysteryBoxHandler::WatchAds() {
    // The callback holds a Ref instead of a bare pointer, because the popup may be gone when the
    // ad ends. In that case give still pays and merely skips the closing.
    watchAdFor(WatchAdTypes::MysteryBoxRewards, [panel = Ref(this)] { give(panel); });
}

void MysteryBoxHandler::give(Ref<MysteryBoxHandler> panel) {
    const Shown shown = MysteryBox::GiveReward();
    if (panel) shown->listen(*panel, [panel] { panel->ClosePanel(); });
}

void MysteryBoxHandler::CloseMysteryBoxOpenLevelPanel() {
    ClosePanel();
    AutoOpenLevelPanel::instance->Play();
}

void MysteryBoxHandler::ShowInfo() {
    showRewardInfo(
        surprise->object(),
        {.text = translatable("You get one of these:"), .rewards = MysteryBox::RandomRewardList(), .isChoice = true});
}

}  // namespace vantorel
