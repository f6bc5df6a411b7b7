#include "app/app.h"

#include <filesystem>

#include "accounts/identity/identity.h"
#include "accounts/start.h"
#include "ads_analytics/start.h"
#include "app/boot/save_notice_popup.h"
#include "app/shortcuts/android_shortcuts_manager.h"
#include "connection/script_commands.h"
#include "core/game_delegates.h"
#include "core/start.h"
#include "core/store/my_db.h"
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
    // An installed game is in PREFIX/bin and its data in PREFIX/share/vantorel. Otherwise the executable and the
    // rendered sounds are in the build folder, which is next to assets/.
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path(),
                                installed = program.parent_path() / "share/vantorel";
    const bool isInstalled = std::filesystem::exists(installed / "assets");
    GameOptions options;
    options.assets = (isInstalled ? installed : program.parent_path()) / "assets";
    options.sounds = (isInstalled ? installed : program) / "sounds";
    return options;
}

void startGame() {
    vantorel::startCore();
    vantorel::addServerCommands();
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
    vantorel::SaveNoticePopup::warnWhenDiskIsFull();
    // The last run ended before the modules had deleted what they keep beside the save.
    if (vantorel::MyDB::isDeletionDue()) vantorel::GameDelegates::RaiseOnDeleteUserDataInvoke();
    state<Scenes>().open("MainScene");
}
