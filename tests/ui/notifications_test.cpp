// When reminders are scheduled, shown and dropped.
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/services/launch_intent.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "engine/platform/storage.h"
#include "support/game_test.h"
#include "support/temp_folder.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/notifications/notification_service.h"
#include "ui/preference_keys.h"
#include "ui/prompts/notification_popup_controller.h"

using namespace vantorel;

namespace {

// Lets a test grant or withdraw the permission while the game runs.
struct Phone : DeviceSettings {
    bool allowed = true;
    bool allowsNotifications() const override { return allowed; }
};

// Records reminders instead of displaying them. An entry is the reminder's data: the name of its
// kind, or an empty string for one that AssignNotActiveNotification made.
struct Screen : NotificationService {
    std::vector<std::string> shown;
    bool startsAtLogin = false;
    bool show(const Reminder& reminder) override { return shown.push_back(reminder.data), true; }
    void closeAll() override { shown.clear(); }
    void setReminders(bool any) override { startsAtLogin = any; }
};

engine::GameOptions savedIn(const std::filesystem::path& folder) {
    engine::GameOptions options;
    options.data = folder;
    return options;
}

// TempFolder has to be the first base: its path must exist when GameTest is built from it, and the
// folder must outlast the game that writes there.
struct Notifications : private TempFolder, GameTest {
    Notifications() : GameTest(savedIn(path)) { MyDB::installWhenFresh(); }
    Phone& phone = given<DeviceSettings, Phone>();
    Screen& screen = given<NotificationService, Screen>();

    // Installs a fake and returns it. The cast relies on service() handing back the object that
    // was just provided, and the reference is good until another one takes its place.
    template <class Service, class Fake>
    static Fake& given() {
        provide<Service>(std::make_unique<Fake>());
        return static_cast<Fake&>(service<Service>());
    }

    /// Starts the manager as a new run of the game does.
    LocalNotificationManager& start() {
        // The steps let the old manager go before its successor is added. The folder stays, so the
        // new one finds the schedule that the old one saved.
        if (LocalNotificationManager::Instance) destroy(LocalNotificationManager::Instance->object());
        steps(.1);
        world().scene().add("Notifications").add<LocalNotificationManager>();
        steps(.1);
        return *LocalNotificationManager::Instance;
    }
    // Returns null for a kind that isn't scheduled. The pointer leads into the schedule, so use it
    // before the schedule changes.
    static const Reminder* find(LocalNotificationID id) {
        for (const Reminder& reminder : LocalNotificationManager::Instance->schedule().all())
            if (reminder.data == nameOf(id)) return &reminder;
        return nullptr;
    }
    // The reminder must be scheduled, since the result of find is used without a check.
    double daysUntil(LocalNotificationID id) const { return (Date{find(id)->time} - game.clock.utc).totalDays(); }
    // Sets the clock forward in one jump; the second of steps then gives the manager time to
    // notice. That is why days are compared with a tolerance.
    void letPass(double days) {
        game.clock.utc = game.clock.utc + Span::days(days);
        steps(1);
    }
    bool fileExists() const { return std::filesystem::exists(path / "reminders"); }
};

}  // namespace

TEST_F(Notifications, EachKindComesAfterItsDays) {
    EXPECT_EQ(start().schedule().all().size(), 10u);
    EXPECT_TRUE(screen.startsAtLogin);
    EXPECT_NEAR(daysUntil(LocalNotificationID::After_Day1_Life_Restore), 1, .01);
    EXPECT_NEAR(daysUntil(LocalNotificationID::After_Day7_Special_Offer), 7, .01);
    letPass(7.5);
    EXPECT_EQ(screen.shown.size(), 6u);
    EXPECT_EQ(screen.shown.back(), "After_Day7_Special_Offer");
    letPass(8);
    // At 15.5 days the reminder has come once, at 15, and is due again at 30: 14.5 days ahead.
    EXPECT_NEAR(daysUntil(LocalNotificationID::After_Day15_Life_Restore_Repet), 14.5, .01) << "it repeats";
    EXPECT_FALSE(find(LocalNotificationID::After_Day14_New_Truck)) << "it comes once";

    letPass(1);
    // Day 1 has long passed. Finding it again would mean that the start had built a new schedule
    // instead of reading the saved one.
    start();
    EXPECT_FALSE(find(LocalNotificationID::After_Day1_Life_Restore)) << "an ordinary start leaves the schedule alone";
    writeFile(game.options.data / "reminders", "[{\"id\": ");
    start();
    EXPECT_TRUE(find(LocalNotificationID::After_Day1_Life_Restore)) << "a damaged schedule is replaced";
}

TEST_F(Notifications, TheDaysFollowTheDevicesClock) {
    // The game distrusts a date that was set by hand, but the device shows its notifications by it.
    struct SlowClock : TimeSource {
        Date Now() const override { return engine::gameClock().utc + Span::days(-60); }
    };
    given<TimeSource, SlowClock>();
    start();
    // Counted from the slow clock, the reminder of day 1 would have been due 59 days ago and would
    // show now. By the device's clock the first is still half a day off.
    letPass(.5);
    EXPECT_EQ(screen.shown, std::vector<std::string>());
}

TEST_F(Notifications, ATapIsRecordedAndStartsTheDaysAnew) {
    start();
    letPass(7.5);
    // The reminder has been shown by now, but the reward takes a tap on it.
    EXPECT_FALSE(LocalNotificationManager::Has7ClaimAvailable());
    state<LaunchIntent>().receive(0, "After_Day7_Special_Offer");
    EXPECT_TRUE(LocalNotificationManager::Has7ClaimAvailable());
    // The reminder of day 7 had already come; after the tap it is scheduled again, a full 7 days
    // ahead.
    EXPECT_NEAR(daysUntil(LocalNotificationID::After_Day7_Special_Offer), 7, .01);
    LocalNotificationManager::SetClaimed7DaysRewards();
    state<LaunchIntent>().receive(0, "After_Day7_Special_Offer");
    EXPECT_FALSE(LocalNotificationManager::Has7ClaimAvailable()) << "once";
    // A name that matches no kind leaves the last recorded one in place.
    state<LaunchIntent>().receive(0, "Unknown");
    EXPECT_EQ(LocalNotificationManager::Instance->localNotificationID, LocalNotificationID::After_Day7_Special_Offer);
}

TEST_F(Notifications, NothingIsLeftOnceTheyAreNotWanted) {
    const auto switchTo = [](int on) {
        SPrefs::SetInt(PreferenceKeys::Notification, on);
        GameDelegates::RaiseOnUpdateNotification();
    };
    phone.allowed = false;
    EXPECT_TRUE(start().IsDisAllowed);
    AskForNotifications.set(true);
    // Level 12 is just too low for the question, and 13 is the first that allows it.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    EXPECT_FALSE(NotificationPopupController::wantsToOpen());
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
    EXPECT_TRUE(NotificationPopupController::wantsToOpen());
    EXPECT_FALSE(fileExists());
    phone.allowed = true;
    // The permission is looked up again when the game regains focus, as after a visit to the
    // device's settings.
    setFocus(true);
    EXPECT_FALSE(NotificationPopupController::wantsToOpen());
    EXPECT_TRUE(fileExists()) << "the player has just allowed them";

    letPass(1.5);
    EXPECT_FALSE(screen.shown.empty());
    switchTo(0);
    EXPECT_TRUE(screen.shown.empty() && !screen.startsAtLogin && !fileExists());
    switchTo(1);
    // The days start anew with the switch: day 1 is a whole day ahead although 1.5 days have
    // passed since the first schedule.
    EXPECT_NEAR(daysUntil(LocalNotificationID::After_Day1_Life_Restore), 1, .01);

    GameDelegates::RaiseOnDeleteUserDataInvoke();
    // Withdrawn before a step has run, so whatever the deletion leaves for the next steps must not
    // bring the file back.
    phone.allowed = false;
    steps(.1);
    EXPECT_FALSE(fileExists());
}

TEST_F(Notifications, OwnRemindersObeyTheSwitchAndThePermission) {
    auto& manager = start();
    const Date soon = game.clock.utc + Span::hours(1);
    manager.AssignNotification(LocalNotificationID::After_Day14_New_Truck, soon, true);
    manager.AssignNotActiveNotification("Hot", "The oven is ready", NotificationChannelId::Default, soon);
    // The new time replaces the entry of the same kind, and the free reminder adds one: 10 + 1 =
    // 11. Once both have been shown, 9 remain.
    EXPECT_EQ(manager.schedule().all().size(), 11u);
    letPass(.1);
    EXPECT_EQ(screen.shown, (std::vector<std::string>{"After_Day14_New_Truck", ""}));
    phone.allowed = false;
    manager.AssignNotActiveNotification("Hot", "The oven is ready", NotificationChannelId::Default, soon);
    phone.allowed = true;
    // Sets the preference without raising the event, so the schedule isn't cleared and its size
    // shows whether the last call added something.
    SPrefs::SetInt(PreferenceKeys::Notification, 0);
    manager.AssignNotification(LocalNotificationID::After_Day14_New_Truck, soon, true);
    EXPECT_EQ(manager.schedule().all().size(), 9u);
}
