/*
 * Fills in the two question popups and connects their buttons to the caller's actions. The
 * yes-or-no popup stores its two actions and runs one through answer; the dynamic one attaches
 * each action directly to a button.
 */
#include "ui/popups/confirmation_popups.h"

#include <utility>

#include "engine/motion/tween.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(ConfimationPopupController)
DEFINE_COMPONENT(DynamicConfirmationPopupController)

void ConfimationPopupController::ShowConfimationPopUp(const std::string& header, const std::string& infoText,
                                                      std::function<void()> yes, std::function<void()> no,
                                                      const PictureName& shown) {
    yesClickAction = std::move(yes);
    noClickAction = std::move(no);
    HeaderTxt->text = header;
    InfoText->text = infoText;
    picture->picture = shown;
    popOpenCloseAnim->IsAutoClose = false;
    popOpenCloseAnim->OpenPanel();
}

void ConfimationPopupController::YesButtonClicked() { answer(yesClickAction); }
void ConfimationPopupController::NoButtonClicked() { answer(noClickAction); }
// The action is taken by value because it may ask another question with this same popup.
// ShowConfimationPopUp then overwrites the stored member while the copy is still running.
void ConfimationPopupController::answer(std::function<void()> action) {
    popOpenCloseAnim->ClosePanel();  // before the action, which may ask another question
    if (action) action();
}

void DynamicConfirmationPopupController::OpenPopup(const std::string& Header, const std::string& Msg,
                                                   const std::vector<std::function<void()>>& btnActions,
                                                   const PictureName& shown) {
    HeaderText->text = GetLocalizedString(Header);
    QuoteText->text = GetLocalizedString(Msg);
    picture->picture = shown;
    // With three buttons and two actions, buttons 0 and 1 are connected and button 2 is hidden.
    for (size_t i = 0; i < confirmationBtns.size(); i++) {
        Button& button = *confirmationBtns[i];
        bool used = i < btnActions.size();
        button.object().setActive(used);
        // Removes the actions of the previous question, which would otherwise run again with the
        // new ones.
        button.click.clear();
        if (!used) continue;
        // Added in the same order as in answer: first close, then act.
        button.click.add([this] { ClosePopup(); });
        button.click.add(btnActions[i]);
    }
    IsAutoClose = false;
    OpenPanel();
}

}  // namespace vantorel
