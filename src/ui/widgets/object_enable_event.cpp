/*
 * Registers the component that runs its actions on enable and disable.
 */
#include "ui/widgets/object_enable_event.h"

namespace vantorel {

DEFINE_COMPONENT(ObjectEnableEvent)

}  // namespace vantorel
