/*
 * Holds the helpers that choose sheet rows, strip white space and turn a record into a plain list
 * of cells. Such a list carries no column names, so a cell's position alone tells its column. A
 * field that is inserted in a ToList moves the cells after it.
 */
#include "leveldata/import/design_sheets.h"

#include <algorithm>
#include <cctype>

namespace vantorel {

std::string GetWhiteSpaceRemovalRegex(std::string input) {
    // The parameter is unsigned because isspace is undefined for negative values, which a plain
    // char of UTF-8 text can have.
    std::erase_if(input, [](unsigned char letter) { return std::isspace(letter); });
    return input;
}

CsvParserIndexFilter::Range CsvParserIndexFilter::SetIndexesForSheet(int maxCount) const {
    // With a filter from 5 to 40 and a sheet of 30 rows, the range is 5 to 30.
    return _filterIndexFromSheet ? Range{_startIndex, std::min(_endIndex, maxCount)} : Range{0, maxCount};
}

std::vector<std::string> LevelDataGoogleSheetJsonModel::ToList() const {
    return {Table,
            Main,
            Sub,
            Key,
            HardLevel,
            LevelTarget,
            TargetValue,
            MainConstraint,
            ConstraintValue,
            Total_Customer,
            SpecialConstraint,
            TotalOrder,
            customerWaitTime,
            nextCustomerTime,
            timeVariation,
            firstCustomerSpawnTime,
            Order_Per_Customer,
            Approx_Earn_Coin,
            Combo_Coins,
            Target_Coin,
            Target_Per,
            Gems,
            BurnTime,
            Min_Earning,
            Max_Earning,
            AutoUpgradeOpen,
            Booster_Recommandation};
}

std::vector<std::string> UpgradeDataJsonObjectModelNew::ToList() const {
    std::vector<std::string> cells{Table,     PARENT,         Id,        NAME,      Level,          TYPE,  UPGRADE_COST,
                                   ITEM_COST, OPENS_AT_LEVEL, COOK_TIME, BURN_TIME, NO_OF_SERVINGS, Index, TAPS};
    // These are copies, so the record keeps its white space.
    for (std::string& cell : cells) cell = std::string(trimmed(cell));
    return cells;
}

}  // namespace vantorel
