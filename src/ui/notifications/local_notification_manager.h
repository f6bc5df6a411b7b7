// Schedules the notifications that invite the player back, and rewards a return after a week.
#pragma once
#include <string>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/describe.h"
#include "engine/scene/component.h"
#include "engine/scene/setting.h"
#include "ui/notifications/reminder_schedule.h"

namespace vantorel {

inline const Setting<bool> AskForNotifications("ui.askForNotifications", false,
                                               "Lets the game ask on arrival whether it may show notifications.");

/// The kinds of notification. The names are stored, and the numbers replace an older notification of the same kind.
ENUM(LocalNotificationID, After_Day1_Life_Restore = 0, After_Day1_Free_Reward_Available = 1, After_Day2_Free_Spin = 2,
     After_Day2_New_Event = 3, After_Day7_Special_Offer = 4, After_Day14_New_Truck = 5, After_Day32_Daily_rewards = 6,
     After_Day30_Life_Request = 7, After_Day15_Life_Restore_Repet = 8, After_Day1_WelcomeBack = 9, None = 10)

ENUM(NotificationChannelId, Default)

/// An entry of assets/data/ui/notifications.xml.
struct LocalNotificationData {
    NotificationChannelId channelID = NotificationChannelId::Default;
    LocalNotificationID localNotificationId = LocalNotificationID::None;
    std::string notificationTitle, notificationText;  // shown as they are
    std::string smallIcon, largeIcon;
    int DaysAfterTrigger = 1;
    bool isRepetable = false;
    RECORD(LocalNotificationData, channelID, localNotificationId, notificationTitle, notificationText, smallIcon,
           largeIcon, DaysAfterTrigger, isRepetable)
};

class LocalNotificationManager : public Component {
    COMPONENT(LocalNotificationManager)
    SAVE_KEYS(LastClickNotificationId)  // the name of the kind that was tapped last
    SAVE_KEY_NAMED(Is7DaysClaimed, "Is7DaysClainNotificationKey")

    static inline Ref<LocalNotificationManager> Instance;

    LocalNotificationID localNotificationID = LocalNotificationID::None;  // the kind that was tapped last
    bool IsDisAllowed = false;  // the device asks, and the player hasn't agreed

    static bool IsUSerHaveNotificationOn();  // the player's switch, not the device's permission
    static LocalNotificationID GetNotificationType(const std::string& name);  // None for an unknown name

    /// Records a tapped notification, and makes or deletes the schedule. It leaves a schedule that exists alone.
    void UpdateNotificationStatus();
    void CreateAndAssignNotificationForFuture();
    void ClearAllRegisteredNotifications();
    void RemoveKey();  // makes the next status check start a new schedule

    /// These do nothing while notifications are switched off or not allowed.
    void AssignNotification(LocalNotificationID, Date fireAtTime, bool removeOld);
    void AssignNotActiveNotification(const std::string& title, const std::string& text, NotificationChannelId,
                                     Date FireTime);
    void DeleteNotification(LocalNotificationID);

    static constexpr const char* ReceiptOf7Days = "SeventhDay";
    static bool Has7ClaimAvailable();  // a notification brought the player back after a week
    static void SetClaimed7DaysRewards();
    static bool OpenNotificationAllowance();  // true when it is time to ask for the permission
    /// Asks for the permission, or opens the settings of a system that has none.
    static void TurnOnClick();

    const ReminderSchedule& schedule() const { return schedule_; }

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;
    void onFocus(bool) override;

private:
    void RegisterNotification(const LocalNotificationData&, Date fireTime);
    void showDue();

    ReminderSchedule schedule_;
    bool wasAllowed_ = false;
    double lastCheck_ = 0;
};

}  // namespace vantorel
