/*
 * Makes the button usable only if an AdsProvider exists when the row is enabled, and passes open
 * on to the consent controller.
 */
#include "ads_analytics/ads/privacy_row.h"

#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/consent_controller.h"
#include "engine/ui/button.h"

namespace vantorel {

DEFINE_COMPONENT(PrivacyRow)

void PrivacyRow::UpdatePrivacyButton() { object().need<Button>().interactable = bool(AdsProvider::Instance); }

void PrivacyRow::open() { state<GoogleMobileAdsConsentController>().ShowPrivacyOptionsForm(); }

}  // namespace vantorel
