// The street of the build-up event. It arrives with the event's pack as the template buildevent/area.
//
// The map shows it in its own size, and a level of the event shows it behind the truck at half that size.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "events/solo/build_up/build_event_area_model.h"
#include "events/solo/build_up/build_event_thumb_script.h"
#include "progression/map/map_camera.h"

namespace vantorel {

/// Areas are counted from 1.
class BuildupEventBuildAreaController : public Component {
    COMPONENT(BuildupEventBuildAreaController, buildArea, canvasButtons, mist, buildAreaModels, thumbScripts, mapCamera,
              cameraBoundStart, cameraBoundEnd)

    static inline Ref<BuildupEventBuildAreaController> Instance;

    Ref<Object> buildArea;      // all that can be seen
    Ref<Object> canvasButtons;  // the areas' buttons
    Ref<Object> mist;           // fades the street behind the customers of a level
    std::vector<Ref<BuildEventAreaModel>> buildAreaModels;
    std::vector<Ref<BuildEventThumbScript>> thumbScripts;
    Ref<MapCamera> mapCamera;  // switched off in a level
    float cameraBoundStart = 0, cameraBoundEnd = 0;

    /// Lets the player pan the map's camera over the street, beginning at the first dusty area.
    void showOnMap(Object& camera);
    void SpawnInGameplay();
    void ShowArea(bool shown) { buildArea->setActive(shown); }
    void ShowThumbs(bool shown) { canvasButtons->setActive(shown); }

    BuildEventAreaModel& model(int id) const { return *buildAreaModels.at(size_t(id - 1)); }
    Object& GetThumbTransform(int id) const { return thumbScripts.at(size_t(id - 1))->object(); }
    void updateThumbs();
    /// Shows the area's stored model again.
    void UndoCurrentAnimation(int id);
    /// Lets the camera glide to the area.
    Tween focus(int id, float seconds);

    void onWake() override;

private:
    void showModels();
};

}  // namespace vantorel
