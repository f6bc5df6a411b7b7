// Marks customers of a level with the icon of a running event. Who serves such a customer collects for the event:
//
//     state<EventsIndexGeneratorOnCustomer>().add({.kind = CustomerIcon::Flower,
//                                                  .isRunning = [this] { return isRunning(); },
//                                                  .pictures = {"icon_flower"},
//                                                  .served = [this](int) { flowers++; }});
#pragma once
#include <functional>
#include <map>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

struct CustomerIcon {
    /// One customer of a level has a flower and one a chef's hat. All others have groceries.
    enum Kind { Flower, VaruFortune, Grocery };
    Kind kind;
    std::function<bool()> isRunning;
    std::vector<PictureName> pictures;        // each customer gets one of them at random
    std::function<void(int picture)> served;  // called with its index when the customer got the whole order
};

class EventsIndexGeneratorOnCustomer {
public:
    /// A second icon of the same kind replaces the first.
    void add(CustomerIcon);

    /// Chooses the marked customers before the first one sets out.
    void levelStarts();
    void EventsSetup(CustomerMaster&, int index, int count);
    void customerServed(const CustomerMaster&);

private:
    struct Mark {
        CustomerIcon::Kind kind;
        int picture;
    };
    std::map<CustomerIcon::Kind, CustomerIcon> icons_;
    std::map<CustomerIcon::Kind, int> chosen_;  // the customers with a flower and a hat
    std::map<const CustomerMaster*, Mark> marks_;
};

/// Lets it follow the levels.
void startCustomerIcons();

}  // namespace vantorel
