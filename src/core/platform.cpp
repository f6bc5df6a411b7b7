#include "core/platform.h"

#include <cstdlib>

#include "engine/assets/resource.h"

namespace vantorel {

Platform Platform::ofUser() {
    Platform device;
    for (const char* name : {"LANG", "LC_MESSAGES", "LC_ALL"})  // later variables take precedence
        if (const char* value = std::getenv(name); value && *value) device.culture = value;
    const auto& folders = resource<std::vector<std::string>>("tester_folders");
    device.testerFolders.assign(folders.begin(), folders.end());
    return device;
}

}  // namespace vantorel
