/*
 * Uses one street object in two places. On the map it hands the camera to the panning script and
 * starts the view at the first dusty area; in a level it hides the buttons, turns on the mist and
 * shrinks itself to a backdrop. Both paths first reload the stored model of each area.
 */
#include "events/solo/build_up/buildup_event_build_area_controller.h"

#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "events/solo/build_up/buildup_event_street.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventBuildAreaController)

void BuildupEventBuildAreaController::onWake() { firstWins(Instance, *this); }

void BuildupEventBuildAreaController::showModels() {
    // Ids start at 1 and model() subtracts 1, so id 3 reads entry 2. A model list shorter than
    // TotalAreas makes at() throw.
    for (int id = 1; id <= BuildupEventStreet::TotalAreas(); id++) UndoCurrentAnimation(id);
}

void BuildupEventBuildAreaController::showOnMap(Object& camera) {
    showModels();
    updateThumbs();
    mapCamera->cam = &camera;
    mapCamera->setEnabled(true);
    mapCamera->SetCameraBounds(cameraBoundStart, cameraBoundEnd);
    const int next = BuildupEventStreet::dustyArea();
    // Without a positive id from dustyArea there is no button to aim at, and the view starts at x
    // = 0.
    mapCamera->PanCamera(next > 0 ? GetThumbTransform(next).worldPosition().x : 0);
}

void BuildupEventBuildAreaController::SpawnInGameplay() {
    constexpr int BehindCustomers = -50;
    showModels();
    Canvas& canvas = buildArea->need<Canvas>();
    canvas.layer = {};  // that of the kitchen's sprites
    canvas.order = BehindCustomers;
    canvasButtons->setActive(false);
    mist->setActive(true);
    buildArea->setActive(true);
    object().position = {0, 2};
    object().scale = {.5f, .5f};
}

void BuildupEventBuildAreaController::updateThumbs() {
    for (const auto& thumb : thumbScripts) thumb->UpdateButtonStatus();
}

void BuildupEventBuildAreaController::UndoCurrentAnimation(int id) {
    model(id).ChangeModel(BuildupEventStreet::GetStatus(id));
}

Tween BuildupEventBuildAreaController::focus(int id, float seconds) {
    return mapCamera->FocusCameraToButton(GetThumbTransform(id).worldPosition().x, seconds);
}

}  // namespace vantorel
