/*
 * Opens the store page, saves that this was done, then runs the caller's callback.
 */
#include "ui/popups/app_rating.h"

#include <utility>

#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "ui/outside_pages.h"

namespace vantorel {

void AppRating::InitialPanelOpenCall(std::function<void()> closeCallback) {
    closeCall = std::move(closeCallback);
    RateAndReview();
}

void AppRating::RateAndReview() {
    DirectlyOpen();
    SPrefs::SetBool(InAppRatingIsDone, true);
    // The callback leaves closeCall before it runs, so it runs only once and may set another.
    if (auto call = std::exchange(closeCall, nullptr)) guard("AppRating", call);
}

void AppRating::DirectlyOpen() { service<OutsidePages>().open(ExtentionMethods::GetRateUsLink()); }

}  // namespace vantorel
