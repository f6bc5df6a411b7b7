// The spinner that is shown while the player must wait.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// While it is shown, the back key is ignored and the screen counts as busy. SetLoading hides it after 5 s at the
/// latest.
class CommonLoadingObject : public Component {
    COMPONENT(CommonLoadingObject, loadingObj, loadingObjInMainScreen)
    ACTIONS(SetLoading)

    static inline Ref<CommonLoadingObject> Instance;

    void SetLoading(bool state);
    void showFor(float seconds);  // for a request that may take longer
    bool IsLoadingActivate() const;

    Ref<Object> loadingObj;
    Ref<Object> loadingObjInMainScreen;  // replaces loadingObj when it is set

    void onWake() override;
    void onUpdate(float) override;

private:
    float timer = 0;
};

}  // namespace vantorel
