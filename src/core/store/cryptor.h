// How stored keys and values are hidden from a curious look into the save.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace vantorel {

class Cryptor {
public:
    /// 32 bytes: the key of AES-256.
    explicit Cryptor(std::string key) : key_(std::move(key)) {}

    static std::string Hash(std::string_view text);                   // SHA-1 as 40 lower-case digits
    std::string Encrypt(std::string_view text) const;                 // in Base64; an empty text stays empty
    std::optional<std::string> Decrypt(std::string_view text) const;  // nothing for what Encrypt did not make

    /// Letters and digits from the system's own source of chance.
    static std::string randomText(size_t length);

private:
    std::string key_;
};

}  // namespace vantorel
