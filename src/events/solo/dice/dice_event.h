// The dice dinner: each won level earns a spoon, and ten spoons pay for a roll. The player walks around the table and
// gets what lies there. Four keys open the chest in the middle, and the table is laid anew.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "events/framework/common_event_timer.h"
#include "events/solo/dice/dice_board.h"
#include "rewards/payout.h"

namespace vantorel {

class DiceEvent : public TruckEvent {
public:
    static constexpr int SpoonsForARoll = 10;

    DiceEvent();

    std::string popup() const override { return "events/dice/popup"; }
    bool hasPrize() const override { return isOn() && spoons() >= SpoonsForARoll; }
    std::string dotText() const override { return std::to_string(spoons() / SpoonsForARoll); }
    /// By itself, the popup opens only once in each run, and never when a new truck waits.
    bool wantsToOpen() const override;
    void StartThisEvent() override;
    /// Shows the spoons on the button.
    void updateOnMap() override;
    void begun() override;
    void open() override;

    const DiceBoard& board() const { return board_; }
    const std::vector<RewardDataType>& collectableReward() const { return chest_; }
    static int spoons();
    /// Returns the spoons and the price of a roll, such as "23/10".
    static std::string spoonText() { return std::to_string(spoons()) + "/" + std::to_string(SpoonsForARoll); }

    struct Roll {
        int steps = 0;
        DiceBoard landed{};                         // the board after the roll, before a new one is laid
        RewardObjectStruct cell{};                  // where the player has landed, as it was before
        std::shared_ptr<Payout> reward{}, chest{};  // to show them afterwards; null if there is none
    };
    /// Stores the whole roll, with its price and rewards. Returns nothing when there are too few spoons.
    std::optional<Roll> roll();
    /// The same with a given number of steps, for testers. It costs no spoons.
    std::optional<Roll> testRoll(int steps);

    static void testRemoveSpoons();

    /// Adds spoons that were bought. Between two runs, they are kept for the next one.
    void addSpoons(const std::string& transaction, int amount);

    /// Sets what a run begins with.
    static void EventInitialized();
    static void StartEvent();
    static void CompleteEvent();

private:
    void prepare();
    void LoadBoard();
    static void SaveBoard(const DiceBoard&);
    static DiceBoard ResetRewardsPositions();  // lays and stores a new board
    Roll move(int steps, int price);

    DiceBoard board_;
    std::vector<RewardDataType> chest_;
    int blankSpacectr = 0;
};

}  // namespace vantorel
