#include "accounts/sign_in/browser_sign_in.h"

#include <openssl/sha.h>

#include <optional>

#include "accounts/sign_in/redirect_receiver.h"
#include "core/online/openid.h"
#include "core/online/server_sign_in.h"
#include "core/store/base64.h"
#include "core/store/cryptor.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"

namespace vantorel {

namespace {

constexpr size_t SecretLength = 64;

template <class T>
Answer<T> inBackground(std::function<T()> work) {
    const Answer<T> answer;
    const auto result = std::make_shared<T>();
    state<ThreadPool>().run([work = std::move(work), result] { *result = work(); },
                            [answer, result] { answer.give(std::move(*result)); });
    return answer;
}

std::string sha256(const std::string& text) {
    std::string hash(SHA256_DIGEST_LENGTH, '\0');
    SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(),
           reinterpret_cast<unsigned char*>(hash.data()));
    return hash;
}

/// One visit of the browser to the provider. Whoever brings back a code must know its state, and only the game knows
/// the verifier, without which the code is worth nothing.
struct Visit {
    std::string nonce, state = Cryptor::randomText(SecretLength), verifier = Cryptor::randomText(SecretLength);

    std::string page(const OpenIdAddresses& provider, const SignInIssuer& issuer, const std::string& returnTo) const {
        const char separator = provider.authorization.find('?') == std::string::npos ? '?' : '&';
        return provider.authorization + separator +
               toForm({{"response_type", "code"},
                       {"client_id", issuer.clientId},
                       {"redirect_uri", returnTo},
                       {"scope", "openid email profile"},
                       {"prompt", "select_account"},  // the browser may remember the last player of a shared computer
                       {"state", state},
                       {"nonce", nonce},
                       {"code_challenge", toBase64Url(sha256(verifier))},
                       {"code_challenge_method", "S256"}});
    }
};

/// What the browser shows when it comes back.
std::string lastPage(const std::string& heading, const std::string& text) {
    std::string page, picture;
    readFile(game().options.assets / "pages/signed_in.html", page);
    readFile(game().options.assets / "art/truck_outside.svg", picture);
    const auto fill = [&page](std::string_view name, const std::string& value) {
        for (size_t at = 0; (at = page.find(name, at)) != page.npos; at += value.size())
            page.replace(at, name.size(), value);
    };
    fill("PICTURE", picture);
    fill("HEADING", heading);
    fill("TEXT", text);
    return page;
}

/// Returns the user whom the id token names, or none when there is no such token. The server checks it; the game has it
/// from the provider itself.
ProviderUser userIn(const Data& reply, SignInPlatform platform) {
    try {
        const std::string& token = reply["id_token"].text();
        const size_t dot = token.find('.') + 1;
        const auto json = fromBase64Url(std::string_view(token).substr(dot, token.find('.', dot) - dot));
        const Data claims = Data::fromJson(json.value_or(""));
        const auto text = [&](const char* name) { return claims[name].isText() ? claims[name].text() : ""; };
        return {accountIdOf(nameOf(platform), claims), text("name"), text("picture"), token};
    } catch (const DataError&) {
        return {};
    }
}

}  // namespace

bool BrowserSignIn::offers(SignInPlatform platform) {
    return state<ServerSignIn>().issuers.contains(std::string(nameOf(platform)));
}

Answer<SignInResult> BrowserSignIn::signIn(SignInPlatform platform, SignInMode mode) {
    if (mode == SignInMode::Silent)
        return Answer<SignInResult>(
            {SignInStatus::SignedIn, {SPrefs::GetString(nameOf(platform)), SPrefs::GetString(DBKeys::Login_UserName)}});
    cancel();
    answer_ = {};
    stop_ = {};
    running_ = runSignIn(platform);
    return answer_;
}

/// Every user of the computer can read in the list of processes what a browser opens. So it gets an address of the
/// game, which leads it on to the provider's page, once.
void BrowserSignIn::openPage() {
    if (page_.empty()) return;
    way_ = Cryptor::randomText(SecretLength);
    service<OutsidePages>().open(game_ + "?" + toForm({{"way", way_}}));
}

void BrowserSignIn::finish(const SignInResult& result) {
    if (answer_.given()) return;
    page_.clear();
    way_.clear();
    stop_.request_stop();
    running_.stop();
    std::exchange(answer_, Answer(SignInResult())).give(result);  // without keeping the token
    onEnded.raise();
}

Routine BrowserSignIn::runSignIn(SignInPlatform platform) {
    onBegun.raise();
    const auto& server = state<ServerSignIn>();
    const SignInIssuer issuer = server.issuers.at(std::string(nameOf(platform)));
    const auto provider = co_await inBackground<std::optional<OpenIdAddresses>>(
        [address = issuer.issuer, stop = stop_.get_token()] { return findOpenIdAddresses(address, stop); });

    std::string code;
    bool isRefused = false;
    Visit visit{server.nonce};
    std::optional<RedirectReceiver> receiver;
    receiver.emplace(issuer.ports, [&](const FormFields& query) -> RedirectReceiver::Response {
        const auto field = [&](const char* name) { return query.contains(name) ? query.find(name)->second : ""; };
        if (!way_.empty() && field("way") == way_) {
            way_.clear();
            return {302, page_};
        }
        if (field("state") != visit.state)
            return {400, lastPage(GetLocalizedString("This sign-in has expired"),
                                  GetLocalizedString("Please start again in the game."))};
        if (visit.nonce != server.nonce && !server.nonce.empty()) {
            // The game has a new connection, so it needs a token with a new nonce. The provider still knows the player.
            visit = {server.nonce};
            page_ = visit.page(*provider, issuer, receiver->address());
            return {302, page_};
        }
        code = field("code");
        isRefused = code.empty();
        return {200, lastPage(GetLocalizedString("Back to the kitchen!"),
                              GetLocalizedString("You can close this page and return to the game."))};
    });
    if (!provider || server.nonce.empty() || receiver->address().empty()) co_return finish({SignInStatus::Failed});

    game_ = receiver->address();
    page_ = visit.page(*provider, issuer, game_);
    openPage();
    co_await until([&] {
        receiver->poll();
        return isRefused || !code.empty();
    });
    if (isRefused) co_return finish({SignInStatus::Cancelled});

    FormFields form{{"grant_type", "authorization_code"},
                    {"code", code},
                    {"redirect_uri", receiver->address()},
                    {"client_id", issuer.clientId},
                    {"code_verifier", visit.verifier}};
    if (!issuer.clientSecret.empty()) form["client_secret"] = issuer.clientSecret;
    const auto exchanged =
        inBackground<std::optional<Data>>([address = provider->token, form = toForm(form), stop = stop_.get_token()] {
            return fetchJson(address, form, stop);
        });
    co_await until([&] {
        receiver->poll();  // the browser may not have its page yet
        return exchanged.given();
    });
    const std::optional<Data> reply = co_await exchanged;
    const ProviderUser user = reply ? userIn(*reply, platform) : ProviderUser();
    finish({user.id.empty() ? SignInStatus::Failed : SignInStatus::SignedIn, user});
}

}  // namespace vantorel
