/*
 * Converts between level numbers that run across all trucks and a truck's own levels, and supplies
 * truck names and pictures. The constructor reads the table and works out where each truck starts;
 * the level lookups depend on those starts. Names and starts go through at, which clamps the truck
 * number, while pictures go through pictureOf, which has its own fallback.
 */
#include "leveldata/trucks_level_maintain.h"

#include <algorithm>

#include "engine/assets/media.h"
#include "engine/assets/resource.h"
#include "ui/language/localization.h"

namespace vantorel {

TrucksLevelMaintain::TrucksLevelMaintain() : trucks_(resource<Table>("trucks").trucks) {
    if (trucks_.empty()) throw DataError("data/trucks.xml: there are no trucks");
    int level = 0;
    for (Truck& truck : trucks_) {
        if (truck.levels < 1 || truck.levels > 40) throw DataError("data/trucks.xml: a truck has 1 to 40 levels");
        // start isn't read from the table but summed up here, in table order. Trucks with 40, 40
        // and 30 levels start at 0, 40 and 80.
        truck.start = level;
        level += truck.levels;
    }
}

const TrucksLevelMaintain::Truck& TrucksLevelMaintain::at(int truck) const {
    // Truck 0 gives the first truck, and a number past the end gives the last. This needs a table
    // that isn't empty, which the constructor ensures.
    return trucks_[size_t(std::clamp(truck, 1, TruckLength()) - 1)];
}
int TrucksLevelMaintain::CurrentTruckStart(int truck) const { return at(truck).start; }
int TrucksLevelMaintain::CurrentTruckLevelsEnd(int truck) const { return at(truck).start + at(truck).levels; }
std::string TrucksLevelMaintain::CurrentTruckName(int truck) const { return GetLocalizedString(at(truck).name); }
const std::string& TrucksLevelMaintain::whatTruckServes(int truck) const { return at(truck).serves; }

const PictureName& TrucksLevelMaintain::GetTruckTabSprite(int truck) const { return pictureOf(truck, &Truck::tab); }

const PictureName& TrucksLevelMaintain::streetOf(int truck) const {
    const PictureName& street = pictureOf(truck, &Truck::street);
    return pictures().has(street.name()) ? street : pictureOf(TrucksAvailableInLocal, &Truck::street);
}

const PictureName& TrucksLevelMaintain::pictureOf(int truck, PictureName Truck::* picture) const {
    // The range is tested here because at would clamp the number and return the first truck's
    // picture for truck 0.
    if (truck >= 1 && truck <= TruckLength() && !(at(truck).*picture).empty()) return at(truck).*picture;
    auto last = std::find_if(trucks_.rbegin(), trucks_.rend(), [&](const Truck& t) { return !(t.*picture).empty(); });
    // If no truck has such a picture, this returns the last truck's empty one, so the reference is
    // still valid.
    return (last == trucks_.rend() ? trucks_.back() : *last).*picture;
}

std::vector<TruckLimit> TrucksLevelMaintain::TruckLimits() const {
    std::vector<TruckLimit> limits;
    for (int truck = 1; truck <= TruckLength(); truck++)
        limits.push_back({truck, CurrentTruckStart(truck) + 1, CurrentTruckLevelsEnd(truck)});
    return limits;
}

int TrucksLevelMaintain::GetCalculatedLevelUnder40(int level) const {
    // With 40 levels in the first truck, level 45 belongs to the second, and 45 - 40 gives 5.
    return level - CurrentTruckStart(GetCurrentTruckByTruckLevel(level));
}

}  // namespace vantorel
