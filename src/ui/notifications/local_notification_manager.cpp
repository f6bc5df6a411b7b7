/*
 * Keeps a schedule of reminders in step with the player's switch and the device's permission, and
 * shows those that fall due while the game runs. UpdateNotificationStatus() is the centre: the
 * start, a launch intent, a changed permission and deleted data lead to it. It either clears the
 * schedule, or records a tapped notification and builds a new schedule from the table where one is
 * needed. The saved isLocalNotificationSet tells it whether one was made. onUpdate() looks for due
 * reminders, and the static functions decide from saved values on the permission question and the
 * reward for a return.
 */
#include "ui/notifications/local_notification_manager.h"

#include <cstdlib>
#include <utility>
#include <vector>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/services/device_settings.h"
#include "core/services/launch_intent.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/scene/routine.h"
#include "engine/scene/world.h"
#include "ui/notifications/notification_service.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/preference_keys.h"

namespace vantorel {

DEFINE_COMPONENT(LocalNotificationManager)

namespace {

constexpr int LastSystemWithoutPermission = 32, LevelOfFirstQuestion = 10;
constexpr double SecondsBetweenChecks = .25;

ENUM(ChannelImportance, Low = 0, Default = 1, High = 2)

struct NotificationChannelData {
    NotificationChannelId channelID = NotificationChannelId::Default;
    ChannelImportance channelImportance = ChannelImportance::Default;
    RECORD(NotificationChannelData, channelID, channelImportance)
};

struct NotificationTable {
    std::vector<NotificationChannelData> channels;
    std::vector<LocalNotificationData> notifications;
    RECORD(NotificationTable, channels, notifications)
};

const NotificationTable& table() { return resource<NotificationTable>("ui/notifications"); }

// The first entry for the channel counts. A channel that the table lacks gets the default
// importance, 1.
int urgencyOf(NotificationChannelId id) {
    for (const auto& channel : table().channels)
        if (channel.channelID == id) return int(channel.channelImportance);
    return int(ChannelImportance::Default);
}

/// Newer systems show a permission dialog. Older ones only have a settings page.
bool systemAsksItself() {
    const std::string& version = platform().systemVersion;  // "Android 14 / API-34"
    const size_t dash = version.find('-');
    // Reads the number after the first dash: "Android 14 / API-34" gives 34, which is above 32, so
    // the system asks. A version without a dash, or with no number after it, counts as one that
    // doesn't.
    return dash != version.npos && std::atoi(version.c_str() + dash + 1) > LastSystemWithoutPermission;
}

bool isAllowed() { return service<DeviceSettings>().allowsNotifications(); }
// The player's switch and the device's permission must both agree.
bool isWanted() { return LocalNotificationManager::IsUSerHaveNotificationOn() && isAllowed(); }

Reminder toReminder(const LocalNotificationData& data, Date fireTime) {
    DebugClass::DebugMessageWithColor("Notification created: " + data.notificationTitle + "," + fireTime.text(), "red");
    // The number lets ReminderSchedule::add() replace an older reminder of the same kind. The name
    // is the form that GetNotificationType() turns back into a kind. A repeatDays of 0 makes
    // finish() drop the reminder once it has been shown.
    return {.id = int(data.localNotificationId),
            .data = nameOf(data.localNotificationId),
            .title = data.notificationTitle,
            .text = data.notificationText,
            .smallIcon = data.smallIcon,
            .largeIcon = data.largeIcon,
            .urgency = urgencyOf(data.channelID),
            .time = fireTime.ticks,
            .repeatDays = data.isRepetable ? data.DaysAfterTrigger : 0};
}

bool openSettingsPage(const std::string& operation, const std::string& page) {
    if (service<DeviceSettings>().open(page)) return true;
    DebugClass::DebugMessageWithColor(operation + " Error: the device has no such page", "red");
    return false;
}

}  // namespace

// ---- when the schedule changes

void LocalNotificationManager::onWake() {
    if (!firstStays(Instance, *this)) return;
    keep(object());
    const auto& folder = game().options.data;
    // Without a data folder the path stays empty, and the schedule then lives in memory only.
    // Appending the name to an empty path would put a file in the working directory instead.
    schedule_ = ReminderSchedule(folder.empty() ? folder : folder / "reminders");
    GameDelegates::onNotificationUpdate().listen(*this, [this] { UpdateNotificationStatus(); });
    state<LaunchIntent>().received.listen(*this, [this] { UpdateNotificationStatus(); });
    // The player's choices are gone once all listeners have deleted their data.
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] {
        ClearAllRegisteredNotifications();
        after(*this, 0, [this] { UpdateNotificationStatus(); });
    });
}

void LocalNotificationManager::onStart() { UpdateNotificationStatus(); }

/// The player may come back from the permission dialog or from the system's settings.
void LocalNotificationManager::onFocus(bool) {
    // Compares with the answer that the last update saw, so a change of focus alone doesn't touch
    // the schedule.
    if (isAllowed() != wasAllowed_) UpdateNotificationStatus();
}

void LocalNotificationManager::UpdateNotificationStatus() {
    wasAllowed_ = isAllowed();
    // Stays false on systems without a permission dialog, even when their settings block
    // notifications.
    IsDisAllowed = !wasAllowed_ && systemAsksItself();
    if (!isWanted()) {
        ClearAllRegisteredNotifications();
        // The cleared key makes the first update after notifications are allowed again build a new
        // schedule.
        return RemoveKey();
    }
    const std::string tapped = state<LaunchIntent>().takeNotification();
    if (GetNotificationType(tapped) != LocalNotificationID::None) {
        DebugClass::DebugMessageWithColor("Fetched Notification : " + tapped, "red");
        SPrefs::SetString(LastClickNotificationId, tapped);
        // Makes the check below start the schedule anew, so the days count from this return: an
        // entry for 7 days then falls due 7 days after the tap was recorded.
        RemoveKey();
    }
    // Read back from the save, so the kind is known in later sessions too, when nothing new was
    // tapped.
    localNotificationID = GetNotificationType(SPrefs::GetString(LastClickNotificationId));
    // The key alone isn't enough: it may say 1 while the schedule's file was missing or
    // unreadable, which leaves the schedule empty.
    if (SPrefs::GetInt(PreferenceKeys::isLocalNotificationSet) != 1 || schedule_.empty())
        CreateAndAssignNotificationForFuture();
    service<NotificationService>().setReminders(true);
}

void LocalNotificationManager::RemoveKey() { SPrefs::SetInt(PreferenceKeys::isLocalNotificationSet, 0); }

bool LocalNotificationManager::IsUSerHaveNotificationOn() {
    // Notifications count as switched on until the player has made a choice.
    return SPrefs::GetInt(PreferenceKeys::Notification, 1) == 1;
}

LocalNotificationID LocalNotificationManager::GetNotificationType(const std::string& name) {
    return enumOf<LocalNotificationID>(name).value_or(LocalNotificationID::None);
}

// ---- the schedule

void LocalNotificationManager::CreateAndAssignNotificationForFuture() {
    // This also ends with setReminders(false), so the caller has to switch the device's reminders
    // on afterwards, as UpdateNotificationStatus() does.
    ClearAllRegisteredNotifications();
    // The device shows them by its own clock, which may differ from the game's.
    const Date now = gameClock().utc;
    // Collected first, because add() writes the file once per call.
    std::vector<Reminder> reminders;
    for (const auto& notification : table().notifications)
        reminders.push_back(toReminder(notification, now + Span::days(notification.DaysAfterTrigger)));
    schedule_.add(reminders);
    SPrefs::SetInt(PreferenceKeys::isLocalNotificationSet, 1);
}

void LocalNotificationManager::RegisterNotification(const LocalNotificationData& data, Date fireTime) {
    schedule_.add({toReminder(data, fireTime)});
}

void LocalNotificationManager::ClearAllRegisteredNotifications() {
    // The reminders are gone from memory even if this fails, but a file that remains is read again
    // when the next schedule is made from it.
    if (!schedule_.clear()) DebugClass::DebugErrorMessage("ClearAllRegisteredNotifications: the file can't be deleted");
    service<NotificationService>().closeAll();
    service<NotificationService>().setReminders(false);
}

// The title, text and icons come from the table and the time from the caller, so DaysAfterTrigger
// has no say here. A kind without an entry adds nothing, which is why the device is told at the
// end whether any reminder is left.
void LocalNotificationManager::AssignNotification(LocalNotificationID id, Date fireAtTime, bool removeOld) {
    if (!isWanted()) return;
    if (removeOld) DeleteNotification(id);
    for (const auto& notification : table().notifications)
        if (notification.localNotificationId == id) RegisterNotification(notification, fireAtTime);
    service<NotificationService>().setReminders(!schedule_.empty());
}

// Schedules a text that needs no entry in the table. The id and the repetition keep the defaults
// of Reminder.
void LocalNotificationManager::AssignNotActiveNotification(const std::string& title, const std::string& text,
                                                           NotificationChannelId channel, Date FireTime) {
    if (!isWanted()) return;
    schedule_.add({{.data = "",
                    .title = title,
                    .text = text,
                    .smallIcon = "icon_main",
                    .largeIcon = "icon_main",
                    .urgency = urgencyOf(channel),
                    .time = FireTime.ticks}});
    service<NotificationService>().setReminders(true);
}

void LocalNotificationManager::DeleteNotification(LocalNotificationID id) { schedule_.cancel(int(id)); }

// ---- reminders that fall due while the player is in the game

void LocalNotificationManager::onUpdate(float) {
    const double now = gameClock().realTime;
    // With .25 seconds between checks, this runs at most four times a second, whatever the frame
    // rate.
    if (now - lastCheck_ < SecondsBetweenChecks) return;
    lastCheck_ = now;
    service<NotificationService>().update();
    showDue();
}

void LocalNotificationManager::showDue() {
    const Date now = gameClock().utc;
    // due() returns copies, so finish() may change the schedule during the loop.
    for (const Reminder& reminder : schedule_.due(now)) {
        // Finished before it is shown, so the next check doesn't find it again, however it was
        // shown. One that repeats is put back at a time after now and isn't part of this round.
        schedule_.finish(reminder, now);
        if (!service<NotificationService>().show(reminder))
            ToastMessageController::ShowToastMessage(reminder.text, false);
    }
}

// ---- the permission, and the reward for a return after a week

bool LocalNotificationManager::Has7ClaimAvailable() {
    // The tapped kind is saved, so the reward stays available over restarts until it is claimed or
    // another kind is tapped. The claim is blocked by the mere presence of the key, whatever its
    // value, or by a receipt.
    return SPrefs::GetString(LastClickNotificationId) == nameOf(LocalNotificationID::After_Day7_Special_Offer) &&
           !SPrefs::HasKey(Is7DaysClaimed) && !Receipts::has(ReceiptOf7Days);
}

void LocalNotificationManager::SetClaimed7DaysRewards() { SPrefs::SetInt(Is7DaysClaimed, 1); }

bool LocalNotificationManager::OpenNotificationAllowance() {
    // IsDisAllowed dates from the last update, so the permission is asked for afresh at the end.
    // With no saved level the limit is 10: a highest level of 10 isn't enough, 11 is. Instance is
    // tested before it is used, as this may be called without one.
    return AskForNotifications.get() && platform().system == Platform::System::Android && Instance &&
           Instance->IsDisAllowed &&
           SPrefs::GetInt(PreferenceKeys::NotificationAllowedLevel, LevelOfFirstQuestion) < highestLevelUnlocked() &&
           !isAllowed();
}

void LocalNotificationManager::TurnOnClick() {
    if (platform().system != Platform::System::Android) return;
    if (systemAsksItself()) return service<DeviceSettings>().askForNotifications();
    // The second page is tried only if the first can't be opened, and a report is sent if neither
    // can.
    if (openSettingsPage("OpenAndroidSetting-ACTION_APPLICATION_DETAILS_SETTINGS",
                         "android.settings.ACTION_APPLICATION_DETAILS_SETTINGS") ||
        openSettingsPage("OpenAndroidSetting2", "android.settings.ALL_APPS_NOTIFICATION_SETTINGS"))
        return;
    CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::Unidentified,
                                                     "ACTION_APPLICATION_DETAILS_SETTINGS_" + platform().appVersion);
}

}  // namespace vantorel
