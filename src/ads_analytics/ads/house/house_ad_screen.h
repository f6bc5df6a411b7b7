// A full-screen ad of the house network: its countdown, its close button and its reward.
#pragma once
#include <memory>

#include "ads_analytics/ads/ad_network.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// A rewarded ad can be left at any time, but pays only after its countdown. The other formats can be closed after
/// 2 seconds. Every ad ends by itself, and then destroys its object.
class HouseAdScreen : public Component {
    COMPONENT(HouseAdScreen, status, earnedMark, closeButton, progress)
    ACTIONS(close)

    void play(std::shared_ptr<FullScreenAd>, AdFormat);
    void close();

    Ref<Text> status;
    Ref<Object> earnedMark, closeButton;
    Ref<Image> progress;

    void onLateUpdate(float) override;

private:
    Routine appear();
    void refresh();
    bool playerWantsToLeave() const;
    bool hasEarnedReward() const;

    std::shared_ptr<FullScreenAd> ad_;  // null once it has closed
    bool isRewarded_ = false;
    double watched_ = 0;  // real seconds
};

}  // namespace vantorel
