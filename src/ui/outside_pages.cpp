/*
 * Chooses the address for each page outside the game. The addresses come as one record from the
 * resource outside_links, and each getter returns a copy of one field. Where the two stores
 * differ, isIOS picks between a pair of fields. Nothing is opened here; a caller passes the result
 * to OutsidePages.
 */
#include "ui/outside_pages.h"

#include "core/online/url.h"
#include "core/platform.h"
#include "engine/assets/resource.h"

namespace vantorel {

namespace {

struct OutsideLinks {
    std::string rateAndroid, rateIOS, store, community, terms, privacy, moreAppsAndroid, moreAppsIOS;
    std::string instagram, youTube, twitter, facebook;
    std::string appAndroid, appIOS;  // the id of an app follows
    RECORD(OutsideLinks, rateAndroid, rateIOS, store, community, terms, privacy, moreAppsAndroid, moreAppsIOS,
           instagram, youTube, twitter, facebook, appAndroid, appIOS)
};

const OutsideLinks& links() { return resource<OutsideLinks>("outside_links"); }

// A system other than iOS gets the Android links.
bool isIOS() { return platform().system == Platform::System::iOS; }

}  // namespace

std::string ExtentionMethods::GetRateUsLink() { return isIOS() ? links().rateIOS : links().rateAndroid; }
std::string ExtentionMethods::getStoreLink() { return links().store; }
std::string ExtentionMethods::getCommunityLink() { return links().community; }
std::string ExtentionMethods::TermsOfService() { return links().terms; }
std::string ExtentionMethods::PrivacyPolicy() { return links().privacy; }
std::string ExtentionMethods::MoreApps() { return isIOS() ? links().moreAppsIOS : links().moreAppsAndroid; }
std::string ExtentionMethods::Instagram() { return links().instagram; }
std::string ExtentionMethods::YouTube() { return links().youTube; }
std::string ExtentionMethods::Twitter() { return links().twitter; }
std::string ExtentionMethods::Facebook() { return links().facebook; }

// Encoding keeps a character such as & in an id from being read as part of the address's own
// structure. The id goes at the very end, so appIOS and appAndroid must hold everything that comes
// before it.
std::string ExtentionMethods::getStorePageOf(const std::string& androidPackage, const std::string& iosId) {
    return isIOS() ? links().appIOS + percentEncoded(iosId) : links().appAndroid + percentEncoded(androidPackage);
}

}  // namespace vantorel
