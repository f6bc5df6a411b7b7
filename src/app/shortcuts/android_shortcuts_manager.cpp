/*
 * Keeps the list of launcher shortcuts up to date and turns a chosen one into a panel on the map.
 * The list starts with the static shortcuts, gains or loses dynamic ones, and is published again
 * after a change or in a new language. A command comes in through LaunchIntent and waits in one
 * field until the map takes it. If the map is already open, it is loaded again, so that the
 * command is handled on arrival in either case.
 */
#include "app/shortcuts/android_shortcuts_manager.h"

#include <algorithm>
#include <memory>

#include "core/game_utilities.h"
#include "core/service.h"
#include "core/services/ads_service.h"
#include "core/services/launch_intent.h"
#include "core/session/always_alive_script.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "progression/keys/truck_unlock.h"
#include "progression/lives/free_1hr_unlimited_time.h"
#include "progression/map/auto_open_level_panel.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "rewards/ads/short_on_currency.h"
#include "shop/panel/purchase_panel_controller.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

DEFINE_COMPONENT(AndroidShortcutsManager)

namespace {

// Counts NONE too, so the valid numbers are 0 to 3.
constexpr int NumberOfCommands = 4;

struct ShortcutTable {
    std::vector<AndroidShortcutsData> staticShortcuts, dynamicShortcuts;
    RECORD(ShortcutTable, staticShortcuts, dynamicShortcuts)
};

const ShortcutTable& table() { return resource<ShortcutTable>("app/launcher_shortcuts"); }

/// Also true while the map is loading.
bool isOnMap() {
    const Sceneloader& loader = *Sceneloader::instance;
    return loader.isSceneLoading ? loader.CurrentScene == Sceneloader::LevelScene
                                 : state<Scenes>().name() == "LevelScene";
}

struct Shortcuts : LauncherShortcuts {
    void CheckForUserShortcutCommand(std::function<void()> without) override {
        const auto& manager = AndroidShortcutsManager::Instance;
        // Without a manager, the caller's fallback runs at once, so the arrival on the map isn't
        // held up.
        manager ? manager->CheckForUserShortcutCommand(without) : without();
    }
};

}  // namespace

void provideLauncherShortcuts() { provide<LauncherShortcuts>(std::make_unique<Shortcuts>()); }

// ---- what the launcher shows

void AndroidShortcutsManager::onWake() {
    // A later copy stops here and doesn't listen, or one command would be handled twice.
    if (!firstStays(Instance, *this)) return;
    keep(object());
    // The names are translated while publishing, so a new language needs a new list.
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { publish(); });
    state<LaunchIntent>().received.listen(*this, [this] { resume(); });
}

void AndroidShortcutsManager::onStart() {
    shortcuts_ = table().staticShortcuts;
    CheckForUserGivenShortcutOpenCommand();
    CheckForDynamicShortcuts();
    // Needed even after the check above, which publishes nothing when there is no dynamic shortcut
    // to add or remove.
    publish();
}

void AndroidShortcutsManager::publish() const {
    // Works on a copy: shortcuts_ must keep the untranslated names, from which the next language
    // is looked up. Lower priorities come first.
    std::vector<AndroidShortcutsData> sorted = shortcuts_;
    std::ranges::sort(sorted, {}, &AndroidShortcutsData::priority);
    for (auto& shortcut : sorted) shortcut.shortcutDisplayName = GetLocalizedString(shortcut.shortcutDisplayName);
    service<Launcher>().publish(sorted);
}

void AndroidShortcutsManager::AddDynamicShortcut(ShortcutOpenCommand command) {
    const auto& all = table().dynamicShortcuts;
    const auto found = std::ranges::find(all, command, &AndroidShortcutsData::shortcutOpenCommand);
    if (found == all.end()) return;
    // Takes out an earlier copy, so adding the same command twice leaves one shortcut.
    RemoveDynamicShortcut(command);
    shortcuts_.push_back(*found);
    publish();
}

void AndroidShortcutsManager::RemoveDynamicShortcut(ShortcutOpenCommand command) {
    const auto& all = table().dynamicShortcuts;
    const auto found = std::ranges::find(all, command, &AndroidShortcutsData::shortcutOpenCommand);
    // Compares IDs, not commands, so a static shortcut with the same command but another ID stays.
    // Publishes only if something was erased.
    if (found != all.end() && std::erase_if(shortcuts_, [&](const AndroidShortcutsData& shortcut) {
            return shortcut.shortcutID == found->shortcutID;
        }))
        publish();
}

void AndroidShortcutsManager::CheckForDynamicShortcuts() {
    if (Free1HrUnlimitedTime::CheckForDailyInfiniteHeart())
        AddDynamicShortcut(ShortcutOpenCommand::COLLECT_REWARDS);
    else
        RemoveDynamicShortcut(ShortcutOpenCommand::COLLECT_REWARDS);
}

// ---- the command that the player gave

void AndroidShortcutsManager::CheckForUserGivenShortcutOpenCommand() {
    // The remainder keeps the number inside the enum: 5 becomes 1, and 4 becomes 0. Zero and
    // negative results are ignored and leave a command that is already waiting in place.
    const int command = state<LaunchIntent>().takeShortcut() % NumberOfCommands;
    if (command > 0) userSelectedShortcutOpenCommand = ShortcutOpenCommand(command);
}

void AndroidShortcutsManager::onPause(bool paused) {
    // Stores the new state and looks at the old one, so only the change from paused to running
    // resumes. A second false in a row does nothing.
    if (std::exchange(isPaused_, paused) && !paused) resume();  // a window may also be restored from its full size
}

/// A command is dropped outside the map: the player is in the middle of something else.
void AndroidShortcutsManager::resume() {
    // Returns before the command is taken, so it stays in LaunchIntent for a later resume.
    if (service<AdsService>().IsShowingAds()) return;
    CheckForUserGivenShortcutOpenCommand();
    CheckForUserShortcutInputCommandWhileAppInBackground();
}

void AndroidShortcutsManager::CheckForUserShortcutInputCommandWhileAppInBackground() {
    if (userSelectedShortcutOpenCommand == ShortcutOpenCommand::NONE) return;
    if (!isOnMap() || state<LaunchIntent>().isPlaying.held()) {
        userSelectedShortcutOpenCommand = ShortcutOpenCommand::NONE;
        return;
    }
    // The map acts on the command when it opens.
    auto& loader = *Sceneloader::instance;
    // Here the scene being loaded is the map itself, so a second load isn't needed.
    if (loader.isSceneLoading) return;
    loader.SetCurrentAndTargetScenes(Sceneloader::LevelScene, Sceneloader::LevelScene);
    loader.LoadLevelScene();
}

// With isClear the command is used up and the next call gives NONE. Without it, the command stays
// for another caller.
ShortcutOpenCommand AndroidShortcutsManager::UseShortcutOpenCommand(bool isClear) {
    return isClear ? std::exchange(userSelectedShortcutOpenCommand, ShortcutOpenCommand::NONE)
                   : userSelectedShortcutOpenCommand;
}

void AndroidShortcutsManager::CheckForUserShortcutCommand(const std::function<void()>& actionToCallIfNoShortcuts) {
    // Cleared before anything else is decided. A command that gives way to a new truck is
    // therefore gone and won't open a panel on a later visit.
    const ShortcutOpenCommand command = UseShortcutOpenCommand(true);
    // A new truck comes first. Until then, the map offers no level that leads on.
    if (command == ShortcutOpenCommand::NONE || CheckForNewTruckUnlock()) return actionToCallIfNoShortcuts();
    if (UiPanelOpener::Instance->IsLevelSCrollAdded)  // the current truck can't be shown
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(
            AlwaysAliveScript::instance->CurrentTruckIndex);
    if (command == ShortcutOpenCommand::COLLECT_REWARDS) {
        GameUtilities::LoadRewardedAd();  // its button appears once the ad is ready
        SortOnDiamondsPanel::instance->OpenPanel();
    }
    if (command == ShortcutOpenCommand::PLAY_LEVEL) AutoOpenLevelPanel::instance->Play();
    if (command == ShortcutOpenCommand::DAILY_OFFER)
        PurchasePanelController::instance->OpenPanel(int(PurchasePanelController::Panel::Package));
}

}  // namespace vantorel
