// Writes the game's log messages, on testers' devices only.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

class CheckQNL_STORE {
public:
    /// Checks the device on the first call and caches the result.
    static bool IsTester();
    /// Whether the tester has also unlocked the tester panel in this run. The testers' buttons on other screens need
    /// it.
    static bool CheckIsTester();

    /// A tester's device shows test ads until this switch of the tester panel is on.
    static bool isAdToggleOn();
    static void setAdToggle(bool);
};

ENUM(RequestType, Read, Update, Delete)

class DebugClass {
public:
    static void DebugNormalMessage(const std::string&);
    static void DebugWarningMessage(const std::string&);
    static void DebugErrorMessage(const std::string&);
    static void DebugMessageWithColor(const std::string&, const std::string& colour);

    /// Counts a request to the document database on every device, and logs it on a tester's.
    static void debug(RequestType, const std::string& function);
    int readCount = 0, updateCount = 0, deleteCount = 0;  // state<DebugClass>()
};

}  // namespace vantorel
