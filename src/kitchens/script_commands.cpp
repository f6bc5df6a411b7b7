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

namespace vantorel {

void openKitchen(int truck, int upgradeLevel) {
    Kitchen& kitchen = state<Kitchen>();
    kitchen = {TruckMenu::Load(truck), {}};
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

void addKitchenCommands() {
    state<ScriptCommands>().add("kitchen TRUCK [UPGRADE_LEVEL]", "Opens a kitchen alone, fully upgraded by default.",
                                [](const Arguments& arguments) {
                                    openKitchen(int(arguments.number(1, "a truck")),
                                                int(arguments.number(2, "an upgrade level", 2)));
                                });
}

}  // namespace vantorel
