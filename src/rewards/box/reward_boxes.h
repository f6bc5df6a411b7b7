// Shows payouts. Boxes are queued and open one at a time; rewards with a `flyFrom` fly immediately.
#pragma once
#include <deque>
#include <memory>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "rewards/payout.h"

namespace vantorel {

class RedChestGifter;

class RewardBoxes : public Component {
    COMPONENT(RewardBoxes)

    static inline Ref<RewardBoxes> instance;

    void Show(std::shared_ptr<Payout>);
    bool isShowing() const { return open_ || !waiting_.empty(); }
    Holds otherShows;  // while held, no further box opens

    void onWake() override;
    void onUpdate(float) override;

private:
    Routine flyFrom(std::shared_ptr<Payout>, Vec2 start);

    std::deque<std::shared_ptr<Payout>> waiting_;
    Ref<RedChestGifter> open_;
};

/// Stops the clock of a running level until the owner is destroyed, so that rewards over the level cost no time.
void stopLevelClock(const Mortal& owner);

}  // namespace vantorel
