// What the core asks of the device and of features that come after it.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// state<Surroundings>(). Whoever knows an answer puts it here when it starts; until then these hold.
struct Surroundings {
    std::function<bool()> isLoggedIn = [] { return false; };
    std::function<bool()> isInternetOff = [] { return false; };
    std::function<int()> deviceLanguage = [] { return 0; };        // its place in the app's list of languages
    std::function<int()> averageLevelSeconds = [] { return -1; };  // of the last levels; -1: not known yet
    std::string appVersion = "1.7.1";
};

}  // namespace vantorel
