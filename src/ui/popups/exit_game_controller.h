// The quit prompt. It opens when the back key has nothing else to close.
#pragma once
#include <optional>

#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// A service that the play time rewards provide, so that the prompt can mention the next reward.
class PlayTimeReminder {
public:
    virtual ~PlayTimeReminder() = default;
    /// Returns nothing while these rewards are locked.
    virtual std::optional<int> GetNextRewardTimeInSeconds() const { return {}; }
};

class ExitGameController : public Component {
    COMPONENT(ExitGameController, PopOpenCloseAnimInstance, playtimeText, PlayTimeRewardInfoBox)
    ACTIONS(OpenPopup, CloseExitPanel, ExitGameNow)

    static inline const PopupRef<ExitGameController> instnace;

    void OpenPopup();
    void CloseExitPanel();
    void ExitGameNow();
    bool IsPanelActive() const;

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
    Ref<Text> playtimeText;
    Ref<Object> PlayTimeRewardInfoBox;
};

}  // namespace vantorel
