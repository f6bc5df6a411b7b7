// The animals that live on each page of a truck's map.
#pragma once
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/object.h"
#include "ui/decoration/birds.h"

namespace vantorel {

/// A district's part of assets/data/districts.xml. Points are in pixels from a page's upper left corner.
struct DistrictAnimals {
    struct Flight {
        Vec2 from, to;
        RECORD(Flight, from, to)
    };
    std::optional<Vec2> camel, swan;
    std::vector<Flight> flights;
    RECORD(DistrictAnimals, camel, swan, flights)
};

/// Goes on one page of the map.
class DistrictDecoration : public Component {
    COMPONENT(DistrictDecoration, camel, swan, bird)

    Ref<Object> camel, swan;
    Ref<BirdMovementWorld6> bird;

    void show(const DistrictAnimals&);

private:
    Vec2 fromCentre(Vec2 point) const;
    void place(Object& animal, const std::optional<Vec2>& point) const;
};

}  // namespace vantorel
