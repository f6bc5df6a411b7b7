#include "core/platform.h"

#include <cstdlib>

namespace vantorel {

Platform Platform::ofUser() {
    Platform device;
    for (const char* name : {"LANG", "LC_MESSAGES", "LC_ALL"})  // the later, the stronger
        if (const char* value = std::getenv(name); value && *value) device.culture = value;
    return device;
}

}  // namespace vantorel
