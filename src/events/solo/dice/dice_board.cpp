/*
 * Merges the downloaded sheet into the event's own table, lays boards from the result, and works
 * out how far a roll goes and what a cell pays. A roll first draws a kind of cell and then looks
 * for one ahead of the player, so the steps follow from the wanted landing. Amounts are fixed when
 * a board is laid, but a gift box is filled when it is paid. Nothing is saved here: the caller
 * keeps the board and the count of blank rolls.
 */
#include "events/solo/dice/dice_board.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "core/diagnostics/debug_class.h"
#include "engine/assets/resource.h"
#include "engine/scene/game.h"
#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {
namespace {

using enum DiceEventProbType;

constexpr int FirstInReach = 3, CellsInReach = 9;

bool has(const std::vector<int>& cells, size_t cell) { return std::ranges::count(cells, int(cell)) > 0; }

// The upper end of the range is exclusive, so the + 1 lets the maximum itself be drawn.
int amountBetween(const AmountLimits& limits) { return game().random.range(limits.minimum, limits.maximum + 1); }

void replaceCells(DiceTable& table, const std::vector<DiceEventRewardClass>& cells) {
    // A sheet that doesn't describe exactly 24 cells is ignored, and the table keeps its own
    // positions. Otherwise all three lists are replaced together, and a cell of another type
    // becomes a coin or a diamond.
    if (cells.size() != DiceBoard::Cells) return;
    table.KeyPos.clear();
    table.GiftBoxPos.clear();
    table.BoosterPos.clear();
    for (const DiceEventRewardClass& cell : cells) {
        if (cell.PosType == KeyPlace) table.KeyPos.push_back(cell.index);
        if (cell.PosType == MystryBoxPlace) table.GiftBoxPos.push_back(cell.index);
        if (cell.PosType == NormalBoosterPlace) table.BoosterPos.push_back(cell.index);
    }
}

void replaceRows(DiceTable& table, const std::vector<DiceEventProbabilityClass>& rows) {
    // The loop runs over the table's own rows, so their number and order, on which the draw
    // depends, stay as they are. A kind that the sheet lacks keeps its values, and one that only
    // the sheet has is ignored.
    for (DiceEventRewardData& own : table.rewardProbablityList) {
        const auto row = std::ranges::find(rows, own.ProbType, &DiceEventProbabilityClass::PosType);
        if (row != rows.end()) own = {own.ProbType, row->Probability, row->AmountRange, row->RewardTypes};
    }
}

/// A draw from other rows would never end, and a board without four keys could never be completed.
bool isPlayable(const DiceTable& table) {
    // Counts cells and not entries, so duplicates and positions outside the board don't help: 1,
    // 1, 5, 9 makes three keys, which is too few.
    int keys = 0;
    for (size_t cell = 0; cell < DiceBoard::Cells; cell++) keys += has(table.KeyPos, cell);
    return keys >= DiceBoard::KeysForTheChest &&
           std::ranges::any_of(table.rewardProbablityList, [](const auto& row) { return row.probability > 0; }) &&
           std::ranges::all_of(table.rewardProbablityList, [](const auto& row) {
               return row.AmountRange.minimum >= 0 && row.AmountRange.minimum <= row.AmountRange.maximum;
           });
}

// The usual limits stand in when the table has no row for the kind. A gift box gets 0, because
// rewardsOf decides on its contents.
int amountOf(DiceReward reward, const DiceTable& table) {
    constexpr AmountLimits UsualCoins{10, 199}, UsualDiamonds{1, 2}, One{1, 1};
    const auto drawn = [&](DiceEventProbType kind, const AmountLimits& usual) {
        const DiceEventRewardData* row = table.GetProbReward(kind);
        return amountBetween(row ? row->AmountRange : usual);
    };
    switch (reward) {
        case DiceReward::Coin:
            return drawn(CoinPlace, UsualCoins);
        case DiceReward::Diamond:
            return drawn(GemPlace, UsualDiamonds);
        case DiceReward::Key:
            return 1;
        case DiceReward::GiftBox:
            return 0;
        default:
            return drawn(NormalBoosterPlace, One);
    }
}

}  // namespace

// ---- the table

const DiceEventRewardData* DiceTable::GetProbReward(DiceEventProbType kind) const {
    // The result points into the table's own list, so it is valid only while the table lives and
    // the list is unchanged.
    const auto row = std::ranges::find(rewardProbablityList, kind, &DiceEventRewardData::ProbType);
    return row == rewardProbablityList.end() ? nullptr : &*row;
}

DiceTable diceTable() {
    DiceTable table = resource<DiceTable>("events/solo/dice");
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<DiceEvent_GoogleSheet>(EventCalenderName::Dice);
    if (!sheet) return table;
    // The sheet is applied to a copy, since positions and rows can only be judged together. If the
    // mixture can't be played, the untouched table is still there to return.
    DiceTable changed = table;
    replaceCells(changed, sheet->Positionlist);
    replaceRows(changed, sheet->Probablitylist);
    if (isPlayable(changed)) return changed;
    DebugClass::DebugErrorMessage("Dice ABTesting Wrong Format: the board can't be played");
    return table;
}

// ---- the board

DiceBoard DiceBoard::make(const DiceTable& table) {
    DiceBoard board;
    for (size_t i = 0; i < Cells; i++) {
        // The first cell is treated as if a key came before it, so its coin or diamond is left to
        // chance. The same happens after a real key, gift box or booster; from there on the two
        // alternate.
        const DiceReward before = i == 0 ? DiceReward::Key : board.cells[i - 1].rewardType;
        DiceReward& reward = board.cells[i].rewardType;
        // A cell that stands in several lists becomes a key first, then a gift box, then a
        // booster.
        if (has(table.KeyPos, i))
            reward = DiceReward::Key;
        else if (has(table.GiftBoxPos, i))
            reward = DiceReward::GiftBox;
        else if (has(table.BoosterPos, i))
            reward = DiceReward(
                game().random.range(int(DiceReward::MagicBooster), int(DiceReward::ExtraChanceThreeConstraint) + 1));
        else if (before == DiceReward::Coin || before == DiceReward::Diamond)
            reward = before == DiceReward::Coin ? DiceReward::Diamond : DiceReward::Coin;
        else
            reward = game().random.chance(.5f) ? DiceReward::Coin : DiceReward::Diamond;
        board.cells[i].amount = amountOf(reward, table);
    }
    return board;
}

int DiceBoard::keyCount() const {
    return int(std::ranges::count_if(
        cells, [](const auto& cell) { return cell.isClaimed && cell.rewardType == DiceReward::Key; }));
}

int DiceBoard::TotalBlankSpace() const { return int(std::ranges::count(cells, true, &RewardObjectStruct::isClaimed)); }

bool DiceBoard::matches(const RewardObjectStruct& cell, DiceEventProbType kind, const DiceTable& table) const {
    // A claimed cell matches only BlankSpace, and an unclaimed one matches anything but that.
    if (cell.isClaimed || kind == BlankSpace) return cell.isClaimed && kind == BlankSpace;
    switch (kind) {
        case CoinPlace:
            return cell.rewardType == DiceReward::Coin;
        case GemPlace:
            return cell.rewardType == DiceReward::Diamond;
        case MystryBoxPlace:
            return cell.rewardType == DiceReward::GiftBox;
        case KeyPlace:
            return cell.rewardType == DiceReward::Key;
        default: {
            const DiceEventRewardData* boosters = table.GetProbReward(NormalBoosterPlace);
            return boosters && std::ranges::count(boosters->rewardTypes, cell.rewardType) > 0;
        }
    }
}

// ---- the roll

DiceEventProbType DiceBoard::draw(const DiceTable& table) {
    // Each row gets a random number of its own, and the first that passes wins, so a row's real
    // chance depends on those before it. A row of 100 ends the draw, and later rows are never
    // reached. When none passes, the round starts again.
    while (true)
        for (const DiceEventRewardData& row : table.rewardProbablityList)
            if (game().random.range(0, 100) <= row.probability) return row.ProbType;
}

/// Returns the steps to the first such cell, counted from the start of the board and not from the player, or 0.
int DiceBoard::firstInReach(const std::function<bool(const RewardObjectStruct&)>& fits) const {
    for (size_t i = 0; i < Cells; i++) {
        // Adding Cells keeps the sum from being negative past the start. With the player at 20,
        // cell 2 is (2 - 20 + 24) % 24 = 6 steps away and is found before cell 23, which is only 3
        // away. No fitting cell gives 0, as the reach begins at 3.
        const int steps = (int(i) - playerCurrentIndex + int(Cells)) % int(Cells);
        if (steps >= FirstInReach && steps < FirstInReach + CellsInReach && fits(cells[i])) return steps;
    }
    return 0;
}

int DiceBoard::stepsTo(DiceEventProbType kind, const DiceTable& table, int& blankSpacectr) const {
    if (const int steps = firstInReach([&](const auto& cell) { return matches(cell, kind, table); })) {
        blankSpacectr = kind == BlankSpace ? blankSpacectr + 1 : 0;
        return steps;
    }
    // The wanted kind is out of reach. The roll counts as blank before its random steps are
    // chosen, wherever they end.
    blankSpacectr++;
    // With a maximum of 3, at least four cells must be claimed and the count must have reached 4.
    // If no unclaimed cell is in reach, the count stays, and the next miss tries again.
    if (TotalBlankSpace() > table.MaxBlankSpaceCtr && blankSpacectr > table.MaxBlankSpaceCtr)
        if (const int steps = firstInReach([](const auto& cell) { return !cell.isClaimed; })) {
            blankSpacectr = 0;
            return steps;
        }
    constexpr int Fewest = 5, Most = 12;
    return game().random.range(Fewest, Most + 1);
}

// ---- what the cells pay

RewardType rewardTypeOf(DiceReward reward) {
    // Apart from the key, the two enums must agree in their numbers up to
    // ExtraChanceThreeConstraint, because the value is simply cast. LoadBoard relies on the
    // exception to reject a stored board.
    if (reward == DiceReward::Key) return RewardType::Key;
    if (reward > DiceReward::ExtraChanceThreeConstraint)
        throw std::invalid_argument(nameOf(reward) + " is no single reward");
    return RewardType(int(reward));
}

std::vector<RewardDataType> rewardsOf(const RewardObjectStruct& cell) {
    if (cell.rewardType == DiceReward::Key) return {};
    if (cell.rewardType != DiceReward::GiftBox) return {{rewardTypeOf(cell.rewardType), cell.amount}};
    using enum RewardType;
    static const std::vector Boosters{CandyBooster, MagicBooster, InstaServe, InstaCook, NoBurn};
    constexpr int LeastCoins = 50, MostCoins = 100;
    // Coins and booster are drawn anew at each call, so a caller that pays and shows a gift box
    // must keep one result for both.
    return {{Diamond, 2}, {Coin, game().random.range(LeastCoins, MostCoins + 1)}, {game().random.pick(Boosters), 1}};
}

}  // namespace vantorel
