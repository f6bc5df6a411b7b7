/*
 * Previews models directly on the street and stores one only on OK. OpenPopup notes the area,
 * hides the other controls and holds the camera; ChangeAnimation swaps the visible model. OK saves
 * the choice, cancel brings the stored model back, and both end in ClosePanel, which releases the
 * camera and shows the controls again. While areaIdShowing is 0, the three button actions do
 * nothing.
 */
#include "events/solo/build_up/buildup_event_selection_popup.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "engine/scene/world.h"
#include "events/solo/build_up/buildup_event_build_area_controller.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_ui.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventSelectionPopup)

namespace {

constexpr float GlideSeconds = .5f, Raised = -1.95f;  // world units

BuildupEventBuildAreaController& street() { return *BuildupEventBuildAreaController::Instance; }

}  // namespace

void BuildupEventSelectionPopup::onWake() {
    firstWins(instance, *this);
    // The resting places are noted once, before playEntrance first moves the buttons. Read later,
    // they could be positions from the middle of an entrance.
    for (const auto& button : selectionButtons) defaultpos.push_back(button->position);
}

void BuildupEventSelectionPopup::lookAt(int areaID) {
    // Raised is negative because a camera that sits 1.95 units lower shows the street higher on
    // the screen, above the popup.
    glideTo({street().GetThumbTransform(areaID).worldPosition().x, Raised});
}

void BuildupEventSelectionPopup::glideTo(Vec2 position) {
    // showUpgrade and OpenPopup both call lookAt, so an earlier glide may still be running and
    // would pull at the same camera.
    gliding_.kill();
    gliding_ = moveTo(*street().mapCamera->cam, position, GlideSeconds).ease(Ease::InOutQuad);
}

void BuildupEventSelectionPopup::OpenPopup(int areaID) {
    const int stored = BuildupEventStreet::GetStatus(areaID);
    if (stored == 0) return DebugClass::DebugErrorMessage("Current Selection is not defined 0");
    areaIdShowing = areaID;
    BuildupEventUI::instance->ShowUIObjects(false);
    lookAt(areaID);
    const auto& icons = BuildupEventStreet::areas().at(size_t(areaID - 1)).uiIcons;
    // Each icon image needs a picture at the same index, and at() throws if the area has fewer.
    for (size_t i = 0; i < areaIcons.size(); i++) areaIcons[i]->picture = icons.at(i);
    select(stored);
    popup->setActive(true);
    object().need<OtherPopup>().AddThisPopup(false);
    BuildupEventController::Instance->BlockCameraMovement(*this);
    playEntrance();
}

void BuildupEventSelectionPopup::playEntrance() {
    constexpr float From = -200, MoveSeconds = .5f, Between = .02f, ScaleSeconds = .2f;
    for (size_t i = 0; i < selectionButtons.size(); i++) {
        Object& button = *selectionButtons[i];
        // An entrance that is still running from an earlier opening would otherwise compete with
        // the new one.
        killTweens(button);
        button.position = {defaultpos[i].x, From};
        moveTo(button, defaultpos[i], MoveSeconds).ease(Ease::OutBack).delay(Between * float(i));
    }
    for (const auto& button : uiButtons) {
        killTweens(*button);
        button->scale = {};
        // OK and cancel wait for the model buttons. With three of those, the last starts at .04
        // and lands at .54 seconds, and these begin to grow at .56.
        scaleTo(*button, 1, ScaleSeconds).delay(MoveSeconds + Between * float(selectionButtons.size()));
    }
}

void BuildupEventSelectionPopup::select(int model) {
    currentSelectedModel = model;
    for (size_t i = 0; i < borderImages.size(); i++)
        borderImages[i]->picture = int(i) + 1 == model ? selectedSprite : normalSprite;
}

void BuildupEventSelectionPopup::ChangeAnimation(int model) {
    if (areaIdShowing == 0 || model == currentSelectedModel) return;
    select(model);
    street().model(areaIdShowing).ChangeModel(model);
}

void BuildupEventSelectionPopup::OkButtonClicked() {
    if (areaIdShowing == 0) return;
    // Copied because ClosePanel sets areaIdShowing to 0, and the routine below still needs both
    // values after that.
    const int area = areaIdShowing, model = currentSelectedModel;
    const bool isNew = BuildupEventStreet::GetStatus(area) != model;
    // The choice is stored only while the event is running.
    if (isNew && BuildupEventStaticVariables::isRunning()) BuildupEventStreet::SaveStatus(area, model);
    ClosePanel();
    if (isNew)
        run(*this, [area, model]() -> Routine {
            // ClosePanel has just dropped the popup's hold on the camera, so the animation takes
            // one of its own.
            const CameraBlock block;
            co_await street().model(area).PlayModelAnimation(model);
        });
}

void BuildupEventSelectionPopup::CancelButtonClicked() {
    if (areaIdShowing == 0) return;
    // Has to come before ClosePanel, which forgets the area.
    street().UndoCurrentAnimation(areaIdShowing);
    ClosePanel();
}

void BuildupEventSelectionPopup::ClosePanel() {
    areaIdShowing = 0;
    popup->setActive(false);
    object().need<OtherPopup>().RemoveThisPopup();
    const MapCamera& panning = *street().mapCamera;
    // Centring an area near the end of the street can carry the camera past the panning bounds. It
    // returns to the nearest x within them and to height 0: with bounds of -10 and 10, a camera at
    // 12 glides to 10.
    glideTo({std::clamp(panning.cam->position.x, panning.startBound, panning.endBound), 0});
    BuildupEventController::Instance->UnblockCameraMovement(*this);
    BuildupEventUI::instance->ShowUIObjects(true);
}

}  // namespace vantorel
