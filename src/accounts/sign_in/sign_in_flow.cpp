#include "accounts/sign_in/sign_in_flow.h"

#include "accounts/account_keys.h"
#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/cloud_history.h"
#include "accounts/cloud_save/offline_ledger.h"
#include "accounts/identity/identity.h"
#include "accounts/identity/registered_accounts.h"
#include "accounts/identity/save_ids.h"
#include "accounts/profile_keys.h"
#include "accounts/sign_in/google_sign_in.h"
#include "accounts/sign_in/local_accounts.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/services/purchases.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"

namespace vantorel {

namespace {

using enum SignInPlatform;

// In real seconds.
constexpr double LongestSyncDelay = 1.5;
constexpr float FirstPause = 5, LongestPause = 300;  // between questions for a guest id

void storeProfile(SignInPlatform platform, SignInMode mode, const ProviderUser& user) {
    if (platform == Apple) return SPrefs::SetString(AccountKeys::AppleUserId, user.id);

    if (mode != SignInMode::Silent) {
        SPrefs::SetBool(ProfileKeys::IsSelectFBPhoto, platform == Facebook);
        SPrefs::SetInt(ProfileKeys::AvtarKey, 0);  // shows the account's photo
    }
    if (platform == Google || !SPrefs::HasKey(DBKeys::Login_UserName))
        SPrefs::SetString(DBKeys::Login_UserName, GameUtilities::GetPlayerLoginName(user.name));
    if (platform == Google) SPrefs::SetString(AccountKeys::LoggedInDate, std::to_string(GameUtilities::Now().ticks));
    if (!user.photoUrl.empty())
        SPrefs::SetString(platform == Google ? ProfileKeys::GoogleProfileUrl : ProfileKeys::FBProfilePicURL,
                          user.photoUrl);
}

/// The profile on this device may be somebody else's. The account's comes with the player's document.
void forgetProfile() {
    for (const char* key :
         {ProfileKeys::SloganKey, ProfileKeys::Gender, ProfileKeys::ZodiacSigns, ProfileKeys::FrameKey})
        SPrefs::DeleteKey(key);
}

/// Whether another account has signed in last. If it was deleted on another device, only the mark is left of it. An
/// account of another store may be the same player's.
bool hasOtherPlayed(const std::string& saveId) {
    std::string last = SPrefs::GetString(DBKeys::Login_UserID);
    if (last.empty()) {
        const std::string mark = SPrefs::GetString(AccountKeys::TeamEventsPlayer), id = mark.substr(0, mark.find('@'));
        if (mark == keyForStore(id)) last = id;
    }
    return !last.empty() && last != saveId;
}

/// The next sync takes the account's, so nobody misses a daily reward that another player has claimed here.
void forgetDailyMarks() {
    for (const CloudField& field : cloudFields())
        if (field.isDailyMark()) SPrefs::DeleteKey(field.key);
}

void storeAccount(SignInPlatform platform, const std::string& accountId, const std::string& saveId) {
    SPrefs::SetString(nameOf(platform), accountId);
    SPrefs::SetString(AccountKeys::UserUniqueIDForDataSave, saveId);
    SPrefs::SetString(DBKeys::Login_UserID, saveId);
}

}  // namespace

void SignInFlow::start(FullSync fullSync) {
    fullSync_ = std::move(fullSync);
    if (!Identity::isSignedIn() && EmailIDsEntriesInLocal().hasSignIn()) {
        // In earlier versions, a guest went on with the save of the account that had signed out.
        if (Identity::saveId() == SPrefs::GetString(DBKeys::Login_UserID)) forgetGuestId();
        if (Identity::saveId().empty()) keepAskingForGuestId();  // the game ended right after the sign-out
    }
    state<Identity>().onSaveIdDenied.listen(*this, [this](const std::string& saveId) { replaceDeniedId(saveId); });
    FirebaseCommonInitilizer::AddFirebaseInitAction(*this, [] {
        if (SignInSilently.get()) GoogleSignInDemo::SilentlySigninIfLastLoggedInAsGoogleUser();
    });
}

Answer<SignInResult> SignInFlow::signIn(SignInPlatform platform, SignInMode mode) {
    if (isSigningIn()) return Answer<SignInResult>({SignInStatus::Cancelled});
    SignInProvider* provider = providerOf(platform);
    if (!provider || InternetConnection::isStoreOff()) return Answer<SignInResult>({SignInStatus::Failed});
    const Answer<SignInResult> answer;
    signingIn_ = runSignIn(*provider, platform, mode, answer);
    return answer;
}

Routine SignInFlow::runSignIn(SignInProvider& provider, SignInPlatform platform, SignInMode mode,
                              Answer<SignInResult> answer) {
    const bool silent = mode == SignInMode::Silent;
    const int signOutsBefore = signOuts_;
    const auto giveUp = [&](SignInStatus status) {
        const bool failed = status == SignInStatus::Failed;
        DebugClass::DebugNormalMessage(std::string(nameOf(platform)) +
                                       " sign-in: " + (failed ? "failed" : "cancelled"));
        if (failed && !silent) onFailed.raise();
        answer.give({status});
    };

    SignInResult result = co_await provider.signIn(platform, mode);
    if (!result || result.user.id.empty()) {
        if (platform == Google) signOut(Google);
        co_return giveUp(result ? SignInStatus::Failed : result.status);
    }

    std::string saveId;
    if (!silent) onStepBegun.raise(platform, Step::Settling);
    co_await settleSaveId(platform, result.user, saveId);
    if (!silent) onStepEnded.raise(platform, Step::Settling);
    if (signOuts_ != signOutsBefore || saveId.empty()) {
        state<Identity>().setSigningIn({});
        co_return giveUp(saveId.empty() ? SignInStatus::Failed : SignInStatus::Cancelled);
    }

    const bool isOtherSave = saveId != Identity::saveId();
    const bool keepsItsSave = silent && !isOtherSave;
    // The player may have changed the name since the account was first used.
    SPrefs::SetBool(ProfileKeys::IsNameOfAccount, silent || isOtherSave);
    if (isOtherSave) {
        forgetProfile();
        // What was spent here since another account has signed in was not this one's.
        if (hasOtherPlayed(saveId)) {
            CloudHistory::forget(saveId);
            OfflineLedger::forgetSpending();
            forgetDailyMarks();
        }
    }
    storeAccount(platform, result.user.id, saveId);
    storeProfile(platform, mode, result.user);
    state<Identity>().setSigningIn({});  // not earlier, or a server would forget the account in between
    SetSignIn(platform, true);
    GameDelegates::RaiseOnUserProfileChange();
    result.user.token.clear();
    answer.give(result);

    // The social network alone is no account, so it has nothing to sync.
    if (keepsItsSave || !Identity::isSignedIn()) co_return;
    run(*this, [this, platform]() -> Routine {
        co_await nextFrame();
        if (syncDelays.held()) co_await untilOrAtMost(LongestSyncDelay, [this] { return !syncDelays.held(); });
        DoFullSyncOnSignIn(platform);
    });
}

Routine SignInFlow::settleSaveId(SignInPlatform platform, ProviderUser user, std::string& saveId) {
    auto& ids = state<FirebaseUniqueIDManager>();
    const PlatformAccount account{platform, user.id};
    // Only a linked profile and the signed-in account itself stay with the current save.
    const bool stays =
        Identity::isSignedIn() && (platform == Facebook || SPrefs::GetString(nameOf(platform)) == user.id);

    state<Identity>().setSigningIn({{std::string(nameOf(platform)), user.id, user.token}});
    const Answer<std::string> settled =
        stays ? ids.AddPlatformEntryInUniqueID(Identity::saveId(), account) : ids.ConfigureLoginWithUniqueID(account);
    saveId = co_await settled;
}

void SignInFlow::DoFullSyncOnSignIn(SignInPlatform platform) {
    state<Identity>().refresh();
    const std::string saveId = Identity::saveId();
    if (saveId.empty()) return;
    // Without a connection this fails, and is then repeated until the player's progress has arrived.
    onStepBegun.raise(platform, Step::Syncing);
    fullSync_(saveId, [this, platform] { onStepEnded.raise(platform, Step::Syncing); });
}

void SignInFlow::signOut(SignInPlatform platform) {
    const bool wasSignedIn = Identity::isSignedIn();
    leaveAccount(platform);
    if (wasSignedIn && !Identity::isSignedIn()) fetchGuestId();
}

void SignInFlow::leaveAccount(SignInPlatform platform) {
    signOuts_++;
    SetSignIn(platform, false);
    if (SignInProvider* provider = providerOf(platform)) provider->signOut(platform);
    if (platform == Facebook && Identity::isSignedIn()) onSocialProfileUnlinked.raise();
}

void SignInFlow::SetSignIn(SignInPlatform platform, bool value) {
    const bool wasSignedIn = Identity::isSignedIn();
    if (!value) {
        SPrefs::DeleteKey(nameOf(platform));
        SPrefs::DeleteKey(AccountKeys::UserUniqueIDForDataSave);
        if (platform != Facebook) SPrefs::DeleteKey(ProfileKeys::GoogleProfileUrl);
        if (platform != Google) SPrefs::DeleteKey(ProfileKeys::FBProfilePicURL);
        if (platform == Facebook) SPrefs::SetBool(ProfileKeys::IsSelectFBPhoto, false);
    } else if (platform != Facebook) {
        for (const SignInPlatform other : {Google, Apple, Facebook})
            if (other != platform) SPrefs::DeleteKey(nameOf(other));
    }
    state<Identity>().refresh();
    if (wasSignedIn && !Identity::isSignedIn()) forgetGuestId();
    GameDelegates::RaiseOnUpdateLogInStatus();
}

/// Without these keys the next start asks for a guest id.
void SignInFlow::forgetGuestId() {
    SPrefs::DeleteKey(DBKeys::Device_UserID);
    SPrefs::DeleteKey(AccountKeys::IsWriteDeviceIDData);
    state<Identity>().refresh();
}

/// The save was deleted, or this device is no longer bound to it.
void SignInFlow::replaceDeniedId(const std::string& saveId) {
    if (saveId != Identity::saveId()) return;  // the player has signed in or out since the request
    if (Identity::isSignedIn()) forgetPerson(saveId);
    forgetSave();
    fetchGuestId();
}

void SignInFlow::forgetPerson(const std::string& saveId) {
    for (const SignInPlatform platform : {Google, Apple, Facebook})
        state<LocalAccounts>().forget(SPrefs::GetString(nameOf(platform)));
    forgetProfile();
    for (const char* key : {DBKeys::Login_UserName, AccountKeys::EmailEntrysForDBDocument, AccountKeys::AppleUserId})
        SPrefs::DeleteKey(key);
    state<Purchases>().release(keyForStore(saveId));
    onPersonForgotten.raise(saveId);
}

void SignInFlow::forgetSave() {
    if (Identity::isSignedIn()) {
        for (const SignInPlatform platform : {Google, Apple, Facebook})
            if (SPrefs::HasKey(nameOf(platform))) leaveAccount(platform);
        SPrefs::DeleteKey(DBKeys::Login_UserID);
        SPrefs::DeleteKey(AccountKeys::EmailEntrysForDBDocument);
    }
    forgetGuestId();
    GameDelegates::RaiseOnUpdateLogInStatus();
}

Answer<std::string> SignInFlow::fetchGuestId() {
    const Answer<std::string> answer;
    run(*this, [this, answer]() -> Routine {
        const std::string guestId = co_await state<FirebaseUniqueIDManager>().CheckUniqueID_WithDeivce();
        if (!guestId.empty()) {
            SPrefs::SetString(DBKeys::Device_UserID, guestId);
            SPrefs::SetBool(AccountKeys::IsWriteDeviceIDData, true);
            state<Identity>().refresh();
            GameDelegates::RaiseOnUpdateLogInStatus();
        }
        answer.give(guestId);
        if (guestId.empty()) keepAskingForGuestId();
    });
    return answer;
}

void SignInFlow::keepAskingForGuestId() {
    if (asking_.running()) return;
    asking_ = run(*this, [this]() -> Routine {
        // Many new players may have failed at the same moment, so each waits for another time.
        for (float pause = FirstPause;; pause = std::min(2 * pause, LongestPause)) {
            co_await realSeconds(game().random.range(pause / 2, pause));
            co_await until([] { return !InternetConnection::isStoreOff(); });
            if (Identity::isSignedIn() || SPrefs::HasKey(DBKeys::Device_UserID)) co_return;
            co_await fetchGuestId();
        }
    });
}

}  // namespace vantorel
