// A customer's order. A dish is identified by a code: the food's number, followed by the recipe's number unless the
// food is plain. "1" is plain food 1, "14" is its recipe 4, and "113" is its recipe 13.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct OrderItem {
    int foodID = 0, reciepeIndex = 0;

    OrderItem() = default;
    OrderItem(int food, int recipe) : foodID(food), reciepeIndex(recipe) {}
    /// Parses a code, whose first digit is the food. Throws DataError if the code is invalid.
    explicit OrderItem(const std::string& code);

    std::string code() const;
    bool operator==(const OrderItem&) const = default;
};

/// An order has one to three dishes. Data files write it as "12+1".
struct Order {
    std::vector<OrderItem> orderItems;
    bool operator==(const Order&) const = default;
};

}  // namespace vantorel

template <>
struct engine::Codec<vantorel::Order> {
    static void read(const Data&, vantorel::Order&, const Reading&);
    static Data write(const vantorel::Order&, Enums);
};
