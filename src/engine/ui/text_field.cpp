/*
 * Edits one line of text with letters from the keyboard or an input method. Typed letters and
 * deletions produce a Draft, which replace() hands to set(); show() then fills the label. One
 * field at a time owns the shared TextInput, and edit() finishes the other field before it takes
 * over. Listeners run in the middle of these calls and may destroy the field, which is why several
 * methods check a Ref to it afterwards.
 */
#include "engine/ui/text_field.h"

#include <algorithm>

#include "engine/draw/cursor_area.h"
#include "engine/draw/letters.h"
#include "engine/draw/markup.h"
#include "engine/input/text_input.h"
#include "engine/scene/game.h"
#include "engine/ui/text_cursor.h"

namespace engine {

DEFINE_COMPONENT(TextField)

void TextField::edit() {
    if (!interactable) return;
    auto& input = state<TextInput>();
    // A quick tap begins and ends in one frame, before the other field has noticed it.
    if (auto* other = dynamic_cast<TextField*>(input.field.get()); other && other != this) other->finish();
    openedIn_ = gameClock().frame;
    // Only a new edit moves the cursor to the end; a tap during an edit leaves it where it is.
    if (!editing_) moveCursor(lettersOf(text).size());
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
        // Let go before replace(), whose listeners may open another field; a reset after them
        // would undo that.
        input.field = nullptr;
        replace(with(input.keep()));
    }
    if (self) show();
}

void TextField::onDisable() {
    Pressable::onDisable();
    finish();
}

void TextField::set(std::string wanted) {
    if (wanted == text) return;
    const std::u32string letters = lettersOf(wanted);
    text = std::move(wanted);
    moveCursor(letters.size());
    show();
    Action now = changed;
    now();
}

TextField::Draft TextField::draft() const {
    const std::u32string letters = lettersOf(text);
    return {letters, std::min(cursor_, letters.size()), selectsAll_};
}

TextField::Draft TextField::with(const std::string& typed) const {
    std::u32string taken = lettersOf(typed);
    std::erase_if(taken,
                  [&](char32_t letter) { return kind == Kind::Digits ? letter < '0' || letter > '9' : letter < ' '; });
    // Without this, a rejected letter would wipe a selected text, such as an "a" typed into a
    // field for digits.
    if (taken.empty()) return draft();
    Draft next = selectsAll_ ? Draft() : draft();
    // With 6 letters and a limit of 8, 5 typed letters are cut to 2. The inner minimum keeps the
    // unsigned difference at 0 if the text is already longer than the limit.
    if (longest > 0)
        taken.resize(std::min(taken.size(), size_t(longest) - std::min(next.letters.size(), size_t(longest))));
    next.letters.insert(next.cursor, taken);
    next.cursor += taken.size();
    return next;
}

void TextField::replace(const Draft& next) {
    if (next == draft()) return;
    const Ref<TextField> self = this;
    set(toUtf8(next.letters));
    if (self && lettersOf(text) == next.letters) moveCursor(next.cursor);  // a listener may have changed it again
}

void TextField::moveCursor(size_t letter) {
    cursor_ = letter;
    selectsAll_ = false;
    if (textCursor_) textCursor_->moved();
}

void TextField::onLateUpdate(float) {
    if (!editing_) return;
    const auto& input = state<Input>();
    Ref<TextField> self = this;
    handleKeys();
    if (!self) return;
    // A quick tap on this field has let go of it already.
    const bool elsewhere =
        openedIn_ != gameClock().frame && std::ranges::any_of(input.touches(), [&](const Touch& touch) {
            return touch.pressed && !(touch.holder == static_cast<TouchHandler*>(this));
        });
    if (input.pressed("return")) {
        // Ends the edit first, so that the listeners of `submitted` find the finished text.
        finish();
        Action now = submitted;
        now();
    } else if (elsewhere || input.pressed("back")) {
        finish();
    } else {
        show();
    }
}

void TextField::handleKeys() {
    const auto& input = state<Input>();
    const Ref<TextField> self = this;
    // An input method ends a composition with the key that moves the cursor.
    if (!input.typed().empty()) replace(with(input.typed()));
    if (!self) return;
    const std::u32string letters = lettersOf(text);
    const size_t end = letters.size();
    const bool runsLeft = runsToTheLeft(letters);
    if (input.pressed("select all")) selectsAll_ = end > 0;
    if (input.pressed(runsLeft ? "right" : "left")) moveCursor(selectsAll_ || cursor_ == 0 ? 0 : cursor_ - 1);
    if (input.pressed(runsLeft ? "left" : "right")) moveCursor(selectsAll_ ? end : std::min(cursor_ + 1, end));
    if (input.pressed("home")) moveCursor(0);
    if (input.pressed("end")) moveCursor(end);
    for (const bool isBackspace : {true, false}) {
        if (!self || !input.pressed(isBackspace ? "backspace" : "delete")) continue;
        // Read anew for each key, as replace() may have changed the text. With everything selected
        // the draft starts empty, and neither line below erases more.
        Draft left = selectsAll_ ? Draft() : draft();
        if (isBackspace && left.cursor > 0) left.letters.erase(--left.cursor, 1);
        if (!isBackspace && left.cursor < left.letters.size()) left.letters.erase(left.cursor, 1);
        replace(left);
    }
}

/// Returns how many of the first or last letters fit into the label at its smallest font.
size_t TextField::fittingCount(const std::u32string& letters, bool atEnd) {
    const float room = label->object().box().size().x;
    const std::string before = label->text;
    size_t fits = 0, tooMany = letters.size() + 1;
    // Narrows the gap between a count that fits and one that doesn't. If 6 of 10 letters fit, it
    // tries 10, 5, 7 and 6. Each try borrows the label's own text, which is put back below.
    for (size_t count = letters.size(); tooMany - fits > 1; count = (fits + tooMany) / 2) {
        label->text = toUtf8(letters.substr(atEnd ? letters.size() - count : 0, count));
        (room <= 0 || label->wantedSize(room).x <= room ? fits : tooMany) = count;
    }
    label->text = before;
    return fits;
}

/// Returns the part that fits into the label.
TextField::Draft TextField::fitting(const Draft& shown) {
    // show() runs every frame during an edit, and each fit takes several layouts.
    if (fittedFrom_ == std::pair(shown, editing_)) return fitted_;
    fittedFrom_ = {shown, editing_};
    const auto& [letters, cursor, isSelected] = shown;
    if (editing_) {
        // Goes back to earlier letters if the cursor has moved before the first one shown, or if
        // deleted letters have left room at the end.
        firstShown_ = std::min({firstShown_, cursor, letters.size() - fittingCount(letters, true)});
        const std::u32string before = letters.substr(firstShown_, cursor - firstShown_);
        // Then goes forward until the cursor is in sight: with room for 10 equal letters and the
        // cursor after 30, the first one shown is 20.
        firstShown_ = cursor - fittingCount(before, true);
    } else {
        firstShown_ = 0;
    }
    const std::u32string rest = letters.substr(firstShown_);
    return fitted_ = {rest.substr(0, fittingCount(rest, false)), cursor - firstShown_, isSelected};
}

void TextField::show() {
    if (hint) hint->setActive(text.empty() && !editing_);
    if (focus) focus->setActive(editing_);
    if (!label) return;
    const auto& input = state<TextInput>();
    Draft shown = input.field == this ? with(input.composed()) : Draft{lettersOf(text)};
    if (kind == Kind::Secret) shown.letters.assign(shown.letters.size(), U'\u2022');
    // Fits before the markup is escaped, so that no escape is cut in two.
    if (!label->wrap) shown = fitting(shown);
    const auto marked = [&](const std::u32string& letters) {
        return label->markup ? escapeMarkup(toUtf8(letters)) : toUtf8(letters);
    };
    label->text = marked(shown.letters);
    if (editing_ && !textCursor_) textCursor_ = &label->object().add<TextCursor>();
    if (!textCursor_) return;
    textCursor_->setEnabled(editing_);
    textCursor_->selectsAll = selectsAll_;
    // Escaping may lengthen the text, so the cursor counts the letters of the escaped part before
    // it.
    textCursor_->letter = lettersOf(marked(shown.letters.substr(0, shown.cursor))).size();
}

}  // namespace engine
