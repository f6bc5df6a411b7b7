// The values on one device, as the cloud save sees them. The game's are in SPrefs; a test can have several devices.
#pragma once
#include <optional>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

class LocalSave {
public:
    virtual ~LocalSave() = default;

    /// These return nullopt when the key has no value of that type.
    virtual std::optional<int> number(const std::string& key) const = 0;
    virtual std::optional<std::string> text(const std::string& key) const = 0;

    virtual void setNumber(const std::string& key, int) = 0;
    virtual void setText(const std::string& key, const std::string&) = 0;
};

}  // namespace vantorel
