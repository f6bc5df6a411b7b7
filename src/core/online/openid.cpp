/*
 * Fetches JSON over HTTP and reads from it what signing in with an OpenID provider needs: the
 * provider's addresses and the id of an account. fetchJson blocks its thread until the answer is
 * there, the time is up or a stop is requested, so it doesn't belong on the main thread. Failures
 * come back as an empty optional, without a reason.
 */
#include "core/online/openid.h"

#include <curl/curl.h>

#include <memory>

#include "core/online/url.h"

namespace vantorel {

namespace {

constexpr size_t LongestAnswer = 1 << 20;
constexpr long Timeout = 10;  // seconds

size_t append(char* bytes, size_t, size_t count, void* text) {
    auto& answer = *static_cast<std::string*>(text);
    // Returning fewer bytes than were given makes curl abort the transfer. An answer of exactly
    // 1,048,576 bytes still passes.
    if (answer.size() + count > LongestAnswer) return 0;
    answer.append(bytes, count);
    return count;
}

int isStopped(void* stop, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    // Anything but zero makes curl abort, so a stop request ends a running transfer before its
    // timeout.
    return static_cast<const std::stop_token*>(stop)->stop_requested();
}

std::string textOf(const Data& map, std::string_view field) {
    const Data& value = map[field];
    return value.isText() ? value.text() : "";
}

}  // namespace

std::optional<Data> fetchJson(const std::string& url, const std::string& form, const std::stop_token& stop) {
    if (!isPrivateAddress(url)) return {};
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
    if (!curl) return {};
    std::string answer;
    curl_easy_setopt(curl.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_NOPROXY, "localhost,127.0.0.1,::1");
    // A status of 400 or above fails the call, so an error page is never parsed as the answer.
    curl_easy_setopt(curl.get(), CURLOPT_FAILONERROR, 1L);
    // Keeps curl from using signals for timeouts, which would not work well with several threads.
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, Timeout);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &answer);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, append);
    // Without this curl wouldn't call isStopped.
    curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &stop);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFOFUNCTION, isStopped);
    // A form turns the request from GET into POST. Curl keeps only the pointer, so the form must
    // live until the transfer ends.
    if (!form.empty()) curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, form.c_str());
    if (curl_easy_perform(curl.get()) != CURLE_OK) return {};
    try {
        return Data::fromJson(answer);
    } catch (const DataError&) {
        return {};
    }
}

std::optional<OpenIdAddresses> findOpenIdAddresses(const std::string& issuer, const std::stop_token& stop) {
    // Drops one final slash so that the joined address doesn't get two.
    const std::string base = issuer.ends_with('/') ? issuer.substr(0, issuer.size() - 1) : issuer;
    const auto published = fetchJson(base + "/.well-known/openid-configuration", "", stop);
    if (!published) return {};
    OpenIdAddresses found{textOf(*published, "issuer"), textOf(*published, "authorization_endpoint"),
                          textOf(*published, "token_endpoint"), textOf(*published, "jwks_uri")};
    // The published issuer must equal the given one exactly, including a final slash, although the
    // slash was dropped for the request. A missing address is empty text.
    const bool isValid = found.issuer == issuer && isPrivateAddress(found.authorization) &&
                         isPrivateAddress(found.token) && isPrivateAddress(found.keys);
    return isValid ? std::optional(found) : std::nullopt;
}

std::string accountIdOf(std::string_view platform, const Data& claims) {
    return textOf(claims, platform == "Google" ? "email" : "sub");
}

}  // namespace vantorel
