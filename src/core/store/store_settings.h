// The contents of the save's key file.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Chosen at the first start and never changed, because entries can be neither found nor read with other values.
struct StoreSettings {
    std::string ENCRYPTION_KEY, STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT;
    RECORD(StoreSettings, ENCRYPTION_KEY, STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT)

    static StoreSettings random();
    static std::optional<StoreSettings> parse(const std::string& json);  // nothing when a value is missing or invalid
    std::string serialise() const;

    std::array<std::string, 4> salts() const { return {STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT}; }
    bool operator==(const StoreSettings&) const = default;
};

}  // namespace vantorel
