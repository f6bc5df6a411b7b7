// The chef's fortune: one customer of each level wears the chef's cap. The caps of won levels open chests on three
// boards. All boards share the caps, and a board that is behind the others catches up without them.
#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "events/framework/common_event_timer.h"
#include "leveldata/sheets/sheet_enums.h"
#include "rewards/payout.h"

namespace vantorel {

/// The progress in one period, which the save and the player's document hold as JSON.
struct VaruFortuneData {
    std::string StartDate{};  // set only when the record was made anew in mid-period
    int CapCounter = 0;       // not spent yet
    int ChestMainCounter = 0, ChestBoosterCounter = 0, ChestSpoonCounter = 0;  // opened on each board
    bool GemBuy = false, BoosterBuy = false;
    RECORD(VaruFortuneData, StartDate, CapCounter, ChestMainCounter, ChestBoosterCounter, ChestSpoonCounter, GemBuy,
           BoosterBuy)

    int opened(SidePanels) const;
    void setOpened(SidePanels, int chests);
    /// The highest number of chests that are open on any board.
    int front() const { return std::max({ChestMainCounter, ChestBoosterCounter, ChestSpoonCounter}); }
    bool isUnlocked(SidePanels) const;
};

struct VaruFortuneChest {
    int TargetCapCount = 0;  // the caps that it costs; 0: as in the built-in table
    std::vector<RewardDataType> rewards;
    RECORD(VaruFortuneChest, TargetCapCount, rewards)
};

/// An entry of assets/data/events/solo/fortune.xml.
struct VaruFortuneBoard {
    SidePanels panel{};
    std::string header;   // of its rewards
    std::string product;  // that unlocks it; empty for the main board
    std::vector<VaruFortuneChest> chests;
    RECORD(VaruFortuneBoard, panel, header, product, chests)
};

class VaruFortuneEvent : public TruckEvent {
public:
    VaruFortuneEvent();

    std::string popup() const override { return "events/fortune/popup"; }
    bool hasPrize() const override;
    float rim() const override;
    /// By itself, the popup opens only once in each run. The planner opens it when a chest of the main board waits.
    bool wantsToOpen() const override { return isOn() && EventTimer.IsEventFreshUnlocked(); }
    void StartThisEvent() override;
    void begun() override;
    void completed() override;
    /// Opens the boards, without the introduction.
    void open() override;
    /// A tap on its button. The first one of a period opens the introduction.
    void tap() override;

    // ---- the boards
    static VaruFortuneData record();
    static VaruFortuneBoard board(SidePanels);
    /// Returns how many caps the chest costs.
    static int GetCapNeededAsPerChestCounter(SidePanels, int chest);
    static int target(SidePanels board) { return GetCapNeededAsPerChestCounter(board, record().front()); }

    /// True when the board's next chests can be opened now.
    bool canOpenChests(SidePanels board) const { return lastDueChest(board) >= 0; }
    /// Returns the last of these chests, or -1.
    int lastDueChest(SidePanels) const;
    /// The planner's test. It ignores whether the board is unlocked.
    bool CanCollect(SidePanels) const;
    static bool IsCurrentPanelRewardsCollected(SidePanels);
    static bool IsAllRewardCollected();

    struct Opened {
        int first = 0, last = 0;            // the chests, both included
        std::shared_ptr<Payout> rewards{};  // to show them afterwards
    };
    /// Opens and pays all chests that the board can open now. Returns nothing if there are none. The last chest of the
    /// last board ends the run.
    std::optional<Opened> openChests(SidePanels);

    /// Unlocks a paid board for the running period. Returns false when none runs or the board is unlocked already.
    bool SetBuyData(SidePanels);
    Signal<> changed;  // a board was unlocked

    static bool isIntroductionDue();
    static void introduce();

    /// Adds caps while the next chest needs more, for testers. Does nothing on other devices.
    static void TestButton(int increaseValue);

    // ---- its reports
    static void StartEvent();
    static void CompletEvent(SidePanels);
    static void CollectTargetEvent(SidePanels, int chest, const std::vector<RewardDataType>&);

private:
    static bool CheckIsEndOrNewStart();
    void ResetDatas() const;
    void LoadData() const;
    void storePeriodEnd() const;
    void endWrongPeriod() const;
};

/// Sells the paid boards, and enters the event in the planner.
void startVaruFortune();

}  // namespace vantorel
