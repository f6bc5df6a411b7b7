// Pages on the web and in the app store, which open outside the game. Their addresses are in
// assets/data/outside_links.json.
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The default only records the address. The app provides an implementation that opens the browser.
class OutsidePages {
public:
    virtual ~OutsidePages() = default;
    virtual void open(const std::string& address) { lastOpened = address; }
    std::string lastOpened;
};

class ExtentionMethods {
public:
    static std::string GetRateUsLink();     // the store page for rating the game
    static std::string getStoreLink();      // the store page that players send to their friends
    static std::string getCommunityLink();  // the players' community page
    static std::string TermsOfService();
    static std::string PrivacyPolicy();
    static std::string MoreApps();  // the maker's page in the store
    static std::string Instagram();
    static std::string YouTube();
    static std::string Twitter();
    static std::string Facebook();
    /// Returns the page of another game in this device's store. The ids may come from outside.
    static std::string getStorePageOf(const std::string& androidPackage, const std::string& iosId);
};

}  // namespace vantorel
