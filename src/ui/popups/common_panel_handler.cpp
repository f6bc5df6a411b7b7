/*
 * Only registers the component; its behaviour is in the header.
 */
#include "ui/popups/common_panel_handler.h"

namespace vantorel {

DEFINE_COMPONENT(CommonPanelHandler)

}  // namespace vantorel
