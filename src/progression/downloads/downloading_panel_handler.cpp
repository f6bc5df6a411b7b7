/*
 * Fills the popup for one truck's download, and builds the percent text and captions that other
 * download views share. show resets the bar and hides the check mark before it opens the popup,
 * while celebrate waits for the bar before it brings the mark in.
 */
#include "progression/downloads/downloading_panel_handler.h"

#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/progress_sounds.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(DownloadingPanelHandler)

std::string downloadPercentText(float part) {
    // Cuts the digits instead of rounding them: .99996 becomes about 99.996 and then "99.9", not
    // 100. Smaller values keep two decimals, as in "7.25".
    return shownPercent(std::stod(std::to_string(part * 100).substr(0, 4)) / 100, 2);
}

std::string truckCaption(int truck) {
    const std::string name = state<TrucksLevelMaintain>().CurrentTruckName(truck);
    return name.empty() ? truckNumberText(truck) : std::to_string(truck) + " " + name;
}

std::string truckNumberText(int truck) { return GetLocalizedString("Truck : {0}", truck); }

void DownloadingPanelHandler::show(int truck) {
    truckPicture->picture = state<TrucksLevelMaintain>().GetTruckTabSprite(truck);
    truckName->text = truckCaption(truck);
    arrived->setActive(false);
    Filler->set(0);
    OpenPanel();
}

Routine DownloadingPanelHandler::celebrate() {
    co_await until([this] { return Filler->hasArrived(); });
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelCompleteSparks);
    arrived->setActive(true);
    arrived->scale = {};
    // Growing takes .3 s of the .8 s awaited below, so the mark stands at full size for .5 s.
    scaleTo(*arrived, 1, .3f).ease(Ease::OutBack).realTime();
    co_await realSeconds(.8);
}

}  // namespace vantorel
