/*
 * Takes the player's country from the save or, if the name or the region is missing there, from
 * the currency of a store product. The search runs as a routine, so CountryFind returns before the
 * result is there, and readers have to expect an empty CountryName. The region and its price tier
 * are saved together.
 */
#include "shop/prices/geo_country.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "accounts/profile_keys.h"
#include "core/online/internet.h"
#include "core/services/store.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "shop/store/catalogue.h"

namespace vantorel {
namespace {

constexpr const char* ReferenceProduct = "diamonds_1";
constexpr std::array<std::string_view, 17> Tier1Countries{"BM", "AU", "LU", "NZ", "US", "MA", "CH", "NO", "GB",
                                                          "HK", "CA", "FI", "DK", "JP", "KR", "KP", "DE"};

}  // namespace

void GeoCountry::CountryFind() {
    CountryName = SPrefs::GetString(DBKeys::Country);
    TwoLetterISORegionName = SPrefs::GetString(ProfileKeys::TwoLetterISORegionName);
    if (CountryName.empty() || TwoLetterISORegionName.empty()) search();
}

Routine GeoCountry::search() {
    constexpr double FirstWait = 1.5, StoreTimeout = 5;  // real seconds
    CountryName.clear();
    co_await realSeconds(FirstWait);
    std::string name = ProfileKeys::DefaultCountry;
    if (!InternetConnection::IsInternetOff()) {
        // The wait ends after five seconds even if the store isn't ready; without a product or a
        // known currency the default name stays.
        co_await untilOrAtMost(StoreTimeout, [] { return service<Store>().isReady(); });
        const StoreProduct* product = service<Store>().find(ReferenceProduct);
        const Currency* currency = product ? prices().find(product->currency) : nullptr;
        if (currency) {
            name = currency->country;
            // The first region stands for the whole currency, so its list must not be empty.
            TwoLetterISORegionName = currency->regions.front();
            SetTierKey(TwoLetterISORegionName);
        }
        // Offline this is skipped: the default name is saved, but CountryName stays empty.
        CountryName = name;
    }
    // Without a region the next start searches again.
    SPrefs::SetString(DBKeys::Country, name);
}

void GeoCountry::SetTierKey(const std::string& TwoLetterISORegionName) {
    SPrefs::SetString(ProfileKeys::TwoLetterISORegionName, TwoLetterISORegionName);
    // The match is exact and in capitals: "US" stores true, "FR" false.
    SPrefs::SetBool(ProfileKeys::IsTier1Country, std::ranges::count(Tier1Countries, TwoLetterISORegionName) > 0);
}

}  // namespace vantorel
