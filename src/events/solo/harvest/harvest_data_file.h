// The crates of the dish harvest. Each needs a number of dishes, and holds rewards for three tracks.
//
//     const std::vector<HarvestData> cells = HarvestDataFile::load();
//     const auto& boosters = cells[0].rewards(HarvestTrack::BoosterHarvest);
#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/assets/picture_name.h"
#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

/// The cooking harvest never runs, but old saves may name it.
ENUM(HarvestType, DishHarvest, CookingHarvest)

/// The progress of a cooking harvest, as the save and the user document hold it.
struct HarvestSaveData {
    int HarvestCurrentProgress = 0, HarvestActiveCellID = 0;
    std::string lastEndDate, ActiveSubHarvestType, lastOpenDate;
    bool isOpenedOnce = false;
    RECORD(HarvestSaveData, HarvestCurrentProgress, HarvestActiveCellID, lastEndDate, ActiveSubHarvestType,
           lastOpenDate, isOpenedOnce)
};

struct HarvestData {
    /// The free track, and the two that the player can buy for a week.
    INNER_ENUM(DishHarvestType, DishHarvest, BoosterHarvest, DiamondHarvest)

    int index = 0;             // its number in the settings sheet
    int RewardCellTarget = 0;  // the dishes that open it
    MyHarvestType HarvestType{};
    PictureName HarvestSprite;    // what the crate holds
    PictureName HarvestBGSprite;  // behind it on the progress widget; optional
    EventsCommonRewardData RewardData, RewardDataBooserHarvest, RewardDataSpoonHarvest;
    RECORD(HarvestData, index, RewardCellTarget, HarvestType, HarvestSprite, HarvestBGSprite, RewardData,
           RewardDataBooserHarvest, RewardDataSpoonHarvest)

    static EventsCommonRewardData HarvestData::* listOf(DishHarvestType);
    const std::vector<RewardDataType>& rewards(DishHarvestType track) const {
        return (this->*listOf(track)).givenRewards;
    }
};
using HarvestTrack = HarvestData::DishHarvestType;
inline constexpr std::array PaidTracks{HarvestTrack::BoosterHarvest, HarvestTrack::DiamondHarvest};

struct HarvestDataFile {
    std::vector<HarvestData> cells;  // in the order in which they open
    RECORD(HarvestDataFile, cells)

    /// Returns the cells. With `events.harvestSheet`, the settings sheet replaces the targets and rewards that it has.
    static std::vector<HarvestData> load(HarvestType = HarvestType::DishHarvest);
};

}  // namespace vantorel
