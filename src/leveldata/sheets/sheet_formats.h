// Turns the rows of a settings sheet into a feature's table.
#pragma once
#include <string>

#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

ENUM(SheetFormat, CommonFormatEventsWithoutRankDataDownloader, CommonFormatEventsWithRankDataDownloader,
     CommonFormatWithTargetDataDownloader, DailyRewardDataDownloader, FreeCoinsDataDownloader, CookPassDataDownloader,
     BoosterRushDataDownloader, VaruFortuneDataDownloader, DiceEventDataDownloader, HarvestDataDownloader,
     WeeklyHuntDataDownloader, TeamQuestDataDownloader, AchievementDataDownloader, DailyTaskDataDownloader,
     SpinnerDataDownloader, PlayTimeDataDownloader, WelcomeBackDataDownloader, EndlessDataDownloader,
     VIPOfferDataDownloader)

SheetTable emptyTable(SheetFormat);

/// Puts a sheet's rows into the table. The sheet's name says which part of some tables it replaces. At a bad row it
/// throws a DataError that names the row, and the earlier rows stay in the table.
void FetchData(SheetTable&, const std::string& fileName, const Data& rows);

}  // namespace vantorel
