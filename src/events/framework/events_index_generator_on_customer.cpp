/*
 * Decides which customers carry an event's icon and counts those who are served. Loading a scene
 * clears the level's state, EventsSetup gives each customer a mark or none, and customerServed
 * turns the mark into a count and raises served. icons_ outlives the levels, and its order decides
 * which event wins a customer, because the first match is taken.
 */
#include "events/framework/events_index_generator_on_customer.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/loading/scenes.h"
#include "engine/ui/image.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"

namespace vantorel {

void EventsIndexGeneratorOnCustomer::add(CustomerIcon icon) {
    std::erase_if(icons_, [&](const CustomerIcon& old) { return old.event == icon.event; });
    // Icons for single customers go before the first one for all, which would otherwise take every
    // customer. Adding a single icon C to A, B, where B is for all, gives A, C, B.
    const auto place = icon.isForAll ? icons_.end() : std::ranges::find(icons_, true, &CustomerIcon::isForAll);
    icons_.insert(place, std::move(icon));
}

const CustomerIcon& EventsIndexGeneratorOnCustomer::iconOf(const std::string& event) const {
    const auto found = std::ranges::find(icons_, event, &CustomerIcon::event);
    if (found == icons_.end()) throw std::logic_error("no customer has an icon of " + event);
    return *found;
}

void EventsIndexGeneratorOnCustomer::levelStarts() {
    chosen_.clear();
    marks_.clear();
    collected_.clear();
}

/// The customers of a level that doesn't count for the events bring nothing.
const CustomerIcon* EventsIndexGeneratorOnCustomer::running() const {
    if (!countsForEvents()) return nullptr;
    const auto found = std::ranges::find_if(icons_, [](const CustomerIcon& icon) { return icon.isRunning(); });
    // The pointer leads into icons_, so it must not be kept across a call of add.
    return found == icons_.end() ? nullptr : &*found;
}

std::vector<int> EventsIndexGeneratorOnCustomer::collected(const std::string& event) const {
    const auto found = collected_.find(event);
    // Before the first served customer this gives a zero for each picture, so callers can index it
    // at once. An event without an icon throws.
    return found == collected_.end() ? std::vector<int>(iconOf(event).pictures.size()) : found->second;
}

void EventsIndexGeneratorOnCustomer::EventsSetup(CustomerMaster& customer, int index, int count) {
    // The place is drawn once in a level for each event, since try_emplace keeps the first value.
    // The upper bound is exclusive: 5 customers give 0 to 3, and a single customer gives 0.
    const auto isMarked = [&](const CustomerIcon& icon) {
        if (!countsForEvents() || !icon.isRunning()) return false;
        if (icon.isForAll) return true;
        // The last customer has none, because the level may end before the order is complete.
        const int chosen =
            chosen_.try_emplace(icon.event, game().random.range(0, std::max(count - 1, 1))).first->second;
        return chosen == index;
    };
    Object& bubble = *customer.FoodItemContainer;
    Object* shown = bubble.find("EventIcon");
    // A customer may be set up again, and an old mark would then count for the wrong event.
    marks_.erase(&customer);
    const auto found = std::ranges::find_if(icons_, isMarked);
    if (found == icons_.end()) {
        if (shown) shown->setActive(false);
        return;
    }
    const auto& pictures = found->pictures;
    const int picture = game().random.range(0, int(pictures.size()));
    marks_[&customer] = {found->event, picture};
    if (!shown) shown = &create("events/customer_icon", bubble, "EventIcon");
    shown->need("Picture").need<Image>().picture = pictures.at(size_t(picture));
    shown->setActive(true);
}

void EventsIndexGeneratorOnCustomer::customerServed(const CustomerMaster& customer) {
    // Taking the mark out means that a customer counts once, even if the event is raised again.
    const auto mark = marks_.extract(&customer);
    if (!mark) return;
    const auto& [event, picture] = mark.mapped();
    const auto& pictures = iconOf(event).pictures;
    auto& counts = collected_.try_emplace(event, pictures.size()).first->second;
    counts.at(size_t(picture))++;
    // Raised after the count, so listeners that call collected already see this customer.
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
