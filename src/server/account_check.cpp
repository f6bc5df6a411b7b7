#include "server/account_check.h"

#include <openssl/bio.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/pem.h>

#include <algorithm>
#include <chrono>
#include <jwt/jwt.hpp>
#include <mutex>
#include <optional>
#include <ranges>

#include "core/online/openid.h"
#include "core/online/url.h"
#include "core/store/base64.h"

namespace vantorel {

namespace {

constexpr int ClockDifference = 60;  // seconds that the provider's clock may be off

template <class T, void (*Free)(T*)>
struct Freed {
    void operator()(T* value) const { Free(value); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freed<T, Free>>;
void freeBio(BIO* bio) { BIO_free(bio); }

/// Converts a published RSA key to the PEM format. Returns an empty text for any other key.
std::string pemOf(const Data& key) {
    if (key["kty"] != "RSA" || !key["n"].isText() || !key["e"].isText()) return "";
    const auto modulus = fromBase64Url(key["n"].text()), exponent = fromBase64Url(key["e"].text());
    if (!modulus || !exponent) return "";
    const auto number = [](const std::string& bytes) {
        return Owned<BIGNUM, BN_free>(
            BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), nullptr));
    };
    const auto n = number(*modulus), e = number(*exponent);
    const Owned<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    const Owned<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* made = nullptr;
    if (EVP_PKEY_fromdata_init(context.get()) <= 0 ||
        EVP_PKEY_fromdata(context.get(), &made, EVP_PKEY_PUBLIC_KEY, parameters.get()) <= 0)
        return "";
    const Owned<EVP_PKEY, EVP_PKEY_free> publicKey(made);
    const Owned<BIO, freeBio> text(BIO_new(BIO_s_mem()));
    PEM_write_bio_PUBKEY(text.get(), publicKey.get());
    char* bytes = nullptr;
    const long size = BIO_get_mem_data(text.get(), &bytes);
    return {bytes, size_t(size)};
}

/// The keys with which a provider signs its tokens, by id.
class PublishedKeys {
public:
    PublishedKeys(std::string issuer, std::chrono::seconds fetchPause)
        : issuer_(std::move(issuer)), fetchPause_(fetchPause) {}

    /// Returns an empty text for an unknown key. Only then does it ask the provider.
    std::string find(const std::string& id) {
        if (std::string known = findKnown(id); !known.empty()) return known;
        const std::lock_guard fetching(fetching_);
        if (std::string known = findKnown(id); !known.empty()) return known;
        const auto now = std::chrono::steady_clock::now();
        if (lastFetch_ && now - *lastFetch_ < fetchPause_) return "";
        lastFetch_ = now;
        if (auto fetched = fetch(); !fetched.empty()) {
            const std::lock_guard lock(lock_);
            keys_ = std::move(fetched);
        }
        return findKnown(id);
    }

private:
    using Keys = std::map<std::string, std::string>;

    std::string findKnown(const std::string& id) {
        const std::lock_guard lock(lock_);
        const auto found = keys_.find(id);
        return found == keys_.end() ? "" : found->second;
    }

    Keys fetch() const {
        const auto addresses = findOpenIdAddresses(issuer_);
        const auto published = addresses ? fetchJson(addresses->keys) : std::nullopt;
        if (!published || !(*published)["keys"].isList()) return {};
        Keys keys;
        for (const Data& key : (*published)["keys"].list())
            if (std::string pem = pemOf(key); !pem.empty())
                keys[key["kid"].isText() ? key["kid"].text() : ""] = std::move(pem);
        return keys;
    }

    const std::string issuer_;
    const std::chrono::seconds fetchPause_;
    std::mutex lock_, fetching_;  // a fetch must not delay those who need a known key
    Keys keys_;
    std::optional<std::chrono::steady_clock::time_point> lastFetch_;
};

/// Returns whether the token has three parts in Base64. With any other text, the library reads beyond its buffers.
bool isWellFormed(const std::string& token) {
    int parts = 0;
    for (const auto part : std::views::split(token, '.')) {
        const std::string_view text(part.begin(), part.end());
        parts++;
        if (text.empty() || !fromBase64Url(text)) return false;
    }
    return parts == 3;
}

/// Returns a part of the token without checking anything. Throws DataError when it isn't JSON.
Data partOf(const std::string& token, int index) {
    size_t begin = 0;
    for (; index > 0; index--) begin = token.find('.', begin) + 1;
    const auto json = fromBase64Url(std::string_view(token).substr(begin, token.find('.', begin) - begin));
    if (!json) throw DataError("not in Base64");
    return Data::fromJson(*json);
}

bool isFor(const Data& claims, const std::string& clientId) {
    const Data& audience = claims["aud"];
    if (claims.has("azp") && claims["azp"] != clientId) return false;
    return audience == clientId || (audience.isList() && std::ranges::count(audience.list(), Data(clientId)) > 0);
}

class OpenIdCheck : public AccountCheck {
public:
    OpenIdCheck(const SignInProviders& providers, std::chrono::seconds keyFetchPause) : providers_(providers) {
        for (const auto& [platform, provider] : providers) {
            if (!isPrivateAddress(provider.issuer) || provider.clientId.empty() || provider.ports.empty())
                throw DataError("the provider of " + platform + " needs an issuer with https, a clientId and ports");
            keys_.try_emplace(platform, provider.issuer, keyFetchPause);
        }
    }

    std::string verify(const std::string& platform, const std::string& token, const std::string& nonce) override {
        const auto provider = providers_.find(platform);
        if (provider == providers_.end() || nonce.empty() || !isWellFormed(token)) return "";
        try {
            const Data header = partOf(token, 0);
            const Data& id = header["kid"];
            const std::string key = keys_.at(platform).find(id.isText() ? id.text() : "");
            if (key.empty() || !isSigned(token, key, provider->second.issuer)) return "";
            const Data claims = partOf(token, 1);
            return isValid(claims, platform, provider->second, nonce) ? accountIdOf(platform, claims) : "";
        } catch (const std::exception&) {  // whatever is wrong with it, it proves nothing
            return "";
        }
    }

private:
    static bool isSigned(const std::string& token, const std::string& key, const std::string& issuer) {
        namespace checks = jwt::params;
        std::error_code error;
        jwt::decode(token, checks::algorithms({"RS256"}), error, checks::secret(key), checks::issuer(issuer),
                    checks::leeway(ClockDifference), checks::verify(true));
        return !error;
    }

    /// Checks what the library doesn't: it accepts a token that never expires, and refuses a list of audiences.
    static bool isValid(const Data& claims, const std::string& platform, const SignInProviderSettings& provider,
                        const std::string& nonce) {
        if (!claims["exp"].isNumber() || claims["nonce"] != nonce || !isFor(claims, provider.clientId)) return false;
        if (platform != "Google") return true;
        return claims.has("email_verified") ? claims["email_verified"] == true : provider.trustUnverifiedEmails;
    }

    const SignInProviders providers_;
    std::map<std::string, PublishedKeys> keys_;
};

}  // namespace

std::unique_ptr<AccountCheck> makeAccountCheck(const SignInProviders& providers, std::chrono::seconds keyFetchPause) {
    return std::make_unique<OpenIdCheck>(providers, keyFetchPause);
}

}  // namespace vantorel
