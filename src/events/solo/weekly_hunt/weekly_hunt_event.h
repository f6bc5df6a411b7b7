// The weekly hunt: each day counts something else in the levels, and has three chests.
#pragma once
#include <utility>
#include <vector>

#include "events/framework/timed_event.h"
#include "leveldata/sheets/sheet_enums.h"
#include "rewards/claim.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

/// The hunt of one weekday: a row of assets/data/events/solo/weekly_hunt.xml.
struct HuntData {
    std::string HuntName, HuntHintText;  // in English
    ChestHuntType HuntType{};
    PictureName PanelHuntSprite, TargetHuntSprite;
    std::vector<EventHelpStep> helps;
    std::vector<Milestone> chests;
    RECORD(HuntData, HuntName, HuntHintText, HuntType, PanelHuntSprite, TargetHuntSprite, helps, chests)
};

/// Progress is stored at once, so it also counts in a level that is then lost. What is left unclaimed ends with the
/// day.
class WeeklyHuntEvent : public TimedEvent {
public:
    WeeklyHuntEvent() : TimedEvent("WeeklyHunt") {}

    std::string popup() const override { return "events/weekly_hunt/popup"; }
    bool hasPrize() const override { return IsRewardIsAvailable(); }
    float rim() const override { return evenFill(thresholdsOf(chests()), float(progress())); }
    std::optional<Date> runEnd() const override;  // the end of the day
    bool wantsToOpen() const override { return IsFirstTimeAutoOpen; }
    void StartThisEvent() override;
    void completed() override { EventComplete(); }
    void open() override;
    void explain() override;
    /// Begins the next day's hunt when its day has come.
    void updateOnMap() override;

    // ---- today's hunt
    const HuntData* activeHunt() const;  // null while the event doesn't run
    int progress() const;
    std::vector<Milestone> chests() const;
    bool IsGiftCollected(int GiftID) const;
    bool IsRewardIsAvailable() const;

    /// Pays a chest that is reached and not collected. Returns null for any other.
    Shown GiveGiftOfSelectedBox(int GiftID);

    static void StartEvent();
    static void EventComplete();
    static void CollectTargetEvent(int Target, const std::vector<RewardDataType>&);

    // For testers. They do nothing on other devices.
    void ResetKey();
    void TestCollectHunt(int HuntValue);

    bool IsFirstTimeAutoOpen = false;  // the day's hunt has just begun, and its popup hasn't opened yet
    /// Returns that flag and clears it.
    bool IsAutoOpenThiPopup() { return std::exchange(IsFirstTimeAutoOpen, false); }

private:
    static bool InitToday();
    void beginToday();
    void showOnButton() const;
};

struct MyHuntCollectInGameplay {
    /// Adds to the progress if this is today's hunt.
    static void CollectHunt(ChestHuntType, int HuntValue);
};

/// Counts in the levels, and enters the hunt in the planner.
void startWeeklyHunt();

}  // namespace vantorel
