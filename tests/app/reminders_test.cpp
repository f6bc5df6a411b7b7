// Reminders and shortcuts on a real desktop: the program, a message bus and the user's folders.
#include <fcntl.h>

#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "support/desktop.h"
#include "support/full_disk.h"
#include "support/notification_server.h"
#include "support/whole_game_test.h"
#include "ui/desktop_settings.h"
#include "ui/notifications/local_notification_manager.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

struct Reminders : Desktop {
    NotificationServer server{home.path};
    const fs::path save = home.path / "vantorel", schedule = save / "reminders",
                   atLogin = home.path / "config/autostart/vantorel-reminders.desktop",
                   menu = home.path / "applications/vantorel.desktop";

    Reminders() {
        // Set before a program is started, so that it talks to this server and not to the bus of
        // the user who runs the tests.
        bus = server.address;
        fs::create_directories(save);
    }
    ~Reminders() override {
        // Killing the game can bring up the process that waits in its place, so the holder of the
        // lock is looked up anew each time, for at most 200 × 10 ms = 2 seconds.
        for (int i = 0; i < 200 && process(); i++) {
            kill(process(), SIGKILL);
            usleep(10'000);
        }
    }

    /// Reads or changes the save while no process uses it.
    void withSave(const std::function<void()>& access) const {
        Game game(wholeGameOptions(save));
        WholeGameTest::skipFirstStart();
        access();
        // Finishes a frame after the access without letting game time pass, before the game is
        // destroyed and another process may use the save.
        game.step(0);
    }
    // The permission is granted in both cases; the parameter sets only the player's own switch.
    void allow(bool notifications) const {
        withSave([&] {
            SPrefs::SetBool("AreNotificationsAllowed", true);
            SPrefs::SetInt(PreferenceKeys::Notification, notifications);
        });
    }
    // A negative span gives a reminder that is already due.
    static Reminder reminder(LocalNotificationID kind, Span fromNow) {
        return {.id = int(kind),
                .data = nameOf(kind),
                .title = "It's time",
                .text = "Come back!",
                .smallIcon = "icon_main",
                .largeIcon = "icon_offer",
                .time = (Date::now() + fromNow).ticks};
    }
    /// The process that is responsible for the reminders: the game, or the one that waits while it is closed.
    pid_t process() const {
        const int file = open((save / "reminders.lock").c_str(), O_RDWR | O_CLOEXEC);
        struct flock lock{};
        lock.l_type = F_WRLCK;
        // F_GETLK takes no lock. It changes the type to F_UNLCK if the lock could be had, and
        // otherwise fills in the process that holds it. The zeroed fields make it ask about the
        // whole file. If the file doesn't exist, the result is 0, as when nobody holds the lock.
        const bool isKnown = file >= 0 && fcntl(file, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
        close(file);
        return isKnown ? lock.l_pid : 0;
    }
    bool waitForOtherThan(pid_t old) {
        // Between two holders the lock is free for a moment, so 0 doesn't count as the successor.
        return server.waitUntil([&] { return process() != 0 && process() != old; });
    }
    bool waitForNone() {
        return server.waitUntil([&] { return process() == 0; });
    }
    pid_t startInBackground(const std::string& arguments) const {
        const std::string line = "exec " + command(arguments);
        const pid_t child = fork();
        // _exit() is reached only if the shell can't be started, and keeps the child from running
        // on as a second copy of the tests.
        if (child == 0) _exit(execl("/bin/sh", "sh", "-c", line.c_str(), nullptr));
        return child;
    }
    // Gives the raw wait status, which is 0 only for a normal exit with code 0. A death by signal
    // gives another value.
    static int endOf(pid_t child) {
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    }
};

}  // namespace

TEST_F(Reminders, OneArrivesWhileTheGameIsClosedAndStartsIt) {
    allow(true);
    ReminderSchedule(schedule).add({reminder(LocalNotificationID::After_Day7_Special_Offer, Span::seconds(1))});
    // This process holds the lock until the click. Then the game that it starts takes over, and it
    // has to end normally itself.
    const pid_t waiting = startInBackground("--notify");
    ASSERT_TRUE(server.waitUntil([&] { return !server.titles.empty(); }));
    EXPECT_EQ(server.titles.front(), "It's time");
    EXPECT_TRUE(fs::exists(server.imagePaths.front())) << server.imagePaths.front();
    EXPECT_EQ(run("--notify"), 0) << "only one waits";

    server.click(1);
    ASSERT_TRUE(waitForOtherThan(waiting)) << "the game has not started";
    EXPECT_EQ(endOf(waiting), 0);
    ASSERT_TRUE(server.waitUntil([&] { return fs::exists(schedule) && fs::exists(atLogin); }));
    EXPECT_EQ(ReminderSchedule(schedule).all().size(), 10u) << "the days begin anew";

    const pid_t game = process();
    std::string environment;
    // This file shows the environment with which the game was started, so the token from the click
    // must have been passed on. A desktop uses it to let the new window come to the front.
    EXPECT_TRUE(readFile("/proc/" + std::to_string(game) + "/environ", environment));
    EXPECT_NE(environment.find(std::string("XDG_ACTIVATION_TOKEN=") + NotificationServer::ActivationToken),
              std::string::npos);
    kill(game, SIGTERM);
    ASSERT_TRUE(waitForOtherThan(game)) << "nobody waits after the game was closed";
    // The waiting process has to be gone before withSave() opens the same save in this process.
    kill(process(), SIGTERM);
    ASSERT_TRUE(waitForNone());
    withSave([] { EXPECT_TRUE(LocalNotificationManager::Has7ClaimAvailable()); });

    allow(false);
    const pid_t quiet = startGame();
    EXPECT_TRUE(server.waitUntil([&] { return !fs::exists(schedule) && !fs::exists(atLogin); }));
    kill(quiet, SIGTERM);
    EXPECT_EQ(endOf(quiet), 0);
    // Gives a waiting process the time to appear; without the pause the check could pass too
    // early.
    usleep(200'000);
    EXPECT_EQ(process(), 0) << "a process still waits";
}

TEST_F(Reminders, NobodyWaitsWhenNoneIsLeft) {
    // Without a schedule there is nothing to wait for, so the call returns at once.
    EXPECT_EQ(run("--notify"), 0);
    ReminderSchedule(schedule).add({reminder(LocalNotificationID::After_Day14_New_Truck, Span::seconds(-1))});
    const pid_t waiting = startInBackground("--notify");
    ASSERT_TRUE(server.waitUntil([&] { return !server.titles.empty(); }));
    server.dismiss(1);
    EXPECT_TRUE(waitForNone());
    EXPECT_EQ(endOf(waiting), 0);
}

TEST_F(Reminders, OneIsShownOnceThoughTheDiskIsFull) {
    ReminderSchedule(schedule).add({reminder(LocalNotificationID::After_Day14_New_Truck, Span::seconds(-1))});
    // Created after the reminder was stored, which needs space on the disk. From here on the
    // program can't record that the reminder was shown, and still may not show it again.
    const FullDisk full;  // also for the process that starts now
    const pid_t waiting = startInBackground("--notify");
    ASSERT_TRUE(server.waitUntil([&] { return !server.titles.empty(); }));
    server.dismiss(1);
    const Date end = Date::now() + Span::seconds(1);
    // Ends at a second notification or after one second, whichever comes first. The result is
    // ignored because the count below decides.
    server.waitUntil([&] { return server.titles.size() > 1 || Date::now() > end; });
    EXPECT_EQ(server.titles.size(), 1u);
    kill(waiting, SIGTERM);
    EXPECT_EQ(endOf(waiting), 0);
}

TEST_F(Reminders, TheDesktopAcceptsTheEntries) {
    // The program finds its assets beside its folder.
    const fs::path folder = home.path / "my \"games\" $1";
    fs::create_directories(folder / "build");
    fs::copy(program, folder / "build");
    // The target is made absolute because a relative one would be resolved from the folder of the
    // link.
    fs::create_symlink(fs::absolute("assets"), folder / "assets");
    fs::create_symlink(program.parent_path() / "sounds", folder / "build/sounds");
    // Later starts use this copy, so its path with quotes, spaces and a dollar sign ends up in
    // both entries.
    program = folder / "build/vantorel";
    allow(true);
    withSave([] { SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, 5); });  // the daily hour of lives can be claimed
    killWhileRunning(startGame());
    const pid_t game = startGame();
    ASSERT_TRUE(server.waitUntil([&] { return fs::exists(menu) && fs::exists(atLogin); }));
    // The running game takes the shortcut, and the second process only hands it over and ends with
    // 0.
    EXPECT_EQ(run("--shortcut=2"), 0) << output;
    EXPECT_TRUE(killWhileRunning(game));
    std::string text;
    readFile(menu, text);
    EXPECT_NE(text.find("Actions=play-level;daily-offer;collect-rewards;"), std::string::npos) << text;
    for (const fs::path& entry : {menu, atLogin}) {
        readFile(entry, text);
        EXPECT_EQ(std::system(("desktop-file-validate '" + entry.string() + "'").c_str()), 0) << text;
        // A quote or dollar sign inside a quoted command needs a backslash, and the entry format
        // needs each backslash doubled, so a quote appears as two backslashes and the quote.
        EXPECT_NE(text.find(R"(my \\"games\\" \\$1/build/vantorel")"), std::string::npos) << text;
    }
}
