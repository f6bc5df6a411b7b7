// The products that the desktop's store sells, with their prices in the player's currency.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/services/store.h"
#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct Currency {
    std::string code;                  // ISO 4217
    std::vector<std::string> regions;  // ISO 3166-1 codes of the countries that use it; the first one stands for it
    std::string country;               // the English name of the first region
    std::string pattern;               // "{0} €"
    std::string group, point;          // the separators of the thousands and of the decimals
    int decimals = 2;
    RECORD(Currency, code, regions, country, pattern, group, point, decimals)

    std::string format(double amount) const;  // "1.234,99 €"
};

/// The currencies and price tiers of assets/data/shop/prices.xml.
struct PriceTable {
    std::vector<Currency> currencies;
    std::vector<std::map<std::string, double>> tiers;  // the price in each currency
    RECORD(PriceTable, currencies, tiers)

    const Currency* find(std::string_view code) const;
    /// Returns the currency for a culture such as "de-AT" or "pt_BR.UTF-8", or the first one.
    const Currency& ofCulture(std::string_view culture) const;
};
const PriceTable& prices();

/// Reads every file in assets/data/shop/products/. Throws a DataError for a price without a tier and for an id that two
/// products share.
std::map<std::string, StoreProduct> readCatalogue();

}  // namespace vantorel
