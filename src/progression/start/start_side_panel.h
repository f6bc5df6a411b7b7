// The base of the panels that slide in from the right edge while the start popup is open.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Only the first panel that can open does so, in the order in which they were created, and none does beside a
/// suggested upgrade (see NewLevelPanel::numberOfOpenSidePanels).
class StartSidePanel : public Component {
    COMPONENT(StartSidePanel, Panel, InnerParent)

    Ref<Object> Panel;        // a child, which moves among the open popups while it is shown
    Ref<Object> InnerParent;  // the part of Panel that slides, anchored to the right edge

    bool isOpen() const { return isPanelOn; }
    void Open();
    void Close();

    void onWake() override;

protected:
    virtual bool canOpen() const = 0;
    virtual void fill() = 0;  // called before the panel slides in

private:
    Tween slideTo(float pivot);

    bool isPanelOn = false;  // true from the start of sliding in to the start of sliding out
    Tween slide_;
};

}  // namespace vantorel
