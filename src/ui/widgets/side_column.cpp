/*
 * Lays buttons out in a column that scrolls with a `ScrollView`. `measure` sorts the buttons,
 * gives the view's empty content the height that they need, and turns the content's position into
 * a shift of the padding, which carries the buttons along. `onLateUpdate` keeps the arrow and its
 * dot in step with that.
 */
#include "ui/widgets/side_column.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vantorel {

DEFINE_COMPONENT(SideButton)
DEFINE_COMPONENT(SideColumn)

namespace {

constexpr float ScrollSeconds = .2f, FadeSeconds = .3f;

int orderOf(const Object* button) {
    const auto* place = button->get<SideButton>();
    return place ? place->order : 0;
}

}  // namespace

void SideButton::setColour(ColourRow row) {
    colour = row;
    if (disc) disc->picture = inColours("button_event", colour);
}

/// Returns whether a button has moved. The scroll view's content stays the first child.
bool SideColumn::sortButtons() {
    std::vector<Object*> buttons = object().children();
    std::erase(buttons, view->content.get());
    if (std::ranges::is_sorted(buttons, {}, orderOf)) return false;
    // This sort is not stable, so the index breaks ties: two buttons of order 20 keep their
    // present sequence.
    std::ranges::sort(buttons, {}, [](const Object* button) { return std::pair(orderOf(button), button->index()); });
    for (Object* button : buttons) button->setIndex(-1);
    return true;
}

bool SideColumn::measure() {
    bool changed = sortButtons();
    Object& content = *view->content;

    // The last shift is taken back before measuring, or the height would shrink with scrolling.
    // With a top padding of 20 and a shift of 50, the padding is -30 between calls and 20 here.
    padding.max.y += scrolled_;
    const float height = wantedSize(0).y;
    if (std::abs(content.size.y - height) > .01f) {
        content.size.y = height;
        changed = true;
    }
    scrolled_ = content.localPosition().y + content.box().max.y - object().box().max.y;
    padding.max.y -= scrolled_;
    return changed;
}

void SideColumn::onLateUpdate(float) {
    const bool scrolls = view->content->size.y > object().box().size().y + 1;
    view->interactable = scrolls;  // otherwise touches between the buttons go to the map
    if (!arrow) return;
    arrow->setActive(scrolls);
    arrow->scale.y = isAtEnd() ? -1 : 1;
    if (arrowDot) arrowDot->setActive(scrolls && hiddenButtonHasDot());
}

bool SideColumn::hiddenButtonHasDot() const {
    const Box window = object().box();
    return std::ranges::any_of(object().children(), [&](const Object* button) {
        const auto* place = button->get<SideButton>();
        // A button that the edge cuts through counts as in view while its middle is inside.
        const float middle = button->localPosition().y;
        return button->active() && place && place->dot && place->dot->active() &&
               (middle < window.min.y || middle > window.max.y);
    });
}

void SideColumn::scrollToOtherEnd() { view->scrollTo({0, isAtEnd() ? 0.f : 1.f}, ScrollSeconds); }

void SideColumn::fadeIn() {
    auto& group = object().need<Group>();
    view->scrollTo({}, ScrollSeconds);
    fading_.kill();
    // The fade starts from the group's present alpha, so a group that is already at 1 shows none.
    fading_ = change(*this, group.alpha, 1, FadeSeconds, [&group](float alpha) { group.alpha = alpha; }).realTime();
}

}  // namespace vantorel
