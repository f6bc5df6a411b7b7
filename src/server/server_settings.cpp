#include "server/server_settings.h"

#include "engine/platform/storage.h"

namespace vantorel {

ServerSettings readServerSettings(const std::filesystem::path& file) {
    std::string text;
    if (!readFile(file, text)) throw DataError("can't read " + file.string());
    try {
        return fromJson<ServerSettings>(text, {.strict = true});
    } catch (const DataError& error) {
        rethrowWithLocation(file.string(), error);
    }
}

}  // namespace vantorel
