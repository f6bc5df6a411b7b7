// Who a figure is: one template of parts dressed as any of the people that are drawn.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

class Person : public Component {
    COMPONENT(Person, drawing, colours, wears)
    ACTIONS(dress)

public:
    std::string drawing = "customer_woman";
    std::string colours;             // exchanged ones: "C98A5E>FFE0C0,AE6C42>FBC49A"
    std::vector<std::string> wears;  // of "glasses", "beard" and "cap", where the drawing has them

    void onWake() override { dress(); }
    /// Gives every part its picture. Those that this person lacks are hidden.
    void dress();
};

}  // namespace vantorel
