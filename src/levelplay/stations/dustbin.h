// What isn't wanted flies into the dustbin, one thing after the other.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/animator.h"
#include "engine/component.h"
#include "engine/object.h"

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
    COMPONENT(ThrowInDustbin)

    static inline Ref<ThrowInDustbin> instance;

    void MoveToDust(Dustbin_Mover&, std::function<void()> thrown);

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    struct Throw {
        Ref<Dustbin_Mover> what;
        std::function<void()> thrown;
    };
    std::vector<Throw> waiting_;
};

}  // namespace vantorel
