// A hand that points at a button when the player does nothing for a while.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Goes on a popup or on an object inside one. The hand is hidden while another popup is open, while a tutorial or a
/// hint points at something, and when the player has turned hints off.
class IdleHand : public Component {
    COMPONENT(IdleHand, idleHandObj, timeAfterShowHint)

    Ref<Object> idleHandObj;
    float timeAfterShowHint = 6;  // seconds without a touch

    void onEnable() override;
    void onUpdate(float) override;

private:
    bool isWanted() const;
    void wait();
    double showAt_ = 0;
};

}  // namespace vantorel
