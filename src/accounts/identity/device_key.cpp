/*
 * Keeps a random key of 48 letters and digits in a file, and derives a separate key for each
 * server from it. An empty key stands for one that couldn't be read or stored, and the derivation
 * passes it on unchanged.
 */
#include "accounts/identity/device_key.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/sha.h>

#include <algorithm>
#include <cctype>

#include "core/store/base64.h"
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
    if (folder.empty()) return Cryptor::randomText(KeyLength);

    const std::filesystem::path file = folder / DeviceKeyFile;
    std::string key;
    // `exists` returns false when it fails, so the error is tested too. Otherwise a file that
    // can't be examined would count as missing and be overwritten.
    if (std::error_code error; std::filesystem::exists(file, error) || error) {
        if (!readFile(file, key)) return "";  // it may be readable at the next start, so it must not be replaced
        if (isValid(key)) return key;
        moveAside(file);
    }
    key = Cryptor::randomText(KeyLength);
    // A key that isn't on disk would be a different one at the next start.
    return writeFile(file, key, /*onlyForUser=*/true) ? key : "";
}

std::string deviceKeyFor(const std::string& server, const std::string& deviceKey) {
    if (server.empty() || deviceKey.empty()) return deviceKey;
    std::string hash(SHA256_DIGEST_LENGTH, '\0');
    HMAC(EVP_sha256(), deviceKey.data(), int(deviceKey.size()), reinterpret_cast<const unsigned char*>(server.data()),
         server.size(), reinterpret_cast<unsigned char*>(hash.data()), nullptr);
    return toBase64Url(hash);
}

}  // namespace vantorel
