#pragma once
#include <filesystem>

#include "core/platform.h"
#include "core/session/global_variable.h"

/// Makes this a tester's device on which the tester panel is unlocked. Call it before anything asks for it.
inline void useTesterDevice() {
    vantorel::platform().testerFolders = {std::filesystem::temp_directory_path()};
    engine::state<vantorel::GlobalVariable>().IsPassCodeVerified = true;
}
