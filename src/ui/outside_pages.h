// Pages on the web and in the app store, which open outside the game.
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
    static std::string GetStoreLink();      // the store page that players send to their friends
    static std::string GetCommunityLink();  // the players' community page
};

}  // namespace vantorel
