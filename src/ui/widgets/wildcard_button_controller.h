// A button for one action that pops up somewhere and goes away by itself.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/object.h"

namespace vantorel {

class WildcardButtonController {
public:
    /// In the middle of `pos`, for about a second. Ignored while there is one already.
    static void ShowUserActionPopup(std::function<void()> buttonClick, Object& pos, const std::string& btnText);
};

}  // namespace vantorel
