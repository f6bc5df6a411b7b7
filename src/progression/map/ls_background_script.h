// The map's background, which shows the truck's district.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Draws a town with the picture and the animals from assets/data/districts.xml. Its pages join seamlessly.
class LS_BackgroundScript : public Component {
    COMPONENT(LS_BackgroundScript, sky, meadow, towns, bushes, parks, animals, coming)

    static inline Ref<LS_BackgroundScript> instance;

    Ref<Image> sky, meadow;     // these fill the extra space of a taller window
    Ref<Object> towns, bushes;  // one picture per page; towns are behind the levels, bushes in front
    Ref<Object> parks;          // one picture per page, below the town
    Ref<Object> animals;        // one DistrictDecoration per page
    Ref<Object> coming;         // hidden pages of the same sizes: a town, bushes, a park and a sky

    /// A truck without a district of its own uses the last one.
    void UpdateBackGround(int TruckID);
    /// Waits until UpdateBackGround can show the truck's district without delay. Its pictures are as large as the
    /// screen.
    Until untilReadyFor(int TruckID);

    void onWake() override;
};

}  // namespace vantorel
