#include "leveldata/content/script_commands.h"

#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"

namespace vantorel {

void addContentCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add(
        "content online|offline", "Makes the content server reachable or not.",
        [](const Arguments& arguments) { scriptedContentServer().offline = arguments.either(1, "offline", "online"); });
    commands.add("download TRUCK", "Starts to download a truck's pack.", [](const Arguments& arguments) {
        AssetBundleDownloader::queueTruck(int(arguments.number(1, "a truck")));
    });
    commands.addValue("pack:NAME", "Whether the pack is on the device.",
                      [](const std::string& name) { return Data(state<PackCache>().has(name)); });
    commands.add("downloads whole|cut [SECONDS]",
                 "Lets file downloads arrive or break off halfway. Each transfer takes SECONDS.",
                 [](const Arguments& arguments) {
                     ScriptedContentServer& server = scriptedContentServer();
                     server.cutsFiles = arguments.either(1, "cut", "whole");
                     server.duration = float(arguments.number(2, "seconds", 0));
                 });
}

}  // namespace vantorel
