// A button for one action that pops up somewhere and goes away by itself.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace vantorel {

/// A button for one action, after which it folds away.
class WildCardButtonScript : public Component {
    COMPONENT(WildCardButtonScript, Btn, BtnText)

    Ref<Button> Btn;
    Ref<Text> BtnText;
    void AddClickEvent(std::function<void()> action, const std::string& btnText);
    void OnClick();
};

class WildcardButtonController {
public:
    /// In the middle of `pos`, for about a second. Ignored while there is one already.
    static void ShowUserActionPopup(std::function<void()> buttonClick, Object& pos, const std::string& btnText);
};

}  // namespace vantorel
