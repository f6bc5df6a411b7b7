// The board of the dice event: a round path of 24 cells, and the rules for what a new board holds and where a roll
// leads.
#pragma once
#include <array>
#include <functional>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

/// The save holds these names.
struct RewardObjectStruct {
    int amount = 0;
    DiceReward rewardType{};
    bool isClaimed = false;
    RECORD(RewardObjectStruct, amount, rewardType, isClaimed)
};

/// How likely a roll leads to a kind of cell, and what such a cell pays.
struct DiceEventRewardData {
    DiceEventProbType ProbType{};
    int probability = 0;  // in percent, unless an earlier row was drawn
    AmountLimits AmountRange{};
    std::vector<DiceReward> rewardTypes{};  // of boosters
    RECORD(DiceEventRewardData, ProbType, probability, AmountRange, rewardTypes)
};

/// assets/data/events/solo/dice.xml, with the values of the downloaded sheet in place of its own.
struct DiceTable {
    std::vector<int> KeyPos{}, GiftBoxPos{}, BoosterPos{};  // other cells hold coins and diamonds in turn
    int MaxBlankSpaceCtr = 3;  // after more rolls than this to empty cells, a full one follows
    std::vector<DiceEventRewardData> rewardProbablityList{};  // in the order of the draw
    RECORD(DiceTable, KeyPos, GiftBoxPos, BoosterPos, MaxBlankSpaceCtr, rewardProbablityList)

    const DiceEventRewardData* GetProbReward(DiceEventProbType) const;
};
DiceTable diceTable();

class DiceBoard {
public:
    static constexpr size_t Cells = 24;
    static constexpr int KeysForTheChest = 4;

    std::array<RewardObjectStruct, Cells> cells;
    int playerCurrentIndex = 0;

    /// Lays a new board.
    static DiceBoard make(const DiceTable&);

    int keyCount() const;
    int TotalBlankSpace() const;
    bool matches(const RewardObjectStruct&, DiceEventProbType, const DiceTable&) const;

    /// Draws the kind of cell to which a roll should lead.
    static DiceEventProbType draw(const DiceTable&);
    /// Returns the steps to a cell of this kind, from 3 to 11, or 5 to 12 at random when none is in reach.
    /// `blankSpacectr` counts the rolls that have led to no reward.
    int stepsTo(DiceEventProbType, const DiceTable&, int& blankSpacectr) const;

private:
    int firstInReach(const std::function<bool(const RewardObjectStruct&)>&) const;
};

/// Returns what a cell pays. A key pays nothing by itself.
std::vector<RewardDataType> rewardsOf(const RewardObjectStruct&);
/// Converts the kinds that are paid as they are.
RewardType rewardTypeOf(DiceReward);

}  // namespace vantorel
