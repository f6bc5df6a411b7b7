/*
 * Reads the settings file and refuses it as a whole if a number, or the pair of certificate and
 * key, makes no sense.
 */
#include "server/server_settings.h"

#include "engine/platform/storage.h"

namespace vantorel {

namespace {

/// Refuses numbers with which nobody could play.
void checkNumbers(const Data& settings) {
    for (const auto& [name, value] : settings.map()) {
        const bool mayBeZero = name == "newDevicesPerHour";
        if (value.asNumber() < 0 || (value.asNumber() == 0 && !mayBeZero))
            throw DataError("'" + name + "' must be " + (mayBeZero ? "0 or more" : "more than 0"));
    }
}

}  // namespace

ServerSettings readServerSettings(const std::filesystem::path& file) {
    std::string text;
    if (!readFile(file, text)) throw DataError("can't read " + file.string());
    try {
        const auto settings = fromJson<ServerSettings>(text, {.strict = true});
        checkNumbers(Data::Map{{"workers", settings.workers}});
        // The message names the setting but not the group that it is in.
        checkNumbers(toData(settings.limits));
        checkNumbers(toData(settings.documents));
        // Both may be empty, or both set; one alone is an error. Thrown within the try, so that
        // the file's name is added below.
        if (settings.certificate.empty() != settings.key.empty())
            throw DataError("TLS needs both a 'certificate' and its 'key'");
        return settings;
    } catch (const DataError& error) {
        rethrowWithLocation(file.string(), error);
    }
}

}  // namespace vantorel
