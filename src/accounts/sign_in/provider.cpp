#include "accounts/sign_in/provider.h"

#include <iterator>
#include <sstream>

#include "accounts/sign_in/account_chooser.h"
#include "core/platform.h"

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
        return {std::istream_iterator<std::string>(ids), {}};
    }

private:
    static ProviderUser userOf(SignInPlatform platform) {
        if (platform == SignInPlatform::Google) return {TestGoogleId.get()};
        if (platform == SignInPlatform::Apple) return {TestAppleId.get()};
        return {TestSocialId.get().empty() ? "123456789" : TestSocialId.get(),
                "PUser" + std::to_string(game().random.range(100, 999))};
    }
};

bool isOffered(SignInPlatform wanted) {
    if (wanted == SignInPlatform::Apple) return platform().system == Platform::System::iOS;
    if (wanted == SignInPlatform::Facebook) return UseSocialProvider.get();
    return wanted == SignInPlatform::Google;
}

}  // namespace

SignInProvider* providerOf(SignInPlatform platform) {
    if (!isOffered(platform)) return nullptr;
    if (UseTestAccounts.get()) return &state<TestAccounts>();
    if (UseScriptedProvider.get() || platform == SignInPlatform::Facebook) return &state<ScriptedProvider>();
    return &state<ChooserProvider>();
}

Answer<SignInResult> ScriptedProvider::signIn(SignInPlatform, SignInMode) {
    if (results.empty()) return Answer<SignInResult>({SignInStatus::Cancelled});
    const Answer<SignInResult> answer(results.front());
    results.pop_front();
    return answer;
}

}  // namespace vantorel
