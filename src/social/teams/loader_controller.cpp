/*
 * Switches the common loading object and isActive together; an On() that takes effect replaces the
 * planned Off() of an earlier one, which would otherwise end the new showing too soon.
 */
#include "social/teams/loader_controller.h"

#include "ui/popups/common_loading_object.h"

namespace vantorel {

void LoaderController::On() {
    if (isActive) return;
    isActive = true;
    if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->showFor(MaxLoadSeconds);
    hiding_.stop();  // that of an earlier request
    hiding_ = afterReal(*this, MaxLoadSeconds, [this] { Off(); });
}

void LoaderController::Off() {
    if (!isActive) return;
    isActive = false;
    if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->SetLoading(false);
}

}  // namespace vantorel
