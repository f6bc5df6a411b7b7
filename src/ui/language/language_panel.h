// Where the player chooses a language.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"

namespace vantorel {

/// The popup: at the first start of the game, and from the settings.
class MultiLangPanelController : public Component {
    COMPONENT(MultiLangPanelController)
    ACTIONS(OpenPanel, ClosePanel)

    static inline Ref<MultiLangPanelController> instance;

    void OpenPanel();
    void OpenWithCloseCallback(std::function<void()>);
    void ClosePanel();

    void onWake() override;
};

}  // namespace vantorel
