// A bubble with buttons for what the player can do with something, such as a member of the team:
//
//     UserActionPopup::Instance->ShowUserActionPopup(
//         {{UserPossibleAction::promote, [=] { promote(member); }}, {UserPossibleAction::kick, [=] { kick(member); }}},
//         row, member->DisplayName);
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "rewards/tooltip/reward_info_popup.h"

namespace vantorel {

ENUM(UserPossibleAction, block = 0, kick = 1, promote = 2, demote = 3, _delete = 4, usewildcard = 5)

struct UserActionButton {
    UserPossibleAction buttonType;
    std::function<void()> buttonClickAction;
};

/// It is open until the next touch, or until the target disappears, moves away or shows another entry of
/// its list. CommonPanelHandler's canvas has one.
class UserActionPopup : public Component {
    COMPONENT(UserActionPopup, bubble, tip, name, AllButtons, inputTouchDetector)
    ACTIONS(HidePopUp)

    static inline Ref<UserActionPopup> Instance;

    struct MyButton {
        UserPossibleAction buttonType = UserPossibleAction::block;
        Ref<Button> button;
        RECORD(MyButton, buttonType, button)
    };

    Ref<Object> bubble, tip;
    Ref<Text> name;                    // hidden without one
    std::vector<MyButton> AllButtons;  // one for each action
    Ref<InputTouchDetector> inputTouchDetector;

    /// The name of whom the actions concern stands above the buttons. Does nothing while the bubble is on the screen.
    void ShowUserActionPopup(const std::vector<UserActionButton>&, Object& target, const std::string& shownName = "",
                             InfoPopUpLayoutType = InfoPopUpLayoutType::HORIZONTAL);
    void HidePopUp();

    void onWake() override;

private:
    Routine hideWith(Ref<Object> target);

    Tween moving_;
    Routine hiding_;
    Ref<LongList> list_;  // of the target
};

}  // namespace vantorel
