// Knows which popups the templates define, and which one the player is looking at.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Every popup component in assets/templates, as "templates/ui/quit.xml:2".
std::vector<std::string> popupDefinitions();

/// Create it before the scenes whose popups it should know.
class PopupTracker : public Mortal {
public:
    struct Popup {
        Ref<Component> component;
        std::string name;                      // "ui-quit", after its file
        std::vector<std::string> definitions;  // its own, and those of the templates it is based on
        int opening = 0;                       // higher for popups that opened later; 0 while it is closed

        Object& panel() const;
    };

    PopupTracker();

    /// The open popup that opened last, or null. Call it every frame; the pointer lasts until the next frame.
    const Popup* top();

private:
    std::vector<Popup> popups_;
    int openings_ = 0;
};

}  // namespace vantorel
