// The shortcuts in the menu of the game's icon. Each opens one panel on the map, in place of the arrival queue.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/component.h"

namespace vantorel {

ENUM(ShortcutOpenCommand, NONE = 0, DAILY_OFFER = 1, PLAY_LEVEL = 2, COLLECT_REWARDS = 3)

struct AndroidShortcutsData {
    std::string shortcutID, shortcutDisplayName, shortcutIconName;
    ShortcutOpenCommand shortcutOpenCommand = ShortcutOpenCommand::NONE;
    int priority = 0;
    RECORD(AndroidShortcutsData, shortcutID, shortcutDisplayName, shortcutIconName, shortcutOpenCommand, priority)
};

/// The device's launcher. The default, for scripts and tests, shows nothing.
class Launcher {
public:
    virtual ~Launcher() = default;
    /// The names are translated, and the shortcuts are in their order.
    virtual void publish(const std::vector<AndroidShortcutsData>&) {}
};

class AndroidShortcutsManager : public Component {
    COMPONENT(AndroidShortcutsManager)

    static inline Ref<AndroidShortcutsManager> Instance;

    // Each does nothing for a command without a shortcut in the table.
    void AddDynamicShortcut(ShortcutOpenCommand);
    void RemoveDynamicShortcut(ShortcutOpenCommand);
    void CheckForDynamicShortcuts();  // offers to collect rewards while today's free hour of lives can be claimed

    /// Opens the panel of the pending command, or calls `actionToCallIfNoShortcuts`.
    void CheckForUserShortcutCommand(const std::function<void()>& actionToCallIfNoShortcuts);
    ShortcutOpenCommand UseShortcutOpenCommand(bool isClear);  // returns the pending command

    void onWake() override;
    void onStart() override;
    void onPause(bool paused) override;

private:
    void CheckForUserGivenShortcutOpenCommand();
    void CheckForUserShortcutInputCommandWhileAppInBackground();
    void resume();
    void publish() const;

    std::vector<AndroidShortcutsData> shortcuts_;
    ShortcutOpenCommand userSelectedShortcutOpenCommand = ShortcutOpenCommand::NONE;
    bool isPaused_ = false;
};

void provideLauncherShortcuts();

}  // namespace vantorel
