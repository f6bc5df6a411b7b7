// The rows of the designers' level, order and upgrade sheets, and their parsers. Only tools use them.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "leveldata/import/csv_parser.h"

namespace vantorel {

// One row of the level sheet. Its cells stay text, so a tool that needs a number has to convert
// it.
struct LevelJsonObjectModel {
    std::string GlobleLevel, SubLevel, levelTarget, targetValue, mainConstraint, constraintValue, SpecialConstraint,
        Key, difficulty, Gems, firstCustomerSpawnTime, isMultipleCustomerSpawn, customerWaitTime, nextCustomerTime,
        CustomerPatienceRandomness;
    // The macro knows only the names it is given, so a new column has to be added both to the
    // declaration and to this list.
    RECORD(LevelJsonObjectModel, GlobleLevel, SubLevel, levelTarget, targetValue, mainConstraint, constraintValue,
           SpecialConstraint, Key, difficulty, Gems, firstCustomerSpawnTime, isMultipleCustomerSpawn, customerWaitTime,
           nextCustomerTime, CustomerPatienceRandomness)
};

struct OrderJsonObjectModel {
    std::string MAIN, SUB, Order_1, Order_2, Order_3;
    RECORD(OrderJsonObjectModel, MAIN, SUB, Order_1, Order_2, Order_3)
};

// Costs, prices, times and servings have four columns each, _0 to _3, so one row holds 20 such
// values for an item. UpgradeDataJsonObjectModelNew has a Level column and single values instead.
struct UpgradeDataJsonObjectModel {
    std::string Item, ID, Unlockatlevel, Coincost_0, Coincost_1, Coincost_2, Coincost_3, Price_0, Price_1, Price_2,
        Price_3, CookTime_0, CookTime_1, CookTime_2, CookTime_3, BurnTime_0, BurnTime_1, BurnTime_2, BurnTime_3,
        Serving_0, Serving_1, Serving_2, Serving_3;
    RECORD(UpgradeDataJsonObjectModel, Item, ID, Unlockatlevel, Coincost_0, Coincost_1, Coincost_2, Coincost_3, Price_0,
           Price_1, Price_2, Price_3, CookTime_0, CookTime_1, CookTime_2, CookTime_3, BurnTime_0, BurnTime_1,
           BurnTime_2, BurnTime_3, Serving_0, Serving_1, Serving_2, Serving_3)
};

// Reads a sheet into typed rows and keeps them for the tool. The aliases below fix the row type
// for each kind of sheet. One parser can read several texts in turn, but it holds only the rows of
// the last one that was read without an error.
template <class Row>
struct BaseCSVParser {
    CSVParser::CSVParseData csvParseData;
    struct JsonDataModel {
        std::vector<Row> jsonObjectModel;
    } jsonDataModel;

    /// Replaces the last result and then runs the action. An error in the sheet is thrown, and the action doesn't run.
    void OnParseCSVData(std::string_view text, const std::function<void()>& csvParseAction = {}) {
        csvParseData = {};
        CSVParser::DeserializeModel<Row>(csvParseData, text);
        // This is assigned only after the whole text was read. If DeserializeModel throws,
        // jsonDataModel still holds the rows of the previous sheet.
        jsonDataModel = {csvParseData.GetModelData<Row>()};
        // The action is optional, and calling an empty std::function would throw.
        if (csvParseAction) csvParseAction();
    }
};
using LevelDataCSVParser = BaseCSVParser<LevelJsonObjectModel>;
using OrderDataCSVParser = BaseCSVParser<OrderJsonObjectModel>;
using UpgradeDataCSVParser = BaseCSVParser<UpgradeDataJsonObjectModel>;

/// Returns the text without any white space.
std::string GetWhiteSpaceRemovalRegex(std::string input);

/// Says which rows of a sheet a tool copies into a list, and where in that list they go.
struct CsvParserIndexFilter {
    // The two flags are independent: the first limits which rows are read, the second decides
    // where they are put. With the defaults the whole sheet is copied to the start of the list.
    bool _filterIndexFromSheet = false, _fillScriptableFromStart = true;
    // _startIndex has two uses, as the first row of the filter and as the offset in the list. Each
    // applies only if its flag asks for it, and _endIndex matters only to the filter.
    int _startIndex = 0, _endIndex = 0;

    struct Range {
        int start, end;
    };
    // The end is never above maxCount, but the start is not adjusted. A start of 30 in a sheet of
    // 20 rows gives 30 to 20, which a loop from start up to end passes over.
    Range SetIndexesForSheet(int maxCount) const;
    int SetIndexForScriptable() const { return _fillScriptableFromStart ? 0 : _startIndex; }
    // With _startIndex 10 and _fillScriptableFromStart off, index 2 becomes 12. With the flag on
    // it stays 2.
    int GetIndexOfScriptableList(int currentIndex) const { return currentIndex + SetIndexForScriptable(); }
};

// ---- rows that are written back

struct LevelDataGoogleSheetJsonModel {
    // A field that is added here reaches the list of cells only if ToList names it too.
    std::string Table, Main, Sub, Key, HardLevel, LevelTarget, TargetValue, MainConstraint, ConstraintValue,
        Total_Customer, SpecialConstraint, TotalOrder, EarningMin, EarningMax, customerWaitTime, nextCustomerTime,
        timeVariation, firstCustomerSpawnTime, Order_Per_Customer, Approx_Earn_Coin, Combo_Coins, Target_Coin,
        Target_Per, Gems, BurnTime, Min_Earning, Max_Earning, AutoUpgradeOpen, Booster_Recommandation;
    RECORD(LevelDataGoogleSheetJsonModel, Table, Main, Sub, Key, HardLevel, LevelTarget, TargetValue, MainConstraint,
           ConstraintValue, Total_Customer, SpecialConstraint, TotalOrder, EarningMin, EarningMax, customerWaitTime,
           nextCustomerTime, timeVariation, firstCustomerSpawnTime, Order_Per_Customer, Approx_Earn_Coin, Combo_Coins,
           Target_Coin, Target_Per, Gems, BurnTime, Min_Earning, Max_Earning, AutoUpgradeOpen, Booster_Recommandation)

    std::vector<std::string> ToList() const;  // without EarningMin and EarningMax
};

struct UpgradeDataJsonObjectModelNew {
    // ToList returns these fields in the same order, so keep both in step.
    std::string Table, PARENT, Id, NAME, Level, TYPE, UPGRADE_COST, ITEM_COST, OPENS_AT_LEVEL, COOK_TIME, BURN_TIME,
        NO_OF_SERVINGS, Index, TAPS;
    RECORD(UpgradeDataJsonObjectModelNew, Table, PARENT, Id, NAME, Level, TYPE, UPGRADE_COST, ITEM_COST, OPENS_AT_LEVEL,
           COOK_TIME, BURN_TIME, NO_OF_SERVINGS, Index, TAPS)

    std::vector<std::string> ToList() const;  // trims each cell
};

}  // namespace vantorel
