// What isn't wanted flies into the dustbin, one thing after the other.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// On every slot and plate whose food can be thrown away.
class Dustbin_Mover : public Component {
    COMPONENT(Dustbin_Mover, isTrowingOnlyItem)

    bool isTrowingOnlyItem = false;  // the first child flies, the object stays
    bool isWaiting = false;          // for its flight: until it is over nothing can be put here or served from here

    void MoveToDustbinCall(std::function<void()> thrown = {});
};

/// On the dustbin. Who comes while something flies waits for its turn.
class ThrowInDustbin : public Component {
    COMPONENT(ThrowInDustbin, lid)

    static inline Ref<ThrowInDustbin> instance;

    Ref<Animator> lid;  // claps when something falls in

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
        int index = 0, order = 0;  // where it was
        Vec2 position{}, scale{};
        float rotation = 0;
        Vec2 start{};    // in the world
        float part = 0;  // of the way
    };
    void takeOff(Dustbin_Mover&);
    void land();
    std::vector<Throw> waiting_;  // the first one flies
    std::optional<Flight> flight_;
};

}  // namespace vantorel
