/*
 * Turns text into hashes or into encrypted Base64 and back, and draws random text, all through
 * OpenSSL. Encrypt and Decrypt share one cipher function and apply Base64 on opposite sides of it.
 * Invalid input to Decrypt gives nullopt, while a failing cipher in Encrypt or a failing random
 * source throws.
 */
#include "core/store/cryptor.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <array>
#include <memory>
#include <stdexcept>

#include "core/store/base64.h"

namespace vantorel {

namespace {

struct EndCipher {
    void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};

const unsigned char* bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// Runs in both directions. The key must have 32 bytes, which the cipher reads without checking;
// the constructor of Cryptor ensures that.
std::optional<std::string> cipher(std::string_view text, const std::string& key, bool encrypts) {
    const std::unique_ptr<EVP_CIPHER_CTX, EndCipher> cipher(EVP_CIPHER_CTX_new());
    // Padding can add up to one block: 16 bytes of text encrypt to 32.
    std::string result(text.size() + EVP_MAX_BLOCK_LENGTH, '\0');
    // The bytes written by the update and by the final step. The final step writes behind the
    // first, and the sum is the true length.
    int most = 0, last = 0;
    // Existing saves use ECB, so the mode cannot change.
    const bool well = EVP_CipherInit_ex(cipher.get(), EVP_aes_256_ecb(), nullptr, bytes(key), nullptr, encrypts) &&
                      EVP_CipherUpdate(cipher.get(), bytes(result), &most, bytes(text), int(text.size())) &&
                      EVP_CipherFinal_ex(cipher.get(), bytes(result) + most, &last);
    if (!well) return {};
    result.resize(size_t(most + last));
    return result;
}

}  // namespace

Cryptor::Cryptor(std::string key) : key_(std::move(key)) {
    if (key_.size() != KeyLength) throw std::invalid_argument("a key of the wrong length");
}

std::string Cryptor::Hash(std::string_view text) {
    std::array<unsigned char, SHA_DIGEST_LENGTH> digest;
    SHA1(bytes(text), text.size(), digest.data());
    std::string digits;
    for (const unsigned char byte : digest) {
        // The high half comes first: 0xa7 gives "a7".
        digits += "0123456789abcdef"[byte >> 4];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

bool Cryptor::isHash(std::string_view text) {
    return text.size() == 2 * SHA_DIGEST_LENGTH && text.find_first_not_of("0123456789abcdef") == text.npos;
}

std::string Cryptor::Encrypt(std::string_view text) const {
    // Without this, padding would turn an empty text into a whole encrypted block. Decrypt mirrors
    // the rule.
    if (text.empty()) return {};
    const auto encrypted = cipher(text, key_, true);
    if (!encrypted) throw std::runtime_error("the cipher doesn't work");
    return toBase64(*encrypted);
}

std::optional<std::string> Cryptor::Decrypt(std::string_view text) const {
    if (text.empty()) return "";
    const auto encrypted = fromBase64(text);
    // Fails either on bad Base64 or in the cipher, for example when the length is no multiple of a
    // block.
    return encrypted ? cipher(*encrypted, key_, false) : std::nullopt;
}

std::string Cryptor::randomText(size_t length) {
    constexpr std::string_view alphabet = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::string text;
    while (text.size() < length) {
        unsigned char byte;
        if (RAND_bytes(&byte, 1) != 1) throw std::runtime_error("the system has no random numbers");
        // 256 / 36 * 36 is 252, so bytes from 252 to 255 are drawn again. Otherwise they would
        // make a to d more frequent.
        if (byte < 256 / alphabet.size() * alphabet.size()) text += alphabet[byte % alphabet.size()];  // avoids bias
    }
    return text;
}

}  // namespace vantorel
