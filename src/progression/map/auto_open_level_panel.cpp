#include "progression/map/auto_open_level_panel.h"

#include "engine/world.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "ui/language/localization.h"

namespace vantorel {

void AutoOpenLevelPanel::onWake() {
    firstWins(instance, *this);
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] {
        CurrentLevelText->text =
            GetLocalizedString("Level {0}", LevelsInitializer::instance->current()->status().level);
    });
}

void AutoOpenLevelPanel::Play() { LevelsInitializer::instance->current()->OpenLevelPanel(); }

}  // namespace vantorel
