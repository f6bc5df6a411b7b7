/*
 * Dresses the frame and the stage of a popup in one colour row.
 */
#include "shop/offers/offer_colours.h"

namespace vantorel {

DEFINE_COMPONENT(OfferColours)

void OfferColours::show(ColourRow row) {
    colour = row;
    frame->picture = inColours("panel_popup", row, ColourRow::Coral);
    stage->picture = inColours("panel_stage", row);
}

}  // namespace vantorel
