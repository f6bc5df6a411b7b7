/*
 * Decides whether the start popup may show a guest the invitation, and fills the card with the
 * player's level, avatar and frame.
 */
#include "accounts/screens/sign_in_invitation.h"

#include <algorithm>

#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "accounts/sign_in/provider.h"
#include "core/progress/game_data_save.h"
#include "core/services/login_prompt.h"
#include "core/store/sprefs.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(NotLogin_LevelPanelController)

namespace {

// The card stays closed at level 10 and can open from level 11.
constexpr int FirstLevel = 11;

const PictureName& chosen(const std::vector<PictureName>& pictures, const char* key) {
    // A negative saved index counts as 0, and one past the end wraps round: with 3 pictures, 5
    // gives 5 % 3 = 2. An empty list would divide by zero.
    return pictures[size_t(std::max(SPrefs::GetInt(key), 0)) % pictures.size()];
}

}  // namespace

bool NotLogin_LevelPanelController::CheckConditions() {
    // The hooks come last, so they are called only when nothing else keeps the card closed.
    return Identity::isSignedIn() || !canSignIn() || highestLevelUnlocked() < FirstLevel ||
           std::ranges::any_of(state<SignInInvitationHooks>().keepClosed, [](const auto& holds) { return holds(); });
}

void NotLogin_LevelPanelController::FbLoginClicked() {
    Close();
    service<LoginPrompt>().OpenPopup();
}

void NotLogin_LevelPanelController::fill() {
    const auto& hooks = state<SignInInvitationHooks>();
    levelNumberText->text = GetLocalizedString("Lv.{0}", highestLevelUnlocked());
    AvtarImg->picture = chosen(hooks.avatars, ProfileKeys::AvtarKey);
    FrameImg->picture = chosen(hooks.frames, ProfileKeys::FrameKey);
}

}  // namespace vantorel
