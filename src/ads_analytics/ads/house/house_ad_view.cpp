/*
 * Fills the images and texts of the view from one HouseAd, then plays the ad's motion.
 */
#include "ads_analytics/ads/house/house_ad_view.h"

#include "engine/motion/animator.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(HouseAdView)

void HouseAdView::show(const HouseAd& ad) {
    if (background) background->picture = ad.background;
    tint->colour = ad.colour;
    picture->picture = ad.picture;
    // With 2 extras and 5 images, the images take extras 0, 1, 0, 1, 0. The check for an empty
    // list keeps the remainder from dividing by zero.
    for (size_t i = 0; i < extras.size() && !ad.extras.empty(); i++)
        extras[i]->picture = ad.extras[i % ad.extras.size()];
    headline->text = GetLocalizedString(ad.headline);
    if (slogan) slogan->text = GetLocalizedString(ad.slogan);
    object().need<Animator>().play(ad.motion);
}

}  // namespace vantorel
