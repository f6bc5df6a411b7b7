/*
 * Passes typed text on to Input, except for what keep() has already given to the field.
 */
#include "engine/input/text_input.h"

#include <utility>

#include "engine/input/input.h"
#include "engine/scene/game.h"

namespace engine {

void TextInput::compose(std::string_view text) {
    if (!text.empty()) kept_.clear();
    composed_ = text;
}

void TextInput::type(std::string_view text) {
    if (kept_.starts_with(text)) {  // a long text arrives in pieces
        // With "abc" kept, the reports "ab" and "c" are both swallowed.
        kept_.erase(0, text.size());
        return;
    }
    kept_.clear();
    state<Input>().type(text);
}

std::string TextInput::keep() {
    kept_ = std::exchange(composed_, {});
    return kept_;
}

}  // namespace engine
