// The popup behind the settings' "Save Progress" button, in which the player signs in or out.
#pragma once
#include "ui/language/label.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// It follows the sign-in state while it is open, and closes after a sign-out.
class SaveProgressPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(SaveProgressPopupController, PopOpenCloseAnim, HeaderText, SaveProgressQuoteText, signedInText,
                   savedMark)

    static inline const PopupRef<SaveProgressPopupController> instance;

    Ref<MultiLanguage_TextSet> HeaderText;
    Ref<Object> SaveProgressQuoteText;  // tells a guest why to sign in
    Ref<Object> signedInText;
    Ref<Object> savedMark;

    /// With `justSaved`, it confirms that the cloud has the player's progress.
    void OpenPopup(bool justSaved = false);
    void ClosePopup() { ClosePanel(); }

    void onCreated() override;
    void onOpening() override { SetHeader(); }

private:
    void SetHeader();
};

}  // namespace vantorel
