/*
 * Adds script commands that put the player or the running level into a wanted state, or open a
 * popup directly. They work through the game's own save, level and popup objects, so the usual
 * code carries on from the result. addProgressionCommands registers them, and the helpers above it
 * hold the longer ones.
 */
#include "progression/script_commands.h"

#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/script_commands.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/downloads/truck_downloader.h"
#include "progression/ending/game_complete_manager.h"
#include "progression/keys/level_jump.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

namespace {

// Checks the range before it writes, so a refused level leaves the save as it was. reach(10) fills
// up levels 1 to 9, stores 9 keys and then stores 10 as the reached level.
void reach(int level) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int last = trucks.CurrentTruckLevelsEnd(trucks.TruckLength());
    // One past the last level is allowed and stands for a player who has won everything.
    if (level < 1 || level > last + 1)
        throw ScriptError("a player can reach the levels from 1 to " + std::to_string(last + 1));
    auto& progress = state<GameDataSave>();
    // Saves a level again until all its sub-levels are done, and skips one that is already
    // complete. This loop only adds wins and takes none away from higher levels.
    for (int won = 1; won < level; won++)
        while (progress.GetTruckData(trucks.GetCurrentTruckByTruckLevel(won))->GetLevelStatus(won) <
               TruckData::SubLevels)
            progress.SaveLevel(won);
    SPrefs::SetInt(DBKeys::BoxKeyCounter, level - 1);
    storeReachedLevel(level);
}

void reachTarget() {
    GameController& level = runningLevel();
    // With a target of 50 and 30 achieved, 20 are added, and only to the kind that this level asks
    // for.
    const int missing = level.TargetValue - level.GetCurrentAchievedValue();
    if (level.targetKind == LevelTarget::COINS) level.AddCoinsToPocket(missing);
    if (level.targetKind == LevelTarget::DISHES) level.AddDishesToPocket(missing);
    if (level.targetKind == LevelTarget::LIKES) level.AddLikesToPocket(missing);
    level.IsGameCompleted = true;
    service<LevelEnd>().GameCompleted(true);
}

void openBoosterShop(const Arguments& arguments) {
    Object& popup = create("progression/booster_shop/popup", *OpenPopupContainer::instance->UnusedParent);
    auto& list = *popup.getInChildren<BoosterPanelHandler>(true);
    // The parentheses make a vector with one equal price for each card. The prices are set before
    // the popup opens.
    list.setPrices(std::vector(list.cards.size(), int(arguments.number(1, "a price"))));
    popup.need<PopOpenCloseAnim>().OpenPanel();
}

}  // namespace

void addProgressionCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("booster_shop PRICE", "Opens the booster page of the shop alone. Each booster costs PRICE diamonds.",
                 openBoosterShop);
    commands.add("reach LEVEL", "Stores the progress of a player who has won all earlier levels.",
                 [](const Arguments& arguments) { reach(int(arguments.number(1, "a level"))); });
    commands.add("truck_mismatch TRUCK", "Offers to download a truck whose pack no longer matches the save.",
                 [](const Arguments& arguments) {
                     const int truck = int(arguments.number(1, "a truck"));
                     scriptObject("Views").need<TruckDownloader>().offer(truck, {}, true);
                 });
    commands.add("win", "Wins the running level with exactly its target.", [](const Arguments&) { reachTarget(); });
}

}  // namespace vantorel
