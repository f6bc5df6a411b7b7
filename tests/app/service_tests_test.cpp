/*
 * Checks how a tester's country is found in two requests: one for the address, one for the country
 * of that address. A content server made for the test records the requests and returns prepared
 * answers.
 */
#include "app/testers/service_tests.h"

#include "engine/scene/setting.h"
#include "leveldata/content/content_server.h"
#include "shop/prices/geo_country.h"
#include "support/game_test.h"
#include "support/tester_device.h"

using namespace vantorel;

namespace {

struct CountryServer : ContentServer {
    // A reference to the fixture's list, which outlives the server and goes on collecting when
    // regionFrom() installs another one.
    std::vector<std::string>& asked;
    std::string country;
    CountryServer(std::vector<std::string>& asked, std::string country) : asked(asked), country(std::move(country)) {}

    bool isReachable() const override { return true; }
    Transfer start(Request request) override {
        asked.push_back(request.url);
        Transfer transfer;
        // The line break must be trimmed and the rest encoded, so /? arrives as %2F%3F in the
        // second request.
        transfer.finish({.text = request.url == "http://address" ? "203.0.113.7/?\n" : country});
        return transfer;
    }
};

struct CountryOfTester : GameTest {
    std::vector<std::string> asked;
    std::string regionFrom(const std::string& answer) {
        setContentServer(std::make_unique<CountryServer>(asked, answer));
        applySettings({"testers.addressService=http://address", "testers.countryService=http://country"});
        world().scene().add("Test").add<Testttt>();
        steps(.1);
        return state<GeoCountry>().TwoLetterISORegionName;
    }
};

}  // namespace

TEST_F(CountryOfTester, ComesFromTheServices) {
    useTesterDevice();
    EXPECT_EQ(regionFrom(R"({"country_name": "Norway"})"), "Norway");
    EXPECT_EQ(asked, std::vector<std::string>({"http://address", "http://country/json/203.0.113.7%2F%3F"}));
    // An answer that is no JSON or names no country leaves the region from before in place.
    EXPECT_EQ(regionFrom("<html>"), "Norway");
    EXPECT_EQ(regionFrom(R"({"error": true})"), "Norway");
}

TEST_F(CountryOfTester, IsNotLookedUpOnOtherDevices) {
    EXPECT_EQ(regionFrom(R"({"country_name": "Norway"})"), "");
    EXPECT_TRUE(asked.empty());
}
