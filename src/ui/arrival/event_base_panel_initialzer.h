// The base of an event's popup, which may open by itself when the player arrives on the map.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/scene/component.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

class EventBasePanelInitialzer : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(EventBasePanelInitialzer)

    /// Returns the event's name for analytics.
    virtual std::string GetEventCode() const = 0;

    /// Call it when the event has something to show. It queues the popup if there is room, except on a truck's first
    /// level.
    virtual void AddEventInAutoOpen();
    /// An override must call this, and then open its popup.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override { panelCloseCall = closeCallback; }

    Date eventTime;  // when the popup last opened
    bool isPanelOpen = false;

protected:
    // A subclass calls these when its popup opens and when it has closed.
    void OpenPanel();
    void ClosePanel();

private:
    std::function<void()> panelCloseCall;
    bool isAdded = false;
};

}  // namespace vantorel
