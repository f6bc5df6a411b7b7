// Throws food into the dustbin, one item at a time.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Goes on every slot and plate whose food can be thrown away.
class Dustbin_Mover : public Component {
    COMPONENT(Dustbin_Mover, isTrowingOnlyItem)

    bool isTrowingOnlyItem = false;  // only the first child flies, and the object stays
    bool isWaiting = false;          // true until the food has landed; blocks adding and serving

    void MoveToDustbinCall(std::function<void()> thrown = {});
};

/// Goes on the dustbin. It queues throws that are requested while another one is in flight.
class ThrowInDustbin : public Component {
    COMPONENT(ThrowInDustbin, lid)

    static inline Ref<ThrowInDustbin> instance;

    Ref<Animator> lid;  // plays when something lands

    void MoveToDust(Dustbin_Mover&, std::function<void()> thrown);

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    struct Throw {
        Ref<Dustbin_Mover> what;
        std::function<void()> thrown;
    };
    struct Flight {
        Ref<Object> thing, home;
        int index = 0, order = 0;  // its sibling index and sorting order before the throw
        Vec2 position{}, scale{};
        float rotation = 0;
        Vec2 start{};        // in world coordinates
        float progress = 0;  // 0 to 1
    };
    void takeOff(Dustbin_Mover&);
    void land();
    Routine finish(Throw);
    std::vector<Throw> waiting_;  // the first entry is in flight
    std::optional<Flight> flight_;
};

}  // namespace vantorel
