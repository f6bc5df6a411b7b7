#include "social/teams/loader_controller.h"

#include "engine/scene/routine.h"
#include "ui/popups/common_loading_object.h"

namespace vantorel {
namespace {

void setSpinner(bool shown) {
    if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->SetLoading(shown);
}

}  // namespace

void LoaderController::On() {
    if (isActive) return;
    isActive = true;
    setSpinner(true);
    afterReal(*this, MaxLoadSeconds, [this] { Off(); });
}

void LoaderController::Off() {
    if (!isActive) return;
    isActive = false;
    setSpinner(false);
}

}  // namespace vantorel
