// Switches the main screen between the map and the street of the build-up event.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The event's start check creates it on the map, with the template events/build_up/screen.
class BuildupEventController : public Component {
    COMPONENT(BuildupEventController, UI_Objects, streetParent)
    ACTIONS(OnUIButton_Clicked, OnBackToLevelScreen)

    static inline Ref<BuildupEventController> Instance;

    Ref<Object> UI_Objects;    // what floats over the street
    Ref<Object> streetParent;  // the street is created here at the first visit

    /// Opens the street, or first offers to download it.
    void OnUIButton_Clicked();
    /// Opens the street after one of the event's levels, and shows the moon that the player has won.
    void OpenBuildAreaForcely();
    /// Returns to the map, unless something holds the camera.
    void OnBackToLevelScreen();

    /// While an owner holds the camera, the player can neither pan nor leave the street. A destroyed owner lets go.
    void BlockCameraMovement(const Mortal& owner);
    void UnblockCameraMovement(const Mortal& owner);
    /// Lets go of the camera after the start popup of a level.
    void UnblockCameraMovement() { UnblockCameraMovement(*this); }

    /// Shows how an area is built that was just paid for, and then lets the player choose a model.
    Routine showUpgrade(int areaId);

    void onWake() override;

private:
    void enter();
    Routine SetUpBuildArea();
    void ShowBuildAreaScreen(bool show);
    Routine leave();
    Routine greet();
    Routine playTutorials();

    bool isLoadingProcess = false, arrivalWaits_ = false;
    Vec2 cam_DefaultPos;  // where the map's camera was when the player left the map
};

/// Holds the street's camera for as long as it lives.
struct CameraBlock : Mortal {
    CameraBlock() { BuildupEventController::Instance->BlockCameraMovement(*this); }
};

}  // namespace vantorel
