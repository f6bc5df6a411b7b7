/*
 * Opens a single kitchen on request from a script. The overload for a number only turns the truck
 * into a name. The other one fills the Kitchen state from the menu, opens the scene, chooses truck
 * and level, and then creates the kitchen under the scene's Truck object. The command accepts a
 * number or a name and ends in that same function.
 */
#include "kitchens/script_commands.h"

#include "core/input_button.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/script/script.h"
#include "leveldata/kitchen.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/stations/auto_machine.h"

namespace vantorel {

void openKitchen(int truck, int upgradeLevel) { openKitchen(kitchenName(truck), upgradeLevel); }

void openKitchen(const std::string& name, int upgradeLevel) {
    Kitchen& kitchen = state<Kitchen>();
    kitchen = {TruckMenu::Load(name), {}};
    // This comes before the scene changes, so a kitchen without a menu leaves the open scene as it
    // was.
    if (!kitchen.menu) throw DataError(name + " has no menu");
    for (const ItemMaster& item : kitchen.menu->items) kitchen.upgradeLevels[item.ItemID] = upgradeLevel;

    state<Scenes>().open("kitchen");
    // The first item tells whose kitchen it is, so a menu without items throws here. A TruckNo of
    // 3 chooses truck 3, and 0 falls back to TruckLength().
    const int owner = kitchen.menu->items.at(0).TruckNo;
    const int truck =
        owner > 0 ? owner
                  : state<TrucksLevelMaintain>().TruckLength();  // by the last level, an event's items are all unlocked
    auto& chosen = *AlwaysAliveScript::instance;
    chosen.ChanceCurrentTruckIndex(truck);
    chosen.SetCurrentLevelInfo({.ThiscurrentLevel = state<TrucksLevelMaintain>().CurrentTruckLevelsEnd(truck),
                                .SubLevel = TruckData::SubLevels});
    create("kitchens/" + name, world().scene().need("Truck"));
    InputManager::RaiseOnSetInputButtonState(true);
    // This has to follow create(), which brings the kitchen's machines into the scene.
    for (AutoMachine* machine : findAll<AutoMachine>())
        if (machine->MachineType == AutoMachine::AutoMachineType::AutoServeMachine) machine->SpawnTimer();
}

void addKitchenCommands() {
    state<ScriptCommands>().add("kitchen TRUCK|NAME [UPGRADE_LEVEL]",
                                "Opens a kitchen alone, fully upgraded by default.", [](const Arguments& arguments) {
                                    const std::string& name = arguments.at(1, "a truck or a kitchen's name");
                                    // With 3 as the argument, kitchenName(3) is opened. Text that
                                    // isn't a number is taken as the name itself.
                                    const auto truck = engine::numberIn<int>(name);
                                    openKitchen(truck ? kitchenName(*truck) : name,
                                                int(arguments.number(2, "an upgrade level", 2)));
                                });
}

}  // namespace vantorel
