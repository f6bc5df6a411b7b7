// Keeps a tap from a button that has just come to the place of another one.
#pragma once
#include <string>
#include <vector>

#include "engine/input/recent_buttons.h"
#include "engine/ui/button.h"

namespace engine {

/// Add it to the object in which buttons replace each other, such as "Reject" and "Add" in a player's row, or those of
/// two panels. The new one then ignores taps for .3 s, and for the player's reaction time unless her own tap has
/// brought it at once: another player or the server's answer may change it while her finger is on its way.
class ReplacedButtons : public Component, public MovingContent {
    COMPONENT(ReplacedButtons)

    bool hasJustChanged(Vec2 position) const override;
    std::string entryOf(const Object& part) const override;  // that of the list around it

    void onEnable() override { places_.clear(); }
    void onLateUpdate(float) override;

private:
    struct Place {
        Ref<Button> button;
        bool isShown;
        double since = -1e9;  // real time; long ago if it was so when this object appeared
        bool byOwnTap = false;
    };
    const MovingContent* outer() const;
    std::vector<Place> places_;
};

/// Add it to what appears over other things to tap, such as a question that waits for the server's answer. Its buttons
/// ignore taps for the player's reaction time.
class NewButtons : public Component, public MovingContent {
    COMPONENT(NewButtons)

    bool hasJustChanged(Vec2 position) const override;
    std::string entryOf(const Object&) const override { return ""; }

    void onEnable() override;

private:
    double shownAt_ = 0;  // real time
};

}  // namespace engine
