#include "engine/ui/text_field.h"

#include <algorithm>

#include "engine/draw/letters.h"
#include "engine/draw/markup.h"
#include "engine/input/text_input.h"
#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(TextField)

void TextField::edit() {
    if (!interactable) return;
    auto& input = state<TextInput>();
    // A quick tap begins and ends in one frame, before the other field has noticed it.
    if (auto* other = dynamic_cast<TextField*>(input.field.get()); other && other != this) other->finish();
    editing_ = true;
    input.field = this;
    show();
}

void TextField::finish() {
    if (!editing_) return;
    editing_ = false;
    auto& input = state<TextInput>();
    Ref<TextField> self = this;
    if (input.field == this) {
        input.field = nullptr;
        set(with(input.keep()));
    }
    if (self) show();
}

void TextField::onDisable() {
    Pressable::onDisable();
    finish();
}

void TextField::set(std::string wanted) {
    if (wanted == text) return;
    text = std::move(wanted);
    show();
    Action now = changed;
    now();
}

std::string TextField::with(const std::string& typed) const {
    std::u32string next = lettersOf(text);
    for (const char32_t letter : lettersOf(typed)) {
        const bool isAllowed = kind == Kind::Digits ? letter >= '0' && letter <= '9' : letter >= ' ';
        if (isAllowed && (longest == 0 || int(next.size()) < longest)) next += letter;
    }
    return toUtf8(next);
}

void TextField::onLateUpdate(float) {
    if (!editing_) return;
    const auto& input = state<Input>();
    Ref<TextField> self = this;
    if (!input.typed().empty()) set(with(input.typed()));
    if (self && input.pressed("backspace") && !text.empty()) {
        std::u32string left = lettersOf(text);
        left.pop_back();
        set(toUtf8(left));
    }
    if (!self) return;
    bool elsewhere = std::ranges::any_of(input.touches(), [&](const Touch& touch) {
        return touch.pressed && !(touch.holder == static_cast<TouchHandler*>(this));
    });
    if (input.pressed("return")) {
        finish();
        Action now = submitted;
        now();
    } else if (elsewhere || input.pressed("back")) {
        finish();
    } else {
        show();
    }
}

/// Returns the part that fits into the label at its smallest font.
std::string TextField::fitting(const std::string& shown) {
    const std::string key = (editing_ ? "e" : " ") + shown;
    if (key == fittedFrom_) return fitted_;
    fittedFrom_ = key;
    const float room = label->object().box().size().x;
    const std::string before = label->text;
    const std::u32string letters = lettersOf(shown);
    const auto part = [&](size_t count) {  // the last or the first letters
        return toUtf8(editing_ ? letters.substr(letters.size() - count) : letters.substr(0, count));
    };
    size_t fits = 0, tooMany = letters.size() + 1;
    for (size_t count = letters.size(); tooMany - fits > 1; count = (fits + tooMany) / 2) {
        label->text = part(count) + (editing_ ? "|" : "");
        (room <= 0 || label->wantedSize(room).x <= room ? fits : tooMany) = count;
    }
    label->text = before;
    return fitted_ = part(fits);
}

void TextField::show() {
    if (hint) hint->setActive(text.empty() && !editing_);
    if (focus) focus->setActive(editing_);
    if (!label) return;
    const auto& input = state<TextInput>();
    std::string shown = input.field == this ? with(input.composed()) : text;
    if (kind == Kind::Secret)
        shown = toUtf8(std::u32string(lettersOf(shown).size(), U'\u2022'));
    else if (label->markup)
        shown = escapeMarkup(shown);
    if (!label->wrap) shown = fitting(shown);
    bool caret = editing_ && std::fmod(gameClock().realTime, 1) < .5;
    label->text = shown + (caret ? "|" : editing_ ? " " : "");
}

}  // namespace engine
