/*
 * Slides a group of balances in and out according to what follow() finds on each call. Waking
 * stores the open position, moves the drawer away and hides its balances. While it is open, newly
 * wanted balances are added, but none is hidden until the whole drawer has closed.
 */
#include "rewards/balances/balance_drawer.h"

#include "engine/loading/scenes.h"
#include "engine/scene/object.h"
#include "engine/view/layout.h"
#include "levelplay/customers/level_view.h"
#include "rewards/balances/reward_target.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(BalanceDrawer)

namespace {

/// In a tall window, popups grow into the room at their sides. The room above them is free, except in a level.
bool isOverLargePopup() {
    return levelView().isTall() && OpenPopupContainer::GetOpenPopupCount() > 0 && state<Scenes>().name() != "gameplay";
}

}  // namespace

void BalanceDrawer::onWake() {
    restPosition_ = object().position;
    object().position += away;
    for (Object* balance : object().children()) balance->setActive(false);
}

void BalanceDrawer::follow(bool all, bool hidden) {
    constexpr float SlideSeconds = .15f;
    bool wanted = false;
    if (!hidden) {
        for (auto* balance : object().allInChildren<RewardTarget>(true)) {
            if (!balance->wanted.held() && (!all || balance->onlyArriving)) continue;
            balance->object().setActive(true);
            wanted = true;
        }
    }
    // Only a change starts a slide, so calling this every frame doesn't restart the motion.
    if (wanted == open_) return;
    open_ = wanted;
    const bool isRaised = open_ && raise > 0 && isOverLargePopup();
    const Vec2 place = restPosition_ + Vec2{0, isRaised ? raise : 0};
    // A closing drawer keeps its arrangement, so the balances don't jump while they slide out.
    if (open_ && raise > 0) object().need<Layout>().kind = isRaised ? Layout::Kind::Row : Layout::Kind::Column;
    sliding_.kill();
    sliding_ = moveTo(object(), open_ ? place : restPosition_ + away, SlideSeconds).realTime();
    if (!open_)
        sliding_.then([this] {
            // Hidden only after the slide, or they would vanish before leaving the screen.
            for (Object* balance : object().children()) balance->setActive(false);
        });
}

}  // namespace vantorel
