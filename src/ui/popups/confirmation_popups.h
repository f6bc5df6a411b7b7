// Popups that ask the player a question. They open on top of all other popups:
//
//     ConfimationPopupController::instance->ShowConfimationPopUp("Leave?", "You lose a life.", [] { leave(); }, {},
//                                                                "icon_heart_broken");
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The picture of a question that has none of its own.
inline constexpr const char* ListeningChef = "chef#listening";

/// Asks yes or no. It shows the texts as they are, so the caller translates them.
class ConfimationPopupController : public Component {
    COMPONENT(ConfimationPopupController, popOpenCloseAnim, HeaderTxt, InfoText, picture)
    ACTIONS(YesButtonClicked, NoButtonClicked)

    static inline const PopupRef<ConfimationPopupController> instance;

    void ShowConfimationPopUp(const std::string& header, const std::string& infoText,
                              std::function<void()> yesClickAction, std::function<void()> noClickAction = {},
                              const PictureName& shown = ListeningChef);
    void YesButtonClicked();
    void NoButtonClicked();

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Text> HeaderTxt, InfoText;
    Ref<Image> picture;

private:
    void answer(std::function<void()>);
    std::function<void()> yesClickAction, noClickAction;
};

/// Shows one button for each action. It takes English texts and translates them.
class DynamicConfirmationPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(DynamicConfirmationPopupController, PopOpenCloseAnim, confirmationBtns, QuoteText, HeaderText,
                   picture)
    ACTIONS(ClosePopup)

    static inline const PopupRef<DynamicConfirmationPopupController> instance;

    void OpenPopup(const std::string& Header, const std::string& Msg,
                   const std::vector<std::function<void()>>& btnActions, const PictureName& shown = ListeningChef);
    void ClosePopup() { ClosePanel(); }

    std::vector<Ref<Button>> confirmationBtns;
    Ref<Text> QuoteText, HeaderText;
    Ref<Image> picture;
};

}  // namespace vantorel
