#include "app/app.h"

#include <filesystem>

#include "accounts/identity/identity.h"
#include "accounts/start.h"
#include "ads_analytics/start.h"
#include "app/shortcuts/android_shortcuts_manager.h"
#include "core/start.h"
#include "engagement/start.h"
#include "engine/loading/scenes.h"
#include "events/start.h"
#include "kitchens/script_commands.h"
#include "leveldata/start.h"
#include "levelplay/start.h"
#include "progression/start.h"
#include "rewards/start.h"
#include "shop/start.h"
#include "social/start.h"
#include "ui/start.h"

using namespace engine;

GameOptions gameOptions() {
    // The executable and the rendered sounds are in the build folder, which is next to assets/.
    std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    GameOptions options;
    options.assets = build.parent_path() / "assets";
    options.sounds = build / "sounds";
    return options;
}

void startGame() {
    vantorel::startCore();
    state<vantorel::Identity>().start();  // before any module makes a request to the store
    vantorel::startLevelData();
    vantorel::startUi();
    vantorel::startLevelPlay();
    vantorel::addKitchenCommands();
    vantorel::startRewards();
    vantorel::startProgression();
    vantorel::startAdsAnalytics();
    vantorel::startAccounts();
    vantorel::startSocial();
    vantorel::startEvents();
    vantorel::startEngagement();
    vantorel::startShop();
    vantorel::provideLauncherShortcuts();
    state<Scenes>().open("MainScene");
}
