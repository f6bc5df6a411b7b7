// The popup that sells an area of the build-up event's street for moons, and the one that asks for more moons.
#pragma once
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class BuildupEventUpgradePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(BuildupEventUpgradePopup, PopOpenCloseAnim, dustyImage, arrow, image, buttonText, headerText,
                   moonIcon)
    ACTIONS(OnUpgradeButtonClicked)

    static inline const PopupRef<BuildupEventUpgradePopup> instance;

    Ref<Image> dustyImage, image;  // the area now, and once it is built
    Ref<Object> arrow;             // from one to the other
    Ref<Text> buttonText, headerText;
    Ref<Object> moonIcon;  // where the moon lands that pays

    void OpenPanel(int areaID);
    void OnUpgradeButtonClicked();

    void onOpening() override;
    void onClosed() override;

private:
    Routine pay();
    int lastAreaId = 0;
};

class BuildupEventInSufficientMoon : public PopOpenCloseAnim {
    COMPONENT_FROM(BuildupEventInSufficientMoon, PopOpenCloseAnim, arrow)
    ACTIONS(play)

    Ref<Object> arrow;  // from a level to the moon

    /// Opens the start popup of the next level, which wins a moon.
    void play();

    void onOpening() override;
    void onClosed() override;
};

}  // namespace vantorel
