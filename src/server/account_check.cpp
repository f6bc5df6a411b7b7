/*
 * Decides whether a sign-in token proves that a player owns an account, by OpenID Connect.
 * OpenIdCheck keeps one PublishedKeys for each provider; verify() splits a token, finds the key
 * that its header names, checks the signature, and only then reads the claims and compares them
 * with the provider's settings and the connection's nonce. Keys are cached, and fetched again when
 * a token names an unknown one, with a pause between such fetches. A background thread fetches
 * them first and shares the cache with the sign-ins under the lock of each PublishedKeys.
 */
#include "server/account_check.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <ctime>
#include <mutex>
#include <optional>
#include <ranges>
#include <thread>

#include "core/online/openid.h"
#include "core/online/url.h"
#include "core/session/static_game_variables.h"
#include "core/store/base64.h"
#include "engine/base/guard.h"
#include "engine/base/work_meter.h"

namespace vantorel {

namespace {

constexpr double ClockDifference = 60;  // seconds that the provider's clock may be off

template <class T, void (*Free)(T*)>
struct Freed {
    void operator()(T* value) const { Free(value); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freed<T, Free>>;
using Key = std::shared_ptr<EVP_PKEY>;

/// Returns a published RSA key, and null for any other.
Key importKey(const Data& key) {
    if (key["kty"] != "RSA" || !key["n"].isText() || !key["e"].isText()) return nullptr;
    const auto modulus = fromBase64Url(key["n"].text()), exponent = fromBase64Url(key["e"].text());
    if (!modulus || !exponent) return nullptr;
    // The bytes are read with the highest first: the usual exponent AQAB decodes to 1, 0, 1, which
    // makes 65536 + 0 + 1 = 65537.
    const auto number = [](const std::string& bytes) {
        return Owned<BIGNUM, BN_free>(
            BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), nullptr));
    };
    // The builder only points to the numbers until OSSL_PARAM_BLD_to_param copies them, so both
    // must live until then.
    const auto n = number(*modulus), e = number(*exponent);
    const Owned<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    const Owned<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* made = nullptr;
    if (EVP_PKEY_fromdata_init(context.get()) <= 0 ||
        EVP_PKEY_fromdata(context.get(), &made, EVP_PKEY_PUBLIC_KEY, parameters.get()) <= 0)
        return nullptr;
    return {made, EVP_PKEY_free};
}

bool isSigned(std::string_view text, const std::string& signature, const Key& key) {
    const auto bytes = [](std::string_view of) { return reinterpret_cast<const unsigned char*>(of.data()); };
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> context(EVP_MD_CTX_new());
    // Only 1 means success. OpenSSL may also return negative numbers for errors, which would count
    // as true in a plain condition. An RSA key with SHA-256 and the default padding is what RS256
    // stands for.
    return EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), bytes(signature), signature.size(), bytes(text), text.size()) == 1;
}

/// The keys with which a provider signs its tokens, by id.
class PublishedKeys {
public:
    PublishedKeys(std::string issuer, std::chrono::seconds fetchPause)
        : issuer_(std::move(issuer)), fetchPause_(fetchPause) {}

    /// Returns null for an unknown key. Only then does it ask the provider.
    Key find(const std::string& id) {
        // For an unknown key, a sign-in waits for a running fetch until 1 s after it began: one
        // that comes 0.4 s after the start waits 0.6 s at most, and one that comes after 5 s
        // doesn't wait and gets null.
        std::unique_lock lock(lock_);
        // A provider may take 20 s to answer. If all sign-ins waited for it, they would soon occupy all workers.
        if (!keys_.contains(id))
            fetched_.wait_until(lock, fetchBegan_ + std::chrono::seconds(1), [this] { return !isFetching_; });
        const auto now = Clock::now();
        if (!keys_.contains(id) && !isFetching_ && now >= nextFetch_) {
            // Set before the fetch, which releases the lock, and kept when the fetch fails. With a
            // pause of 60 s, an unknown id that comes 30 s later gets null without a request.
            nextFetch_ = now + fetchPause_;
            fetch(lock, {});
        }
        // Looks again, because fetch() may have replaced the map. The shared pointer keeps the key
        // alive for the caller when another thread replaces the map later.
        const auto found = keys_.find(id);
        return found == keys_.end() ? nullptr : found->second;
    }
    /// Fetches them before the first token comes. Returns false when the provider doesn't publish any.
    bool fetchFirst(const std::stop_token& stop) {
        std::unique_lock lock(lock_);
        if (isFetching_ || !keys_.empty()) return true;
        fetch(lock, stop);
        if (keys_.empty()) return false;
        nextFetch_ = Clock::now() + fetchPause_;
        return true;
    }

private:
    using Clock = std::chrono::steady_clock;
    using Keys = std::map<std::string, Key>;

    /// Those who need a known key find it meanwhile.
    void fetch(std::unique_lock<std::mutex>& lock, const std::stop_token& stop) {
        isFetching_ = true;
        fetchBegan_ = Clock::now();
        lock.unlock();
        Keys keys;
        {
            const UncountedWork forAll;  // also when the client has left whose token needs them
            guard("a sign-in provider's keys", [&] { keys = published(stop); });
        }
        lock.lock();
        // Replaces all keys together, so those that the provider has withdrawn no longer count.
        // After a failed fetch the old ones stay in use.
        if (!keys.empty()) keys_ = std::move(keys);
        isFetching_ = false;
        fetched_.notify_all();
    }
    Keys published(const std::stop_token& stop) const {
        const auto addresses = findOpenIdAddresses(issuer_, stop);
        const auto answer = addresses ? fetchJson(addresses->keys, "", stop) : std::nullopt;
        if (!answer || !(*answer)["keys"].isList()) return {};
        Keys keys;
        // Keys of other kinds are skipped. A key without an id is stored under the same name that
        // signedClaims() looks up for a token without one.
        for (const Data& each : (*answer)["keys"].list())
            if (Key key = importKey(each)) keys[each["kid"].isText() ? each["kid"].text() : ""] = std::move(key);
        return keys;
    }

    const std::string issuer_;
    const std::chrono::seconds fetchPause_;
    std::mutex lock_;
    std::condition_variable fetched_;
    Keys keys_;
    bool isFetching_ = false;
    Clock::time_point fetchBegan_, nextFetch_;
};

bool isFor(const Data& claims, const std::string& clientId) {
    const Data& audience = claims["aud"];
    // azp names the client for which the token was issued. If it is there, it must be ours, even
    // when aud lists several clients with ours among them.
    if (claims.has("azp") && claims["azp"] != clientId) return false;
    return audience == clientId || (audience.isList() && std::ranges::count(audience.list(), Data(clientId)) > 0);
}

// A token must say when it expires, but needn't say when it begins. At time 1000, an exp of 940
// still passes and 939 doesn't; an nbf of 1060 passes and 1061 doesn't.
bool isCurrent(const Data& claims) {
    const auto now = double(std::time(nullptr));
    if (!claims["exp"].isNumber() || claims["exp"].asNumber() < now - ClockDifference) return false;
    return !claims.has("nbf") || claims["nbf"].asNumber() <= now + ClockDifference;
}

class OpenIdCheck : public AccountCheck {
public:
    OpenIdCheck(const SignInProviders& providers, std::chrono::seconds keyFetchPause) : providers_(providers) {
        for (const auto& [platform, provider] : providers) {
            const auto known = enumOf<SignInPlatform>(platform);
            if (!known || known == SignInPlatform::Guest)
                throw DataError("players can't sign in with '" + platform + "', but with Google, Apple or Facebook");
            if (!isPrivateAddress(provider.issuer) || provider.clientId.empty() || provider.ports.empty())
                throw DataError("the provider of " + platform + " needs an issuer with https, a clientId and ports");
            if (std::ranges::any_of(provider.ports, [](int port) { return port < 0 || port > 65535; }))
                throw DataError("the ports of " + platform + " must be 0 to 65535");
            keys_.try_emplace(platform, provider.issuer, keyFetchPause);
        }
        // Starts last, when keys_ is complete. From then on nobody adds or removes a platform, so
        // threads can look one up without a lock.
        firstFetch_ = std::jthread([this](const std::stop_token& stop) {
            guard("the check of the sign-in providers", [&] { checkIssuers(stop); });
        });
    }

    std::string verify(const std::string& platform, const std::string& token, const std::string& nonce) override {
        const auto provider = providers_.find(platform);
        if (provider == providers_.end() || nonce.empty()) return "";
        try {
            const Data claims = signedClaims(token, keys_.at(platform));
            return isValid(claims, platform, provider->second, nonce) ? accountIdOf(platform, claims) : "";
        } catch (const std::exception&) {  // whatever is wrong with it, it proves nothing
            return "";
        }
    }

private:
    /// With a wrong issuer, no game opens its page, so no token would ever come and fail.
    void checkIssuers(const std::stop_token& stop) {
        for (auto& [platform, keys] : keys_)
            if (!keys.fetchFirst(stop) && !stop.stop_requested())
                log("Players can't sign in with " + platform + ": '" + providers_.at(platform).issuer +
                    "' can't be reached, or isn't exactly what the provider calls its issuer");
    }

    /// Returns null when the provider hasn't signed the token, which has three parts: a header, claims and a signature.
    static Data signedClaims(const std::string& token, PublishedKeys& keys) {
        std::vector<std::string> parts;
        for (const auto part : std::views::split(token, '.')) {
            const auto text = fromBase64Url({part.begin(), part.end()});
            if (!text || parts.size() == 3) return {};
            parts.push_back(*text);
        }
        if (parts.size() != 3) return {};
        // The one algorithm of all providers. With others, a forger could choose how the token is checked.
        const Data header = Data::fromJson(parts[0]);
        if (header["alg"] != "RS256" || header.has("crit")) return {};
        const Key key = keys.find(header["kid"].isText() ? header["kid"].text() : "");
        // The signature covers the first two parts as they were sent, still encoded and with their
        // dot: in aa.bb.cc it covers aa.bb.
        const bool isGenuine = key && isSigned(std::string_view(token).substr(0, token.rfind('.')), parts[2], key);
        return isGenuine ? Data::fromJson(parts[1]) : Data();
    }

    static bool isValid(const Data& claims, const std::string& platform, const SignInProviderSettings& provider,
                        const std::string& nonce) {
        if (claims["iss"] != provider.issuer || claims["nonce"] != nonce || !isFor(claims, provider.clientId) ||
            !isCurrent(claims))
            return false;
        if (platform != "Google") return true;
        // The claim decides if it is there, so false refuses the token whatever the setting says.
        // The setting counts only for tokens without the claim.
        return claims.has("email_verified") ? claims["email_verified"] == true : provider.trustUnverifiedEmails;
    }

    const SignInProviders providers_;
    std::map<std::string, PublishedKeys> keys_;
    // Declared last, so it is destroyed first: its destructor requests a stop and waits for the
    // thread, which still uses keys_ and providers_.
    std::jthread firstFetch_;  // a provider that doesn't answer must not delay the start
};

}  // namespace

std::unique_ptr<AccountCheck> makeAccountCheck(const SignInProviders& providers, std::chrono::seconds keyFetchPause) {
    return std::make_unique<OpenIdCheck>(providers, keyFetchPause);
}

}  // namespace vantorel
