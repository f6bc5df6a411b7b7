/*
 * Registers the component whose functions run the layout early.
 */
#include "ui/widgets/layout_refresher.h"

namespace vantorel {

DEFINE_COMPONENT(LayoutRefresher)

}  // namespace vantorel
