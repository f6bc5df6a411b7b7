/*
 * Brings one level to a full counter and holds it there while frames are measured. timeFullCounter
 * sets upgrades and preferences first, plays the level up to second 90, and then has keepBusy
 * follow each frame of the window. keepBusy undoes whatever would empty the screen: it refills the
 * customers' patience and the time, and keeps the food coming. While the level warms up the
 * cooking places are looked up anew each frame, but only once for the measurement.
 */
#include "full_counter.h"

#include <stdexcept>

#include "app/app.h"
#include "core/store/sprefs.h"
#include "engine/loop/window.h"
#include "engine/script/script.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/start.h"
#include "measure_frames.h"
#include "playtest/shift.h"
#include "ui/preference_keys.h"

using namespace vantorel;

namespace {

/// Nobody leaves, the time never ends, and what is cooked goes onto plates or stays where it is.
void keepBusy(const std::vector<CookingPlace>& places) {
    GameController& level = *GameController::instance;
    level.NoBurnBooster = true;
    if (level.isTimeLow()) level.giveTime(60);
    for (const auto& customer : CustomerFoodServeHandle::instance->ActiveCustomers) customer->ResetFillers();
    for (AutoMachine* machine : findAll<AutoMachine>()) machine->SpawnTimer();
    for (const CookingPlace& place : places)
        for (const PlateStep& step : place.steps()) {
            if (step.stove) step.stove->ItemOnFryer();
            // The ready button is looked up only if the place has a plate for this step. Otherwise
            // it stays null, and the food remains where it is.
            if (Object* button = place.plateFor(step) ? step.readyButton() : nullptr)
                button->need<InputButton>().onPress({});
        }
    const auto& hint = GameplayHintIndicator::instance;
    // Uses the same rule as timeFullCounter, where 0 stands for a visible hand, and applies it
    // again at each call.
    hint->hintHandObject->setActive(SPrefs::GetInt(PreferenceKeys::Hint) == 0);
}

void upgradeFully(int truck) {
    std::map<std::string, int> best;
    // The highest upgrade is the last index of the costs: an item with four costs gets 3, and one
    // without costs gets -1.
    for (const ItemMaster& item : TruckMenu::Load(truck)->items) best[item.ItemID] = int(item.UpgradeCost.size()) - 1;
    upgradeKitchen(truck, best);
}

/// The build-up event upgrades its kitchen with its levels, and shows its street behind it.
void finishStreet() {
    BuildupEventStaticVariables::SetCurrentLevel(BuildupEventStaticVariables::Levels);
    for (int area = 1; area <= BuildupEventStreet::TotalAreas(); area++) BuildupEventStreet::SaveStatus(area, 1);
}

}  // namespace

void timeFullCounter(int level, bool withHand) {
    Game game(gameOptions());
    startGame();
    playFrame();
    usePackSources();
    SPrefs::SetInt(PreferenceKeys::Hint, withHand ? 0 : 1);
    const LevelConfig* definition = LevelConfig::Load(level, 1);
    if (!definition) throw std::runtime_error("there is no such level");
    // A truck number of 0 is taken to mean a level of the build-up event, which has a street to
    // finish instead of a truck to upgrade.
    definition->TruckNo ? upgradeFully(definition->TruckNo) : finishStreet();
    for (const char* welcome : {"NewTruckPunjab", "NewTruckMumbai", "NewTruckGujarat", "NewTruckSouthIndia"})
        SPrefs::SetString(welcome, "Done");

    playLevel(level, 1);
    while (game.clock.realTime < 90) {
        playFrame();
        // The controller doesn't exist until the level has loaded, and keepBusy uses it without a
        // check.
        if (GameController::instance && GameController::instance->isGameStarted) keepBusy(cookingPlaces());
    }
    if (CustomerFoodServeHandle::instance->ActiveCustomers.size() < 4)
        throw std::runtime_error("this level's counter doesn't fill");
    // The listener owns its copy of the places, so it doesn't depend on a local variable, and the
    // search for them stays out of the measured frames.
    game.frameEnded.listen([places = cookingPlaces()] { keepBusy(places); });
    measureFrames();
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
}
