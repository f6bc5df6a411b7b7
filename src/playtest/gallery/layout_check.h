// Finds texts and buttons that do not fit where they are shown.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// A text or button that is drawn at this moment.
struct CheckedWidget {
    Ref<Component> component;
    Vec2 centre;  // in reference pixels from the middle of the screen
    /// Whole sentences that name the object; empty when all is well. `fitProblem` is about a text and its own box.
    /// `positionProblem` is about the screen, clips and backgrounds, so it means little while the widget moves.
    std::string fitProblem, positionProblem;
    std::string name;    // of a text: its object's path and its words
    float fontSize = 0;  // of a text, in reference pixels as it is drawn
};

/// Checks every visible text and button. What a ScrollView has scrolled out of sight is not a problem.
std::vector<CheckedWidget> checkLayout();

/// Checks one text, whether it is visible or not.
CheckedWidget checkText(Text&);

/// Whether the object is active and no disabled Canvas hides it.
bool isDrawn(const Object&);

}  // namespace vantorel
