// Lets the player choose one of three models for an area of the build-up event's street. The street stays in view, and
// shows each model at once.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"

namespace vantorel {

class BuildupEventSelectionPopup : public Component {
    COMPONENT(BuildupEventSelectionPopup, popup, areaIcons, borderImages, selectionButtons, uiButtons, normalSprite,
              selectedSprite)
    ACTIONS(ChangeAnimation, OkButtonClicked, CancelButtonClicked)

    static inline Ref<BuildupEventSelectionPopup> instance;

    Ref<Object> popup;
    std::vector<Ref<Image>> areaIcons, borderImages;  // of the models 1 to 3
    std::vector<Ref<Object>> selectionButtons;        // the same
    std::vector<Ref<Object>> uiButtons;               // OK and cancel
    PictureName normalSprite, selectedSprite;         // for the borders

    /// Does nothing for an area that isn't built.
    void OpenPopup(int areaID);
    /// Centres an area in the part of the screen that the popup leaves free.
    void lookAt(int areaID);

    void ChangeAnimation(int model);  // shows a model without storing it
    void OkButtonClicked();
    void CancelButtonClicked();

    void onWake() override;

private:
    void select(int model);
    void playEntrance();
    void glideTo(Vec2 position);
    void ClosePanel();

    int areaIdShowing = 0;  // 0 while it is closed
    int currentSelectedModel = 0;
    std::vector<Vec2> defaultpos;  // of the selection buttons
    Tween gliding_;                // of the camera
};

}  // namespace vantorel
