/*
 * Hashes bytes with OpenSSL's SHA-256 and writes the digest in hexadecimal, the upper half of each
 * byte first, so a byte of 10 becomes "0a".
 */
#include "engine/base/digest.h"

#include <openssl/sha.h>

#include <array>

namespace engine {

std::string sha256(std::string_view bytes) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest{};
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data());
    constexpr std::string_view Digits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : digest) text += {Digits[byte / 16], Digits[byte % 16]};
    return text;
}

}  // namespace engine
