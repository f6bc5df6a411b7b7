// Good and bad id tokens of a provider whose keys the test holds.
#include <gtest/gtest.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/pem.h>

#include <ctime>
#include <random>
#include <thread>

#include "core/store/base64.h"
#include "server/account_check.h"
#include "support/nginx.h"

namespace vantorel {
namespace {

const std::string Nonce = "nonce-of-this-connection";

struct Key {
    std::string id;
    std::shared_ptr<EVP_PKEY> pair{EVP_RSA_gen(2048), EVP_PKEY_free};

    std::string sign(const std::string& text) const {
        const std::shared_ptr<EVP_MD_CTX> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
        const auto* bytes = reinterpret_cast<const unsigned char*>(text.data());
        std::string signature(256, '\0');
        size_t size = signature.size();
        if (EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, pair.get()) != 1 ||
            EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &size, bytes,
                           text.size()) != 1)
            throw std::runtime_error("can't sign");
        return signature;
    }
    std::string number(const char* name) const {
        BIGNUM* value = nullptr;
        EVP_PKEY_get_bn_param(pair.get(), name, &value);
        std::string bytes(size_t(BN_num_bytes(value)), '\0');
        BN_bn2bin(value, reinterpret_cast<unsigned char*>(bytes.data()));
        BN_free(value);
        return toBase64Url(bytes);
    }
    Data published() const {
        return Data::Map{{"kty", "RSA"}, {"kid", id}, {"n", number("n")}, {"e", number("e")}, {"alg", "RS256"}};
    }
    std::string pem() const {
        const std::shared_ptr<BIO> text(BIO_new(BIO_s_mem()), BIO_free);
        PEM_write_bio_PUBKEY(text.get(), pair.get());
        char* bytes = nullptr;
        const long size = BIO_get_mem_data(text.get(), &bytes);
        return {bytes, size_t(size)};
    }
};

struct AccountCheckTest : testing::Test {
    Nginx provider{""};
    const std::string issuer = provider.url("issuer");
    const Key key{"first"};

    AccountCheckTest() {
        const Data addresses = Data::Map{{"issuer", issuer},
                                         {"authorization_endpoint", issuer},
                                         {"token_endpoint", issuer},
                                         {"jwks_uri", issuer + "/keys"}};
        provider.put("issuer/.well-known/openid-configuration", addresses.toJson());
        publish({key});
    }
    void publish(const std::vector<Key>& keys) const {
        Data::List published;
        for (const Key& each : keys) published.push_back(each.published());
        provider.put("issuer/keys", Data(Data::Map{{"keys", published}}).toJson());
    }
    SignInProviders settings(bool trustUnverifiedEmails = false) const {
        SignInProviderSettings provided;
        provided.issuer = issuer;
        provided.clientId = "game";
        provided.ports = {0};
        provided.trustUnverifiedEmails = trustUnverifiedEmails;
        return {{"Google", provided}, {"Apple", provided}};
    }
    Data::Map claims() const {
        return {{"iss", issuer},  {"aud", "game"},
                {"sub", "a-7"},   {"exp", int64_t(std::time(nullptr)) + 600},
                {"nonce", Nonce}, {"email", "ann@example.com"},
                {"name", "Ann"},  {"email_verified", true}};
    }
    static std::string unsignedToken(const Data& header, const Data& claims) {
        return toBase64Url(header.toJson()) + "." + toBase64Url(claims.toJson());
    }
    static std::string token(const Data& claims, const Key& key) {
        const std::string text = unsignedToken(Data::Map{{"alg", "RS256"}, {"kid", key.id}}, claims);
        return text + "." + toBase64Url(key.sign(text));
    }
};

TEST_F(AccountCheckTest, OnlyATokenForThisGameAndConnectionProvesAnAccount) {
    const auto check = makeAccountCheck(settings());
    const auto now = int64_t(std::time(nullptr));
    const Data missing;
    struct Case {
        std::string name;
        Data::Map changes;  // null removes the claim
        std::string account;
    };
    const std::vector<Case> cases{
        {"as issued", {}, "ann@example.com"},
        {"for several audiences", {{"aud", Data::List{"other", "game"}}, {"azp", "game"}}, "ann@example.com"},
        {"for another game", {{"aud", "other"}}, ""},
        {"for other games", {{"aud", Data::List{"other", "third"}}}, ""},
        {"issued to another game", {{"aud", Data::List{"other", "game"}}, {"azp", "other"}}, ""},
        {"for nobody", {{"aud", missing}}, ""},
        {"of another issuer", {{"iss", "https://example.com"}}, ""},
        {"of no issuer", {{"iss", missing}}, ""},
        {"expired", {{"exp", now - 600}}, ""},
        {"never expiring", {{"exp", missing}}, ""},
        {"expiring at a word", {{"exp", "never"}}, ""},
        {"not valid yet", {{"nbf", now + 600}}, ""},
        {"for another connection", {{"nonce", "other"}}, ""},
        {"for no connection", {{"nonce", missing}}, ""},
        {"with an unverified address", {{"email_verified", false}}, ""},
        {"with an address that may be unverified", {{"email_verified", missing}}, ""},
        {"without an address", {{"email", missing}}, ""},
    };
    for (const Case& each : cases) {
        Data::Map changed = claims();
        for (const auto& [name, value] : each.changes) {
            changed.erase(name);
            if (!value.isNull()) changed[name] = value;
        }
        EXPECT_EQ(check->verify("Google", token(changed, key), Nonce), each.account) << each.name;
    }
    EXPECT_EQ(check->verify("Apple", token(claims(), key), Nonce), "a-7");
    EXPECT_EQ(check->verify("Facebook", token(claims(), key), Nonce), "") << "it has no provider";
}

TEST_F(AccountCheckTest, SettingsWithWhichNobodyCouldSignInAreRefused) {
    for (const auto& spoil : std::vector<std::function<void(SignInProviderSettings&)>>{
             [](auto& provider) { provider.issuer = "http://accounts.example.com"; },
             [](auto& provider) { provider.issuer = "http://localhost@example.com"; },
             [](auto& provider) { provider.clientId.clear(); }, [](auto& provider) { provider.ports.clear(); },
             [](auto& provider) { provider.ports = {84420}; }}) {
        SignInProviders spoiled = settings();
        spoil(spoiled["Google"]);
        EXPECT_THROW(makeAccountCheck(spoiled), DataError);
    }
    EXPECT_THROW(makeAccountCheck({{"Gogle", settings()["Google"]}}), DataError);
}

TEST_F(AccountCheckTest, AnAddressWithoutAMarkCountsOnlyWhenTheSettingsTrustIt) {
    const auto trusting = makeAccountCheck(settings(/*trustUnverifiedEmails=*/true));
    Data::Map changed = claims();
    changed["email_verified"] = false;
    EXPECT_EQ(trusting->verify("Google", token(changed, key), Nonce), "");
    changed.erase("email_verified");
    EXPECT_EQ(trusting->verify("Google", token(changed, key), Nonce), "ann@example.com");
}

TEST_F(AccountCheckTest, AForgedTokenProvesNothing) {
    const auto check = makeAccountCheck(settings());
    const std::string good = token(claims(), key);
    ASSERT_EQ(check->verify("Google", good, Nonce), "ann@example.com");

    Data::Map others = claims();
    others["email"] = "ben@example.com";
    const std::string signature = good.substr(good.rfind('.'));
    const std::string unnamed = unsignedToken(Data::Map{{"alg", "none"}, {"kid", key.id}}, others);
    // Whoever takes the public key for a shared secret accepts this one.
    const std::string shared = unsignedToken(Data::Map{{"alg", "HS256"}, {"kid", key.id}}, others);
    const std::string secret = key.pem();
    std::string hash(32, '\0');
    HMAC(EVP_sha256(), secret.data(), int(secret.size()), reinterpret_cast<const unsigned char*>(shared.data()),
         shared.size(), reinterpret_cast<unsigned char*>(hash.data()), nullptr);
    const std::map<std::string, std::string> forged{
        {"the signature of another token", token(others, key).substr(0, token(others, key).rfind('.')) + signature},
        {"another key of the same name", token(others, Key{key.id})},
        {"an unknown key", token(others, Key{"unknown"})},
        {"no algorithm", unnamed + "."},
        {"no algorithm, but a signature", unnamed + signature},
        {"a shared secret", shared + "." + toBase64Url(hash)},
        {"no signature", good.substr(0, good.rfind('.'))},
        {"a fourth part", good + ".x"},
        {"nothing", ""},
        {"no token", "a.b.c"},
        {"two points", ".."},
    };
    for (const auto& [name, text] : forged) EXPECT_EQ(check->verify("Google", text, Nonce), "") << name;
    EXPECT_EQ(check->verify("Google", good, ""), "") << "without a nonce";
}

TEST_F(AccountCheckTest, ADamagedTokenDoesNoHarm) {
    const auto check = makeAccountCheck(settings());
    const std::string good = token(claims(), key);
    std::mt19937 random(26);
    const auto below = [&](size_t end) { return std::uniform_int_distribution<size_t>(0, end - 1)(random); };
    for (int round = 0; round < 2000; round++) {
        std::string damaged = good;
        for (size_t changes = below(3) + 1; changes > 0; changes--) damaged[below(damaged.size())] = char(below(256));
        if (below(4) == 0) damaged.resize(below(damaged.size()));
        const std::string account = check->verify("Google", damaged, Nonce);  // the last letters have unused bits
        EXPECT_TRUE(account.empty() || account == "ann@example.com") << account;
    }
}

TEST_F(AccountCheckTest, NewKeysAreFetchedButNotForEachToken) {
    using std::chrono::seconds;
    const auto patient = makeAccountCheck(settings()), eager = makeAccountCheck(settings(), seconds(0));
    for (const auto* check : {&patient, &eager})
        ASSERT_EQ((*check)->verify("Google", token(claims(), key), Nonce), "ann@example.com");

    const Key second{"second"};
    publish({key, second});
    EXPECT_EQ(eager->verify("Google", token(claims(), second), Nonce), "ann@example.com");
    EXPECT_EQ(patient->verify("Google", token(claims(), second), Nonce), "") << "it fetched the keys a moment ago";
    provider.stop();
    EXPECT_EQ(eager->verify("Google", token(claims(), Key{"third"}), Nonce), "");
    EXPECT_EQ(eager->verify("Google", token(claims(), second), Nonce), "ann@example.com") << "it has lost its keys";
}

TEST_F(AccountCheckTest, OnlyOneSignInWaitsLongForAProvider) {
    using std::chrono::steady_clock;
    provider.freeze();
    const auto check = makeAccountCheck(settings());
    const std::string good = token(claims(), key);
    std::thread first([&] { EXPECT_EQ(check->verify("Google", good, Nonce), ""); });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    const auto begin = steady_clock::now();
    for (int others = 0; others < 5; others++) EXPECT_EQ(check->verify("Google", good, Nonce), "");
    EXPECT_LT(steady_clock::now() - begin, std::chrono::seconds(4));
    provider.stop();
    first.join();
}

}  // namespace
}  // namespace vantorel
