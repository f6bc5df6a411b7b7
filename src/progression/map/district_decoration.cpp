/*
 * Sets out the animals of one map page, turning points measured from the page's corner into
 * offsets from its centre, with y pointing up.
 */
#include "progression/map/district_decoration.h"

namespace vantorel {

DEFINE_COMPONENT(DistrictDecoration)

Vec2 DistrictDecoration::fromCentre(Vec2 point) const { return (point - object().size / 2) * Vec2{1, -1}; }

// On a page of 1000 by 800, the point (600, 100) becomes (100, 300). Without a point the animal is
// hidden and keeps its old position.
void DistrictDecoration::place(Object& animal, const std::optional<Vec2>& point) const {
    animal.setActive(point.has_value());
    if (point) animal.position = fromCentre(*point);
}

void DistrictDecoration::show(const DistrictAnimals& animals) {
    place(*camel, animals.camel);
    place(*swan, animals.swan);
    // Stays off while its two lists are refilled, and comes back only if there is a flight.
    bird->object().setActive(false);
    bird->startPos.clear();
    bird->endPos.clear();
    for (const auto& [from, to] : animals.flights) {
        bird->startPos.push_back(fromCentre(from) / PixelsPerUnit);
        bird->endPos.push_back(fromCentre(to) / PixelsPerUnit);
    }
    bird->object().setActive(!animals.flights.empty());
}

}  // namespace vantorel
