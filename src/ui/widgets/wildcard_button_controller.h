// A temporary button that pops up over an object and disappears by itself.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Runs its action once and then folds away.
class WildCardButtonScript : public Component {
    COMPONENT(WildCardButtonScript, Btn, BtnText)

    Ref<Button> Btn;
    Ref<Text> BtnText;
    void AddClickEvent(std::function<void()> action, const std::string& btnText);
    void OnClick();
};

class WildcardButtonController {
public:
    /// Shows the button at the centre of `pos` for about a second. Does nothing while one is already shown.
    static void ShowUserActionPopup(std::function<void()> buttonClick, Object& pos, const std::string& btnText);
};

}  // namespace vantorel
