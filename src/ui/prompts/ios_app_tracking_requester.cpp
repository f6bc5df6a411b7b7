/*
 * Removes its object at once on systems other than iOS, and otherwise one real second after the
 * start; the button hides the view right away.
 */
#include "ui/prompts/ios_app_tracking_requester.h"

#include "core/platform.h"
#include "engine/scene/routine.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(IOSApptrackingRequester)

void IOSApptrackingRequester::onWake() {
    if (platform().system != Platform::System::iOS) destroy(object());
}

void IOSApptrackingRequester::RequestAuthorization() {
    view->setActive(false);
    DestroyUI();
}

void IOSApptrackingRequester::DestroyUI() {
    afterReal(*this, 1, [this] { destroy(object()); });
}

}  // namespace vantorel
