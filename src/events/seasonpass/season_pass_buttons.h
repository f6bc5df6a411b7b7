// The buttons that the season passes' button on the map unfolds: one for each pass.
#pragma once
#include "engine/ui/image.h"
#include "events/seasonpass/season_pass_controller.h"

namespace vantorel {

/// It folds up again after a moment, or when the column with the button scrolls.
class SeasonPassButtonGroup : public Component {
    COMPONENT(SeasonPassButtonGroup)

    static inline Ref<SeasonPassButtonGroup> instance;

    void toggle(const Object& button);

    void onWake() override;
    void onUpdate(float) override;

private:
    void hide() { object().setActive(false); }

    Ref<const Object> button_;
    Vec2 openedAt_;
    double closesAt_ = 0;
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
