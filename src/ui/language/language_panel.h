// The popup in which the player chooses a language, at the first start and from the settings.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Its template is ui/language_panel. It creates a button for each language, with the language's id as its id.
class MultiLangPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(MultiLangPanelController, PopOpenCloseAnim, LangButtonsParentHolder, OkButton, scrollRect,
                   invitation, words)
    ACTIONS(saveLanguage)

    static inline const PopupRef<MultiLangPanelController> instance;

    void OpenWithCloseCallback(std::function<void()>);
    void saveLanguage();  // applies the selected language and closes the popup

    Ref<Object> LangButtonsParentHolder;
    Ref<Button> OkButton;
    Ref<ScrollView> scrollRect;
    Ref<Animator> invitation;  // the chef, who asks a new player to choose
    Ref<Text> words;           // what she says

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onClosed() override;

private:
    void choose(int id);
    void showChoice();
    void speak(const Language&);
    static constexpr int none = -1;
    int ID = none;
};

}  // namespace vantorel
