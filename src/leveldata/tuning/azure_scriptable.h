// A record that names an item's template, and working copies of such records.
#pragma once
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct AzureScriptable {
    std::string itemName, templateName;
    RECORD(AzureScriptable, itemName, templateName)

    class SOManager;
};

class AzureScriptable::SOManager {
public:
    /// Returns the original's one editable copy, which the first call makes. The original must outlive this manager.
    AzureScriptable& GetCloneSave(const AzureScriptable& original) {
        return cloneByOriginal.try_emplace(&original, original).first->second;
    }

private:
    std::map<const AzureScriptable*, AzureScriptable> cloneByOriginal;
};

}  // namespace vantorel
