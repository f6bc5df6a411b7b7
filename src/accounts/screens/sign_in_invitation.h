// The card that slides in beside the start popup, and invites a guest to sign in.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/start/start_side_panel.h"

namespace vantorel {

/// state<SignInInvitationHooks>(): what later modules change about the invitation, in their start functions.
struct SignInInvitationHooks {
    /// "AvtarKey" and "FrameKey" choose among these. Neither may be empty.
    std::vector<PictureName> avatars{"icon_avatar#chef"}, frames{"icon_avatar#frame"};
    /// It stays closed while one of these returns true. An event that needs its place adds one.
    std::vector<std::function<bool()>> keepClosed;
};

class NotLogin_LevelPanelController : public StartSidePanel {
    COMPONENT_FROM(NotLogin_LevelPanelController, StartSidePanel, levelNumberText, AvtarImg, FrameImg)
    ACTIONS(FbLoginClicked)

    Ref<Text> levelNumberText;
    Ref<Image> AvtarImg, FrameImg;

    static bool CheckConditions();  // true if it must stay CLOSED
    void FbLoginClicked();

protected:
    bool canOpen() const override { return !CheckConditions(); }
    void fill() override;
};

}  // namespace vantorel
