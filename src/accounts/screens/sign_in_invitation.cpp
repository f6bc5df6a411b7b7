#include "accounts/screens/sign_in_invitation.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/services/login_prompt.h"
#include "core/store/sprefs.h"
#include "progression/start/new_level_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(NotLogin_LevelPanelController)

namespace {

constexpr int FirstLevel = 11;
constexpr float SlideSeconds = .15f;

const PictureName& chosen(const std::vector<PictureName>& pictures, const char* key) {
    return pictures[size_t(std::max(SPrefs::GetInt(key), 0)) % pictures.size()];
}

}  // namespace

void NotLogin_LevelPanelController::onWake() {
    GameDelegates::onLevelPanelOpen().listen(*this, [this] { OpenNotLoginLevelPanel(); });
    GameDelegates::onLevelPanelClose().listen(*this, [this] { CloseNotLoginLevelPanel(); });
    // When the start popup comes back from being covered, it puts its veil in front of everything else.
    state<PopupEvents>().opened.listen(*this, [this](PopOpenCloseAnim& popup) {
        if (isPanelOn && popup.object().get<NewLevelPanel>()) Panel->setIndex(-1);
    });
}

bool NotLogin_LevelPanelController::CheckConditions() {
    return Identity::isSignedIn() || HighestLevelUnlocked() < FirstLevel ||
           std::ranges::any_of(state<SignInInvitationHooks>().keepClosed, [](const auto& holds) { return holds(); });
}

void NotLogin_LevelPanelController::OpenNotLoginLevelPanel() {
    if (isPanelOn || CheckConditions()) return;
    isPanelOn = true;
    NewLevelPanel::numberOfOpenSidePanels()++;
    SetData();
    Panel->setParent(*OpenPopupContainer::instance->popupParent, false);
    Panel->setIndex(-1);
    Panel->setActive(true);
    slideTo(1);
}

void NotLogin_LevelPanelController::CloseNotLoginLevelPanel() {
    if (!std::exchange(isPanelOn, false)) return;
    slideTo(0).then([this] {
        Panel->setActive(false);
        Panel->setParent(object(), false);
    });
}

void NotLogin_LevelPanelController::FbLoginClicked() {
    CloseNotLoginLevelPanel();
    service<LoginPrompt>().OpenPopup();
}

void NotLogin_LevelPanelController::SetData() {
    const auto& hooks = state<SignInInvitationHooks>();
    levelNumberText->text = GetLocalizedString("Lv.{0}", HighestLevelUnlocked());
    AvtarImg->picture = chosen(hooks.avatars, ProfileKeys::AvtarKey);
    FrameImg->picture = chosen(hooks.frames, ProfileKeys::FrameKey);
}

/// At pivot 0 the card lies just outside the screen, and at 1 just inside.
Tween NotLogin_LevelPanelController::slideTo(float pivot) {
    slide_.kill();
    slide_ = change(*InnerParent, InnerParent->pivot.x, pivot, SlideSeconds).ease(Ease::Linear).realTime();
    return slide_;
}

}  // namespace vantorel
