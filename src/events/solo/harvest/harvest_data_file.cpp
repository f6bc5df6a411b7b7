/*
 * Supplies the crates of a harvest with their targets and rewards. load starts from the list in
 * the resources and, for the dish harvest, may lay the values of the settings sheet over it,
 * matching tracks by panel and cells by index. Each call builds its own list, so callers may
 * change theirs freely.
 */
#include "events/solo/harvest/harvest_data_file.h"

#include <algorithm>
#include <array>

#include "core/diagnostics/debug_class.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {
namespace {

const Setting<bool> HarvestSheet("events.harvestSheet", false,
                                 "Lets the settings sheet change the targets and rewards of the dish harvest.");

constexpr std::array SheetOfTrack{std::pair{SidePanels::MainPanel, HarvestTrack::DishHarvest},
                                  std::pair{SidePanels::Booster, HarvestTrack::BoosterHarvest},
                                  std::pair{SidePanels::Gem, HarvestTrack::DiamondHarvest}};

void applySheet(std::vector<HarvestData>& cells, const DishHarvestGoogleSheet& sheet) {
    for (const auto& [panel, track] : SheetOfTrack) {
        const auto board = std::ranges::find(sheet.list, panel, &DishHarvestType::type);
        // A track without a board, or a cell without a row, keeps its built-in values.
        if (board == sheet.list.end()) continue;
        for (HarvestData& cell : cells) {
            const auto row = std::ranges::find(board->TargetList, cell.index, &DishHarvestSheetData::Index);
            if (row == board->TargetList.end()) continue;
            (cell.*HarvestData::listOf(track)).givenRewards = row->rewardList;
            // Only the main panel sets targets, because all tracks share them. A row with target 0
            // leaves a built-in 40 as it is, though its rewards have already been replaced.
            if (panel == SidePanels::MainPanel && row->RewardCellTarget > 0)
                cell.RewardCellTarget = row->RewardCellTarget;
        }
    }
}

}  // namespace

// Gives a pointer to the member, so one piece of code can write the rewards of whichever track is
// asked for. All but the two named tracks lead to RewardData.
EventsCommonRewardData HarvestData::* HarvestData::listOf(DishHarvestType track) {
    if (track == DishHarvestType::BoosterHarvest) return &HarvestData::RewardDataBooserHarvest;
    return track == DishHarvestType::DiamondHarvest ? &HarvestData::RewardDataSpoonHarvest : &HarvestData::RewardData;
}

std::vector<HarvestData> HarvestDataFile::load(HarvestType harvest) {
    // Returns before the sheet is looked up, so the setting has no effect on this harvest.
    if (harvest == HarvestType::CookingHarvest) return resource<HarvestDataFile>("events/solo/harvest_cooking").cells;
    std::vector<HarvestData> cells = resource<HarvestDataFile>("events/solo/harvest").cells;
    // Null while the setting is off, and then the built-in list is returned unchanged.
    const auto* sheet =
        HarvestSheet.get()
            ? ABTestingEventsHelper::getWholeEventData<DishHarvestGoogleSheet>(EventCalenderName::DishHarvest)
            : nullptr;
    if (sheet) applySheet(cells, *sheet);
    return cells;
}

}  // namespace vantorel
