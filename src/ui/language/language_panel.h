// Where the player chooses a language: at the first start of the game, and from the settings.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "engine/world.h"

namespace vantorel {

class PopOpenCloseAnim;

/// The popup: create("ui/language_panel", parent)
class MultiLangPanelController : public Component {
    COMPONENT(MultiLangPanelController, PopOpenCloseAnimInstance)
    ACTIONS(OpenPanel, ClosePanel)

    static inline Ref<MultiLangPanelController> instance;

    void OpenPanel();
    void OpenWithCloseCallback(std::function<void()>);
    void ClosePanel();

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;

    void onWake() override { firstWins(instance, *this); }
};

/// In it, a button for each language; a button's id is the language's.
class MulltiLanguagePanel : public Component {
    COMPONENT(MulltiLanguagePanel, LangButtonsParentHolder, OkButton, scrollRect)
    ACTIONS(CloseMultiLanguagePanel)

    void CloseMultiLanguagePanel(bool SavedLanguage);

    Ref<Object> LangButtonsParentHolder;
    Ref<Button> OkButton;
    Ref<ScrollView> scrollRect;

    void onWake() override;
    void onEnable() override;

private:
    void choose(int id);
    static constexpr int none = -1;
    int ID = none;  // the language that is marked
};

}  // namespace vantorel
