// Runs callbacks when the player touches the screen anywhere. Tooltips use it to close.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

class InputTouchDetector : public Component {
    COMPONENT(InputTouchDetector)
    ACTIONS(CallAction)

    /// The action stays until its owner is destroyed or unregisters. A second action replaces the owner's first.
    void RegisterTouchAction(const Mortal& owner, std::function<void()> action);
    void UnRegisterTouchAction(const Mortal& owner) { touched_.leave(owner); }
    void CallAction() { touched_.raise(); }

    void onUpdate(float) override;

private:
    Signal<> touched_;
};

}  // namespace vantorel
