// Shows an offer's popup in another colour row. The template shop/offers/popup has it.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "ui/colour_row.h"

namespace vantorel {

class OfferColours : public Component {
    COMPONENT(OfferColours, colour, frame, stage)

    ColourRow colour = ColourRow::Violet;
    Ref<Image> frame, stage;

    void show(ColourRow);
    void onWake() override { show(colour); }
};

}  // namespace vantorel
