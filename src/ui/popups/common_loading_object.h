// The spinner that tells the player to wait a moment.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Shown, it keeps the back key and panels that open themselves waiting. When nobody hides it, it goes after 5 s.
class CommonLoadingObject : public Component {
    COMPONENT(CommonLoadingObject, loadingObj, loadingObjInMainScreen)
    ACTIONS(SetLoading)

    static inline Ref<CommonLoadingObject> Instance;

    void SetLoading(bool state);
    bool IsLoadingActivate() const;

    Ref<Object> loadingObj;
    Ref<Object> loadingObjInMainScreen;  // instead, where there is one

    void onWake() override;
    void onUpdate(float) override;

private:
    float timer = 0;
};

}  // namespace vantorel
