// Sends an AdBubble over the map now and then, and hides it while something covers the map.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/view/canvas.h"

namespace vantorel {

/// The remote configuration switches bubbles on, and sets the seconds until the first one. The later ones take 25 s
/// more.
class BubbleAdController : public Component {
    COMPONENT(BubbleAdController, adBubbles, lane)
    ACTIONS(StartBubble, ShowAdBubble, UpdateLayerOnUpradeCanvas)

    std::vector<std::string> adBubbles;  // the names of the templates
    Ref<Group> lane;                     // the bubbles drift along this object

    void StartBubble();  // starts the countdown to the first bubble again
    /// Creates a bubble if an ad is ready and the last bubble is gone. Without an ad it asks for one.
    void ShowAdBubble();
    void UpdateLayerOnUpradeCanvas(bool status) { isUpgradeCanvasOn_ = status; }  // true hides the bubbles

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;
    void onPause(bool paused) override;

private:
    Routine sendBubbles();
    bool isMapCovered() const;

    Routine timing_;
    Ref<Object> lastGeneratedbubble_;
    bool areSideButtonsShown_ = true, isUpgradeCanvasOn_ = false;
};

}  // namespace vantorel
