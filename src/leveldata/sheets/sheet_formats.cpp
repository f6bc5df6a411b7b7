/*
 * Turns the rows of a sheet into the typed table of a feature. emptyTable() gives a table the type
 * that belongs to its format, and FetchData() later uses that type to choose a prepare() overload.
 * The overload clears what the new sheet replaces, if anything, and returns a function that adds
 * one row, which FetchData() calls for the rows in order. That function keeps references into the
 * table, so it may be used only while the table stays in place and keeps its type.
 */
#include "leveldata/sheets/sheet_formats.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <utility>

#include "leveldata/sheets/sheet_row.h"

namespace vantorel {
namespace {

/// Adds one row to a table. It converts all cells first, so that a bad row changes nothing.
using AddRow = std::function<void(const SheetRow&)>;

/// Returns the entry whose key equals that of `fresh`, which is appended if there is none.
template <class Entry, class Key>
Entry& entryLike(std::vector<Entry>& entries, Key Entry::* key, Entry fresh) {
    // If the key is known, `fresh` is dropped and the stored values stay. The returned reference
    // holds only until the vector grows again.
    auto found = std::ranges::find(entries, fresh.*key, key);
    return found == entries.end() ? entries.emplace_back(std::move(fresh)) : *found;
}

/// Groups rows by a number or a kind. The first row of a group gives its other values, and each row adds a reward.
template <class Entry, class Key, class Parse>
AddRow groupRewards(std::vector<Entry>& entries, Key Entry::* key, std::vector<RewardDataType> Entry::* rewards,
                    Parse parse) {
    // Both the reward and the entry are converted before entryLike() can append, so a bad cell
    // leaves no group without rewards. Rows with the keys 1, 1, 2 give two entries, the first with
    // two rewards.
    return [=, &entries](const SheetRow& row) {
        const RewardDataType reward = row.reward();
        (entryLike(entries, key, parse(row)).*rewards).push_back(reward);
    };
}

template <class Entry>
std::vector<Entry>& emptied(std::vector<Entry>& entries) {
    entries.clear();
    return entries;
}

/// Returns the emptied part of a table that a sheet such as "CookPass_Gem" replaces.
template <class Part, class Kind>
Part& partFor(const std::string& fileName, std::vector<Part>& parts, Kind Part::* kind) {
    // The kind is the text between the first '_' and the next one, or the end of the name.
    // "CookPass_Gem" gives "Gem", and a name such as "CookPass_Gem_2" would give the same.
    const size_t start = fileName.find('_');
    if (start == std::string::npos) throw DataError("the sheet's name has no '_'");
    Part fresh;
    fresh.*kind = memberNamed<Kind>(fileName.substr(start + 1, fileName.find('_', start + 1) - start - 1));
    // Assigning `fresh` also empties a part that an earlier sheet filled, while the parts of other
    // kinds keep their rows.
    return entryLike(parts, kind, fresh) = fresh;
}

// Each function below prepares its table for a new sheet.

AddRow prepare(EventRewardClassWithOutRank& table, const std::string&) {
    return [&rewards = emptied(table.rewardList)](const SheetRow& row) { rewards.push_back(row.reward()); };
}

AddRow prepare(CommonEventReward_GoogleSheet& table, const std::string&) {
    using Entry = EventRewardClass;
    return groupRewards(emptied(table.list), &Entry::Rank, &Entry::rewardList, [](const SheetRow& row) {
        // Rank decides which rewards belong together, so a row without one stops the sheet instead
        // of joining a group.
        if (row.cell("Rank").isNull()) throw DataError("the reward has no Rank");
        return Entry{row.number("Rank")};
    });
}

AddRow prepare(CommonEventReward_WithTarget_GoogleSheet& table, const std::string&) {
    using Entry = EventRewardClass_WithTarget;
    // Target is read from every row, but only the first row of a Rank sets it.
    return groupRewards(emptied(table.list), &Entry::Rank, &Entry::rewardList,
                        [](const SheetRow& row) { return Entry{row.number("Rank"), row.number("Target")}; });
}

AddRow prepare(EventRewardClass_WithTarget& table, const std::string&) {
    // This table is a single entry: the last row sets Rank and Target, while the rewards of all
    // rows collect. The change is made on a copy, so a bad reward leaves the table as it was.
    return [&table](const SheetRow& row) {
        EventRewardClass_WithTarget updated{row.number("Rank"), row.number("Target"), table.rewardList};
        updated.rewardList.push_back(row.reward());
        table = std::move(updated);
    };
}

AddRow prepare(CookPass_GoogleSheet& table, const std::string& fileName) {
    return [&steps = partFor(fileName, table._PassList, &CookPassType::type).TargetList](const SheetRow& row) {
        const RewardDataType reward = row.reward();
        const CookPassRewardData fresh{row.member<SeasonPassState>("SeasonPassState")};
        const int index = row.number("Index");
        // A step's later rows find it by position, so the indices must count up from 0.
        const bool isKnown = std::ranges::count(steps, index, &CookPassRewardTargetData::PassRewardId) > 0;
        // In a sheet that starts at 1, the first row puts step 1 at position 0. A second row for
        // step 1 then fails here, because index 1 isn't below the size 1.
        if (isKnown && (index < 0 || index >= int(steps.size()))) throw DataError("the steps must count up from 0");
        // PassRewardTarget is read only for a new step, so the later rows of a step don't need it.
        auto& step = isKnown ? steps[size_t(index)]
                             : steps.emplace_back(CookPassRewardTargetData{index, row.number("PassRewardTarget")});

        CookPassRewardData& track = entryLike(step.SeasonPassRewardDatas, &CookPassRewardData::seasonPassState, fresh);
        track.reward.givenRewards.push_back(reward);
        using enum SeasonPassRewardType;
        const size_t count = track.reward.givenRewards.size();
        // The type is set anew with each reward of the track: one is SINGLE, two are DOUBLE, and
        // three or more are GIFTBOX.
        track.seasonPassRewardType = count == 1 ? SINGLE : count == 2 ? DOUBLE : GIFTBOX;
    };
}

AddRow prepare(BoosterRushGoogleSheet& table, const std::string&) {
    return [&list = emptied(table.list)](const SheetRow& row) {
        list.push_back({row.number("Target"), row.number("BoostersRunTime"), row.member<RewardType>("rewardType")});
    };
}

AddRow prepare(VaruFortuneEvent_GoogleSheet& table, const std::string& fileName) {
    using Entry = ChestHolder;
    // Each kind has its own chests, so the same ChestNo may occur in the sheets of two kinds
    // without being merged.
    return groupRewards(partFor(fileName, table.list, &VaruFortuneType::type).list, &Entry::ChestNo, &Entry::list,
                        [](const SheetRow& row) { return Entry{row.number("ChestNo"), row.number("TargetCapCount")}; });
}

AddRow prepare(DiceEvent_GoogleSheet& table, const std::string& fileName) {
    // Only this exact name fills the board; a sheet with any other name fills the probabilities.
    // Each clears just its own list, so the two may come in either order.
    if (fileName == "DiceEvent")
        return [&cells = emptied(table.Positionlist)](const SheetRow& row) {
            cells.push_back({row.number("index"), row.member<DiceEventProbType>("PosType")});
        };
    return [&kinds = emptied(table.Probablitylist)](const SheetRow& row) {
        const DiceEventProbabilityClass fresh{row.member<DiceEventProbType>("PosType"),
                                              row.number("Probability"),
                                              {row.number("MinValue"), row.number("MaxValue")}};
        // An empty RewardType is allowed and gives a kind that has no reward from this row. A name
        // is converted before entryLike() runs, so a bad one can't leave a new kind behind.
        const auto reward =
            row.text("RewardType").empty() ? std::nullopt : std::optional(row.member<DiceReward>("RewardType"));
        auto& kind = entryLike(kinds, &DiceEventProbabilityClass::PosType, fresh);
        if (reward) kind.RewardTypes.push_back(*reward);
    };
}

AddRow prepare(DishHarvestGoogleSheet& table, const std::string& fileName) {
    using Entry = DishHarvestSheetData;
    auto& cells = partFor(fileName, table.list, &DishHarvestType::type).TargetList;
    return groupRewards(cells, &Entry::Index, &Entry::rewardList, [&cells](const SheetRow& row) {
        const int index = row.number("Index");
        // The bare entry serves only as a search key: entryLike() finds the stored cell by its
        // Index and drops this one.
        if (std::ranges::count(cells, index, &Entry::Index)) return Entry{index};  // its other cells may be empty
        return Entry{index, row.number("RewardCellTarget"), row.member<MyHarvestType>("HarvestType")};
    });
}

AddRow prepare(WeeklyHunt_GoogleSheet& table, const std::string& fileName) {
    using Entry = TargetHolder;
    // TargetValue is read from every row here, even when its Index is already known.
    return groupRewards(partFor(fileName, table.list, &WeeklyHuntType::type).TargetList, &Entry::Index,
                        &Entry::RewardList,
                        [](const SheetRow& row) { return Entry{row.number("Index"), row.number("TargetValue")}; });
}

AddRow prepare(TeamQuestGoogleSheet& table, const std::string& fileName) {
    using Chest = TeamQuestChestHolder;
    // Chests are grouped by GoalToReach and not by Index, so rows with the same goal add to one
    // chest, which keeps the Index of its first row.
    if (fileName == "TeamQuest_ChestData")
        return groupRewards(table.ChestDataList, &Chest::GoalToReach, &Chest::RewardOfChest,
                            [](const SheetRow& row) { return Chest{row.number("Index"), row.number("GoalToReach")}; });
    if (fileName == "TeamQuest_FirstRankData")
        return [&table](const SheetRow& row) { table.FirstRankRewardsList.push_back(row.reward()); };
    if (fileName == "TeamQuest_SingleQuestData")
        return [&table](const SheetRow& row) {
            const TaskSingleQuestGoalData goal{row.member<EventGoalTarget>("TaskTarget"), row.number("RequiredAmount")};
            table.TeamQuestSignleQuestDataList.push_back(
                {row.text("QuestInfo"), row.number("Star"), row.reward(), goal, row.number("totalNumberOfTasks")});
        };
    if (fileName == "TeamQuest_TaskTargetName")
        return
            [&table](const SheetRow& row) { table.QuestGoalList.push_back(row.member<EventGoalTarget>("TaskTarget")); };
    // Rows of a sheet with another name are accepted and dropped without an error.
    return [](const SheetRow&) {};
}

AddRow prepare(AchievementGoogleSheet& table, const std::string&) {
    return [&cells = emptied(table.achievemtCellDatas)](const SheetRow& row) {
        // Each row is one target with its own amount and reward, so groupRewards(), which collects
        // bare rewards, doesn't fit. The header and description come from the first row of a type.
        const AchievementTargetData target{row.number("AchievedTargetAmount"), row.reward()};
        const AchievemtCellData fresh{row.member<Achievements>("type"), row.text("header"), row.text("description")};
        entryLike(cells, &AchievemtCellData::type, fresh).achievementTargetDatas.push_back(target);
    };
}

AddRow prepare(DailyTask_GoogleSheet& table, const std::string&) {  // its sheets add up
    using Entry = DailyTaskRewardClass;
    // The list isn't emptied, so a type that occurs in two sheets ends as one entry with the
    // rewards of both.
    return groupRewards(table.list, &Entry::type, &Entry::rewardList, [](const SheetRow& row) {
        return Entry{row.member<DailyTaskRewardType>("DailyTaskRewardType")};
    });
}

AddRow prepare(SpinnerEvent_GoogleSheet& table, const std::string& fileName) {
    return [&slices = partFor(fileName, table.list, &SpinWeelTypeClass::SpinnerType).list](const SheetRow& row) {
        // Slices keep the order of the rows, and equal ones aren't merged.
        slices.push_back({row.reward(), row.number("Probability")});
    };
}

AddRow prepare(PlayTimeReward_GoogleSheet& table, const std::string&) {
    using Entry = PlayTimeData;
    return groupRewards(emptied(table.list), &Entry::Time, &Entry::rewards, [](const SheetRow& row) {
        return Entry{row.number("ShowTime"), row.number("NextRewardTime")};
    });
}

AddRow prepare(WelcomeBack_GoogleSheet& table, const std::string&) {
    using Entry = WelcomeBackRewardsClass;
    return groupRewards(emptied(table.list), &Entry::Days, &Entry::rewards,
                        [](const SheetRow& row) { return Entry{row.number("Days")}; });
}

AddRow prepare(EndlessOffers& table, const std::string& fileName) {
    using Entry = SaleOfferDataByIndexClass;
    auto& cards = partFor(fileName, table, &EndlessABTestingTypeClass::EndlessType).list;
    return groupRewards(cards, &Entry::offerIndex, &Entry::giveRewards, [&cards](const SheetRow& row) {
        const int index = row.number("OfferIndex");
        if (std::ranges::count(cards, index, &Entry::offerIndex)) return Entry{index};  // its other cells may be empty
        const Entry card{index, row.member<SaleOfferCardType>("OfferType"),
                         row.member<SaleOfferInAppBundleName>("BundleName")};
        // Only the first row of a card gets this far, since later ones return above. The error
        // comes before the card is stored, so the list doesn't keep it.
        const bool isPaid = card.offerType == SaleOfferCardType::InAppPurchase;
        if (isPaid && card.bundleName == SaleOfferInAppBundleName::NoBundle)
            throw DataError("a paid card needs a BundleName");  // nobody could get past it
        return card;
    });
}

AddRow prepare(VIPOffer_GoogleSheet& table, const std::string&) {  // its sheets add up
    return [&table](const SheetRow& row) {
        const RewardDataType reward = row.reward();
        const bool isDaily = row.member<VIPType>("VIPType") == VIPType::DailyRewards;
        const VIPOfferRewardClass fresh{row.member<VipOfferType>("offerType"), row.number("unlockAtLevel"),
                                        row.number("offerLastDays")};
        // There is one offer per offerType across all sheets. The first row that names it sets its
        // level and days, and later rows only add a reward to one of its two lists.
        auto& offer = entryLike(table.list, &VIPOfferRewardClass::offerType, fresh);
        (isDaily ? offer.dailyRewards : offer.onPurchaseRewards).push_back(reward);
    };
}

}  // namespace

SheetTable emptyTable(SheetFormat format) {
    using enum SheetFormat;
    // The map is built on the first call, and each caller gets a copy of its entry. A format that
    // isn't listed makes at() throw, so a new format needs a line here, and a new table type also
    // needs a prepare() overload. Formats that share a type, such as the daily rewards and the
    // events with a rank, share a parser.
    static const std::map<SheetFormat, SheetTable> Tables{
        {CommonFormatEventsWithoutRankDataDownloader, EventRewardClassWithOutRank{}},
        {CommonFormatEventsWithRankDataDownloader, CommonEventReward_GoogleSheet{}},
        {CommonFormatWithTargetDataDownloader, CommonEventReward_WithTarget_GoogleSheet{}},
        {DailyRewardDataDownloader, CommonEventReward_GoogleSheet{}},
        {FreeCoinsDataDownloader, EventRewardClass_WithTarget{}},
        {CookPassDataDownloader, CookPass_GoogleSheet{}},
        {BoosterRushDataDownloader, BoosterRushGoogleSheet{}},
        {VaruFortuneDataDownloader, VaruFortuneEvent_GoogleSheet{}},
        {DiceEventDataDownloader, DiceEvent_GoogleSheet{}},
        {HarvestDataDownloader, DishHarvestGoogleSheet{}},
        {WeeklyHuntDataDownloader, WeeklyHunt_GoogleSheet{}},
        {TeamQuestDataDownloader, TeamQuestGoogleSheet{}},
        {AchievementDataDownloader, AchievementGoogleSheet{}},
        {DailyTaskDataDownloader, DailyTask_GoogleSheet{}},
        {SpinnerDataDownloader, SpinnerEvent_GoogleSheet{}},
        {PlayTimeDataDownloader, PlayTimeReward_GoogleSheet{}},
        {WelcomeBackDataDownloader, WelcomeBack_GoogleSheet{}},
        {EndlessDataDownloader, EndlessOffers{}},
        {VIPOfferDataDownloader, VIPOffer_GoogleSheet{}},
    };
    return Tables.at(format);
}

void FetchData(SheetTable& table, const std::string& fileName, const Data& rows) {
    // This check must come before prepare(), which may empty the table: data of the wrong shape
    // then leaves the earlier rows in place. An empty list passes.
    if (!rows.isList() || !std::ranges::all_of(rows.list(), &Data::isMap)) throwWrongType(rows, "a list of rows");
    const AddRow add = std::visit([&](auto& typed) { return prepare(typed, fileName); }, table);
    for (size_t i = 0; i < rows.list().size(); i++) {
        try {
            add(SheetRow(rows.list()[i]));
        } catch (const DataError& error) {
            // Rows are counted from 1 in the message, so index 0 is "row 1". The error ends the
            // sheet: rows already added stay, and later ones aren't read.
            throw DataError("row " + std::to_string(i + 1) + ": " + error.what());
        }
    }
}

}  // namespace vantorel
