// Checks what the player has typed into a field for chats and searches.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/text_field.h"

namespace vantorel {

/// Returns the text without blanks around it. When it can't be used, it shows a toast and returns an empty text.
/// Characters that fonts lack, such as emoji, are removed from the field.
std::string typedText(TextField&);

/// Returns true, and shows a toast, while the device's clock is wrong. Messages carry its time, and would get mixed up.
/// `mustBeChecked` also refuses a clock that was not compared with the server's yet.
bool refusesClock(bool mustBeChecked = true);

/// Returns the text without the characters outside the basic multilingual plane.
std::string withoutEmoji(const std::string& text);

}  // namespace vantorel
