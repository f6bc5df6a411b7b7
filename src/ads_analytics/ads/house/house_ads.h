// The ads of the house network, which are made of the game's own pictures.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/assets/resource.h"

namespace vantorel {

struct HouseAd {
    std::string headline, slogan;  // in English; a banner has no slogan
    PictureName background, picture;
    std::vector<PictureName> extras;  // the small pictures around the main one
    std::string motion;               // a clip of the animation house_ad
    Colour colour;
    RECORD(HouseAd, headline, slogan, background, picture, extras, motion, colour)
};

struct HouseAds {
    std::vector<HouseAd> ads, banners;
    RECORD(HouseAds, ads, banners)

    static const HouseAds& get() { return resource<HouseAds>("ads_analytics/ads/house_ads"); }
};

}  // namespace vantorel
