// A copy of the save together with its key. Both are in one file, so a kill can never leave a mismatched pair.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "core/store/store_settings.h"

namespace vantorel {

struct SaveBackup {
    StoreSettings settings;
    int64_t revision = 0;                        // Preferences::revision() of the save
    std::map<std::string, std::string> entries;  // still encrypted

    static std::optional<SaveBackup> parse(const std::string& text);  // nothing when the text is damaged
    std::string serialise() const;
};

}  // namespace vantorel
