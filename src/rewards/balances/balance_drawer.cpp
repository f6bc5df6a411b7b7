#include "rewards/balances/balance_drawer.h"

#include "engine/scene/object.h"
#include "rewards/balances/reward_target.h"

namespace vantorel {

DEFINE_COMPONENT(BalanceDrawer)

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
    if (wanted == open_) return;
    open_ = wanted;
    sliding_.kill();
    sliding_ = moveTo(object(), open_ ? restPosition_ : restPosition_ + away, SlideSeconds).realTime();
    if (!open_)
        sliding_.then([this] {
            for (Object* balance : object().children()) balance->setActive(false);
        });
}

}  // namespace vantorel
