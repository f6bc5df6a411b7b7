/*
 * Builds the server address and the preference key of a truck's file from the two suffixes, and
 * moves the text between server, preferences and caller. It doesn't parse or store what it
 * downloads; the receiver does that.
 */
#include "leveldata/tuning/truck_json_file.h"

#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

std::string TruckJsonFile::ServerUrl(int truck) const {
    return contentUrl("targetjson/T" + std::to_string(truck) + fileSuffix);
}

void TruckJsonFile::download(const Mortal& owner, int truck, std::function<void(const std::string&)> received) const {
    const std::string url = ServerUrl(truck);
    DebugClass::DebugNormalMessage("link: " + url);
    // The url and the callback are captured by value, because the answer can arrive after this
    // function has returned.
    contentServer().getText(url).then(owner, [url, received = std::move(received)](const TransferResult& result) {
        if (!result)
            DebugClass::DebugErrorMessage(url + ": " + nameOf(result.error));
        else if (!result.text.empty())
            received(result.text);
    });
}

std::string TruckJsonFile::key(int truck) const { return "T" + std::to_string(truck) + keySuffix; }

void TruckJsonFile::SaveJson(int truck, const std::string& json) const {
    SPrefs::plainPreferences().set(key(truck), json);
}
const std::string* TruckJsonFile::GetJson(int truck) const { return SPrefs::plainPreferences().find(key(truck)); }
void TruckJsonFile::DeleteJson(int truck) const { SPrefs::plainPreferences().remove(key(truck)); }

}  // namespace vantorel
