#include "ui/outside_pages.h"

#include "core/platform.h"
#include "engine/assets/resource.h"

namespace vantorel {

namespace {
struct OutsideLinks {
    std::string rateAndroid, rateIOS, store, community;
    RECORD(OutsideLinks, rateAndroid, rateIOS, store, community)
};
}  // namespace

std::string ExtentionMethods::GetRateUsLink() {
    const auto& links = resource<OutsideLinks>("outside_links");
    return platform().system == Platform::System::iOS ? links.rateIOS : links.rateAndroid;
}

std::string ExtentionMethods::GetStoreLink() { return resource<OutsideLinks>("outside_links").store; }

std::string ExtentionMethods::GetCommunityLink() { return resource<OutsideLinks>("outside_links").community; }

}  // namespace vantorel
