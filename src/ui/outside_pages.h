// Pages on the web and in the app store, which open outside the game.
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// Remembers the page instead of opening it, until the app provides the player's browser.
class OutsidePages {
public:
    virtual ~OutsidePages() = default;
    virtual void open(const std::string& address) { lastOpened = address; }
    std::string lastOpened;
};

class ExtentionMethods {
public:
    static std::string GetRateUsLink();     // where the game is rated
    static std::string GetCommunityLink();  // where players talk to each other and to the makers
};

}  // namespace vantorel
