/*
 * Keeps the sign-in state, the save id and the credentials in step with what the save says.
 * `start` drops the ids of another store, derives the device key and calls `refresh`, which works
 * out whether an account is signed in and passes the result to receipts, purchases and the store.
 * A sign-in in progress goes through `refresh` as well, so the store learns of its account before
 * it is saved.
 */
#include "accounts/identity/identity.h"

#include <filesystem>

#include "accounts/account_keys.h"
#include "accounts/identity/device_key.h"
#include "accounts/profile_keys.h"
#include "connection/cloud.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/services/purchases.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"

namespace vantorel {

namespace {

using enum SignInPlatform;

/// The account keys of early releases had another format, so their players sign in again.
void dropOldAccountKeys() {
    // `refresh` calls this each time, but the mark set at the end lets it delete the keys only
    // once.
    if (SPrefs::HasKey(DBKeys::IsNewFormat)) return;
    SPrefs::DeleteKey(DBKeys::Login_UserID);
    SPrefs::DeleteKey(nameOf(Google));
    SPrefs::DeleteKey(nameOf(Facebook));
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    SPrefs::SetInt(DBKeys::IsNewFormat, 1);
}

/// Accounts, save ids and teams of one store mean nothing in another. The progress on this device stays.
void forgetOtherStore() {
    const std::string server = service<CloudBackEnd>().server();
    if (SPrefs::GetString(AccountKeys::ServerOfSaveId) == server) return;
    for (const SignInPlatform platform : {Google, Apple, Facebook}) SPrefs::DeleteKey(nameOf(platform));
    for (const char* key :
         {DBKeys::Login_UserID, DBKeys::Device_UserID, AccountKeys::UserUniqueIDForDataSave,
          AccountKeys::IsWriteDeviceIDData, AccountKeys::EmailEntrysForDBDocument, AccountKeys::CurrentUser_TeamID,
          ProfileKeys::GoogleProfileUrl, ProfileKeys::FBProfilePicURL})
        SPrefs::DeleteKey(key);
    SPrefs::DeleteKey(keyForStore(AccountKeys::SaveInDeletion));  // the progress has gone on in the other store
    SPrefs::SetString(AccountKeys::ServerOfSaveId, server);
}

}  // namespace

void Identity::start() {
    // This must come before `refresh`, or the ids of the previous store would go into the
    // credentials for this one.
    forgetOtherStore();
    start(deviceKeyFor(service<CloudBackEnd>().server(), loadDeviceKey(game().options.data)));
}

void Identity::start(std::string deviceKey) {
    deviceKey_ = std::move(deviceKey);
    platform().deviceId = deviceIdOf(deviceKey_);
    refresh();
    // There may be no store yet during the first `refresh`, which then skips the credentials. The
    // second one hands them over.
    FirebaseCommonInitilizer::AddFirebaseInitAction(*this, [this] { refresh(); });
}

void Identity::forgetDevice() {
    std::error_code error;
    if (!game().options.data.empty()) std::filesystem::remove(game().options.data / DeviceKeyFile, error);
    start();
}

bool Identity::isSignedIn() { return state<SignInState>().IsLoggedIn; }

std::string Identity::saveId() {
    return SPrefs::GetString(isSignedIn() ? DBKeys::Login_UserID : DBKeys::Device_UserID);
}

void Identity::refresh() {
    dropOldAccountKeys();
    // It takes both a save id and a Google or Apple account. Facebook alone leaves the player a
    // guest. Set this first, because `isSignedIn` and `saveId` below read it.
    state<SignInState>().IsLoggedIn =
        !SPrefs::GetString(DBKeys::Login_UserID).empty() &&
        (StaticGameVariables::CheckIsLoggedInId(Google) || StaticGameVariables::CheckIsLoggedInId(Apple));
    Receipts::belongTo(isSignedIn() ? keyForStore(saveId()) : "");
    state<Purchases>().playAs(keyForStore(saveId()), isSignedIn());
    if (Documents* store = documents()) store->actAs(credentials());
}

void Identity::setSigningIn(std::optional<Credentials::Account> account) {
    signingIn_ = std::move(account);
    refresh();
}

Credentials Identity::credentials() const {
    Credentials result{deviceKey_, {}, saveId()};
    for (const SignInPlatform provider : {Google, Apple, Facebook}) {
        const std::string name(nameOf(provider));
        // The account being signed in to replaces the saved one of the same platform, so no
        // platform is listed twice. It is included even while the player is still a guest.
        if (signingIn_ && signingIn_->platform == name)
            result.accounts.push_back(*signingIn_);
        else if (isSignedIn() && StaticGameVariables::CheckIsLoggedInId(provider))
            result.accounts.push_back({name, SPrefs::GetString(name), ""});
    }
    return result;
}

}  // namespace vantorel
