// Tells when the player touches the screen, wherever that is: tooltips close then.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

class InputTouchDetector : public Component {
    COMPONENT(InputTouchDetector)
    ACTIONS(CallAction)

    /// Until the owner dies or unregisters. Each has one action: a later one takes the place of the first.
    void RegisterTouchAction(const Mortal& owner, std::function<void()> action);
    void UnRegisterTouchAction(const Mortal& owner) { touched_.leave(owner); }
    void CallAction() { touched_.raise(); }

    void onUpdate(float) override;

private:
    Signal<> touched_;
};

}  // namespace vantorel
