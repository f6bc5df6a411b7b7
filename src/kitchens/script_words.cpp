/*
 * Adds two script commands, one that opens a truck's kitchen and one that puts a Cook to work in
 * the current scene. Opening replaces the Kitchen state first, then the scene, and selects truck
 * and level before the kitchen is created under the Truck object and input is switched on.
 */
#include "kitchens/script_words.h"

#include "core/input_button.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "engine/game.h"
#include "engine/play/script.h"
#include "engine/scene.h"
#include "engine/world.h"
#include "kitchens/cook/cook.h"
#include "kitchens/cook/shift.h"
#include "leveldata/kitchen.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {

void openKitchen(int truck, int upgradeLevel) {
    Kitchen& kitchen = state<Kitchen>();
    kitchen = {TruckMenu::Load(truck), {}};
    // Thrown before the scene is opened, so a truck without a menu leaves the current scene alone.
    if (!kitchen.menu) throw DataError("truck " + std::to_string(truck) + " has no menu");
    for (const ItemMaster& item : kitchen.menu->items) kitchen.upgradeLevels[item.ItemID] = upgradeLevel;

    state<Scenes>().open("kitchen");
    auto& chosen = *AlwaysAliveScript::instance;
    chosen.ChanceCurrentTruckIndex(truck);
    chosen.SetCurrentLevelInfo({.ThiscurrentLevel = state<TrucksLevelMaintain>().CurrentTruckLevelsEnd(truck),
                                .SubLevel = TruckData::SubLevels});
    create("kitchens/truck_" + std::to_string(truck), world().scene().need("Truck"));
    InputManager::RaiseOnSetInputButtonState(true);
}

void addKitchenWords() {
    state<Vocabulary>().commands["kitchen"] = [](const Words& words) {
        openKitchen(int(words.number(1, "a truck")), int(words.number(2, "an upgrade level", 2)));
    };
    state<Vocabulary>().commands["cook"] = [](const Words& words) {
        // The Cook gets its settings before the work starts and is destroyed once workUntilTheEnd
        // returns. With 0.3 as the only argument, reaction is 0.3, slips is 0 and the limit is 600
        // seconds.
        Cook& cook = world().scene().add("Cook").add<Cook>();
        cook.reaction = float(words.number(1, "the seconds from tap to tap", .5));
        cook.slips = float(words.number(2, "the part of taps that go wrong", 0));
        workUntilTheEnd(words.number(3, "the seconds to work at most", 600));
        destroy(cook.object());
    };
}

}  // namespace vantorel
