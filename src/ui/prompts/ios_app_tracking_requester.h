// A note before the tracking permission of iOS. It asks the system for nothing, and goes away by itself.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// On other systems it removes itself before it is shown.
class IOSApptrackingRequester : public Component {
    COMPONENT(IOSApptrackingRequester, view)
    ACTIONS(OnButtonClick_Continue)

    Ref<Object> view;

    void OnButtonClick_Continue() { RequestAuthorization(); }
    void RequestAuthorization();

    void onWake() override;
    void onStart() override { DestroyUI(); }

private:
    void DestroyUI();  // after a second
};

}  // namespace vantorel
