/*
 * Checks what the shop charges and where it believes the player is. Prices come from the
 * catalogue, which is read for the culture the platform reports at that moment, so a test sets the
 * culture first. The cards are then compared by what they give for their price. The country search
 * runs over several frames against a LocalStore and leaves its answer in SPrefs, where the tests
 * read it after some steps.
 */
#include "accounts/profile_keys.h"
#include "app/app.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "shop/panel/package_item.h"
#include "shop/prices/discount_price_setter.h"
#include "shop/prices/geo_country.h"
#include "shop/store/catalogue.h"
#include "shop/store/local_store.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct PricesTest : GameTest {
    PricesTest() : GameTest(gameOptions()) { MyDB::installWhenFresh(); }

    // Reads the whole catalogue anew on each call, since the price text depends on the culture set
    // just before. The culture stays set afterwards.
    static StoreProduct pack(const std::string& culture) {
        platform().culture = culture;
        return readCatalogue().at("pack_6");
    }
};

}  // namespace

TEST_F(PricesTest, FollowTheCulture) {
    // Covers an underscore with a charset suffix, which still gets euros, and two cultures that
    // get the dollar price: tlh and fr-CH.
    const std::map<std::string, std::string> cases{
        {"en-US", "$49.99"}, {"de_AT.UTF-8", "49,99 €"}, {"en-GB", "£49.99"}, {"ja-JP", "¥8,000"},
        {"hi-IN", "₹4,499"}, {"pt-BR", "R$ 279,90"},     {"tlh", "$49.99"},   {"fr-CH", "$49.99"}};
    for (const auto& [culture, price] : cases) EXPECT_EQ(pack(culture).priceText, price) << culture;
}

TEST_F(PricesTest, ShowThePriceWithoutTheDiscount) {
    const StoreProduct product{"pack", "Pack", 4.99, "USD", "$4.99"};
    // The shown price is what remains after the discount: 4.99 / (1 - 0.5) = 9.98, and 4.99 / (1 -
    // 0.2) = 4.99 * 1.25. At 100 percent nothing would remain to divide by, so check() throws.
    EXPECT_DOUBLE_EQ(DiscountPriceSetter::GetOrignalPriceFromProduct(product, 50), 9.98);
    EXPECT_DOUBLE_EQ(DiscountPriceSetter::GetOrignalPriceFromProduct(product, 20), 4.99 * 1.25);
    EXPECT_THROW(DiscountPriceSetter::check(100), DataError);
    for (const PackageData& card : shopCards().packages) EXPECT_NO_THROW(DiscountPriceSetter::check(card.discount));
}

/// A booster counts as much as it costs in diamonds.
TEST_F(PricesTest, GiveMoreForADearerCard) {
    using Booster = BoosterPanelHandler::BoosterType;
    // Looked up with at(), so a card with another item after its first one makes the test throw
    // until that item is listed here.
    const std::map<ItemType, Booster> boosters{{ItemType::ExtraTime, Booster::ExtraTime},
                                               {ItemType::ExtraChance, Booster::ExtraChance},
                                               {ItemType::ExtraCustomer, Booster::ExtraCustomer},
                                               {ItemType::InstaServe, Booster::InstaServe},
                                               {ItemType::NoBurn, Booster::NoBurn},
                                               {ItemType::InstaCook, Booster::InstaCook},
                                               {ItemType::Magic, Booster::MagicServe},
                                               {ItemType::TwoXCoin, Booster::DoubleCoin},
                                               {ItemType::AutoServe, Booster::AutoServe}};
    const auto catalogue = readCatalogue();
    struct Kind {
        bool isPack;
        ItemType first;
    };
    // Packs, diamond cards and coin cards are compared only among themselves, each kind starting
    // again from zero.
    for (const Kind& kind : {Kind{true, ItemType::Diamond}, {false, ItemType::Diamond}, {false, ItemType::Coin}}) {
        double lastPrice = 0, lastValue = 0;
        for (const PackageData& card : shopCards().packages) {
            if (card.isPack() != kind.isPack || card.items.front().itemType != kind.first) continue;
            double diamonds = card.items.front().amount;  // or coins
            // Item 0 is already counted as the base amount. The cast keeps the fraction: if 3
            // boosters cost 30 diamonds, 4 of them count as 40, where whole numbers would give 30.
            for (size_t i = 1; i < card.items.size(); i++)
                diamonds += double(card.items[i].amount) / BoosterPanelHandler::HowMuchUserGet *
                            shopCards().boosterPrices.at(size_t(boosters.at(card.items[i].itemType)));
            const double price = catalogue.at(card.product).price;
            // Strictly greater, so within a kind the cards must be listed by rising price, and two
            // equal prices fail.
            EXPECT_GT(price, lastPrice) << card.product;
            EXPECT_GT(diamonds / price, lastValue) << card.product;
            lastPrice = price, lastValue = diamonds / price;
        }
        // Without this, a kind that matches no card would pass with nothing compared.
        EXPECT_GT(lastPrice, 0);
    }
}

TEST_F(PricesTest, TellTheCountry) {
    struct Case {
        std::string culture, country, region;
        bool isTier1;
    };
    // The region in the culture doesn't settle the country: de-FR leads to Germany.
    for (const Case& each : {Case{"de-FR", "Germany", "DE", true}, Case{"en-GB", "United Kingdom", "GB", true},
                             Case{"hi-IN", "India", "IN", false}}) {
        platform().culture = each.culture;
        provide<Store>(std::make_unique<LocalStore>());
        // Removes the previous case's answer, so each search begins with no country stored.
        SPrefs::DeleteKey(DBKeys::Country);
        state<GeoCountry>().CountryFind();
        steps(2);
        EXPECT_EQ(SPrefs::GetString(DBKeys::Country), each.country);
        EXPECT_EQ(SPrefs::GetString(ProfileKeys::TwoLetterISORegionName), each.region);
        EXPECT_EQ(SPrefs::GetBool(ProfileKeys::IsTier1Country), each.isTier1);
    }
}

TEST_F(PricesTest, SearchTheCountryAgainAfterAnOfflineStart) {
    provide<Store>(std::make_unique<LocalStore>());
    state<InternetConnection>().setOnline(false);
    state<GeoCountry>().CountryFind();
    steps(2);
    // India, outside tier 1, is what an offline search stores. It must not count as found, or the
    // online search below would leave it in place.
    EXPECT_EQ(SPrefs::GetString(DBKeys::Country), "India");
    EXPECT_FALSE(SPrefs::GetBool(ProfileKeys::IsTier1Country));

    state<InternetConnection>().setOnline(true);
    state<GeoCountry>().CountryFind();
    steps(2);
    EXPECT_EQ(SPrefs::GetString(DBKeys::Country), "United States");
}
