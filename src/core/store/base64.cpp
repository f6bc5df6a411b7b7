/*
 * Wraps OpenSSL's block functions and corrects their lengths. The URL variants translate to and
 * from the standard alphabet around the same two functions.
 */
#include "core/store/base64.h"

#include <openssl/evp.h>

#include <algorithm>

namespace vantorel {

std::string toBase64(std::string_view bytes) {
    // Every 3 bytes begun take 4 characters: 4 bytes need 8, plus 1 for the zero. The resize below
    // drops that zero.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // OpenSSL appends a zero
    text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                       reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
    return text;
}

std::optional<std::string> fromBase64(std::string_view text) {
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                     reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    // OpenSSL counts the padding as decoded bytes: "TQ==" reports 3, of which 2 are cut to leave
    // one.
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    // Also catches the -1 that OpenSSL returns for invalid text.
    if (size < int(padding)) return {};
    bytes.resize(size_t(size) - padding);
    return bytes;
}

std::string toBase64Url(std::string_view bytes) {
    std::string text = toBase64(bytes);
    text.resize(std::min(text.find('='), text.size()));
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::optional<std::string> fromBase64Url(std::string_view text) {
    // Characters of the standard alphabet are refused, as they would otherwise decode too.
    if (text.find_first_of("+/=") != text.npos) return {};
    std::string padded(text);
    std::ranges::replace(padded, '-', '+');
    std::ranges::replace(padded, '_', '/');
    // Restores the padding up to a multiple of 4: "TQ" becomes "TQ==".
    padded.resize((padded.size() + 3) / 4 * 4, '=');
    return fromBase64(padded);
}

}  // namespace vantorel
