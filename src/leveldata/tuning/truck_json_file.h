// A kind of file that the content server has for each truck, and its copies in the plain preferences.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/ref.h"

namespace vantorel {

struct TruckJsonFile {
    const char* fileSuffix;  // of "targetjson/T3_TruckData.json", after the truck's number
    const char* keySuffix;   // of the stored copy's key, "T3_TruckDataNewVersion"

    std::string ServerUrl(int truck) const;
    /// Calls back only with a text that isn't empty. A failure is logged and not retried.
    void download(const Mortal& owner, int truck, std::function<void(const std::string&)> received) const;

    void SaveJson(int truck, const std::string& json) const;
    const std::string* GetJson(int truck) const;  // null without a stored copy; valid until the save changes
    bool HasJson(int truck) const { return GetJson(truck); }
    void DeleteJson(int truck) const;

private:
    std::string key(int truck) const;
};

}  // namespace vantorel
