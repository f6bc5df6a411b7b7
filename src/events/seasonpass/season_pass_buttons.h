// The season passes' button on the map, and the group of buttons that it unfolds: one for each pass.
#pragma once
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/seasonpass/season_pass_controller.h"

namespace vantorel {

/// Starts the season when the map opens, and notices its end.
class SeasonPassButtonHolder : public Component {
    COMPONENT(SeasonPassButtonHolder, timerText, notificationParent, eventButtonGroup)
    ACTIONS(OnClick)

    Ref<Text> timerText;
    Ref<Object> notificationParent;  // shown while the main pass has rewards to collect
    Ref<Object> eventButtonGroup;    // unfolds beside this button

    void OnClick();

    void onWake() override;
    void onUpdate(float) override;
    void onDisable() override;

private:
    void CheckForNotificationParent();
    Routine hideLater();
    void hide();
    Routine closing_;
};

class SeasonPassMainButtonUI : public Component {
    COMPONENT(SeasonPassMainButtonUI, pass, disc, picture)
    ACTIONS(OnButtonClick_OpenSeasonPass)

    int pass = 0;  // its place in the list of passes
    Ref<Image> disc, picture;

    void OnButtonClick_OpenSeasonPass();
    void onEnable() override;

private:
    SeasonPassController& controller() const;
};

}  // namespace vantorel
