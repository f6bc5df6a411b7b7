// Shows on a watch button whether its ad is still loading. The template ads_analytics/ads/watch_icon has one.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class RewardedAdLoadController : public Component {
    COMPONENT(RewardedAdLoadController, LoadingObject, AdObject)

    Ref<Object> LoadingObject;  // shown until a rewarded ad is ready; optional
    Ref<Object> AdObject;       // shown while one is ready; optional

    void onWake() override;
    void onEnable() override;

private:
    void CheckAdCallback(bool IsLoaded);
};

}  // namespace vantorel
