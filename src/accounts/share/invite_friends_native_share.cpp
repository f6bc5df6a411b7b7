/*
 * Builds the invitation and the win-streak message in the player's language, and hands them with
 * the store link to the ShareSheet service. The result is only logged.
 */
#include "accounts/share/invite_friends_native_share.h"

#include <utility>

#include "accounts/share/share_sheet.h"
#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "progression/progress_keys.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"

namespace vantorel {

namespace {

// These constants hold the untranslated texts. They are looked up in invite, so that the language
// at the time of sharing counts.
constexpr const char* Share_Subject = translatable("Play Vantorel !");
constexpr const char* Share_Subject_Text = translatable("Vantorel with Me !");
constexpr const char* FB_Messenger_Package_Name = "com.facebook.orca";

void logResult(ShareResult result, const std::string& app) {
    log("Share result: " + nameOf(result) + ", selected app: " + app);
}

// With an empty `targetApp` the player chooses where to share.
void share(std::string subject, std::string text, std::string targetApp = "") {
    service<ShareSheet>().open(
        {std::move(subject), std::move(text), ExtentionMethods::getStoreLink(), std::move(targetApp), logResult});
}

void invite(std::string targetApp) {
    share(GetLocalizedString(Share_Subject), GetLocalizedString(Share_Subject_Text), std::move(targetApp));
}

}  // namespace

void InviteFriendsNativeShare::InviteFriendsThroughNativeShare() { invite(""); }

void InviteFriendsNativeShare::InviteFriendsThroughFBMessenger() {
    // Without Messenger the invitation still goes out, through the player's own choice of app. The
    // default ShareSheet reports no app as installed, so it takes this way too.
    invite(service<ShareSheet>().isInstalled(FB_Messenger_Package_Name) ? FB_Messenger_Package_Name : "");
}

void InviteFriendsNativeShare::ShareStreakScoreWithFriendsThroughNativeShare() {
    share(GetLocalizedString("Win Streak"),
          GetLocalizedString("I've passed {0} levels in a row", SPrefs::GetInt(ProgressKeys::StreakCount)));
}

}  // namespace vantorel
