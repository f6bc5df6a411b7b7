/*
 * Builds the catalogue of the desktop's store from the product files and converts amounts to text.
 * The files give prices in USD; each one must match a price tier, which holds the amount in the
 * player's currency. That currency follows from the region in the platform's culture.
 */
#include "shop/store/catalogue.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "core/platform.h"
#include "engine/assets/resource.h"
#include "engine/assets/scene_file.h"

namespace vantorel {
namespace {

struct ProductRow {
    std::string id, name;
    double price = 0;  // in USD
    bool severalAtOnce = false;
    RECORD(ProductRow, id, name, price, severalAtOnce)
};
struct ProductFile {
    std::vector<ProductRow> products;
    RECORD(ProductFile, products)
};

/// Converts "data/shop/products/vip.xml" to the name of the record.
std::string recordName(const std::string& file) {
    constexpr std::string_view Folder = "data/", Extension = ".xml";
    // Cuts 5 characters in front and 4 at the end, which leaves "shop/products/vip". Nothing
    // checks the path, so it must have both parts.
    return file.substr(Folder.size(), file.size() - Folder.size() - Extension.size());
}

double priceIn(const Currency& currency, const ProductRow& row) {
    for (const auto& tier : prices().tiers)
        if (tier.at("USD") == row.price) return tier.at(currency.code);
    throw DataError("the product " + row.id + " has a price without a tier in shop/prices.xml");
}

}  // namespace

// With the German separators, 1234.99 becomes "1234.99", then "1234,99", "1.234,99" and finally
// "1.234,99 €". The amount must not be negative, because a minus sign would be taken for the
// decimal point, and the pattern must contain "{0}".
std::string Currency::format(double amount) const {
    std::array<char, 64> digits{};
    std::snprintf(digits.data(), digits.size(), "%.*f", decimals, amount);
    std::string text(digits.data());
    size_t whole = text.find_first_not_of("0123456789");
    // A currency with 0 decimals has no point, so all of the text is the whole part.
    if (whole == text.npos)
        whole = text.size();
    else
        text.replace(whole, 1, point);
    // Goes from right to left, so earlier positions stay valid, and stops at 3 so that "123" gets
    // no separator in front.
    for (size_t i = whole; i > 3; i -= 3) text.insert(i - 3, group);
    return std::string(pattern).replace(pattern.find("{0}"), 3, text);
}

const PriceTable& prices() { return resource<PriceTable>("shop/prices"); }

const Currency* PriceTable::find(std::string_view code) const {
    const auto found = std::ranges::find(currencies, code, &Currency::code);
    return found == currencies.end() ? nullptr : &*found;
}

const Currency& PriceTable::ofCulture(std::string_view culture) const {
    const size_t separator = culture.find_first_of("-_");
    // Two characters after the separator are enough: "de-AT" gives "AT", and "pt_BR.UTF-8" gives
    // "BR". A culture without a region gives an empty text, which leads to the first currency, so
    // the table must have at least one.
    const std::string region(separator == culture.npos ? "" : culture.substr(separator + 1, 2));
    const auto found = std::ranges::find_if(
        currencies, [&](const Currency& currency) { return std::ranges::count(currency.regions, region) > 0; });
    return found == currencies.end() ? currencies.front() : *found;
}

std::map<std::string, StoreProduct> readCatalogue() {
    const Currency& currency = prices().ofCulture(platform().culture);
    std::map<std::string, StoreProduct> catalogue;
    for (const std::string& file : SceneFiles::list("data/shop/products")) {
        for (const ProductRow& row : resource<ProductFile>(recordName(file)).products) {
            const double price = priceIn(currency, row);
            const StoreProduct product{row.id,           row.name, price, currency.code, currency.format(price),
                                       row.severalAtOnce};
            // emplace() keeps the entry that is already there and reports false, which is how a
            // repeated id is noticed.
            if (!catalogue.emplace(row.id, product).second)
                throw DataError(file + ": another product has the id " + row.id);
        }
    }
    return catalogue;
}

}  // namespace vantorel
