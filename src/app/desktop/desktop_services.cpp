/*
 * Registers three services with which the game reaches the user's desktop: one compares the
 * program's file with its state at the start, one shows reminders, one fills the menu of programs.
 * The reminders and the menu both leave desktop entries in the user's folders. These are built on
 * programEntry and go through writeEntry, which touches the disk only for a changed text. Clicks
 * on a notification travel the other way, through LaunchIntent into the running game. The objects
 * are handed over in provideDesktopServices, and the time of the program's file is noted at that
 * moment.
 */
#include "app/desktop/desktop_services.h"

#include <memory>
#include <optional>

#include "app/desktop/reminder_process.h"
#include "app/desktop/start_program.h"
#include "app/shortcuts/android_shortcuts_manager.h"
#include "core/services/launch_intent.h"
#include "core/services/running_program.h"
#include "engine/loop/window.h"
#include "engine/platform/desktop_entry.h"
#include "engine/platform/storage.h"
#include "engine/platform/user_folder.h"
#include "engine/platform/wayland_window.h"
#include "ui/language/localization.h"
#include "ui/notifications/notification_service.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

fs::path art(const std::string& name) { return game().options.assets / "art" / (name + ".svg"); }

/// The beginning of an entry that starts this program.
DesktopEntry programEntry(const std::string& name, const std::vector<std::string>& arguments) {
    // The program's path comes first, then the arguments: {"--notify"} gives a command of two
    // parts, an empty list just the path.
    std::vector<std::string> command = {programPath()};
    command.insert(command.end(), arguments.begin(), arguments.end());
    return DesktopEntry()
        .section("Desktop Entry")
        .set("Type", "Application")
        .set("Name", name)
        .set("Icon", art("icon_main"))
        .set("TryExec", programPath())  // the desktop ignores the entry once the game is deleted
        .setCommand("Exec", command);
}

// Compares the text with the file first, so a start without changes leaves the file and its time
// alone. A file that can't be read counts as different and is written again.
void writeEntry(const fs::path& file, const DesktopEntry& entry) {
    std::string old;
    if (fs::exists(file) && readFile(file, old) && old == entry.text()) return;
    std::error_code error;  // a failure shows when the file is written
    fs::create_directories(file.parent_path(), error);
    if (!writeFile(file, entry.text())) reportError("desktop", "can't write " + file.string());
}

class DesktopReminders : public NotificationService {
public:
    DesktopReminders() {
        notifications_.clicked = [](const std::string& kind, const std::string& activationToken) {
            bringWindowToFront(activationToken);
            // The 0 stands for no shortcut, so the receiver acts on the kind of notification
            // alone.
            state<LaunchIntent>().receive(0, kind);
        };
    }
    ~DesktopReminders() override { closeAll(); }  // a click could no longer be answered
    bool show(const Reminder& reminder) override {
        return notifications_.show(toDesktop(reminder, game().options.assets));
    }
    void update() override { notifications_.process(); }
    // It is final because the destructor calls it, where no override of a derived class could run.
    void closeAll() final { notifications_.closeAll(); }
    void setReminders(bool any) override {
        const fs::path file = userFolder("XDG_CONFIG_HOME", ".config") / "autostart/vantorel-reminders.desktop";
        std::error_code error;
        if (any)
            writeEntry(file, programEntry(GetLocalizedString("Reminders from Vantorel"), {"--notify"}));
        else if (fs::remove(file, error); error)
            reportError("desktop", "can't delete " + file.string());
    }

private:
    DesktopNotifications notifications_{"vantorel"};
};

class DesktopMenu : public Launcher {
    void publish(const std::vector<AndroidShortcutsData>& shortcuts) override {
        std::string actions;
        // Each ID ends with a semicolon, so the IDs a and b give "a;b;". The same IDs name the
        // sections below, and the desktop finds an action by that match.
        for (const auto& shortcut : shortcuts) actions += shortcut.shortcutID + ";";
        DesktopEntry entry = programEntry("Vantorel", {});
        entry.set("Comment", GetLocalizedString("A cooking game")).set("Categories", "Game;");
        // GNOME then gives a second start the token with which the running game comes to the front.
        if (isOnWayland()) entry.set("StartupNotify", "true");
        // Without shortcuts the key is left out. It belongs to the main section, so it is set
        // before the loop opens further ones.
        if (!actions.empty()) entry.set("Actions", actions);
        for (const auto& shortcut : shortcuts)
            entry.section("Desktop Action " + shortcut.shortcutID)
                .set("Name", shortcut.shortcutDisplayName)
                .set("Icon", art(shortcut.shortcutIconName))
                .setCommand("Exec", {programPath(), "--shortcut=" + std::to_string(int(shortcut.shortcutOpenCommand))});
        writeEntry(userFolder("XDG_DATA_HOME", ".local/share") / "applications/vantorel.desktop", entry);
    }
};

class DesktopProgram : public RunningProgram {
public:
    /// Reads the file's time and not its inode, which some file systems change by themselves.
    bool isReplaced() const override {
        // A file that is missing or can't be read, as in the middle of an update, doesn't count as
        // replaced. If its time was unknown at the start and is known now, it does.
        const auto time = timeOfProgram();
        return time && time != timeAtStart_;
    }
    void restart() override {
        startProgram({});  // waits until this process has ended
        game().quit();
    }

private:
    static std::optional<fs::file_time_type> timeOfProgram() {
        std::error_code error;
        const fs::file_time_type time = fs::last_write_time(programPath(), error);
        return error ? std::nullopt : std::optional(time);
    }
    // Read when the object is built, so a file replaced before that moment goes unnoticed.
    const std::optional<fs::file_time_type> timeAtStart_ = timeOfProgram();
};

}  // namespace

void provideDesktopServices() {
    provide<RunningProgram>(std::make_unique<DesktopProgram>());
    provide<NotificationService>(std::make_unique<DesktopReminders>());
    provide<Launcher>(std::make_unique<DesktopMenu>());
}

}  // namespace vantorel
