/*
 * Sends a payout one of two ways: with a start object its rewards fly at once, otherwise it waits
 * in a queue. The frame update opens the next box only when no box is open, nothing holds
 * `otherShows` and no scene is loading.
 */
#include "rewards/box/reward_boxes.h"

#include <utility>

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/red_chest_gifter.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(RewardBoxes)

void RewardBoxes::onWake() { firstWins(instance, *this); }

void RewardBoxes::Show(std::shared_ptr<Payout> payout) {
    // Nothing to show: once the last holder lets go of the payout, its destructor raises the
    // signal that ends the show.
    if (payout->rewards().empty()) return;
    if (const Ref<Object>& start = payout->source.flyFrom)
        flyFrom(std::move(payout), start->worldPosition());
    else
        waiting_.push_back(std::move(payout));
}

Routine RewardBoxes::flyFrom(std::shared_ptr<Payout> payout, Vec2 start) {
    constexpr double Stagger = .15;
    // The routine sleeps between rewards, so it walks through its own copy, which a doubling in
    // the meantime can't change.
    const std::vector<RewardDataType> rewards = payout->rewards();
    for (const RewardDataType& reward : rewards) {
        SideDiamondCoinPanel::instance->Move(payout, reward, start);
        co_await realSeconds(Stagger);
    }
}

void RewardBoxes::onUpdate(float) {
    const auto& loader = Sceneloader::instance;
    if (open_ || waiting_.empty() || otherShows.held() || state<Scenes>().loading() ||
        (loader && loader->isSceneLoading))
        return;
    // Leaves the queue before the popup check, so a scene without popups releases the payout and
    // doesn't block those behind it.
    const std::shared_ptr<Payout> next = std::move(waiting_.front());
    waiting_.pop_front();
    const auto& popups = OpenPopupContainer::instance;
    if (!popups) return;  // this scene can't show popups; the rewards are stored anyway
    open_ = &create("rewards/reward_box", *popups->popupParent).need<RedChestGifter>();
    open_->Show(next);
}

void stopLevelClock(const Mortal& owner) {
    if (state<Scenes>().name() == "gameplay") game().clock.holds.take(owner);
}

}  // namespace vantorel
