// The card that slides in beside the start popup, and invites a guest to sign in.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// state<SignInInvitationHooks>(): what later modules change about the invitation, in their start functions.
struct SignInInvitationHooks {
    /// "AvtarKey" and "FrameKey" choose among these. Neither may be empty.
    std::vector<PictureName> avatars{"icon_avatar#chef"}, frames{"icon_avatar#frame"};
    /// It stays closed while one of these returns true. An event that needs its place adds one.
    std::vector<std::function<bool()>> keepClosed;
};

class NotLogin_LevelPanelController : public Component {
    COMPONENT(NotLogin_LevelPanelController, Panel, InnerParent, levelNumberText, AvtarImg, FrameImg)
    ACTIONS(FbLoginClicked)

    Ref<Object> Panel;        // a child, which moves among the open popups while it is shown
    Ref<Object> InnerParent;  // the part of Panel that slides, anchored to the right edge
    Ref<Text> levelNumberText;
    Ref<Image> AvtarImg, FrameImg;

    static bool CheckConditions();  // true if it must stay CLOSED
    void OpenNotLoginLevelPanel();
    void CloseNotLoginLevelPanel();
    void FbLoginClicked();

    void onWake() override;

private:
    void SetData();
    Tween slideTo(float pivot);

    bool isPanelOn = false;  // true from the start of sliding in to the start of sliding out
    Tween slide_;
};

}  // namespace vantorel
