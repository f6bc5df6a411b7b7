// Base of the panels of events, which may open by themselves when the player arrives at the main screen.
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

    /// Names the event in the reports to analytics.
    virtual std::string GetEventCode() const = 0;

    /// The event runs and has something to show: the panel opens at this arrival, except on a truck's first level.
    virtual void AddEventInAutoOpen();
    /// Overrides call it, and then open their panel.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override { panelCloseCall = closeCallback; }

    Date eventTime;  // of the last opening
    bool isPanelOpen = false;

protected:
    // Each panel tells when it opens and when it has closed.
    void OpenPanel();
    void ClosePanel();

private:
    std::function<void()> panelCloseCall;
    bool isAdded = false;
};

}  // namespace vantorel
