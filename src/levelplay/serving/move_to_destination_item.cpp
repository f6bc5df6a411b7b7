#include "levelplay/serving/move_to_destination_item.h"

#include "engine/animator.h"
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

void MoveToDestinationItem::onStart() {}
bool MoveToDestinationItem::CanServe() const { return false; }
bool MoveToDestinationItem::FindAndServePlateItem() { return false; }
void MoveToDestinationItem::OnTap() { FindAndServePlateItem(); }

void MoveToDestinationItem::onRelease(const Touch& touch) {
    InputButton::onRelease(touch);
    taps_.count(*this, [this] {
        auto* station = object().getInParents<KitchenStation>();
        if (isInteractable && station) station->RemoveToDestbin(object().need<Animator>());
    });
}

}  // namespace vantorel
