// Shows the pictures and texts of a house ad, on the full screen or in a banner.
#pragma once
#include <vector>

#include "ads_analytics/ads/house/house_ads.h"
#include "engine/base/signal.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

class HouseAdView : public Component {
    COMPONENT(HouseAdView, background, tint, picture, extras, headline, slogan)
    ACTIONS(tap)

    void show(const HouseAd&);
    void tap() { tapped.raise(); }
    Signal<> tapped;  // the player tapped the ad itself

    Ref<Image> background;  // optional
    Ref<Image> tint, picture;
    std::vector<Ref<Image>> extras;  // they repeat the ad's extras if it has fewer
    Ref<Text> headline;
    Ref<Text> slogan;  // optional
};

}  // namespace vantorel
