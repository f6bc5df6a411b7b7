// The game's log lines. They are written on testers' devices only.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

class CheckQNL_STORE {
public:
    /// Asked of the device once in a run.
    static bool IsTester();
};

ENUM(RequestType, Read, Update, Delete)

class DebugClass {
public:
    static void DebugNormalMessage(const std::string&);
    static void DebugWarningMessage(const std::string&);
    static void DebugErrorMessage(const std::string&);
    static void DebugMessageWithColor(const std::string&, const std::string& colour);

    /// Counts a request to the document database, on every device, and tells of it.
    static void debug(RequestType, const std::string& function);
    int readCount = 0, updateCount = 0, deleteCount = 0;  // state<DebugClass>()
};

}  // namespace vantorel
