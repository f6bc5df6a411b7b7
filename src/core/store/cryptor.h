// Hashes the save's keys and encrypts its values, to keep them from casual inspection.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace vantorel {

class Cryptor {
public:
    static constexpr size_t KeyLength = 32;
    explicit Cryptor(std::string key);  // the key has KeyLength characters

    static std::string Hash(std::string_view text);                   // SHA-1 as 40 lower-case digits
    static bool isHash(std::string_view text);                        // whether it has the form of a hash
    std::string Encrypt(std::string_view text) const;                 // AES-256 in Base64; an empty text stays empty
    std::optional<std::string> Decrypt(std::string_view text) const;  // nullopt when the text is not valid

    /// Returns cryptographically random lower-case letters and digits.
    static std::string randomText(size_t length);

private:
    std::string key_;
};

}  // namespace vantorel
