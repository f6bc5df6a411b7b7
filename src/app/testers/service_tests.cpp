/*
 * Gives testers two ways to try outside services, both driven by settings. Testttt starts a
 * routine that asks one service for the device's public address, sends the first word of the
 * answer to a second, and stores the country it names in the shared GeoCountry. TempTestFirebase
 * turns a number into an id from the account list, and a routine registers that account while the
 * shared Identity lists it as signing in.
 */
#include "app/testers/service_tests.h"

#include <sstream>
#include <string>

#include "accounts/identity/identity.h"
#include "accounts/identity/save_ids.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/url.h"
#include "engine/data/data.h"
#include "engine/scene/setting.h"
#include "leveldata/content/content_server.h"
#include "shop/prices/geo_country.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(Testttt)
DEFINE_COMPONENT(TempTestFirebase)

namespace {

const Setting<std::string> AddressService("testers.addressService", "",
                                          "The web service that returns a tester's public IP address.");
const Setting<std::string> CountryService("testers.countryService", "",
                                          "The web service that finds the country of an IP address.");
const Setting<std::string> TestAccounts("testers.accounts", "",
                                        "The ids of three accounts that testers can register, between spaces: two of "
                                        "Google and one of Facebook.");

// Reads ids from the start of the list and returns the last one read: with "a b c", number 2 gives
// b. For 0, or when the list is too short, the id is empty and Register does nothing.
std::string accountNumber(int number) {
    std::istringstream ids(TestAccounts.get());
    std::string id;
    for (int i = 0; i < number; i++)
        if (!(ids >> id)) return {};
    return id;
}

Routine registerAccount(const Mortal& /*host*/, PlatformAccount account) {
    auto& identity = state<Identity>();
    identity.setSigningIn({{std::string(nameOf(account.platform)), account.id, ""}});
    const std::string saveId = co_await state<FirebaseUniqueIDManager>().ConfigureLoginWithUniqueID(account);
    // Runs after a failure as well, because a failed request shows itself as an empty save id.
    identity.setSigningIn({});
    ToastMessageController::ShowToastMessage(saveId.empty() ? "That didn't work. Please try again!" : "Done!");
}

}  // namespace

void Testttt::onStart() {
    if (CheckQNL_STORE::IsTester() && !AddressService.get().empty() && !CountryService.get().empty()) findCountry();
}

Routine Testttt::findCountry() {
    constexpr int64_t LongestAnswer = 10'000;
    const TransferResult address = co_await contentServer().getText(AddressService.get(), LongestAnswer);
    std::string ip;
    // The extraction skips white space, such as a final line break. Without a word in the answer,
    // the second request isn't made.
    if (!(std::istringstream(address.text) >> ip)) co_return;
    const TransferResult answer =
        co_await contentServer().getText(CountryService.get() + "/json/" + percentEncoded(ip), LongestAnswer);
    if (!answer) co_return;
    try {
        const Data country = Data::fromJson(answer.text)["country_name"];
        if (country.isText()) state<GeoCountry>().TwoLetterISORegionName = country.asText();
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(std::string("The country of this device: ") + error.what());
    }
}

void TempTestFirebase::onWake() { object().setActive(!TestAccounts.get().empty()); }

void TempTestFirebase::Register(int number) {
    const std::string id = accountNumber(number);
    if (!CheckQNL_STORE::IsTester() || id.empty()) return;
    registerAccount(lastingHost(), {number < 3 ? SignInPlatform::Google : SignInPlatform::Facebook, id});
}

}  // namespace vantorel
