// Gives a figure the look of one character. Figures share a template, and this component swaps its pictures.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

class Person final : public Component {
    COMPONENT(Person, drawing, colours, wears)
    ACTIONS(dress)

public:
    std::string drawing = "customer_woman";
    std::string colours;             // colour swaps: "C98A5E>FFE0C0,AE6C42>FBC49A"
    std::vector<std::string> wears;  // any of "glasses", "beard" and "cap" that the drawing has

    void onWake() override { dress(); }
    /// Sets the picture of each body part, and hides the parts that this character doesn't have.
    void dress();
    Vec2 faceCentre() const;  // in the world
};

}  // namespace vantorel
