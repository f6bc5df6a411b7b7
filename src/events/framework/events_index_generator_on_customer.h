// Marks customers of a level with the icon of a running event. Who serves such a customer collects for the event, which
// stores what the level has collected when it is won:
//
//     auto& icons = state<EventsIndexGeneratorOnCustomer>();
//     icons.add({.kind = CustomerIcon::Flower, .isRunning = [this] { return isRunning(); }, .pictures =
//     {"icon_flower"}}); state<EventStrip>().add(EventStripPlace::Flowers, [this, &icons](Object& strip, const
//     WonLevel& won) {
//         if (won.isOrdinary()) addFlowers(icons.collected(CustomerIcon::Flower).front());
//     });
#pragma once
#include <functional>
#include <map>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/signal.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

struct CustomerIcon {
    /// One customer of a level has a flower and one a chef's hat. All others have groceries.
    enum Kind { Flower, VaruFortune, Grocery };
    Kind kind;
    std::function<bool()> isRunning;
    std::vector<PictureName> pictures;  // each customer gets one of them at random
    PictureName badge{};                // on the level's counter; the first of the pictures unless it is set
};

class EventsIndexGeneratorOnCustomer {
public:
    /// A second icon of the same kind replaces the first.
    void add(CustomerIcon);

    /// Chooses the marked customers before the first one sets out.
    void levelStarts();
    void EventsSetup(CustomerMaster&, int index, int count);
    void customerServed(const CustomerMaster&);

    /// Returns the event for which this level's customers bring something, or null.
    const CustomerIcon* running() const;
    /// Returns how many customers with each of the pictures got their whole order in this level.
    std::vector<int> collected(CustomerIcon::Kind) const;
    /// Raised for each of them, with the picture and its place in the world.
    Signal<const PictureName&, Vec2> served;

private:
    struct Mark {
        CustomerIcon::Kind kind;
        int picture;
    };
    std::map<CustomerIcon::Kind, CustomerIcon> icons_;
    std::map<CustomerIcon::Kind, int> chosen_;  // the customers with a flower and a hat
    std::map<CustomerIcon::Kind, std::vector<int>> collected_;
    std::map<const CustomerMaster*, Mark> marks_;
};

/// Lets it follow the levels.
void startCustomerIcons();

}  // namespace vantorel
