/*
 * Lists the popups that the templates declare, and follows the live ones while scenes are built.
 * Both sides name a declaration by the same file and line, so what was opened can be compared with
 * what exists. The tracker learns of a popup only when its component is declared, and top() then
 * works out from one call to the next which have opened or closed.
 */
#include "playtest/gallery/popup_tracker.h"

#include <algorithm>
#include <utility>

#include "engine/loading/scene_builder.h"
#include "engine/scene/game.h"
#include "playtest/gallery/layout_check.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {
namespace {

bool isPopup(const Element& element) {
    // Walks up the base types, so that a popup type derived from either of the two counts too.
    for (const ComponentType* type = element.type; type; type = type->base)
        if (type == &PopOpenCloseAnim::componentType() || type == &OtherPopup::componentType()) return true;
    return false;
}

std::string location(const Element& element) { return element.file + ":" + std::to_string(element.line); }

void collectDefinitions(const Element& element, std::vector<std::string>& definitions) {
    if (isPopup(element)) definitions.push_back(location(element));
    for (const Element& inner : element.inner) collectDefinitions(inner, definitions);
}

/// Turns "templates/ui/quit.xml" into "ui-quit".
std::string templateName(const std::string& file) {
    // Without a slash, find gives npos and adding 1 wraps to 0, so the name starts at the
    // beginning.
    const size_t begin = file.find('/') + 1;
    std::string name = file.substr(begin, file.rfind('.') - begin);
    std::ranges::replace(name, '/', '-');
    return name;
}

bool isOpen(const PopupTracker::Popup& popup) {
    const auto* animated = dynamic_cast<const PopOpenCloseAnim*>(popup.component.get());
    // Only a PopOpenCloseAnim has a flag of its own; for other popups being drawn is enough.
    return (!animated || animated->isPopupOn) && isDrawn(popup.panel());
}

}  // namespace

std::vector<std::string> popupDefinitions() {
    SceneFiles files;
    std::vector<std::string> definitions;
    for (const std::string& file : SceneFiles::listTemplates())
        collectDefinitions(files.get(file, "object"), definitions);
    return definitions;
}

Object& PopupTracker::Popup::panel() const {
    const auto* animated = dynamic_cast<const PopOpenCloseAnim*>(component.get());
    return animated && animated->MyPanel ? *animated->MyPanel : component->object();
}

PopupTracker::PopupTracker() {
    state<SceneBuilderEvents>().componentDeclared.listen(*this, [this](Component& component, const Element& element) {
        if (!isPopup(element)) return;
        // One component can be declared by several elements. They share an entry, which collects
        // each location, and a template's name replaces an earlier one.
        auto popup = std::ranges::find_if(popups_, [&](const Popup& known) { return known.component == &component; });
        if (popup == popups_.end()) popup = popups_.insert(popup, Popup{&component, {}, {}});
        if (popup->name.empty() || element.file.starts_with("templates/")) popup->name = templateName(element.file);
        popup->definitions.push_back(location(element));
    });
}

const PopupTracker::Popup* PopupTracker::top() {
    // The Ref is empty once its component is gone; this must come before isOpen, which uses the
    // component.
    std::erase_if(popups_, [](const Popup& popup) { return !popup.component; });
    const Popup* last = nullptr;
    for (Popup& popup : popups_) {
        if (!isOpen(popup)) {
            popup.opening = 0;
            continue;
        }
        // If A opens as 1 and B as 2, B is on top. When B closes and opens again it gets 3. A
        // popup that does so between two calls keeps its old number.
        if (popup.opening == 0) popup.opening = ++openings_;
        if (!last || popup.opening > last->opening) last = &popup;
    }
    return last;
}

}  // namespace vantorel
