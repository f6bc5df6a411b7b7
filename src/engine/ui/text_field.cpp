#include "engine/ui/text_field.h"

#include <algorithm>

#include "engine/draw/markup.h"
#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(TextField)

namespace {
bool startsLetter(char byte) { return (byte & 0xC0) != 0x80; }  // in UTF-8
int letters(const std::string& text) { return int(std::ranges::count_if(text, startsLetter)); }
}  // namespace

void TextField::edit() {
    if (!interactable) return;
    editing_ = true;
    show();
}

void TextField::finish() {
    if (!editing_) return;
    editing_ = false;
    show();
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

void TextField::type(const std::string& typed) {
    std::string next = text;
    int count = letters(next);
    bool skipping = false;
    for (char byte : typed) {
        if (startsLetter(byte)) {
            bool fits = longest == 0 || count < longest;
            skipping = !fits || (kind == Kind::Digits && (byte < '0' || byte > '9')) || (byte >= 0 && byte < ' ');
            count += !skipping;
        }
        if (!skipping) next += byte;
    }
    set(next);
}

void TextField::onLateUpdate(float) {
    if (!editing_) return;
    const auto& input = state<Input>();
    Ref<TextField> self = this;
    if (!input.typed().empty()) type(input.typed());
    if (self && input.pressed("backspace") && !text.empty()) {
        size_t end = text.size() - 1;
        while (end > 0 && !startsLetter(text[end])) end--;
        set(text.substr(0, end));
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
    const auto part = [&](int count) {  // the last or the first letters
        int left = editing_ ? letters(shown) - count : count;
        size_t at = 0;
        while (at < shown.size() && (left > 0 || !startsLetter(shown[at]))) left -= startsLetter(shown[at++]);
        return editing_ ? shown.substr(at) : shown.substr(0, at);
    };
    int fits = 0, tooMany = letters(shown) + 1;
    for (int count = tooMany - 1; tooMany - fits > 1; count = (fits + tooMany) / 2) {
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
    std::string shown = label->markup ? escapeMarkup(text) : text;
    if (kind == Kind::Secret) {
        shown.clear();
        for (int i = 0; i < letters(text); i++) shown += "\u2022";
    }
    if (!label->wrap) shown = fitting(shown);
    bool caret = editing_ && std::fmod(gameClock().realTime, 1) < .5;
    label->text = shown + (caret ? "|" : editing_ ? " " : "");
}

}  // namespace engine
