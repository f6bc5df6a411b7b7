// Pages on the web, in the app store and in the device's settings, which open outside the game.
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
    /// One of the device's own settings, by the name that Android gives it.
    virtual void openSettings(const std::string& name) { lastOpened = name; }
    std::string lastOpened;
};

class ExtentionMethods {
public:
    static std::string GetRateUsLink();  // where the game is rated
};

}  // namespace vantorel
