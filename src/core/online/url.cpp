/*
 * Turns text and fields into percent-encoded form and back, and judges by scheme and host whether
 * an address is private. formFieldsIn undoes toForm, field by field. libcurl does the encoding and
 * the parsing, and smart pointers free the strings and handles that it allocates.
 */
#include "core/online/url.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>

namespace vantorel {

namespace {

using CurlText = std::unique_ptr<char, decltype(&curl_free)>;
using CurlUrl = std::unique_ptr<CURLU, decltype(&curl_url_cleanup)>;

std::string partOf(const CurlUrl& url, CURLUPart part) {
    char* text = nullptr;
    if (curl_url_get(url.get(), part, &text, 0) != CURLUE_OK) return "";
    return CurlText(text, curl_free).get();
}

// Pluses become spaces first, so that an encoded plus, %2B, survives as a plus. The length comes
// from libcurl because %00 can put a null inside the text.
std::string percentDecoded(std::string text) {
    std::ranges::replace(text, '+', ' ');
    int length = 0;
    const CurlText decoded(curl_easy_unescape(nullptr, text.c_str(), int(text.size()), &length), curl_free);
    return {decoded.get(), size_t(length)};
}

}  // namespace

std::string percentEncoded(std::string_view text) {
    if (text.empty()) return "";  // libcurl would look for its end
    return CurlText(curl_easy_escape(nullptr, text.data(), int(text.size())), curl_free).get();
}

std::string toForm(const FormFields& fields) {
    std::string form;
    for (const auto& [name, value] : fields)
        form += (form.empty() ? "" : "&") + percentEncoded(name) + "=" + percentEncoded(value);
    return form;
}

FormFields formFieldsIn(std::string_view form) {
    FormFields fields;
    while (!form.empty()) {
        const std::string_view field = form.substr(0, form.find('&'));
        // The last field has no & after it, so the cut is limited to what is left. "a=1&b" gives
        // "a" with "1", then "b" with an empty value.
        form.remove_prefix(std::min(field.size() + 1, form.size()));
        const size_t equals = std::min(field.find('='), field.size());
        const std::string_view value = field.substr(std::min(equals + 1, field.size()));
        // Of a repeated name, emplace keeps the first value.
        fields.emplace(percentDecoded(std::string(field.substr(0, equals))), percentDecoded(std::string(value)));
    }
    return fields;
}

// An address that libcurl can't parse is not private. The host must match in full, so a longer
// name that starts with localhost is refused over http.
bool isPrivateAddress(const std::string& url) {
    const CurlUrl parsed(curl_url(), curl_url_cleanup);
    if (!parsed || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return false;
    const std::string scheme = partOf(parsed, CURLUPART_SCHEME), host = partOf(parsed, CURLUPART_HOST);
    return scheme == "https" || (scheme == "http" && (host == "127.0.0.1" || host == "localhost" || host == "[::1]"));
}

}  // namespace vantorel
