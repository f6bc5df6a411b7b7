#include "events/framework/events_index_generator_on_customer.h"

#include <algorithm>
#include <utility>

#include "engine/loading/scenes.h"
#include "engine/ui/image.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"

namespace vantorel {
void EventsIndexGeneratorOnCustomer::add(CustomerIcon icon) {
    const auto kind = icon.kind;
    icons_.insert_or_assign(kind, std::move(icon));
}

void EventsIndexGeneratorOnCustomer::levelStarts() {
    chosen_.clear();
    marks_.clear();
    collected_.clear();
}

/// The customers of a level that doesn't count for the events bring nothing.
const CustomerIcon* EventsIndexGeneratorOnCustomer::running() const {
    if (!countsForEvents()) return nullptr;
    const auto found = std::ranges::find_if(icons_, [](const auto& entry) { return entry.second.isRunning(); });
    return found == icons_.end() ? nullptr : &found->second;
}

std::vector<int> EventsIndexGeneratorOnCustomer::collected(CustomerIcon::Kind kind) const {
    const auto found = collected_.find(kind);
    return found == collected_.end() ? std::vector<int>(icons_.at(kind).pictures.size()) : found->second;
}

void EventsIndexGeneratorOnCustomer::EventsSetup(CustomerMaster& customer, int index, int count) {
    const auto isMarked = [&](const CustomerIcon& icon) {
        if (!countsForEvents() || !icon.isRunning()) return false;
        if (icon.kind == CustomerIcon::Grocery) return true;
        // The last customer has none, because the level may end before the order is complete.
        const int chosen = chosen_.try_emplace(icon.kind, game().random.range(0, std::max(count - 1, 1))).first->second;
        return chosen == index;
    };
    Object& bubble = *customer.FoodItemContainer;
    Object* shown = bubble.find("EventIcon");
    marks_.erase(&customer);
    const auto found = std::ranges::find_if(icons_, [&](const auto& entry) { return isMarked(entry.second); });
    if (found == icons_.end()) {
        if (shown) shown->setActive(false);
        return;
    }
    const auto& pictures = found->second.pictures;
    const int picture = game().random.range(0, int(pictures.size()));
    marks_[&customer] = {found->first, picture};
    if (!shown) shown = &create("events/customer_icon", bubble, "EventIcon");
    shown->need("Picture").need<Image>().picture = pictures.at(size_t(picture));
    shown->setActive(true);
}

void EventsIndexGeneratorOnCustomer::customerServed(const CustomerMaster& customer) {
    const auto mark = marks_.extract(&customer);
    if (!mark) return;
    const auto [kind, picture] = mark.mapped();
    const auto& pictures = icons_.at(kind).pictures;
    auto& counts = collected_.try_emplace(kind, pictures.size()).first->second;
    counts.at(size_t(picture))++;
    served.raise(pictures.at(size_t(picture)), customer.FoodItemContainer->worldPosition());
}

void startCustomerIcons() {
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    state<Scenes>().loaded.listen([&icons](const std::string&) { icons.levelStarts(); });
    state<CustomerSetUp>().listen(
        [&icons](CustomerMaster& customer, int index, int count) { icons.EventsSetup(customer, index, count); });
    levelEvents().listen([&icons](const LevelEvent& event) {
        if (event.kind == LevelEvent::CustomerServed && event.customer) icons.customerServed(*event.customer);
    });
}

}  // namespace vantorel
