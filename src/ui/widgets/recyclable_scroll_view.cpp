/*
 * Passes a grid's settings on to the list it is built on.
 */
#include "ui/widgets/recyclable_scroll_view.h"

namespace vantorel {

DEFINE_COMPONENT(VerticleRecyclableScrollView)
DEFINE_COMPONENT(GridSupportVerticleRecyclableScrollView)

void GridSupportVerticleRecyclableScrollView::InitializeScrollView() {
    // Set before the base call, because that call fills the rows.
    columns = coloumnCount;
    columnGap = float(horizontalSpacing);
    VerticleRecyclableScrollView::InitializeScrollView();
}

}  // namespace vantorel
