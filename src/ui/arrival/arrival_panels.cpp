/*
 * Keeps what modules register for the player's arrival in three lists: panels, effects and
 * questions. All go through addInOrder, which keeps each list sorted by place. A popup registered
 * by its type is represented by a QueuedPopup, so that asking whether it wants to open doesn't
 * build it.
 */
#include "ui/arrival/arrival_panels.h"

#include <algorithm>
#include <utility>

#include "ui/popups/get_popup.h"

namespace vantorel {

namespace {

void addInOrder(auto& entries, auto entry) {
    // Dead entries are cleared only when something is added, so whoever reads a list must still
    // check each owner.
    std::erase_if(entries, [](const auto& known) { return !known.owner; });
    // Finds the spot behind all equal places: with 1, 3, 3, 5, a new 3 goes just before the 5.
    // This needs a sorted list.
    auto later = std::ranges::upper_bound(entries, entry.place, {}, [](const auto& known) { return known.place; });
    entries.insert(later, std::move(entry));
}

const PopOpenCloseAnim* popupBeside(const Component* component) {
    return component ? component->object().get<PopOpenCloseAnim>() : nullptr;
}

/// Stands in the queue for a popup, which is built only when its turn comes.
class QueuedPopup : public Mortal, public IBasePanelOpenConditionInterface {
public:
    explicit QueuedPopup(const ComponentType& type) : type_(type) {}

    void InitialPanelOpenCall(std::function<void()> closeCallback) override {
        Component& popup = getPopup(type_);
        // A popup without this interface never receives the callback. The queue then moves on by
        // watching ownPopup() until it closes.
        if (auto* opensItself = dynamic_cast<IBasePanelOpenConditionInterface*>(&popup))
            opensItself->InitialPanelOpenCall(std::move(closeCallback));
        else
            popup.object().need<PopOpenCloseAnim>().OpenPanel();
    }
    const PopOpenCloseAnim* ownPopup() const override { return popupBeside(builtPopup(type_)); }

private:
    const ComponentType& type_;
};

}  // namespace

// An entry that isn't a Component has no object to search, so the cast gives null and so does
// this.
const PopOpenCloseAnim* IBasePanelOpenConditionInterface::ownPopup() const {
    return popupBeside(dynamic_cast<const Component*>(this));
}

void ArrivalPanels::addPopup(ArrivalPlace place, const ComponentType& type, std::function<bool()> wantsToOpen) {
    auto queued = std::make_shared<QueuedPopup>(type);
    add(place, *queued, [queued, &type, wantsToOpen = std::move(wantsToOpen)]() -> Panel* {
        return hasPopup(type) && wantsToOpen() ? queued.get() : nullptr;
    });
}

void ArrivalPanels::add(ArrivalPlace place, const Mortal& owner, std::function<Panel*()> wanted) {
    addInOrder(panels_, Entry<ArrivalPlace, std::function<Panel*()>>{place, &owner, std::move(wanted)});
}

void ArrivalPanels::addEffect(ArrivalEffect place, const Mortal& owner, Step effect) {
    addInOrder(effects_, Entry<ArrivalEffect, Step>{place, &owner, std::move(effect)});
}

void ArrivalPanels::addQuestion(const Mortal& owner, Step question) {
    // The equal places keep questions in the order of their registration.
    addInOrder(questions_, Entry<int, Step>{0, &owner, std::move(question)});
}

}  // namespace vantorel
