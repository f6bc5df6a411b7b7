/*
 * Chooses who answers a sign-in. providerOf first asks isOffered whether the platform can be used
 * here, and then takes the first that applies: the test accounts, the script, the browser when the
 * back end isn't embedded, and otherwise the script for Facebook or the account chooser. The test
 * and scripted providers answer at once, without asking the player.
 */
#include "accounts/sign_in/provider.h"

#include <iterator>
#include <sstream>

#include "accounts/sign_in/account_chooser.h"
#include "accounts/sign_in/browser_sign_in.h"
#include "connection/cloud.h"
#include "core/platform.h"
#include "core/service.h"

namespace vantorel {

namespace {

const Setting<std::string> TestGoogleId("accounts.testGoogleId", "tester@example.com", "The Google test account.");
const Setting<std::string> TestAppleId("accounts.testAppleId", "1000000000000001", "The Apple test account.");
const Setting<std::string> TestSocialId("accounts.testSocialId", "0000000000000", "The social network's test account.");
const Setting<std::string> TestFriends("accounts.testFriends", "", "The ids of its friends, separated by spaces.");

class TestAccounts : public SignInProvider {
public:
    Answer<SignInResult> signIn(SignInPlatform platform, SignInMode) override {
        return Answer<SignInResult>({SignInStatus::SignedIn, userOf(platform)});
    }
    std::vector<std::string> friends() const override {
        std::istringstream ids(TestFriends.get());
        // The iterators split at whitespace, so repeated spaces add no empty ids.
        return {std::istream_iterator<std::string>(ids), {}};
    }

private:
    static ProviderUser userOf(SignInPlatform platform) {
        if (platform == SignInPlatform::Google) return {TestGoogleId.get()};
        if (platform == SignInPlatform::Apple) return {TestAppleId.get()};
        // The name is drawn anew at each sign-in, while the id stays the same as long as the
        // setting does.
        return {TestSocialId.get().empty() ? "123456789" : TestSocialId.get(),
                "PUser" + std::to_string(game().random.range(100, 999))};
    }
};

bool isEmbedded() { return service<CloudBackEnd>().isEmbedded(); }

bool isOffered(SignInPlatform wanted) {
    if (wanted == SignInPlatform::Apple && platform().system != Platform::System::iOS) return false;
    if (!isEmbedded()) return BrowserSignIn::offers(wanted);
    // With an embedded back end, Facebook depends on its setting and Guest is refused.
    return wanted == SignInPlatform::Facebook ? UseSocialProvider.get() : wanted != SignInPlatform::Guest;
}

}  // namespace

SignInProvider* providerOf(SignInPlatform platform) {
    // This comes before the overrides, so tests and scripts also get null for a platform that
    // isn't offered, such as Apple outside iOS.
    if (!isOffered(platform)) return nullptr;
    if (UseTestAccounts.get()) return &state<TestAccounts>();
    if (UseScriptedProvider.get()) return &state<ScriptedProvider>();
    if (!isEmbedded()) return &state<BrowserSignIn>();
    if (platform == SignInPlatform::Facebook) return &state<ScriptedProvider>();
    return &state<ChooserProvider>();
}

bool canSignIn() { return providerOf(SignInPlatform::Google) || providerOf(SignInPlatform::Apple); }

Answer<SignInResult> ScriptedProvider::signIn(SignInPlatform, SignInMode) {
    // The empty queue must be caught here, because front() on an empty deque is undefined.
    if (results.empty()) return Answer<SignInResult>({SignInStatus::Cancelled});
    const Answer<SignInResult> answer(results.front());
    results.pop_front();
    return answer;
}

}  // namespace vantorel
