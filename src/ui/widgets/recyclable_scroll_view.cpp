#include "ui/widgets/recyclable_scroll_view.h"

namespace vantorel {

DEFINE_COMPONENT(VerticleRecyclableScrollView)

}  // namespace vantorel
