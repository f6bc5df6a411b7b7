#include "core/diagnostics/debug_class.h"
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Hides its object from all players but testers.
class TesterOnly : public Component {
    COMPONENT(TesterOnly)

    void onWake() override { object().setActive(CheckQNL_STORE::CheckIsTester()); }
};
DEFINE_COMPONENT(TesterOnly)

}  // namespace vantorel
