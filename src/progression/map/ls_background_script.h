// The district in which a truck cooks.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Draws one town in the colours and with the landmarks of assets/data/districts.xml. Its pages join without a seam.
class LS_BackgroundScript : public Component {
    COMPONENT(LS_BackgroundScript, sky, meadow, towns, bushes, landmarks)

    static inline Ref<LS_BackgroundScript> instance;

    Ref<Image> sky, meadow;     // they fill what taller windows show
    Ref<Object> towns, bushes;  // a picture for each page, behind and before the levels
    Ref<Object> landmarks;      // likewise, with the signs of the shops

    /// Trucks after the last district stand in it too.
    void UpdateBackGround(int TruckID);

    void onWake() override;
};

}  // namespace vantorel
