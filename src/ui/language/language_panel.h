// Where the player chooses a language: at the first start of the game, and from the settings.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// In the template ui/language_panel. It has a button for each language, whose id is the language's.
class MultiLangPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(MultiLangPanelController, PopOpenCloseAnim, LangButtonsParentHolder, OkButton, scrollRect)
    ACTIONS(SaveLanguage)

    static inline const PopupRef<MultiLangPanelController> instance;

    void OpenWithCloseCallback(std::function<void()>);
    void SaveLanguage();  // the one that is marked

    Ref<Object> LangButtonsParentHolder;
    Ref<Button> OkButton;
    Ref<ScrollView> scrollRect;

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;

private:
    void choose(int id);
    static constexpr int none = -1;
    int ID = none;
};

}  // namespace vantorel
