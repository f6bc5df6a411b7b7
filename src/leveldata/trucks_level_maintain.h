// Maps levels to trucks. Levels are numbered from 1 across all trucks, and a truck has at most 40.
#pragma once
#include <string>
#include <vector>

#include "core/progress/truck_table.h"
#include "engine/assets/picture_name.h"
#include "leveldata/truck_downloads.h"

namespace vantorel {

struct TruckLimit {
    int TruckNo = 0, StartLevel = 0, EndLevel = 0;
};

/// Use state<TrucksLevelMaintain>(). It reads assets/data/trucks.xml, and clamps truck numbers to that table.
class TrucksLevelMaintain : public TruckTable {
public:
    TrucksLevelMaintain();

    int TruckLength() const { return int(trucks_.size()); }
    static constexpr int TrucksAvailableInLocal = TruckDownloads::TrucksAvailableInLocal;

    int CurrentTruckStart(int truck) const;  // the number of the truck's first level, minus 1
    int CurrentTruckLevelsEnd(int truck) const;
    std::string CurrentTruckName(int truck) const;          // in the player's language
    const std::string& whatTruckServes(int truck) const;    // in English; empty if the table has none
    const PictureName& GetTruckTabSprite(int truck) const;  // falls back to the last truck that has a picture
    const PictureName& streetOf(int truck) const;           // of the last built-in truck, while the pack is missing
    std::vector<TruckLimit> TruckLimits() const;

    int GetCurrentTruckByTruckLevel(int level) const { return truckOf(level); }
    int GetCalculatedLevelUnder40(int level) const;  // the level's number within its truck

    int count() const override { return TruckLength(); }
    Levels levels(int truck) const override { return {CurrentTruckStart(truck) + 1, CurrentTruckLevelsEnd(truck)}; }

private:
    struct Truck {
        std::string name, serves;
        int levels = 0;
        PictureName tab, street;
        int start = 0;
        RECORD(Truck, name, serves, levels, tab, street)
    };
    struct Table {
        std::vector<Truck> trucks;
        RECORD(Table, trucks)
    };
    const Truck& at(int truck) const;
    const PictureName& pictureOf(int truck, PictureName Truck::* picture) const;
    std::vector<Truck> trucks_;
};

}  // namespace vantorel
