// A touch target without the look or the sound of a button.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/input/input.h"

namespace vantorel {

/// Calls its listeners when a press on its rectangle ends without a drag.
class ButtonClickEvent : public Component, public TouchHandler {
    COMPONENT(ButtonClickEvent)

    void SetAction(const Mortal& owner, std::function<void()> action) { event.listen(owner, std::move(action)); }
    void RemoveAction(const Mortal& owner) { event.leave(owner); }

    Box touchArea() const override { return object().box(); }
    void onRelease(const Touch&) override;
    void draw(Drawing&) override;

private:
    Signal<> event;
};

}  // namespace vantorel
