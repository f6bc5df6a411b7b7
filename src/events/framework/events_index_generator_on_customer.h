// Marks customers of a level with the icon of a running event. Who serves such a customer collects for the event, which
// stores what the level has collected when it is won:
//
//     auto& icons = state<EventsIndexGeneratorOnCustomer>();
//     icons.add({.event = "ColorEvent", .isRunning = [this] { return isOn(); }, .pictures = {"icon_flower"}});
//     state<EventStrip>().add(EventStripPlace::Flowers, [this, &icons](Object& strip, const WonLevel& won) {
//         if (won.isOrdinary()) addFlowers(icons.collected("ColorEvent").front());
//     });
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/signal.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

struct CustomerIcon {
    std::string event;  // the id of its row
    std::function<bool()> isRunning;
    std::vector<PictureName> pictures;  // each customer gets one of them at random
    PictureName badge{};                // on the level's counter; the first of the pictures unless it is set
    bool isForAll = false;              // marks all customers that have no other icon, and not only one in each level
};

class EventsIndexGeneratorOnCustomer {
public:
    /// A second icon of the same event replaces the first.
    void add(CustomerIcon);

    /// Chooses the marked customers before the first one sets out.
    void levelStarts();
    void EventsSetup(CustomerMaster&, int index, int count);
    void customerServed(const CustomerMaster&);

    /// Returns the event for which this level's customers bring something, or null.
    const CustomerIcon* running() const;
    /// Returns how many customers with each of the pictures got their whole order in this level.
    std::vector<int> collected(const std::string& event) const;
    /// Raised for each of them, with the picture and its place in the world.
    Signal<const PictureName&, Vec2> served;

private:
    struct Mark {
        std::string event;
        int picture;
    };
    const CustomerIcon& iconOf(const std::string& event) const;

    std::vector<CustomerIcon> icons_;    // those for all customers come last
    std::map<std::string, int> chosen_;  // the customers that bring something for an event
    std::map<std::string, std::vector<int>> collected_;
    std::map<const CustomerMaster*, Mark> marks_;
};

/// Lets it follow the levels.
void startCustomerIcons();

}  // namespace vantorel
