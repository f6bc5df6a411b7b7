#include "core/store/save_backup.h"

#include <iomanip>
#include <sstream>

#include "core/store/cryptor.h"

namespace vantorel {

// The first line is a hash of the rest: the revision, the quoted key file, and a quoted name and value for each entry.
std::string SaveBackup::serialise() const {
    std::ostringstream body;
    body << revision << ' ' << std::quoted(settings.serialise()) << '\n';
    for (const auto& [name, value] : entries) body << std::quoted(name) << ' ' << std::quoted(value) << '\n';
    return Cryptor::Hash(body.view()) + '\n' + body.str();
}

std::optional<SaveBackup> SaveBackup::parse(const std::string& text) {
    const size_t lineEnd = text.find('\n');
    if (lineEnd == std::string::npos) return {};
    std::istringstream body(text.substr(lineEnd + 1));
    if (text.substr(0, lineEnd) != Cryptor::Hash(body.view())) return {};

    SaveBackup backup;
    std::string keyFile;
    body >> backup.revision >> std::quoted(keyFile);
    const auto settings = StoreSettings::parse(keyFile);
    if (!settings) return {};
    backup.settings = *settings;
    for (std::string name, value; body >> std::quoted(name) >> std::quoted(value);) backup.entries.emplace(name, value);
    return backup;
}

}  // namespace vantorel
