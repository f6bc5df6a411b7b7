// Connects the text field that is being edited with the system's text input: an input method, which composes Korean or
// Japanese letters from several keys, or an on-screen keyboard.
#pragma once
#include <string>
#include <string_view>

#include "engine/scene/component.h"

namespace engine {

/// Get it with state<TextInput>().
class TextInput {
public:
    Ref<Component> field;  // the field that is being edited. The window starts text input for it.

    /// The window calls these with what the system reports.
    void compose(std::string_view text);  // what is being composed now; empty when that has ended
    void type(std::string_view text);

    /// The field shows this after its text.
    const std::string& composed() const { return composed_; }
    /// Ends the composition, and returns its text for the field to keep.
    std::string keep();

private:
    std::string composed_;
    std::string kept_;  // the input method may still report this as typed
};

}  // namespace engine
