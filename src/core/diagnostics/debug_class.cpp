#include "core/diagnostics/debug_class.h"

#include <algorithm>

#include "core/platform.h"
#include "engine/base/guard.h"

namespace vantorel {

bool CheckQNL_STORE::IsTester() {
    struct Found {
        bool any = std::ranges::any_of(platform().testerFolders, [](const std::filesystem::path& folder) {
            std::error_code unreadable;
            return std::filesystem::is_directory(folder, unreadable);
        });
    };
    return state<Found>().any;
}

void DebugClass::DebugNormalMessage(const std::string& text) {
    if (CheckQNL_STORE::IsTester()) log(text);
}
void DebugClass::DebugWarningMessage(const std::string& text) { DebugNormalMessage("warning: " + text); }
void DebugClass::DebugErrorMessage(const std::string& text) { DebugNormalMessage("error: " + text); }
void DebugClass::DebugMessageWithColor(const std::string& text, const std::string& colour) {
    DebugNormalMessage("<color=" + colour + ">" + text + "</color>");
}

void DebugClass::debug(RequestType kind, const std::string& function) {
    auto& self = state<DebugClass>();
    int& count = kind == RequestType::Read     ? self.readCount
                 : kind == RequestType::Update ? self.updateCount
                                               : self.deleteCount;
    DebugNormalMessage(nameOf(kind) + " Condition Check ::  " + function + "  Total :: " + std::to_string(++count));
}

}  // namespace vantorel
