/*
 * Opens a list with a copied row for each option, and shows the chosen one in the label and
 * picture. open() builds the rows, whose clicks call choose(), and onLateUpdate() closes the list
 * after a tap elsewhere or on a row. close() also destroys the rows, so a later open() builds them
 * from the current options.
 */
#include "engine/ui/dropdown.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/layout.h"

namespace engine {

DEFINE_COMPONENT(Dropdown)

void Dropdown::onEnable() {
    close();
    show();
}

void Dropdown::show() {
    const auto at = size_t(chosen);  // a negative one is past the end too
    if (label) label->text = at < options.size() ? options[at] : "";
    if (picture && at < pictures.size()) picture->picture = pictures[at];
}

void Dropdown::choose(int index) {
    if (index < 0 || index >= int(options.size()) || index == chosen) return;
    chosen = index;
    show();
    Action now = changed;
    now();
}

// Doesn't check the index or run `changed`. An index outside the options leaves the label empty.
void Dropdown::setOptions(std::vector<std::string> wanted, int index) {
    close();
    options = std::move(wanted);
    chosen = index;
    show();
}

void Dropdown::open() {
    if (!list || !row || isOpen()) return;
    for (size_t i = 0; i < options.size(); i++) {
        Object& made = copy(*row, *list, "Option");
        made.setActive(true);
        if (auto* words = made.getInChildren<Text>()) words->text = options[i];
        if (auto* image = made.getInChildren<Image>(); image && i < pictures.size()) image->picture = pictures[i];
        if (auto* button = made.getInChildren<Button>()) button->click.add(*this, [this, i] { choose(int(i)); });
        rows_.push_back(&made);
    }
    list->setActive(true);
    layoutNow(*list);
}

void Dropdown::close() {
    if (list) list->setActive(false);
    for (const auto& made : rows_)
        if (made) destroy(*made);
    rows_.clear();
}

void Dropdown::onLateUpdate(float) {
    if (!isOpen()) return;
    // The list closes when the finger lifts, after the row's click has run. A drag leaves it open.
    const auto& touches = state<Input>().touches();
    // The dropdown's own touch is left out because tapped() already handles it; closing here as
    // well would undo the opening.
    if (std::ranges::any_of(touches, [&](const Touch& touch) {
            return touch.released && !touch.dragging && !(touch.holder == static_cast<TouchHandler*>(this));
        }))
        close();
}

}  // namespace engine
