#include "server/server_settings.h"

#include "engine/platform/storage.h"

namespace vantorel {

ServerSettings readServerSettings(const std::filesystem::path& file) {
    std::string text;
    if (!readFile(file, text)) throw DataError("can't read " + file.string());
    try {
        const auto settings = fromJson<ServerSettings>(text, {.strict = true});
        if (settings.workers < 1) throw DataError("'workers' must be at least 1");
        return settings;
    } catch (const DataError& error) {
        rethrowWithLocation(file.string(), error);
    }
}

}  // namespace vantorel
