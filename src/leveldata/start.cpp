/*
 * Connects the level data to the rest of the game at startup. It registers the truck table and the
 * source of game updates, then starts the packs, the content commands and the remote
 * configuration.
 */
#include "leveldata/start.h"

#include "core/service.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/published_version.h"
#include "leveldata/content/script_commands.h"
#include "leveldata/remote/remote_config_controller.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {
namespace {

class Trucks : public TrucksLevelMaintain {
    std::vector<std::string> upgrades(int truck) const override {
        std::vector<std::string> ids;
        // Availability is checked first, so no menu is loaded for a truck whose files can't be
        // read. A null menu, whether missing or faulty, gives an empty list.
        const TruckMenu* menu = service<TruckPacks>().IsAvailableInLocal(truck) ? TruckMenu::Load(truck) : nullptr;
        if (menu)
            for (const ItemMaster& item : menu->items) ids.push_back(item.ItemID);
        return ids;
    }
};

}  // namespace

void startLevelData() {
    provide<TruckTable>(std::make_unique<Trucks>());
    provide<GameUpdates>(std::make_unique<PublishedVersion>());
    startPacks();
    addContentCommands();
    state<RemoteConfigController>().start();
}

}  // namespace vantorel
