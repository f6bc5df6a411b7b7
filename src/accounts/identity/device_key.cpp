#include "accounts/identity/device_key.h"

#include <algorithm>
#include <cctype>

#include "core/store/cryptor.h"
#include "engine/platform/storage.h"

namespace vantorel {

namespace {

constexpr size_t KeyLength = 48;

bool isValid(const std::string& key) {
    return key.size() == KeyLength && std::ranges::all_of(key, [](unsigned char c) { return std::isalnum(c); });
}

}  // namespace

std::string loadDeviceKey(const std::filesystem::path& folder) {
    if (folder.empty()) return Cryptor::RandomText(KeyLength);

    const std::filesystem::path file = folder / DeviceKeyFile;
    std::string key;
    if (std::error_code error; std::filesystem::exists(file, error) || error) {
        if (!readFile(file, key)) return "";  // it may be readable at the next start, so it must not be replaced
        if (isValid(key)) return key;
        moveAside(file);
    }
    key = Cryptor::RandomText(KeyLength);
    return writeFile(file, key, /*onlyForUser=*/true) ? key : "";
}

}  // namespace vantorel
